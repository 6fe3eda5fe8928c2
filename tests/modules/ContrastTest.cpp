/*
 * Finds texts that are hard to read against what is painted behind them. The tours of the base
 * class bring up the windows, and Look then goes through the labels that can be seen. For each it
 * rebuilds the background by painting the images of the canvas in tree order up to the label,
 * blends the text over that and measures the contrast. Prepare has to apply the theme first, as
 * both the camera background and the shown colors come from it.
 */
#include "tests/ui/Contrast.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"
#include "tests/modules/WindowTour.h"
#include "ui/themes/ThemeManager.h"

#include <set>

using namespace Engine;

namespace {

/// Measures in all windows how well texts stand out in the light theme, which has the weakest contrasts.
class ContrastTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    static constexpr Device Devices[] = {Desktop, Phone};

protected:
    ContrastTest() : WindowTour(Devices[GetParam()]) {}

    void Prepare() override {
        ThemeManager& themes = *ThemeManager::Instance();
        themes._CurrentTheme = *themes._UIThemes.Find("Daylight");
        themes.ApplyTheme();
    }
    void Look(const std::string& where) override {
        constexpr float Least = 4.5f;
        for (const Transform* root : Scene().Roots()) {
            for (const Handle<Label>& label : root->Object().FindAllInChildren<Label>()) {
                if (label->Text().empty() || !SightOf(label->Object()) || IsDisabled(label->Object()))
                    continue;
                const Color ground = GroundOf(*label);
                // A translucent text is seen mixed with its ground, so it is blended before it is
                // measured.
                const float contrast = Contrast(Over(label->ShownColor(), ground), ground);
                // The path is remembered only when the contrast is too low, and a text that shows
                // up in several windows is reported once per test.
                if (contrast < Least && _known.insert(Path(label->Object())).second)
                    ADD_FAILURE() << where << ": " << Path(label->Object()) << " \"" << label->Text()
                                  << "\" has a contrast of " << contrast;
            }
        }
    }

private:
    static bool IsDisabled(const SceneObject& object) {
        const Handle<Selectable> control = object.FindInParents<Selectable>();
        return control && !control->IsUsable();
    }

    /// What is painted behind the middle of a text.
    static Color GroundOf(const Label& label) {
        const Rect area = AreaOnScreen(label.Object());
        // Pixels per unit of the label, with at least 1 as divisor so that an empty area does not
        // divide by zero. An area 300 pixels wide for 200 units gives 1.5; a text of 80 units then
        // covers 120 pixels, and half is 60.
        const float scale = area.width / std::max(label.Area().Width(), 1.0f),
                    half = std::min(label.Layout().size.x * scale, area.width) / 2;
        // The alignments are counted in rows of three: left, center, right. A value of 5 gives
        // column 2, so the middle of the text lies half its width before the right edge. The
        // middle of the whole area could lie on another image than the text does.
        const int column = int(label.Alignment()) % 3;
        const float x = column == 0 ? area.x + half : column == 1 ? area.Center().x : area.Right() - half;
        Color ground = ThemeManager::Instance()->_CurrentTheme._CameraBackground;
        Paint(Canvas::Of(label.Transform())->Transform(), {x, area.Center().y}, label, ground);
        return ground;
    }
    /// Until the label is reached.
    static bool Paint(const Transform& element, const Vector2& point, const Label& label, Color& ground) {
        const SceneObject& object = element.Object();
        if (!object.IsActive())
            return false;
        if (&object == &label.Object())
            return true;
        const Handle<Image> image = object.Get<Image>();
        const std::optional<Sight> sight = image && image->IsEnabled() ? SightOf(object) : std::nullopt;
        if (sight && sight->area.Contains(point))
            ground = Over(ColorOf(*image, sight->opacity), ground);
        for (const Transform* child : element.Children()) {
            if (Paint(*child, point, label, ground))
                return true;
        }
        return false;
    }
    /// Clear for what is no filled shape.
    static Color ColorOf(const Image& image, float opacity) {
        const Color color = image.ShownColor().WithAlpha(opacity);
        const SpriteRef& sprite = image.Sprite();
        // An image with neither texture nor sprite is a plain area of its color. What a texture
        // shows at the point is not looked up, so it leaves the ground as it was.
        if (image.Texture() || !sprite)
            return image.Texture() ? Color::Clear() : color;
        const bool isFilled = sprite->kind == Sprite::Kind::Shape && sprite->rim == 0 && sprite->soft == 0;
        return isFilled ? color * sprite->color * Color(1, 1, 1, sprite->fill) : Color::Clear();
    }

    std::set<std::string> _known;
};

INSTANTIATE_TEST_SUITE_P(Devices, ContrastTest, testing::Range(0, int(std::size(ContrastTest::Devices))),
                         [](const auto& which) { return ContrastTest::Devices[which.param].name; });

} // namespace

TEST_P(ContrastTest, Lobby) { SeeLobby(); }
TEST_P(ContrastTest, Anatomy) { SeeAnatomy(); }
TEST_P(ContrastTest, Rooms) { SeeRooms(); }
TEST_P(ContrastTest, Dicom) { SeeDicom(); }
TEST_P(ContrastTest, Ultrasound) { SeeUltrasound(); }
TEST_P(ContrastTest, Quiz) { SeeQuiz(); }
