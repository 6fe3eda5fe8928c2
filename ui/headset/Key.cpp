/*
 * Connects a key's button with the character on its label. Since the label is read at each click,
 * changing its text by caps lock or shift is enough to change what is typed.
 */
#include "ui/headset/Key.h"

#include "engine/LetterCase.h"
#include "engine/Require.h"
#include "engine/SceneObject.h"
#include "engine/ui/Button.h"

using Engine::Handle; // `Engine::Key` is one that is pressed with a finger

void Key::OnCreated() { key = LabelBelow("Text"); }

Handle<Engine::Label> Key::LabelBelow(const char* name) const {
    const Handle<Engine::Transform> place = Transform().Find(name);
    Engine::Require(bool(place), "A key has its characters");
    return place->Object().Get<Engine::Label>();
}

Engine::Routine Key::Begin() {
    const Handle<Engine::Button> button = Object().Get<Engine::Button>();
    // Begin may run repeatedly; without this, one click would type the character several times.
    button->OnClicked.RemoveOwner(*this);
    button->OnClicked.Add(*this, [this] { OnKeyClicked(std::string(key->Text())); });
    co_await Engine::NextFrame();
}

Engine::Routine Key::End() {
    // Removes the listeners of others on this button too, not just the key's own.
    Object().Get<Engine::Button>()->OnClicked.Clear();
    co_await Engine::NextFrame();
}

void Alphabet::CapsLock(bool isUppercase) {
    key->SetText(isUppercase ? Engine::WithCapital(key->Text()) : Engine::WithoutCase(key->Text()));
}

void Shift::OnCreated() {
    Key::OnCreated();
    subscript = LabelBelow("Subscript");
}

void Shift::ShiftKey() {
    // Kept aside because the next line overwrites it. A second call swaps the two characters back.
    const std::string main = key->Text();
    key->SetText(subscript->Text());
    subscript->SetText(main);
}
