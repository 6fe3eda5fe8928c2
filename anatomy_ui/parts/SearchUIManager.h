#pragma once

#include "anatomy/SearchManager.h"
#include "anatomy_ui/parts/NamesElsewhere.h"
#include "anatomy_ui/parts/SearchPanel.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "ui/widgets/FocusFadePanel.h"
#include "ui/windows/InputFieldInfo.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Searches while the user types, and lists what it finds.
class SearchUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<SearchUIManager> Instance();

    Engine::Action<> CloseSearch; // in VR, where the tools open it

    /// If there are none, says so, or where else the thing is.
    void CreateSearchButtonList(const SearchManager::Items& results);
    void ClearSearchButtonList();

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
    void FollowModel();
    void Type();
    void ShowRow(SearchRow& row, int index);
    void ShowRows(std::size_t count);
    void TellWhereElse();
    void ChooseRow(int index);
    void Choose(const std::string& itemId, bool isPart);

    Engine::Handle<SearchPanel> searchPanel;
    Engine::Handle<Engine::InputField> _field;
    Engine::Handle<FocusFadePanel> _focusFadePanel; // none in VR
    std::vector<SearchItem> _found;                 // in the order of the list
    std::vector<Elsewhere> _elsewhere;              // the list when nothing was found
    bool _isInUse = false;
};

} // namespace Brantor::Anatomy
