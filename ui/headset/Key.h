#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/ui/Label.h"

#include <string>

/// A key of the keyboard in the air. It types what its label shows.
class Key : public Engine::Component, public Brantor::Manager {
public:
    RECORD(Key)

    Engine::Handle<Engine::Label> key; // the one below "Text"
    Engine::Event<const std::string&> OnKeyClicked;

    virtual void CapsLock(bool isUppercase) {}
    virtual void ShiftKey() {}

protected:
    void OnCreated() override;
    Engine::Handle<Engine::Label> LabelBelow(const char* name) const;

private:
    /// A second start changes nothing.
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};

/// A letter.
class Alphabet : public Key {
public:
    RECORD_ON(Key, Alphabet)
    void CapsLock(bool isUppercase) override;
};

/// With a second character, which stands below "Subscript".
class Shift : public Key {
public:
    RECORD_ON(Key, Shift)
    Engine::Handle<Engine::Label> subscript;
    void ShiftKey() override;

protected:
    void OnCreated() override;
};

class Number : public Key {
public:
    RECORD_ON(Key, Number)
};

class Symbol : public Key {
public:
    RECORD_ON(Key, Symbol)
};
