#include "ultrasound/Cavities.h"

#include <algorithm>
#include <vector>

namespace Brantor::Ultrasound {

namespace {

constexpr float MostlyClosed = 0.6f; // of the way around
constexpr int Narrow = 5;            // pixels; an opening like this leads nowhere

/// Pixels side by side that show the same part.
struct Run {
    int begin, end;
    std::uint16_t part;
    int region; // of the envelope; -1: of another part
};

/// Areas of the envelope that hang together.
class Regions {
public:
    int Add() {
        _regions.push_back({int(_regions.size())});
        return int(_regions.size()) - 1;
    }
    void Join(int a, int b) {
        a = Root(a), b = Root(b);
        if (a == b)
            return;
        Region &kept = _regions[a], &joined = _regions[b];
        joined.root = a;
        kept.border += joined.border;
        kept.closed += joined.closed;
        if (joined.longest > kept.longest)
            kept.longest = joined.longest, kept.around = joined.around;
    }
    void AddBorder(int region, int length, std::uint16_t part, bool isHollow) {
        Region& bordering = _regions[Root(region)];
        bordering.border += length;
        if (!isHollow)
            return;
        bordering.closed += length;
        if (length > bordering.longest)
            bordering.longest = length, bordering.around = part;
    }
    /// The part that has this region in it, or none.
    std::uint16_t Around(int region) {
        const Region& found = _regions[Root(region)];
        const bool isCavity = float(found.closed) > MostlyClosed * float(found.border);
        return isCavity ? found.around : PartPicture::None;
    }

private:
    struct Region {
        int root;
        int border = 0, closed = 0; // pixels of the way around; those along hollow parts
        int longest = 0;            // piece of it along one part
        std::uint16_t around = PartPicture::None;
    };

    int Root(int region) {
        while (_regions[region].root != region)
            region = _regions[region].root = _regions[_regions[region].root].root;
        return region;
    }

    std::vector<Region> _regions;
};

} // namespace

void FillCavities(PartPicture& picture, std::span<const CutPart> parts) {
    const auto isHollow = [parts](std::uint16_t part) {
        return part != PartPicture::None && parts[part].isHollow;
    };
    Regions regions;
    const auto touch = [&](const Run& a, const Run& b, int length) {
        if (a.region >= 0 && b.region >= 0) {
            if (length > Narrow)
                regions.Join(a.region, b.region);
        }
        else if (a.region >= 0)
            regions.AddBorder(a.region, length, b.part, isHollow(b.part));
        else if (b.region >= 0)
            regions.AddBorder(b.region, length, a.part, isHollow(a.part));
    };

    std::vector<Run> runs;
    std::vector<std::size_t> rows{0}; // where each begins
    for (int y = 0; y < picture.height; ++y) {
        const std::uint16_t* row = &picture.parts[std::size_t(y) * picture.width];
        const std::size_t first = runs.size();
        for (int x = 0; x < picture.width;) {
            const int begin = x;
            while (x < picture.width && row[x] == row[begin])
                ++x;
            const bool isEnvelope = row[begin] != PartPicture::None && parts[row[begin]].isEnvelope;
            runs.push_back({begin, x, row[begin], isEnvelope ? regions.Add() : -1});
            if (begin > 0)
                touch(runs[runs.size() - 2], runs.back(), 1);
        }
        for (std::size_t above = y > 0 ? rows[y - 1] : first, here = first;
             above < first && here < runs.size();) {
            const int end = std::min(runs[above].end, runs[here].end);
            touch(runs[above], runs[here], end - std::max(runs[above].begin, runs[here].begin));
            const bool aboveEnds = runs[above].end == end, hereEnds = runs[here].end == end;
            above += aboveEnds, here += hereEnds;
        }
        rows.push_back(runs.size());
    }

    for (int y = 0; y < picture.height; ++y) {
        std::uint16_t* row = &picture.parts[std::size_t(y) * picture.width];
        for (std::size_t i = rows[y]; i < rows[y + 1]; ++i) {
            const std::uint16_t around =
                runs[i].region < 0 ? PartPicture::None : regions.Around(runs[i].region);
            if (around != PartPicture::None)
                std::fill(row + runs[i].begin, row + runs[i].end,
                          std::uint16_t(around | PartPicture::Inside));
        }
    }
}

} // namespace Brantor::Ultrasound
