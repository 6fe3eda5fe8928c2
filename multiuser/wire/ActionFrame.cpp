/*
 * Turns room actions into bytes and back, in two depths. ToMessage and FromMessage handle the
 * whole frame with its named values, while Sealed and ReadEnvelope handle the head and carry the
 * values as raw bytes. Both writers share WriteHead, and both readers take key, number, receiver
 * and sender in that order, so a change to the head concerns all three places.
 */
#include "multiuser/wire/ActionFrame.h"

using namespace Engine;

namespace Wire {

namespace {

constexpr std::size_t MostValues = 255; // their number takes a byte

void WriteHead(Writer& writer, std::int32_t key, std::int32_t number, std::string_view to,
               std::string_view sender) {
    writer.Whole(key);
    writer.Whole(number);
    writer.Sized(to);
    writer.Sized(sender);
}

} // namespace

Result<std::string> ToMessage(const ActionFrame& frame) {
    Writer writer;
    WriteHead(writer, frame.key, frame.number, frame.to, frame.sender);
    // More than 255 values would wrap here, 256 to 0, but such a frame is refused below before its
    // bytes get out.
    writer.Byte(std::uint8_t(frame.values.size()));
    for (const auto& [name, value] : frame.values) {
        writer.Sized(name);
        value.Write(writer);
    }
    if (writer.bytes.size() > LargestFrame || frame.values.size() > MostValues)
        return Error("Action " + std::to_string(frame.key) + " is too large for a room");
    return std::move(writer.bytes);
}

Result<ActionFrame> FromMessage(std::string_view message) {
    // An oversized message is read as an empty one, so the first read fails and the error below
    // follows.
    Reader reader(message.size() <= LargestFrame ? message : std::string_view());
    ActionFrame frame;
    frame.key = reader.Whole();
    frame.number = reader.Whole();
    frame.to = reader.Text();
    frame.sender = reader.Text();
    for (int left = reader.Byte(); left > 0 && reader.IsSound(); --left) {
        std::string name = reader.Text();
        // Of two values with the same name the later one stays.
        frame.values.insert_or_assign(std::move(name), NetValue::Read(reader));
    }
    if (!reader.IsSound() || !reader.Left().empty() || !IsKey(frame.key))
        return Error("The room sent a damaged action " + std::to_string(frame.key));
    return frame;
}

std::string Sealed(const Envelope& envelope) {
    // The key, the number and the two lengths: 16 bytes besides the texts and values.
    constexpr std::size_t Numbers = 4 * sizeof(std::int32_t);
    Writer writer;
    writer.bytes.reserve(Numbers + envelope.to.size() + envelope.sender.size() + envelope.values.size());
    WriteHead(writer, envelope.key, envelope.number, envelope.to, envelope.sender);
    writer.bytes += envelope.values;
    return std::move(writer.bytes);
}

Result<Envelope> ReadEnvelope(std::string_view message) {
    Reader reader(message);
    // Braced initializers are evaluated from left to right, so these reads follow the order of
    // WriteHead.
    Envelope envelope{
        .key = reader.Whole(), .number = reader.Whole(), .to = reader.Sized(), .sender = reader.Sized()};
    envelope.values = reader.Left();
    if (!reader.IsSound() || !IsKey(envelope.key))
        return Error("This is no action");
    return envelope;
}

} // namespace Wire
