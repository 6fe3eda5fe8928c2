/*
 * Gives the graphic on its object a colour from the current theme, by the role in `_color`. It
 * paints once when created, again whenever Wear changes the role, and at each painting by the
 * ThemeManager. Text is special: its colour also depends on what it lies on.
 */
#include "ui/themes/ThemedGraphic.h"

#include "engine/ui/Label.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;

namespace {

const Color& ColorOf(const UITheme& theme, ThemeColor color) {
    switch (color) {
    case ThemeColor::Panel:
        return theme._PanelDefaultColor;
    case ThemeColor::Header:
        return theme._HeaderColor;
    case ThemeColor::Font:
        return theme._FontColor;
    case ThemeColor::SecondText:
        return theme._SecondaryLanguageColor;
    case ThemeColor::Selection:
        return theme._SelectionColor;
    case ThemeColor::Button:
        return theme._ButtonColors.normal;
    case ThemeColor::Hovered:
        return theme._ButtonColors.highlighted;
    case ThemeColor::Field:
        return theme._InputfieldColors.normal;
    case ThemeColor::Placeholder:
        return theme._PlaceholderColor;
    case ThemeColor::Thumbnail:
        return theme._ThumbnailButtonBackgroundColor;
    case ThemeColor::Backdrop:
        return theme._CameraBackground;
    }
    // Reached only by a value outside the enumeration.
    return theme._FontColor;
}

} // namespace

void ThemedGraphic::OnCreated() {
    ThemeManager::Instance()->AddThemeAction(*this, [this](const UITheme& theme) { Paint(theme); });
    // The action just added waits for the next painting, so an element created later would keep
    // its old colour until then.
    PaintNow();
}

void ThemedGraphic::Wear(ThemeColor color) {
    _color = color;
    PaintNow();
}

void ThemedGraphic::PaintNow() {
    const ThemeManager& themes = *ThemeManager::Instance();
    // Before ThemeManager::Begin the theme has no name and its colours mean nothing; the action
    // paints later.
    if (!themes._CurrentTheme._Name.empty()) // chosen yet?
        Paint(themes._CurrentTheme);
}

const Color& ThemedGraphic::OfText(const Engine::Transform& text, const UITheme& theme) {
    // Static, because a reference to it is returned.
    static const Color White = Color::White();
    // The nearest themed parent decides: a label in a header is white even if the header lies on a
    // panel.
    for (const Engine::Transform* at = text.Parent(); at; at = at->Parent()) {
        if (const auto ground = at->Object().Get<ThemedGraphic>())
            return ground->_color == ThemeColor::Header ? White : theme._FontColor;
    }
    return theme._FontColor;
}

void ThemedGraphic::Paint(const UITheme& theme) {
    if (const auto graphic = Object().Get<Graphic>()) {
        // Labels with another role, such as Placeholder, keep that role's colour on any ground.
        const bool isText = _color == ThemeColor::Font && Object().Get<Label>();
        const Color color = isText ? OfText(Transform(), theme) : ColorOf(theme, _color);
        // Multiplied, so a theme's own transparency remains: 0.8 with an opacity of 0.5 gives 0.4.
        graphic->SetColor(color.WithAlpha(color.a * _opacity));
    }
}
