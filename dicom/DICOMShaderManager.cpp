#include "dicom/DICOMShaderManager.h"

#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInfoHolder.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;

namespace {

VolumeRenderedObject& Volume() { return *DICOMInfoHolder::instance()->_Volume; }
DICOMVolumePreset& Preset() { return *DICOMInfoHolder::instance()->_GlobalInfo->_VolumePreset; }

} // namespace

Handle<DICOMShaderManager> DICOMShaderManager::Instance() {
    return Runtime::Current().Single<DICOMShaderManager>();
}

Routine DICOMShaderManager::UpdateValues(Handle<VolumeRenderedObject>, DICOMInformationRef information) {
    const DICOMVolumePreset view = information ? *information->_VolumePreset : Preset();
    ApplyMode(view._RenderMode);
    ChangeVolumeQuality(int(std::clamp(view._Density, float(DICOMConstants::_DENSITYMIN),
                                       float(DICOMConstants::_DENSITYMAX)))); // from others' files, too
    _minTissue = view._VisibleRangeMin;
    _maxTissue = view._VisibleRangeMax;
    ApplyRange();
    SetVolumeRenderMode(view._RenderMode);
    SetDensitySlider(view._Density);
    SetTissueFilter(_minTissue, _maxTissue);
    co_return;
}

void DICOMShaderManager::SetRenderingMode(VolumeRenderMode mode) {
    if (mode != Preset()._RenderMode)
        ApplyMode(mode);
    ShareAction(RoomActions::DicomRenderMode, int(mode));
}

void DICOMShaderManager::ApplyMode(VolumeRenderMode mode) {
    Preset()._RenderMode = mode;
    Volume().SetKeyword("MODE_DVR", mode == VolumeRenderMode::DirectVolumeRendering);
    Volume().SetKeyword("MODE_SURF", mode == VolumeRenderMode::IsosurfaceRendering);
}

void DICOMShaderManager::ChangeVolumeQuality(int density) {
    Preset()._Density = float(density);
    Volume().SetProperty("_Density", float(density));
}

void DICOMShaderManager::SetMinimumLayer(float layer) {
    _minTissue = layer;
    ApplyRange();
}

void DICOMShaderManager::SetMaximumLayer(float layer) {
    _maxTissue = layer;
    ApplyRange();
}

void DICOMShaderManager::ApplyRange() {
    constexpr float Least = 0.01f;
    const bool isEmpty = _minTissue >= _maxTissue;
    Preset()._VisibleRangeMin = isEmpty ? _maxTissue - Least : _minTissue;
    Preset()._VisibleRangeMax = isEmpty ? _minTissue + Least : _maxTissue;
    Volume().SetProperty("_MinVal", Preset()._VisibleRangeMin);
    Volume().SetProperty("_MaxVal", Preset()._VisibleRangeMax);
}
