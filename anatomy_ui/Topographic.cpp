/*
 * Fills a panel with toggles for the body systems of each region, and spawns or removes subsystems
 * when one is switched here or in the room. Begin creates the regions, then their toggles, and
 * only then follows the model and the room. CheckActiveSubsystems brings the toggles back in step
 * with the parts really shown and chooses the parts that the lines lead to. CacheSpawnedParts has
 * to run before ResetTopographic, which brings back what was cached and does nothing without it.
 */
#include "anatomy_ui/Topographic.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/CanvasUIReferencesHolder.h"
#include "anatomy_ui/ModelUIManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "interaction/PartToolsManager.h"
#include "interaction/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// In an id such as "S01MX", "S01" is the system, 'M' the sex and 'X' the region. A '0' in place of
// the 'M' marks what both sexes share.
constexpr std::size_t SexInId = 3, RegionInId = 4;

std::string RegionOf(const std::string& subsystem) { return subsystem.substr(RegionInId); }

// Works on its own copy: "S010X" with 'M' gives "S01MX". The id must have at least four
// characters.
std::string OfSex(std::string subsystem, char sex) {
    subsystem[SexInId] = sex;
    return subsystem;
}

// Null for an id that isn't in the data. IsShown and IsOfPresentSex don't check for it, so they
// need a known id.
const SubSystemInfo* Find(const std::string& subsystem) {
    return AnatomyDataManager::Instance()->_subSystemInfos.Find(subsystem);
}

/// What a model of the present sex has of a body system in a region: up to two subsystems.
std::vector<std::string> PresentSubsystems(const std::string& id) {
    const bool isMale = SystemsManager::Instance()->SystemGender() == Gender::MALE;
    // The shared one comes first, and CheckActiveSubsystems relies on that when it looks at the
    // front. For a male model "S01FX" gives "S010X" and "S01MX", less those the data doesn't have.
    std::vector<std::string> subsystems = {OfSex(id, '0'), OfSex(id, isMale ? 'M' : 'F')};
    std::erase_if(subsystems, [](const std::string& subsystem) { return !Find(subsystem); });
    return subsystems;
}

bool IsShown(const std::string& subsystem) {
    // A single shown part is enough; a subsystem that is partly hidden still counts as shown.
    return std::ranges::any_of(Find(subsystem)->_PartListIds, [](const std::string& id) {
        return AnatomyDataManager::Instance()->IsShown(id);
    });
}

bool IsOfPresentSex(const std::string& subsystem) {
    const Gender gender = Find(subsystem)->_Gender;
    return gender == Gender::SHARED || gender == SystemsManager::Instance()->SystemGender();
}

/// Without a text beside it.
void FitIcon(Image& icon, const AnchoredRect& place) {
    const float size = Platform::Current()._IsPhone() ? 28 : 24;
    // The rest is halved for the two sides: an icon of 24 in a place of 40 gets a margin of 8.
    ElementParts::FillWith(icon, (place.Width() - size) / 2);
}

using Parts = std::vector<Handle<SceneObject>>;

Parts PartsIn(const std::string& region) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Parts parts;
    for (const auto& [id, subsystem] : data->_SpawnedSubSystems) {
        if (RegionOf(id) != region || !IsOfPresentSex(id))
            continue;
        for (const std::string& part : subsystem->_PartIds)
            parts.push_back(data->SpawnedObject(part));
    }
    // A part that is listed may have no object. MiddleOf reads the transform of each one, so the
    // empty handles have to go.
    std::erase(parts, nullptr);
    return parts;
}

