/*
 * Makes a body with legs and writes it as one model file per part and a table that lists them.
 * ListParts derives each part's identifier and name from its tissue and place; the models are then
 * written in parallel, and AddGroups completes the table with headings for the systems and
 * regions. Until the models are written, row i must belong to part i, which is why the groups come
 * afterwards.
 */
#include "content/body/PartModel.h"
#include "content/drawing/body/Body.h"
#include "content/drawing/shapes/Parallel.h"
#include "engine/Files.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <map>

using namespace Drawing;

namespace {

constexpr float Cell = 0.25f; // centimetres

// A line of the table. The mesh is a file name, and stays empty for a group.
struct Row {
    std::string id, name, mesh;
};

// The two digits that a part's place adds to its identifier, and the word for its side that goes
// before its name.
struct Place {
    char region, side;
    std::string_view name;
};

/// Rough, from the middle of the part.
Place PlaceOf(const Mesh& mesh) {
    // The average of all points, so a densely meshed end draws the middle towards itself. An empty
    // mesh counts as lying at the origin.
    vec3 middle(0);
    for (const vec3& point : mesh.points)
        middle += point / float(mesh.points.size());
    // The body's left is at positive x. Within one centimetre of the middle plane a part belongs
    // to neither side and its name gets no prefix.
    const Place side = middle.x < -1  ? Place{0, '1', "Right "}
                       : middle.x > 1 ? Place{0, '2', "Left "}
                                      : Place{0, '3', ""};
    // The arms are told by their distance from the middle before any height is looked at, since
    // they hang beside the trunk. The heights are then tried from the top down: 150 is neither
    // above 152 nor below 95, so it gives '2', the neck.
    const char region = std::abs(middle.x) > 17 ? '6'
                        : middle.y < 95         ? '7'
                        : middle.y > 152        ? '1'
                        : middle.y > 146        ? '2'
                        : middle.y > 114        ? '3'
                                                : '4';
    return {region, side.side, side.name};
}

// The first two digits of an identifier. Nerves and brain share a system, and a tissue without a
// case of its own counts as skeletal.
constexpr std::string_view SystemOf(Tissue tissue) {
    switch (tissue) {
    case Tissue::Artery:
        return "04";
    case Tissue::Vein:
        return "05";
    case Tissue::Nerve:
    case Tissue::Brain:
        return "07";
    case Tissue::Heart:
        return "08";
    case Tissue::Airway:
        return "09";
    default:
        return "01";
    }
}

// Each code that SystemOf can return needs an entry here, because AddGroups uses the result of its
// search without a check.
constexpr struct {
    std::string_view id, name;
} Systems[] = {{"01", "Skeletal system"}, {"04", "Arterial system"}, {"05", "Venous system"},
               {"07", "Nervous system"},  {"08", "Heart system"},    {"09", "Respiratory system"}};
// The region's digit counts from one, so '7' leads to index 6, the lower limb.
constexpr std::string_view Regions[] = {"head",   "neck",       "thorax",    "abdomen",
                                        "pelvis", "upper limb", "lower limb"};

// The bones are described at positive x, on the left, and mirrored for the right. Each point holds
// a place and, as its fourth number, the radius there.
Parts MakeLegs() {
    const Part thigh{Tube({{{9.2f, 91, -1.5f, 2.2f},
                            {12.2f, 87, -1.2f, 1.9f},
                            {12.6f, 80, 0, 1.4f},
                            {11, 62, 1.2f, 1.3f},
                            {9.4f, 50, 0.2f, 2.3f},
                            {9.2f, 47, -0.3f, 2.9f}}}),
                     Tissue::Bone, "femur"};
    const Part shin{Tube({{{9.2f, 43.6f, -0.6f, 2.9f},
                           {9, 39, -0.6f, 1.8f},
                           {8.4f, 22, -1.8f, 1.1f},
                           {7.8f, 9, -2.6f, 1.7f}}}),
                    Tissue::Bone, "tibia"};
    Parts legs;
    AppendPair(legs, thigh);
    AppendPair(legs, shin);
    return legs;
}

/// The body's meshes count in centimetres, in a right-handed world.
std::string ToFile(const Mesh& mesh, const std::string& name) {
    std::vector<Engine::MeshVertex> vertices;
    // Centimetres become metres, and x changes its sign to get to a left-handed world.
    for (const vec3& point : mesh.points)
        vertices.push_back({point * vec3(-0.01f, 0.01f, 0.01f)});
    std::vector<std::uint32_t> corners;
    // Mirroring along one axis turns the triangles inside out; swapping two corners of each makes
    // them face outwards again.
    for (const glm::uvec3& triangle : mesh.triangles)
        corners.insert(corners.end(), {triangle.x, triangle.z, triangle.y});
    return Content::ToModelFile(
        {name, "", vec3(0),
         std::make_shared<const Engine::Mesh>(vertices, std::vector<Engine::Mesh::Level>{{corners}})});
}

/// Numbers the parts within their groups, and those of one name among themselves.
std::vector<Row> ListParts(const Parts& parts) {
    std::map<std::string, int> members, names;
    std::vector<Row> rows;
    for (const Part& part : parts) {
        const Place place = PlaceOf(part.mesh);
        const std::string group = std::string(SystemOf(part.tissue)) + place.region + place.side;
        char number[8];
        // The counter runs within a group in steps of ten: the first part gets 0010, the second
        // 0020.
        std::snprintf(number, sizeof number, "%04d", ++members[group] * 10);
        std::string id = group + number, name = std::string(place.name) + part.name;
        // The femur has a fixed number instead of a counted one. On the left it becomes 01720190:
        // system 01, region 7, side 2.
        if (part.name == "femur")
            id = group + "0190";
        name[0] = char(std::toupper(name[0]));
        // Names are counted after the side has been added, so a left and a right part don't clash.
        // A second "Left rib" would become "Left rib 2".
        if (const int count = ++names[name]; count > 1)
            name += " " + std::to_string(count);
        rows.push_back({id, name, "N" + id + ".glb"});
    }
    return rows;
}

void AddGroups(std::vector<Row>& rows) {
    // A map, since many parts lead to the same group and each group may be listed only once.
    std::map<std::string, std::string> groups;
    for (const Row& row : rows) {
        const std::string system(
            std::ranges::find(Systems, row.id.substr(0, 2), [](const auto& s) { return s.id; })->name);
        // Part 01720190 yields the groups 01000000, "Skeletal system", and 01700000, "Skeletal
        // system: lower limb".
        groups[row.id.substr(0, 2) + "000000"] = system;
        groups[row.id.substr(0, 3) + "00000"] = system + ": " + std::string(Regions[row.id[2] - '1']);
    }
    for (const auto& [id, name] : groups)
        rows.push_back({id, name, ""});
    // The zeros at its end put a group directly before what belongs to it.
    std::ranges::sort(rows, {}, &Row::id);
}

} // namespace

