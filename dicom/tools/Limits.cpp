/*
 * Reads from the tool data of a scene just the lists whose sizes matter and compares them with the
 * limits. A single entry with too much in it is enough for a yes.
 */
#include "dicom/tools/Limits.h"

#include "engine/files/Json.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace Engine;

namespace Brantor::Tools::VolumeLimits {

namespace {

// Serves for pins and measurements alike; of the latter only the number counts.
struct PinText {
    std::string _PinText;
    RECORD(PinText, _PinText)
};
struct Points {
    std::vector<Vector3> _PaintPoints;
    RECORD(Points, _PaintPoints)
};
/// Of one of the tools; the others' lists are empty.
struct Marks {
    std::vector<PinText> _Pins, _DistancePairs;
    std::vector<Points> _Paintings;
    RECORD(Marks, _Pins, _DistancePairs, _Paintings)

    bool AreTooMany() const {
        // Summed over the lines of an entry: 100 lines of 1000 points just pass, and one point
        // more is too many.
        std::size_t points = 0;
        for (const Points& line : _Paintings)
            points += line._PaintPoints.size();
        return _Pins.size() > Pins || _DistancePairs.size() > Distances || _Paintings.size() > Lines ||
               points > LinePoints ||
               std::ranges::any_of(_Pins, [](const PinText& pin) { return pin._PinText.size() > TextOfPin; });
    }
};

} // namespace

bool AreExceeded(std::string_view toolData) {
    const Result<JsonDocument> document = JsonDocument::Parse(toolData);
    // Text that can't be parsed, or isn't a list, counts as no tools. The loop then doesn't touch
    // the document, and the answer is no.
    const std::size_t tools =
        document && document->Root().GetKind() == JsonValue::Kind::List ? document->Root().Size() : 0;
    for (std::size_t i = 0; i < tools; ++i) {
        Marks marks;
        Json::Read(document->Root().At(i), marks);
        if (marks.AreTooMany())
            return true;
    }
    return false;
}

} // namespace Brantor::Tools::VolumeLimits
