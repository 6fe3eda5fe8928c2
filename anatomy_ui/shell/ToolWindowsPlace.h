#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "tools/ToolsIds.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The windows of the tools stand where others slide in beside the menu. Those that came last are seen, and
/// the others are back when they leave.
class ToolWindowsPlace : public Engine::Component {
public:
    RECORD(ToolWindowsPlace, _Column, _Pages, _Others, _BelowPages, _Path)

protected:
    void OnLateUpdate(float seconds) override;

private:
    /// Of the tool that is open, or of any.
    int OpenWindows(bool isAny) const;
    bool IsPathCovered() const;
    void ShowPath() const;

    Engine::Handle<Engine::AnchoredRect> _Column; // with the windows of the tools
    Engine::Handle<Engine::Transform> _Pages;     // of the web, where these need the same place
    std::vector<Engine::Handle<PanelBase>> _Others;
    Engine::Handle<PanelBase> _BelowPages;      // the one of these that leaves room for them
    Engine::Handle<Engine::AnchoredRect> _Path; // to the selected part, above the place; seen where it's free
    int _open = 0;
    Brantor::Anatomy::ToolsIds _tool = Brantor::Anatomy::ToolsIds::none; // the open one
    bool _wasLoading = false, _wasInRoom = false;
};
