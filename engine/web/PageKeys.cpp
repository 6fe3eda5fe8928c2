/*
 * Describes a key event to a page in the terms that browsers use for keys. PageKey combines the
 * event with the keys held in Input; NameOf works out letters and digits and looks up the rest in
 * a table.
 */
#include "engine/web/PageKeys.h"

#include <algorithm>
#include <iterator>

namespace Engine {

namespace {

struct PageKeyName {
    std::string name, code; // what it means, and the place on the keyboard
    int number = 0;
};

constexpr struct {
    Key key;
    const char *name, *code;
    int number;
} NamedKeys[] = {
    {Key::Enter, "Enter", "Enter", 13},
    {Key::Escape, "Escape", "Escape", 27},
    {Key::Tab, "Tab", "Tab", 9},
    {Key::Space, " ", "Space", 32},
    {Key::Backspace, "Backspace", "Backspace", 8},
    {Key::Delete, "Delete", "Delete", 46},
    {Key::Left, "ArrowLeft", "ArrowLeft", 37},
    {Key::Right, "ArrowRight", "ArrowRight", 39},
    {Key::Up, "ArrowUp", "ArrowUp", 38},
    {Key::Down, "ArrowDown", "ArrowDown", 40},
    {Key::Home, "Home", "Home", 36},
    {Key::End, "End", "End", 35},
    {Key::PageUp, "PageUp", "PageUp", 33},
    {Key::PageDown, "PageDown", "PageDown", 34},
    {Key::Shift, "Shift", "ShiftLeft", 16},
    {Key::Control, "Control", "ControlLeft", 17},
    {Key::Alt, "Alt", "AltLeft", 18},
    {Key::Command, "Meta", "MetaLeft", 91},
};

// Counts on Key listing A to Z and Digit0 to Digit9 without gaps. Key::C gives "c", "KeyC" and 67,
// and with Shift "C" with the same code and number. A key found nowhere gives empty names and 0.
PageKeyName NameOf(Key key, bool isUpper) {
    if (key >= Key::A && key <= Key::Z) {
        const int place = int(key) - int(Key::A);
        return {std::string(1, char((isUpper ? 'A' : 'a') + place)), std::string("Key") + char('A' + place),
                'A' + place};
    }
    if (key >= Key::Digit0 && key <= Key::Digit9) {
        const char digit = char('0' + int(key) - int(Key::Digit0));
        return {std::string(1, digit), std::string("Digit") + digit, digit};
    }
    const auto found = std::ranges::find(NamedKeys, key, [](const auto& named) { return named.key; });
    if (found == std::end(NamedKeys))
        return {};
    return {found->name, found->code, found->number};
}

} // namespace

// One bit for each, so that they add up: Control with Shift gives 2 + 8 = 10.
int PageModifiers(const Input& input) {
    return (input.IsDown(Key::Alt) ? 1 : 0) + (input.IsDown(Key::Control) ? 2 : 0) +
           (input.IsDown(Key::Command) ? 4 : 0) + (input.IsDown(Key::Shift) ? 8 : 0);
}

JsonObject PageKey(const InputEvent& event, const Input& input) {
    const PageKeyName key = NameOf(event.key, input.IsDown(Key::Shift));
    // Enter alone brings its text along. Any other key goes down as "rawKeyDown", which writes
    // nothing; a letter follows as a text event and would otherwise be written twice.
    const std::string text = event.key == Key::Enter ? "\r" : "";
    const bool isDown = event.kind == InputEvent::Kind::KeyDown;
    JsonObject values{{"type", !isDown        ? "keyUp"
                               : text.empty() ? "rawKeyDown"
                                              : "keyDown"},
                      {"key", key.name},
                      {"code", key.code},
                      {"windowsVirtualKeyCode", key.number},
                      {"modifiers", PageModifiers(input)},
                      {"autoRepeat", event.repeated}};
    // Going up writes nothing, so the text goes with the way down.
    if (isDown && !text.empty())
        values.Add({"text", text});
    return values;
}

} // namespace Engine
