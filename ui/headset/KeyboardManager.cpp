/*
 * Routes the keys in the air to one of three places, tried in this order: a web page, an input
 * field, or the keyboard's own label. Command buttons are wired at creation and character keys in
 * Begin; End undoes only the latter. Each frame checks first that the object hangs below the
 * player's camera, then mirrors the target's text and hides the keyboard once its target is gone.
 * Others set the targets, and must clear the page when they set a field, as the page would
 * otherwise keep getting the keys.
 */
#include "ui/headset/KeyboardManager.h"

#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/text/TextEdit.h"
#include "ui/headset/Key.h"
#include "ui/themes/UITheme.h"

#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

constexpr Vector3 BeforeEyes{0.03f, -0.115f, 0.8f}; // below the line of sight, and beside a dialogue

// One for the whole runtime, so that instance() needs no search through the scene.
struct Present : Tracked {
    Handle<KeyboardManager> keyboard;
};

// The colours come by value, so setting the multiplier leaves the theme as it is. Buttons that
// aren't there are skipped.
void Paint(const Handle<Button>& button, ColorStates colors, const Color& font) {
    if (!button)
        return;
    colors.multiplier = 1;
    button->SetColors(colors);
    if (const auto label = button->Object().FindInChildren<Label>(Inactive::Include))
        label->SetColor(font);
}

} // namespace

Handle<KeyboardManager> KeyboardManager::instance() { return Runtime::Current().Single<Present>()->keyboard; }

void KeyboardManager::OnCreated() { // it doesn't fade as windows do
    Runtime::Current().Single<Present>()->keyboard = *this;
    CollectKeys();
    const struct {
        Handle<Button> button;
        void (KeyboardManager::*press)();
    } commands[] = {
        {_BackspaceButton, &KeyboardManager::Backspace}, {_ClearAllButton, &KeyboardManager::Clear},
        {_ShiftButton, &KeyboardManager::Shift},         {_CapsLockButton, &KeyboardManager::CapsLock},
        {_EnterButton, &KeyboardManager::PressEnter},    {_CloseButton, &KeyboardManager::CloseKeyboard}};
    for (const auto& [button, press] : commands)
        button->OnClicked.Add(*this, [this, press] { (this->*press)(); });
}

// Inactive keys are included, so that they get listeners, case and colours before they are first
// shown.
void KeyboardManager::CollectKeys() { keyList = keys->Object().FindAllInChildren<::Key>(Inactive::Include); }

Routine KeyboardManager::Begin() {
    Runtime::Current().Single<Present>()->keyboard = *this;
    if (keyList.empty())
        CollectKeys();
    for (const Handle<::Key>& key : keyList) {
        key->OnKeyClicked.RemoveOwner(*this); // several windows start it
        key->OnKeyClicked.Add(*this, [this](const std::string& text) { GenerateInput(text); });
        CoroutineInvoker::Instance()->Start(key->InitializeFeature());
    }
    // CapsLock applies the flag and then inverts it, so between presses the flag holds what the
    // next press will do. With isUppercase false, the keys turn to small letters here and the flag
    // ends as true: the first press gives capitals.
    capslockFlag = isUppercase;
    CapsLock();
    co_await NextFrame();
}

Routine KeyboardManager::End() {
    for (const Handle<::Key>& key : keyList) {
        key->OnKeyClicked.RemoveOwner(*this);
        CoroutineInvoker::Instance()->Start(key->DestroyFeature());
    }
    co_await NextFrame();
}

void KeyboardManager::OnUpdate(float) {
    // When it has just come to other eyes it is hidden already, and the rest waits until it is
    // shown again.
    if (!StaysBeforeEyes())
        return;
    inputText->SetText(Shown());
    const bool hasField = (TargetinputText && TargetinputText->IsActive() && TargetinputText->IsUsable()) ||
                          (TargetPage && TargetPage->IsActive());
    // The exchange stands on the left so that it runs in each such frame. Only the step from a
    // target to none hides the keyboard: true then false does, while false then false leaves one
    // open that was shown without a target.
    const bool hasFieldGone = std::exchange(_hadField, hasField) && !hasField; // with its window
    if (hasFieldGone || Runtime::Current().Input().WasPressed(Engine::Key::Escape))
        Object().SetActive(false);
}

bool KeyboardManager::StaysBeforeEyes() {
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    const Engine::Transform* parent = Transform().Parent();
    // Cameras are compared by the name of their object, so another one of the same name counts as
    // the same eyes. Without a camera the keyboard stays where it is.
    if (!eyes || (parent && parent->Object().Name() == eyes->Object().Name()))
        return true;
    Transform().SetParent(&eyes->Transform());
    // Has to follow the change of parent, since it sets a position relative to that.
    StandBefore(std::nullopt);
    Object().SetActive(false);
    return false;
}

