#pragma once

#include "engine/files/DicomFile.h"

namespace Engine {

using DicomFileOpener = Result<std::shared_ptr<const DicomFile>> (*)(const std::filesystem::path& file);

} // namespace Engine

/// This folder is a library of its own, which is loaded with the first file and finds nothing of the program.
extern "C" const Engine::DicomFileOpener OpenDicomFile;
