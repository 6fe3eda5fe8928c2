/*
 * Moves a pane whose place and turn are the plane of a cut. In each late update one leads the
 * other: while a hand holds the pane or it glides to where somebody else has put it, the pane sets
 * the cut; otherwise FollowCut sets the pane by the cut, or sends it home when there is none.
 * `_followed` and `_view` hold the cut and the view it was last fitted to, so it moves again when
 * one of them changes. The pane of the tools also shares its place with the room and follows it;
 * those made by AddTo stay with this user.
 */
#include "tools/SliceDissolveVR.h"

#include "anatomy/AnatomyModule.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/camera/ModelView.h"
#include "interaction/hands/Vit_VRInteractorController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/marks/TubeMesh.h"

#include <algorithm>
#include <optional>

using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy {

namespace {

constexpr float Half = 0.42f; // of the pane's sides, so that it stands out around the body
constexpr Color Look{0.298f, 0.765f, 0.541f, 1};

// Goes around the pane, so that neighbouring numbers share a side: (-,-), (+,-), (+,+), (-,+) in x
// and z. It lies flat at y 0, which makes the up axis its normal.
Vector3 CornerAt(int i) { return {i == 1 || i == 2 ? Half : -Half, 0, i >= 2 ? Half : -Half}; }

/// Both sides of it.
MeshRef PaneMesh() {
    std::vector<MeshVertex> vertices;
    for (const float side : {1.0f, -1.0f}) {
        for (int i = 0; i < 4; ++i) {
            MeshVertex& vertex = vertices.emplace_back();
            vertex.position = CornerAt(i);
            vertex.SetNormal({0, side, 0});
        }
    }
    // The first four corners face up, the last four down. Their triangles run in opposite
    // directions, so each side faces the way of its normals.
    return std::make_shared<const Mesh>(std::move(vertices),
                                        std::vector<std::uint32_t>{0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7});
}

std::shared_ptr<const Material> FrameMaterial() {
    Material material("hand");
    material.Set("color", Look);
    material.Set("shaded", 0.6f);
    return std::make_shared<const Material>(std::move(material));
}

std::shared_ptr<const Material> PaneMaterial() {
    Material material("surface", DrawingPass::Glass);
    material.Set("color", Look);
    material.Set("scatter", Look);
    material.Set("roughness", 0.6f);
    material.Set("_Fade", 1.0f);
    material.Set("_FadeColor", Color{Look.r, Look.g, Look.b, 0.1f});
    return std::make_shared<const Material>(std::move(material));
}

} // namespace

Handle<SliceDissolveVR> SliceDissolveVR::AddTo(Engine::Transform& group, std::set<std::string> systems) {
    SceneObject& plane = group.Scene().Create("Plane", &group);
    DissolveController& cuts = plane.Add<DissolveController>();
    cuts.SetSpace(group);
    cuts.SetSystems(std::move(systems));
    SliceDissolveVR& pane = plane.Add<SliceDissolveVR>();
    // Must be set before OnStarted, which asks by it whether this pane belongs to the body.
    pane._Cuts = cuts;
    return pane;
}

void SliceDissolveVR::OnCreated() {
    const auto frame = FrameMaterial();
    constexpr float Thickness = 0.005f;
    // The remainder closes the frame: the last tube leads from corner 3 back to corner 0.
    for (int i = 0; i < 4; ++i)
        AddRenderer(Tools::MakeTube(std::array{CornerAt(i), CornerAt((i + 1) % 4)}, Thickness), frame);
    const MeshRef pane = PaneMesh();
    SceneObject& clear = AddRenderer(pane, PaneMaterial()).Object();
    clear.Add<MeshCollider>().SetTree(TreeOf(*pane)); // hands reach windows through it
    EnableGraphic(false);
}

MeshRenderer& SliceDissolveVR::AddRenderer(MeshRef mesh, std::shared_ptr<const Material> material) {
    MeshRenderer& renderer = Scene().Create("Shape", &Transform()).Add<MeshRenderer>();
    renderer.SetMesh(std::move(mesh));
    renderer.SetMaterial(std::move(material));
    // What EnableGraphic switches. The collider sits on the clear pane's object and so goes on and
    // off with it.
    _DissolveRenderers.push_back(renderer);
    return renderer;
}

void SliceDissolveVR::OnStarted() {
    if (IsForBody()) {
        Transform().SetParent(&AnatomyModule::Instance()->_ModelHolder->Transform()); // and moves with it
        FollowRoom();
    }
    // Taken after the move to the model's holder: releasing puts the pane back here, and places
    // from the room are read in this space.
    _parentTransform = Transform().Parent();
    FollowCut();
}

bool SliceDissolveVR::IsForBody() const {
    return _Cuts == GenericToolsManager::s_Instance()->Find<DissolveController>();
}

void SliceDissolveVR::ShowWhileOpen(bool isOpen) {
    // The exchange notes the new state in any case, but a message goes out just when it changes,
    // and for the body's pane alone.
    if (std::exchange(_wasOpen, isOpen) != isOpen && IsForBody())
        ShareAction(RoomActions::DissolveOpen, isOpen, {});
    const bool isShown = GenericToolsManager::s_Instance()->IsToolShown(ToolsIds::Dissolve);
    // Panes of other systems never fill `_openElsewhere`, as they don't follow the room. They are
    // seen while this user has the tool.
    EnableGraphic(isShown && (isOpen || !_openElsewhere.empty()));
}

void SliceDissolveVR::EnableGraphic(bool isShown) {
    for (const Handle<MeshRenderer>& renderer : _DissolveRenderers)
        renderer->Object().SetActive(isShown);
}

void SliceDissolveVR::OnLateUpdate(float seconds) {
    constexpr float Pause = 0.2f; // between two messages to the room
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const bool isOpen = tools && tools->CurrentTool == ToolsIds::Dissolve;
    if (tools)
        ShowWhileOpen(isOpen);
    // Whoever changes the tool with the pane in hand lets go of it here.
    if (_IsGrabed() && !isOpen)
        OnGrabRelease();
    // Comes after the release, so that a pane just let go is already back in the model.
    if (!_IsGrabed() && _othersMove.HasEnded())
        return FollowCut();
    Cut();
    _sinceShared += seconds;
    if (_IsGrabed() && _sinceShared >= Pause)
        Share();
}

void SliceDissolveVR::Cut() {
    _Cuts->Cut(Transform().Position(), Transform().Rotation());
    // Otherwise FollowCut would take the pane's own cut for somebody else's and set the pane by
    // it.
    _followed = _Cuts->Present();
}

void SliceDissolveVR::FollowCut() {
    const View view = PresentView();
    // Without a cut this is true each time; GoHome then sees for itself whether there is anything
    // to do.
    const bool isNew = !_Cuts->Present() || _Cuts->Present() != _followed;
    if (!isNew && view == _view)
        return;
    if (!_Cuts->Present()) {
        GoHome(view);
    } else if (isNew) {
        const DissolveSceneStateVR cut = _Cuts->GetStateForSceneVR();
        Transform().SetPosition(cut._PlanePosition);
        Transform().SetRotation(FromEuler(cut._PlaneRotation));
    } else { // where the same cut meets what is seen now
        const Vector3 up = Transform().LocalRotation() * Vector3(0, 1, 0);
        // Slides the pane within its own plane, so that the cut stays as it is. With the pane at
        // (0,0.3,0), up (0,1,0) and the middle at (0.2,0.5,0), `above` is 0.2 and the pane comes
        // to (0.2,0.3,0).
        const float above = glm::dot(up, view.middle - Transform().LocalPosition());
        Transform().SetLocalPosition(view.middle - above * up);
        Transform().SetLocalScale(Vector3(view.size));
    }
    _followed = _Cuts->Present();
    _view = view;
}

SliceDissolveVR::View SliceDissolveVR::PresentView() const {
    constexpr float Beyond = 1.2f; // so that it stands out around the part, and above it
    const std::optional<ShownThing>& thing = ModelView::Instance()->Thing();
    if (!thing || !IsForBody())
        return {};
    // A part with half a height of 0.35 gives a reach of 0.42, thus size 1 and a home 0.42 above
    // its middle. The defaults of View serve for the whole body and for other systems' panes.
    const float reach = Beyond * thing->halfSize.y;
    return {thing->middle, reach / Half, reach};
}

/// Above the body, or above the part of it that fills the view, so a hand takes nothing away before it brings
/// the pane down; what is below stays.
void SliceDissolveVR::GoHome(const View& view) {
    const Vector3 home = view.middle + Vector3(0, view.above, 0);
    // A pane that has followed a cut goes on even when it stands there already, as its turn and
    // size may still be those of the cut.
    if (!_followed && Transform().LocalPosition() == home)
        return;
    Transform().SetLocalPosition(home);
    // Upside down: its up axis leads to the body below, which is the side that stays.
    Transform().SetLocalEuler({0, 0, -180});
    Transform().SetLocalScale(Vector3(view.size));
}

void SliceDissolveVR::OnGrab(Engine::Transform& controller) {
    // Without a parent there would be no place to put it back to, so before OnStarted nothing can
    // take it.
    if (_IsGrabed() || !_parentTransform || !NetworkManager::Instance()->CheckNet())
        return;
    _grabbingController = controller;
    _sinceShared = 0;
    Transform().SetParent(&controller, KeepPlace::World);
}

void SliceDissolveVR::OnGrabRelease() {
    // Several callers let go without asking whether it is held; then nothing is cut or sent.
    if (!std::exchange(_grabbingController, nullptr))
        return;
    // Before the pane goes back, since its place in the model would otherwise be reckoned from a
    // model still on its way.
    Gliding::End(*_parentTransform); // where the others have it now
    Transform().SetParent(_parentTransform.Get(), KeepPlace::World);
    Cut();
    Share();
}

void SliceDissolveVR::ContinueTool(bool isHeld) {
    const Handle<Vit_VRInteractorController> hand = GenericToolsManager::s_Instance()->ToolHand();
    if (!isHeld)
        return OnGrabRelease();
    if (!hand)
        return;
    const std::optional<PickHit>& hit = hand->Object().Get<TrackedHand>()->ModelHit();
    const Handle<SceneObject> pointed = hit && hit->collider ? Handle(hit->collider->Object()) : nullptr;
    // Pointing at nothing, or at something that is no pane, takes this one from afar.
    if (const auto other = GetFrom<SliceDissolveVR>(pointed); !other || other == this) // that one is meant
        OnGrab(hand->Transform());
}

void SliceDissolveVR::ShowContent(ToolsIds tool, bool isShown) {
    _Cuts->SetVisible(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void SliceDissolveVR::ClearContent(ToolsIds) {
    // Letting go cuts once more, and so does a glide that goes on. Both have to end before the
    // reset, or the cut would come back.
    OnGrabRelease();
    _othersMove.Stop();
    _Cuts->ResetTransform();
    ShareAction(RoomActions::DissolveReset);
}

NetValues SliceDissolveVR::Placed() const {
    // The plane in the controller's space goes along with the place in the world, because others
    // may have the model elsewhere.
    const auto& [place, degrees] = _Cuts->PresentPlane();
    return RoomActions::DissolvePlane.Named(_Cuts->_IsActive(), Transform().Position(),
                                            Transform().Rotation(), place, degrees);
}

void SliceDissolveVR::Share() const {
    if (IsForBody())
        ShareValues(RoomActions::DissolvePlane.Key(), Placed());
}

std::vector<std::pair<int, NetValues>> SliceDissolveVR::BesideScene() const {
    std::set<std::string> open = _openElsewhere;
    if (_wasOpen)
        open.insert(NetworkManager::Instance()->Connection().UserId());
    std::vector<std::pair<int, NetValues>> steps;
    // Each goes with its id, as the sender isn't the one who has it open. Live messages have none
    // and mean their actor.
    for (const std::string& userId : open)
        steps.emplace_back(RoomActions::DissolveOpen.Key(), RoomActions::DissolveOpen.Named(true, userId));
    return steps;
}

void SliceDissolveVR::FollowRoom() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    FollowAction(*this, RoomActions::DissolveReset, [this] { // who holds it goes on
        _othersMove.Stop();
        _Cuts->ResetTransform();
    });
    // Whoever was just moving it has it elsewhere than all others.
    network->OnActingEnded.Add(*this, [this](const Player& player) {
        _openElsewhere.erase(player.userId);
        // One client answers, so that the plane doesn't come once from everybody.
        if (NetworkManager::State().isTrueMaster)
            SendAction(RoomActions::DissolvePlane.Key(), Placed(), &player);
    });
    FollowAction(*this, RoomActions::DissolveOpen,
                 [this, network](bool isOpen, const std::optional<std::string>& told) {
                     const std::string userId = told.value_or(network->Actor());
                     const std::vector<Player> players = network->Connection().Players();
                     // An id that is not among the players is taken out instead, or the pane would
                     // stay in view for somebody who has left.
                     if (isOpen && std::ranges::count(players, userId, &Player::userId) > 0)
                         _openElsewhere.insert(userId);
                     else
                         _openElsewhere.erase(userId);
                 });
    FollowAction(*this, RoomActions::DissolvePlane,
                 [this](bool isActive, const Vector3& position, const Quaternion& rotation,
                        const std::optional<Vector3>& place, const std::optional<Vector3>& degrees) {
                     // The hand that holds the pane goes before the room, and numbers that make no
                     // place or turn are dropped before they reach the transform.
                     const std::optional<Quaternion> turn = Normalized(rotation);
                     if (_IsGrabed() || !IsFinite(position) || !turn)
                         return;
                     _othersMove.Stop();
                     if (!isActive)
                         return _Cuts->ResetTransform();
                     if (place && degrees)
                         return GlideTo(*place, FromEuler(*degrees));
                     const Engine::Transform& model = *_parentTransform;
                     // The place in the world fits a model that has arrived, so its glide ends
                     // before the place is turned into the model's space.
                     Gliding::End(model);
                     GlideTo(model.PointToLocal(position), glm::inverse(model.Rotation()) * *turn);
                 });
}

/// In the model's space, which others may move meanwhile.
void SliceDissolveVR::GlideTo(const Vector3& place, const Quaternion& turn) {
    constexpr float Duration = 0.3f;
    // From home the pane jumps to the first cut; gliding there would cut through the body on the
    // way. From one cut to the next it glides.
    const float seconds = _followed ? Duration : 0;
    Start(LerpFunctions::LerpLocalRotation(Transform(), turn, seconds));
    // OnLateUpdate cuts along the way as long as this runs, and the last Cut sets the plane at the
    // very end of it.
    _othersMove = Start(LerpFunctions::LerpLocalPosition(Transform(), place, seconds, [this] { Cut(); }));
}

} // namespace Brantor::Anatomy
