/*
 * Gathers assets into catalogues and writes them with their bytes, which are stored once under
 * their SHA-256. Read walks an XML list down to ReadPayload, which checks a file, keeps its bytes
 * and makes the entry; TakeOver fills the same maps from the folder of an earlier build. Replace
 * and SetFile then change the maps in memory, and Write puts the result on disk. An entry knows
 * its bytes by their hash alone, so `_payloads` has to keep whatever hash a catalogue still
 * mentions.
 */
#include "authoring/builder/CatalogueBuilder.h"

#include "authoring/builder/Payloads.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

using namespace Engine;

namespace Content {

// The line stands outside RECORD because it comes from the element's place in the list, not from
// an attribute; ReadAsset sets it so that faults can tell where they are.
struct CatalogueBuilder::Listed {
    std::string address, file, label;
    RECORD(Listed, address, file, label)
    int line = 0;
};

namespace {

constexpr const char* Icons = "Icons";
constexpr const char* Together = "Together";

// Names of what is written.
const std::string Prefix = "catalog_";
// TakeOver recognises by these names what Write has laid down, so both have to use the same ones.
constexpr const char *Payloads = "payloads", *Number = "number";

/// An asset is named like the file that its address seems to be.
std::string NameOf(const std::string& address) { return std::filesystem::path(address).stem().string(); }

std::string LowerCase(std::string_view name) {
    std::string lower(name);
    // The character goes in as unsigned, since std::tolower is undefined for negative values,
    // which bytes above 127 are where char is signed.
    std::transform(lower.begin(), lower.end(), lower.begin(),
                   [](unsigned char c) { return std::tolower(c); });
    return lower;
}

/// Other content has another number, but for one in two thousand million.
int NumberOf(const std::string& hashes) {
    // Eight hexadecimal digits are 32 bits; the mask clears the highest, so that the rest fits a
    // positive int. "ffffffff" gives 2147483647, while "80000000" gives 0 and is raised to 1.
    const std::string digits = ToHex(Sha256(hashes)).substr(0, 8);
    return std::max(1, int(std::strtoul(digits.c_str(), nullptr, 16) & 0x7FFFFFFF));
}

} // namespace

bool CatalogueBuilder::Read(const std::filesystem::path& list) {
    _list = list;
    const Result<std::string> text = ReadFile(list);
    // A file that can't be read passes its error on as if parsing had failed, so one branch
    // reports both.
    const Result<XmlDocument> document = text ? XmlDocument::Parse(*text) : Error(text.Why());
    if (!document) {
        Fail(list, document.Why());
        return false;
    }
    // A fault doesn't end the loop, so one run logs the faults of the whole list.
    for (const XmlElement& element : document->Root().Children()) {
        const auto name = element.Attribute("name");
        if (!name)
            Fail(list, document->LineOf(element), "a catalogue has a name");
        else
            _catalogues[std::string(*name)] = {ReadGroup(*document, element)};
    }
    return !_failed;
}

// Flattens nested groups into one run of entries. In a group the first entry depends on the
// others: A, B and C together give A the dependencies B and C, and B and C get none from it.
CatalogueBuilder::Entries CatalogueBuilder::ReadGroup(const XmlDocument& list, const XmlElement& group) {
    Entries all;
    for (const XmlElement& element : group.Children()) {
        const bool isGroup = element.Name() == Together;
        Entries found = isGroup ? ReadGroup(list, element) : ReadAsset(list, element);
        // Counting from 1 passes over groups that are empty or hold one entry. The addresses are
        // copied here, before the entries are moved out below.
        for (std::size_t i = 1; isGroup && i < found.size(); ++i)
            found[0].dependencies.push_back(found[i].address);
        std::move(found.begin(), found.end(), std::back_inserter(all));
    }
    return all;
}

// The element's name chooses the kind: in lower case it has to be one that CheckPayload knows,
// except for icons, which have their own way. A faulty asset gives no entries, and its neighbours
// are still read.
CatalogueBuilder::Entries CatalogueBuilder::ReadAsset(const XmlDocument& list, const XmlElement& element) {
    Listed asset;
    asset.line = list.LineOf(element);
    if (std::string wrong = Authored::Read(asset, {{}, element}, TemplateNames()); !wrong.empty()) {
        Fail(_list, asset.line, wrong);
        return {};
    }
    if (element.Name() == Icons)
        return ReadIcons(asset);
    const std::optional<CatalogueEntry> entry = ReadPayload(asset, LowerCase(element.Name()));
    return entry ? Entries{*entry} : Entries();
}

// Makes an entry for each icon in one sprite document. They share its hash and size, so the
// document is stored once however many icons it holds.
CatalogueBuilder::Entries CatalogueBuilder::ReadIcons(const Listed& icons) {
    Entries entries;
    const std::optional<CatalogueEntry> document = ReadPayload(icons, "sprite");
    if (!document)
        return entries;
    // ReadPayload has just put the bytes under this hash, so the lookup finds them.
    const Result<std::vector<SpriteRef>> sprites = ReadSprites(_payloads[document->hash]);
    for (const SpriteRef& sprite : *sprites) {
        if (sprite->kind != Sprite::Kind::Icon)
            continue;
        entries.push_back(*document);
        entries.back().name = sprite->name;
        // The listed address serves as a beginning: "Icons/" and a sprite "heart" give
        // "Icons/heart.png".
        entries.back().address += sprite->name + ".png";
    }
    return entries;
}

std::optional<CatalogueEntry> CatalogueBuilder::ReadPayload(const Listed& asset, const std::string& kind) {
    // The address is claimed before the file is read, so a second asset with it is refused even if
    // its file is good.
    if (!_addresses.insert(asset.address).second) {
        Fail(_list, asset.line, "\"" + asset.address + "\" is there already");
        return std::nullopt;
    }
    // Normalising works on the text alone and turns "list/../a.xml" into "a.xml", which keeps the
    // paths in messages short.
    const std::filesystem::path file = (_list.parent_path() / asset.file).lexically_normal();
    const Result<std::string> bytes = ReadFile(file);
    if (!bytes) {
        Fail(_list, asset.line, bytes.Why());
        return std::nullopt;
    }
    // What is wrong inside the file is logged against the file itself; a missing file or a
    // repeated address is logged against the list's line.
    if (const Result<> sound = CheckPayload(kind, *bytes, file); !sound) {
        Fail(file, sound.Why());
        return std::nullopt;
    }
    CatalogueEntry entry{asset.address, kind, NameOf(asset.address)};
    if (!asset.label.empty())
        entry.labels = {asset.label};
    entry.hash = ToHex(Sha256(*bytes));
    entry.size = std::int64_t(bytes->size());
    // Files with equal bytes have equal hashes and fall together into one payload.
    _payloads[entry.hash] = *bytes;
    return entry;
}

void CatalogueBuilder::Fail(const std::filesystem::path& file, int line, const std::string& why) {
    Fail(file, "line " + std::to_string(line) + ": " + why);
}

void CatalogueBuilder::Fail(const std::filesystem::path& file, const std::string& why) {
    _failed = true;
    Log::Error(file.string() + ": " + why);
}

// Sorts files by where they lie: catalogues are parsed, files in the payloads' folder are kept
// under their names as hashes, and the rest is kept as it is. Hash files and the number are passed
// over, because Write makes them anew.
Result<> CatalogueBuilder::TakeOver(const std::filesystem::path& built) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(built)) {
        const std::filesystem::path name = entry.path().lexically_relative(built);
        if (!entry.is_regular_file() || name.extension() == ".hash" || name == Number)
            continue;
        const Result<std::string> bytes = ReadFile(entry.path());
        if (!bytes)
            return Error(bytes.Why());
        const std::string plain = name.string();
        // `plain` is the whole path below `built`, so only files directly in that folder count as
        // catalogues. "catalog_body.json" becomes the catalogue "body".
        if (name.extension() == ".json" && plain.starts_with(Prefix)) {
            const Result<Catalogue> catalogue = FromJson<Catalogue>(*bytes);
            if (!catalogue)
                return Error(entry.path().string() + ": " + catalogue.Why());
            _catalogues[name.stem().string().substr(Prefix.size())] = *catalogue;
        } else if (name.parent_path() == Payloads)
            _payloads[name.filename().string()] = *bytes;
        else
            _files[name] = *bytes;
    }
    return _catalogues.empty() ? Result<>(Error(built.string() + " holds no catalogue")) : Result<>();
}

