#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Template.h"
#include "ui/windows/AnatomyButtonInfo.h"
#include "ui/windows/DescriptionTextInfo.h"
#include "ui/windows/DropdownInfo.h"
#include "ui/windows/FunctionData.h"
#include "ui/windows/InputFieldInfo.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/ItemImageInfo.h"
#include "ui/windows/ItemTextInfo.h"
#include "ui/windows/ItemToggleInfo.h"
#include "ui/windows/LabelData.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PartSelectableInfo.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Brantor {

/// Makes all elements that windows are filled with, from the templates of the interface data: in the colours
/// of the theme, with texts that follow the user's language.
///
/// What the operations have in common: `positionInCanvas` is a placeholder whose place the element takes
/// (anchors, position, size and pivot); `iconId` is an icon's id, `label` a text's id, and both may be empty;
/// a default colour replaces the theme's until another theme is chosen; the callback gets the element's parts
/// when it is finished.
class AppUIManager : public Engine::Tracked, public Manager {
public:
    using OptionalColor = std::optional<Engine::Color>;
    using Placeholder = Engine::Handle<Engine::AnchoredRect>;
    template <class Info> using Made = Engine::Action<Info&>;

    static Engine::Handle<AppUIManager> Instance();

    /// "I0026" for an unknown one, null for none.
    Engine::SpriteRef GetWhiteIcon(const std::optional<std::string>& id) const;
    Engine::ColorStates CreateColorBlock(const OptionalColor& defaultButtonColor, bool isLabel,
                                         bool isDropdown, bool isThumbnail, bool iconChangesColor) const;

    // Menus.
    Engine::SceneObject& CreateMenuButton(const Engine::Template& buttonTemplate, Engine::Transform& parent,
                                          const std::string& iconId, const std::string& label,
                                          ItemStatus functionStatus, Engine::Action<> buttonCall,
                                          Placeholder positionInCanvas = {},
                                          const Made<MenuButtonInfo>& callbackOnButton = {},
                                          const OptionalColor& defaultButtonColor = {},
                                          float pixelsPerUnitMod = 1);
    /// With both status colours the icon shows the state: the second one is for on.
    Engine::SceneObject&
    CreateMenuToggle(const Engine::Template& toggleTemplate, Engine::Transform& parent,
                     const std::string& iconId, const std::string& label, ItemStatus functionStatus,
                     Engine::Action<bool> toggleCall, Placeholder positionInCanvas = {},
                     const Made<MenuToggleInfo>& callbackOnToggle = {},
                     const OptionalColor& defaultButtonColor = {}, const std::string& secondarySpriteId = {},
                     float pixelsPerUnitMod = 1, const OptionalColor& trueStatusIconColor = {},
                     const OptionalColor& falseStatusIconColor = {});
    Engine::SceneObject& CreateIconButton(const Engine::Template& buttonTemplate, Engine::Transform& parent,
                                          const std::string& iconId, const std::string& label,
                                          ItemStatus functionStatus, Engine::Action<> buttonCall,
                                          Placeholder positionInCanvas = {},
                                          const Made<MenuButtonInfo>& callbackOnButton = {},
                                          const OptionalColor& defaultButtonColor = {},
                                          Engine::Handle<Engine::Image> overrideTargetGraphic = {});
    Engine::SceneObject& CreateIconToggle(const Engine::Template& toggleTemplate, Engine::Transform& parent,
                                          const std::string& iconId, const std::string& label,
                                          ItemStatus functionStatus, Engine::Action<bool> toggleCall,
                                          Placeholder positionInCanvas = {},
                                          const Made<MenuToggleInfo>& callbackOnToggle = {},
                                          const OptionalColor& defaultButtonColor = {},
                                          const std::string& secondarySpriteId = {});
    Engine::SceneObject& CreateMenuDivider(Engine::Transform& parent, float offset,
                                           Placeholder positionInCanvas = {});
    void SetCircularBackground(MenuToggleInfo& toggleInfo) const;
    void SetCircularBackground(MenuButtonInfo& buttonInfo) const;
    /// With an icon alone and the look of a single button, as one of few that stand side by side.
    static void ShowAsTile(MenuToggleInfo& toggleInfo);
    static void ShowAsTile(MenuButtonInfo& buttonInfo);
    /// A small icon on a row. It alone shows whether a toggle is on: by `isTinted`, else by another picture.
    static void ShowAsOption(MenuToggleInfo& toggleInfo, bool isTinted);
    static void ShowAsOption(MenuButtonInfo& buttonInfo);
    void SetItemToggleIsOnWithouNotify(Engine::Toggle& toggle, const std::string& secondarySpriteId) const;

