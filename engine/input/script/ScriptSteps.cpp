/*
 * Carries out a script's steps, one line at a time. Do cuts off the first word, looks it up among
 * the headset's steps and then in Kinds, and runs the matching routine over as many frames as it
 * needs. Steps that aim share `_point`: Reach finds it before the deadline `_waitsUntil`, Approach
 * also lets it settle, and FeedPointer sends it on as mouse or headset input. The result stays in
 * `_outcome`, where a failure is also the sign for the calling routine to stop, so HasFailed is
 * checked after Reach and Approach. Steps share these fields, so one must end before another
 * begins.
 */
#include "engine/input/script/ScriptSteps.h"

#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Files.h"
#include "engine/input/ScriptPlayer.h"
#include "engine/input/script/InterfaceList.h"
#include "engine/input/script/MeshList.h"

#include <algorithm>
#include <cmath>
#include <fstream>

#include <unistd.h>

namespace Engine {

using EventKind = InputEvent::Kind;

namespace {

constexpr float DefaultPatience = 30; // seconds

struct Words {
    std::string_view before, after;
};

/// Cut at the last " word " outside quotes; `after` is empty without one.
Words CutAt(std::string_view text, std::string_view word) {
    // The blanks belong to the word, so "Tomato" holds no "to". With "to", the text "a to b to c"
    // gives "a to b" and "c", since a later match replaces an earlier one, and in "Go to bed" to
    // Bin, with the first three words in double quotes, only the second "to" counts.
    const std::string wanted = " " + std::string(word) + " ";
    bool quoted = false;
    Words words{text, {}};
    for (std::size_t i = 0; i < text.size(); ++i) {
        quoted ^= text[i] == '"';
        if (!quoted && text.substr(i).starts_with(wanted))
            words = {text.substr(0, i), text.substr(i + wanted.size())};
    }
    return words;
}

/// "Enter", "return", "ctrl", "5": as people write them.
std::optional<Key> KeyNamed(std::string_view name) {
    constexpr std::pair<std::string_view, Key> Others[] = {{"return", Key::Enter},
                                                           {"esc", Key::Escape},
                                                           {"del", Key::Delete},
                                                           {"ctrl", Key::Control},
                                                           {"cmd", Key::Command}};
    const auto lower = [](std::string_view text) {
        std::string result(text);
        // The character goes in as unsigned because `std::tolower` is undefined for negative
        // values, which bytes beyond ASCII can be.
        std::transform(result.begin(), result.end(), result.begin(),
                       [](unsigned char c) { return std::tolower(c); });
        return result;
    };
    const std::string wanted = lower(name);
    for (const auto& [other, key] : Others) {
        if (wanted == other)
            return key;
    }
    for (const auto& [known, key] : EnumeratorsOf(Key())) {
        // A digit is found by its longer name: "5" is compared as "digit5" too. `Key::None` is
        // passed over, so that "none" doesn't count as a key.
        if (key != Key::None && (wanted == lower(known) || "digit" + wanted == lower(known)))
            return key;
    }
    return std::nullopt;
}

/// The key that types it, for letters, digits and blanks.
Key KeyFor(char32_t character) {
    if (character == ' ')
        return Key::Space;
    // The range is checked before the cast to `char`, which would otherwise turn a higher code
    // point into some unrelated letter. Case is lost in KeyNamed, so "A" and "a" give the same
    // key.
    return character < 128 ? KeyNamed(std::string(1, char(character))).value_or(Key::None) : Key::None;
}

// One entry that can't be read empties the whole result. Callers take an empty list as a failure,
// so a finger is not dropped silently.
std::vector<Vector2> ReadPixels(std::string_view text) {
    std::vector<Vector2> pixels;
    for (std::string_view one : Split(text, ' ')) {
        if (one.empty())
            continue;
        const std::optional<Vector2> pixel = ScriptTarget::ReadPixel(one);
        if (!pixel)
            return {};
        pixels.push_back(*pixel);
    }
    return pixels;
}

/// Since the system started it, so with everything that happens before `main`.
double MillisecondsSinceStart() {
    std::ifstream file("/proc/self/stat");
    const std::string line(std::istreambuf_iterator<char>(file), {});
    // The program's name stands in parentheses and may itself hold blanks or parentheses, so
    // splitting starts behind the last one. What is left begins with a blank, which makes field 0
    // empty and field 1 the third of the whole line; field 20 is then the 22nd, the start time.
    const std::vector<std::string_view> fields =
        Split(std::string_view(line).substr(line.rfind(')') + 1), ' ');
    const std::int64_t started =
        fields.size() > 20 ? ParseLong(fields[20]).value_or(0) : 0; // clock ticks after boot
    timespec now{};
    // The start time counts from boot with time asleep included, and so does this clock. At 100
    // ticks a second, a start at tick 250 takes off 2500 ms. If the start can't be read it counts
    // as 0, and the result is the time since boot.
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) * 1000 + double(now.tv_nsec) / 1e6 -
           double(started) * 1000 / double(sysconf(_SC_CLK_TCK));
}

// Two decimals: 16.6667 becomes 1667 hundredths, so 16.67.
std::string Rounded(double value) { return ToText(std::round(value * 100) / 100); }

} // namespace

