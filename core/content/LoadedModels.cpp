/*
 * Keeps loaded models by address and their materials by name, so that models with a common surface
 * share one material. A caller awaits Load, then LoadSurfaces, and then makes copies with
 * Instantiate, which looks the materials up by name.
 */
#include "core/content/LoadedModels.h"

#include "engine/Runtime.h"
#include "engine/drawing/Material.h"
#include "engine/files/RemoteAssets.h"

#include <algorithm>
#include <set>

using namespace Engine;

namespace {

std::set<std::string> SurfacesOf(const Model& model) {
    std::set<std::string> surfaces;
    if (!model.surface.empty())
        surfaces.insert(model.surface);
    for (const Model& child : model.children)
        surfaces.merge(SurfacesOf(child));
    return surfaces;
}

} // namespace

Handle<LoadedModels> LoadedModels::Instance() { return Runtime::Current().Single<LoadedModels>(); }

AssetLoad LoadedModels::Load(const std::string& address) {
    const auto kept = _models.find(address);
    // A load that is running or has succeeded is shared; one that failed is replaced by a new
    // attempt.
    if (kept != _models.end() && (!kept->second.HasEnded() || kept->second.HasSucceeded()))
        return kept->second;
    const AssetLoad load = Runtime::Current().RemoteAssets().Load<ModelRef>(address);
    _models.insert_or_assign(address, load);
    return load;
}

Routine LoadedModels::LoadSurfaces(ModelRef model) {
    for (const std::string& name : SurfacesOf(*model)) {
        if (_surfaces.contains(name))
            continue;
        const AssetLoad load =
            Runtime::Current().RemoteAssets().Load<Material>("Assets/Materials/" + name + ".mat");
        // Another routine may load the same surface during this wait. A failed one isn't recorded,
        // so HasSurfaces stays false and the next call tries again.
        co_await load.Ended();
        if (load.HasSucceeded()) // one is enough, whoever asked first
            _surfaces.try_emplace(name, std::make_shared<const Material>(load.Asset<Material>()));
    }
}

bool LoadedModels::HasSurfaces(const Model& model) const {
    return std::ranges::all_of(SurfacesOf(model),
                               [this](const std::string& name) { return _surfaces.contains(name); });
}

SceneObject& LoadedModels::Instantiate(const Model& model) const {
    return model.Instantiate(Runtime::Current().Scene(), [this](const std::string& name) {
        const auto surface = _surfaces.find(name);
        // A surface that isn't there gets a substitute, so the model can still be copied without
        // it.
        return surface == _surfaces.end() ? std::make_shared<const Material>("surface") : surface->second;
    });
}

// The surfaces stay, so a model that is loaded again finds them.
void LoadedModels::Release() {
    for (const auto& [address, load] : _models)
        Runtime::Current().RemoteAssets().Release(load);
    _models.clear();
}