/// The part next to the middle of this half of the region, if there is any.
Handle<SceneObject> MiddleOf(const Parts& parts, bool isLeft) {
    // Places are compared in the space of the model, so left and right stay the same however it is
    // turned or moved.
    const Transform& body = *AnatomyDataManager::Instance()->_ModelHolder();
    std::vector<std::pair<Vector3, Handle<SceneObject>>> places;
    // Starting from the infinities, the first part sets both corners of the box.
    Vector3 low(INFINITY), high(-INFINITY);
    for (const Handle<SceneObject>& part : parts) {
        const Vector3 place = body.PointToLocal(part->Transform().Position());
        // A part at exactly 0 belongs to the right half, so none is in both.
        if ((place.x < 0) != isLeft)
            continue;
        places.emplace_back(place, part);
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    // Measured from the middle of the box around the parts, not from their average. For parts at
    // heights 0, 1, 2 and 10 the middle is 5, and the one at 2 is taken.
    const auto distance = [&](const auto& place) { return glm::distance(place.first, (low + high) / 2.0f); };
    return places.empty() ? nullptr : std::ranges::min_element(places, {}, distance)->second;
}

} // namespace

Handle<Topographic> Topographic::Instance() { return Runtime::Current().Single<Topographic>(); }

Routine Topographic::Begin() {
    topographicReferencies =
        PanelOf<TopographicPanel>(CanvasUIReferencesHolder::s_Instance()->_TopographicPanel);
    // Without the panel nothing is built or followed; CheckActiveSubsystems and ShowLines check
    // for it again.
    if (!topographicReferencies)
        co_return;
    const TopographicPanel& window = *topographicReferencies;
    const Platform& platform = Platform::Current();
    if (!platform._IsPhone())
        window._SettingsRect->SetHeight(UIData()._VerticalItemSize);
    CreateReset();
    if (!platform._IsVR())
        CreateLinesToggle();
    // Regions and titles are paired by their index, so a change to the order of one list must be
    // made in the other too.
    for (std::size_t i = 0; i < window._TopographicPanels.size(); ++i)
        CreateRegion(*window._TopographicPanels[i], TopographicPanel::TopographicPanelsHeaderIds.at(i));
    // Looks the regions up in the dictionary that the loop above has filled.
    SetUpToggles();
    if (platform._IsVR())
        CreateHeaderVR();
    else if (platform._IsPhone())
        CreateIconButton("I0120", window._CloseButtonPosition,
                         [] { ModelUIManager::s_Instance()->Switch("Systems", true); });
    FollowModel();
    FollowRoom();
    co_await FrameEnd();
}

Routine Topographic::End() {
    Runtime::Current().Drop<Topographic>(); // with what it has bound
    co_await NextFrame();
}

void Topographic::CreateReset() {
    const TopographicPanel& window = *topographicReferencies;
    const auto reset = [this] {
        ResetTopographic();
        ShareAction(RoomActions::TopographicReset);
    };
    if (Platform::Current()._IsPhone())
        return CreateIconButton("I0055", window._ResetButtonPosition, reset);
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *window._TopographicSettingsPanel, "I0055", "QX0001",
        ItemStatus::Active, reset, window._SettingsRect, [this](MenuButtonInfo& button) { Keep(button); });
}

void Topographic::CreateLinesToggle() {
    const bool isPhone = Platform::Current()._IsPhone();
    const TopographicPanel::Rect place = topographicReferencies->_SettingsRect;
    const auto switchLines = [this](bool isOn) {
        ShowLines(isOn);
        ShareAction(RoomActions::TopographicLines, isOn);
    };
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *topographicReferencies->_TopographicSettingsPanel, "I0033",
        isPhone ? "" : "Lines", ItemStatus::Active, switchLines, place, [&](MenuToggleInfo& toggle) {
            if (isPhone)
                FitIcon(*toggle._Icon, *place);
            _linesToggle = toggle;
            Keep(toggle);
        });
}