// One row of the table that Do searches. `ForTarget` makes Do insist on an argument and take a
// "within" with seconds off its end; other steps get their argument untouched.
struct ScriptSteps::Kind {
    enum class Patience { None, ForTarget };
    std::string_view name;
    Work work;
    Patience patience = Patience::None;
};

// Names are matched exactly, with case. "type" has no patience for targets, so "type come within
// reach" types all three words.
const ScriptSteps::Kind ScriptSteps::Kinds[] = {
    {"wait", &ScriptSteps::Wait, Kind::Patience::ForTarget},
    {"gone", &ScriptSteps::WaitUntilGone, Kind::Patience::ForTarget},
    {"click", &ScriptSteps::Click, Kind::Patience::ForTarget},
    {"double", &ScriptSteps::DoubleClick, Kind::Patience::ForTarget},
    {"hover", &ScriptSteps::Hover, Kind::Patience::ForTarget},
    {"press", &ScriptSteps::Press, Kind::Patience::ForTarget},
    {"release", &ScriptSteps::Release},
    {"drag", &ScriptSteps::Drag, Kind::Patience::ForTarget},
    {"wheel", &ScriptSteps::Wheel},
    {"touch", &ScriptSteps::Touch},
    {"pinch", &ScriptSteps::Pinch},
    {"type", &ScriptSteps::Type},
    {"key", &ScriptSteps::PressKey},
    {"point", &ScriptSteps::Point, Kind::Patience::ForTarget},
    {"part", &ScriptSteps::Part},
    {"free", &ScriptSteps::Free},
    {"list", &ScriptSteps::List},
    {"meshes", &ScriptSteps::Meshes},
    {"shot", &ScriptSteps::Shoot},
    {"frames", &ScriptSteps::Frames},
    {"sleep", &ScriptSteps::Sleep},
    {"stats", &ScriptSteps::Statistics},
    {"quit", &ScriptSteps::Quit},
};

// `line` is taken by value and lives as long as the routine, so the views cut from it stay valid
// across the waits. Headset steps are asked first, so a name known there would hide the same name
// in Kinds.
Routine ScriptSteps::Do(std::string line) {
    _outcome = Error("it broke off"); // unless the step comes to its end
    const std::string_view trimmed = Trimmed(line);
    const auto [name, rest] = SplitOnce(trimmed, ' ');
    if (HeadsetSteps::Has(name)) {
        const Result<> done = _headset.Do(name, rest);
        co_await NextFrame();
        co_await NextFrame(); // it has been taken in
        _outcome = done ? Result<std::string>(std::string()) : Error(done.Why());
        co_return;
    }
    const auto kind =
        std::find_if(std::begin(Kinds), std::end(Kinds), [&](const Kind& one) { return one.name == name; });
    if (kind == std::end(Kinds)) {
        Fail("there is no step \"" + std::string(name) + "\"");
        co_return;
    }
    std::string argument(rest);
    float patience = DefaultPatience;
    if (kind->patience == Kind::Patience::ForTarget) {
        const Words words = CutAt(rest, "within");
        if (!words.after.empty()) {
            const std::optional<float> seconds = ParseFloat(Trimmed(words.after));
            // Written as a negated comparison so that NaN is refused as well as negative numbers.
            // Zero is allowed and means a single look.
            if (!seconds || !(*seconds >= 0)) {
                Fail("\"within\" needs a number of seconds");
                co_return;
            }
            patience = *seconds;
            argument = words.before;
        }
        if (Trimmed(argument).empty()) {
            Fail("it needs a target");
            co_return;
        }
    }
    // The deadline is set once for the whole step. A drag that spends 20 of its 30 seconds finding
    // one end has 10 left for the other.
    _waitsUntil = _runtime.Time() + double(patience);
    // Has to come before the work begins: the routines only report failures, and HasFailed would
    // otherwise see the error set at the top.
    _outcome = std::string();
    co_await (this->*kind->work)(std::move(argument));
}

