/*
 * Sends a look at the model to the room as flat values and puts it together again where it
 * arrives. Share and the handler in Follow are two ends of RoomActions::Flight, so their values
 * have to keep the same number, order and types. The handler hands the look to the kept view of
 * that model, if there is one.
 */
#include "interaction/camera/FlightInRoom.h"

#include "engine/Text.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/PartsInRoom.h"
#include "multiuser/bus/RoomActions.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

void FlightInRoom::ShareFocus(const LookOrder::Ids& ids) {
    ShareAction(RoomActions::FocusItem, TextOf(ids), true);
}

void FlightInRoom::Share(std::int32_t model, const Vector3& camera, const Look& look) {
    const auto of = [&](Vector3 ShownThing::* value) {
        return look.thing ? std::optional((*look.thing).*value) : std::nullopt;
    };
    // reach has two numbers but travels as a Vector3 with 0 behind them; Follow cuts that off
    // again.
    ShareAction(RoomActions::Flight, model, camera, TextOf(look.parts), of(&ShownThing::middle),
                of(&ShownThing::place), of(&ShownThing::halfSize),
                look.thing ? std::optional(Vector3(look.thing->reach, 0)) : std::nullopt);
}

void FlightInRoom::Follow(const Tracked& owner) {
    FollowAction(owner, RoomActions::Flight,
                 [](int model, const Vector3& camera, const std::string& parts, const auto& middle,
                    const auto& place, const auto& halfSize, const auto& reach) {
                     KeptView* away = ModelView::Away(model);
                     if (!away || PartToolsManager::s_IsolateController()->IsIsolating())
                         return; // isolating ends with the other model, and so does its view
                     Look look;
                     for (const std::string_view id : Split(parts, ' '))
                         look.parts.emplace_back(id);
                     // It takes all four to make a thing; with one missing, the look has none,
                     // which stands for the whole body.
                     if (middle && place && halfSize && reach)
                         look.thing = {.middle = *middle,
                                       .halfSize = *halfSize,
                                       .place = *place,
                                       .camera = camera,
                                       .reach = Vector2(*reach)};
                     // A camera that isn't finite or a thing that isn't sound drops the whole
                     // flight, and the kept view stays as it was.
                     if (IsFinite(camera) && (!look.thing || look.thing->IsSound()))
                         away->LookAt(std::move(look), camera);
                 });
}

} // namespace Brantor::Anatomy
