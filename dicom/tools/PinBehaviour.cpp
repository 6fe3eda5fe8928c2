/*
 * Builds a pin from a head, a needle and a label with an input field, and keeps these in step with
 * the pointer, the user's rights and the volume's size. OnCreated makes the shapes and the field
 * that the other methods use, so it has to run before them. What the user types goes out by
 * OnTyped, and OnLateUpdate settles in each frame whether the label shows and how large the pin
 * is.
 */
#include "dicom/tools/PinBehaviour.h"

#include "dicom/tools/Limits.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/drawing/SharedMesh.h"
#include "engine/input/Pointing.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/hands/InnerLayer.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/marks/TubeMesh.h"
#include "ui/factory/AppUIManager.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <array>

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr float Height = 0.03f, Head = 0.006f; // metres before the eyes, however large the volume is
// The collider is made with 0.006 * 2 = 0.012 where the visible head has 0.006.
constexpr float Caught = 2;                    // a ray may miss the head by as much

MeshRef MakeHead() { return MakeTube(std::array{Vector3(0, Height, 0)}, Head); }
MeshRef MakeNeedle() { return MakeTube(std::array{Vector3(0), Vector3(0, Height, 0)}, 0.001f); }

std::shared_ptr<const TriangleTree> HeadTree() {
    // Built once, at the first pin, and shared by the later ones.
    static const auto tree = TreeOf(*MakeTube(std::array{Vector3(0, Height, 0)}, Head * Caught));
    return tree;
}

} // namespace

void PinBehaviour::OnCreated() {
    _PinMainRenderer = AddShape(Transform(), "Head", SharedMesh<MakeHead>(), _color);
    _PinSecondaryRenderer = AddShape(Transform(), "Needle", SharedMesh<MakeNeedle>(), _color);
    Object().Add<MeshCollider>().SetTree(HeadTree());
    Object().SetLayer(InnerLayer);
    AppUIManager::Instance()->CreateInputfieldItem(
        UIData()._InputfieldTemplate, *_InputPlace->Parent(), "Note",
        [this](const std::string& typed) {
            // The field gets the shortened text back without a notice, which would call this
            // again. Listeners get the shortened one too.
            const std::string text(Shortened(typed, VolumeLimits::TextOfPin));
            _Input->SetTextWithoutNotify(text);
            FitText();
            OnTyped(text);
        },
        _InputPlace, [this](InputFieldInfo& info) { _Input = info._InputField; }, "Note");
    FitText();
    _LabelText->SetActive(false);
}

void PinBehaviour::Initialize(const Color& color) {
    _color = color;
    for (const Handle<MeshRenderer>& shape : {_PinMainRenderer, _PinSecondaryRenderer})
        shape->SetColor("color", color);
}

void PinBehaviour::SetPinText(const std::string& text) {
    // Raises no OnTyped, so a text set by code isn't taken for one that the user typed.
    _Input->SetTextWithoutNotify(text);
    FitText();
}

void PinBehaviour::OnSelect() {
    _LabelText->SetActive(true);
    Start(FocusLater());
}

/// The trigger, which has met no window, takes the focus from everything in this frame.
Routine PinBehaviour::FocusLater() {
    co_await NextFrame();
    // OnLateUpdate may have hidden the label since OnSelect, as nobody was editing yet.
    _LabelText->SetActive(true);
    Runtime::Current().Pointing().Focus(_Input->Object());
}

void PinBehaviour::FitText() {
    constexpr float Margins = 36, Narrowest = 120, Widest = 520;
    // An empty field is as wide as its placeholder needs. A text of 300 gives 336, one of 50 gives
    // 120 instead of 86, and one of 600 stops at 520.
    const Engine::Label& shown = _Input->Text().empty() ? *_Input->Placeholder() : *_Input->TextLabel();
    AsRect(&_LabelText->Transform())
        ->SetWidth(std::clamp(shown.PreferredWidth() + Margins, Narrowest, Widest));
}

/// Who may only watch still reads it.
void PinBehaviour::FollowRights() {
    const bool mayWrite = NetworkManager::Instance()->IsEntitled();
    _LabelText->Get<GroupFade>()->SetBlocksRays(mayWrite);
    const Handle<KeyboardManager> keyboard = KeyboardManager::instance();
    // The keyboard is closed only if it writes into this pin's field; another field keeps it.
    if (mayWrite || !keyboard || keyboard->TargetinputText != _Input)
        return;
    keyboard->CloseKeyboard();
    keyboard->TargetinputText = nullptr;
}

void PinBehaviour::OnLateUpdate(float) {
    FollowRights();
    _LabelText->SetActive(_isHovered || _Input->IsEditing());
    // The length of the first column is the parent's scale along x. At 4 the pin gets 0.25, so its
    // size in the world stays. The lower limit prevents a division by zero.
    const float enlarged = glm::length(Vector3(Transform().Parent()->WorldMatrix()[0]));
    Transform().SetLocalScale(Vector3(1 / std::max(enlarged, 1e-6f)));
}

} // namespace Brantor::Tools
