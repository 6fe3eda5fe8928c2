#pragma once

#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "multiuser/windows/ChatMessageInfo.h"
#include "multiuser/windows/InRoomPanel.h"

#include <deque>
#include <string>
#include <vector>

/// What is typed in the present room, the newest at the bottom.
class NetworkChatPanel : public InRoomPanel {
public:
    RECORD_ON(InRoomPanel, NetworkChatPanel, ChatMessageTemplate, ChatContent, _Scroll, ChatInput, _Send,
              MinimizedObj)

    /// The chat field's, if there is any.
    void SendTextMessage();
    void ClearAllMessages();
    const std::deque<Engine::Handle<ChatMessageInfo>>& AllMessages() const { return _messages; }

protected:
    void OnCreated() override;
    void OnMinimized(bool isMinimized) override;

private:
    void CreateChatMessage(const std::string& name, const std::string& line);
    void TakeBackUnheard();

    Engine::Template ChatMessageTemplate;
    Engine::Handle<Engine::Transform> ChatContent;
    Engine::Handle<Engine::ScrollView> _Scroll;
    Engine::Handle<Engine::InputField> ChatInput;
    Engine::Handle<Engine::Button> _Send;
    Engine::Handle<Engine::SceneObject> MinimizedObj; // while it is minimised and there is something new
    std::deque<Engine::Handle<ChatMessageInfo>> _messages;
    std::vector<std::string> _unheard; // what the user has said and hasn't come back so far
};
