#pragma once

#include "authoring/body/Contacts.h"
#include "authoring/body/Division.h"

#include <vector>

namespace Content {

/// A muscle that touches its bone far from where the map shows it.
struct MissedMark {
    const SourceItem* muscle;
    float beside; // metres
};

/// The list tells roughly where muscles are attached. Where one touches the bone a little beside that, its
/// mark goes there. Returns those that are too far away for it, whose marks stay.
std::vector<MissedMark> GoToMuscles(Division& division, const SourceItem& bone, const Engine::Mesh& mesh,
                                    Contacts& contacts);

} // namespace Content
