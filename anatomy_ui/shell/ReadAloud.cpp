/*
 * Reads a text aloud while its button is locked. The lock lives in the coroutine's frame, so every
 * way out of the routine releases it, also an early return.
 */
#include "anatomy_ui/shell/ReadAloud.h"

#include "engine/Log.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// However the reading ends, the button works again, if it still exists.
class Busy {
public:
    // The handle is checked at both ends, as the button may be gone by the time the reading ends.
    // A copy would release the button too early, so copying is ruled out.
    explicit Busy(const Handle<Button>& button) : _button(button) { SetUsable(false); }
    ~Busy() { SetUsable(true); }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    void SetUsable(bool isUsable) const {
        if (_button)
            _button->SetInteractable(isUsable);
    }
    Handle<Button> _button;
};

} // namespace

// The parameters are taken by value because the routine outlives the call.
Routine ReadAloud(Handle<SpeechPlayer> speaker, std::string text, Handle<Button> button) {
    const Busy busy(button);
    co_await speaker->Speak(std::move(text));
    // The player may have been destroyed during the wait.
    if (!speaker)
        co_return;
    if (!speaker->Failure().empty()) {
        Log::Warning(speaker->Failure());
        if (const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance())
            toast->ShowToastTranslatedMessage("The name can’t be read aloud", 3);
    }
    co_await Seconds(speaker->ClipSeconds());
}

} // namespace Brantor::Anatomy
