#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"

#include <string>
#include <vector>

namespace Brantor::Tools {

/// A line that a hand has drawn in space, in pieces below its object. It is seen with what it was drawn on:
/// with the parts of the body that it touches, or else those near it, or with an action or a microscopic
/// model.
class LineOnModel : public Engine::Component {
public:
    /// The body, or the name of what is shown in its place.
    const std::string& View() const { return _view; }
    void SetView(const std::string& view) { _view = view; }
    /// It leads through these points, in its own space.
    void LeadBy(const std::vector<Engine::Vector3>& points);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    bool IsSeen() const;

    using Parts = std::vector<Engine::Handle<Anatomy::PartState>>;

    std::string _view;
    Parts _touched, _near; // without any it was drawn in the air
};

} // namespace Brantor::Tools
