#pragma once

#include "engine/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "ui/windows/LabelData.h"

#include <initializer_list>
#include <string>

/// What the factory does with the parts of many elements.
namespace ElementParts {

inline Engine::AnchoredRect& Area(const Engine::SceneObject& object) {
    return static_cast<Engine::AnchoredRect&>(object.Transform());
}

/// None leaves the element where it is.
void Place(Engine::SceneObject& element, const Engine::Handle<Engine::AnchoredRect>& placeholder);
/// In the user's language from now on. An empty id changes nothing.
void SetText(const Engine::Handle<Engine::Label>& label, const std::string& textId);
void Apply(const LabelData& settings, Engine::Label& label);
/// Once the label has its text and its place.
void LetScroll(const Engine::Handle<Engine::Label>& label);
/// As it is, for a label that scrolls what is too long for it.
void ShowText(Engine::Label& label, const std::string& text);
/// An icon without a text has the whole element, but for a margin.
void FillWith(Engine::Image& icon, float margin);
/// In the middle of its element, with a size of its own.
void Center(Engine::Image& icon, float size);
/// The text across the whole element, at its middle; the images behind all of it.
void StretchOver(Engine::SceneObject& element, const Engine::Handle<Engine::SceneObject>& label,
                 std::initializer_list<Engine::Handle<Engine::Image>> behind);
void AddIcon(const Engine::Handle<Engine::AnchoredRect>& slot, Engine::SpriteRef sprite,
             const Engine::Color& color);
/// A column of small buttons or badges over a thumbnail.
void SpaceColumn(const Engine::Handle<Engine::Transform>& column, const Engine::Vector2& slot,
                 int Engine::Padding::* side);

} // namespace ElementParts