// Adds up the time between calls. The first call has nothing to measure from and only sets the
// starting moment, so n calls give n - 1 frames.
void ScriptSteps::CountFrame() {
    const auto now = std::chrono::steady_clock::now();
    if (_measured.last) {
        const double milliseconds = std::chrono::duration<double, std::milli>(now - *_measured.last).count();
        ++_measured.frames;
        _measured.milliseconds += milliseconds;
        _measured.longest = std::max(_measured.longest, milliseconds);
    }
    _measured.last = now;
}

// Looks once before it checks the time, so a target that is already there is found even with no
// patience left. On failure `_point` keeps its old value and the reason comes from the last look.
Routine ScriptSteps::Reach(std::string target) {
    const ScriptTarget wanted(target);
    ScriptTarget::Place place = wanted.Find();
    while (!place.point && _runtime.Time() < _waitsUntil) {
        co_await NextFrame();
        place = wanted.Find();
    }
    if (place.point)
        _point = *place.point;
    else
        Fail(place.why);
}

Routine ScriptSteps::Approach(std::string target) {
    constexpr int Patience = 60; // frames; some things never stop moving
    co_await Reach(target);
    // Goes on until the target moves less than half a pixel between two frames, or takes the
    // latest place after 60 frames. If Reach fails in here, `_point` is unchanged, the distance is
    // 0 and the loop ends; the check below then stops the step.
    for (int frame = 0; frame < Patience && !HasFailed(); ++frame) {
        const Vector2 before = _point;
        co_await NextFrame();
        co_await Reach(target);
        if (glm::distance(before, _point) < 0.5f)
            break;
    }
    if (HasFailed())
        co_return;
    // The pointer arrives a frame ahead of any button, so whatever reacts to hovering has had its
    // turn before a press.
    FeedPointer(EventKind::PointerMoved);
    co_await NextFrame();
}

void ScriptSteps::Feed(InputEvent event) { _runtime.Input().Feed(std::move(event)); }

// The pointer's moves and buttons all pass through here, which is why click, hover and drag work
// unchanged in a headset, with `_hand` doing the pointing.
void ScriptSteps::FeedPointer(EventKind kind, MouseButton button) {
    if (_headset.IsWorn())
        _headset.Use(_hand, kind, _point, button);
    else
        Feed({.kind = kind, .position = _point, .button = button});
}

void ScriptSteps::FeedKey(Key key, bool down) {
    Feed({.kind = down ? EventKind::KeyDown : EventKind::KeyUp, .key = key});
}

Routine ScriptSteps::Wait(std::string argument) { co_await Reach(argument); }

Routine ScriptSteps::WaitUntilGone(std::string argument) {
    const ScriptTarget target(argument);
    // Goes by `isThere`, not by `point`, so a target that is merely covered is not gone yet. One
    // that isn't there to begin with succeeds at once, while a pixel is always there and runs into
    // the deadline.
    while (target.Find().isThere) {
        if (_runtime.Time() >= _waitsUntil) {
            Fail(argument + " is still there");
            co_return;
        }
        co_await NextFrame();
    }
}

namespace {

constexpr std::pair<std::string_view, MouseButton> Buttons[] = {
    {"left", MouseButton::Left}, {"right", MouseButton::Right}, {"middle", MouseButton::Middle}};

/// Takes a button's name off the end.
MouseButton TakeButton(std::string& argument) {
    // "Door right" becomes "Door" with the right button. Only one name is taken off, so an object
    // called "Arrow left" is written "Arrow left left". A text in quotes ends with its quote and
    // is left whole.
    for (const auto& [name, button] : Buttons) {
        const std::string ending = " " + std::string(name);
        if (argument.ends_with(ending)) {
            argument.resize(argument.size() - ending.size());
            return button;
        }
    }
    return MouseButton::Left;
}

} // namespace

