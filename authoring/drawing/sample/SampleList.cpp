#include "authoring/drawing/sample/SampleList.h"

#include "authoring/body/Sides.h"
#include "engine/Text.h"

#include <algorithm>

namespace Drawing {

using Content::OnRight;
using Content::SourceItem;

namespace {

constexpr std::size_t SideDigit = 3;

SourceItem Mirrored(SourceItem item) {
    item.id[SideDigit] = '1';
    item.name = OnRight(item.name);
    item.latin = OnRight(item.latin);
    if (!item.mesh.empty())
        item.mesh = MeshFileOf(item.id);
    if (!item.opposite.empty())
        item.opposite[SideDigit] = '1';
    return item;
}

/// The letters that all members' ids begin with.
std::string GroupOf(const std::string& id) { return id.substr(0, id.find_last_not_of('0') + 1); }

/// Metres, to a tenth of a millimetre.
std::string ToText(float value) { return Engine::ToText(std::round(value * 1e4f) / 1e4f); }

std::string ToText(const vec3& vector) {
    return ToText(vector.x) + " " + ToText(vector.y) + " " + ToText(vector.z);
}

bool HasMembers(const SourceItem& group, const std::set<std::string>& drawn) {
    const auto first = drawn.lower_bound(group.id);
    return first != drawn.end() && first->starts_with(GroupOf(group.id));
}

} // namespace

std::string MeshFileOf(const std::string& id) { return "N" + id + ".glb"; }

Engine::Result<std::string> ListSample(const Content::BodySource& table, const std::set<std::string>& drawn,
                                       Extent extent) {
    std::vector<SourceItem> items = table.Items();
    for (const SourceItem& item : table.Items()) {
        const SourceItem other = Mirrored(item);
        const bool isDrawn = item.mesh.empty() ? HasMembers(other, drawn) : drawn.contains(other.id);
        if (item.id[SideDigit] == '2' && isDrawn && !table.Find(other.id))
            items.push_back(other);
    }
    std::ranges::sort(items, {}, &SourceItem::id);

    std::set<std::string> missing = drawn;
    std::string list = "id\tname\tsex\tlayer\tmesh\tlatin\tdefinition\tsurface\topposite\n", faults;
    for (const SourceItem& item : items) {
        if (!item.mesh.empty() && missing.erase(item.id) == 0) {
            if (extent == Extent::Whole)
                faults += "\n" + item.id + " " + item.name + " isn't drawn";
            continue;
        }
        for (const auto* value : {&item.id, &item.name, &item.sex, &item.layer, &item.mesh, &item.latin,
                                  &item.definition, &item.surface})
            list += *value + "\t";
        list += item.opposite + "\n";
    }
    for (const std::string& id : missing)
        faults += "\n" + id + " is drawn but not listed";
    return faults.empty() ? Engine::Result<std::string>(list) : Engine::Error("The sample body:" + faults);
}

std::string ListLandmarks(const Parts& parts) {
    constexpr float Metre = 0.01f;
    std::string list = "part\tregion\tfrom\tto\treach\tfacing\n";
    for (const Part& part : parts) {
        for (const auto& [region, from, to, reach, facing] : part.landmarks)
            list += part.id + "\t" + std::string(region) + "\t" + ToText(from * Metre) + "\t" +
                    ToText(to * Metre) + "\t" + ToText(reach * Metre) + "\t" + ToText(facing) + "\n";
    }
    return list;
}

} // namespace Drawing
