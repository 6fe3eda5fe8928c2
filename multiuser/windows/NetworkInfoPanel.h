#pragma once

#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "multiuser/windows/ClientUI.h"
#include "multiuser/wire/RoomMessages.h"
#include "ui/windows/InactivableGOPanel.h"

#include <vector>

/// Who is in the room. It is there as long as one is in a room oneself.
class NetworkInfoPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, NetworkInfoPanel, ClientTemplate, ClientList, _NetworkInfoTitle, _Minimize,
              _Opened, _MinimizedWidth)

    /// For a window that covers its place.
    void MakeRoom(bool isNeeded);
    const std::vector<Engine::Handle<ClientUI>>& ActiveUsers() const { return _rows; }

protected:
    void OnCreated() override;

private:
    void FollowRoom();
    void Minimize(bool isMinimized);
    void RefreshClients();
    ClientUI& RowOf(const std::string& userId);

    Engine::Template ClientTemplate;
    Engine::Handle<Engine::Transform> ClientList;
    Engine::Handle<Engine::Label> _NetworkInfoTitle;
    Engine::Handle<Engine::Toggle> _Minimize;
    std::vector<Engine::Handle<Engine::SceneObject>> _Opened; // there unless it is minimised
    float _MinimizedWidth = 0;                                // 0: as before
    float _width = 0;                                         // as authored
    bool _hasToGo = false;
    std::vector<Engine::Handle<ClientUI>> _rows; // in order of entry
};