// Down and up fall in separate frames, so a double click takes four. `_point` is not looked up
// again between the clicks.
Routine ScriptSteps::ClickAt(MouseButton button, int times) {
    for (int i = 0; i < times; ++i) {
        FeedPointer(EventKind::ButtonDown, button);
        co_await NextFrame();
        FeedPointer(EventKind::ButtonUp, button);
        co_await NextFrame();
    }
}

Routine ScriptSteps::Click(std::string argument) {
    const MouseButton button = TakeButton(argument);
    co_await Approach(argument);
    if (!HasFailed())
        co_await ClickAt(button, 1);
}

Routine ScriptSteps::DoubleClick(std::string argument) {
    co_await Approach(argument);
    if (!HasFailed())
        co_await ClickAt(MouseButton::Left, 2);
}

Routine ScriptSteps::Hover(std::string argument) { co_await Approach(argument); }

Routine ScriptSteps::Press(std::string argument) {
    const MouseButton button = TakeButton(argument);
    co_await Approach(argument);
    if (HasFailed())
        co_return;
    FeedPointer(EventKind::ButtonDown, button);
    // Remembered for Release, which may come several steps later.
    _held.push_back(button);
    co_await NextFrame();
}

Routine ScriptSteps::Release(std::string) {
    if (_held.empty()) {
        Fail("nothing is pressed");
        co_return;
    }
    // The list is emptied as it is read, so a second release fails. The buttons go up at `_point`,
    // wherever later steps have left it: press, hover and release together make a drag.
    for (const MouseButton button : std::exchange(_held, {}))
        FeedPointer(EventKind::ButtonUp, button);
    co_await NextFrame();
}

Routine ScriptSteps::Drag(std::string argument) {
    constexpr int Steps = 12, Rest = 6; // frames; the rest at the end keeps lists from rolling on
    const Words words = CutAt(argument, "to");
    const std::string from(words.before), to(words.after);
    if (to.empty()) {
        Fail("it needs two targets, with \"to\" between them");
        co_return;
    }
    // The far end is looked up first because Approach has to come last, leaving the pointer and
    // `_point` at the start. The end is not followed if it moves during the drag.
    co_await Reach(to);
    if (HasFailed())
        co_return;
    const Vector2 end = _point;
    co_await Approach(from);
    if (HasFailed())
        co_return;
    const Vector2 start = _point;
    FeedPointer(EventKind::ButtonDown);
    co_await NextFrame();
    for (int step = 1; step <= Steps; ++step) {
        // From x = 0 to x = 120 the pointer moves 10 pixels a frame. At step 12 the share is
        // exactly 1, so it stops on the end itself.
        _point = glm::mix(start, end, float(step) / Steps);
        FeedPointer(EventKind::PointerMoved);
        co_await NextFrame();
    }
    for (int frame = 0; frame < Rest; ++frame)
        co_await NextFrame();
    FeedPointer(EventKind::ButtonUp);
    co_await NextFrame();
}

Routine ScriptSteps::Wheel(std::string argument) {
    const Words words = CutAt(argument, "with");
    const std::optional<float> steps = ParseFloat(Trimmed(words.before));
    // `Key::None` means that no key was asked for, an empty optional that the name is unknown.
    const std::optional<Key> held = words.after.empty() ? Key::None : KeyNamed(Trimmed(words.after));
    // The limit keeps the step to a thousand frames at most, and the negated comparison refuses
    // NaN too.
    if (!steps || !(std::abs(*steps) <= 1000) || !held) {
        Fail("it needs a number of steps, and a key behind \"with\"");
        co_return;
    }
    if (*held != Key::None)
        FeedKey(*held, true);
    // One event a frame, with the remainder last: -2.5 is sent as -1, -1 and -0.5. The key stays
    // down throughout, and zero steps send no wheel event.
    for (float left = std::abs(*steps); left > 0; left -= 1) {
        const float step = std::copysign(std::min(left, 1.0f), *steps);
        Feed({.kind = EventKind::Wheel, .position = {0, step}});
        co_await NextFrame();
    }
    if (*held != Key::None)
        FeedKey(*held, false);
}

