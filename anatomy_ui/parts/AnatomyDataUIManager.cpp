/*
 * Keeps two views of the selection up to date: the path of groups down to a single part, as rows
 * of buttons in the main menu's holder, and a list of toggles for several parts, in the window of
 * the part's tools. Begin binds both to the events of the selection, its list and the user's role,
 * and these drive the rest. The path is laid out by SetAnatomyButtons, and FitLines, called in
 * each late update, breaks its lines anew when the room for them has changed. The toggles are
 * found again by the part's id.
 */
#include "anatomy_ui/parts/AnatomyDataUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy_ui/menu/MainMenuPanel.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/GroupSelection.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ViewBesideWindows.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Null without the holder of references or without a menu in it. SetAnatomyButtons tests for that,
// and CreateRow relies on the test.
Handle<MainMenuPanel> Menu() {
    const Handle<CanvasUIReferencesHolder> windows = CanvasUIReferencesHolder::s_Instance();
    return windows && windows->_MainMenuPanel ? windows->_MainMenuPanel->Object().Get<MainMenuPanel>()
                                              : nullptr;
}

/// The groups lead to the part, whose own name counts most.
void StepBack(AnatomyButtonInfo& group) {
    // The earlier action is copied into the new one before it is replaced. It runs first, so the
    // label's colour set after it is the one that stays.
    group._OnChangeTheme = [&group, paint = group._OnChangeTheme] {
        paint();
        group._LabelText->SetColor(ThemeManager::Instance()->_CurrentTheme._SecondaryLanguageColor);
    };
    // Run once now, or the colour would wait for the next change of theme.
    group._OnChangeTheme();
}

bool IsSearchSeen() {
    const Handle<PanelBase> search = CanvasUIReferencesHolder::s_Instance()->_SearchPanel;
    return search && SightOf(search->Object());
}

/// Where the window of the part has gone beside the path, which it leaves free, but not what is longer.
std::optional<float> PartWindowBeside(const Rect& path) {
    const Handle<PanelBase> tools = CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel;
    const std::optional<Sight> sight = tools ? SightOf(tools->Object()) : std::nullopt;
    // Only a window that starts at or beyond the path's right edge limits the line. With a path
    // that ends at 500, one at 620 gives 620, while one at 400 gives nothing, and the caller goes
    // on to the screen's edge.
    const bool isBeside = sight && sight->area.x >= path.Right() && sight->area.Top() > path.y;
    return isBeside ? std::optional(sight->area.x) : std::nullopt;
}

/// In a line of the path, up to the next window, and to the head of a body in the middle where that isn't too
/// near. In canvas units.
float RoomForLine(const SceneObject& path) {
    constexpr float Gap = 16, Least = 300;
    const Vector2 screen = Runtime::Current().Screen().Size();
    const Rect area = AreaOnScreen(path);
    const float search = IsSearchSeen()
                             ? AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_SearchPanel->Object()).x
                             : screen.x;
    // Whichever window comes first ends the line, and without any it is the edge of the screen.
    const float end = std::min(search, PartWindowBeside(area).value_or(screen.x));
    const auto roomUpTo = [&](float end) {
        // Lengths on the screen become canvas units by the scale: from 200 to 1400 at a scale of 2
        // leaves 1200 / 2 - 16 = 584.
        return (end - area.x) / Canvas::Of(path.Transform())->Scale() - Gap;
    };
    // The outline is measured from the middle in halves of the screen's height, so the width
    // doesn't stretch it. An x of -0.2 on a screen of 1920 by 1000 gives -100, and the line would
    // end at 860.
    const float head = ViewBesideWindows::StandingBody.front().x * screen.y / 2;
    const float room = roomUpTo(end), besideHead = roomUpTo(screen.x / 2 + head);
    // With 420 beside the head and 584 in all, the line gets 420. With 280, less than the least,
    // it may cross the head and gets 584, as it does whenever fingers need room.
    return FingerRoom::Current().IsNeeded() || besideHead < Least ? room : std::min(room, besideHead);
}

// The preferred width, since SetAnatomyButtons asks right after it has put a button into the line.
float WidthOf(const Handle<SceneObject>& line) { return PreferredSize(*AsRect(&line->Transform())).x; }

/// On the path, which moves aside for the tools, as the search does on other screens.
class PathInReach : public Component {
public:
    RECORD(PathInReach)
    Action<> fit;

protected:
    void OnLateUpdate(float) override { fit(); }
};

