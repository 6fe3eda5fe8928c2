#pragma once

#include "engine/Record.h"

#include <string>

enum class ItemType { Toggle, Button };
ENUMERATION(ItemType, Toggle, Button)

enum class ItemStatus {
    Active,
    Inactive, // shown, but can't be used
    Missing   // left out of menus
};
ENUMERATION(ItemStatus, Active, Inactive, Missing)

/// Decides which part of a menu holds the function.
enum class ItemPriority { Main, Secondary, Tool };
ENUMERATION(ItemPriority, Main, Secondary, Tool)

/// One function of a menu.
struct FunctionData {
    std::string _FunctionID;
    std::string _IconID;
    std::string _SecondaryIconID; // while a toggle is on; empty: the same icon
    std::string _Label;           // a text's id
    ItemType _ItemType = ItemType::Toggle;
    ItemStatus _FunctionStatus = ItemStatus::Active;
    ItemPriority _FunctionPriority = ItemPriority::Main;
    RECORD(FunctionData, _FunctionID, _IconID, _SecondaryIconID, _Label, _ItemType, _FunctionStatus,
           _FunctionPriority)
};
