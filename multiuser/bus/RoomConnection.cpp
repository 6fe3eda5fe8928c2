/*
 * Turns actions into messages for `Carry`, and messages from the service into `OnReceived`. What
 * can't be packed or read is logged and goes no further.
 */
#include "multiuser/bus/RoomConnection.h"

#include "engine/Log.h"

using namespace Engine;

// Without a player, `to` stays empty in the message.
void RoomConnection::Send(int key, const NetValues& values, const Player* to, int number) {
    Result<std::string> message =
        Wire::ToMessage({.key = key, .values = values, .to = to ? to->userId : "", .number = number});
    if (message)
        Carry(std::move(*message));
    else
        Log::Warning(message.Why());
}

void RoomConnection::Receive(std::string_view message) {
    Result<Wire::ActionFrame> frame = Wire::FromMessage(message);
    if (!frame)
        return Log::Warning(frame.Why());
    if (Wire::IsAboutSender(frame->key))
        frame->values["UserID"] = frame->sender; // whoever he says that he is
    OnReceived(*frame);
}
