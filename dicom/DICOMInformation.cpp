#include "dicom/DICOMInformation.h"

#include "engine/Cipher.h"

using namespace Engine;

std::optional<Picture> VolumeDatasetMetaData::Thumbnail() const {
    const Result<std::string> png = FromBase64(m_ThumbnailCompressed);
    const Result<Picture> picture = png ? ReadPicture(*png) : Error(png.Why());
    return picture ? std::optional(*picture) : std::nullopt;
}

void VolumeDatasetMetaData::SetThumbnail(const Picture& picture) {
    m_ThumbnailCompressed = ToBase64(ToPng(picture));
}
