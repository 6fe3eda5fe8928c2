/*
 * Opens a DICOM file by handing the path to `OpenDicomFile`.
 */
#include "engine/DicomFile.h"

#include "engine/dicom/Reader.h"

namespace Engine {

Result<std::shared_ptr<const DicomFile>> DicomFile::Open(const std::filesystem::path& file) {
    return OpenDicomFile(file);
}

} // namespace Engine
