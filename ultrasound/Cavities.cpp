/*
 * Looks for areas of the envelope that hollow parts mostly surround and repaints them as the
 * inside of one of those parts. A first pass splits the rows into runs of equal pixels, gives each
 * envelope run a region of its own, and joins regions or counts their borders where runs touch.
 * Only when the whole picture is counted can FindCavities weigh the borders, and only then does a
 * second pass paint. The picture isn't changed while it is still being read.
 */
#include "ultrasound/Cavities.h"

#include <algorithm>
#include <tuple>
#include <utility>
#include <vector>

namespace Brantor::Ultrasound {

namespace {

constexpr float MostlyClosed = 0.6f; // of the way around
// Six shared pixels join two runs. Five or fewer don't, and count as no border either.
constexpr int Narrow = 5;            // pixels; an opening like this leads nowhere

/// Pixels side by side that show the same part.
struct Run {
    int begin, end;
    std::uint16_t part;
    int region; // of the envelope; -1: of another part
};

/// Areas of the envelope that hang together, and what lies around them.
class Regions {
public:
    explicit Regions(std::span<const CutPart> parts) : _parts(parts) {}

    int Add() {
        _regions.push_back({int(_regions.size()), 0, PartPicture::None});
        return int(_regions.size()) - 1;
    }
    void Touch(const Run& a, const Run& b, int length) {
        if (a.region >= 0 && b.region >= 0) {
            if (length > Narrow)
                Join(a.region, b.region);
        } else if (a.region >= 0) {
            AddBorder(a.region, b.part, length);
        } else if (b.region >= 0) {
            AddBorder(b.region, a.part, length);
        }
    }
    /// Of the picture: nobody knows what lies behind it.
    void AddEdge(const Run& run, int length) {
        if (run.region >= 0)
            AddBorder(run.region, PartPicture::None, length);
    }
    /// Once all is known, and before `Around`.
    void FindCavities() {
        // Contacts carry the region their run began with; since then it may have been joined to
        // others, so its root is looked up now. What touches a part in a cavity is moved to a sum
        // that helps every filling, which leaves that contact a length of 0.
        for (Contact& contact : _contacts) {
            contact.region = Root(contact.region);
            Region& region = _regions[contact.region];
            region.hollow += contact.length;
            if (_parts[contact.part].isInCavity)
                region.closedByAll += std::exchange(contact.length, 0);
        }
        // If all hollow parts together don't close a region, no single filling can.
        std::erase_if(_contacts, [this](const Contact& contact) {
            return !IsMostly(_regions[contact.region].hollow, contact.region);
        });
        // Brings the contacts of one filling together, with the longest last, so that its part is
        // the one that stays in `around`.
        std::ranges::sort(_contacts, {}, [](const Contact& contact) {
            return std::tuple(contact.region, contact.filling, contact.length);
        });
        int closed = 0;
        for (std::size_t i = 0; i < _contacts.size(); ++i) {
            const Contact& contact = _contacts[i];
            const bool isFirst = i == 0 || _contacts[i - 1].region != contact.region ||
                                 _contacts[i - 1].filling != contact.filling;
            // With a border of 100, 20 of it closed for all, and contacts of 15 and 30, the sum
            // goes to 35 and then 65. Only 65 is over 60, so the second contact's part is taken. A
            // contact of length 0 gets in only where there is none yet.
            closed = (isFirst ? _regions[contact.region].closedByAll : closed) + contact.length;
            std::uint16_t& around = _regions[contact.region].around;
            if (IsMostly(closed, contact.region) && (contact.length > 0 || around == PartPicture::None))
                around = contact.part;
        }
    }
    /// The part that has this region in it, or none.
    std::uint16_t Around(int region) { return _regions[Root(region)].around; }

private:
    struct Region {
        int root;
        int border; // pixels of the way around
        std::uint16_t around;
        int hollow = 0;      // pixels of its border with hollow parts
        int closedByAll = 0; // those of them that count for each filling
    };
    /// With a hollow part.
    struct Contact {
        int region;
        std::uint32_t filling;
        int length;
        std::uint16_t part;
    };

    bool IsMostly(int pixels, int region) const {
        return float(pixels) > MostlyClosed * float(_regions[region].border);
    }
    int Root(int region) {
        // Shortens the path while walking it, so later searches are quick.
        while (_regions[region].root != region)
            region = _regions[region].root = _regions[_regions[region].root].root;
        return region;
    }
    void Join(int a, int b) {
        const int kept = Root(a), joined = Root(b);
        // Adding a region to itself would double its border. The other sums are still 0 here, as
        // FindCavities fills them after the last join.
        if (kept == joined)
            return;
        _regions[joined].root = kept;
        _regions[kept].border += _regions[joined].border;
    }
    void AddBorder(int region, std::uint16_t part, int length) {
        _regions[Root(region)].border += length;
        // Has to come before the bit is cleared: `None` without it would look like a part's
        // number. The border still counts, so open surroundings speak against a cavity.
        if (part == PartPicture::None)
            return;
        part &= std::uint16_t(~PartPicture::Inside);
        if (_parts[part].filling != 0)
            _contacts.push_back({region, _parts[part].filling, length, part});
    }

    std::span<const CutPart> _parts;
    std::vector<Region> _regions;
    std::vector<Contact> _contacts;
};

} // namespace

void FillCavities(PartPicture& picture, std::span<const CutPart> parts) {
    Regions regions(parts);
    std::vector<Run> runs;
    std::vector<std::size_t> rows{0}; // where each begins
    for (int y = 0; y < picture.height; ++y) {
        const std::size_t first = runs.size();
        picture.EachRun(y, [&](int begin, int end, std::uint16_t part) {
            // `None` has the `Inside` bit too, so this test also keeps it from being used as an
            // index.
            const bool isEnvelope = (part & PartPicture::Inside) == 0 && parts[part].isEnvelope;
            runs.push_back({begin, end, part, isEnvelope ? regions.Add() : -1});
            if (begin > 0)
                regions.Touch(runs[runs.size() - 2], runs.back(), 1);
            const bool isAtEdge = y == 0 || y + 1 == picture.height;
            // One pixel for each side of the picture that the run reaches, and its whole length in
            // the top or bottom row.
            regions.AddEdge(runs.back(),
                            (begin == 0) + (end == picture.width) + (isAtEdge ? end - begin : 0));
        });
        // Walks both rows at once and steps on in whichever run ends first, or in both. Runs 0 to
        // 6 and 4 to 10 share two pixels; then the upper row moves on. The top row has nothing
        // above it, so the loop doesn't start.
        for (std::size_t above = y > 0 ? rows[y - 1] : first, here = first; above < first;) {
            const Run &upper = runs[above], &lower = runs[here];
            const int end = std::min(upper.end, lower.end);
            regions.Touch(upper, lower, end - std::max(upper.begin, lower.begin));
            above += upper.end == end;
            here += lower.end == end;
        }
        rows.push_back(runs.size());
    }
    regions.FindCavities();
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
