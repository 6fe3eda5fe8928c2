/*
 * Hangs one name with two buttons beside a part and keeps it readable and out of the way while the
 * user moves. The line and the buttons are built once; each opening then binds the same label to a
 * part, by its id and by becoming its child. From then on every late update fits the name to its
 * text and places it, ending with the line to the part. The search for a free place casts many
 * rays, so its result stays in `_aside` until something calls for a new one.
 */
#include "interaction/parts/VrLabelController.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/Session.h"
#include "engine/AnchoredRect.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/TextLayout.h"
#include "engine/input/Pointing.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Layout.h"
#include "engine/xr/HandMeshes.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

void VrLabelController::OnCreated() {
    // Looked up first, even if it is switched off: the line, the theme and the buttons below all
    // need it.
    _labelPanel = Object().FindInChildren<LabelPanel>(Inactive::Include);
    CreateLine();
    const Handle<ThemeManager> themes = ThemeManager::Instance();
    themes->AddPanelToThemeCategory("Anatomy", _labelPanel);
    _labelPanel->IntializeUITheme(themes->_CurrentTheme);
    CreateButtons();
    NetworkManager::Instance()->OnRoleChanged.Add(*this, [this] { FollowRights(); });
    // Zero matches neither side, so the next `Place` takes the label for a new one, drops `_aside`
    // and searches again. `LookAnew` differs: it lets the old shift be tried first.
    if (const Handle<StandsBeforeUser> windows = StandsBeforeUser::Current())
        windows->OnMoved.Add(*this, [this] { _side = 0; });
}

void VrLabelController::CreateLine() {
    Material material("hand"); // as a hand's ray
    material.Set("shaded", 0.0f);
    MeshRenderer& line = Scene().Create("Line", &_labelPanel->Transform()).Add<MeshRenderer>();
    line.Object().SetLayer(InterfaceLayer); // pictures without the name lack it, too
    line.SetMesh(RayMesh());
    line.SetMaterial(std::make_shared<const Material>(std::move(material)));
    _labelPanel->_VrLineRender = line;
}

void VrLabelController::CreateButtons() {
    // `button` names the field of the panel that receives the finished button. The last callback
    // holds `name` and `button` by reference, so it has to run before this call returns.
    const auto create = [this](const char* name, const char* icon, const Handle<AnchoredRect>& place,
                               Handle<Button> LabelPanel::* button, Action<> press) {
        AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, "",
                                                   ItemStatus::Active, std::move(press), place,
                                                   [&](MenuButtonInfo& made) {
                                                       made.Object().SetName(name);
                                                       AppUIManager::ShowAsTile(made);
                                                       (*_labelPanel).*button = made._Button;
                                                   });
    };
    // Both presses read `_CorespondingPartId` when they happen, so the same buttons serve
    // whichever part the label was opened for last.
    create("HidePart", "I0027", _labelPanel->_VrHideButtonPosition, &LabelPanel::_HideButton,
           [this] { PartToolsManager::s_Instance()->HidePart(std::string(_CorespondingPartId)); });
    create("ResetPart", "I0055", _labelPanel->_VrRessetButtonPosition, &LabelPanel::_ResetButton, [this] {
        const auto part = AnatomyDataManager::Instance()->GetPartState(_CorespondingPartId);
        if (const Handle<BonePartDemo> pulled = ScriptOf<BonePartDemo>(part))
            pulled->SendHome();
    });
}

void VrLabelController::OpenLabel(const std::string& id, Engine::Transform& part) {
    _CorespondingPartId = id;
    Transform().SetParent(&part);
    Languages::LanguagesController::Instance()->Translate(*_labelPanel->_LabelText, id);
    // The order matters from here on: `FollowRights` asks whether the panel is active, `FitName`
    // measures the translated text, and `Place` casts rays through the panel's rectangle, which
    // must have its new size by then.
    _labelPanel->SetPanelActive(true, true);
    const bool isOrdinary = bool(AnatomyDataManager::Instance()->GetPartState(id)); // no region, no tissue
    for (const Handle<Button>& button : {_labelPanel->_HideButton, _labelPanel->_ResetButton})
        button->SetInteractable(isOrdinary);
    FollowRights();
    FitName();
    LayOutNow(*AsRect(&_labelPanel->Transform()));
    _side = 0;
    Place();
}

