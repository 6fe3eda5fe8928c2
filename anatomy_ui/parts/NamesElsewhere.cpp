/*
 * Finds regions of maps and regional views by typed words, and gives each a line of text that
 * tells where it is. PlacesOfName prepares the words once and passes them through AddRegions and
 * then AddViews, so both share the cache of prepared names. A place matches if its own name has at
 * least one of the words and the rest stand there or in the name of what it belongs to.
 */
#include "anatomy_ui/parts/NamesElsewhere.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy/RegionalManager.h"
#include "anatomy_ui/parts/FeatureMappingUIManager.h"
#include "anatomy_ui/views/SystemNames.h"
#include "engine/LetterCase.h"
#include "engine/Text.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

using namespace Engine;
using Languages::Translated;

namespace Brantor::Anatomy {

namespace {

std::string Path(const std::string& name, const std::string& first, const std::string& next) {
    return name + ": " + first + " › " + next;
}

/// In both languages in which names are shown.
std::string NamesOf(const std::string& id) {
    const Languages::LanguagesController& languages = *Languages::LanguagesController::Instance();
    return Translated(id) + " " + languages.ReturnTranslationofId(id, languages._SelectedSecondaryLanguage);
}

/// What somebody has typed, word by word.
class Words {
public:
    explicit Words(const std::string& text) : _typed(AsTyped(text)) {
        for (const std::string_view word : Split(_typed, ' ')) {
            if (!word.empty())
                _words.push_back(word);
        }
    }
    // The words are views into _typed, so a copy would point into the text of another object.
    Words(const Words&) = delete;

    /// Each of them stands in the name or beside it, and one in the name itself.
    bool Mean(const std::string& name, const std::string& beside) {
        // Both references stay valid although the second call may add a name, since a map doesn't
        // move its entries.
        const std::string &own = Prepared(name), &other = Prepared(beside);
        const auto isIn = [](const std::string& text) {
            return [&text](std::string_view word) { return text.find(word) != text.npos; };
        };
        // For the region "Greater trochanter" of the "Right femur", "trochanter right" matches:
        // the first word is in the name, the second beside it. "Right femur" alone doesn't, or a
        // part's name would bring up all its regions. Parts of words count too, and blank input
        // matches nothing, as any_of is false without words.
        return std::ranges::any_of(_words, isIn(own)) &&
               std::ranges::all_of(_words, [&](auto word) { return isIn(own)(word) || isIn(other)(word); });
    }

private:
    const std::string& Prepared(const std::string& name) {
        const auto [prepared, isNew] = _names.try_emplace(name);
        if (isNew)
            prepared->second = AsTyped(name);
        return prepared->second;
    }

    std::string _typed;
    std::vector<std::string_view> _words;
    std::map<std::string, std::string> _names; // many parts have regions of one name
};

void AddRegions(Words& words, std::vector<Elsewhere>& places) {
    for (const auto& [system, modes] : FeatureMappingManager::Instance()->_FeatureMapDictionaries) {
        for (const auto& [mode, maps] : modes) {
            // The modes are keyed by name here, and those that don't name a known kind are
            // skipped.
            const std::optional<FeatureMapModes> kind = FromName<FeatureMapModes>(mode);
            if (!kind || kind == FeatureMapModes::Muscle_Attachments) // muscles are found themselves
                continue;
            for (const auto& [partId, map] : maps) {
                // Built once for each part and not for each of its regions.
                const std::string part = NamesOf(partId);
                for (const ListedRegion& region : map.regions) {
                    if (words.Mean(NamesOf(region.id), part))
                        places.push_back(
                            {Path(Translated(region.id), Translated(partId),
                                  Translated(
                                      FeatureMappingUIManager::ReturnTranslationIdOfFeatureMode(*kind))),
                             partId, ""});
                }
            }
        }
    }
}

/// What its regions are called: "Muscles of the head", "Muscles of the neck".
std::string GroupsOf(const std::string& system) {
    std::string names;
    for (const auto& [id, row] : AnatomyDataManager::Instance()->DataIdChildrenDict) {
        // Takes the rows of the system whose ids end in five zeros. The space after each name
        // keeps the last word of one from running into the first of the next.
        if (id.starts_with(system) && id.ends_with("00000"))
            names += Translated(PartIdOf(id)) + " ";
    }
    return names;
}

void AddViews(Words& words, std::vector<Elsewhere>& places) {
    std::map<std::string, std::string> groups;
    for (const TextAsset& view : RegionalManager::Instance()->_regionalXmlFiles) {
        // A view's name starts with the two characters of its system: a view "0412" has its text
        // under "R0412" and belongs to the system "04", named through "S04".
        const std::string name = "R" + view.name, system = view.name.substr(0, 2);
        const auto [around, isNew] = groups.try_emplace(system);
        // Many views share a system, and gathering its groups goes through all the rows, so it is
        // done once for each.
        if (isNew)
            around->second = GroupsOf(system);
        if (words.Mean(NamesOf(name), around->second))
            places.push_back(
                {Path(Translated(name), Translated("QX0005"), Translated(NameOfSystem("S" + system))), "",
                 view.name});
    }
}

} // namespace

std::vector<Elsewhere> PlacesOfName(const std::string& words) {
    Words typed(words);
    std::vector<Elsewhere> places;
    AddRegions(typed, places);
    AddViews(typed, places);
    return places;
}

} // namespace Brantor::Anatomy
