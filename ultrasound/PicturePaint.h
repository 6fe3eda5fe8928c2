#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Errand.h"
#include "engine/drawing/Picture.h"
#include "engine/input/Pointing.h"
#include "multiuser/bus/RoomConnection.h"
#include "tools/PaintTool.h"

#include <memory>
#include <string>

namespace Brantor::Ultrasound {

/// Draws lines on the frozen picture that its object shows, with the trigger of a hand that points there.
/// Their points are shares of the picture. Once somebody who acts for the room has drawn on it, the others
/// see both, until he closes it.
class PicturePaint : public Brantor::Tools::PaintTool,
                     public Engine::PointerDownHandler,
                     public Engine::PointerUpHandler,
                     public Engine::DragHandler {
public:
    RECORD_ON(PaintTool, PicturePaint)
    static constexpr float Thinnest = 10, Thickest = 100, StartWidth = 20;

    Engine::Color CurrentLineColor = Engine::Color::White();
    float CurrentLineWidth = StartWidth;

    using PictureRef = std::shared_ptr<const Engine::Picture>;
    /// The user's own, still without lines. Null closes it.
    void SetPicture(PictureRef picture);
    /// Null until it has come from somebody else.
    const PictureRef& Frozen() const { return _picture; }
    bool IsShared() const { return _sharing.IsUnderWay(); }
    /// Somebody else's, which this user may only look at.
    bool IsWatched() const;
    Engine::Event<> OnFollowed; // somebody else shows his picture, or has closed it

    /// Onto a copy of the picture.
    void DrawOnto(Engine::Picture& picture) const;

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent&) override { ContinueTool(false); }
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent&) override { ContinueTool(false); }
    bool DragsAtOnce(const Engine::PointerEvent&) const override { return true; }

protected:
    void OnStarted() override;
    void PrepareForOthers() override;
    Brantor::Tools::LineData NewLine() const override { return {CurrentLineColor, CurrentLineWidth, {}}; }
    float Allowed(float brush) const override;
    Engine::Vector3 PointAt(const ModelPointer& pointer) const override;
    float Nearest() const override { return 0.002f; }
    Engine::Vector3 Origin() const override { return Engine::Vector3(0); }
    Engine::SceneObject& CreateLineObject() override;
    std::optional<Engine::Rect> PaintPiece(Engine::Transform& pieces, std::size_t index,
                                           const Brantor::Tools::LineData& look,
                                           std::vector<Engine::Vector3> points) override;

private:
    /// Null: with all others.
    void ShareWith(const Player* player);
    void Follow(const std::string& picture);
    void StopFollowing();

    PictureRef _picture;
    Engine::Errand _sharing; // with the room, by whomever
    Engine::Errand _reading; // the last picture that came
};

} // namespace Brantor::Ultrasound
