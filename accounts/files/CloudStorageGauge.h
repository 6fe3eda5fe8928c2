#pragma once

#include "engine/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <cstdint>
#include <string>

/// Shows how much of the user's place in the cloud is used: from green to red.
class CloudStorageGauge : public Engine::Component {
public:
    RECORD(CloudStorageGauge, _CloudStorageText, _CloudStorageFillImage, _Between, _Unit)

protected:
    void OnCreated() override;

private:
    /// In KiB.
    void UpdateStorageVisuals(std::int64_t currentStorage);

    Engine::Handle<Engine::Label> _CloudStorageText;
    Engine::Handle<Engine::Image> _CloudStorageFillImage;
    std::string _Between = "/", _Unit = "MB"; // in the text
};