// Both lists need the same length, since they are read with one index; Touch checks this and Pinch
// builds two pairs. The index also serves as the finger's number.
Routine ScriptSteps::MoveFingers(std::vector<Vector2> from, std::vector<Vector2> to) {
    constexpr int Steps = 12;
    const auto feed = [&](EventKind kind, float share) {
        for (std::size_t finger = 0; finger < from.size(); ++finger)
            Feed(
                {.kind = kind, .position = glm::mix(from[finger], to[finger], share), .finger = int(finger)});
    };
    feed(EventKind::TouchDown, 0);
    co_await NextFrame();
    // Equal places make this a tap: the fingers go down in one frame and up in the next, with no
    // moves between.
    for (int step = 1; step <= Steps && from != to; ++step) {
        feed(EventKind::TouchMoved, float(step) / Steps);
        co_await NextFrame();
    }
    feed(EventKind::TouchUp, 1);
    co_await NextFrame();
}

Routine ScriptSteps::Touch(std::string argument) {
    const Words words = CutAt(argument, "to");
    const std::vector<Vector2> from = ReadPixels(words.before);
    // Without "to" the fingers come up where they went down. "10,50 90,50 to 30,50 70,50" moves
    // two fingers towards each other; lists of different length fail.
    const std::vector<Vector2> to = words.after.empty() ? from : ReadPixels(words.after);
    if (from.empty() || from.size() != to.size()) {
        Fail("it needs the pixels that fingers touch, as X,Y");
        co_return;
    }
    co_await MoveFingers(from, to);
}

Routine ScriptSteps::Pinch(std::string argument) {
    constexpr float Reach = 100; // pixels from the middle to each finger where they are farthest apart
    const Words words = CutAt(argument, "by");
    const std::optional<Vector2> middle = ScriptTarget::ReadPixel(words.before);
    const std::optional<float> factor = ParseFloat(Trimmed(words.after));
    if (!middle || !factor || !(*factor > 0)) {
        Fail("it needs a place and a factor: X,Y by F");
        co_return;
    }
    // The wider of the two distances is always 100 pixels. A factor of 2 goes from 50 to 100,
    // since 1 / 2 is below 1, and a factor of 0.5 goes from 100 to 50. The fingers lie level, left
    // and right of the middle.
    const Vector2 start(Reach * std::min(1.0f, 1 / *factor), 0), end = start * *factor;
    co_await MoveFingers({*middle - start, *middle + start}, {*middle - end, *middle + end});
}

// All characters go out within one frame, each as key down, text and key up. One without a key,
// such as "é", sends its text alone. Quotes are typed like anything else.
Routine ScriptSteps::Type(std::string argument) {
    for (const char32_t character : ToCodePoints(argument)) {
        const Key key = KeyFor(character);
        if (key != Key::None)
            FeedKey(key, true);
        Feed({.kind = EventKind::Text, .text = ToUtf8(std::u32string(1, character))});
        if (key != Key::None)
            FeedKey(key, false);
    }
    co_await NextFrame();
}

Routine ScriptSteps::PressKey(std::string argument) {
    std::vector<Key> keys;
    // All names are looked up before a key goes down, so an unknown one can't leave the others
    // held.
    for (std::string_view name : Split(Trimmed(argument), '+')) {
        const std::optional<Key> key = KeyNamed(name);
        if (!key) {
            Fail("there is no key \"" + std::string(name) + "\"");
            co_return;
        }
        keys.push_back(*key);
    }
    for (const Key key : keys)
        FeedKey(key, true);
    // Only a single key types text: "a" sends "a" and "space" sends a blank, while "ctrl+a" or
    // "enter" send keys alone.
    if (keys.size() == 1 && keys[0] == Key::Space)
        Feed({.kind = EventKind::Text, .text = " "});
    else if (keys.size() == 1 && argument.size() == 1)
        Feed({.kind = EventKind::Text, .text = argument});
    co_await NextFrame();
    // Released in reverse, so in "ctrl+c" the first key is still held when the second comes up.
    std::for_each(keys.rbegin(), keys.rend(), [this](Key key) { FeedKey(key, false); });
    co_await NextFrame();
}

Routine ScriptSteps::Point(std::string argument) {
    const auto [name, target] = SplitOnce(Trimmed(argument), ' ');
    const std::optional<HandSide> side = HeadsetSteps::SideNamed(name);
    if (!side || Trimmed(target).empty()) {
        Fail("it needs a hand, left or right, and a target");
        co_return;
    }
    _headset.PutOn();
    co_await NextFrame(); // the eyes are in the headset then
    _hand = *side;
    co_await Approach(std::string(target));
    // The chosen hand counts for this step only. Later clicks go back to the right one, whether or
    // not the target was reached.
    _hand = HandSide::Right;
    if (!HasFailed())
        _outcome = _headset.PlaceOf(*side);
}

