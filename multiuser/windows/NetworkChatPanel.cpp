/*
 * Shows the room's chat and sends what the user types. A line sent gets no row at once: it waits
 * in `_unheard` until OnSaid brings it back from the room. If the connection turns out to be lost,
 * the waiting lines return to the input field. Joining a room and a reset clear the rows and the
 * waiting lines.
 */
#include "multiuser/windows/NetworkChatPanel.h"

#include "engine/Text.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/NetworkManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;

void NetworkChatPanel::OnCreated() {
    InRoomPanel::OnCreated();
    ChatInput->OnSubmitted.Add(*this, [this](const std::string&) { SendTextMessage(); });
    _Send->OnClicked.Add(*this, [this] { SendTextMessage(); });
    NetworkUIManager::Instance()->OnReset.Add(*this, [this] { ClearAllMessages(); });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { ClearAllMessages(); });
    network->OnSaid.Add(*this, [this](const std::string& name, const std::string& line) {
        CreateChatMessage(name, line);
        // Found by its text alone. Those sent before it go as well: with "a", "b" and "c" waiting,
        // hearing "b" leaves only "c".
        if (const auto own = std::ranges::find(_unheard, line); own != _unheard.end())
            _unheard.erase(_unheard.begin(), own + 1);
    });
    network->OnPlayersChanged.Add(*this, [this, network] {
        if (network->Connection().IsReturning())
            TakeBackUnheard();
    });
    // Lines said before this panel was created have raised no event here.
    for (const auto& [name, line] : network->Lines())
        CreateChatMessage(name, line);
}

void NetworkChatPanel::SendTextMessage() {
    const std::string line(Trimmed(ChatInput->Text()));
    if (line.empty() || !NetworkManager::Instance()->Say(line)) // it waits in the field for a connection
        return;
    _unheard.push_back(line);
    ChatInput->SetText("");
    _Scroll->SetPosition({0, 0});
}

/// The connection was gone before anybody knew it.
void NetworkChatPanel::TakeBackUnheard() {
    std::string text;
    // The list is emptied as it is read, so a further change while returning adds nothing twice.
    // With "a" and "b" waiting and "c" in the field, the field gets "a b c".
    for (const std::string& line : std::exchange(_unheard, {}))
        text += line + " ";
    if (!text.empty())
        ChatInput->SetText(text + ChatInput->Text());
}

void NetworkChatPanel::CreateChatMessage(const std::string& name, const std::string& line) {
    // Rows come one at a time, so testing for equality is enough to keep them within MostLines.
    // The oldest goes first.
    if (_messages.size() == NetworkManager::MostLines) {
        _messages.front()->Object().Destroy();
        _messages.pop_front();
    }
    _messages.push_back(ChatMessageTemplate.Instantiate<ChatMessageInfo>(Scene(), &*ChatContent));
    _messages.back()->Show(name, line);
    // Marks a new line only if the window is minimised; opening it takes the mark away in
    // OnMinimized.
    MinimizedObj->SetActive(IsMinimized());
}

void NetworkChatPanel::ClearAllMessages() {
    for (const Handle<ChatMessageInfo>& message : _messages)
        message->Object().Destroy();
    _messages.clear();
    _unheard.clear();
    MinimizedObj->SetActive(false);
}

void NetworkChatPanel::OnMinimized(bool isMinimized) {
    if (!isMinimized)
        MinimizedObj->SetActive(false);
}