// Writes the sample body as a folder that the content's builder reads: make-body FOLDER
int main(int count, char** words) {
    if (count != 2) {
        std::fprintf(stderr, "make-body FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = words[1];
    Parts parts = MakeBody(Cell);
    Append(parts, MakeLegs());
    std::vector<Row> rows = ListParts(parts);
    // One slot per part, made beforehand, so that the parallel calls never change the vector
    // itself or share an element.
    std::vector<Engine::Result<>> written(parts.size());
    Parallel(int(parts.size()), [&](int i) {
        const Row& row = rows[std::size_t(i)];
        written[std::size_t(i)] =
            Engine::WriteFile(folder / "meshes" / row.mesh, ToFile(parts[std::size_t(i)].mesh, row.name));
    });
    // This adds and sorts rows, after which their indexes no longer match those of the parts.
    AddGroups(rows);
    std::string list = "id\tname\tsex\tlayer\tmesh\n";
    for (const Row& row : rows)
        list += row.id + "\t" + row.name + "\tBoth\t\t" + row.mesh + "\n";
    written.push_back(Engine::WriteFile(folder / "items.tsv", list));
    // Results are looked at only after everything has been tried; the first failure is told and
    // decides the exit code.
    for (const Engine::Result<>& result : written) {
        if (!result) {
            std::fprintf(stderr, "%s\n", result.Why().c_str());
            return EXIT_FAILURE;
        }
    }
    return EXIT_SUCCESS;
}
