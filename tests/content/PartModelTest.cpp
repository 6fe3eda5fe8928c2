/*
 * Takes tiny meshes through Smoothed and the steps after it, and checks what must survive: normals
 * that follow their faces up to a sharp edge, and the paint and fibre of each corner once written
 * to a file and read back.
 */
#include "authoring/body/PartModel.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(PartModel, AThinSheetIsLitEvenlyUpToItsEdge) {
    // A square that bulges 1 mm to either side and whose two faces share their corners. One normal
    // averaged over both would point sideways there, and the rim would be lit differently from the
    // rest.
    constexpr float Half = 0.05f, HalfThickness = 0.001f;
    std::vector<MeshVertex> places = {{.position = {0, 0, HalfThickness}},
                                      {.position = {0, 0, -HalfThickness}}};
    for (const Vector2& corner : {Vector2(-Half), Vector2(Half, -Half), Vector2(Half), Vector2(-Half, Half)})
        places.push_back({.position = Vector3(corner, 0)});
    const std::vector<std::uint32_t> bothFaces = {0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 2,
                                                  1, 3, 2, 1, 4, 3, 1, 5, 4, 1, 2, 5};
    const MeshRef smooth = Content::Smoothed(Mesh(places, bothFaces));

    for (const MeshRef& sheet :
         {Content::Finished(*smooth), Content::WithEdges(*smooth)}) { // near, in pictures
        const std::vector<MeshVertex>& vertices = sheet->Vertices();
        const std::vector<std::uint32_t>& finest = sheet->Levels().front().corners;
        for (std::size_t i = 0; i < finest.size(); i += 3) {
            const Vector3 a = vertices[finest[i]].position;
            const Vector3 facing = glm::normalize(
                glm::cross(vertices[finest[i + 1]].position - a, vertices[finest[i + 2]].position - a));
            // 0.9 allows about 26 degrees between normal and face.
            for (std::size_t corner = i; corner < i + 3; ++corner)
                EXPECT_GT(glm::dot(vertices[finest[corner]].Normal(), facing), 0.9f);
        }
    }
}

TEST(PartModel, APlaceKeepsItsColorAndFibreInTheFile) {
    std::vector<MeshVertex> corners = {
        {.position = {0, 0, 0}}, {.position = {1, 0, 0}}, {.position = {0, 1, 0}}};
    corners[1].paint = {200, 100, 50, 255};
    corners[1].fibre = 70;
    const MeshRef part = Content::Finished(*Content::Smoothed(Mesh(corners, {0, 1, 2})));
    const Result<MeshRef> read = ReadMesh(Content::ToModelFile({"N01720190", "bone", Vector3(0), part}));
    ASSERT_TRUE(read) << read.Why();
    for (const MeshVertex& vertex : (*read)->Vertices()) {
        // Matched by place and not by index, so the order in the file doesn't matter; only corner
        // 1 has x above 0.
        const MeshVertex& corner = corners[vertex.position.x > 0 ? 1 : 0];
        EXPECT_EQ(vertex.paint, corner.paint);
        EXPECT_EQ(vertex.fibre, corner.fibre);
    }
}
