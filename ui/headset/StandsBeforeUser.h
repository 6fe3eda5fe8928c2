#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetRig.h"
#include "ui/windows/PanelBase.h"

#include <functional>
#include <vector>

/// Holds windows that stand in the world: its object comes to where the user's eyes are when it appears or
/// the headset is put on, upright, with its z axis where the user's floor points ahead. What is below it
/// stands around the user. When he has walked away from them, they come along with the next thing that opens,
/// or once he stands where he can't read one of them, and stand beside the model as he sees it then.
class StandsBeforeUser : public Engine::Component {
public:
    RECORD(StandsBeforeUser, _offset, _turned, _onHand)

    /// Those of the module. Null without.
    static Engine::Handle<StandsBeforeUser> Current();
    /// That is what the user looks at: a point in the model's space.
    static void StandBeside(Engine::Transform& model, const Engine::Vector3& middle);
    /// The same where it comes anew. The user comes to where he sees it, and they with him.
    static void ShowUser(Engine::Transform& model, const Engine::Vector3& middle);
    /// The user comes to where they, as all else of the module, are made for.
    void Appear();
    /// Once more, after the user's floor has moved.
    void Place();
    /// To where he has walked. What he can't see there turns towards him.
    void ComeAlong();
    /// The same for those among which this one is, which shows something new.
    static void ComeAlong(const Engine::Component& window);
    /// The same for those of the user, who gets something to look at in the middle between them. In which
    /// direction he has that.
    static Engine::Quaternion MiddleFor(const Engine::HeadsetRig& user);
    /// Something solid stands before some of it, other than what `mayStand` there.
    static bool IsHidden(const Engine::AnchoredRect& window, const Engine::Vector3& eyes,
                         const std::function<bool(const Engine::SceneObject&)>& mayStand = {});

    Engine::Event<> OnMoved; // with all windows
    Engine::Event<> OnRest;  // he has stopped, and sees them from there

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override { Appear(); }
    void OnUpdate(float seconds) override;

private:
    Engine::Quaternion AheadFor(const Engine::HeadsetRig& user, const Engine::Vector3& eyes) const;
    void StandAround(const Engine::Vector3& eyes, const Engine::Quaternion& ahead);
    /// All that are open, neither hidden, far aside, from behind or edge-on nor from afar.
    bool CanBeRead(const Engine::Vector3& eyes, const Engine::Quaternion& ahead) const;

    Engine::Vector3 _offset{0};                  // from the eyes, in metres; z ahead
    float _turned = 0;                           // to the right, in degrees
    Engine::Handle<Engine::SceneObject> _onHand; // those in it are carried along anyway
    bool _isComing = false;                      // he doesn't see it yet
    Engine::Vector3 _eyes{0};                    // where they were then
    Engine::Quaternion _ahead{1, 0, 0, 0};
    std::vector<Engine::Handle<PanelBase>> _windows;
    Engine::Vector3 _restsAt{0}; // his eyes
    float _restsFor = 0;         // seconds
};
