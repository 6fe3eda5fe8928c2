/*
 * Connects this player's voice with the room he is in. Entering makes a `VoiceLine` and starts a
 * routine that keeps it connected through a socket of its own; a second routine looks after the
 * microphone while that is switched on. Both devices work on the same line: the microphone speaks
 * into it and the speakers listen to it. They are opened and closed in tasks. `Leave` ends all
 * this and does no harm when nothing was begun.
 */
#include "multiuser/voice/VoiceChatManager.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"

#include <utility>

using namespace Engine;

void VoiceChatManager::OnCreated() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { Enter(); });
    network->OnRoleChanged.Add(*this, [this] {
        if (!NetworkManager::Instance()->Role())
            Leave();
    });
    FollowAction(*this, RoomActions::SwitchMic, [this](bool status) { ToggleMic(status); });
    TellOthers();
}

void VoiceChatManager::OnDisabled() { Leave(); }

void VoiceChatManager::Enter() {
    Leave();
    _line = std::make_shared<VoiceLine>();
    _connecting = Start(KeepConnected());
}

void VoiceChatManager::Leave() {
    // Before `_line` goes, which this routine uses without a check.
    _connecting.Stop();
    ToggleMic(false);
    Close(&VoiceChatManager::_speakers);
    // A device or an unfinished task may still hold the line, so it is parted from its socket
    // here.
    if (_line)
        _line->Connect(nullptr);
    _line = nullptr;
    _isConnected = false;
}

Routine VoiceChatManager::KeepConnected() {
    constexpr float BetweenAttempts = 2;
    // Each `continue` passes through the pause too, so a lost connection, seen by `_isConnected`,
    // is replaced after about 2 seconds.
    for (;; co_await Seconds(BetweenAttempts)) {
        if (_isConnected)
            continue;
        // Messages come on another thread, perhaps after `Leave`. The weak pointer doesn't keep
        // the line alive for them, but the lock holds it while one is heard.
        auto socket =
            NetworkManager::Instance()->OpenVoice([line = std::weak_ptr(_line)](std::string_view message) {
                if (const auto listening = line.lock())
                    listening->Hear(message);
            });
        if (!socket)
            continue;
        socket->OnEnded.Add(*this, [this](const std::string&) { _isConnected = false; });
        _line->Connect(std::move(socket));
        _isConnected = true;
        if (!_speakers)
            co_await Open(VoiceDevice::Kind::Speakers, &VoiceChatManager::_speakers);
    }
}

void VoiceChatManager::ToggleMic(bool status) {
    _recording.Stop();
    if (status && _line && !_microphone) {
        _recording = Start(KeepRecording());
    } else if (!status && _microphone) {
        Close(&VoiceChatManager::_microphone);
        TellOthers();
    }
}

Routine VoiceChatManager::KeepRecording() {
    constexpr float BetweenAttempts = 5, BetweenLooks = 1;
    for (bool isNews = true;; co_await Seconds(BetweenAttempts)) { // somebody may plug one in
        // The first attempt is made even when the microphone is forbidden, as is the one after a
        // loss that was just reported only if it no longer is.
        if (isNews || !VoiceDevice::IsMicrophoneForbidden())
            co_await Open(VoiceDevice::Kind::Microphone, &VoiceChatManager::_microphone);
        if (_microphone) {
            TellOthers();
            while (!_microphone->IsLost())
                co_await Seconds(BetweenLooks);
            Close(&VoiceChatManager::_microphone);
            isNews = true;
        }
        // A failure is told once; further ones stay silent until a microphone has worked and been
        // lost.
        if (!std::exchange(isNews, false))
            continue;
        TellOthers();
        OnMicrophoneMissed();
        if (NetworkManager::State().isTrueMaster)
            co_return; // whose own switch is off again
    }
}

Routine VoiceChatManager::Open(VoiceDevice::Kind kind, Device VoiceChatManager::* device) {
    struct Opened {
        Device device;
        std::string whyNot;
    };
    // Shared with the task, which may still write to it when this routine has been stopped.
    const auto opened = std::make_shared<Opened>();
    const bool isSilent = Runtime::Current().Options().headless;
    co_await Runtime::Current().Tasks().Run([opened, kind, isSilent, line = _line] {
        const auto next = [kind, line](VoicePiece& piece) {
            if (kind == VoiceDevice::Kind::Microphone)
                line->Speak(piece);
            else
                line->Listen(piece);
        };
        if (const auto found = VoiceDevice::Open(kind, isSilent, next))
            opened->device = *found;
        else
            opened->whyNot = found.Why();
    });
    this->*device = opened->device;
    // A success empties the reason, so the same failure is logged again if it comes back later.
    if (std::exchange(_whyNot, opened->whyNot) != opened->whyNot && !_whyNot.empty())
        Log::Warning(_whyNot); // once, however often it is tried
}

void VoiceChatManager::Close(Device VoiceChatManager::* device) {
    // The field is null at once, and the task lets go of the device when it is done.
    if (this->*device)
        Runtime::Current().Tasks().Run([closing = std::exchange(this->*device, nullptr)] {});
}

void VoiceChatManager::TellOthers() {
    NetworkManager::Instance()->SetPlayerProperty("MicIsOn", MicIsOn() ? "True" : "False");
}
