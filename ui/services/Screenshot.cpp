/*
 * Takes a picture of the screen at the end of a frame, writes it as a PNG in a background task and
 * tells the user the path or the reason of a failure. TakeScreenshot captures and then hands over
 * to KeepScreenshot, which takes other pictures too. FlashScreen is separate and only drives the
 * light.
 */
#include "ui/services/Screenshot.h"

#include "core/Session.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/UserFolders.h"
#include "engine/xr/HandLook.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ToastMessageUIManager.h"

#include <ctime>
#include <optional>

using namespace Engine;

namespace {

/// As one looks at it: in a headset with one eye, and without the hand that presses the button.
Picture WhatIsSeen() {
    Drawing& drawing = Runtime::Current().Drawing();
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    if (!camera || camera->Eyes().size() < 2)
        return drawing.Capture();
    const std::uint32_t layers = camera->Layers();
    // Clears just the bit of the hands; the old mask comes back right after the capture, or the
    // hands would stay hidden.
    camera->SetLayers(layers & ~(1u << HandsLayer));
    Picture picture = drawing.CaptureEye(*camera);
    camera->SetLayers(layers);
    return picture;
}

} // namespace

Routine TakeScreenshot(Action<> onTaken) {
    co_await FrameEnd();
    Picture picture = WhatIsSeen();
    // Without pixels nothing is saved and `onTaken` isn't called.
    if (picture.pixels.empty())
        co_return;
    // Comes before the slow writing, so that the caller needn't wait for the file.
    onTaken();
    co_await KeepScreenshot(std::move(picture), "3DVITRANE_");
}

Routine KeepScreenshot(Picture picture, std::string name) {
    constexpr float SecondsOfNews = 1;
    const std::time_t now = std::time(nullptr);
    char time[32];
    // Hyphens in the time, as Windows allows no colons in file names. The text has 19 characters,
    // ".png" 4 and the end 1, so 24 of 32 are used.
    std::strftime(time, sizeof time, "%Y-%m-%d %H-%M-%S.png", std::localtime(&now));
    // Shared with the task, so that picture and result live as long as either side needs them.
    const auto shared = std::make_shared<const Picture>(std::move(picture));
    const auto kept = std::make_shared<std::optional<Result<std::string>>>();
    co_await Runtime::Current().Tasks().Run(
        [shared, kept, file = name + time] { *kept = KeepPicture(file, ToPng(*shared)); }, Tasks::At::Must);
    // Still empty when the task has set no result.
    if (!*kept)
        co_return;
    if (!**kept)
        co_return NotSaved::Tell((*kept)->Why());
    if (const Handle<ToastMessageUIManager> news = ToastMessageUIManager::Instance())
        news->ShowToastMessage(Languages::Translated("Saved at") + ": " + ***kept, SecondsOfNews);
}

Routine FlashScreen(Handle<GroupFade> light) {
    constexpr float Brightest = 0.4f, Seconds = 0.1f;
    const Action<float> show = [light](float alpha) {
        if (light)
            light->SetAlpha(alpha);
    };
    // Up to 0.4 and back, a tenth of a second each way.
    co_await LerpFunctions::LerpFloat(0, Brightest, Seconds, show);
    co_await LerpFunctions::LerpFloat(Brightest, 0, Seconds, show);
}
