/*
 * Opens a DICOM file by passing its path straight to OpenDicomFile.
 */
#include "engine/files/DicomFile.h"

#include "engine/files/dicom/Reader.h"

namespace Engine {

Result<std::shared_ptr<const DicomFile>> DicomFile::Open(const std::filesystem::path& file) {
    return OpenDicomFile(file);
}

} // namespace Engine
