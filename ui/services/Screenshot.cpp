#include "ui/services/Screenshot.h"

#include "engine/Drawing.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/UserFolders.h"
#include "ui/services/ToastMessageUIManager.h"

#include <ctime>
#include <optional>

using namespace Engine;

Routine TakeScreenshot(Action<> onTaken) {
    constexpr float SecondsOfNews = 1;
    co_await FrameEnd();
    const auto picture = std::make_shared<Picture>(Runtime::Current().Drawing().Capture());
    if (picture->pixels.empty())
        co_return;
    onTaken();
    const std::time_t now = std::time(nullptr);
    char name[64];
    std::strftime(name, sizeof name, "3DVITRANE_%Y-%m-%d %H-%M-%S.png", std::localtime(&now));
    const auto kept = std::make_shared<std::optional<Result<std::string>>>();
    co_await Runtime::Current().Tasks().Run(
        [picture, kept, name = std::string(name)] { *kept = KeepPicture(name, ToPng(*picture)); },
        Tasks::At::Must);
    const Handle<ToastMessageUIManager> news = ToastMessageUIManager::Instance();
    if (news && *kept)
        news->ShowToastMessage(**kept ? "Saved at: " + ***kept : (*kept)->Why(), SecondsOfNews);
}
