#pragma once

#include "authoring/body/BodyShapes.h"
#include "engine/files/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace Content {

/// A block between two corners, in centimetres.
inline Engine::MeshRef Block(const Engine::Vector3& low, const Engine::Vector3& high) {
    std::vector<Engine::MeshVertex> vertices;
    for (int i = 0; i < 8; ++i)
        vertices.push_back({glm::mix(low, high, Engine::Vector3(i & 1, i >> 1 & 1, i >> 2)) / 100.0f});
    return std::make_shared<const Engine::Mesh>(
        vertices, std::vector<std::uint32_t>{0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                             2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5});
}

struct Piece {
    std::string id, name;
    Engine::Vector3 low, high;
    std::string layer{}; // of muscles
};

/// A body of blocks.
struct BlockBody {
    Engine::Result<BodySource> source = Engine::Error("not made yet");
    BodyShapes shapes;

    explicit BlockBody(const std::vector<Piece>& pieces) {
        const TemporaryFolder folder;
        std::string list = "id\tname\tsex\tmesh\tlayer\n";
        for (const char* system : {"01", "02", "03", "04", "05", "08", "11"})
            list += std::string(system) + "000000\tSystem " + system + "\tBoth\t\t\n";
        for (const Piece& piece : pieces) {
            list += piece.id + "\t" + piece.name + "\tBoth\tblock.glb\t" + piece.layer + "\n";
            shapes[piece.id] = Block(piece.low, piece.high);
        }
        EXPECT_TRUE(Engine::WriteFile(folder / "items.tsv", list));
        source = BodySource::Read(folder.Path());
        EXPECT_TRUE(source) << source.Why();
    }
};

} // namespace Content
