/*
 * Keeps a group of windows around the user by moving their common parent. StandAround does each
 * move and stores the eyes and direction it used, against which later walking and turning are
 * measured. Appear and Place put the group where the floor points ahead; ComeAlong moves it only
 * after enough movement, prompted by an opening window or by OnUpdate once the user has come to
 * rest. The model to look at is shared through the runtime, so it can be set before any group
 * exists.
 */
#include "ui/headset/StandsBeforeUser.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "engine/xr/Headset.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

struct Model : Tracked {
    Handle<Transform> place; // null outside modules
    Vector3 middle{0};       // of what is looked at, from there
};

} // namespace

void StandsBeforeUser::OnCreated() {
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            Place();
    });
}

void StandsBeforeUser::OnStarted() {
    // Gathered once, with closed windows too; those added below later neither bring the group
    // along nor are checked for being readable.
    _windows = Object().FindAllInChildren<PanelBase>(Inactive::Include);
    // Windows on the hand move by themselves, so opening one is no reason to move the rest.
    std::erase_if(_windows, [this](const Handle<PanelBase>& window) {
        return _onHand && window->Transform().IsWithin(_onHand->Transform());
    });
    for (const Handle<PanelBase>& window : _windows)
        window->OnOpened.Add(*this, [this] { ComeAlong(); });
}

void StandsBeforeUser::Appear() {
    // The user is moved before Place, which reads the head's position.
    if (const Handle<HeadsetRig> user = HeadsetRig::Current())
        user->StandAhead();
    Place();
    // While the head isn't tracked or a loading screen is shown, the place is provisional, and
    // OnUpdate calls this again in each tracked frame until both are over.
    _isComing = !Runtime::Current().Headset().Now().isTracked || LoadingUIManager::IsShown();
}

void StandsBeforeUser::Place() {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    StandAround(user->Head().position, user->Transform().Rotation());
}

void StandsBeforeUser::StandAround(const Vector3& eyes, const Quaternion& ahead) {
    _eyes = eyes;
    _ahead = ahead;
    // The turn affects only the rotation, not the place. With eyes at height 1.6, an offset of 1
    // along z and a turn of 30, the object stands 1 metre straight ahead and faces 30 degrees to
    // the right.
    Transform().SetPosition(eyes + ahead * _offset);
    Transform().SetRotation(ahead * FromEuler({0, _turned, 0}));
    // Comes last, so that listeners find the windows in their new place.
    OnMoved();
}

void StandsBeforeUser::ComeAlong() {
    constexpr float Rise = 0.25f; // metres, for which windows stay
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    if (!user || !report.isWorn || !report.isTracked)
        return;
    const Vector3 eyes = user->Head().position;
    // Going from 1.6 to 1.3 metres moves the windows, as 0.3 is more than Rise; going to 1.4
    // doesn't.
    if (user->HasWalkedFrom(_eyes) || std::abs(eyes.y - _eyes.y) > Rise) // he may have sat down
        StandAround(eyes, AheadFor(*user, eyes));
}

/// Towards the model, unless he has turned his back on it or stands within it.
Quaternion StandsBeforeUser::AheadFor(const HeadsetRig& user, const Vector3& eyes) const {
    constexpr float Before = 0.3f; // metres
    const Quaternion looks = user.Looks();
    if (const Handle<Model> model = Runtime::Current().Single<Model>(); model->place) {
        Vector3 way = model->place->PointToWorld(model->middle) - eyes;
        way.y = 0;
        // The way keeps its length, so this is how many metres the model lies ahead. One 2 metres
        // away and 60 degrees aside gives 1 and is faced; one straight to the side gives 0.
        if (glm::dot(way, looks * Vector3(0, 0, 1)) > Before)
            return LookAlong(way);
    }
    // Small turns of the head keep the former direction, so the windows don't swing with each
    // glance.
    return user.HasTurnedFrom(_ahead) ? looks : _ahead;
}

Handle<StandsBeforeUser> StandsBeforeUser::Current() {
    for (const Engine::Transform* root : Runtime::Current().Scene().Roots()) {
        if (const auto windows = root->Object().FindInChildren<StandsBeforeUser>())
            return windows;
    }
    return nullptr;
}

void StandsBeforeUser::StandBeside(Engine::Transform& model, const Vector3& middle) {
    const Handle<Model> present = Runtime::Current().Single<Model>();
    // The point is kept in the model's space, so it still fits after the model has moved, turned
    // or been scaled.
    present->place = model;
    present->middle = middle;
}

void StandsBeforeUser::ShowUser(Engine::Transform& model, const Vector3& middle) {
    StandBeside(model, middle);
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    // MiddleFor runs before the user is moved, and brings the windows along first. The final Place
    // then follows the user to the new spot, and is left out if the user wasn't moved.
    if (!user || !user->StandBefore(model.PointToWorld(middle), MiddleFor(*user)))
        return;
    if (const Handle<StandsBeforeUser> windows = Current())
        windows->Place();
}

