#include "benchmarks/User.h"

#include "accounts/settings/PlayerRegistry.h"
#include "core/app/AppManager.h"
#include "core/settings/Cryptor.h"
#include "engine/Process.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/script/ScriptSteps.h"
#include "tests/KeptContent.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;

namespace {

std::filesystem::path EmptyFolder() {
    const auto folder = std::filesystem::temp_directory_path() / "vitrane-bench-user";
    std::filesystem::remove_all(folder);
    return folder;
}

} // namespace

User::User(const std::filesystem::path& content, Prepare prepare, ProductType product)
    : _data(EmptyFolder()), _runtime({.data = _data, .headless = true}), _hands(new ScriptSteps(_runtime)) {
    const std::string email = "user@example.org";
    KeepContent(content);
    Platform::Current().product = product;
    Cryptor::SetIsVR(Platform::Current()._IsVR()); // headsets have a key of their own
    PlayerRegistry::SetEmail(email);
    PlayerRegistry::SetPassword("secret");
    if (prepare)
        prepare(_data / email);
    AppManager::Create(_runtime.Scene(), {.product = product, .service = "none"});
}

User::~User() { Tracked::Dispose(_hands); }

void User::Do(const std::string& step) {
    const Running running = _routines.Start(_hands->Do(step));
    while (!running.HasEnded()) {
        Frame();
        _routines.BeginFrame(double(_runtime.FrameSeconds()));
        _routines.Advance();
    }
    Require(bool(_hands->Outcome()), step);
}

void User::Frame() {
    const DrawingStatistics& drawing = _runtime.Drawing().Statistics();
    const double drawn = drawing.threadMilliseconds, begin = ThreadMilliseconds();
    _runtime.RunFrame();
    const double work = ThreadMilliseconds() - begin - (drawing.threadMilliseconds - drawn);
    _mostWork = std::max(_mostWork, work);
}
