/*
 * Builds a folder of content for a service: payload files named by the hash of their bytes, and
 * one catalogue that lists them. The entries gather in memory through AddBuilt() and Add(), and
 * the catalogue on disk changes only with Publish(). Call AddBuilt() before Add(): it appends
 * without looking for equal addresses, so a replacement made earlier would stand beside the built
 * entry.
 */
#pragma once

#include "engine/files/Catalogue.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <string>

/// Content made by hand, as one catalogue that a service can serve.
class ServedContent {
public:
    explicit ServedContent(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// All that a program needs to start.
    void AddBuilt() {
        const std::filesystem::path built = ProgramFolder() / "content";
        std::filesystem::create_directories(_folder / "payloads");
        // Links spare copying the payloads. An existing link makes create_symlink throw, so this
        // runs once per folder.
        for (const auto& payload : std::filesystem::directory_iterator(built / "payloads"))
            std::filesystem::create_symlink(payload.path(), Payload(payload.path().filename()));
        for (const char* name : {"catalog_main.json", "catalog_body.json", "catalog_microscopic.json"}) {
            const auto read = Engine::ReadFile(built / name);
            ASSERT_TRUE(read) << read.Why();
            const auto catalogue = Engine::FromJson<Engine::Catalogue>(*read);
            _catalogue.entries.insert(_catalogue.entries.end(), catalogue->entries.begin(),
                                      catalogue->entries.end());
        }
    }
    /// In place of an asset with the same address.
    void Add(Engine::CatalogueEntry entry, const std::string& payload) {
        // Hash and size are worked out from the payload, whatever the caller's entry held, and the
        // hash is also the file's name.
        entry.hash = Engine::ToHex(Engine::Sha256(payload));
        entry.size = std::int64_t(payload.size());
        ASSERT_TRUE(Engine::WriteFile(Payload(entry.hash), payload));
        // The old entry goes before the new one is appended; the other way round, the new one
        // would be erased with it.
        std::erase_if(_catalogue.entries, [&](const auto& old) { return old.address == entry.address; });
        _catalogue.entries.push_back(std::move(entry));
    }
    void Publish(int number) {
        const std::string json = Engine::ToJson(_catalogue);
        // Taken from the same string that is written below, so that it fits the bytes of the file.
        const std::string hash = Engine::ToHex(Engine::Sha256(json));
        ASSERT_TRUE(Engine::WriteFile(_folder / "catalog_main.json", json));
        ASSERT_TRUE(Engine::WriteFile(_folder / "catalog_main.hash", hash));
        ASSERT_TRUE(Engine::WriteFile(_folder / "number", std::to_string(number)));
    }

    std::string HashOf(const std::string& address) const {
        // An unknown address gives an empty string.
        const auto found = std::ranges::find(_catalogue.entries, address, &Engine::CatalogueEntry::address);
        return found == _catalogue.entries.end() ? "" : found->hash;
    }
    std::filesystem::path Payload(const std::string& hash) const { return _folder / "payloads" / hash; }

private:
    std::filesystem::path _folder;
    Engine::Catalogue _catalogue;
};
