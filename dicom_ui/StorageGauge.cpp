#include "dicom_ui/StorageGauge.h"

#include "accounts/files/UserAssetsManager.h"
#include "core/Session.h"

#include <algorithm>

using namespace Engine;

void StorageGauge::OnCreated() {
    const Handle<UserAssetsManager> files = UserAssetsManager::Instance();
    Object().SetActive(Brantor::Session::Current().Internet);
    UpdateStorageVisuals(files->_CloudStorageSize());
    files->OnStorageUpdated.Add(*this, [this](std::int64_t storage) { UpdateStorageVisuals(storage); });
}

void StorageGauge::UpdateStorageVisuals(std::int64_t currentStorage) {
    constexpr std::int64_t MB = 1024, Most = UserAssetsManager::_CloudStorageSizeMax / MB;
    const std::int64_t current = currentStorage / MB;
    _CurrentCloudStorageText->SetText(std::to_string(current) + "/" + std::to_string(Most) + "MB");
    const float share = std::clamp(float(current) / float(Most), 0.0f, 1.0f);
    _CloudStorageFill->Area().SetAnchors({0, 0}, {share, 1});
    _CloudStorageFill->SetColor({share, 1 - share, 0, 1});
}
