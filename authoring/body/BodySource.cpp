#include "authoring/body/BodySource.h"

#include "authoring/body/Rows.h"
#include "engine/files/Files.h"

#include <algorithm>

using namespace Engine;

namespace Content {

namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

bool IsId(const std::string& id) {
    const bool isLetter = id.size() == 8 && id[2] >= 'A' && id[2] <= 'Z';
    return id.size() == 8 && std::ranges::all_of(id.substr(0, 2) + id.substr(3), IsDigit) &&
           (isLetter || IsDigit(id[2])) && id >= "01" && id < "16";
}

/// What is wrong with a row, or nothing.
std::string FaultIn(const SourceItem& item) {
    if (!IsId(item.id))
        return "\"" + item.id + "\" is no item's id";
    if (item.name.empty() || (item.name + item.latin + item.definition).find('_') != std::string::npos)
        return item.id + " needs a name, and no text may hold \"_\"";
    if (item.sex != "Both" && item.sex != "Male" && item.sex != "Female")
        return item.id + " is neither Both, Male nor Female";
    if (!item.layer.empty() && (item.layer.size() != 1 || item.layer < "1" || item.layer > "4"))
        return item.id + " lies in no layer from 1 to 4";
    if (item.mesh != std::filesystem::path(item.mesh).filename())
        return item.id + " has its mesh outside the folder";
    return {};
}

} // namespace

Result<BodySource> BodySource::Read(const std::filesystem::path& folder) {
    const Result<std::string> text = ReadFile(folder / "items.tsv");
    if (!text)
        return Error(text.Why());
    BodySource source;
    source._folder = folder;
    int line = 1;
    for (SourceItem& item : ReadRows<SourceItem>(*text)) {
        ++line;
        if (const Result<> added = source.Add(std::move(item)); !added)
            return Error("items.tsv, line " + std::to_string(line) + ": " + added.Why());
    }
    if (const Result<> sound = source.CheckPlaces(); !sound)
        return Error("items.tsv: " + sound.Why());
    Result<std::vector<Landmark>> landmarks = ReadLandmarks(folder / "landmarks.tsv");
    if (!landmarks)
        return Error(landmarks.Why());
    source._landmarks = std::move(*landmarks);
    return source;
}

Result<> BodySource::Add(SourceItem item) {
    if (std::string wrong = FaultIn(item); !wrong.empty())
        return Error(wrong);
    if (Find(item.id))
        return Error(item.id + " is there already");
    // Groups are found by their names.
    if (!_names.insert(item.name).second)
        return Error("\"" + item.name + "\" is the name of two items");
    _byId[item.id] = _items.size();
    _items.push_back(std::move(item));
    return {};
}

Result<> BodySource::CheckPlaces() const {
    for (const SourceItem& item : _items) {
        const std::vector<const SourceItem*> above = Above(item);
        if (above.empty() && !item.id.ends_with("000000"))
            return Error(item.id + " belongs to no group");
        if (item.IsSubpart() && !above.front()->IsPart())
            return Error(item.id + " belongs to no part");
        if (!item.opposite.empty() && (!Find(item.opposite) || !Find(item.opposite)->IsPart()))
            return Error(item.id + " has an opposite that is no part");
    }
    return _items.empty() ? Result<>(Error("nothing is listed")) : Result<>();
}

void BodySource::Complete(const std::map<std::string, KnownItem>& known) {
    for (SourceItem& item : _items) {
        const auto found = known.find(item.name);
        if (found == known.end())
            continue;
        if (item.latin.empty())
            item.latin = found->second.latin;
        if (item.definition.empty())
            item.definition = found->second.definition;
    }
}

const SourceItem* BodySource::Find(const std::string& id) const {
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : &_items[found->second];
}

std::vector<const SourceItem*> BodySource::Above(const SourceItem& item) const {
    std::vector<const SourceItem*> above;
    std::string id = item.id;
    for (std::size_t place = id.size(); place-- > 2;) {
        if (id[place] == '0')
            continue;
        id[place] = '0';
        const SourceItem* group = Find(id);
        const bool isOwnPart = item.IsSubpart() && above.empty();
        if (group && (!group->IsPart() || isOwnPart)) // "01720200" is no group of "01720210"
            above.push_back(group);
    }
    return above;
}

} // namespace Content
