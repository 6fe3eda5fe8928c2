/*
 * Finds or builds the content folder, reads payloads from it by address, and fills a scene with
 * the parts of the body that aren't female. ContentWithBody picks the folder, ContentFiles turns
 * addresses into hashed file names, and AddBody reads the anatomy data, the meshes and the
 * materials through it. A read that fails hands its reason to Require.
 */
#include "benchmarks/Body.h"

#include "anatomy/BodyRecords.h"
#include "engine/Process.h"
#include "engine/Require.h"
#include "engine/Scene.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/Catalogue.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <cstdlib>
#include <filesystem>
#include <map>
#include <memory>

using namespace Engine;
using Brantor::Anatomy::Gender;
using std::filesystem::path;

namespace {

path SourceOfBody() { return FolderOfProgram() / "../../../shared/body"; }

// By value, so that the loop in ContentFiles, which goes over `.entries` of what this returns,
// keeps the whole catalogue alive.
template <class T> T Sound(Result<T> result) {
    Require(bool(result), result ? "" : result.Why());
    return std::move(*result);
}

} // namespace

bool IsRealBodyHere() { return exists(SourceOfBody() / "items.tsv"); }

path ContentWithBody() {
    const path built = FolderOfProgram() / "content";
    if (!IsRealBodyHere())
        return built;
    const path made = std::filesystem::temp_directory_path() / "vitrane-bench-body";
    const path builder = FolderOfProgram() / "content-builder";
    // Quoted for the shell, so that a folder with spaces stays one word.
    const std::string make = "'" + builder.string() + "' --body '" + SourceOfBody().string() + "' '" +
                             built.string() + "' '" + made.string() + "' >/dev/null";
    // Built again only if `number` is missing or older than the builder. The age of the body's own
    // files isn't asked.
    if (!exists(made / "number") || last_write_time(made / "number") < last_write_time(builder))
        Require(std::system(make.c_str()) == 0, "The body can be made");
    return made;
}

ContentFiles::ContentFiles(path folder) : _folder(std::move(folder)) {
    for (const char* catalogue : {"catalog_main.json", "catalog_body.json"}) {
        // The body's catalogue comes second, so its hash replaces one that the main catalogue gave
        // for the same address.
        for (const CatalogueEntry& entry :
             Sound(FromJson<Catalogue>(Sound(ReadFile(_folder / catalogue)))).entries)
            _hashes[entry.address] = entry.hash;
    }
}

std::string ContentFiles::Read(const std::string& address) const {
    // An address that neither catalogue has makes `at` throw.
    return Sound(ReadFile(_folder / "payloads" / _hashes.at(address)));
}

std::vector<BodyPart> AddBody(Scene& scene) {
    const ContentFiles files(ContentWithBody());
    LoadAnatomyData data;
    const Result<> read = data.LoadXMLFromString(files.Read("Assets/AnatomyDataInfo.xml"));
    Require(bool(read), read ? "" : read.Why());
    std::map<std::string, Vector3> places;
    // Lowered by 0.9 to bring the middle to the origin: a subsystem at height 1.2 comes to 0.3.
    for (const auto& subsystem : data._SubSystemInfos)
        places[subsystem._Id] = subsystem._LocalPosition + Vector3(0, -0.9f, 0);
    std::map<std::string, std::shared_ptr<const Material>> surfaces;
    std::vector<BodyPart> parts;
    for (const auto& part : data._PartInfos) {
        if (part._Gender == Gender::FEMALE)
            continue;
        MeshRenderer& renderer = scene.Create(part._Id).Add<MeshRenderer>();
        renderer.SetMesh(Sound(ReadMesh(files.Read(part._Address))));
        // A reference into the map, null at the first part with this material. What is parsed then
        // stays there, and later parts share it.
        std::shared_ptr<const Material>& surface = surfaces[part._MaterialName];
        if (!surface)
            surface = std::make_shared<const Material>(
                Sound(Material::Parse(files.Read("Assets/Materials/" + part._MaterialName + ".mat"))));
        renderer.SetMaterial(surface);
        renderer.Transform().SetPosition(places[part._SubSystemId] + part._LocalPosition);
        parts.push_back({part._Id, part._SystemId, renderer});
    }
    return parts;
}