void Topographic::CreateRegion(TopographicSubPanel& region, const std::string& title) {
    constexpr int _headerFontSize = 18;
    // The object's name is the key by which toggles find their region, so it must equal what
    // follows the sex in the ids of the subsystems.
    const std::string id = region.Object().Name();
    _topographicPanelDict[id] = region;
    region._ToggleHolder->Object().SetName(id);
    const float size = UIData()._VerticalItemSize; // as easy to hit as a row
    region._ToggleRect->SetSize(Vector2(size));
    region._ToggleHolder->Object().Get<GridLayout>()->SetCell(Vector2(size));
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *region._TitleRect->Parent(), title, UIData()._HeaderTextSettings,
        region._TitleRect, title,
        [this](ItemTextInfo& text) {
            text._LabelText->SetAlignment(Alignment::MiddleCenter);
            text._LabelText->SetFontSize(_headerFontSize);
            Keep(text);
        },
        true);
    region._LineRenderer = topographicReferencies->_LineTemplate.Instantiate<TopographicMapLines>(
        Runtime::Current().Scene(), &topographicReferencies->Lines->Transform());
    region._LineRenderer->_Panel1 = AsRect(region._TitleRect->Parent());
}

void Topographic::SetUpToggles() {
    for (const auto& [system, info] : AnatomyDataManager::Instance()->_systemInfos) {
        for (const std::string& id : info._SubsystemListIds) {
            const SubSystemInfo* subsystem = Find(id);
            const bool hasOther =
                Find(OfSex(id, '0')) || Find(OfSex(id, 'M')); // whose toggle serves a woman too
            // "S01FX" is passed over when "S010X" or "S01MX" is known, and gets a toggle of its
            // own when neither is.
            if (subsystem && (subsystem->_Gender != Gender::FEMALE || !hasOther))
                SetUpToggles(RegionOf(id), id);
        }
    }
    // Has to wait until all systems are through, as any of them may still add a toggle to a
    // region.
    for (const auto& [id, region] : _topographicPanelDict)
        region->Object().SetActive(!region->Toggles.empty());
}

void Topographic::SetUpToggles(const std::string& panelid, const std::string& id) {
    const auto* known = _topographicPanelDict.Find(panelid);
    // A region without a panel here is passed over, with its subsystems.
    if (!known)
        return;
    TopographicSubPanel& region = **known;
    const std::string system = id.substr(0, SexInId);
    const auto isOfSystem = [&](const auto& toggle) { return toggle.subsystem.starts_with(system); };
    // One toggle for each system in a region: after "S010X", "S01MX" adds none. Nothing is lost,
    // since the listener works out the variants for each sex from either id.
    if (std::ranges::any_of(region.Toggles, isOfSystem))
        return;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *region._ToggleHolder, "I" + system, "", ItemStatus::Active,
        [this, id, panelid](bool isOn) {
            TopographicListener(id, isOn);
            ShareAction(RoomActions::TopographicSubsystem, id, panelid, isOn);
        },
        region._ToggleRect,
        [&](MenuToggleInfo& toggle) {
            // This function refers to locals of the method, so it has to run before
            // CreateMenuToggle returns. The one for switching is called later and therefore keeps
            // copies of both ids.
            FitIcon(*toggle._Icon, *region._ToggleRect);
            region.Toggles.push_back({id, toggle});
            Keep(toggle);
        });
}

void Topographic::CreateHeaderVR() {
    const TopographicPanel::Rect place = topographicReferencies->_Header;
    AppUIManager::Instance()->CreateTextLabel(
        UIData()._LabelTemplate, *place->Parent(), "Topographic", UIData()._HeaderTextSettings, place,
        "QX0004", [this](ItemTextInfo& text) { Keep(text); }, true);
    CreateIconButton("I0005", topographicReferencies->_CloseButtonPosition, [] {
        ModelUIManager::s_Instance()->Switch("Topographic", false);
        CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->OpenPanel(false);
    });
}

void Topographic::CreateIconButton(const std::string& icon, const TopographicPanel::Rect& place,
                                   Action<> onClick) {
    AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, "",
                                               ItemStatus::Active, std::move(onClick), place,
                                               [&](MenuButtonInfo& button) {
                                                   FitIcon(*button._Icon, *place);
                                                   Keep(button);
                                               });
}

