/*
 * Copies built catalogues into the data folder of the current runtime, links their payloads beside
 * them and lists the catalogues' keys in PlayerRegistry. A Runtime must exist before the call. It
 * works once per data folder, since create_symlink and copy_file throw when the target is already
 * there.
 */
#pragma once

#include "accounts/settings/PlayerRegistry.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/files/RemoteAssets.h"

#include <filesystem>
#include <string>

/// Leaves content in the running program's data folder as an earlier start would have.
inline void KeepContent(const std::filesystem::path& built) {
    const std::filesystem::path catalogues = Engine::Runtime::Current().RemoteAssets().CatalogueFolder();
    const std::filesystem::path payloads = catalogues.parent_path() / "payloads";
    std::filesystem::create_directories(catalogues);
    std::filesystem::create_directories(payloads);
    for (const auto& payload : std::filesystem::directory_iterator(built / "payloads"))
        std::filesystem::create_symlink(payload.path(), payloads / payload.path().filename());
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(built)) {
        const std::string name = file.path().filename().string();
        if (!name.starts_with("catalog_") || !name.ends_with(".json"))
            continue;
        const std::string key = Engine::RemoteAssets::CatalogueKey("http://127.0.0.1/files/content/" + name);
        std::filesystem::copy_file(file.path(), catalogues / (key + ".json"));
        // The index is taken before it is raised: three catalogues are listed under "0", "1" and
        // "2", and the count stored after the loop is 3.
        PlayerRegistry::SetBundleHash(std::to_string(count++), key);
    }
    PlayerRegistry::SetBundlesCount(count);
}

inline void KeepBuiltContent() { KeepContent(Engine::FolderOfProgram() / "content"); }
