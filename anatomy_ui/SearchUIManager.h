#pragma once

#include "anatomy/SearchManager.h"
#include "anatomy_ui/SearchPanel.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "ui/widgets/FocusFadePanel.h"
#include "ui/windows/InputFieldInfo.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Searches while the user types, and brings what he chooses in front of his eyes.
class SearchUIManager : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    static Engine::Handle<SearchUIManager> Instance();

    Engine::Action<> CloseSearch; // in VR, where the tools open it

    /// Out of sight while another window needs its place.
    void MakeRoom(bool isNeeded);
    void CreateSearchButtonList(const SearchManager::Items& results);
    void ClearSearchButtonList();
    /// Parts in their usual places. A single one is selected, and when it had to come, it shows itself in
    /// front of the camera first.
    void DisplayPartsOnSearch(const Ids& ids);
    /// From the room. The id is that of a group or a part in the table of names.
    void SearchListener(const std::string& SearchPartID, bool isPart);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    static constexpr int ITEM_BUTTON_HEIGHT = 37;
    static constexpr int MAX_ITEMS = 10; // more of them scroll

    void CreateTitles();
    void CreateField();
    void FillField(const InputFieldInfo& field);
    void CreateOptions();
    void CreateCloseButton();
    void FadeWhileUnused();
    void FollowOthers();
    void Type();
    void ShowRow(SearchRow& row, int index);
    void Choose(const SearchItem& item);

    Engine::Handle<SearchPanel> searchPanel;
    Engine::Handle<Engine::InputField> _field;
    Engine::Handle<FocusFadePanel> _focusFadePanel; // none in VR
    std::vector<SearchItem> _found;                 // in the order of the list
    bool _isInUse = false;
    bool _focusCamera = false;
    Engine::Running _focusing;
};

} // namespace Brantor::Anatomy
