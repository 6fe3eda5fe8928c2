#pragma once

#include "dicom/DICOMManager.h"
#include "engine/Event.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"

#include <optional>

/// Places the volume: where a new one stands, where a saved view has it, and back.
class DICOMManipulation : public DICOMManager {
public:
    static Engine::Handle<DICOMManipulation> Instance();

    /// Volume and camera go back to where they began.
    Engine::Event<> OnResetDICOM;

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;
    /// Where volume and camera are now, so that a saved view brings them back there.
    static void Capture(DICOMVolumePreset& preset);
    /// A look for the present volume. It keeps its place and its size only if it was saved of this one, on
    /// such a device. Else the volume stands whole in the middle, seen from the same side.
    static DICOMVolumePreset FitToPresent(DICOMVolumePreset look);
    /// The volume from the front, 256 pixels wide; nothing before there is one.
    std::optional<Engine::Picture> GetTextureFromScreenshot();
    /// The same as the user sees it: from his side, and of what is enlarged only the part on his screen.
    std::optional<Engine::Picture> PictureOfView();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void ResetPose();
    void Place(const DICOMVolumePreset& preset);

    Engine::Handle<Engine::Camera> _ScreenshotCamera;
};
