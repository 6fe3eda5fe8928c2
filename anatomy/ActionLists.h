#pragma once

#include "engine/Record.h"
#include "engine/Result.h"

#include <cstdint>
#include <filesystem>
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

/// The same without the categories' own, from a file.
struct DataHolderCategories {
    std::vector<std::string> DataSubCategories, DataChildSubCategories;
    RECORD(DataHolderCategories, DataSubCategories, DataChildSubCategories)

    Engine::Result<> Load(const std::filesystem::path& file);
};

/// All that an exported list of actions tells of each.
struct ActionColumns {
    std::vector<std::string> DataID, DataNameID, DataOrder, DataDescription;
    std::vector<std::int32_t> DataCategory;
    std::vector<std::string> DataLocked, DataElements, DataFocusCenter, DataisCacheAnimation,
        DataCacheAnimationItem;
    std::vector<std::int32_t> DataSubCategorie, DataChildSubCategorie;
    RECORD(ActionColumns, DataID, DataNameID, DataOrder, DataDescription, DataCategory, DataLocked,
           DataElements, DataFocusCenter, DataisCacheAnimation, DataCacheAnimationItem, DataSubCategorie,
           DataChildSubCategorie)
};
struct ExportsAnimationsCameraPosition : ActionColumns {
    std::vector<std::string> Animation_ID, Animation_Description;
    std::vector<std::int32_t> DisplayOrder;
    std::vector<bool> DisableAnimation;
    std::vector<std::int32_t> OrderGetValue;
    std::vector<std::string> FocusItem;
    RECORD_ON(ActionColumns, ExportsAnimationsCameraPosition, Animation_ID, Animation_Description,
              DisplayOrder, DisableAnimation, OrderGetValue, FocusItem)

    /// The columns; the rest stays.
    Engine::Result<> Load(const std::filesystem::path& file);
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