void ShowGroup(const std::string& name) {
    FeatureMappingManager::Instance()->DeleteAllFeatureMaps(); // the group is seen as it is
    std::vector<std::string> names, ids;
    GroupSelection::DisplaySelectedGroupNames(name, names, ids);
}

} // namespace

Handle<AnatomyDataUIManager> AnatomyDataUIManager::Instance() {
    return Runtime::Current().Single<AnatomyDataUIManager>();
}

Routine AnatomyDataUIManager::Begin() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    selection->item.OnGone.Add(*this, [this] { ClearAnatomyButtonsHierarchyList(); });
    selection->item.OnShown.Add(*this,
                                [this, selection] { SetAnatomyButtons(selection->item.PathWithPart()); });
    selection->OnSelectionChange.Add(*this, [this, selection] {
        // While other parts are still selected, the path stays.
        if (!selection->AreAnyPartsSelected())
            ClearAnatomyButtonsHierarchyList();
    });
    selection->OnMultiSelectionSwitched.Add(
        *this, [this](bool) { ClearAnatomyButtonsHierarchyList(); }); // they lead to a single part
    SelectedList& list = selection->list;
    list.OnAdded.Add(*this, [this](const std::string& id) { CreateMultiSelectButton(id); });
    list.OnRemoved.Add(*this, [this](const std::string& id) { DestroyMultiselectButton(id); });
    list.OnPointedOut.Add(*this, [this](const std::string& id) { ShowWhetherPointedOut(id); });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Who isn't entitled doesn't see the toggles. They are hidden and not destroyed, so that a
    // later change of role can bring them back.
    network->OnRoleChanged.Add(*this, [this, network] {
        for (const auto& [id, row] : _MultiselectButtons)
            row.button->Object().SetActive(network->IsEntitled());
    });
    // The component belongs to the menu's holder and may outlive this manager, hence the test of
    // the handle at every call.
    if (Menu() && Menu()->_SelectedObjectDataHolder0)
        Menu()->_SelectedObjectDataHolder0->Add<PathInReach>().fit = [self = Handle(this)] {
            if (self)
                self->FitLines();
        };
    co_await FrameEnd();
}

Routine AnatomyDataUIManager::End() {
    Runtime::Current().Drop<AnatomyDataUIManager>();
    co_await NextFrame();
}

void AnatomyDataUIManager::ClearAnatomyButtonsHierarchyList() {
    // The list is emptied before the first row is destroyed, and a row that has already gone is
    // skipped.
    for (const Handle<SceneObject>& row : std::exchange(_SelectedObjectDataHolderList, {})) {
        if (row)
            row->Destroy();
    }
}

// Needs the menu and its holder. Each row is listed at once, so that clearing finds it.
SceneObject& AnatomyDataUIManager::CreateRow() {
    Engine::Transform& holder = Menu()->_SelectedObjectDataHolder0->Transform();
    SceneObject& row = Menu()->_PathRow.Instantiate(holder.Scene(), &holder);
    _SelectedObjectDataHolderList.push_back(row);
    return row;
}

/// At once when a line is too long, or else when all have come to rest.
void AnatomyDataUIManager::FitLines() {
    if (_SelectedObjectDataHolderList.empty())
        return;
    // The room at the last call is kept beside the present one. When both are equal, the windows
    // have come to rest.
    const float room = RoomForLine(*Menu()->_SelectedObjectDataHolder0), before = std::exchange(_room, room);
    const bool isTooLong = std::ranges::any_of(_SelectedObjectDataHolderList,
                                               [room](const auto& line) { return WidthOf(line) > room; });
    // Suppose the lines were broken for 584 and a window slides in. At 540 they stay if none is
    // wider than that. Once two calls in a row give 500, they are broken anew, and likewise when
    // there is more room than before.
    if (room == _roomOfLines || (room != before && !isTooLong))
        return;
    ClearAnatomyButtonsHierarchyList();
    // A copy, since SetAnatomyButtons writes to _path while it still reads its argument.
    SetAnatomyButtons(Ids(_path));
}

