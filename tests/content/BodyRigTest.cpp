#include "authoring/body/BodyActions.h"

#include "authoring/body/PartModel.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

using namespace Content;
using namespace Engine;

namespace {

/// The sample body.
class BodyRigTest : public testing::Test {
protected:
    BodyRigTest() : source(*BodySource::Read(ProgramFolder() / "content-body")), list(*ActionList::Read()) {
        const std::function<void(float)> nobody = [](float) {};
        Progress progress(0, 1, 1, nobody);
        shapes = *ReadShapes(source, progress);
        rig = std::make_unique<BodyRig>(list.limbs, source, shapes);
    }
    const SourceItem& Part(const std::string& name) const {
        return *std::ranges::find(source.Items(), name, &SourceItem::name);
    }
    MeshRef Shape(const std::string& name) const { return shapes.at(Part(name).id); }
    const std::vector<MoveDescription>& Moves(const std::string& action) const {
        return std::ranges::find(list.actions, action, &ActionDescription::id)->moves;
    }
    MeshRef Posed(const std::string& name, const std::string& action, float time) const {
        return rig->Posed(Part(name), Shape(name), Moves(action), time);
    }

    BodySource source;
    ActionList list;
    BodyShapes shapes;
    std::unique_ptr<BodyRig> rig;
};

float Nearest(const Mesh& mesh, const Mesh& other) {
    float nearest = 1;
    for (const MeshVertex& vertex : mesh.Vertices()) {
        for (const MeshVertex& beside : other.Vertices())
            nearest = std::min(nearest, glm::distance(vertex.position, beside.position));
    }
    return nearest;
}

} // namespace

TEST_F(BodyRigTest, BonesKeepTheirShapeAndStayInTheirJoints) {
    const struct {
        const char *action, *bone, *beside;
    } joints[] = {
        {"A03Elbow", "Left ulna", "Left humerus"},
        {"A03Knee", "Left tibia", "Left femur"},
        {"A03Fingers", "Left proximal phalanx of the index finger", "Left second metacarpal bone"},
        {"A03Forearm", "Left radius", "Left humerus"},
        {"A03Walking", "Right tibia", "Right femur"},
    };
    for (const auto& [action, bone, beside] : joints) {
        const float gap = Nearest(*Shape(bone), *Shape(beside));
        for (const float time : {0.0f, 0.25f, 0.5f}) {
            const MeshRef moved = Posed(bone, action, time);
            EXPECT_LT(Nearest(*moved, *Posed(beside, action, time)), gap + 0.006f) << bone << " at " << time;
            const auto length = [](const Mesh& mesh) {
                return glm::distance(mesh.Vertices().front().position, mesh.Vertices().back().position);
            };
            EXPECT_NEAR(length(*moved), length(*Shape(bone)), 0.0001f) << bone;
        }
    }
}

TEST_F(BodyRigTest, ValvesOpenWithinTheirRings) {
    const struct {
        const char* valve;
        float open, closed; // moments of the heartbeat
    } valves[] = {
        {"Mitral valve", 0, 0.5f},
        {"Tricuspid valve", 0, 0.5f},
        {"Aortic valve", 0.5f, 0},
        {"Pulmonary valve", 0.5f, 0},
    };
    const auto width = [](const Mesh& mesh) { return glm::length(mesh.Extent().Size()); };
    const auto way = [&](const Mesh& mesh) { // between the cusps, in parts of the ring's width
        float nearest = 1;
        for (const MeshVertex& vertex : mesh.Vertices())
            nearest = std::min(nearest, glm::distance(vertex.position, mesh.Extent().Center()));
        return nearest / width(mesh);
    };
    for (const auto& [valve, open, closed] : valves) {
        const MeshRef opened = Posed(valve, "A08Valves", open);
        EXPECT_GT(way(*opened), 1.4f * way(*Posed(valve, "A08Valves", closed))) << valve;
        EXPECT_LT(width(*opened), 1.02f * width(*Shape(valve))) << valve;
    }
}

TEST_F(BodyRigTest, AFileBringsTheSkinBack) {
    const SourceItem& part = Part("Left biceps brachii muscle");
    const BodyRig::Skinned skinned = rig->WithSkin(part, *Shape(part.name));
    ASSERT_GT(skinned.bones.size(), 2u);
    EXPECT_EQ(skinned.bones.front(), "S03_LEFT_ARM");
    const Result<MeshRef> read = ReadMesh(ToModelFile({part.name, "muscle", Vector3(0), skinned.mesh}));
    ASSERT_TRUE(read) << read.Why();
    const MeshSkin &written = skinned.mesh->Skin(), &skin = (*read)->Skin();
    ASSERT_EQ(skin.rests.size(), written.rests.size());
    EXPECT_LT(glm::distance(skin.rests.back(), written.rests.back()), 1e-5f);
    ASSERT_EQ(skin.vertices.size(), written.vertices.size());
    for (std::size_t i = 0; i < skin.vertices.size(); ++i) {
        ASSERT_EQ(skin.vertices[i].bones, written.vertices[i].bones);
        int sum = 0;
        for (const std::uint8_t share : skin.vertices[i].shares)
            sum += share;
        ASSERT_EQ(sum, 255);
    }
}
