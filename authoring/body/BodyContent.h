#pragma once

#include "engine/Result.h"
#include "engine/drawing/Material.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Content {

struct BodyAsset {
    std::string address, kind, label, bytes;
};

/// All that programs fetch to show a body.
struct BodyContent {
    std::vector<BodyAsset> assets;
    std::vector<BodyAsset>
        microscopic;            // empty: the folder has no such models, and those that were there stay
    std::string english, latin; // names and definitions, as documents
    std::map<std::string, std::string> questions; // files of the quiz, by language
    /// What its tables of names and the quiz leave out, parts that no longer reach what they belong to, and
    /// names in the lists of views and actions that find none. A sentence each.
    std::vector<std::string> lacking;
};

using Surfaces = std::map<std::string, Engine::Material>; // by name

/// What the body finds when it joins other content.
struct BodySurroundings {
    Surfaces surfaces;
    /// Names and definitions of the body that was there. They also hold for parts of the same name that come
    /// without any.
    std::string english, latin;
    std::string notes;                        // clinical ones, as `ClinicalHolder` reads them
    std::map<std::string, std::string> names; // in further languages, by language
};

/// The label of documents with names in further languages. Each is called like its language.
inline constexpr const char* NamesLabel = "bodynames";

/// From a folder as `BodySource` reads it. `onProgress` hears the share that is done, from 0 to 1, on any
/// thread, but never twice at a time.
Engine::Result<BodyContent> MakeBodyContent(const std::filesystem::path& folder,
                                            const BodySurroundings& surroundings,
                                            const std::function<void(float)>& onProgress);

} // namespace Content
