#pragma once

#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyTexts.h"

namespace Content {

/// A row of `microscopic.tsv`, which may lie beside the list of the body's parts: a model of a tissue, or one
/// of its pieces. Each model has a space of its own, in metres, right-handed like the body; its middle is the
/// origin.
struct MicroscopicPiece {
    std::string id;     // "MI01001000" is the model, "MI01001001" and so on are its pieces
    std::string object; // "OSTEON": how the scene's object is called, before its id
    std::string name, latin;
    std::string surface; // as of parts
    std::string mesh;    // a file in `meshes/`; empty for what only holds others
    std::string within;  // the id of the piece that holds it; empty: the model
    RECORD(MicroscopicPiece, id, object, name, latin, surface, mesh, within)
};

/// Models, the poses in which they are first seen, their pictures and the lists of them. Nothing at all
/// without such a table.
Engine::Result<std::vector<BodyAsset>> MakeMicroscopicModels(const std::filesystem::path& folder,
                                                             const Surfaces& surfaces,
                                                             std::vector<BodyText>& texts);

} // namespace Content
