#pragma once

#include "engine/ui/Label.h"

#include <string>

/// A text of which only the beginning is seen, or all but that. Two of them in one place give it two colours.
class PartialLabel : public Engine::Label {
public:
    RECORD_ON(Label, PartialLabel, _isBeginning)

    void Show(const std::string& beginning, const std::string& rest);
    void Paint(Engine::Painter& painter) const override;

private:
    std::string _beginning;
    bool _isBeginning = false;
};

/// What somebody in the room has typed, behind his name.
class ChatMessageInfo : public Engine::Component {
public:
    RECORD(ChatMessageInfo, _Name, ChatMessageText)

    void Show(const std::string& name, const std::string& line) {
        _Name->Show(name + ":", " " + line);
        ChatMessageText->Show(name + ":", " " + line);
    }

private:
    Engine::Handle<PartialLabel> _Name, ChatMessageText;
};
