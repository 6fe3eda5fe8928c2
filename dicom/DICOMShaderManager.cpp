/*
 * Applies render mode, density and visible range to the volume and keeps three places in step: the
 * view's preset, the volume's shader values and the events for those who show them. The public
 * setters apply a change and then share it with the room, while the Apply functions do only the
 * local part, so UpdateValues takes over a preset without sending anything. Actions that arrive
 * from the room go through the same setters, after their values have been narrowed.
 */
#include "dicom/DICOMShaderManager.h"

#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInfoHolder.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

VolumeRenderedObject& Volume() { return *DICOMInfoHolder::instance()->_Volume; }
DICOMVolumePreset& Preset() { return *DICOMInfoHolder::instance()->_GlobalInfo->_VolumePreset; }

} // namespace

Handle<DICOMShaderManager> DICOMShaderManager::Instance() {
    return Runtime::Current().Single<DICOMShaderManager>();
}

Routine DICOMShaderManager::Begin() {
    FollowRoom();
    co_return;
}

Routine DICOMShaderManager::UpdateValues(Handle<VolumeRenderedObject>, DICOMInformationRef information) {
    // Without information the current preset is applied to itself, which sends its values to the
    // shader and the events once more.
    const DICOMVolumePreset view = information ? *information->_VolumePreset : Preset();
    ApplyMode(view._RenderMode);
    ApplyDensity(view._Density);
    ApplyRange(view._VisibleRangeMin, view._VisibleRangeMax);
    co_return;
}

void DICOMShaderManager::SetRenderingMode(VolumeRenderMode mode) {
    ApplyMode(mode);
    ShareAction(RoomActions::DicomRenderMode, int(mode));
}

void DICOMShaderManager::ApplyMode(VolumeRenderMode mode) {
    Preset()._RenderMode = mode;
    Volume().SetKeyword("MODE_DVR", mode == VolumeRenderMode::DirectVolumeRendering);
    Volume().SetKeyword("MODE_SURF", mode == VolumeRenderMode::IsosurfaceRendering);
    SetVolumeRenderMode(mode);
}

void DICOMShaderManager::ChangeVolumeQuality(int density) {
    ApplyDensity(float(density));
    ShareAction(RoomActions::DicomDensity, float(density));
}

/// It may come from others' files.
void DICOMShaderManager::ApplyDensity(float density) {
    const float steps = std::trunc(
        std::clamp(density, float(DICOMConstants::_DENSITYMIN), float(DICOMConstants::_DENSITYMAX)));
    Preset()._Density = steps;
    Volume().SetProperty("_Density", steps);
    SetDensitySlider(steps);
}

void DICOMShaderManager::SetMinimumLayer(float layer) {
    // The other end goes in as it was asked for, not as the preset holds it, so a widening ends as
    // soon as the ends no longer meet or cross.
    ApplyRange(layer, _maxTissue);
    ShareAction(RoomActions::DicomTissue, "Min", layer);
}

void DICOMShaderManager::SetMaximumLayer(float layer) {
    ApplyRange(_minTissue, layer);
    ShareAction(RoomActions::DicomTissue, "Max", layer);
}

void DICOMShaderManager::ApplyRange(float min, float max) {
    constexpr float Least = 0.01f;
    _minTissue = min;
    _maxTissue = max;
    // Ends of 0.6 and 0.4 have crossed: the preset gets 0.39 to 0.61, while _minTissue, _maxTissue
    // and the event keep 0.6 and 0.4.
    const bool isEmpty = min >= max;
    Preset()._VisibleRangeMin = isEmpty ? max - Least : min;
    Preset()._VisibleRangeMax = isEmpty ? min + Least : max;
    Volume().SetProperty("_MinVal", Preset()._VisibleRangeMin);
    Volume().SetProperty("_MaxVal", Preset()._VisibleRangeMax);
    SetTissueFilter(min, max);
}

void DICOMShaderManager::ResetSettings() {
    ApplyMode(VolumeRenderMode::DirectVolumeRendering);
    ApplyDensity(DICOMConstants::_DENSITYDEFAULT);
    ApplyRange(0, 1);
    ShareAction(RoomActions::DicomShadersReset);
}

void DICOMShaderManager::FollowRoom() {
    FollowAction(*this, RoomActions::DicomRenderMode, [this](int mode) {
        SetRenderingMode(mode == int(VolumeRenderMode::IsosurfaceRendering)
                             ? VolumeRenderMode::IsosurfaceRendering
                             : VolumeRenderMode::DirectVolumeRendering);
    });
    FollowAction(*this, RoomActions::DicomShadersReset, [this] { ResetSettings(); });
    FollowAction(*this, RoomActions::DicomDensity, [this](float density) {
        // Clamped before the cast, because a float beyond the range of int has no defined
        // conversion; ApplyDensity raises what is below its own minimum.
        ChangeVolumeQuality(int(std::clamp(density, 0.0f, float(DICOMConstants::_DENSITYMAX))));
    });
    FollowAction(*this, RoomActions::DicomTissue, [this](const std::string& end, float layer) {
        layer = std::clamp(layer, 0.0f, 1.0f);
        end == "Max" ? SetMaximumLayer(layer) : SetMinimumLayer(layer);
    });
}
