#pragma once

#include "engine/ui/Graphic.h"

struct UITheme;

enum class ThemeColor {
    Panel,
    Header,
    Font,
    SecondText,
    Selection,
    Button, // as a button looks while nobody touches it
    Hovered,
    Field,
    Placeholder, // what an empty field says
    Thumbnail,
    Backdrop
};
ENUMERATION(ThemeColor, Panel, Header, Font, SecondText, Selection, Button, Hovered, Field, Placeholder,
            Thumbnail, Backdrop)

/// Gives the graphic on its object a colour of the current theme, without a line of code in the window.
class ThemedGraphic : public Engine::Component {
public:
    RECORD(ThemedGraphic, _color, _opacity)

    void Wear(ThemeColor color);
    /// Of a text there: white on every coloured header, as the font's colour is too dark for it in light
    /// themes.
    static const Engine::Color& OfText(const Engine::Transform& text, const UITheme& theme);

protected:
    void OnCreated() override;

private:
    void PaintNow();
    void Paint(const UITheme& theme);

    ThemeColor _color = ThemeColor::Font;
    float _opacity = 1; // of that colour's own
};
