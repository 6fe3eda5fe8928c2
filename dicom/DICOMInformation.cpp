/*
 * Checks views for numbers that aren't finite, and turns a thumbnail into Base64 text and back.
 */
#include "dicom/DICOMInformation.h"

#include "engine/files/Cipher.h"

#include <cmath>

using namespace Engine;

namespace {

template <class... Vectors> bool AreNumbers(const Vectors&... vectors) {
    // The dot product of a vector with itself sums squares, so a NaN or infinity in one component
    // spoils the sum and can't cancel out. Very large finite values fail too: 1e20 squared is
    // beyond a float.
    return (... && std::isfinite(glm::dot(vectors, vectors)));
}

} // namespace

bool DICOMVolumePreset::IsSound() const {
    return AreNumbers(_Position, _Scale, _ParentPosition, _CameraPositionPC, _Rotation, _CameraRotationPC,
                      Vector4(_Density, _VisibleRangeMin, _VisibleRangeMax, _ScaleModifier));
}

bool DICOMVolumeScene::IsSound() const {
    return _VolumePreset->IsSound() &&
           AreNumbers(_SlicingPanelPosition, _SlicingPanelRotation, _CutOutBoxPosition, _CutOutBoxRotation,
                      _CutOutBoxScale, _SlicePlaces.value_or(Vector3(0)));
}

Result<Picture> VolumeDatasetMetaData::Thumbnail() const {
    const Result<std::string> png = FromBase64(m_ThumbnailCompressed);
    return png ? ReadPicture(*png) : Error(png.Why());
}

void VolumeDatasetMetaData::SetThumbnail(const Picture& picture) {
    m_ThumbnailCompressed = ToBase64(ToPng(picture));
}