    // Lists. `buttonSize` and `toggleSize` are heights for elements without a placeholder.
    Engine::SceneObject& CreateItemButton(const Engine::Template& buttonTemplate, Engine::Transform& parent,
                                          const std::string& iconId, const std::string& label,
                                          Engine::Action<> buttonCall, Placeholder positionInCanvas = {},
                                          const Made<ItemButtonInfo>& callbackOnButton = {},
                                          const OptionalColor& defaultButtonColor = {});
    /// `label` is the text itself. With a second icon the first one is for on.
    Engine::SceneObject& CreateItemToggle(const Engine::Template& toggleTemplate, Engine::Transform& parent,
                                          const std::string& iconId, const std::string& label,
                                          Engine::Action<bool> toggleCall, Placeholder positionInCanvas = {},
                                          const Made<ItemToggleInfo>& callbackOnToggle = {},
                                          const OptionalColor& defaultButtonColor = {},
                                          const std::string& secondarySpriteId = {});
    Engine::SceneObject& CreateLabelButton(const Engine::Template& buttonTemplate, Engine::Transform& parent,
                                           const std::string& label, Engine::Action<> buttonCall,
                                           float buttonSize, Placeholder positionInCanvas = {},
                                           const Made<ItemButtonInfo>& callbackOnButton = {},
                                           const OptionalColor& defaultButtonColor = {});
    /// `changetextpos`: the text stands at (`anchortextx`, `anchortexty`), also when it scrolls.
    Engine::SceneObject& CreateLabelToggle(const Engine::Template& toggleTemplate, Engine::Transform& parent,
                                           const std::string& label, Engine::Action<bool> toggleCall,
                                           float toggleSize, Placeholder positionInCanvas = {},
                                           const Made<ItemToggleInfo>& callbackOnToggle = {},
                                           const OptionalColor& defaultToggleColor = {},
                                           bool changelabel = false, bool changetextpos = false,
                                           float anchortextx = 0, float anchortexty = 0);
    /// They appear one after another; `num` is the button's place among them.
    Engine::SceneObject& CreateAnatomyButton(const Engine::Template& anatomybuttonTemplate,
                                             Engine::Transform& parent, const std::string& label,
                                             Engine::Action<> buttonCall,
                                             const Made<AnatomyButtonInfo>& callbackOnButton = {},
                                             const OptionalColor& defaultButtonColor = {}, int num = 0);

    // Tools for the selected part.
    Engine::SceneObject& CreatePartToolTemplate(Engine::Transform& parent, Engine::Action<bool> togglecall,
                                                const std::string& iconid, const std::string& label,
                                                Placeholder positionInCanvas = {},
                                                const std::string& secondaryiconid = {},
                                                const OptionalColor& defaultToggleColor = {},
                                                const Made<PartToggleInfo>& callbackonparttoggle = {});
    Engine::SceneObject& CreatePartToolButton(Engine::Transform& parent, Engine::Action<> buttonCall,
                                              const std::string& iconid, const std::string& label,
                                              Placeholder positionInCanvas = {},
                                              const std::string& secondaryiconid = {},
                                              const OptionalColor& defaultToggleColor = {},
                                              bool forceTwoIconPadding = false,
                                              const Made<PartButtonInfo>& callbackonparttoggle = {});

    // Texts, fields and images.
    /// Without a text's id `fallbackText` stands there in every language.
    Engine::SceneObject& CreateTextLabel(const Engine::Template& textTemplate, Engine::Transform& parent,
                                         const std::string& fallbackText, const LabelData& textSettings,
                                         Placeholder positionInCanvas = {}, const std::string& label = {},
                                         const Made<ItemTextInfo>& callbackOnText = {},
                                         bool isHeaderTitle = false);
    Engine::SceneObject& CreateDescriptionText(const Engine::Template& descriptiontextTemplate,
                                               Engine::Transform& parent, const LabelData& textSettings,
                                               Placeholder positionInCanvas = {},
                                               const std::string& label = {},
                                               const Made<DescriptionTextInfo>& callbackontext = {},
                                               bool secondarylang = false);
    /// Without `changeTheme` it keeps the template's colours until another theme is chosen.
    Engine::SceneObject&
    CreateDropdownItem(const Engine::Template& dropdownTemplate, Engine::Transform& parent,
                       const std::vector<Engine::DropdownOption>& optionsData,
                       Engine::Action<int> changeOption, Placeholder positionInCanvas = {},
                       const Made<DropdownInfo>& callbackOnDropdown = {},
                       const OptionalColor& defaultButtonColor = {}, bool changeTheme = true);
    /// `textAction` gets the text as it was typed, also where the field drops characters at the end.
    Engine::SceneObject& CreateInputfieldItem(const Engine::Template& inputfieldTemplate,
                                              Engine::Transform& parent, const std::string& placeholderText,
                                              Engine::Action<const std::string&> textAction,
                                              Placeholder positionInCanvas = {},
                                              const Made<InputFieldInfo>& callbackOnInputfield = {},
                                              const std::string& placeholderid = {},
                                              bool setdefaultcolors = false,
                                              bool checkForInvalidChars = false);
    Engine::SceneObject& CreateImageItem(const Engine::Template& imageTemplate, Engine::Transform& parent,
                                         const std::string& iconID, Placeholder positionInCanvas = {},
                                         const Made<ItemImageInfo>& callbackOnImage = {},
                                         const OptionalColor& defaultColor = {});

private:
    Engine::Routine Begin() override;

    void FillPartTool(PartSelectableInfo& info, const std::string& iconId, const std::string& label,
                      const std::string& secondaryIconId) const;

    std::map<std::string, Engine::SpriteRef> _whiteIcons;
    Engine::Color _SelectionColor; // of the current theme; new checkmarks have it
};

} // namespace Brantor
