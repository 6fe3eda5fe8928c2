/*
 * Builds the controls of the topographic window once and then keeps them in step with the model.
 * Regions are made first and entered by id, then each known subsystem is sorted into its region by
 * the characters of its own id. Clicks go out to the topographic view, and its events come back
 * here to set toggles and lines without notifying again. Parts that are spawned or removed, and
 * the opening of the window, lead to the same full check.
 */
#include "anatomy_ui/views/TopographicUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "interaction/camera/CameraController.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// An id has three characters for the system, one for the sex and the rest for the region: "030M5"
// is system "030", sex 'M', region "5". Ids must be long enough for this, as substr throws if it
// starts past the end.
constexpr std::size_t SexInId = 3, RegionInId = 4;

std::string RegionOf(const std::string& subsystem) { return subsystem.substr(RegionInId); }

std::string OfSex(std::string subsystem, char sex) {
    subsystem[SexInId] = sex;
    return subsystem;
}

// Gives null for an id that isn't known, which SetUpToggles uses to ask whether a variant exists.
const SubSystemInfo* Find(const std::string& subsystem) {
    return AnatomyDataManager::Instance()->_subSystemInfos.Find(subsystem);
}

// The id must be a known one, as the result of Find is used without a check.
bool IsOfPresentSex(const std::string& subsystem) {
    const Gender gender = Find(subsystem)->_Gender;
    return gender == Gender::SHARED || gender == SystemsManager::Instance()->SystemGender();
}

/// Without a text beside it.
void FitIcon(Image& icon) { ElementParts::Center(icon, Platform::Current().FormOf(24.0f, 28.0f, 24.0f)); }

using Parts = std::vector<Handle<SceneObject>>;

// Collects from the spawned subsystems only, so the result changes with the model and has to be
// fetched again after each change.
Parts PartsIn(const std::string& region) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Parts parts;
    for (const auto& [id, subsystem] : data->_SpawnedSubSystems) {
        if (RegionOf(id) != region || !IsOfPresentSex(id))
            continue;
        for (const std::string& part : subsystem->_PartIds)
            parts.push_back(data->SpawnedObject(part));
    }
    // A subsystem may list parts that have no object at the moment; these are dropped here, so
    // callers can use each handle directly.
    std::erase(parts, nullptr);
    return parts;
}

/// The part next to the middle of this half of the region, if there is any.
Handle<SceneObject> MiddleOf(const Parts& parts, bool isLeft) {
    // Places are taken in the model holder's own space, so turning or moving the model doesn't
    // change which half a part belongs to.
    const Transform& body = *AnatomyDataManager::Instance()->_ModelHolder();
    std::vector<std::pair<Vector3, Handle<SceneObject>>> places;
    // The bounds start inside out, so the first place sets both of them.
    Vector3 low(INFINITY), high(-INFINITY);
    for (const Handle<SceneObject>& part : parts) {
        const Vector3 place = body.PointToLocal(part->Transform().Position());
        // A part at exactly zero counts for the half that isn't left.
        if ((place.x < 0) != isLeft)
            continue;
        places.emplace_back(place, part);
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    // The middle is that of the bounds, not the average of the places. Parts that differ only in
    // height, at 0, 1, 2 and 10, have their middle at 5, so the one at 2 is chosen.
    const auto distance = [&](const auto& place) { return glm::distance(place.first, (low + high) / 2.0f); };
    return places.empty() ? nullptr : std::ranges::min_element(places, {}, distance)->second;
}

} // namespace

Handle<TopographicUIManager> TopographicUIManager::Instance() {
    return Runtime::Current().Single<TopographicUIManager>();
}

// The order matters: regions have to be entered before SetUpToggles can find them, and the events
// are bound last, when all that they update has been made. Without a window nothing is created or
// bound.
Routine TopographicUIManager::Begin() {
    topographicReferencies =
        PanelOf<TopographicPanel>(CanvasUIReferencesHolder::s_Instance()->_TopographicPanel);
    if (!topographicReferencies)
        co_return;
    const TopographicPanel& window = *topographicReferencies;
    CreateReset();
    if (CameraController::s_Instance()) // on whose picture lines can be drawn
        CreateLinesToggle();
    // Titles go by position, not by the region's id, so the panels must be in the order of that
    // list. It has nine entries, and at() throws for a tenth panel.
    for (std::size_t i = 0; i < window._TopographicPanels.size(); ++i)
        CreateRegion(*window._TopographicPanels[i], TopographicPanel::TopographicPanelsHeaderIds.at(i));
    SetUpToggles();
    // A window with a header also needs a place for the close button, since CreateHeaderVR uses it
    // without asking. Without a header that place is optional, and the button leads to the systems
    // instead.
    if (window._Header)
        CreateHeaderVR();
    else if (window._CloseButtonPosition)
        CreateIconButton("I0120", window._CloseButtonPosition,
                         [] { AnatomyModule::Instance()->FunctionsListener("Systems", true); });
    FollowModel();
    co_await FrameEnd();
}