void VrLabelController::FollowRights() {
    const bool isEntitled = NetworkManager::Instance()->IsEntitled();
    _labelPanel->_CanvasGroup->SetInteractable(isEntitled && _labelPanel->IsPanelActive());
}

void VrLabelController::CloseLabel() {
    _labelPanel->SetPanelActive(false, true);
    // As a child it would go together with the part.
    Transform().SetParent(nullptr);
}

void VrLabelController::OnLateUpdate(float) {
    if (!_labelPanel->IsPanelActive())
        return;
    FitName();
    Place();
}

/// A long name is broken into lines, and its buttons stand above each other: between the arms and the windows
/// at both sides there isn't more room.
void VrLabelController::FitName() {
    constexpr float Widest = 150, WidestInRow = 115; // canvas units
    constexpr Vector2 Row(92, 44), Column(44, 92);   // of the buttons
    const Label& name = *_labelPanel->_LabelText;
    // A name 100 units wide keeps its width, with buttons of 92 by 44 in a row. One of 130 keeps
    // its width too, but gets the column of 44 by 92. One of 200 is held to 150 and has to wrap.
    const float width = LayOutText(name.Text(), {.size = name.FontSize()}).size.x;
    const Vector2& buttons = width > WidestInRow ? Column : Row;
    name.Object().Get<LayoutElement>()->SetPreferred({std::min(width, Widest), buttons.y});
    _labelPanel->_VrHideButtonPosition->Parent()->Object().Get<LayoutElement>()->SetPreferred(buttons);
}

/// Beside the part, on the side where it lies in the body, as large to the eye wherever that is. Where that
/// would hide some of the body or lie in a window's way, it moves to the nearest place where it doesn't.
void VrLabelController::Place() {
    constexpr float SizeAtOneMetre = 0.001f, Nearest = 0.5f, Gap = 0.03f;
    constexpr float InFront = 0.85f, InFrontOfBody = 0.75f; // of the way, so that other parts don't hide it
    constexpr float Within = 0.13f; // glass, a metre away: beside what lies in it, and not before windows
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    const Engine::Transform* part = Transform().Parent();
    if (!camera || !part)
        return;
    const Vector3 eye = camera->Transform().Position();
    const Box box = BoundsOf(part->Object());
    const Vector3 middle = box.IsEmpty() ? part->Position() : box.Center();
    const Vector3 half = box.IsEmpty() ? Vector3(0) : box.HalfSize();
    const float distance = glm::distance(eye, middle);
    const Quaternion turn = LookAlong(middle - eye);
    const Vector3 right = turn * Vector3(1, 0, 0), up = turn * Vector3(0, 1, 0);
    const Handle<VRLabelManager> body = VRLabelManager::s_instance(); // stands in its middle
    // The sign tells on which side of the body's middle the part lies as the eye sees it, so it
    // flips when the user walks round to the back. Without a manager it is the right.
    const float side = body && glm::dot(middle - body->Transform().Position(), right) < 0 ? -1.0f : 1.0f;
    // Growing with the distance keeps the size to the eye constant: 0.002 at 2 m looks like 0.001
    // at 1 m. Nearer than half a metre it stays at 0.0005.
    const float size = SizeAtOneMetre * std::max(distance, Nearest);
    // How far the box reaches to the side, seen from the eye. Half sizes of (0.1, 0.2, 0.05) and a
    // `right` of (0.6, 0, 0.8) give 0.06 + 0.04 = 0.1 m, and 0.13 m with the gap.
    float away = glm::dot(half, glm::abs(right)) + Gap;
    const Handle<MeshRenderer> surface = part->Object().Get<MeshRenderer>();
    if (surface && surface->IsClear())
        away = std::min(away, Within * distance);

    Transform().SetRotation(turn);
    // It grows away from the part: a hand that points there must not suddenly meet its buttons.
    AsRect(&_labelPanel->Transform())->SetPivot({side < 0 ? 1 : 0, 0.5f});
    // The label inherits the part's scale, so its own is divided by that. The lower bound keeps a
    // part scaled to zero from causing a division by zero.
    const float above = glm::length(Vector3(part->WorldMatrix()[0]));
    const auto standAt = [&](const Vector2& aside) {
        // Position and size shrink towards the eye by the same share, so the label looks the same
        // but stands nearer. A shifted one may lie before the body and therefore comes closer
        // still.
        const float share = aside == Vector2(0) ? InFront : InFrontOfBody;
        const Vector3 place = middle + right * (side * away + aside.x * distance) + up * aside.y * distance;
        Transform().SetPosition(glm::mix(eye, place, share));
        Transform().SetLocalScale(Vector3(size * share / std::max(above, 1e-3f)));
    };
    // Measured in the body, so that turning or carrying the whole model isn't a move of the part
    // and starts no search.
    const Vector3 place = body ? body->Transform().PointToLocal(middle) : middle;
    const bool hasMoved = !AlmostEqual(std::exchange(_partPlace, place), place);
    const bool isNew = std::exchange(_side, side) != side;
    if (isNew)
        _aside = Vector2(0);
    // `_looksAnew` is tested first so that the request is used up in any case; behind the others
    // it could linger and start a second search.
    if (std::exchange(_looksAnew, false) || hasMoved || isNew) // else it doesn't jump while windows move
        _aside = FreePlace(eye, standAt);
    // Needed after a search as well: trying places moves the label, and the last one tried need
    // not be the one chosen.
    standAt(_aside);
    LeadLineTo(middle);
}