// Only adds rows. FitLines clears the old ones before it calls this, and an empty path still makes
// one row.
void AnatomyDataUIManager::SetAnatomyButtons(const Ids& ids) {
    if (!Menu() || !Menu()->_SelectedObjectDataHolder0)
        return;
    _path = ids;
    constexpr float OneForFingers = 300; // who need gaps between them, so two fit beside the search
    const float widest =
        FingerRoom::Current().IsNeeded() ? OneForFingers : ModelUIManager::s_Instance()->_CanvasWidth / 3;
    // Remembered with the rows, or FitLines couldn't tell that they no longer suit the room.
    const float room = _roomOfLines = RoomForLine(*Menu()->_SelectedObjectDataHolder0);
    const bool isInRoom = NetworkManager::Instance()->CheckIfRoom();
    Handle<SceneObject> row = CreateRow();
    for (std::size_t i = 0; i < ids.size(); ++i) {
        Handle<SceneObject> separator;
        // Measured before the button is added, so a line may pass this width by one button. On a
        // canvas of 1920 the limit is 640: a line of 600 takes another button, one of 700 doesn't.
        if (WidthOf(row) > widest)
            row = CreateRow();
        else if (i > 0)
            separator = Menu()->_PathSeparator.Instantiate(row->Scene(), &row->Transform());
        const bool isLast = i + 1 == ids.size();
        // The keys lack the first character of an id: "X12" is looked up as "12". An id mustn't be
        // empty, as substr would throw. An unknown one leaves the group's name empty.
        const auto* item = AnatomyDataManager::Instance()->DataIdChildrenDict.Find(ids[i].substr(1));
        SceneObject& made = AppUIManager::Instance()->CreateAnatomyButton(
            Menu()->_AnatomyButton, row->Transform(), ids[i],
            [name = item ? item->dataname : std::string()] { ShowGroup(name); },
            [&](AnatomyButtonInfo& button) {
                button._Button->SetInteractable(!isLast && !isInRoom);
                if (!isLast)
                    StepBack(button);
            },
            {}, int(i));
        // Measured again with the button in it. A line of 400 that grows to 560 where 500 fit
        // hands its last button to a new row and loses the separator. The first button of a row
        // has no separator and stays, however long it is.
        if (separator && WidthOf(row) > room) {
            separator->Destroy();
            row = CreateRow();
            made.Transform().SetParent(&row->Transform());
        }
    }
}

void AnatomyDataUIManager::CreateMultiSelectButton(const std::string& partId) {
    // Without this window no row is made, and the methods below then find none and do nothing.
    const auto panel = PanelOf<PartToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel);
    if (!panel)
        return;
    Selected& row = _MultiselectButtons[partId];
    const UIInitializationSettings& data = UIData();
    AppUIManager::Instance()->CreateLabelToggle(
        data._ItemToggleTemplate, *panel->MultiselectContent, partId,
        [partId](bool isOn) { PartToolsManager::s_SelectionController()->list.PointOut(partId, isOn); },
        data._VerticalItemSize, panel->_MultiselectionButton,
        [&](ItemToggleInfo& toggle) {
            toggle.Object().Add<LayoutElement>().SetPreferred(panel->_MultiselectionButton->Size());
            row.button = toggle;
        });
    // The same rule as on a change of role, for parts that join later.
    row.button->Object().SetActive(NetworkManager::Instance()->IsEntitled());
    if (!CameraController::s_Instance()) // there is no screen on which a line could lead to the part
        return;
    Engine::Transform& canvas = ModelUIManager::s_Instance()->_Canvas->Transform();
    row.line =
        panel->_MultiSelectionLineRenderer.Instantiate<SetTargetOnMultiSelection>(canvas.Scene(), &canvas);
    row.line->Transform().SetSiblingIndex(0); // below the windows
    row.line->partToFocus = partId;
    row.line->buttonToFocus = row.button;
}

void AnatomyDataUIManager::ShowWhetherPointedOut(const std::string& partId) {
    const bool* isPointedOut = PartToolsManager::s_SelectionController()->list.Parts().Find(partId);
    const Selected* row = _MultiselectButtons.Find(partId);
    if (!row || !isPointedOut)
        return;
    // With a notification the toggle's own action would call PointOut again.
    row->button->_Toggle->SetIsOnWithoutNotify(*isPointedOut);
    if (row->line)
        row->line->Object().SetActive(*isPointedOut);
}

void AnatomyDataUIManager::DestroyMultiselectButton(const std::string& partId) {
    const Selected* row = _MultiselectButtons.Find(partId);
    if (!row)
        return;
    if (row->button)
        row->button->Object().Destroy();
    if (row->line)
        row->line->Object().Destroy();
    // Last, because row points into the entry that goes here.
    _MultiselectButtons.Erase(partId);
}

} // namespace Brantor::Anatomy
