/*
 * Tours the app with the headset device and measures, at each look, the capital letters of shown
 * texts and the shorter side of shown controls in millimetres. Texts are judged by their size
 * relative to the distance from the player's camera, controls by their size alone. Sizes come from
 * the world matrix, so scaling anywhere above an element counts. Each object is reported once per
 * test.
 */
#include "dicom/DICOMModule.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Scrollbar.h"
#include "engine/ui/Selectable.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "tests/modules/WindowTour.h"
#include "ui/headset/KeyboardManager.h"

#include <set>

using namespace Engine;

namespace {

/// Measures texts and buttons as somebody with a headset sees them.
class ReadableTest : public WindowTour {
protected:
    ReadableTest() : WindowTour(Headset) {}

    void Look(const std::string& where) override {
        const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
        for (const Transform* root : Scene().Roots()) {
            for (const Handle<Label>& label : root->Object().FindAllInChildren<Label>()) {
                constexpr float Least = 12, CapsOfSize = 0.727f; // at 1 m
                const Vector3 middle =
                    label->Transform().PointToWorld(Vector3(label->Area().LocalRect().Center(), 0));
                const TextLayout& text = label->Layout();
                // Texts without glyphs, faded out or scrolled out of a mask cannot be read now, so
                // their size does not matter.
                if (text.glyphs.empty() || !IsShown(*label) || IsScrolledAway(*label, middle))
                    continue;
                // Dividing by the distance gives the size that would look the same at 1 m:
                // capitals of 24 mm seen from 2 m count as 12 and pass, from 2.5 m as 9.6 and
                // fail.
                const float caps =
                    Millimetres(*label, text.fontSize * CapsOfSize) / glm::distance(eyes, middle);
                // The small allowance keeps rounding in the matrices from failing a text of just
                // the right size.
                if (caps < Least - 0.05f)
                    Complain(where, *label, "\"" + label->Text() + "\" has caps of " + Rounded(caps));
            }
            for (const Handle<Selectable>& control : root->Object().FindAllInChildren<Selectable>()) {
                constexpr float Least = 25;
                const AnchoredRect* area = AsRect(&control->Transform());
                // The shorter side decides, so 60 by 20 mm counts as 20 and fails. Without a
                // rectangle there is nothing to measure, and the control gets the passing value.
                const float size =
                    area ? Millimetres(*control, std::min(area->Width(), area->Height())) : Least;
                const bool isBar = dynamic_cast<const Scrollbar*>(control.Get()); // lists are pulled, too
                if (IsShown(*control) && !isBar && size < Least - 0.05f)
                    Complain(where, *control, "is " + Rounded(size));
            }
        }
    }

private:
    // One group with an alpha of exactly 0, on the element or anywhere above it, hides it; a faint
    // one still counts as shown.
    static bool IsShown(const Component& element) {
        for (const Transform* at = &element.Transform(); at; at = at->Parent()) {
            if (const Handle<GroupFade> group = at->Object().Get<GroupFade>(); group && group->Alpha() == 0)
                return false;
        }
        return element.IsActive();
    }
    // Tests the middle against each mask on the way up, in that mask's own coordinates, and being
    // outside one is enough. A text half cut off is still measured while its middle is inside.
    static bool IsScrolledAway(const Component& element, const Vector3& middle) {
        for (const Transform* at = &element.Transform(); at; at = at->Parent()) {
            const AnchoredRect* area =
                at->Object().Get<RectMask>() ? dynamic_cast<const AnchoredRect*>(at) : nullptr;
            if (area && !area->LocalRect().Contains(Vector2(at->PointToLocal(middle))))
                return true;
        }
        return false;
    }
    static float Millimetres(const Component& element, float units) {
        // Column 1 of the matrix is the local y axis in the world, so its length is the vertical
        // scale. With 0.001 and a font size of 36, capitals have 36 * 0.727 = 26.2 units, which
        // are 26.2 mm. Widths are converted by the same scale.
        return units * 1000 * glm::length(Vector3(element.Transform().WorldMatrix()[1]));
    }
    // Cuts off after four characters instead of rounding: 11.94 becomes 11.9 and 9.6 becomes 9.60.
    static std::string Rounded(float millimetres) { return std::to_string(millimetres).substr(0, 4) + " mm"; }
    void Complain(const std::string& where, const Component& element, const std::string& what) {
        const std::string path = Path(element.Object());
        if (_known.insert(path).second)
            ADD_FAILURE() << where << ": " << path << " " << what;
    }

    std::set<std::string> _known;
};

} // namespace

TEST_F(ReadableTest, SignInAndKeyboard) {
    SeeSignIn();
    KeyboardManager::instance()->Object().SetActive(true);
    RunFor(0.5f);
    KeyboardManager::instance()->Object().SetActive(true); // it hides once under other eyes
    RunFor(0.5f);
    // The keyboard is opened by hand after the tour, so it needs a look of its own.
    Look("keyboard");
}
TEST_F(ReadableTest, Lobby) { SeeLobby(); }
TEST_F(ReadableTest, Anatomy) {
    runtime->Headset().Add(std::make_unique<ScriptedHeadset>()); // its hands hold the tools
    SeeAnatomy();
}
TEST_F(ReadableTest, Dicom) {
    runtime->Headset().Add(std::make_unique<ScriptedHeadset>()); // its hands hold the tools
    SeeDicom();
    // None of these is switched off again, so later looks also include the earlier ones; what was
    // already reported stays quiet.
    for (const char* onHand : {"Slicing", "Cutoff", "Share"}) {
        DICOMModule::Instance()->Switch(onHand, true);
        RunFor(0.5f);
        Look(onHand);
    }
}
TEST_F(ReadableTest, Ultrasound) { SeeUltrasound(); }
TEST_F(ReadableTest, Rooms) { SeeRooms(); }