void Topographic::FollowModel() {
    // Parts also come and go by other ways than these toggles, so each such event leads to a full
    // check.
    const auto check = [this] { CheckActiveSubsystems(); };
    RegionalManager::Instance()->OnPartBundleSpawn.Add(*this, check);
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, check);
    AnatomyModule::Instance()->OnCheckModeSet.Add(*this, [this](CheckModes mode) { ChangeCheckMode(mode); });
}

// These handlers make the change without sharing it. Only the functions behind the buttons and
// toggles share, or an action from the room would be sent back to it. The region that comes with a
// subsystem is ignored, because the id already contains it.
void Topographic::FollowRoom() {
    FollowAction(
        *this, RoomActions::TopographicSubsystem,
        [this](const std::string& id, const std::string&, bool value) { TopographicListener(id, value); });
    FollowAction(*this, RoomActions::TopographicReset, [this] { ResetTopographic(); });
    FollowAction(*this, RoomActions::TopographicLines, [this](bool value) { ShowLines(value); });
}

// Entering the topographic mode ends the selection: several parts by switching multi-selection
// off, a single one by deselecting it. Other modes leave it as it is.
void Topographic::ChangeCheckMode(CheckModes checkMode) {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (checkMode != CheckModes::Topographic || !selection)
        return;
    if (SelectionController::s_MultiSelectionEnabled())
        selection->ToggleMultiSelection(false);
    else if (const auto part = GetFrom<SelectablePart>(selection->_SelectedObject()))
        part->OnDeselect(true);
}

void Topographic::TopographicListener(const std::string& id, bool value) {
    // Exactly five characters, as in "S01MX". The id may come from the room, and OfSex writes to
    // the fourth one without checking.
    if (id.size() != RegionInId + 1)
        return;
    if (!value) {
        // Removes the variants of both sexes, whatever the model is now, so nothing stays behind
        // that was spawned under the other one. Variants that don't exist are skipped by
        // SetSubSystemInactive.
        for (const char sex : {'0', 'M', 'F'})
            SetSubSystemInactive(OfSex(id, sex));
        return;
    }
    for (const std::string& subsystem : PresentSubsystems(id))
        ActivateSubsystem(subsystem);
    // With nothing to spawn, no event would follow to turn the toggle off again.
    CheckActiveSubsystems(); // there may be none
}

void Topographic::ActivateSubsystem(const std::string& subsystemid) {
    const Ids parts = Find(subsystemid)->_PartListIds;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : parts) {
        if (const Handle<PartState> part = data->GetPartState(id))
            part->Reinitialize(); // the user may have hidden it
    }
    // One toggle can start two spawns. The count then goes to 2, the first to finish leaves 1 and
    // the loading screen stays, and the second takes it away.
    ++_arriving;
    ModelUIManager::s_Instance()->SetLoadingScreenActive(true);
    const auto finish = [self = Handle(this), subsystemid] {
        if (!self) // the module is closing
            return;
        const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
        // The subsystem may have been removed again while its parts were loading. The count below
        // goes down in that case too, or the loading screen would stay.
        if (const Handle<SubSystemState>* subsystem = data->_SpawnedSubSystems.Find(subsystemid)) {
            (*subsystem)->SetSubSystemActive(true);
            data->SetSystemActive(Find(subsystemid)->_ParentSystemId, true);
        }
        if (--self->_arriving == 0)
            ModelUIManager::s_Instance()->SetLoadingScreenActive(false);
    };
    RegionalManager::Instance()->SpawnRegional(
        RegionalManager::RegionalMode::MergeOnSystems, parts, finish, {}, {},
        [parts] { SystemsManager::Instance()->GetHighestIndexofMusclesLevel(parts); });
}

