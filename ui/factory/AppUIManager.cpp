/*
 * Builds UI elements from templates and keeps them in the colours of the current theme. A Create
 * method copies a template under a parent, takes the record of its parts, adds the caller's
 * action, colours, text and placement, passes the record to the caller's callback and returns the
 * scene object. The painter stored in the record's _OnChangeTheme repaints the element for another
 * theme. Icons come by name from a map that Begin loads, so elements built earlier get no icon
 * from it. The ShowAs and SetCircularBackground methods restyle elements that are already built.
 */
#include "ui/factory/AppUIManager.h"

#include "core/content/RemoteContentLoader.h"
#include "core/util/UserInputCorrection.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/ui/GroupFade.h"
#include "ui/factory/ElementPaint.h"
#include "ui/factory/ElementParts.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/headset/OpenKeyboard.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/ScrollingText_Legacy.h"
#include "ui/windows/MenuDivider.h"

using namespace Engine;
using namespace ElementParts;

namespace Brantor {

namespace {

// Sizes passed to Center for the icons of tiles and options; a tile's icon is a little larger.
constexpr float TileIconSize = 24, OptionIconSize = 20;

// Looked up anew on each call, so a tint that runs after a theme change uses the new colours.
// ThemeManager must exist before any element is made.
const UITheme& Theme() { return ThemeManager::Instance()->_CurrentTheme; }
const UIInitializationSettings& Data() { return UIData(); }

// Info must sit on the copy's own object, since that is where Get looks for it. The reference
// points at the component in the scene, so it is valid only as long as the copy lives.
template <class Info> Info& Copy(const Template& source, Transform& parent) {
    SceneObject& copy = source.Instantiate(parent.Scene(), &parent);
    const Handle<Info> info = copy.Get<Info>();
    // Stops at a template without its record here, rather than at the first use of a missing part.
    Require(bool(info), "An element's template has the record of its parts");
    return *info;
}

// Behind an element that is on, times the colour of its state. All of it would hide the dark texts of a light
// theme.
Color OnColor() {
    const Color& text = Theme()._FontColor;
    // The three channels add up to 3 at most, so 1.5 is the middle. A font of 0.2, 0.2, 0.2 adds
    // up to 0.6 and is dark, so the selection colour is mixed with white; one of 0.9 each adds up
    // to 2.7 and gets it in full.
    const bool isDark = text.r + text.g + text.b < 1.5f;
    return isDark ? Mix(Color::White(), Theme()._SelectionColor, 0.25f) : Theme()._SelectionColor;
}

// Only stores the painter, without running it; PaintBy does both. The stored action refers to the
// record that holds it, and asks for the theme when it runs, not now. A second call replaces the
// first painter, which is how the icon variants take over from the menu ones.
template <class Info> void RepaintBy(void (*paint)(Info&, const UITheme&), Info& info) {
    info._OnChangeTheme = [&info, paint] { paint(info, Theme()); };
}

// An icon that took them on itself would get darker under the pointer, as if it couldn't be used.
void ShowStatesBehindIcon(Selectable& element, Image& background) {
    // White leaves the state colours unchanged when they are multiplied in.
    background.SetColor(Color::White());
    element.SetTarget(background);
    element.SetFlat(true);
}

// Now, and whenever another theme is chosen.
template <class Info> void PaintBy(void (*paint)(Info&, const UITheme&), Info& info) {
    // Stored first, because the next line runs whatever the record holds.
    RepaintBy(paint, info);
    info._OnChangeTheme();
}

} // namespace

Handle<AppUIManager> AppUIManager::Instance() { return Runtime::Current().Single<AppUIManager>(); }

// A coroutine that fills the icon map and then follows the theme's selection colour. Until the
// load is done the map is empty and GetWhiteIcon returns null.
Routine AppUIManager::Begin() {
    // Kept in a local variable, which lives in the coroutine's frame and so outlasts the wait
    // below. One label is requested, hence only the first list is read. If two icons share a name,
    // the later one wins.
    const Action<const std::vector<std::vector<SpriteRef>>&> take = [this](const auto& lists) {
        for (const SpriteRef& icon : lists.front())
            _whiteIcons[icon->name] = icon;
    };
    co_await RemoteContentLoader::LoadAssetsByLabels<SpriteRef>({"whiteicons"}, take);
    // Set once by hand, then kept up to date by the action below. Toggles read this member for
    // their checkmarks when they are built.
    _SelectionColor = Theme()._SelectionColor;
    ThemeManager::Instance()->AddThemeAction(
        *this, [this](const UITheme& theme) { _SelectionColor = theme._SelectionColor; });
    co_await NextFrame();
}

// No id gives no sprite. An id that isn't in the map gives the entry I0026 instead, and null if
// that is absent too, as it is before Begin has loaded the icons. Callers that want to keep the
// template's own sprite have to test for an empty id themselves.
SpriteRef AppUIManager::GetWhiteIcon(const std::optional<std::string>& id) const {
    if (!id)
        return nullptr;
    auto found = _whiteIcons.find(*id);
    if (found == _whiteIcons.end())
        found = _whiteIcons.find("I0026");
    return found == _whiteIcons.end() ? nullptr : found->second;
}

// Picks the colours for the states of an element. The flags have an order: a dropdown or a
// thumbnail takes its whole block from the theme, which discards the default colour and the
// earlier choices, and a dropdown goes before a thumbnail.
ColorStates AppUIManager::CreateColorBlock(const OptionalColor& defaultButtonColor, bool isLabel,
                                           bool isDropdown, bool isThumbnail, bool iconChangesColor) const {
    ColorStates colors = isLabel ? Theme()._LabelButtonColors : Theme()._ButtonColors;
    // Has to come before the default colour is put in. With a grey theme normal and a red default,
    // pressed becomes grey and normal becomes red; the other way round both would be red.
    if (iconChangesColor)
        colors.pressed = colors.normal;
    colors.normal = defaultButtonColor.value_or(colors.normal);
    if (isDropdown)
        colors = Theme()._DropdownColors;
    else if (isThumbnail)
        colors = Theme()._ThumbnailButtonColorBlock;
    // Set last, so that it also holds for the blocks taken over whole from the theme.
    colors.multiplier = 1;
    return colors;
}

// Makes a button with an icon and an optional label. CreateIconButton builds on it, so a change
// here reaches icon buttons as well. The callback runs last and can override anything set before.
SceneObject& AppUIManager::CreateMenuButton(const Template& buttonTemplate, Transform& parent,
                                            const std::string& iconId, const std::string& label,
                                            ItemStatus functionStatus, Action<> buttonCall,
                                            Placeholder positionInCanvas,
                                            const Made<MenuButtonInfo>& callbackOnButton,
                                            const OptionalColor& defaultButtonColor, float pixelsPerUnitMod) {
    MenuButtonInfo& info = Copy<MenuButtonInfo>(buttonTemplate, parent);
    // Painting comes first, so the settings below win over the painter while the button is being
    // built.
    PaintBy(ElementPaint::MenuButton, info);
    SceneObject& button = info.Object();
    Place(button, positionInCanvas);
    button.SetActive(true);
    button.SetName(iconId);
    if (const auto background = button.Get<Image>())
        background->SetPiecesPerUnit(pixelsPerUnitMod);

    info._Button->SetColors(CreateColorBlock(defaultButtonColor, false, false, false, false));
    info._Button->SetNavigation(Theme()._DefaultNavigation);
    // An inactive button can't be pressed, and its action isn't even attached. With another status
    // the action is attached if there is one.
    if (functionStatus == ItemStatus::Inactive)
        info._Button->SetInteractable(false);
    else if (buttonCall)
        info._Button->OnClicked.Add(std::move(buttonCall));

    // Without an id the icon keeps the sprite of the template.
    if (!iconId.empty())
        info._Icon->SetSprite(GetWhiteIcon(iconId));
    info._Icon->SetKeepAspect(true);
    // Without a label the icon gets the room, with 0.14 of the button's width handed to FillWith:
    // 14 for a width of 100. The width is read from the button's area, so Place has to come first.
    if (label.empty())
        FillWith(*info._Icon, 0.14f * Area(button).Width());
    SetText(info._Label, label);
    // An empty label is switched off as an object, not just left blank.
    info._Label->Object().SetActive(!label.empty());
    LetScroll(info._Label);

    callbackOnButton(info);
    return button;
}

SceneObject&
AppUIManager::CreateMenuToggle(const Template& toggleTemplate, Transform& parent, const std::string& iconId,
                               const std::string& label, ItemStatus functionStatus, Action<bool> toggleCall,
                               Placeholder positionInCanvas, const Made<MenuToggleInfo>& callbackOnToggle,
                               const OptionalColor& defaultButtonColor, const std::string& secondarySpriteId,
                               float pixelsPerUnitMod, const OptionalColor& trueStatusIconColor,
                               const OptionalColor& falseStatusIconColor) {
    // The toggle goes through the same steps as the button above: copy, paint, place, then
    // colours, icon and text. The difference is in the actions kept in its record, which later
    // code can call or replace.
    MenuToggleInfo& info = Copy<MenuToggleInfo>(toggleTemplate, parent);
    PaintBy(ElementPaint::MenuToggle, info);
    SceneObject& toggle = info.Object();
    Place(toggle, positionInCanvas);
    toggle.SetActive(true);
    toggle.SetName(iconId);
    if (const auto background = toggle.Get<Image>())
        background->SetPiecesPerUnit(pixelsPerUnitMod);

    // Both status colours are needed; one alone is ignored. With both, the pressed colour is made
    // equal to the theme's normal one.
    const bool iconShowsStatus = trueStatusIconColor && falseStatusIconColor;
    info._Toggle->SetColors(CreateColorBlock(defaultButtonColor, false, false, false, iconShowsStatus));
    info._Toggle->SetNavigation(Theme()._DefaultNavigation);
    info._Icon->SetSprite(GetWhiteIcon(iconId));
    info._Icon->SetKeepAspect(true);
    info._Checkmark->SetColor(_SelectionColor);
    info._Checkmark->SetKeepAspect(true);
    info._Checkmark->SetPiecesPerUnit(pixelsPerUnitMod);
    // Without a label the icon fills the toggle, and the checkmark takes the sprite meant for
    // icons if the template has one.
    if (label.empty()) {
        FillWith(*info._Icon, 0.14f * Area(toggle).Width());
        if (info._IconCheckmark)
            info._Checkmark->SetSprite(info._IconCheckmark);
    }
    SetText(info._Label, label);
    info._Label->Object().SetActive(!label.empty());
    LetScroll(info._Label);

    const auto showStatus = [&info, iconShowsStatus, trueStatusIconColor, falseStatusIconColor](bool on) {
        if (iconShowsStatus)
            info._Icon->SetColor(on ? *falseStatusIconColor : *trueStatusIconColor);
    };
    // Kept in the record so that code which sets the toggle without notifying can still update its
    // look, since the listeners don't run then. Off paints the target white, and on paints it with
    // OnColor, which stays light behind dark text.
    info._ChangeMenuToggleColorOnSetInOnWithoutNotify = [&info, iconShowsStatus, showStatus](bool on) {
        if (const auto target = info._Toggle->Target())
            target->SetColor(on ? OnColor() : Color::White());
        showStatus(on);
        if (iconShowsStatus)
            info._Checkmark->SetColor(on ? Theme()._SelectionColor : Theme()._ButtonColors.pressed);
    };
    // Assigned only when there is a second icon. The lambda keeps its own copies of both ids,
    // because the parameters are gone by the time the toggle changes.
    if (!secondarySpriteId.empty()) {
        info._ChangeMenuToggleSecondarySprite = [this, &info, iconId, secondarySpriteId](bool on) {
            info._Icon->SetSprite(GetWhiteIcon(on ? secondarySpriteId : iconId));
        };
    }

    // An inactive toggle loses the caller's action but keeps the listeners below, so its look
    // still follows when code changes its value. The action must be cleared before the lambda
    // captures it.
    if (functionStatus == ItemStatus::Inactive) {
        info._Toggle->SetInteractable(false);
        toggleCall = {};
    }
    // A toggle whose function is missing gets no listeners here, so neither the action nor the
    // tint follows its value.
    if (functionStatus != ItemStatus::Missing) {
        // The tint is looked up in the record when the toggle changes, not captured. That lets
        // CreateIconToggle, ShowAsTile and ShowAsOption replace it after this listener has been
        // added.
        info._Toggle->OnValueChanged.Add(info, [&info, showStatus, toggleCall](bool on) {
            showStatus(on);
            toggleCall(on);
            info._ChangeMenuToggleColorOnSetInOnWithoutNotify(on);
        });
        info._Toggle->OnValueChanged.Add(info, info._ChangeMenuToggleSecondarySprite);
    }
    callbackOnToggle(info);
    return toggle;
}

// Builds a menu button and restyles it, so that the states show on the background and not on the
// icon. The caller's callback is held back from CreateMenuButton and runs at the end; otherwise
// the restyling would undo its changes.
SceneObject&
AppUIManager::CreateIconButton(const Template& buttonTemplate, Transform& parent, const std::string& iconId,
                               const std::string& label, ItemStatus functionStatus, Action<> buttonCall,
                               Placeholder positionInCanvas, const Made<MenuButtonInfo>& callbackOnButton,
                               const OptionalColor& defaultButtonColor, Handle<Image> overrideTargetGraphic) {
    SceneObject& button = CreateMenuButton(buttonTemplate, parent, iconId, label, functionStatus,
                                           std::move(buttonCall), positionInCanvas, {}, defaultButtonColor);
    MenuButtonInfo& info = *button.Get<MenuButtonInfo>();
    // Replaces the menu button's painter, so a theme change repaints this as an icon button.
    PaintBy(ElementPaint::IconButton, info);
    ShowStatesBehindIcon(*info._Button, *info._Background);
    // Must follow ShowStatesBehindIcon, which makes the background the target.
    if (overrideTargetGraphic)
        info._Button->SetTarget(overrideTargetGraphic);
    // Takes back the margin that CreateMenuButton gives an icon without a label, and fills the
    // button whether or not there is a label.
    FillWith(*info._Icon, 0);
    callbackOnButton(info);
    return button;
}

// Does for a menu toggle what CreateIconButton does for a button, and also replaces the tint: the
// icon changes colour while the background is left to the states. The callback again runs only
// after the restyling.
SceneObject& AppUIManager::CreateIconToggle(const Template& toggleTemplate, Transform& parent,
                                            const std::string& iconId, const std::string& label,
                                            ItemStatus functionStatus, Action<bool> toggleCall,
                                            Placeholder positionInCanvas,
                                            const Made<MenuToggleInfo>& callbackOnToggle,
                                            const OptionalColor& defaultButtonColor,
                                            const std::string& secondarySpriteId) {
    SceneObject& toggle =
        CreateMenuToggle(toggleTemplate, parent, iconId, label, functionStatus, std::move(toggleCall),
                         positionInCanvas, {}, defaultButtonColor, secondarySpriteId);
    MenuToggleInfo& info = *toggle.Get<MenuToggleInfo>();
    PaintBy(ElementPaint::IconToggle, info);
    ShowStatesBehindIcon(*info._Toggle, *info._Background);
    // Takes the place of the tint from CreateMenuToggle. The listener added there finds this one
    // through the record, so no second listener is needed.
    info._ChangeMenuToggleColorOnSetInOnWithoutNotify = [&info](bool on) {
        info._Icon->SetColor(on ? Theme()._SelectionColor : Theme()._FontColor);
    };
    // The checkmark gets the same picture as the icon, so both have the same outline.
    info._Checkmark->SetSprite(GetWhiteIcon(iconId));
    FillWith(*info._Icon, 0);
    // Reads the block back and changes only the normal state; the other states keep what
    // CreateColorBlock chose.
    ColorStates colors = info._Toggle->Colors();
    colors.normal = Theme()._FontColor;
    info._Toggle->SetColors(colors);
    callbackOnToggle(info);
    return toggle;
}

// A divider has no action, text or callback. Its template comes from the shared settings, so the
// caller passes only the offset of the line and a placement.
SceneObject& AppUIManager::CreateMenuDivider(Transform& parent, float offset, Placeholder positionInCanvas) {
    MenuDivider& divider = Copy<MenuDivider>(Data()._MenuDivider, parent);
    divider.SetLineOffset(offset);
    Place(divider.Object(), positionInCanvas);
    return divider.Object();
}

// Background and checkmark get the same circle, so the mark has the shape of what it lies on.
void AppUIManager::SetCircularBackground(MenuToggleInfo& toggleInfo) const {
    toggleInfo._Background->SetSprite(Data()._CircleFullSprite);
    toggleInfo._Checkmark->SetSprite(Data()._CircleFullSprite);
}

void AppUIManager::SetCircularBackground(MenuButtonInfo& buttonInfo) const {
    buttonInfo._Background->SetSprite(Data()._CircleFullSprite);
}

// Call it after the toggle is built, as it extends the tint found in the record.
void AppUIManager::ShowAsTile(MenuToggleInfo& toggleInfo) {
    Center(*toggleInfo._Icon, TileIconSize);
    toggleInfo._Toggle->SetFlat(false);
    // A copy, because the member is replaced on the next line. Calling the member from inside its
    // own replacement would recurse without end. Each further call of ShowAsTile wraps the tint
    // once more.
    const Action<bool> tint = toggleInfo._ChangeMenuToggleColorOnSetInOnWithoutNotify;
    toggleInfo._ChangeMenuToggleColorOnSetInOnWithoutNotify = [&toggleInfo, tint](bool isOn) {
        // The earlier tint runs first, so the icon colour set after it is the one that stays.
        tint(isOn);
        toggleInfo._Icon->SetColor(isOn ? Theme()._SelectionColor : Theme()._FontColor);
    };
    KeepPainted(toggleInfo);
}

void AppUIManager::ShowAsTile(MenuButtonInfo& buttonInfo) {
    Center(*buttonInfo._Icon, TileIconSize);
    buttonInfo._Background->SetSprite(Runtime::Current().Assets().Sprite("row"));
    buttonInfo._Button->SetFlat(false);
    KeepPainted(buttonInfo);
}

// Unlike ShowAsTile, this replaces the tint and doesn't call the old one, so the background no
// longer changes with the value. With the checkmark off, the icon's colour is what this tint has
// to show the state. If isTinted is false, the icon keeps the font colour both on and off.
void AppUIManager::ShowAsOption(MenuToggleInfo& toggleInfo, bool isTinted) {
    Center(*toggleInfo._Icon, OptionIconSize);
    toggleInfo._Checkmark->SetEnabled(false);
    toggleInfo._ChangeMenuToggleColorOnSetInOnWithoutNotify = [&toggleInfo, isTinted](bool isOn) {
        toggleInfo._Icon->SetColor(isOn && isTinted ? Theme()._SelectionColor : Theme()._FontColor);
    };
    KeepPainted(toggleInfo);
}

void AppUIManager::ShowAsOption(MenuButtonInfo& buttonInfo) {
    Center(*buttonInfo._Icon, OptionIconSize);
    KeepPainted(buttonInfo);
}

// Listeners don't run here, so the icon they would have changed is set directly. Only an object
// with a MenuToggleInfo gets the new icon; any other toggle is just switched on.
void AppUIManager::SetItemToggleIsOnWithouNotify(Toggle& toggle, const std::string& secondarySpriteId) const {
    toggle.SetIsOnWithoutNotify(true);
    if (const auto info = toggle.Object().Get<MenuToggleInfo>())
        info->_Icon->SetSprite(GetWhiteIcon(secondarySpriteId));
}

// Makes a picture button with a label and columns for badges and small buttons, all sized from the
// placement. The callback runs before the placement, so sizes it gives to the background, the
// label or the columns are overwritten afterwards.
SceneObject& AppUIManager::CreateItemButton(const Template& buttonTemplate, Transform& parent,
                                            const std::string& iconId, const std::string& label,
                                            Action<> buttonCall, Placeholder positionInCanvas,
                                            const Made<ItemButtonInfo>& callbackOnButton,
                                            const OptionalColor& defaultButtonColor) {
    ItemButtonInfo& info = Copy<ItemButtonInfo>(buttonTemplate, parent);
    SceneObject& button = info.Object();
    button.SetActive(true);
    button.SetName(iconId);
    if (buttonCall)
        info._Button->OnClicked.Add(std::move(buttonCall));
    // As with the menu button, an empty id keeps the template's sprite.
    if (!iconId.empty())
        info._Foreground->SetSprite(GetWhiteIcon(iconId));
    info._Foreground->SetKeepAspect(true);

    PaintBy(ElementPaint::ItemButton, info);
    info._Button->SetColors(CreateColorBlock(defaultButtonColor, false, false, false, false));
    info._Button->SetNavigation(Theme()._DefaultNavigation);

    SetText(info._LabelText, label);
    info._Label->SetActive(!label.empty());
    callbackOnButton(info);

    Place(button, positionInCanvas);
    // The sizes below follow from this one. A placement of 200 by 100 gives a label 25 high and
    // slots of 28 by 14. Without a placement the slots still get a size, from the value 50, but
    // the label and the mask keep the template's measures.
    const Vector2 size = positionInCanvas ? positionInCanvas->Size() : Vector2(50);
    info._Background->Area().SetSize(size);
    if (positionInCanvas) {
        const float labelHeight = 0.25f * size.y;
        Area(*info._Label).SetHeight(labelHeight);
        // Raises the lower edge of the mask by the height of the label and keeps its x, so the
        // picture leaves that strip to the text. Templates without a mask skip this.
        if (info._Mask)
            info._Mask->Area().SetOffsetMin({info._Mask->Area().OffsetMin().x, labelHeight});
    }
    LetScroll(info._LabelText);

    const Vector2 slot = 0.14f * size;
    info._BadgePosition->SetSize(slot);
    info._ButtonPosition->SetSize(slot);
    // The two columns differ only in the side that gets the padding, which is passed as a pointer
    // to the member: left for badges, right for buttons.
    SpaceColumn(info._BadgesLayout, slot, &Padding::left);
    SpaceColumn(info._ButtonsLayout, slot, &Padding::right);
    return button;
}

// Makes a toggle that is itself a picture: background and checkmark show the same icon, and the
// checkmark has the selection colour.
SceneObject& AppUIManager::CreateItemToggle(const Template& toggleTemplate, Transform& parent,
                                            const std::string& iconId, const std::string& label,
                                            Action<bool> toggleCall, Placeholder positionInCanvas,
                                            const Made<ItemToggleInfo>& callbackOnToggle,
                                            const OptionalColor& defaultButtonColor,
                                            const std::string& secondarySpriteId) {
    ItemToggleInfo& info = Copy<ItemToggleInfo>(toggleTemplate, parent);
    PaintBy(ElementPaint::ItemToggle, info);
    SceneObject& toggle = info.Object();
    toggle.SetActive(true);
    // Asks for the thumbnail block, which comes whole from the theme.
    info._Toggle->SetColors(CreateColorBlock(defaultButtonColor, false, false, true, false));
    info._Toggle->SetNavigation(Theme()._DefaultNavigation);
    for (const Handle<Image>& image : {info._Background, info._Checkmark}) {
        image->SetSprite(GetWhiteIcon(iconId));
        image->SetKeepAspect(true);
    }
    info._Checkmark->SetColor(_SelectionColor);

    // Off goes back to the normal colour of the toggle's own block, read at that moment, so
    // colours set later by the callback are respected.
    info._ChangeItemToggleColorOnSetInOnWithoutNotify = [&info](bool on) {
        if (const auto target = info._Toggle->Target())
            target->SetColor(on ? Theme()._SelectionColor : info._Toggle->Colors().normal);
    };
    if (!secondarySpriteId.empty()) {
        info._ChangeItemToggleSecondarySprite = [this, &info, iconId, secondarySpriteId](bool on) {
            info._Background->SetSprite(GetWhiteIcon(on ? iconId : secondarySpriteId));
            info._Background->SetColor(Theme()._ButtonColors.normal);
        };
    }
    // The order matters. Changing the sprite also resets the background to the normal button
    // colour, so the tint has to come after it, or the selection colour would be lost where the
    // background is the target. Both are looked up in the record at each change, so the callback
    // may replace them.
    info._Toggle->OnValueChanged.Add(info, [&info, toggleCall](bool on) {
        toggleCall(on);
        info._ChangeItemToggleSecondarySprite(on);
        info._ChangeItemToggleColorOnSetInOnWithoutNotify(on);
    });

    info._LabelText->SetText(label);
    info._Label->SetActive(!label.empty());
    callbackOnToggle(info);

    Place(toggle, positionInCanvas);
    // With a placement, picture and checkmark take its full size and the label a quarter of its
    // height, 20 for a height of 80. Without one only the background's height is set, from the
    // common cell size.
    if (positionInCanvas) {
        const Vector2 size = positionInCanvas->Size();
        info._Background->Area().SetSize(size);
        info._Checkmark->Area().SetSize(size);
        Area(*info._Label).SetHeight(0.25f * size.y);
    } else {
        info._Background->Area().SetHeight(Data()._CellSize.y);
    }
    LetScroll(info._LabelText);
    return toggle;
}

// Makes a button of text alone from the item button's template: the foreground picture and the
// panel behind the label are switched off. Colours and navigation are those for labels.
SceneObject& AppUIManager::CreateLabelButton(const Template& buttonTemplate, Transform& parent,
                                             const std::string& label, Action<> buttonCall, float buttonSize,
                                             Placeholder positionInCanvas,
                                             const Made<ItemButtonInfo>& callbackOnButton,
                                             const OptionalColor& defaultButtonColor) {
    ItemButtonInfo& info = Copy<ItemButtonInfo>(buttonTemplate, parent);
    PaintBy(ElementPaint::LabelButton, info);
    SceneObject& button = info.Object();
    button.SetActive(true);
    if (buttonCall)
        info._Button->OnClicked.Add(std::move(buttonCall));
    info._Button->SetColors(CreateColorBlock(defaultButtonColor, true, false, false, false));
    info._Button->SetNavigation(Theme()._LabelButtonNavigation);

    SetText(info._LabelText, label);
    info._Label->SetActive(!label.empty());
    if (const auto panel = info._Label->Get<Image>())
        panel->SetEnabled(false);
    info._Foreground->SetEnabled(false);
    callbackOnButton(info);

    // Without a placement only the height is set, and the width is left as it is. The callback has
    // already run, so this height wins over one set there.
    if (positionInCanvas)
        Place(button, positionInCanvas);
    else
        Area(button).SetHeight(buttonSize);
    // Comes after the size is settled, and LetScroll after that, so both work with the final area.
    StretchOver(button, info._Label, {info._Background});
    LetScroll(info._LabelText);
    return button;
}

// The toggle counterpart of CreateLabelButton, with the same order: callback, size, stretching,
// scrolling. The caller's action is added directly, without a tint around it.
SceneObject& AppUIManager::CreateLabelToggle(const Template& toggleTemplate, Transform& parent,
                                             const std::string& label, Action<bool> toggleCall,
                                             float toggleSize, Placeholder positionInCanvas,
                                             const Made<ItemToggleInfo>& callbackOnToggle,
                                             const OptionalColor& defaultToggleColor, bool changelabel,
                                             bool changetextpos, float anchortextx, float anchortexty) {
    ItemToggleInfo& info = Copy<ItemToggleInfo>(toggleTemplate, parent);
    PaintBy(ElementPaint::LabelToggle, info);
    SceneObject& toggle = info.Object();
    toggle.SetActive(true);
    if (toggleCall)
        info._Toggle->OnValueChanged.Add(std::move(toggleCall));
    // Looks up the label action when the toggle changes, so the callback below is still in time to
    // set it.
    if (changelabel)
        info._Toggle->OnValueChanged.Add(info, [&info](bool on) { info._ChangeItemToggleLabel(on); });
    info._Toggle->SetColors(CreateColorBlock(defaultToggleColor, true, false, false, false));
    info._Toggle->SetNavigation(Theme()._LabelButtonNavigation);
    info._Checkmark->SetColor(_SelectionColor);

    SetText(info._LabelText, label);
    info._Label->SetActive(!label.empty());
    if (const auto panel = info._Label->Get<Image>())
        panel->SetEnabled(false);
    callbackOnToggle(info);

    if (positionInCanvas)
        Place(toggle, positionInCanvas);
    else
        Area(toggle).SetHeight(toggleSize);
    StretchOver(toggle, info._Label, {info._Background, info._Checkmark});
    // The text is moved only if it has a scrolling component and the caller asks for it; otherwise
    // the two anchor values are ignored. This follows StretchOver, which works on the label too,
    // and precedes LetScroll.
    if (const auto scrolling = info._LabelText->Object().Get<ScrollingText_Legacy>();
        scrolling && changetextpos) {
        info._LabelText->Area().SetAnchoredPosition({anchortextx, anchortexty});
        scrolling->changepos = true;
    }
    LetScroll(info._LabelText);
    return toggle;
}

// Makes a label button that starts out invisible. It takes no placement, so its position is left
// to the parent or the callback.
SceneObject& AppUIManager::CreateAnatomyButton(const Template& anatomybuttonTemplate, Transform& parent,
                                               const std::string& label, Action<> buttonCall,
                                               const Made<AnatomyButtonInfo>& callbackOnButton,
                                               const OptionalColor& defaultButtonColor, int num) {
    AnatomyButtonInfo& info = Copy<AnatomyButtonInfo>(anatomybuttonTemplate, parent);
    PaintBy(ElementPaint::AnatomyButton, info);
    SceneObject& button = info.Object();
    // The template may or may not bring a GroupFade, and adding one only when needed avoids a
    // second.
    if (!button.Get<GroupFade>())
        button.Add<GroupFade>();
    // Made transparent before it is activated, so it doesn't show at full strength first.
    button.Get<GroupFade>()->SetAlpha(0);
    button.SetActive(true);
    if (buttonCall)
        info._Button->OnClicked.Add(std::move(buttonCall));
    info._Button->SetColors(CreateColorBlock(defaultButtonColor, true, false, false, false));
    SetText(info._LabelText, label);
    info._Label->SetActive(!label.empty());
    callbackOnButton(info);
    // Started last, when the text, the colours and the caller's changes are in place.
    info.StartLerp(num);
    return button;
}

// Makes a toggle for a part tool from the template in the shared settings. FillPartTool does what
// it has in common with CreatePartToolButton: activation, text and icons.
SceneObject& AppUIManager::CreatePartToolTemplate(Transform& parent, Action<bool> togglecall,
                                                  const std::string& iconid, const std::string& label,
                                                  Placeholder positionInCanvas,
                                                  const std::string& secondaryiconid,
                                                  const OptionalColor& defaultToggleColor,
                                                  const Made<PartToggleInfo>& callbackonparttoggle) {
    PartToggleInfo& info = Copy<PartToggleInfo>(Data()._PartToggleTemplate, parent);
    PaintBy(ElementPaint::PartToggle, info);
    if (togglecall)
        info._Toggle->OnValueChanged.Add(std::move(togglecall));
    info._Toggle->SetColors(CreateColorBlock(defaultToggleColor, true, false, false, false));
    info._Toggle->SetNavigation(Theme()._LabelButtonNavigation);
    info._Checkmark->SetColor(_SelectionColor);
    FillPartTool(info, iconid, label, secondaryiconid);
    info._ImagePositionRect->Object().SetActive(true);
    callbackonparttoggle(info);

    Place(info.Object(), positionInCanvas);
    // The checkmark gets the size of the placement, while the background fills its parent. Without
    // a placement the checkmark keeps the template's size.
    if (positionInCanvas)
        info._Checkmark->Area().SetSize(positionInCanvas->Size());
    info._Background->Area().Fill();
    LetScroll(info._LabelText);
    return info.Object();
}

// Like CreatePartToolTemplate but for a plain press, so there is no checkmark to colour or size.
SceneObject& AppUIManager::CreatePartToolButton(
    Transform& parent, Action<> buttonCall, const std::string& iconid, const std::string& label,
    Placeholder positionInCanvas, const std::string& secondaryiconid, const OptionalColor& defaultToggleColor,
    bool forceTwoIconPadding, const Made<PartButtonInfo>& callbackonparttoggle) {
    PartButtonInfo& info = Copy<PartButtonInfo>(Data()._PartButtonTemplate, parent);
    PaintBy(ElementPaint::PartButton, info);
    if (buttonCall)
        info._Button->OnClicked.Add(std::move(buttonCall));
    info._Button->SetColors(CreateColorBlock(defaultToggleColor, true, false, false, false));
    info._Button->SetNavigation(Theme()._LabelButtonNavigation);
    FillPartTool(info, iconid, label, secondaryiconid);
    callbackonparttoggle(info);

    Place(info.Object(), positionInCanvas);
    info._Background->Area().Fill();
    // Gives a button with one icon the padding of one with two, so that it can line up with
    // neighbours that have both. With a second icon FillPartTool has already set this padding.
    if (forceTwoIconPadding)
        info.SetPaddingForTwoIcons();
    LetScroll(info._LabelText);
    return info.Object();
}

// Works on the base record, so toggles and buttons share it. It runs before the caller's callback,
// which can therefore still change the icons and the text.
void AppUIManager::FillPartTool(PartSelectableInfo& info, const std::string& iconId, const std::string& label,
                                const std::string& secondaryIconId) const {
    info.Object().SetActive(true);
    // Clears the template's sample text before the label is applied.
    info._LabelText->SetText({});
    SetText(info._LabelText, label);
    info._LabelText->SetFontSize(float(Data()._PartToolButtonFontSize));
    AddIcon(info._ImagePositionRect, GetWhiteIcon(iconId), Theme()._FontColor);
    // Without a second icon the padding stays as the template has it.
    if (secondaryIconId.empty())
        return;
    info.SetPaddingForTwoIcons();
    AddIcon(info._SecondImagePositionRect, GetWhiteIcon(secondaryIconId), Theme()._FontColor);
}

// Makes a text with its own settings for the font and the like.
SceneObject& AppUIManager::CreateTextLabel(const Template& textTemplate, Transform& parent,
                                           const std::string& fallbackText, const LabelData& textSettings,
                                           Placeholder positionInCanvas, const std::string& label,
                                           const Made<ItemTextInfo>& callbackOnText, bool isHeaderTitle) {
    ItemTextInfo& info = Copy<ItemTextInfo>(textTemplate, parent);
    SceneObject& text = info.Object();
    text.SetActive(true);
    // The fallback goes in first, and the label is applied over it.
    info._LabelText->SetText(fallbackText);
    SetText(info._LabelText, label);
    PaintBy(isHeaderTitle ? ElementPaint::HeaderTitle : ElementPaint::TextLabel, info);
    // Comes after painting, so where both set the same thing, the caller's settings win at
    // creation. CreateDescriptionText does it the other way round.
    Apply(textSettings, *info._LabelText);

    if (positionInCanvas)
        Place(text, positionInCanvas);
    else
        Area(text).SetHeight(Data()._LabelItemHeight);
    LetScroll(info._LabelText);
    callbackOnText(info);
    return text;
}

// Makes a longer text, with a separate painter for a second language. The settings are applied
// before painting here, so the theme wins where both set the same thing.
SceneObject& AppUIManager::CreateDescriptionText(const Template& descriptiontextTemplate, Transform& parent,
                                                 const LabelData& textSettings, Placeholder positionInCanvas,
                                                 const std::string& label,
                                                 const Made<DescriptionTextInfo>& callbackontext,
                                                 bool secondarylang) {
    DescriptionTextInfo& info = Copy<DescriptionTextInfo>(descriptiontextTemplate, parent);
    SceneObject& text = info.Object();
    text.SetActive(true);
    Apply(textSettings, *info._LabelText);
    info._LabelText->SetText({});
    SetText(info._LabelText, label);
    PaintBy(secondarylang ? ElementPaint::SecondLanguageDescription : ElementPaint::Description, info);
    Place(text, positionInCanvas);
    callbackontext(info);
    return text;
}

// Makes a dropdown and sizes its list to the options given.
SceneObject& AppUIManager::CreateDropdownItem(const Template& dropdownTemplate, Transform& parent,
                                              const std::vector<DropdownOption>& optionsData,
                                              Action<int> changeOption, Placeholder positionInCanvas,
                                              const Made<DropdownInfo>& callbackOnDropdown,
                                              const OptionalColor& defaultButtonColor, bool changeTheme) {
    DropdownInfo& info = Copy<DropdownInfo>(dropdownTemplate, parent);
    SceneObject& dropdown = info.Object();
    // Stores the painter without running it. If changeTheme is false, the dropdown keeps the
    // template's look and colours until the theme next changes.
    RepaintBy(ElementPaint::Dropdown, info);
    if (changeTheme) {
        info._OnChangeTheme();
        info._Dropdown->SetColors(CreateColorBlock(defaultButtonColor, false, true, false, false));
    }
    info._Dropdown->SetNavigation(Theme()._DropdownNavigation);
    info._Dropdown->AddOptions(optionsData);
    if (changeOption)
        info._Dropdown->OnValueChanged.Add(std::move(changeOption));
    dropdown.SetActive(true);

    // The closed field and the entries of the list get the same size and alignment, so the choice
    // looks the same in both.
    for (const Handle<Label>& text : {info._Dropdown->Caption(), info._Dropdown->EntryLabel()}) {
        text->SetFontSize(float(Data()._LoginFontSize));
        text->SetAlignment(Alignment::MiddleCenter);
    }
    // One row for each option, plus 20: four options with rows of 30 make 140, and no options
    // leave 20. The height isn't capped, so long lists grow with their options.
    info._Template->Area().SetHeight(Area(*info._Item).Height() * float(optionsData.size()) + 20);
    Place(dropdown, positionInCanvas);
    callbackOnDropdown(info);
    return dropdown;
}

SceneObject& AppUIManager::CreateInputfieldItem(const Template& inputfieldTemplate, Transform& parent,
                                                const std::string& placeholderText,
                                                Action<const std::string&> textAction,
                                                Placeholder positionInCanvas,
                                                const Made<InputFieldInfo>& callbackOnInputfield,
                                                const std::string& placeholderid, bool setdefaultcolors,
                                                bool checkForInvalidChars) {
    InputFieldInfo& info = Copy<InputFieldInfo>(inputfieldTemplate, parent);
    // Read before painting, which may change them; setdefaultcolors puts them back afterwards.
    const ColorStates ownColors = info._InputField->Colors();
    PaintBy(ElementPaint::InputField, info);
    if (setdefaultcolors)
        info._InputField->SetColors(ownColors);
    info._InputField->SetNavigation(Theme()._InputfieldNavigation);
    info._InputFieldText->SetFontSize(float(Data()._InputFieldFontSize));
    info._PlaceHolderText->SetFontSize(float(Data()._InputFieldFontSize));
    // The plain text goes in first, and the one for placeholderid is applied over it.
    info._PlaceHolderText->SetText(placeholderText);
    SetText(info._PlaceHolderText, placeholderid);

    info._InputField->OnValueChanged.Add(
        info, [&info, checkForInvalidChars, textAction = std::move(textAction)](const std::string& typed) {
            // Copied before validation, because typed is a reference and ValidateString works on
            // the field that it may belong to. textAction thus gets the text as it was typed.
            const std::string text = typed;
            if (checkForInvalidChars)
                UserInputCorrection::ValidateString(*info._InputField, Data()._InvalidChars);
            textAction(text);
        });
    Place(info.Object(), positionInCanvas);
    callbackOnInputfield(info);
    // The component that opens the keyboard is added only if a KeyboardManager exists at this
    // moment; fields made before one exists don't get it.
    if (KeyboardManager::instance())
        info._InputField->Object().Add<OpenKeyboard>();
    return info.Object();
}

// Makes a plain picture. Without an id it keeps the template's sprite.
SceneObject& AppUIManager::CreateImageItem(const Template& imageTemplate, Transform& parent,
                                           const std::string& iconID, Placeholder positionInCanvas,
                                           const Made<ItemImageInfo>& callbackOnImage,
                                           const OptionalColor& defaultColor) {
    ItemImageInfo& info = Copy<ItemImageInfo>(imageTemplate, parent);
    info._ItemImage->SetKeepAspect(true);
    if (!iconID.empty())
        info._ItemImage->SetSprite(GetWhiteIcon(iconID));
    Place(info.Object(), positionInCanvas);
    PaintBy(ElementPaint::Image, info);
    // Set after painting, so the caller's colour replaces the theme's; without one the painter's
    // colour stays.
    if (defaultColor)
        info._ItemImage->SetColor(*defaultColor);
    callbackOnImage(info);
    return info.Object();
}

} // namespace Brantor
