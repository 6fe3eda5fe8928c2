#include "dicom/DICOMInformation.h"

#include "core/util/HelperFunctions.h"

Engine::SpriteRef VolumeDatasetMetaData::Thumbnail() const {
    return m_ThumbnailCompressed.empty() ? nullptr : HelperFunctions::CreateThumbnail(m_ThumbnailCompressed);
}
