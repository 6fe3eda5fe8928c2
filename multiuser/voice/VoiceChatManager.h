#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/voice/VoiceDevice.h"
#include "multiuser/voice/VoiceLine.h"

#include <memory>
#include <string>

/// Lets the people in a room hear each other. Microphones are off at first, and the host switches them; who
/// has none still hears.
class VoiceChatManager : public Engine::Component {
public:
    RECORD(VoiceChatManager)

    /// Whether the others can hear this user. It needs a microphone.
    bool MicIsOn() const { return _microphone != nullptr; }
    void ToggleMic(bool status);
    Engine::Event<> OnMicrophoneMissed;

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    using Device = std::shared_ptr<Engine::VoiceDevice>;

    void Enter();
    void Leave();
    Engine::Routine KeepConnected();
    Engine::Routine KeepRecording();
    /// Comes to nothing when there is no such device.
    Engine::Routine Open(Engine::VoiceDevice::Kind kind, Device VoiceChatManager::* device);
    void Close(Device VoiceChatManager::* device);
    void TellOthers();

    std::shared_ptr<VoiceLine> _line; // within a room
    bool _isConnected = false;
    Device _microphone, _speakers;
    std::string _whyNot; // there is one of them
    Engine::Running _connecting, _recording;
};
