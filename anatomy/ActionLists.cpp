/*
 * Fills the lists of actions from XML, given as text or as a file, and turns the parallel columns
 * into a tree of category, group and sub-category. The loading methods share ReadRecord and differ
 * in the root element they name. A file that can't be read is reported with its reason before any
 * parsing.
 */
#include "anatomy/ActionLists.h"

#include "anatomy/data/ReadRecord.h"
#include "engine/files/Files.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::ReadRecord;

namespace {

/// The one with this number, which is added where it is missing.
template <class T> T& OneOf(std::vector<T>& all, std::string T::* name, std::int32_t number) {
    const std::string text = std::to_string(number);
    const auto found = std::ranges::find(all, text, name);
    if (found != all.end())
        return *found;
    // The reference holds until this vector grows again, so Of looks up each level anew for every
    // action.
    all.emplace_back().*name = text;
    return all.back();
}

template <class T> Result<> ReadFrom(const std::filesystem::path& file, T& record, const char* rootName) {
    const Result<std::string> text = ReadFile(file);
    return text ? ReadRecord(record, *text, rootName) : Error(text.Why());
}

} // namespace

Result<> ActionDataIndexing::LoadXMLFromString(std::string_view text) {
    return ReadRecord(*this, text, "ItemsData");
}

Result<> AnimationCategoriesIds::LoadAnimationIdsFromXmls(std::string_view text) {
    return ReadRecord(*this, text, "AnimationCategoriesIds");
}

Result<> ActionDataCategories::LoadXMLFromString(std::string_view text) {
    return ReadRecord(*this, text, "ItemsDataCategories");
}

Result<> DataHolderCategories::Load(const std::filesystem::path& file) {
    return ReadFrom(file, *this, "ItemsDataCategories");
}

Result<> ExportsAnimationsCameraPosition::Load(const std::filesystem::path& file) {
    // Naming ActionColumns binds the record to its base, so the fields added by the derived type
    // aren't read.
    return ReadFrom<ActionColumns>(file, *this, "ItemsData");
}

AnimationDataStructure AnimationDataStructure::Of(const ActionDataIndexing& actions) {
    AnimationDataStructure tree;
    // The shortest column sets the count: lengths of 5, 5, 4 and 5 give 4 actions, and no index
    // runs over.
    const std::size_t count =
        std::min({actions.DataNameID.size(), actions.DataCategory.size(), actions.DataSubCategorie.size(),
                  actions.DataChildSubCategorie.size()});
    for (std::size_t i = 0; i < count; ++i) {
        CategoryAnim& category = OneOf(tree._cat, &CategoryAnim::Main, actions.DataCategory[i]);
        CategoriesSet& group =
            OneOf(category._Cat, &CategoriesSet::MainCategories, actions.DataSubCategorie[i]);
        group.MainCategoriesIndex = actions.DataSubCategorie[i];
        CategoriesSub& below =
            OneOf(group.SubCategories, &CategoriesSub::SubCategory, actions.DataChildSubCategorie[i]);
        below.SubCategoryIndex = actions.DataChildSubCategorie[i];
        // Ids aren't compared, so one listed twice in the same place stays twice.
        below.AnimationIDs.push_back(actions.DataNameID[i]);
    }
    return tree;
}