Routine TopographicUIManager::End() {
    Runtime::Current().Drop<TopographicUIManager>(); // with what it has bound
    co_await NextFrame();
}

void TopographicUIManager::CreateReset() {
    const TopographicPanel& window = *topographicReferencies;
    const auto reset = [] { Topographic::Instance()->ResetTopographic(); };
    // With a place of its own, reset is an icon alone; otherwise it becomes a button with text in
    // the row of settings.
    if (window._ResetButtonPosition)
        return CreateIconButton("I0055", window._ResetButtonPosition, reset);
    AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate,
                                               *window._TopographicSettingsPanel, "I0055", "QX0001",
                                               ItemStatus::Active, reset, window._SettingsRect);
}

void TopographicUIManager::CreateLinesToggle() {
    const TopographicPanel& window = *topographicReferencies;
    const TopographicPanel::Rect iconPlace = window._LinesTogglePosition;
    Transform& parent = iconPlace ? *iconPlace->Parent() : *window._TopographicSettingsPanel;
    const auto switchLines = [](bool isOn) { Topographic::Instance()->TopographicLinesListener(isOn); };
    // The last callback refers to local variables, so it has to run before this method returns.
    // The listener is kept for later clicks and captures nothing.
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, parent, "I0033", iconPlace ? "" : "Lines", ItemStatus::Active,
        switchLines, iconPlace ? iconPlace : window._SettingsRect, [&](MenuToggleInfo& toggle) {
            if (iconPlace)
                FitIcon(*toggle._Icon);
            _linesToggle = toggle;
        });
}

void TopographicUIManager::CreateRegion(TopographicSubPanel& region, const std::string& title) {
    constexpr int _headerFontSize = 18;
    // The object's name must equal what RegionOf cuts from the subsystems' ids, or no toggle finds
    // its way here.
    const std::string id = region.Object().Name();
    _topographicPanelDict[id] = region;
    region._ToggleHolder->Object().SetName(id);
    const float size = UIData()._VerticalItemSize; // as easy to hit as a row
    region._ToggleRect->SetSize(Vector2(size));
    region._ToggleHolder->Object().Get<GridLayout>()->SetCell(Vector2(size));
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *region._TitleRect->Parent(), title, UIData()._HeaderTextSettings,
        region._TitleRect, title,
        [](ItemTextInfo& text) {
            text._LabelText->SetAlignment(Alignment::MiddleCenter);
            text._LabelText->SetFontSize(_headerFontSize);
        },
        true);
    // All lines hang below one common object, so ShowLines can switch them together while each
    // still hides itself when it has no target.
    region._LineRenderer = topographicReferencies->_LineTemplate.Instantiate<TopographicMapLines>(
        Runtime::Current().Scene(), &topographicReferencies->Lines->Transform());
    // The line begins at the edge of the whole header around the title, not of the text's own
    // place.
    region._LineRenderer->_Panel1 = AsRect(region._TitleRect->Parent());
}

// Goes through the systems in their order, which is thus also the order of the toggles within a
// region. Ids without a known subsystem are passed over.
void TopographicUIManager::SetUpToggles() {
    for (const auto& [system, info] : AnatomyDataManager::Instance()->_systemInfos) {
        for (const std::string& id : info._SubsystemListIds) {
            const SubSystemInfo* subsystem = Find(id);
            // A female subsystem gets a toggle of its own only if no shared or male one has the
            // same system and region. The variants are found by exchanging the fourth character:
            // for "030M5" the shared one is "03005".
            const bool hasOther =
                Find(OfSex(id, '0')) || Find(OfSex(id, 'M')); // whose toggle serves a woman too
            if (subsystem && (subsystem->_Gender != Gender::FEMALE || !hasOther))
                SetUpToggles(RegionOf(id), id);
        }
    }
    // Only now are the toggles of all systems in place, so a region that is still empty has none
    // to come and is hidden.
    for (const auto& [id, region] : _topographicPanelDict)
        region->Object().SetActive(!region->Toggles.empty());
}