Quaternion StandsBeforeUser::MiddleFor(const HeadsetRig& user) {
    const Handle<StandsBeforeUser> windows = Current();
    if (!windows)
        return user.Transform().Rotation();
    // May change the direction, so it has to come before that is read.
    windows->ComeAlong();
    return windows->_ahead * FromEuler({0, windows->_turned, 0});
}

void StandsBeforeUser::ComeAlong(const Component& window) {
    if (const Handle<StandsBeforeUser> all = window.Object().FindInParents<StandsBeforeUser>())
        all->ComeAlong();
}

bool StandsBeforeUser::CanBeRead(const Vector3& eyes, const Quaternion& ahead) const {
    constexpr float Farthest = 2;     // metres, twice as far as they are made for
    constexpr float Narrowest = 0.5f; // of its width, seen from the side
    constexpr float Aside = 0.7f;     // the cosine of the way to it, beyond which one would have to turn
    return std::ranges::none_of(_windows, [&](const Handle<PanelBase>& window) {
        // Closed or inactive windows can't spoil the result.
        if (!window || !window->IsPanelActive() || !window->Object().IsActive())
            return false;
        const Engine::Transform& place = window->Transform();
        const Vector3 way = place.Position() - eyes;
        const float distance = glm::length(way);
        // The way isn't normalised; the limits are multiplied by the distance instead, which
        // avoids dividing by zero. Aside allows about 45 degrees and Narrowest 60. A window's z
        // axis points away from its reader, so one seen from behind gives a negative value and
        // fails. The check with rays comes last, as it costs the most.
        return distance > Farthest || glm::dot(ahead * Vector3(0, 0, 1), way) < Aside * distance ||
               glm::dot(place.Rotation() * Vector3(0, 0, 1), way) < Narrowest * distance ||
               IsHidden(*AsRect(&window->Transform()), eyes);
    });
}

// Tries a grid of 25 points, and one that is covered is enough. Each ray ends at its point, so
// things behind the window don't count.
bool StandsBeforeUser::IsHidden(const AnchoredRect& window, const Vector3& eyes,
                                const std::function<bool(const SceneObject&)>& mayStand) {
    // Keeps off the edges: across a window that is 2 wide and begins at -1, the first point lies
    // at -0.8.
    constexpr float Shares[] = {0.1f, 0.3f, 0.5f, 0.7f, 0.9f};
    constexpr float Further = 0.001f; // metres, through what a ray has met
    const Handle<Picking> picking = Runtime::Current().Single<Picking>();
    const Rect area = window.LocalRect();
    const auto isHidden = [&](const Vector3& point) {
        const float length = glm::distance(eyes, point);
        const Ray ray{eyes, (point - eyes) / length};
        for (float begin = 0; begin < length;) {
            const std::optional<PickHit> hit = picking->Cast(
                {ray.At(begin), ray.direction}, Picking::AllLayers, length - begin, &MeshRenderer::IsClear);
            if (!hit)
                return false;
            if (!mayStand || !mayStand(hit->collider->Object()))
                return true;
            // Goes on just behind what may stand there; from the very point of the hit, the ray
            // could meet the same surface again.
            begin += hit->distance + Further;
        }
        return false;
    };
    return std::ranges::any_of(Shares, [&](float x) {
        return std::ranges::any_of(Shares, [&](float y) {
            return isHidden(window.PointToWorld({area.Position() + area.Size() * Vector2(x, y), 0}));
        });
    });
}

void StandsBeforeUser::OnUpdate(float seconds) {
    constexpr float ToRest = 0.7f, Sway = 0.1f; // seconds, metres
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user || !Runtime::Current().Headset().Now().isTracked)
        return;
    // Comes before the eyes are read, since it may move the user.
    if (_isComing)
        Appear();
    const Vector3 eyes = user->Head().position;
    // Remembered before the time is added, so that what follows happens once per rest: going from
    // 0.69 to 0.71 seconds passes, and the next frame doesn't.
    const bool hasRested = _restsFor > ToRest;
    // Measured from where the rest began, not from the last frame, so a slow drift adds up and
    // starts the time anew after 0.1 metres.
    _restsFor = glm::distance(eyes, _restsAt) < Sway ? _restsFor + seconds : 0;
    if (_restsFor == 0)
        _restsAt = eyes;
    if (hasRested || _restsFor <= ToRest)
        return;
    // Judged by the direction the windows would take now, not by the glance of this moment.
    // ComeAlong still leaves them if the user has hardly moved.
    if (!CanBeRead(eyes, AheadFor(*user, eyes)))
        ComeAlong();
    // Raised whether or not the windows have moved.
    OnRest();
}