Routine ScriptSteps::Part(std::string argument) {
    const auto& find = _runtime.Single<ScriptAnswers>()->partOnScreen;
    const std::optional<Vector2> place = find ? find(std::string(Trimmed(argument))) : std::nullopt;
    // Answers "hidden" both when the part has no place on the screen and when `partOnScreen` is
    // not set; neither is a failure.
    _outcome = place ? ScriptTarget::WritePixel(*place) : "hidden";
    co_return;
}

Routine ScriptSteps::Free(std::string argument) {
    const auto& measure = _runtime.Single<ScriptAnswers>()->modelInSight;
    std::vector<std::string> names;
    for (const std::string_view name : Split(argument, ' ')) {
        if (!name.empty())
            names.emplace_back(name);
    }
    // "null" stands for a missing `modelInSight`, so the answer can still be read as JSON.
    _outcome = measure ? measure(names) : "null";
    co_return;
}

// With a file the answer stays empty and the list goes there with a line end; only a failed write
// is reported.
void ScriptSteps::Tell(const std::string& list, std::string_view file) {
    if (file.empty())
        _outcome = list;
    else if (const Result<> written = WriteFile(file, list + "\n"); !written)
        Fail(written.Why());
}

Routine ScriptSteps::List(std::string argument) {
    Tell(ListInterface(_runtime.Scene()), Trimmed(argument));
    co_return;
}

Routine ScriptSteps::Meshes(std::string argument) {
    Tell(ListMeshes(), Trimmed(argument));
    co_return;
}

Routine ScriptSteps::Shoot(std::string argument) {
    const std::string file(Trimmed(argument));
    if (file.empty()) {
        Fail("it needs a file");
        co_return;
    }
    co_await NextFrame(); // all that has happened is on the screen then
    const Picture picture = _runtime.Drawing().Capture();
    if (picture.pixels.empty())
        Fail("nothing is drawn in this run");
    else if (const Result<> written = WriteFile(file, ToPng(picture)); !written)
        Fail(written.Why());
}

Routine ScriptSteps::Frames(std::string argument) {
    const std::optional<std::int32_t> count = ParseInt(Trimmed(argument));
    if (!count || *count < 0)
        Fail("it needs a number of frames");
    // `count` is tested again because the failure above doesn't return; a negative count ends the
    // loop at once.
    for (int frame = 0; count && frame < *count; ++frame)
        co_await NextFrame();
}

Routine ScriptSteps::Sleep(std::string argument) {
    const std::optional<float> seconds = ParseFloat(Trimmed(argument));
    if (!seconds || !(*seconds >= 0))
        Fail("it needs a number of seconds");
    else
        co_await Seconds(*seconds);
}

Routine ScriptSteps::Statistics(std::string) {
    const DrawingStatistics& drawing = _runtime.Drawing().Statistics();
    // Reading the figures also resets them, so each call covers the time since the one before.
    // `last` is kept, so the frame under way still counts.
    const int frames = std::exchange(_measured.frames, 0);
    // With no frames the divisor is 1 and the mean 0. 120 frames in 2000 ms give 16.67.
    const double mean = std::exchange(_measured.milliseconds, 0) / std::max(frames, 1);
    _outcome = "{\"frames\":" + std::to_string(frames) + ",\"frameMs\":" + Rounded(mean) +
               ",\"longestFrameMs\":" + Rounded(std::exchange(_measured.longest, 0)) +
               ",\"drawnFrames\":" + std::to_string(drawing.drawnFrames) +
               ",\"drawMs\":" + Rounded(drawing.milliseconds) +
               ",\"drawCalls\":" + std::to_string(drawing.drawCalls) +
               ",\"triangles\":" + std::to_string(drawing.triangles) +
               ",\"pixels\":" + std::to_string(drawing.pixels) +
               ",\"memoryMb\":" + Rounded(MegabytesInUse()) +
               ",\"sinceStartMs\":" + Rounded(MillisecondsSinceStart()) + "}";
    co_return;
}

Routine ScriptSteps::Quit(std::string) {
    _hasQuit = true;
    _runtime.Quit();
    co_return;
}

} // namespace Engine
