#pragma once

#include "engine/Record.h"
#include "engine/Result.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The lists by which actions are found. A document that is refused changes nothing.

/// All actions, in parallel columns: their ids, and the numbers of their category, group and sub-category.
struct ActionDataIndexing {
    std::vector<std::string> DataNameID;
    std::vector<std::int32_t> DataCategory, DataSubCategorie, DataChildSubCategorie;
    RECORD(ActionDataIndexing, DataNameID, DataCategory, DataSubCategorie, DataChildSubCategorie)

    Engine::Result<> LoadXMLFromString(std::string_view text);
};

/// What the numbers mean: names of groups and sub-categories, and the categories' ids in the order in which
/// they first appear among the actions.
struct AnimationCategoriesIds {
    std::vector<std::string> AnimationHeadersIds, AnimationSubCategoryIds, DataCategories;
    RECORD(AnimationCategoriesIds, AnimationHeadersIds, AnimationSubCategoryIds, DataCategories)

    Engine::Result<> LoadAnimationIdsFromXmls(std::string_view text);
};

/// Names of categories.
struct ActionDataCategories {
    std::vector<std::string> DataCategories, DataSubCategories, DataChildSubCategories;
    RECORD(ActionDataCategories, DataCategories, DataSubCategories, DataChildSubCategories)

    Engine::Result<> LoadXMLFromString(std::string_view text);
};

struct CategoriesSub {
    std::string SubCategory; // its number
    std::int32_t SubCategoryIndex = 0;
    std::vector<std::string> AnimationIDs;
};

struct CategoriesSet {
    std::string MainCategories; // the group's number
    std::int32_t MainCategoriesIndex = 0;
    std::vector<CategoriesSub> SubCategories;
};

struct CategoryAnim {
    std::string Main; // the category's number
    std::vector<CategoriesSet> _Cat;
};

/// The actions as a tree, in the order in which everything first appears in the list.
struct AnimationDataStructure {
    std::vector<CategoryAnim> _cat;

    static AnimationDataStructure Of(const ActionDataIndexing& actions);
};
