#include "anatomy/SearchManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/ItemIds.h"
#include "anatomy/SystemsManager.h"
#include "engine/LetterCase.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <unordered_set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Languages::LanguagesController;

namespace {

bool IsFullModelShown() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    return module && module->ModelMode() == ModelModes::Model;
}

/// Collects what one search offers.
class Finding {
public:
    Finding(const SearchManager& options, Gender gender)
        : _options(options), _data(*AnatomyDataManager::Instance()), _gender(gender) {}

    void Take(const std::string& id) {
        const ChildrenDataIdsList* row = _data.DataIdChildrenDict.Find(id);
        if (!row)
            return;
        Add(id, *row);
        if (_options._DeepSearch)
            TakeBelow(id, *row);
    }
    SearchManager::Items items;

private:
    void Add(const std::string& id, const ChildrenDataIdsList& row) {
        const SearchItem item(id);
        const bool isWanted = _options._OnlyParts ? item.IsPart() : item.IsNotSubPart();
        if (!isWanted || !IsOfModel(row))
            return;
        items.emplace(id, item);
        if (!_options._OnlyParts)
            AddGroupsAround(id);
    }
    void AddGroupsAround(std::string id) {
        constexpr std::size_t SystemLength = 2;
        for (std::size_t place = id.size(); place-- > SystemLength;) {
            id[place] = '0';
            if (!items.contains(id) && _data.DataIdChildrenDict.contains(id))
                items.emplace(id, SearchItem(id));
        }
    }
    void TakeBelow(const std::string& id, const ChildrenDataIdsList& row) {
        if (!_opened.insert(id).second)
            return;
        for (const std::string& child : row.childrenids) {
            if (const ChildrenDataIdsList* below = _data.DataIdChildrenDict.Find(child)) {
                Add(child, *below);
                TakeBelow(child, *below);
            }
        }
    }
    bool IsOfModel(const ChildrenDataIdsList& row) const {
        const std::string& sex = _data.DataPartOfMaleOrFemale[std::size_t(row.index)];
        return sex == "Both" || (sex == "Male" && _gender == Gender::MALE) ||
               (sex == "Female" && _gender == Gender::FEMALE);
    }

    const SearchManager& _options;
    const AnatomyDataManager& _data;
    Gender _gender;
    std::unordered_set<std::string> _opened; // groups
};

} // namespace

Handle<SearchManager> SearchManager::Instance() { return Runtime::Current().Single<SearchManager>(); }

Routine SearchManager::Begin() {
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->_SetPrimaryLanguage.Add(*this, [this] { _names.clear(); });
    languages->OnAddedTextsShown.Add(*this, [this] { _names.clear(); });
    co_await NextFrame();
}

Routine SearchManager::End() {
    Runtime::Current().Drop<SearchManager>(); // with what it has bound
    co_await NextFrame();
}

bool SearchManager::IsLongEnough(const std::string& text) {
    constexpr std::size_t LongestOfNone = 2; // characters
    const std::u32string characters = ToCodePoints(text);
    return characters.size() > LongestOfNone || std::ranges::any_of(characters, IsWholeWord);
}

const std::vector<SearchManager::Name>& SearchManager::Names() {
    if (!_names.empty())
        return _names;
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    for (const auto& [id, row] : AnatomyDataManager::Instance()->DataIdChildrenDict)
        _names.push_back({id, AsTyped(languages->ReturnTranslationofId(PartIdOf(id)))});
    return _names;
}

SearchManager::Items SearchManager::Search(const std::string& value) {
    _searchedString = value;
    if (!IsFullModelShown())
        return {};
    Finding finding(*this, SystemsManager::Instance()->SystemGender());
    const std::string wanted = AsTyped(value);
    for (const Name& name : Names()) {
        if (name.text.find(wanted) != std::string::npos)
            finding.Take(name.itemId);
    }
    return std::move(finding.items);
}

void SearchManager::RefreshSearch() {
    if (!IsLongEnough(_searchedString))
        return;
    _ClearSearchButtonList();
    _CreateSearchButtonList(Search(_searchedString));
}

void SearchManager::DisplayParts(const Ids& ids, Action<> onComplete,
                                 RegionalManager::OnPart onPartInstantiated) {
    if (!IsFullModelShown())
        return onComplete();
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->Uncover(ids);
    for (const std::string& id : ids) {
        if (const PartInfo* part = data->_partInfos.Find(id))
            data->SetSystemActive(part->_SystemId, true); // under the lock all of it may be hidden
    }
    regional->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, ids, std::move(onComplete),
                            std::move(onPartInstantiated));
    SystemsManager::Instance()->GetHighestIndexofMusclesLevel(ids);
}
