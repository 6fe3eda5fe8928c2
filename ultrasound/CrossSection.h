#pragma once

#include "engine/Math.h"
#include "ultrasound/WeldedMesh.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <vector>

namespace Brantor::Ultrasound {

/// An area of a plane: what a picture shows of it.
struct PlaneArea {
    Engine::Vector3 middle{0};
    Engine::Vector3 right{1, 0, 0}, up{0, 1, 0}; // of length 1, at a right angle
    Engine::Vector2 halfSize{0};                 // in metres

    friend bool operator==(const PlaneArea&, const PlaneArea&) = default;
};

/// A part that may be cut.
struct CutPart {
    std::shared_ptr<const WeldedMesh> mesh;
    Engine::Matrix4 toWorld{1};
    bool isEnvelope = false;   // lies under all others
    std::uint32_t filling = 0; // of its cavity: a colour, the same one for parts that share it; 0: no cavity
    /// It closes its surface together with those before it, and is seen as the first of them.
    bool isFurtherPiece = false;
    bool isInCavity = false; // as a valve, which has blood on both sides, be it the heart's or an artery's
    /// The corners of its extent stand here too: most parts are far from the plane, so nothing more is read.
    Engine::Vector3 low = mesh->extent.low, high = mesh->extent.high;

    friend bool operator==(const CutPart&, const CutPart&) = default;
};

/// The number of the part at each pixel, in rows from the top; `None` where there is none. `Inside` joins it
/// in the cavity of a hollow part.
struct PartPicture {
    static constexpr std::uint16_t None = 0xffff, Inside = 0x8000;

    int width = 0, height = 0;
    std::vector<std::uint16_t> parts;

    /// Four pixels that lie side by side, the first one in the lowest bits.
    static std::uint64_t FourAt(const std::uint16_t* pixels) {
        std::uint64_t four;
        std::memcpy(&four, pixels, sizeof four);
        return four;
    }
    /// Calls `visit(begin, end, part)` for pixels of a row that lie side by side and are the same.
    template <class Visit> void EachRun(int row, const Visit& visit) const;
};

/// Parts cut by a plane. Small sections lie on large ones, as a vessel in its muscle does.
class CrossSection {
public:
    /// Takes what lies within any of these areas, which share a plane.
    void Cut(std::span<const CutPart> parts, std::span<const PlaneArea> areas);
    /// Fills a picture of this size with one of them.
    void Paint(const PlaneArea& area, PartPicture& picture);

private:
    /// With the part on one side of it, the same for all of a part's lines.
    struct Line {
        Engine::Vector2 from, to;
        bool isOfCavity = false;
    };
    /// Where the plane meets an edge of a part, and where a round pipe looks there; 0: it isn't one.
    struct Met {
        Engine::Vector2 place, outwards{0};
    };
    struct Section {
        std::uint16_t part;
        bool isEnvelope;
        std::size_t first, end; // of its lines
        float area;             // with its cavities
    };
    struct Crossing {
        float x;
        int direction;
    };

    /// A part with its further pieces.
    void Cut(std::span<const CutPart> pieces, const Engine::Matrix4& intoPlane,
             std::span<const Engine::Box> shown);
    void Cut(const WeldedMesh& mesh, const Engine::Matrix4& toPlane);
    /// Through one triangle; bent on a pipe.
    void AddLine(const Met& from, const Met& to);
    /// Finds the outlines that run the other way round than the largest one.
    static void MarkCavities(std::span<Line> lines);
    static float AreaOf(std::span<const Line> lines);
    void Cross(const Engine::Vector2& from, const Engine::Vector2& to);
    void Fill(std::uint16_t part, PartPicture& picture);

    PlaneArea _plane; // in which the lines' numbers count
    std::vector<Line> _lines;
    std::vector<Section> _sections; // in the order in which they are painted
    // Of the present part. There are no outlines: where a row meets the lines tells what is inside, also in
    // meshes with holes in them or with edges that more than two triangles share.
    std::vector<std::vector<Crossing>> _rows;
    int _firstRow = 0, _endRow = 0;
};

template <class Visit> void PartPicture::EachRun(int row, const Visit& visit) const {
    const std::uint16_t* pixels = &parts[std::size_t(row) * width];
    for (int begin = 0, end = 0; begin < width; begin = end) {
        std::uint64_t borders = 0; // of four pixels with their right neighbours
        for (; end + 4 < width && borders == 0; end += 4)
            borders = FourAt(pixels + end) ^ FourAt(pixels + end + 1);
        if (borders != 0)
            end += std::countr_zero(borders) / 16 - 3;
        else
            end = int(std::find_if(pixels + end, pixels + width,
                                   [&](std::uint16_t part) { return part != pixels[begin]; }) -
                      pixels);
        visit(begin, end, pixels[begin]);
    }
}

} // namespace Brantor::Ultrasound
