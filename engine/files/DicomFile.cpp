#include "engine/files/DicomFile.h"

#include "engine/LoadedLibrary.h"
#include "engine/files/dicom/Reader.h"

namespace Engine {

namespace {

Result<DicomFileOpener> LoadReader() {
    const Result<const void*> opener = FindInLibrary("libdicom-files.so", "OpenDicomFile");
    if (!opener)
        return Error("DICOM files can't be read: " + opener.Why());
    return *static_cast<const DicomFileOpener*>(*opener);
}

} // namespace

Result<std::shared_ptr<const DicomFile>> DicomFile::Open(const std::filesystem::path& file) {
    static const Result<DicomFileOpener> open = LoadReader();
    return open ? (*open)(file) : Error(open.Why());
}

} // namespace Engine
