#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetRig.h"

/// Holds windows that stand in the world: its object comes to where the user's eyes are when it appears or
/// the headset is put on, upright, with its z axis where the user's floor points ahead. What is below it
/// stands around the user. When he has walked away from them, they come along with the next one that opens.
class StandsBeforeUser : public Engine::Component {
public:
    RECORD(StandsBeforeUser, _offset, _turned)

    /// Once more, after the user's floor has moved.
    void Place();
    /// To where he has walked. What he can't see there turns towards him.
    void ComeAlong();
    /// The same for those among which this one is, which shows something new.
    static void ComeAlong(const Engine::Component& window);
    /// In which direction the user has the middle between his windows.
    static Engine::Quaternion Ahead(const Engine::HeadsetRig& user);

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override { Place(); }
    void OnUpdate(float seconds) override;

private:
    void StandAround(const Engine::Vector3& eyes, const Engine::Quaternion& ahead);

    Engine::Vector3 _offset{0}; // from the eyes, in metres; z ahead
    float _turned = 0;          // to the right, in degrees
    bool _waitsForHead = false; // it isn't seen yet
    Engine::Vector3 _eyes{0};   // where they were then
    Engine::Quaternion _ahead{1, 0, 0, 0};
};
