#include "authoring/body/RegionalViews.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;

namespace Content {

namespace {

constexpr std::string_view Skeleton = "01", FirstInnerOrgan = "08", Skin = "15";
constexpr float HalfView = 10 * std::numbers::pi_v<float> / 180; // of the camera, vertically
/// Windows lie over the screen's sides.
constexpr float FreeWidth = 1.2f, Margin = 1.15f, Furthest = 5.4f;

bool IsRegion(const SourceItem& item) {
    return item.mesh.empty() && item.id[2] >= '1' && item.id[2] <= '7' && item.id.ends_with("00000");
}

/// The region's bones show where things lie. They stand as glass before the organs that they protect.
void AddBones(const BodySource& source, const PartBounds& bounds, const SourceItem& group,
              std::vector<std::string>& parts, Box& area) {
    const bool isGlass = group.id >= FirstInnerOrgan;
    for (const SourceItem& item : source.Items()) {
        if (!item.IsPart() || !item.id.starts_with(Skeleton) || item.id[2] != group.id[2] ||
            item.sex != "Both")
            continue;
        parts.push_back(PartIdOf(item) + (isGlass ? ",True" : ",False"));
        if (!isGlass)
            area.Add(bounds.at(item.id));
    }
}

/// Without parts where this sex has none of its own.
RegionalView MakeView(const BodySource& source, const PartBounds& bounds, const SourceItem& group,
                      std::string_view sex) {
    RegionalView view{group.id, group.name, group.latin.empty() ? group.name : group.latin, {}};
    view.content.ModelRotation = Quaternion(1, 0, 0, 0);
    Box area;
    bool hasOwn = false;
    for (const SourceItem& item : source.Items()) {
        const bool isInside = item.IsPart() && item.id.starts_with(group.id.substr(0, 3));
        if (!isInside || (item.sex != "Both" && item.sex != sex))
            continue;
        view.content.Parts.push_back(PartIdOf(item) + ",False");
        area.Add(bounds.at(item.id));
        hasOwn = hasOwn || item.sex == sex;
    }
    if (area.IsEmpty() || (sex == "Female" && !hasOwn)) {
        view.content.Parts.clear();
        return view;
    }
    if (!group.id.starts_with(Skeleton) && !group.id.starts_with(Skin))
        AddBones(source, bounds, group, view.content.Parts, area);
    view.content.CameraPosition = CameraBefore(area) + Vector3(0, BodyOffset, 0);
    view.content.CameraPosition.z = std::min(view.content.CameraPosition.z, Furthest);
    return view;
}

} // namespace

Vector3 CameraBefore(const Box& area) {
    const Vector3 size = area.Size(), center = area.Center();
    const float half = std::max(size.y, size.x / FreeWidth) / 2 * Margin;
    const float distance = area.high.z + half / std::tan(HalfView);
    return {center.x, center.y, distance};
}

std::vector<RegionalView> MakeRegionalViews(const BodySource& source, const PartBounds& bounds) {
    std::vector<RegionalView> views;
    for (const SourceItem& group : source.Items()) {
        if (!IsRegion(group))
            continue;
        if (RegionalView view = MakeView(source, bounds, group, "Male"); !view.content.Parts.empty())
            views.push_back(std::move(view));
        if (RegionalView view = MakeView(source, bounds, group, "Female"); !view.content.Parts.empty()) {
            view.id += "F";
            view.name += " (female)";
            view.latin += " (femininum)";
            views.push_back(std::move(view));
        }
    }
    return views;
}

} // namespace Content
