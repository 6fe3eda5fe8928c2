#include "anatomy_ui/diagram/DiagramManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/ItemIds.h"
#include "anatomy/RegionalManager.h"
#include "anatomy_ui/diagram/BodySeries.h"
#include "anatomy_ui/diagram/PartBeforeCamera.h"
#include "core/Platform.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Diagram;

namespace {

Handle<DiagramManager> s_instance;

void ShowLoadingScreen(bool isShown) { LoadingUIManager::Instance()->EnableLoadingScreen(isShown); }

/// "S01" is listed as "01000000".
std::string ItemIdOfSystem(const std::string& system) { return system.substr(1) + "000000"; }

} // namespace

Handle<DiagramManager> DiagramManager::s_Instance() { return s_instance; }

void DiagramManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
    treeDiagram->OnItemChosen.Add(*this, [this](const Data& node) { ShowItem(node); });
}

void DiagramManager::InitializeDiagram() {
    SeriesData& tree = *treeDiagram->Object().Get<SeriesData>();
    if (!tree.series.empty())
        return;
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    std::vector<std::string> systems;
    for (const auto& [id, info] : body->_systemInfos)
        systems.push_back(ItemIdOfSystem(id));
    tree.series = GenerateSeries(body->DataIdChildrenDict, std::move(systems), _IdsToRemove);
    treeDiagram->Init();
    treeDiagram->Refresh();
}

void DiagramManager::ShowItem(const Data& node) {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    const std::string partId = PartIdOf(node.id);
    if (AnatomyModule::Instance()->ModelMode() != ModelModes::Diagram)
        return;
    if (body->_SpawnedParts.contains(partId))
        return OnItemShown(node.id); // a phone may have gone back to the tree
    treeDiagram->OnSelectItem(node);
    body->DespawnParts(body->ShownParts(), false);
    OnItemShown(node.id);
    if (!body->_partInfos.contains(partId))
        return;
    Spawn(partId);
    ShareAction(RoomActions::DiagramSelect, TreeDiagram::NameOf(node));
}

void DiagramManager::Spawn(const std::string& partId) {
    ShowLoadingScreen(true);
    Engine::Transform& model = *AnatomyDataManager::Instance()->_ModelHolder();
    model.SetLocalPosition(Vector3(0));
    model.SetLocalRotation({1, 0, 0, 0});
    RegionalManager::Instance()->SpawnRegional(
        RegionalManager::RegionalMode::NewOnSysystems, {partId}, [] { ShowLoadingScreen(false); },
        [](SceneObject& part, const PartInfo&, int) { PlaceBeforeCamera(part); });
}

void DiagramManager::SelectDiagramMode() {
    const Data* last = treeDiagram->LastItem();
    if (!_CachedPart.empty() && last && !Brantor::Platform::Current()._IsPhone())
        ShowItem(*last);
}

void DiagramManager::DeleteAndCacheDiagramItem() {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    for (const auto& [id, part] : body->_SpawnedParts)
        _CachedPart = id;
    body->DespawnParts(body->ShownParts(), false);
}
