#include "authoring/body/BodyDocuments.h"

#include "authoring/body/Surfaces.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Engine;

namespace Content {

namespace {

constexpr char PanelOfSkin = '8';

/// Discs and menisci are joints, but stand in the scene with the bones, as spine and knee would float without
/// them.
bool IsBetweenBones(const SourceItem& item) {
    return item.id.starts_with("02") && SurfaceOf(item) == "cartilage";
}

/// In which it stands.
std::string SystemIdOf(const SourceItem& item) {
    return "S" + (IsBetweenBones(item) ? "01" : item.id.substr(0, 2));
}

/// System, sex and region together. Skin as a whole has a region of its own.
std::string SubsystemIdOf(const SourceItem& item) {
    const char sex = item.sex == "Both" ? '0' : item.sex[0];
    const bool isWhole = item.id[2] == 'M' || item.id[2] == 'F';
    return SystemIdOf(item) + sex + (isWhole ? PanelOfSkin : item.id[2]);
}

Gender GenderOf(const SourceItem& item) {
    return item.sex == "Both" ? Gender::SHARED : item.sex == "Male" ? Gender::MALE : Gender::FEMALE;
}

/// The letters of both sexes exchanged at this place; empty if there is none.
std::string InOtherSex(std::string id, std::size_t place) {
    if (id[place] != 'M' && id[place] != 'F')
        return {};
    id[place] = id[place] == 'M' ? 'F' : 'M';
    return id;
}

/// Parts name each other, though the list may only say it once.
std::map<std::string, std::string> FindOpposites(const BodySource& source) {
    std::map<std::string, std::string> opposites;
    for (const SourceItem& item : source.Items()) {
        const std::string other = item.opposite.empty() ? InOtherSex(item.id, 2) : item.opposite;
        if (!item.IsPart() || !source.Find(other))
            continue;
        opposites[item.id] = other;
        opposites.emplace(other, item.id);
    }
    return opposites;
}

std::string Joined(const std::vector<std::string>& ids) {
    std::string joined;
    for (const std::string& id : ids)
        joined += (joined.empty() ? "" : ",") + id;
    return joined;
}

void AddPart(LoadAnatomyData& body, const SourceItem& item, const Vector3& position,
             const std::string& opposite) {
    PartInfo part{PartIdOf(item), ModelAddress(item), position};
    part._SubSystemId = SubsystemIdOf(item);
    part._SystemId = SystemIdOf(item);
    part._Gender = GenderOf(item);
    part._OppositeGenderId = opposite;
    part._FadeAlphaValue = 1;
    part._MaterialName = SurfaceOf(item);
    body._PartInfos.push_back(std::move(part));
}

} // namespace

std::string PartIdOf(const SourceItem& item) { return "N" + item.id; }

std::string ObjectName(const SourceItem& item) { return PartIdOf(item) + "_" + item.name; }

std::string ModelAddress(const SourceItem& part) {
    return "Assets/Models/" + SystemIdOf(part) + "/" + SubsystemIdOf(part) + "/" + PartIdOf(part) + ".glb";
}

DataHolder MakeItemTable(const BodySource& source) {
    std::map<std::string, std::vector<std::string>> children;
    for (const SourceItem& item : source.Items()) {
        const auto above = source.Above(item);
        if (!above.empty() && !item.IsSubpart())
            children[above.front()->id].push_back(item.id);
    }
    DataHolder table;
    for (const SourceItem& item : source.Items()) {
        std::vector<std::string> path = {item.id};
        for (const SourceItem* group : source.Above(item))
            path.push_back(group->id);
        table.DataID.push_back(item.id);
        table.DataName.push_back(item.name);
        table.DataLatin.push_back(item.latin.empty() ? item.name : item.latin);
        table.DataPartOfMaleOrFemale.push_back(item.sex);
        table.DataChild.push_back(Joined(children[item.id]));
        table.DataChildOrder.push_back(Joined(path));
        table.SelectionBelongs.push_back(*FromName<DataHolder::BelongsTo>(item.sex));
    }
    table.DataInfo = table.DataMaxFileName = table.DataDisease =
        std::vector<std::string>(table.DataID.size());
    return table;
}

LoadAnatomyData MakeStructure(const BodySource& source, const PartBounds& bounds) {
    const std::map<std::string, std::string> opposites = FindOpposites(source);
    std::map<std::string, SystemInfo> systems;
    std::map<std::string, SubSystemInfo> subsystems;
    std::map<std::string, std::vector<std::string>> subparts;
    LoadAnatomyData body;
    for (const SourceItem& item : source.Items()) {
        if (item.IsSubpart()) {
            const std::string parent = PartIdOf(*source.Above(item).front());
            subparts[parent].push_back(PartIdOf(item));
            body._SubPartInfos.push_back({PartIdOf(item), parent, 1, 0, SurfaceOf(item)});
        }
        if (!item.IsPart())
            continue;
        const auto opposite = opposites.find(item.id);
        AddPart(body, item, bounds.at(item.id).Center(),
                opposite == opposites.end() ? "" : "N" + opposite->second);
        systems[SystemIdOf(item)]._PartListIds.push_back(PartIdOf(item));
        if (IsBetweenBones(item))
            systems["S02"]._PartListIds.push_back(PartIdOf(item));
        SubSystemInfo& subsystem = subsystems[SubsystemIdOf(item)];
        subsystem._Gender = GenderOf(item);
        subsystem._PartListIds.push_back(PartIdOf(item));
    }
    for (PartInfo& part : body._PartInfos)
        part._SubpartsListIds = subparts[part._Id];
    for (auto& [id, subsystem] : subsystems) {
        subsystem._Id = id;
        subsystem._ParentSystemId = id.substr(0, 3);
        const std::string opposite = InOtherSex(id, 3);
        subsystem._OppositeGenderId = subsystems.contains(opposite) ? opposite : "";
        systems[subsystem._ParentSystemId]._SubsystemListIds.push_back(id);
        body._SubSystemInfos.push_back(subsystem);
    }
    for (auto& [id, system] : systems) {
        system._Id = id;
        body._SystemInfos.push_back(system);
    }
    return body;
}

std::string MakeMuscleLayer(const BodySource& source, int layer) {
    std::string lines;
    for (const SourceItem& item : source.Items()) {
        if (item.IsPart() && item.layer == std::to_string(layer))
            lines += ObjectName(item) + "\n";
    }
    return lines;
}

} // namespace Content
