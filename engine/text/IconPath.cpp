/*
 * Reads SVG path data into absolute moves, lines, cubic curves and closings, and draws them
 * through FreeType. Parse takes commands and numbers from a PathText and reduces shorthands,
 * quadratic curves and arcs to those four kinds of step. Draw places the steps on a pixel grid,
 * makes an outline of them with Filled or Stroked, and hands it to Rasterised. PathText only notes
 * bad input, and Parse looks at that note after each command.
 */
#include "engine/text/IconPath.h"

#include "engine/Text.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>
#include <optional>
#include <string>

namespace Engine {

namespace {

using Step = IconPath::Step;
using Kind = IconPath::Step::Kind;

/// Reads the numbers, which may stand without a gap ("1.5.5-2").
class PathText {
public:
    // Views the text without copying it, so the text must outlive the reader.
    explicit PathText(std::string_view text) : _text(text) {}

    /// Null when a number comes next.
    std::optional<char> Command() {
        SkipGaps();
        // Other characters that are no letters give null as well, and are left for the number or
        // flag that is read next.
        if (_text.empty() || !std::isalpha(static_cast<unsigned char>(_text.front())))
            return std::nullopt;
        const char command = _text.front();
        _text.remove_prefix(1);
        return command;
    }
    bool IsAtEnd() {
        SkipGaps();
        return _text.empty();
    }
    float Number() {
        SkipGaps();
        // A sign counts only at the front, so a later one ends the number, as does a second point.
        // "1.5.5-2" gives 1.5, then .5, then -2.
        std::size_t end = _text.starts_with('-') || _text.starts_with('+');
        for (bool point = false; end < _text.size(); ++end) {
            if (_text[end] == '.' && !std::exchange(point, true))
                continue;
            if (!std::isdigit(static_cast<unsigned char>(_text[end])))
                break;
        }
        const std::optional<float> number = ParseFloat(_text.substr(0, end));
        // The mark stays set once a number has failed. The 0 returned here lets the current
        // command finish before Parse gives up.
        _isBroken = _isBroken || !number;
        _text.remove_prefix(end);
        return number.value_or(0);
    }
    /// A single digit, which the next number may follow at once.
    bool Flag() {
        // In "a1 1 0 01.5.5" the flags are 0 and 1, and the end is .5 .5. Number() would have
        // taken "01.5" as one value.
        SkipGaps();
        const bool isFlag = _text.starts_with('0') || _text.starts_with('1');
        const bool flag = _text.starts_with('1');
        _isBroken = _isBroken || !isFlag;
        _text.remove_prefix(isFlag ? 1 : 0);
        return flag;
    }
    bool IsBroken() const { return _isBroken; }

private:
    void SkipGaps() {
        while (!_text.empty() &&
               (_text.front() == ',' || std::isspace(static_cast<unsigned char>(_text.front()))))
            _text.remove_prefix(1);
    }

