/*
 * Converts poses between a body system that stands apart and its place in the body. There and Here
 * undo each other: both go through the system's own space, one from its present transform to the
 * body's, the other back. Where no system stands apart, the pose comes back unchanged.
 */
#include "interaction/hands/WholeBody.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/ItemIds.h"
#include "core/util/Gliding.h"

#include <glm/gtc/matrix_transform.hpp>

#include <optional>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

/// A system's place now, and the one that it has in the body.
struct Places {
    const Transform *now, *body;

    // The offset is multiplied from the right, so it counts in the body's own axes and scale.
    Matrix4 InBody() const { return glm::translate(body->WorldMatrix(), AnatomyModule::_ModelOffset); }
};

/// None for what belongs to no system that stands apart.
std::optional<Places> PlacesOf(const std::string& partId) {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const SystemState* system =
        AnatomyDataManager::Instance()->_systemStates.Find(SystemIdOf(ItemIdOf(partId)));
    if (!module || !module->_ModelHolder || !system || !system->_Object)
        return {};
    const Places places{&system->_Object->Transform(), &module->_ModelHolder->Transform()};
    // A system that hangs directly on the body is in its place already.
    if (places.now->Parent() == places.body)
        return {};
    Gliding::End(*places.now);
    Gliding::End(*places.body);
    return places;
}

} // namespace

Pose WholeBody::There(const std::string& partId, const Pose& here) {
    const std::optional<Places> places = PlacesOf(partId);
    if (!places)
        return here;
    const Vector3 inSystem = places->now->PointToLocal(here.position);
    // Unturned, unscaled and without offset, a system at x = 5 and a body at x = 1 take a point
    // from 5.2 to 0.2 in the system and on to 1.2. The conjugate takes the system's present turn
    // out before the body's is put in.
    return {Vector3(places->InBody() * Vector4(inSystem, 1)),
            places->body->Rotation() * glm::conjugate(places->now->Rotation()) * here.rotation};
}

Pose WholeBody::Here(const std::string& partId, const Pose& there) {
    const std::optional<Places> places = PlacesOf(partId);
    if (!places)
        return there;
    const Vector3 inSystem(glm::inverse(places->InBody()) * Vector4(there.position, 1));
    return {places->now->PointToWorld(inSystem),
            places->now->Rotation() * glm::conjugate(places->body->Rotation()) * there.rotation};
}
