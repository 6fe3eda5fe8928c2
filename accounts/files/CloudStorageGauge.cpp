/*
 * Shows the used cloud storage as a text and as a bar that is filled and coloured by the same
 * share. OnCreated draws it once from the store's present size and then again at each
 * OnStorageUpdated.
 */
#include "accounts/files/CloudStorageGauge.h"

#include "accounts/files/UserAssetsManager.h"
#include "engine/SceneObject.h"

#include <algorithm>

using namespace Engine;

void CloudStorageGauge::OnCreated() {
    const Handle<UserAssetsManager> store = UserAssetsManager::Instance();
    Object().SetActive(store->HasCloud());
    UpdateStorageVisuals(store->_CloudStorageSize());
    store->OnStorageUpdated.Add(*this, [this](std::int64_t storage) { UpdateStorageVisuals(storage); });
}

void CloudStorageGauge::UpdateStorageVisuals(std::int64_t currentStorage) {
    constexpr std::int64_t Most = UserAssetsManager::_CloudStorageSizeMax, KiBPerMB = 1024;
    // Whole megabytes, rounded down: 2047 KiB are shown as 1.
    _CloudStorageText->SetText(std::to_string(currentStorage / KiBPerMB) + _Between +
                               std::to_string(Most / KiBPerMB) + _Unit);
    // Keeps fill and colour in range when more is used than the maximum, while the text still
    // gives the real number. A share of 0.25 makes a red of 0.25 and a green of 0.75.
    const float share = std::clamp(float(currentStorage) / float(Most), 0.0f, 1.0f);
    _CloudStorageFillImage->SetFillAmount(share);
    _CloudStorageFillImage->SetColor({share, 1 - share, 0, 1});
}
