/*
 * Finds what "back" should do now and does the first thing that fits. Listeners of OnGoing come
 * first, then a close or back button within reach, then the toggle switched on last. Only then
 * does it leave: through LetPageGo in login and lobby, elsewhere through an exit button.
 */
#include "ui/services/WayBack.h"

#include "core/ModuleSwitch.h"
#include "engine/HostPage.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Sight.h"

#include <algorithm>

namespace Brantor {

using namespace Engine;

namespace {

// Icons, each with one meaning.
constexpr const char *Close = "I0120", *Back = "I0005", *Exit = "I0015", *ExitOfUltrasound = "I0092";

enum class Needs { Reach, Nothing }; // a menu may have to be scrolled to the way out

/// The front-most one that can be used.
Handle<Button> ButtonWith(const char* icon, Needs needs) {
    Handle<Button> front;
    for (const Transform* root : Runtime::Current().Scene().Roots()) {
        for (const Handle<Image>& image : root->Object().FindAllInChildren<Image>()) {
            // Buttons are known by the name of their picture, which may sit on a child of the
            // button.
            const bool hasIcon = image->Sprite() && image->Sprite()->name == icon;
            const Handle<Button> button = hasIcon ? image->Object().FindInParents<Button>() : nullptr;
            if (!button || !button->IsUsable() || (needs == Needs::Reach && !ReachOf(button->Object()).point))
                continue;
            // Among several matches the one in front wins, such as the close button of the
            // uppermost window.
            if (!front || LiesBefore(button->Object(), front->Object()))
                front = button;
        }
    }
    return front;
}

} // namespace

WayBack& WayBack::Current() { return *Runtime::Current().Single<WayBack>(); }

void WayBack::Follow(Toggle& toggle) {
    toggle.OnValueChanged.Add(*this, [this, toggle = Handle(&toggle)](bool isOn) {
        // Drops toggles that are gone, and this one, so that each is listed once at most: after A,
        // B and A again the list is B, A.
        std::erase_if(_switchedOn, [&](const Handle<Toggle>& one) { return !one || one == toggle; });
        if (isOn)
            _switchedOn.push_back(toggle);
    });
}

bool WayBack::SwitchOffLast() {
    while (!_switchedOn.empty()) {
        const Handle<Toggle> last = _switchedOn.back();
        // Taken off before SetIsOn, as the listener from Follow may change the list. Entries that
        // are gone, already off or unusable are dropped on the way.
        _switchedOn.pop_back();
        if (last && last->IsOn() && last->IsUsable()) {
            last->SetIsOn(false);
            return true;
        }
    }
    return false;
}

void WayBack::Go() {
    bool isDone = false;
    // A listener that sets the flag ends the search here.
    OnGoing(isDone);
    if (isDone)
        return;
    // A close button anywhere in the scene goes before any back button.
    for (const char* icon : {Close, Back}) {
        if (const Handle<Button> button = ButtonWith(icon, Needs::Reach))
            return button->Click();
    }
    if (SwitchOffLast())
        return;
    const AppModule module = ModuleSwitch::Current()._AppModule;
    if (module == AppModule::Login || module == AppModule::Lobby)
        return LetPageGo();
    for (const char* icon : {Exit, ExitOfUltrasound}) {
        if (const Handle<Button> button = ButtonWith(icon, Needs::Nothing))
            return button->Click();
    }
}

} // namespace Brantor
