#pragma once

#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "multiuser/windows/CreateNetworkRoomPanel.h"
#include "multiuser/windows/RoomUIInfo.h"

#include <vector>

/// The rooms that one can join, and the way to a new one and to one's own name.
class NetworkPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, NetworkPanel, _Room, _RoomsObjList, _Message, _Create, _Profile, _UserName, _Close,
              _CreateNetworkRoomPanel, _ProfileNetworkPanel)

    const std::vector<Engine::Handle<RoomUIInfo>>& ActiveRooms() const { return _rows; }
    void ClosePanel(bool CloseObject) override;
    Engine::Event<> OnClosed;

protected:
    void OnStarted() override;
    void OnLateUpdate(float seconds) override;

private:
    void RefreshRooms();
    RoomUIInfo& RowOf(const std::string& room);
    void ShowMessage(bool isEmpty);
    void ShowWhetherFree();
    /// One of the two windows below the list, or none.
    void ShowBelow(const Engine::Handle<PanelBase>& window);

    Engine::Template _Room; // a row
    Engine::Handle<Engine::Transform> _RoomsObjList;
    Engine::Handle<Engine::Label> _Message; // instead of rows
    Engine::Handle<Engine::Button> _Create, _Profile, _Close;
    Engine::Handle<Engine::Label> _UserName; // beside the way to change it; null where there is no room
    Engine::Handle<CreateNetworkRoomPanel> _CreateNetworkRoomPanel;
    Engine::Handle<PanelBase> _ProfileNetworkPanel;
    std::vector<Engine::Handle<RoomUIInfo>> _rows; // as the service lists the rooms
};
