#pragma once

#include "anatomy/RegionalManager.h"
#include "anatomy/SearchItem.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"

#include <map>
#include <string>
#include <vector>

/// Finds groups and parts of the body by their names in the user's language, and shows them.
class SearchManager : public Engine::Tracked, public Brantor::Manager {
public:
    using Ids = std::vector<std::string>;
    using Items = std::map<std::string, SearchItem>; // by their ids

    /// Each opening of the module has its own.
    static Engine::Handle<SearchManager> Instance();

    bool _OnlyParts = false;  // else also groups, with those around each hit
    bool _DeepSearch = false; // a group brings all that it holds

    /// Shorter texts would find half of the body.
    static bool IsLongEnough(const std::string& text);
    /// Nothing while something else than the full model is shown. The text is remembered.
    Items Search(const std::string& value);
    /// After a change of the options or of the model.
    void RefreshSearch();
    void ClearSearchString() { _searchedString.clear(); }

    /// Adds them to what is shown. The second action gets those that had to come.
    void DisplayParts(const Ids& ids, Engine::Action<> onComplete,
                      RegionalManager::OnPart onPartInstantiated = {});

    // The window's list of what has been found.
    Engine::Action<> _ClearSearchButtonList;
    Engine::Action<const Items&> _CreateSearchButtonList;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Name {
        std::string itemId, text;
    };
    const std::vector<Name>& Names();

    std::string _searchedString;
    std::vector<Name> _names; // in the present language, prepared for comparing; empty until they are needed
};
