#pragma once

#include "anatomy/SavedViews.h"
#include "authoring/body/BodyShapes.h"

#include <optional>

namespace Content {

/// The body's holders hang this much lower than it stands in its files, so that its middle is the origin.
constexpr float BodyOffset = -0.9f;

constexpr float Furthest = 5.4f; // programs don't go back any further

/// From where all of this fits into the picture; where the camera shows it best.
Engine::Vector3 CameraBefore(const Engine::Box& area);

/// Parts by their place in the list and by their names.
struct PartChoice {
    std::string ids;     // how they begin, "." for any character: "01.2 0331"
    std::string names;   // beginnings of words in them: "humer, ulna". Empty: all
    std::string without; // the same, of those that don't belong
    RECORD(PartChoice, ids, names, without)

    bool Holds(const SourceItem& item) const;
};

/// What an author decides about a view, for every body.
struct ViewDescription {
    std::string id; // begins with the digits of the system under which it is offered
    std::string name, latin;
    /// "Male" or "Female": also with parts that only they have. One of both has what each of them has in the
    /// other's place, of which the model shows its own.
    std::string sex = "Both";
    /// In degrees: how far one goes around the body towards its left side, and how far up.
    Engine::Vector2 from{0};
    /// What the view is about. A body that has nothing for one of them doesn't get the view.
    std::vector<PartChoice> about;
    std::vector<PartChoice> beside, glass;
    std::vector<PartChoice> halved; // of these only the right half shows, with a face in the median plane
    std::vector<PartChoice> capped; // of these only what lies no higher than what fills the picture
    /// If this isn't 0, the halved parts are cut across the viewer's way instead, so deep in what fills the
    /// picture: 1 is its far end. Below 0, what lies before that stays instead of what lies behind.
    float depth = 0;
    /// So many degrees it leans, for less to stay at the picture's lower end: the aorta comes forward again
    /// below the heart, where a piece of it would hang in the air.
    float lean = 0;
    /// If this isn't 0, the halved parts end level instead, so many metres below the lower end of what fills
    /// the picture, or above it if this is less: of the aorta, the arch stays.
    float below = 0;
    /// What fills the picture, if that isn't all that the view is about.
    std::vector<PartChoice> around;
    /// The picture's middle in shares of that: from the body's left to its right, from below to above, from
    /// the back to the front. And how many metres the picture is high, if not as high as that.
    Engine::Vector3 at{0.5f};
    float height = 0;
    float pictured = 1; // the upper share of this that the thumbnail shows, where fine vessels would be lost
    RECORD(ViewDescription, id, name, latin, sex, from, about, beside, glass, halved, capped, depth, lean,
           below, around, at, height, pictured)
};

/// The same on the right, of a view that its name tells to be of the left: "Elbow, left". None of others.
std::optional<ViewDescription> FellowOnRight(const ViewDescription& view);

/// `content/data/RegionalViews.xml`, in the order in which views are offered.
struct ViewList {
    std::vector<ViewDescription> views;
    std::vector<PartChoice> between; // of these, each comes into a view with the two bones that it joins
    RECORD(ViewList, views, between)

    /// Views of the left are each followed by their fellow on the right.
    static Engine::Result<ViewList> Read();
};

/// As a body shows it.
struct RegionalView {
    std::string id, name;
    Brantor::DevelopmentTools::Precon content;
    /// What fills the thumbnail, one metre before the camera. From there x goes to the right.
    Engine::Rect area;
    /// How the thumbnail's camera leans, so that something long fills the picture.
    Engine::Quaternion lean{1, 0, 0, 0};
};

/// Whether every screen shows half of a part there, or a piece that a finger finds.
bool IsInPicture(const RegionalView& view, const std::vector<Engine::MeshRef>& part);

/// Those for which the body has the parts.
std::vector<RegionalView> MakeRegionalViews(const ViewList& list, const BodySource& source,
                                            const BodyShapes& shapes);

} // namespace Content
