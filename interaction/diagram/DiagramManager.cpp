/*
 * Keeps the tree of body items and shows the chosen one alone before the camera. The tree is made
 * on first need, by entering the diagram or by a message from the room, and then stays until End.
 * Messages are resolved by FindSent and go through the same Expand and ShowItem as the user's own
 * actions. Leaving the mode takes the part away and entering it shows `_lastItem` again, a pointer
 * into the tree, so the series mustn't be rebuilt or moved while it is held.
 */
#include "interaction/diagram/DiagramManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/ItemIds.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "interaction/camera/ModelView.h"
#include "interaction/diagram/tree/BodySeries.h"
#include "interaction/diagram/tree/PartBeforeCamera.h"
#include "interaction/diagram/tree/TreeDiagramLayer.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;
using namespace Diagram;

namespace Brantor::Anatomy {

namespace {

/// "S01" is listed as "01000000".
std::string ItemIdOfSystem(const std::string& system) { return system.substr(1) + "000000"; }

} // namespace

Handle<DiagramManager> DiagramManager::s_Instance() { return Runtime::Current().Single<DiagramManager>(); }

Routine DiagramManager::Begin() {
    _tree = Runtime::Current().Scene().Create("Diagram").Add<SeriesData>();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // Leaving and entering are a pair: the first notes that a part was shown and removes it, the
    // second brings it back.
    module->OnModeLeaves.Add(*this, [this](ModelModes mode) {
        if (mode == ModelModes::Diagram)
            DeleteAndCacheDiagramItem();
    });
    module->_OnModeChange.Add(*this, [this](ModelModes mode) {
        if (mode == ModelModes::Diagram)
            SelectDiagramMode();
    });
    FollowRoom();
    co_await NextFrame();
}

Routine DiagramManager::End() {
    _tree->Object().Destroy();
    // Nothing of this manager is used after this.
    Runtime::Current().Drop<DiagramManager>(); // with what it has bound
    co_await NextFrame();
}

void DiagramManager::FollowRoom() {
    using Id = std::optional<std::string>;
    FollowAction(*this, RoomActions::DiagramExpand, [this](const std::string& name, const Id& id) {
        if (Data* node = FindSent(name, id))
            Expand(*node);
    });
    FollowAction(*this, RoomActions::DiagramSelect, [this](const std::string& name, const Id& id) {
        if (const Data* node = FindSent(name, id))
            ShowItem(*node);
    });
}

// An id is looked for in all series, folded or not. A name alone goes through Find, which sees
// only what is unfolded here. Null if there is no such item, and then the message does nothing.
Data* DiagramManager::FindSent(const std::string& name, const std::optional<std::string>& id) {
    InitializeDiagram(); // others may have unfolded it before it is shown here
    if (!id)
        return Find(name);
    for (Series& series : _tree->series) {
        const auto node = std::ranges::find(series.dataList, *id, &Data::id);
        if (node != series.dataList.end())
            return &*node;
    }
    return nullptr;
}

const Data* DiagramManager::ShownItem() const {
    // `_lastItem` outlives the part it stands for, for example after another mode was entered, so
    // it has to be checked against what is there.
    const bool isShown = _lastItem && AnatomyDataManager::Instance()->IsShown(PartIdOf(_lastItem->id));
    return isShown ? _lastItem : nullptr;
}

void DiagramManager::InitializeDiagram() {
    if (!_tree->series.empty())
        return;
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    std::vector<std::string> systems;
    for (const auto& [id, info] : body->_systemInfos)
        systems.push_back(ItemIdOfSystem(id));
    // This also takes the removed items out of the body's own table.
    _tree->series = GenerateSeries(body->DataIdChildrenDict, std::move(systems), _IdsToRemove);
    OnTreeMade();
}

Data* DiagramManager::Find(const std::string& name) const {
    const std::vector<TreeDiagramLayer> layers = ArrangeInLayers(_tree->GetSeriesDictionary());
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        for (const Node& node : layer->itemList) {
            // Compared in the user's language, as NameOf gives it, and not with the name stored in
            // the node.
            if (NameOf(*node.data) == name)
                return node.data;
        }
    }
    return nullptr;
}

void DiagramManager::Expand(Data& node) {
    // Set before the event, so that listeners already find the node unfolded.
    node.expend = true;
    OnExpanded(node);
    ShareAction(RoomActions::DiagramExpand, NameOf(node), node.id);
}

void DiagramManager::ShowItem(const Data& node) {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    const std::string partId = PartIdOf(node.id);
    if (AnatomyModule::Instance()->ModelMode() != ModelModes::Diagram)
        return;
    // The part is neither spawned again nor told to the room; only listeners hear of it.
    if (body->_SpawnedParts.contains(partId))
        return OnItemShown(node.id); // a phone may have gone back to the tree
    // The order matters to listeners: at OnSelected the former parts are still there, at
    // OnItemShown they have been sent away and the new one isn't spawned yet.
    _lastItem = &node;
    OnSelected(node);
    body->DespawnParts(body->ShownParts(), false);
    OnItemShown(node.id);
    // An item without a model, such as a group, ends here: it leaves the place empty and isn't
    // shared.
    if (!body->_partInfos.contains(partId))
        return;
    Spawn(partId);
    ShareAction(RoomActions::DiagramSelect, NameOf(node), node.id);
}

void DiagramManager::Spawn(const std::string& partId) {
    // The model goes back first; the callback then places the part by the camera.
    ModelView::Instance()->PlaceAtStart();
    RegionalManager::Instance()->SpawnRegional(
        RegionalManager::RegionalMode::NewOnSysystems, {partId}, CoverUntilDone(),
        [](SceneObject& part, const PartInfo&, int) { PlaceBeforeCamera(part); });
}

void DiagramManager::SelectDiagramMode() {
    InitializeDiagram();
    // `_CachedPart` only tells that something was shown; what returns is `_lastItem`. ShowItem
    // checks the mode itself, so the module must already report the diagram here.
    if (!_CachedPart.empty() && _lastItem && !Platform::Current().WindowsCoverModel())
        ShowItem(*_lastItem);
}

void DiagramManager::DeleteAndCacheDiagramItem() {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    // Listed before they are despawned, as the list is needed for both. If nothing is shown, the
    // former `_CachedPart` stays.
    const std::vector<std::string> shown = body->ShownParts();
    if (!shown.empty())
        _CachedPart = shown.back();
    body->DespawnParts(shown, false);
    if (Platform::Current()._IsVR()) // where all modes share the model's place
        ModelView::Instance()->PlaceAtStart();
}

} // namespace Brantor::Anatomy