// The map goes through the catalogues in the order of their names, and the first entry with the
// address wins.
std::string CatalogueBuilder::Asset(const std::string& address) const {
    for (const auto& [name, catalogue] : _catalogues) {
        const auto found = std::ranges::find(catalogue.entries, address, &CatalogueEntry::address);
        if (found != catalogue.entries.end())
            return _payloads.at(found->hash);
    }
    return {};
}

// The key is the entry's short name, as NameOf makes it, so of two entries with the same name the
// later one stays.
std::map<std::string, std::string> CatalogueBuilder::Labelled(const std::string& label) const {
    std::map<std::string, std::string> assets;
    for (const auto& [name, catalogue] : _catalogues) {
        for (const CatalogueEntry& entry : catalogue.entries) {
            if (std::ranges::find(entry.labels, label) != entry.labels.end())
                assets[entry.name] = _payloads.at(entry.hash);
        }
    }
    return assets;
}

Result<Surfaces> CatalogueBuilder::ReadSurfaces() const {
    Surfaces surfaces;
    for (const auto& [name, bytes] : Labelled("staticmodelmaterials")) {
        const Result<Material> surface = Material::Parse(bytes);
        if (!surface)
            return Error(name + ": " + surface.Why());
        surfaces.emplace(name, *surface);
    }
    return surfaces;
}

