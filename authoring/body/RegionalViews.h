#pragma once

#include "anatomy/SavedViews.h"
#include "authoring/body/BodyDocuments.h"

namespace Content {

/// The body's holders hang this much lower than it stands in its files, so that its middle is the origin.
constexpr float BodyOffset = -0.9f;

/// From where all of this fits into the picture; where the camera shows it best.
Engine::Vector3 CameraBefore(const Engine::Box& area);

/// A region of one system, seen from the front.
struct RegionalView {
    std::string id, name, latin; // its id begins with the system's digits
    Brantor::DevelopmentTools::Precon content;
};

/// One for each group of a system's region. Where both sexes have parts of their own, the female ones have a
/// further view.
std::vector<RegionalView> MakeRegionalViews(const BodySource& source, const PartBounds& bounds);

} // namespace Content
