#include "benchmarks/Body.h"

#include "anatomy/BodyRecords.h"
#include "engine/Catalogue.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/MeshRenderer.h"
#include "engine/Process.h"
#include "engine/Require.h"
#include "engine/Scene.h"

#include <cstdlib>
#include <filesystem>
#include <map>
#include <memory>

using namespace Engine;
using Brantor::Anatomy::Gender;
using std::filesystem::path;

namespace {

/// Content with the body, which is made when the builder is new.
path ContentFolder() {
    const path built = FolderOfProgram() / "content", source = FolderOfProgram() / "../../../shared/body";
    if (!exists(source / "items.tsv"))
        return built;
    const path made = std::filesystem::temp_directory_path() / "vitrane-bench-body";
    const path builder = FolderOfProgram() / "content-builder";
    const std::string make = "'" + builder.string() + "' --body '" + source.string() + "' '" +
                             built.string() + "' '" + made.string() + "' >/dev/null";
    if (!exists(made / "number") || last_write_time(made / "number") < last_write_time(builder))
        Require(std::system(make.c_str()) == 0, "The body can be made");
    return made;
}

template <class T> T Sound(Result<T> result) {
    Require(bool(result), result ? "" : result.Why());
    return std::move(*result);
}

class Assets {
public:
    std::string Read(const std::string& address) const {
        return Sound(ReadFile(_folder / "payloads" / _hashes.at(address)));
    }
    const std::shared_ptr<const Material>& Surface(const std::string& name) {
        std::shared_ptr<const Material>& surface = _surfaces[name];
        if (!surface)
            surface = std::make_shared<const Material>(
                Sound(Material::Parse(Read("Assets/Materials/" + name + ".mat"))));
        return surface;
    }

private:
    static std::map<std::string, std::string> ReadHashes(const path& folder) {
        std::map<std::string, std::string> hashes;
        for (const char* catalogue : {"catalog_main.json", "catalog_body.json"}) {
            for (const CatalogueEntry& entry :
                 Sound(FromJson<Catalogue>(Sound(ReadFile(folder / catalogue)))).entries)
                hashes[entry.address] = entry.hash;
        }
        return hashes;
    }

    path _folder = ContentFolder();
    std::map<std::string, std::string> _hashes = ReadHashes(_folder);
    std::map<std::string, std::shared_ptr<const Material>> _surfaces;
};

} // namespace

std::vector<BodyPart> AddBody(Scene& scene) {
    Assets assets;
    LoadAnatomyData data;
    const Result<> read = data.LoadXMLFromString(assets.Read("Assets/AnatomyDataInfo.xml"));
    Require(bool(read), read ? "" : read.Why());
    std::map<std::string, Vector3> places;
    for (const auto& subsystem : data._SubSystemInfos)
        places[subsystem._Id] = subsystem._LocalPosition + Vector3(0, -0.9f, 0);
    std::vector<BodyPart> parts;
    for (const auto& part : data._PartInfos) {
        if (part._Gender == Gender::FEMALE)
            continue;
        MeshRenderer& renderer = scene.Create(part._Id).Add<MeshRenderer>();
        renderer.SetMesh(Sound(ReadMesh(assets.Read(part._Address))));
        renderer.SetMaterial(assets.Surface(part._MaterialName));
        renderer.Transform().SetPosition(places[part._SubSystemId] + part._LocalPosition);
        parts.push_back({part._Id, part._SystemId, renderer});
    }
    return parts;
}