// Adds at most one toggle for each system in a region. The first id that arrives is kept for it,
// and later ones that share its first three characters are ignored. Regions that the window
// doesn't have are skipped.
void TopographicUIManager::SetUpToggles(const std::string& panelid, const std::string& id) {
    const auto* known = _topographicPanelDict.Find(panelid);
    if (!known)
        return;
    TopographicSubPanel& region = **known;
    const std::string system = id.substr(0, SexInId);
    const auto isOfSystem = [&](const auto& toggle) { return toggle.subsystem.starts_with(system); };
    if (std::ranges::any_of(region.Toggles, isOfSystem))
        return;
    // The listener outlives this call and therefore holds copies of both ids.
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *region._ToggleHolder, "I" + system, "", ItemStatus::Active,
        [id, panelid](bool isOn) { Topographic::Instance()->TopographicListener(id, panelid, isOn); },
        region._ToggleRect,
        [&](MenuToggleInfo& toggle) {
            FitIcon(*toggle._Icon);
            // This entry is what the test above finds for the next id of the same system, and what
            // CheckActiveSubsystems later goes through.
            region.Toggles.push_back({id, toggle});
        });
}

void TopographicUIManager::CreateHeaderVR() {
    const TopographicPanel::Rect place = topographicReferencies->_Header;
    AppUIManager::Instance()->CreateTextLabel(UIData()._LabelTemplate, *place->Parent(), "Topographic",
                                              UIData()._HeaderTextSettings, place, "QX0004", {}, true);
    // Leaving the view here also brings up the main menu panel.
    CreateIconButton("I0005", topographicReferencies->_CloseButtonPosition, [] {
        AnatomyModule::Instance()->FunctionsListener("Topographic", false);
        CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->OpenPanel(false);
    });
}

void TopographicUIManager::CreateIconButton(const std::string& icon, const TopographicPanel::Rect& place,
                                            Action<> onClick) {
    AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, "",
                                               ItemStatus::Active, std::move(onClick), place,
                                               [](MenuButtonInfo& button) { FitIcon(*button._Icon); });
}

// Binds the events but doesn't check at once; the first check comes with the first of them, such
// as the opening of the window.
void TopographicUIManager::FollowModel() {
    const auto check = [this] { CheckActiveSubsystems(); };
    RegionalManager::Instance()->OnPartBundleSpawn.Add(*this, check);
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, check);
    topographicReferencies->OnOpened.Add(*this, check);
    const Handle<Topographic> view = Topographic::Instance();
    view->OnSubsystemsSwitched.Add(*this, check); // there may be none
    // The state is read when the event comes, so the toggle shows what the view holds then.
    view->OnLinesSwitched.Add(*this, [this, view] { ShowLines(view->_LinesIsOn()); });
}

// Does nothing while the window is closed. Changes missed meanwhile are caught up by the check
// that its opening starts.
void TopographicUIManager::CheckActiveSubsystems() {
    if (!topographicReferencies || !topographicReferencies->IsPanelActive())
        return;
    for (const auto& [id, region] : _topographicPanelDict) {
        for (const auto& [subsystem, toggle] : region->Toggles) {
            const Topographic::Ids present =
                Topographic::PresentSubsystems(subsystem); // the shared one decides, if there is one
            // Set without notifying, or the listener would switch the model in answer to its own
            // state. A toggle with nothing present is off and can't be used; the test for empty
            // also has to come before front().
            toggle->SetIsOnWithoutNotify(!present.empty() && Topographic::IsShown(present.front()));
            toggle->_Toggle->SetInteractable(!present.empty());
        }
        const Parts parts = PartsIn(id);
        // Either half may have no part and give null, which the line's search for a target passes
        // over.
        region->_LineRenderer->parts = {MiddleOf(parts, true), MiddleOf(parts, false)};
    }
}

// Lines can change without a click on the toggle, so its state is set here too. There is no toggle
// if no camera controller was there at the start.
void TopographicUIManager::ShowLines(bool areShown) {
    topographicReferencies->Lines->SetActive(areShown);
    if (_linesToggle)
        _linesToggle->SetIsOnWithoutNotify(areShown);
}

} // namespace Brantor::Anatomy
