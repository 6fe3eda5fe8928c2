/*
 * Declares the window that lists the room's users, a ClientUI for each. InRoomPanel decides when
 * it is seen and calls ShowRoom, which refreshes the rows.
 */
#pragma once

#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "multiuser/windows/ClientUI.h"
#include "multiuser/windows/InRoomPanel.h"

#include <vector>

/// Who is in the room.
class NetworkInfoPanel : public InRoomPanel {
public:
    RECORD_ON(InRoomPanel, NetworkInfoPanel, ClientTemplate, ClientList, _NetworkInfoTitle, _Leave)

    const std::vector<Engine::Handle<ClientUI>>& ActiveUsers() const { return _rows; }

protected:
    void OnCreated() override;
    void ShowRoom() override { RefreshClients(); }
    bool IsTitleNeeded() const override;

private:
    void RefreshClients();
    void SwitchMic(const std::string& userId, bool status);
    void ChangeUserNameColor(const std::string& userId, bool micIsOn);
    // Finds the user's row or makes one, which the caller has to put into `_rows`.
    ClientUI& RowOf(const std::string& userId);

    Engine::Template ClientTemplate;
    Engine::Handle<Engine::Transform> ClientList;
    Engine::Handle<Engine::Label> _NetworkInfoTitle;
    Engine::Handle<Engine::Button> _Leave;       // null where the module's menu is always at hand
    std::vector<Engine::Handle<ClientUI>> _rows; // in order of entry
    // As of the last refresh; compared with the connection's present state, it shows when the room
    // is back.
    bool _isReturning = false;
};
