/*
 * Opens DICOM files through a function that a shared library exports, looked up at the first call.
 */
#include "engine/DicomFile.h"

#include "engine/Process.h"
#include "engine/dicom/Reader.h"

#include <dlfcn.h>

namespace Engine {

namespace {

Result<DicomFileOpener> LoadReader() {
    void* library = dlopen((FolderOfProgram() / "libdicom-files.so").c_str(), RTLD_NOW | RTLD_LOCAL);
    const void* opener = library ? dlsym(library, "OpenDicomFile") : nullptr;
    // The symbol is a variable that holds the opener, so its value is read.
    if (opener)
        return *static_cast<const DicomFileOpener*>(opener);
    const char* why = dlerror();
    return Error(std::string("DICOM files can't be read: ") + (why ? why : ""));
}

} // namespace

Result<std::shared_ptr<const DicomFile>> DicomFile::Open(const std::filesystem::path& file) {
    // Set up once; a failure is kept too, for the whole run.
    static const Result<DicomFileOpener> open = LoadReader();
    return open ? (*open)(file) : Error(open.Why());
}

} // namespace Engine
