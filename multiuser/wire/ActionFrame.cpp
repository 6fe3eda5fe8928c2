#include "multiuser/wire/ActionFrame.h"

using namespace Engine;

namespace Wire {

namespace {

constexpr std::size_t MostValues = 255; // their number takes a byte

} // namespace

Result<std::string> ToMessage(const ActionFrame& frame) {
    Writer writer;
    writer.Whole(frame.key);
    writer.Sized(frame.to);
    writer.Sized(frame.sender);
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
    Reader reader(message.size() <= LargestFrame ? message : std::string_view());
    ActionFrame frame;
    frame.key = reader.Whole();
    frame.to = reader.Text();
    frame.sender = reader.Text();
    for (int left = reader.Byte(); left > 0 && reader.IsSound(); --left) {
        std::string name = reader.Text();
        frame.values.insert_or_assign(std::move(name), NetValue::Read(reader));
    }
    if (!reader.IsSound() || !reader.Left().empty() || !IsKey(frame.key))
        return Error("The room sent a damaged action " + std::to_string(frame.key));
    return frame;
}

} // namespace Wire