void Topographic::SetSubSystemInactive(const std::string& subsystemid) {
    const SubSystemInfo* info = Find(subsystemid);
    // To be expected, as the listener asks for each of the three variants.
    if (!info)
        return;
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    // The feature maps are deleted while their parts are still there, before the parts are
    // despawned below.
    for (const std::string& id : info->_PartListIds) {
        if (maps->featureMapObjects().contains(id))
            maps->DeleteFeatureMap(id);
    }
    AnatomyDataManager::Instance()->DespawnParts(info->_PartListIds, false); // also those on their way
}

void Topographic::CheckActiveSubsystems() {
    // A closed panel isn't kept up to date, so a check is needed once it is open again.
    if (!topographicReferencies || !topographicReferencies->IsPanelActive())
        return;
    for (const auto& [id, region] : _topographicPanelDict) {
        for (const auto& [subsystem, toggle] : region->Toggles) {
            const Ids present = PresentSubsystems(subsystem); // the shared one decides, if there is one
            // Notifying would run the toggle's own listener, which would spawn or remove parts and
            // tell the room, though the state was only being read.
            toggle->SetIsOnWithoutNotify(!present.empty() && IsShown(present.front()));
            // On a female model a toggle for "S01MX" stands for "S010X" and "S01FX". If the data
            // has neither, it is off and can't be switched.
            toggle->_Toggle->SetInteractable(!present.empty());
        }
        const Parts parts = PartsIn(id);
        // Either of the two is null when its half of the region has no parts.
        region->_LineRenderer->parts = {MiddleOf(parts, true), MiddleOf(parts, false)};
    }
}

// Remembers the parts, which of them are hidden and the muscle level, for ResetTopographic to
// return to. A later call replaces all three.
void Topographic::CacheSpawnedParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    _CachedSpawnedPartsIds = Platform::Current()._IsVR() ? data->_CachedParts : data->ShownParts();
    _hiddenParts.clear();
    // The state isn't checked for null, so each remembered part must have one.
    std::ranges::copy_if(
        *_CachedSpawnedPartsIds, std::back_inserter(_hiddenParts),
        [&](const std::string& id) { return data->GetPartState(id)->_PartStateData()->_IsHidden; });
    _muscleLevel = SystemsManager::Instance()->MuscleLevel();
}

void Topographic::ResetTopographic() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Never cached and cached as empty are different cases: the first leaves the model alone, the
    // second removes all shown parts, because there were none to return to.
    if (!_CachedSpawnedPartsIds)
        return;
    if (_CachedSpawnedPartsIds->empty())
        return data->DespawnParts(data->ShownParts(), true);
    SystemsManager::Instance()->SetMuscleLevel(_muscleLevel);
    for (const std::string& id : *_CachedSpawnedPartsIds)
        data->GetPartState(id)->Reinitialize();
    // Only after the loop above, since reinitializing a part would undo its hiding.
    for (const std::string& id : _hiddenParts)
        data->GetPartState(id)->HidePart();
    ModelUIManager::s_Instance()->SetLoadingScreenActive(true);
    // The callback holds nothing of this object and looks the windows up when it runs, so it may
    // come after this manager is gone.
    RegionalManager::Instance()->SpawnRegional(
        RegionalManager::RegionalMode::NewOnSysystems, *_CachedSpawnedPartsIds, [] {
            if (const Handle<ModelUIManager> windows = ModelUIManager::s_Instance()) // it may be closing
                windows->SetLoadingScreenActive(false);
        });
}

void Topographic::ShowLines(bool areShown) {
    // The room can ask for this even where Begin found no panel.
    if (!topographicReferencies)
        return;
    topographicReferencies->Lines->SetActive(areShown);
    // There is no such toggle in VR, but the room can still switch the lines. It is set without
    // notifying, so that a change from the room isn't shared again.
    if (_linesToggle)
        _linesToggle->SetIsOnWithoutNotify(areShown);
}

} // namespace Brantor::Anatomy
