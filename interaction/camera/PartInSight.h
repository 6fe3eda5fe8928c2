#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

/// On the flat camera: tells the picture where the selected part is, so that it stays there while the camera
/// comes nearer, also on a narrow screen; and where others in the room have moved the model.
class PartInSight : public Engine::Component {
public:
    RECORD(PartInSight)

    enum class MovedBy { Nobody, User, Others };

    /// The model has been moved. The picture doesn't follow a part that its user has put somewhere else, nor
    /// one that others see no more.
    static void Tell(MovedBy whom);
    /// The user has turned it around something else than its middle.
    static void TellTurn();
    /// Something else is shown.
    static void Forget();
    /// One looks at others than the selected part, which may get out of sight.
    static void Leave();

protected:
    void OnLateUpdate(float seconds) override;

private:
    void TellMove() const;
    void TellSize() const;
    void TellPaused() const;
    /// As it is seen now: all of it, or single pieces.
    std::vector<Engine::Rect> AreasOf(const Engine::SceneObject& part);

    std::string _partId;
    Engine::Handle<const Engine::SceneObject> _part; // which shows it
    bool _hasComeToRest = false;                     // once, since it was selected
    std::vector<Engine::Vector3> _pieces;            // of one that went on beyond the picture, in its space
    bool _isLeft = false;                            // since it was selected
    MovedBy _movedBy = MovedBy::Nobody;              // since the part was selected
    MovedBy _modelMovedBy = MovedBy::Nobody;         // since it is shown
    bool _isTurned = false;                          // by the user since then
};
