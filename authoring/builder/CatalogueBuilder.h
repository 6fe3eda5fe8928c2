#pragma once

#include "authoring/body/BodyContent.h"
#include "engine/Result.h"
#include "engine/files/Catalogue.h"

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Engine {
class XmlDocument;
class XmlElement;
} // namespace Engine

namespace Content {

/// Makes the catalogues of what a list names, and the payloads beside them. Faults go to the log, all of
/// them, with file and line.
class CatalogueBuilder {
public:
    /// False when there were faults. The files that the list names lie beside it.
    bool Read(const std::filesystem::path& list);
    /// Begins with what an earlier build has written.
    Engine::Result<> TakeOver(const std::filesystem::path& built);
    /// Its bytes; empty if there is none.
    std::string Asset(const std::string& address) const;
    /// The bytes of all assets with this label, by name.
    std::map<std::string, std::string> Labelled(const std::string& label) const;
    /// How the tissues look.
    Engine::Result<Surfaces> ReadSurfaces() const;
    /// A catalogue in place of the one of this name. Its addresses then lead nowhere else.
    void Replace(const std::string& name, const std::vector<BodyAsset>& assets);
    /// A file beside the catalogues, which the service reads; empty if there is none.
    std::string File(const std::filesystem::path& name) const;
    void SetFile(const std::filesystem::path& name, std::string bytes);
    /// Replaces what an earlier build left there. The same sources give the same bytes.
    Engine::Result<> Write(const std::filesystem::path& folder) const;

private:
    using Entries = std::vector<Engine::CatalogueEntry>;
    struct Listed;

    Entries ReadGroup(const Engine::XmlDocument& list, const Engine::XmlElement& group);
    Entries ReadAsset(const Engine::XmlDocument& list, const Engine::XmlElement& element);
    Entries ReadIcons(const Listed& icons);
    /// Keeps the file's bytes, once they have been found good.
    std::optional<Engine::CatalogueEntry> ReadPayload(const Listed& asset, const std::string& kind);
    void DropUnused();
    void Fail(const std::filesystem::path& file, int line, const std::string& why);
    void Fail(const std::filesystem::path& file, const std::string& why);

    std::filesystem::path _list;
    std::map<std::string, Engine::Catalogue> _catalogues; // by name
    std::map<std::string, std::string> _payloads;         // by their hash
    std::map<std::filesystem::path, std::string> _files;  // by their names
    std::set<std::string> _addresses;
    bool _failed = false;
};

} // namespace Content
