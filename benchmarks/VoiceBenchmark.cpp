#include "accounts/web/ServiceAddresses.h"
#include "benchmarks/Measure.h"
#include "engine/Require.h"
#include "engine/Runtime.h"
#include "engine/voice/VoiceDevice.h"
#include "multiuser/rooms/ServiceRooms.h"
#include "multiuser/voice/VoiceLine.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <thread>

#include <unistd.h>

namespace {

using namespace Engine;
using Brantor::Utilities::Web::ServiceAddresses;
using namespace std::chrono_literals;

/// Somewhat like a vowel.
VoicePiece Sounding(int number) {
    VoicePiece piece;
    for (std::size_t i = 0; i < piece.size(); ++i) {
        const double time = double(std::size_t(number) * piece.size() + i) / VoiceRate;
        piece[i] = std::int16_t(5000 * std::sin(900 * time) + 3000 * std::sin(4300 * time) +
                                1500 * std::sin(9700 * time));
    }
    return piece;
}

void MeasureMixer() {
    constexpr int Voices = 30, Pieces = 100;
    std::vector<std::string> packed;
    VoicePacker packer;
    for (int i = 0; i < Pieces; ++i)
        packed.push_back(packer.Pack(Sounding(i)));
    VoiceMixer mixer;
    VoicePiece all;
    std::uint32_t number = 0;
    Measure("Voices: 30 at once, of each 20 ms", 1, [&] {
        for (int voice = 0; voice < Voices; ++voice)
            mixer.Take(std::to_string(voice), number, packed[number % Pieces]);
        ++number;
        mixer.Mix(all);
    });
}

/// Two programs in a room of the local service, with everything between their sound devices.
class Talk {
public:
    Talk() {
        const Handle<ServiceAddresses> services = _runtime.Single<ServiceAddresses>();
        services->Find("", "");
        services->SetAccount("user@example.org", "");
        WaitUntil([&] { return services->Ready().HasHappened(); });
        for (ServiceRooms* rooms : {&_speaker, &_listener}) {
            rooms->Connect();
            WaitUntil([&] { return rooms->IsConnected(); });
        }
        _speaker.Create({"Talk", {}, 0, 2}, "");
        WaitUntil([&] { return _speaker.IsInRoom(); });
        _listener.Join("Talk", "");
        WaitUntil([&] { return _listener.IsInRoom(); });
        _mouth.Connect(_speaker.OpenVoice([](std::string_view) {}));
        _ear.Connect(_listener.OpenVoice([this](std::string_view message) { _ear.Hear(message); }));
        Open(VoiceDevice::Kind::Microphone, [this](VoicePiece& piece) { Record(piece); });
        Open(VoiceDevice::Kind::Speakers, [this](VoicePiece& piece) { Play(piece); });
        std::this_thread::sleep_for(1s);
    }
    ~Talk() {
        _devices.clear();
        _mouth.Connect(nullptr);
        _ear.Connect(nullptr);
    }

    /// Milliseconds from the mouth to the ear.
    double Say() {
        constexpr double Piece = 1000.0 / PiecesASecond;
        constexpr double InDevices =
            Piece + 2 * Piece; // recorded before it is handed over, and waiting to be played
        _heard = 0;
        _said = 0;
        _isSpeaking = true;
        while (_heard == 0)
            std::this_thread::sleep_for(1ms);
        _isSpeaking = false;
        std::this_thread::sleep_for(300ms); // silence
        return _heard - _said + InDevices;
    }

private:
    template <class Condition> void WaitUntil(Condition&& condition) {
        for (int i = 0; i < 10'000 && !condition(); ++i) {
            _runtime.Step(1.0f / 64);
            std::this_thread::sleep_for(1ms);
        }
        Require(condition(), "The service answers");
    }
    void Open(VoiceDevice::Kind kind, std::function<void(VoicePiece&)> next) {
        const auto device = VoiceDevice::Open(kind, true, std::move(next));
        Require(bool(device), "There are silent devices");
        _devices.push_back(*device);
    }
    void Record(VoicePiece& piece) {
        piece = _isSpeaking ? Sounding(_number++) : VoicePiece{};
        if (_isSpeaking && _said == 0)
            _said = Milliseconds(Yardstick::Driver);
        _mouth.Speak(piece);
    }
    void Play(VoicePiece& piece) {
        _ear.Listen(piece);
        if (_said > 0 && _heard == 0 && *std::ranges::max_element(piece) > 2000)
            _heard = Milliseconds(Yardstick::Driver);
    }

    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("vitrane-talk-" + std::to_string(::getpid()));
    Runtime _runtime{{.data = _folder, .headless = true, .drawing = false}};
    ServiceRooms _speaker, _listener;
    VoiceLine _mouth, _ear;
    std::vector<std::shared_ptr<VoiceDevice>> _devices;
    std::atomic<bool> _isSpeaking = false;
    std::atomic<double> _said = 0, _heard = 0;
    int _number = 0;
};

const Measurements voices([] {
    MeasureMixer();
    std::unique_ptr<Talk> talk;
    MeasurePart("Voices: from mouth to ear", {150, Yardstick::Clock}, 10, [&] {
        if (!talk)
            talk = std::make_unique<Talk>();
        return talk->Say();
    });
});

} // namespace
