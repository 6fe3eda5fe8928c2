#include "ui/services/Screenshot.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/UserFolders.h"
#include "ui/services/ToastMessageUIManager.h"

#include <ctime>
#include <optional>

using namespace Engine;

Routine TakeScreenshot(Action<> onTaken) {
    co_await FrameEnd();
    Picture picture = Runtime::Current().Drawing().Capture();
    if (picture.pixels.empty())
        co_return;
    onTaken();
    co_await KeepScreenshot(std::move(picture), "3DVITRANE_");
}

Routine KeepScreenshot(Picture picture, std::string name) {
    constexpr float SecondsOfNews = 1;
    const std::time_t now = std::time(nullptr);
    char time[32];
    std::strftime(time, sizeof time, "%Y-%m-%d %H-%M-%S.png", std::localtime(&now));
    const auto shared = std::make_shared<const Picture>(std::move(picture));
    const auto kept = std::make_shared<std::optional<Result<std::string>>>();
    co_await Runtime::Current().Tasks().Run(
        [shared, kept, file = name + time] { *kept = KeepPicture(file, ToPng(*shared)); }, Tasks::At::Must);
    const Handle<ToastMessageUIManager> news = ToastMessageUIManager::Instance();
    if (news && *kept)
        news->ShowToastMessage(**kept ? "Saved at: " + ***kept : (*kept)->Why(), SecondsOfNews);
}
