#pragma once

#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyRig.h"
#include "authoring/body/BodyTexts.h"
#include "engine/drawing/Picture.h"

namespace Content {

/// What an author decides about an action, for every body: the parts and how they are first seen, and what
/// they do.
struct ActionDescription : ViewDescription {
    std::string group, subCategory; // English names, for which there are translations
    float seconds = 4;
    float shown = 0.5f; // the moment in the thumbnail
    std::vector<MoveDescription> moves;
    RECORD_ON(ViewDescription, ActionDescription, group, subCategory, seconds, shown, moves)
};

/// `content/data/BodyActions.xml`
struct ActionList {
    std::vector<LimbDescription> limbs;
    std::vector<ActionDescription> actions; // their ids begin with "A" and the digits of their body system
    RECORD(ActionList, limbs, actions)

    static Engine::Result<ActionList> Read();
};

/// The actions for which the body has the parts: the rig that all share, parts that follow it, movements,
/// documents, lists and thumbnails.
std::vector<BodyAsset> MakeActions(const ActionList& list, const BodySource& source, const BodyShapes& shapes,
                                   const Surfaces& surfaces);
/// Each of them at each of these moments, from 0 to 1.
std::vector<Engine::Picture> PaintActions(const ActionList& list, const BodySource& source,
                                          const BodyShapes& shapes, const Surfaces& surfaces,
                                          const std::vector<float>& moments);
std::vector<BodyText> TextsOf(const ActionList& list);

} // namespace Content