Vector2 VrLabelController::FreePlace(const Vector3& eye,
                                     const std::function<void(const Vector2&)>& standAt) const {
    constexpr int Steps = 5;
    constexpr float Step = 0.05f; // a metre away
    std::vector<Vector2> places;
    // 11 by 11 shifts, from -0.25 to 0.25 in both directions for each metre to the eye. At 2 m the
    // outermost lie half a metre to the side.
    for (int x = -Steps; x <= Steps; ++x) {
        for (int y = -Steps; y <= Steps; ++y)
            places.push_back(Vector2(x, y) * Step);
    }
    std::ranges::stable_sort(places, {}, [](const Vector2& place) { return glm::length(place); });
    places.insert(places.begin(), _aside); // there it doesn't tremble with a hand
    std::optional<Vector2> beforeBody;
    for (const Vector2& place : places) {
        standAt(place);
        const bool hidesBody = HidesBody(eye);
        // Windows rule a place out altogether, the body only makes it second best. Once such a
        // second best is known, further places before the body are skipped without testing them
        // against windows.
        if ((hidesBody && beforeBody) || IsInWindowsWay(eye))
            continue;
        if (!hidesBody)
            return place;
        beforeBody = place;
    }
    // With a window in the way everywhere, it stays right beside the part.
    return beforeBody.value_or(Vector2(0));
}

std::vector<Ray> VrLabelController::RaysFrom(const Vector3& eye) const {
    constexpr int Columns = 10; // so that none misses a thin bone
    const AnchoredRect& panel = *AsRect(&_labelPanel->Transform());
    const Rect area = panel.LocalRect();
    std::vector<Ray> rays;
    // 11 columns in 3 rows, at the edges and the middle: 33 rays for each test.
    for (int i = 0; i <= Columns; ++i) {
        const float x = float(i) / Columns;
        for (const float y : {0.0f, 0.5f, 1.0f})
            rays.push_back(
                {eye, panel.PointToWorld({area.Position() + area.Size() * Vector2(x, y), 0}) - eye});
    }
    return rays;
}

bool VrLabelController::HidesBody(const Vector3& eye) const {
    const Handle<Picking> picking = Runtime::Current().Single<Picking>();
    return std::ranges::any_of(RaysFrom(eye), [&](const Ray& ray) { return picking->Cast(ray).has_value(); });
}

bool VrLabelController::IsInWindowsWay(const Vector3& eye) const {
    return std::ranges::any_of(RaysFrom(eye), [this](const Ray& ray) {
        return std::ranges::any_of(
            Runtime::Current().Pointing().HitsAt(ray),
            [this](const Pointing::Hit& hit) { return !hit.object->Transform().IsWithin(Transform()); });
    });
}

void VrLabelController::LeadLineTo(const Vector3& target) {
    constexpr float Thickness = 2.5f; // canvas units
    // In the label's own space, so that the length already allows for its scale; it becomes the
    // line's z scale.
    const Vector3 way = Transform().PointToLocal(target);
    Engine::Transform& line = _labelPanel->_VrLineRender->Transform();
    line.SetLocalRotation(LookAlong(way));
    line.SetLocalScale({Thickness, Thickness, glm::length(way)});
}

Vector3 VrLabelController::MiddleOfButtons() const {
    const AnchoredRect& buttons = *AsRect(_labelPanel->_VrHideButtonPosition->Parent());
    return buttons.PointToWorld(Vector3(buttons.LocalRect().Center(), 0));
}
