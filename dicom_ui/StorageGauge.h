#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <cstdint>

/// How much of the user's cloud storage is taken. Only there with internet.
class StorageGauge : public Engine::Component {
public:
    RECORD(StorageGauge, _CurrentCloudStorageText, _CloudStorageFill)

    /// In KiB.
    void UpdateStorageVisuals(std::int64_t currentStorage);

protected:
    void OnCreated() override;

private:
    Engine::Handle<Engine::Label> _CurrentCloudStorageText;
    Engine::Handle<Engine::Image> _CloudStorageFill; // grows from the left, and from green to red
};
