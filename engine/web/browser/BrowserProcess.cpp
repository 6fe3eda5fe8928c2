#include "engine/web/BrowserProcess.h"

namespace Engine {

// A page can neither start programs nor look into those of others.

struct BrowserProcess::Line {};

bool BrowserProcess::IsInstalled() { return false; }
BrowserProcess::BrowserProcess(std::filesystem::path, std::vector<std::string>, Hearing) {}
BrowserProcess::~BrowserProcess() = default;
void BrowserProcess::Send(std::string) {}

} // namespace Engine
