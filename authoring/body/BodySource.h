#pragma once

#include "authoring/body/Landmark.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Content {

/// A row of the list of all groups and parts.
struct SourceItem {
    std::string id;         // 8 characters; a group's end with more zeros than those of its members
    std::string name;       // English
    std::string sex;        // "Both", "Male" or "Female"
    std::string layer;      // of muscles: "1", the deepest, to "4"
    std::string mesh;       // a file in `meshes/`; empty for groups
    std::string latin;      // this and what follows may be missing
    std::string definition; // what the part is, in a sentence or two
    std::string surface;    // "bone"; otherwise it follows from name and system
    std::string opposite;   // the id of the same part in the other sex
    RECORD(SourceItem, id, name, sex, layer, mesh, latin, definition, surface, opposite)

    bool IsPart() const { return !mesh.empty() && id.back() == '0'; }
    bool IsSubpart() const { return !mesh.empty() && id.back() != '0'; }
    bool IsOfSkeleton() const { return id.starts_with("01"); }
    bool IsVessel() const { return id.starts_with("04") || id.starts_with("05"); }
};

/// What is known of items of this name.
struct KnownItem {
    std::string latin, definition;
};

/// A body as others hand it over: the list `items.tsv`, whose first line names its columns, and a folder
/// `meshes`. A body that knows where its landmarks lie lists them in `landmarks.tsv`.
class BodySource {
public:
    static Engine::Result<BodySource> Read(const std::filesystem::path& folder);

    /// Fills in what the list leaves out. By English names.
    void Complete(const std::map<std::string, KnownItem>& known);

    const std::vector<SourceItem>& Items() const { return _items; }
    const SourceItem* Find(const std::string& id) const;
    /// The groups around an item, the innermost first. A subpart's first one is its part.
    std::vector<const SourceItem*> Above(const SourceItem& item) const;
    const std::vector<Landmark>& Landmarks() const { return _landmarks; }
    std::filesystem::path MeshFile(const SourceItem& item) const { return _folder / "meshes" / item.mesh; }

    /// Refuses an item that can't stand beside the others. Pointers to items no longer hold.
    Engine::Result<> Add(SourceItem item);

private:
    Engine::Result<> CheckPlaces() const;

    std::filesystem::path _folder;
    std::vector<SourceItem> _items;
    std::vector<Landmark> _landmarks;
    std::map<std::string, std::size_t> _byId;
    std::set<std::string> _names;
};

} // namespace Content
