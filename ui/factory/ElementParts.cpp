/*
 * Places and fills the parts of an element: its position, texts, icons and spacing. The functions
 * are independent steps that change the objects passed in and keep no state. Some accept a null
 * handle and then do nothing; the others need their part to exist.
 */
#include "ui/factory/ElementParts.h"

#include "ui/languages/LanguagesController.h"
#include "ui/widgets/ScrollingText_Legacy.h"

using namespace Engine;

namespace ElementParts {

void Place(SceneObject& element, const Handle<AnchoredRect>& placeholder) {
    // Without a placeholder the element stays where its template and parent put it.
    if (placeholder)
        Area(element).PlaceLike(*placeholder);
}

void SetText(const Handle<Label>& label, const std::string& textId) {
    // An empty id leaves the present text alone; with an id the label must exist.
    if (!textId.empty())
        Languages::LanguagesController::Instance()->Translate(*label, textId);
}

void Apply(const LabelData& settings, Label& label) {
    label.SetFontSize(float(settings._FontSize));
    label.SetStyle(settings._FontStyle);
    label.SetAlignment(settings._Alignment);
}

void LetScroll(const Handle<Label>& label) {
    if (const auto scrolling = label ? label->Object().Get<ScrollingText_Legacy>() : nullptr)
        scrolling->Initialize();
}

void ShowText(Label& label, const std::string& text) {
    // The same text again returns early, so scrolling isn't initialized anew without need.
    if (text == label.Text())
        return;
    label.SetText(text);
    LetScroll(label);
}

void FillWith(Image& icon, float margin) {
    icon.Area().Fill();
    // Set after filling, so the margin stays: 4 gives offsets of 4 and -4, an icon 8 smaller than
    // its parent in width and height.
    icon.Area().SetOffsetMin(Vector2(margin));
    icon.Area().SetOffsetMax(Vector2(-margin));
}

void Center(Image& icon, float size) {
    AnchoredRect& area = icon.Area();
    area.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    area.SetPivot(Vector2(0.5f));
    area.SetAnchoredPosition(Vector2(0));
    // With both anchors in one point the size delta is the size itself.
    area.SetSizeDelta(Vector2(size));
}

void StretchOver(SceneObject& element, const Handle<SceneObject>& label,
                 std::initializer_list<Handle<Image>> behind) {
    AnchoredRect& text = Area(*label);
    text.SetAnchors({0, 0.5f}, {1, 0.5f});
    text.SetPivot(Vector2(0.5f));
    text.SetAnchoredPosition(Vector2(0));
    // Across, the anchors span the parent, so 0 means its full width; upwards they meet, so the
    // height is given. It is read once and doesn't follow later changes.
    text.SetSizeDelta({0, Area(element).Height()});
    for (const Handle<Image>& image : behind)
        image->Area().Fill();
}

void AddIcon(const Handle<AnchoredRect>& slot, SpriteRef sprite, const Color& color) {
    Image& icon = slot->Object().Add<Image>();
    icon.SetSprite(std::move(sprite));
    icon.SetColor(color);
    icon.SetKeepAspect(true);
    // Lets the pointer reach what lies behind the icon.
    icon.SetTakesRays(false);
}

void SpaceColumn(const Handle<Transform>& column, const Vector2& slot, int Padding::* side) {
    const auto layout = column ? column->Object().Get<VerticalLayout>() : nullptr;
    if (!layout)
        return;
    Padding edges;
    // The caller picks the edge through the member pointer. A slot of 40 by 35 gives 50 there
    // (50.4 cut off), 3 at the top and a spacing of 3.5.
    edges.*side = int(slot.x * 1.26f);
    edges.top = int(slot.y * 0.1f);
    layout->SetEdges(edges);
    layout->SetSpacing(slot.y * 0.1f);
}

} // namespace ElementParts