    std::string_view _text;
    bool _isBroken = false;
};

/// The control of a curve of the third degree for one of the second.
Vector2 Mix(const Vector2& end, const Vector2& control) { return end + (control - end) * (2.0f / 3); }

// With the dot product it gives atan2 the signed angle from a to b.
float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; }

/// An arc of an ellipse, as curves of a quarter at most.
void AddArc(std::vector<Step>& steps, const Vector2& from, Vector2 radii, float degrees, bool large,
            bool sweep, const Vector2& to) {
    radii = glm::abs(radii);
    // These cases would divide by zero in toCircle or normalise a vector without length.
    if (radii.x == 0 || radii.y == 0 || from == to) {
        steps.push_back({Kind::Line, to});
        return;
    }
    const float turn = glm::radians(degrees);
    // glm fills matrices by column, so this is a rotation by `turn`, and its transpose undoes it.
    const glm::mat2 turned(std::cos(turn), std::sin(turn), -std::sin(turn), std::cos(turn));
    // In a space where the ellipse is a circle of radius 1.
    const auto toCircle = [&](const Vector2& point) { return (glm::transpose(turned) * point) / radii; };
    Vector2 a = toCircle(from), b = toCircle(to);
    const float half = glm::length(b - a) / 2;
    // Points more than a diameter apart, which is 2 in this space. Radii of 1 from (0,0) to (4,0)
    // give a half of 2: the radii become 2 and b moves from (4,0) to (2,0), just a diameter away.
    if (half > 1) { // too small to reach: it grows
        radii *= half;
        a /= half;
        b /= half;
    }
    const Vector2 along = glm::normalize(b - a);
    // `half` keeps its old value after growing, so it is capped at 1. The height is then 0 and the
    // centre lies midway between the points.
    const float height = std::sqrt(std::max(0.0f, 1 - std::min(half, 1.0f) * std::min(half, 1.0f)));
    // Two circles pass through both points, and the flags choose one. From (1,0) to (0,1) with
    // radius 1, a small arc with sweep has its centre at (0,0) and turns by 90 degrees. A large
    // one with sweep has it at (1,1) and turns by 270.
    const Vector2 center =
        (a + b) / 2.0f + Vector2(-along.y, along.x) * height * (large == sweep ? -1.0f : 1.0f);
    float angle = std::atan2(Cross(a - center, b - center), glm::dot(a - center, b - center));
    constexpr float Full = 2 * std::numbers::pi_v<float>;
    // atan2 gives the shorter way round. A whole turn is added or taken away where that runs
    // against the wanted direction.
    if (sweep && angle < 0)
        angle += Full;
    if (!sweep && angle > 0)
        angle -= Full;

    // The small deduction keeps a rounding error from adding a piece: 1.00001 quarters stay one.
    // At least one piece is made, so the arc adds a step in any case.
    const int pieces = std::max(1, int(std::ceil(std::abs(angle) / (Full / 4) - 0.001f)));
    const float piece = angle / float(pieces);
    // Length of the control arms on a unit circle, about 0.552 for a quarter. It has the sign of
    // `piece`, so the arms point the right way for both directions.
    const float reach = std::tan(piece / 4) * 4 / 3;
    const auto fromCircle = [&](const Vector2& point) { return turned * (point * radii); };
    Vector2 start = a - center;
    for (int i = 0; i < pieces; ++i) {
        const Vector2 end(start.x * std::cos(piece) - start.y * std::sin(piece),
                          start.x * std::sin(piece) + start.y * std::cos(piece));
        // The last piece ends exactly at `to`, as Parse goes on from there and rounding errors
        // would add up.
        steps.push_back({Kind::Curve, i + 1 == pieces ? to : fromCircle(center + end),
                         fromCircle(center + start + Vector2(-start.y, start.x) * reach),
                         fromCircle(center + end - Vector2(-end.y, end.x) * reach)});
        start = end;
    }
}

FT_Vector OnGrid(const Vector2& point, int pixels) {
    // FreeType counts in 64ths of a pixel with y up. At 24 pixels the scale is 64, and the point
    // (12,0) on the upper edge becomes (768,1536).
    const float scale = float(pixels) * 64 / 24;
    return {std::lround(point.x * scale), std::lround((24 - point.y) * scale)};
}

/// What the rasteriser takes.
struct Outline {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    // The index of the last point of each contour.
    std::vector<short> contours;

    void Add(const FT_Vector& point, char tag) {
        points.push_back(point);
        tags.push_back(tag);
    }
    void EndContour() {
        // Adds nothing when no point has come since the last end, so the first Move makes no empty
        // contour.
        if (!points.empty() && (contours.empty() || contours.back() != short(points.size() - 1)))
            contours.push_back(short(points.size() - 1));
    }
    // Borrows the vectors' memory: this Outline must outlive the result and must not grow
    // meanwhile.
    FT_Outline AsOutline() {
        return {short(contours.size()), short(points.size()), points.data(), tags.data(), contours.data(), 0};
    }
};

Outline Filled(const std::vector<Step>& steps, int pixels) {
    Outline outline;
    for (const Step& step : steps) {
        if (step.kind == Kind::Move)
            outline.EndContour();
        if (step.kind == Kind::Curve) {
            outline.Add(OnGrid(step.control1, pixels), FT_CURVE_TAG_CUBIC);
            outline.Add(OnGrid(step.control2, pixels), FT_CURVE_TAG_CUBIC);
        }
        // A closing needs no point, since FreeType joins a contour's end to its beginning by
        // itself.
        if (step.kind != Kind::Close)
            outline.Add(OnGrid(step.to, pixels), FT_CURVE_TAG_ON);
    }
    outline.EndContour();
    return outline;
}

Outline Stroked(const std::vector<Step>& steps, float stroke, int pixels) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(FreeType(), &stroker) != 0)
        return {};
    // The stroker takes a radius, hence 32 instead of 64. A stroke of 2 at 24 pixels gives 64, one
    // pixel to either side.
    FT_Stroker_Set(stroker, std::lround(stroke * float(pixels) * 32 / 24), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, 0);
    for (std::size_t i = 0; i < steps.size(); ++i) {
        FT_Vector to = OnGrid(steps[i].to, pixels);
        FT_Vector control1 = OnGrid(steps[i].control1, pixels), control2 = OnGrid(steps[i].control2, pixels);
        // Looks ahead to the next Move, because the stroker must be told at the beginning of a
        // subpath whether it stays open.
        const auto end = std::find_if(steps.begin() + std::ptrdiff_t(i) + 1, steps.end(),
                                      [](const Step& step) { return step.kind == Kind::Move; });
        const bool isOpen = (end - 1)->kind != Kind::Close;
        switch (steps[i].kind) {
        case Kind::Move:
            FT_Stroker_BeginSubPath(stroker, &to, isOpen);
            break;
        case Kind::Line:
            FT_Stroker_LineTo(stroker, &to);
            break;
        case Kind::Curve:
            FT_Stroker_CubicTo(stroker, &control1, &control2, &to);
            break;
        // FT_Stroker_EndSubPath draws the line back to the start of a subpath that was begun as
        // closed.
        case Kind::Close:
            break;
        }
        if (steps.begin() + std::ptrdiff_t(i) + 1 == end)
            FT_Stroker_EndSubPath(stroker);
    }
    unsigned points = 0, contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    // Sized by the counts beforehand, as the export writes into these arrays and cannot enlarge
    // them.
    Outline outline{std::vector<FT_Vector>(points), std::vector<char>(points), std::vector<short>(contours)};
    FT_Outline exported = outline.AsOutline();
    exported.n_points = exported.n_contours = 0; // the stroker appends
    FT_Stroker_Export(stroker, &exported);
    FT_Stroker_Done(stroker);
    return outline;
}

} // namespace