void KeyboardManager::StandBefore(const std::optional<Pose>& view) {
    if (view) {
        // The offset is turned with the view and added to its position, which gives a place in the
        // world. Otherwise the offset is set relative to the parent, without any turn.
        Transform().SetPosition(*view * BeforeEyes);
        Transform().SetRotation(view->rotation);
    } else {
        Transform().SetLocalPosition(BeforeEyes);
        Transform().SetLocalRotation({1, 0, 0, 0});
    }
}

/// As the field itself does: passwords are dots.
std::string KeyboardManager::Shown() const {
    const Handle<Label> label = TargetinputText ? TargetinputText->TextLabel() : nullptr;
    return label ? label->Text() : Input();
}

void KeyboardManager::SetInput(const std::string& text) {
    // A field's new text reaches the label with the next update, through Shown.
    TargetinputText ? TargetinputText->SetText(text) : inputText->SetText(text);
}

void KeyboardManager::TypeInto(WebView& page, const std::string& text) {
    // Cleared before SetInput, which would otherwise write the page's text into the field used
    // last.
    TargetinputText = nullptr;
    TargetPage = page;
    SetInput(text);
    Object().SetActive(true);
}

void KeyboardManager::GiveFocusToPage() { Runtime::Current().Pointing().Focus(TargetPage->Object()); }

void KeyboardManager::PressInPage(Engine::Key key) {
    GiveFocusToPage();
    // A page gets both halves of the press, as from a real keyboard.
    for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp})
        TargetPage->OnKey({.kind = kind, .key = key});
}

void KeyboardManager::GenerateInput(const std::string& s) {
    const InputEvent typed{.kind = InputEvent::Kind::Text, .text = s}; // field and page limit it as they like
    // The page comes first, as in the other commands. Without page or field, the limit counts code
    // points, not bytes, so a letter with an accent isn't charged twice for its encoding.
    if (TargetPage) {
        GiveFocusToPage();
        TargetPage->OnKey(typed);
    } else if (TargetinputText) {
        // Characters are appended at the end, wherever the field's caret was.
        TargetinputText->SetSelection(Input().size(), Input().size());
        TargetinputText->OnKey(typed);
    } else if (ToCodePoints(Input()).size() <= std::size_t(maxInputLength))
        SetInput(Input() + s);
}

void KeyboardManager::Backspace() {
    if (TargetPage)
        return PressInPage(Engine::Key::Backspace);
    if (Input().empty())
        return;
    // A character may take several bytes, so cutting off the last byte could leave broken text.
    // The editor steps back by a whole character from the end.
    TextEdit text;
    text.SetText(Input());
    text.MoveTo(Input().size(), false);
    text.Erase(-1, TextEdit::Step::Character);
    SetInput(text.Text());
}

void KeyboardManager::Clear() {
    if (!TargetPage)
        return SetInput("");
    GiveFocusToPage();
    TargetPage->ClearWriting();
}

// A field or the label takes no line break from here: for them, enter just closes the keyboard.
void KeyboardManager::PressEnter() {
    if (TargetPage)
        PressInPage(Engine::Key::Enter);
    else
        CloseKeyboard();
}

void KeyboardManager::Shift() {
    // Keys without a second character ignore this, as the base method does nothing.
    for (const Handle<::Key>& key : keyList)
        key->ShiftKey();
}

void KeyboardManager::CapsLock() {
    for (const Handle<::Key>& key : keyList)
        key->CapsLock(capslockFlag);
    capslockFlag = !capslockFlag;
}

void KeyboardManager::CloseKeyboard() {
    // Ends the editing first, because OpenKeyboard shows the keyboard again in each frame in which
    // its field is being edited.
    if (TargetinputText)
        TargetinputText->FinishEditing();
    // The page is let go, while the field stays the target.
    TargetPage = nullptr;
    Object().SetActive(false);
}

void KeyboardManager::SetTargetInputfield(Handle<InputField> newInput) {
    // The new field isn't stored here; OpenKeyboard sets the target once that field is edited.
    if (newInput != TargetinputText)
        Object().SetActive(false);
}

void KeyboardManager::IntializeUITheme(const UITheme& theme) {
    _PanelBackground->SetColor(theme._KeyboardBackground);
    for (const Handle<::Key>& key : keyList) {
        Paint(key->Object().Get<Button>(), theme._ButtonColors, theme._FontColor);
        key->key->SetColor(theme._FontColor);
        // Only this kind of key has a second label to colour.
        if (const auto shift = dynamic_cast<const ::Shift*>(key.Get()))
            shift->subscript->SetColor(
                theme._FontColor.WithAlpha(0.7f)); // a button's own colours hardly show
    }
    for (const Handle<Button>& button : {_ShiftButton, _CapsLockButton, _EnterButton, _CloseButton})
        Paint(button, theme._ButtonColors, theme._FontColor);
    Paint(_BackspaceButton, theme._BackspaceColors, theme._FontColor);
    Paint(_ClearAllButton, theme._ClearAllColors, theme._FontColor);
    inputText->SetColor(theme._FontColor);
}
