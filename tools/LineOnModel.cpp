/*
 * Decides whether a line drawn in space is seen. It remembers the view it was made in and, through
 * LeadBy, the parts of the body beside it. Each late update compares these with what is shown at
 * present and switches the line's pieces accordingly.
 */
#include "tools/LineOnModel.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace Brantor::Tools {

namespace {

constexpr const char* Body = "Model";

std::string ShownView() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (module && module->ModelMode() == ModelModes::Action)
        return "Action " + ActionsManager::Instance()->_CachedActionId();
    if (module && module->ModelMode() == ModelModes::Micro)
        return "Micro " + MicroscopicManager::Instance()->CachedMicroscopicId();
    return Body;
}

/// No further from each other in any direction.
bool Meet(const Box& a, const Box& b, float distance) {
    return glm::all(glm::lessThanEqual(a.low - distance, b.high)) &&
           glm::all(glm::lessThanEqual(b.low - distance, a.high));
}

} // namespace

void LineOnModel::OnCreated() { _view = ShownView(); }

void LineOnModel::LeadBy(const std::vector<Vector3>& points) {
    constexpr float Touch = 0.02f, HandsBreadth = 0.1f; // metres
    Box box;
    for (const Vector3& point : points)
        box.Add(Transform().PointToWorld(point));
    // Parts that are hidden at this moment are not remembered, so showing them later doesn't bring
    // the line back.
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        const Handle<SceneObject> object = part->ShownObject();
        if (!object || !object->IsActive())
            continue;
        const Box bounds = BoundsOf(*object);
        if (!Meet(bounds, box, HandsBreadth))
            continue;
        // If a part's box ends at 1.00 and the line's begins at 1.05, the part is near; if it
        // begins at 1.01, the part is touched.
        Parts& parts = Meet(bounds, box, Touch) ? _touched : _near;
        if (std::ranges::find(parts, part) == parts.end())
            parts.push_back(part);
    }
}

void LineOnModel::OnLateUpdate(float) {
    const bool isSeen = IsSeen();
    // The pieces are switched and not the line's own object, whose state PaintTool sets when a
    // line is undone or comes back.
    for (const Engine::Transform* piece : Transform().Children())
        piece->Object().SetActive(isSeen);
}

bool LineOnModel::IsSeen() const {
    if (_view != ShownView())
        return false;
    if (_view != Body)
        return true;
    const auto isSeen = [](const Handle<PartState>& part) {
        const Handle<SceneObject> object = part ? part->ShownObject() : nullptr;
        return object && object->IsActive();
    };
    // Near parts count only if nothing was touched. A line in the air is seen as long as any part
    // is spawned.
    const Parts& parts = _touched.empty() ? _near : _touched;
    return parts.empty() ? AnatomyDataManager::Instance()->_SpawnedParts.Size() > 0
                         : std::ranges::any_of(parts, isSeen);
}

} // namespace Brantor::Tools
