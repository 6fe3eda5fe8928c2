#include "engine/voice/VoiceDevice.h"

namespace Engine {

Result<std::shared_ptr<VoiceDevice>> VoiceDevice::Open(Kind, bool, std::function<void(VoicePiece&)>) {
    return Error("There are no voices in the browser.");
}
VoiceDevice::~VoiceDevice() = default;

} // namespace Engine