// The addresses are taken out of the other catalogues before the new one is put in, so an asset
// can move between catalogues without being listed twice.
void CatalogueBuilder::Replace(const std::string& name, const std::vector<BodyAsset>& assets) {
    Catalogue catalogue;
    std::set<std::string> addresses;
    for (const BodyAsset& asset : assets) {
        addresses.insert(asset.address);
        CatalogueEntry entry{asset.address, asset.kind, NameOf(asset.address)};
        if (!asset.label.empty())
            entry.labels = {asset.label};
        entry.hash = ToHex(Sha256(asset.bytes));
        entry.size = std::int64_t(asset.bytes.size());
        _payloads[entry.hash] = asset.bytes;
        catalogue.entries.push_back(std::move(entry));
    }
    for (auto& [other, old] : _catalogues)
        std::erase_if(old.entries, [&](const auto& entry) { return addresses.contains(entry.address); });
    _catalogues[name] = std::move(catalogue);
    // This has to follow the assignment above: before it no catalogue mentions the new hashes, and
    // their payloads would be dropped.
    DropUnused();
}

// Collects the hashes that are still listed, then erases the other payloads. One that several
// entries share stays until the last of them is gone.
void CatalogueBuilder::DropUnused() {
    std::set<std::string> used;
    for (const auto& [name, catalogue] : _catalogues) {
        for (const CatalogueEntry& entry : catalogue.entries)
            used.insert(entry.hash);
    }
    std::erase_if(_payloads, [&](const auto& payload) { return !used.contains(payload.first); });
}

std::string CatalogueBuilder::File(const std::filesystem::path& name) const {
    const auto found = _files.find(name);
    return found == _files.end() ? "" : found->second;
}

void CatalogueBuilder::SetFile(const std::filesystem::path& name, std::string bytes) {
    _files[name] = std::move(bytes);
}

// Prepares the whole content in memory, writes it, and then clears the folder of other files. The
// folder belongs to the build: what is not in these maps is deleted.
Result<> CatalogueBuilder::Write(const std::filesystem::path& folder) const {
    std::vector<std::pair<std::filesystem::path, std::string>> files;
    std::string hashes;
    // Payloads come first, so a catalogue is written after what it lists. Their hashes needn't
    // enter `hashes`, since the catalogues' JSON contains those of the listed ones.
    for (const auto& [hash, bytes] : _payloads)
        files.push_back({folder / Payloads / hash, bytes});
    for (const auto& [name, bytes] : _files) {
        files.push_back({folder / name, bytes});
        hashes += ToHex(Sha256(bytes));
    }
    for (const auto& [name, catalogue] : _catalogues) {
        const std::string json = ToJson(catalogue);
        const std::string hash = ToHex(Sha256(json));
        files.push_back({folder / (Prefix + name + ".json"), json});
        files.push_back({folder / (Prefix + name + ".hash"), hash});
        hashes += hash;
    }
    // The number is written after the content it stands for.
    files.push_back({folder / Number, std::to_string(NumberOf(hashes))});

    // Old payloads go last, so that whoever reads meanwhile finds what is listed.
    std::set<std::filesystem::path> kept;
    for (const auto& [file, bytes] : files) {
        kept.insert(file);
        // A failed write returns before anything old is removed.
        if (Result<> written = WriteFile(file, bytes); !written)
            return written;
    }
    // The files are gathered first, because deleting while the iterator runs leaves open what it
    // will show.
    std::vector<std::filesystem::path> old;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file() && !kept.contains(entry.path()))
            old.push_back(entry.path());
    }
    for (const std::filesystem::path& file : old)
        std::filesystem::remove(file);
    return {};
}

} // namespace Content