Result<IconPath> IconPath::Parse(std::string_view text) {
    IconPath path;
    std::vector<Step>& steps = path.steps;
    PathText input(text);
    Vector2 at(0), start(0);
    char command = 0;
    while (!input.IsAtEnd()) {
        // Without a letter the last command is repeated: "L1 2 3 4" gives two lines.
        const std::optional<char> next = input.Command();
        // Further pairs of numbers behind a move are lines.
        command = next ? *next : command == 'M' ? 'L' : command == 'm' ? 'l' : command;
        const bool isRelative = std::islower(static_cast<unsigned char>(command));
        const Vector2 origin = isRelative ? at : Vector2(0);
        const auto point = [&] {
            // Read in a statement of its own, because the order in which a call's arguments are
            // evaluated is not fixed and x and y could change places.
            const float x = input.Number();
            return origin + Vector2(x, input.Number());
        };
        const bool followsCurve = !steps.empty() && steps.back().kind == Kind::Curve;
        // The last control point reflected through the current point: with `at` (4,4) and a
        // control of (3,2) it is (5,6).
        const Vector2 mirrored = followsCurve ? at + at - steps.back().control2 : at;
        switch (std::toupper(static_cast<unsigned char>(command))) {
        case 'M':
            start = point();
            steps.push_back({Kind::Move, start});
            break;
        case 'L':
            steps.push_back({Kind::Line, point()});
            break;
        case 'H':
            steps.push_back({Kind::Line, {origin.x + input.Number(), at.y}});
            break;
        case 'V':
            steps.push_back({Kind::Line, {at.x, origin.y + input.Number()}});
            break;
        case 'C':
        case 'S': {
            const bool isShort = command == 'S' || command == 's';
            const Vector2 control1 = isShort ? mirrored : point(), control2 = point();
            steps.push_back({Kind::Curve, point(), control1, control2});
            break;
        }
        case 'Q': {
            const Vector2 control = point(), to = point();
            // A quadratic curve from (0,0) over (3,3) to (6,0) gets the cubic controls (2,2) and
            // (4,2).
            steps.push_back({Kind::Curve, to, Mix(at, control), Mix(to, control)});
            break;
        }
        case 'A': {
            const float x = input.Number(), y = input.Number(), degrees = input.Number();
            const bool large = input.Flag(), sweep = input.Flag();
            AddArc(steps, at, {x, y}, degrees, large, sweep, point());
            break;
        }
        case 'Z':
            // Carries the subpath's start, so that `at` returns there and a relative command that
            // follows counts from it.
            steps.push_back({Kind::Close, start});
            break;
        default:
            return Error("A path knows no command \"" + std::string(1, command) + "\"");
        }
        // Each case above adds a step, so front() exists. The first must be a Move, since Stroked
        // begins its subpaths there.
        if (input.IsBroken() || steps.front().kind != Kind::Move)
            return Error("Not the data of a path: " + std::string(text));
        at = steps.back().to;
    }
    return path;
}

Coverage IconPath::Draw(float stroke, int pixels) const {
    // Held in a variable because the FT_Outline passed on points into it.
    Outline outline = stroke > 0 ? Stroked(steps, stroke, pixels) : Filled(steps, pixels);
    return Rasterised(outline.AsOutline());
}

} // namespace Engine
