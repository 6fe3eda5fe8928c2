/*
 * Makes finished views out of descriptions: which parts are shown, whole, cut or faded, how the
 * body is turned, where the camera stands and which area a small picture shows. ViewList::Read
 * adds a mirrored fellow to views of the left. MakeRegionalViews then picks the parts of each view
 * through Chosen, skips views that the body can't fill, and lets MakeView frame the rest. Only
 * after that does AddBetween follow, because it looks up how the bones were entered. A part is
 * entered once and its first entry stays, so the order of the calls decides how it looks.
 */
#include "authoring/body/RegionalViews.h"

#include "anatomy/SavedPart.h"
#include "authoring/body/BetweenBones.h"
#include "authoring/body/BodyDocuments.h"
#include "authoring/body/JointFit.h"
#include "authoring/body/Sides.h"
#include "authoring/body/ViewPainter.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/files/Embedded.h"

#include <algorithm>
#include <cctype>
#include <cmath>

using namespace Engine;

namespace Content {

namespace {

// What is free between the windows around the region, in halves of the screen's height.
constexpr float GapWidth = 0.56f, GapHeight = 0.84f;

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    // As unsigned, since tolower isn't defined for negative values, which the bytes of other than
    // plain letters can have.
    std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return lower;
}

// A dot in the beginning stands for any one character: "A.1" fits "AB12", but not "AB2".
bool BeginsLike(const std::string& id, std::string_view beginning) {
    return id.size() >= beginning.size() &&
           std::ranges::equal(beginning, std::string_view(id).substr(0, beginning.size()),
                              [](char wanted, char is) { return wanted == '.' || wanted == is; });
}

/// One of the words, given as "humer, ulna".
bool HasWord(const std::string& name, std::string_view words) {
    // The space in front lets a word match only where one begins: "humer" is found in "Left
    // humerus", but "bula" isn't found in "Left fibula". An empty list matches nothing.
    const std::string text = " " + LowerCase(name);
    return std::ranges::any_of(Split(words, ','), [&](std::string_view word) {
        return !Trimmed(word).empty() && text.find(" " + LowerCase(Trimmed(word))) != std::string::npos;
    });
}

PartChoice OnOtherSide(PartChoice choice) {
    std::string ids;
    for (const std::string_view beginning : Split(choice.ids, ' ')) {
        std::string id(beginning);
        // A beginning too short to tell the side, or with something else in that place, stays as
        // it is.
        if (id.size() > SidePlace && id[SidePlace] == LeftSide)
            id[SidePlace] = RightSide;
        ids += (ids.empty() ? "" : " ") + id;
    }
    return {ids, OnRight(choice.names), OnRight(choice.without)};
}

/// The parts of one body for one view.
class Chosen {
public:
    // Keeps references only, so all three must outlive it.
    Chosen(const ViewDescription& view, const BodySource& source, const BodyShapes& shapes)
        : _view(view), _source(source), _shapes(shapes) {}

    // In the order of the source, and each part once, even if several of the choices hold it.
    std::vector<const SourceItem*> Parts(const std::vector<PartChoice>& choices) const {
        std::vector<const SourceItem*> parts;
        for (const SourceItem& item : _source.Items()) {
            if (item.IsPart() && IsOfSex(item) &&
                std::ranges::any_of(choices, [&](const PartChoice& choice) { return choice.Holds(item); }))
                parts.push_back(&item);
        }
        return parts;
    }

    /// It has all that the view is about, and where that is of one sex, something that only this one has.
    bool IsComplete() const {
        // Each single choice has to find something; one that finds nothing makes the view
        // incomplete. So does an empty list, as then no part is its own.
        const auto isThere = [&](const PartChoice& choice) { return !Parts({choice}).empty(); };
        const auto isOwn = [&](const SourceItem* part) { return part->sex == _view.sex; };
        return std::ranges::all_of(_view.about, isThere) && std::ranges::any_of(Parts(_view.about), isOwn);
    }

    /// Of all their vertices, in the body that is turned.
    std::vector<Vector3> Places(const std::vector<PartChoice>& choices, const Quaternion& turn) const {
        std::vector<Vector3> places;
        for (const SourceItem* part : Parts(choices)) {
            for (const Vector3& place : PlacesOf(*part))
                places.push_back(turn * place);
        }
        return places;
    }
    std::vector<Vector3> PlacesOf(const SourceItem& part) const {
        std::vector<Vector3> places;
        for (const MeshRef& mesh : ShapesOf(part.id, _shapes)) {
            for (const MeshVertex& vertex : mesh->Vertices())
                places.push_back(vertex.position);
        }
        return places;
    }

private:
    bool IsOfSex(const SourceItem& item) const {
        // A view of "Both" also takes parts of one sex, provided that they name an opposite.
        return item.sex == "Both" || item.sex == _view.sex || (_view.sex == "Both" && !item.opposite.empty());
    }

    const ViewDescription& _view;
    const BodySource& _source;
    const BodyShapes& _shapes;
};

/// From where all of this is seen in the gap; it lies around the origin.
float DistanceTo(const std::vector<Vector3>& places) {
    // The eye is on the z axis and looks back along it. At a distance of 1 it sees HalfView up and
    // down, so a place fits once the eye is its offset / (gap * HalfView) in front of it. The
    // place that needs most decides: at x = 0.56 and y = 0.42 the width does, with 1 against 0.5.
    float distance = 0;
    for (const Vector3& place : places) {
        const float away = std::max(std::abs(place.x) / GapWidth, std::abs(place.y) / GapHeight) / HalfView;
        distance = std::max(distance, place.z + away);
    }
    return distance;
}

Rect AreaOf(const std::vector<Vector3>& places, const Vector3& eye) {
    Box seen;
    for (const Vector3& place : places) {
        const Vector3 way = place - eye;
        // Projected to a distance of 1 from the eye, with x mirrored. Who turns an area back into
        // places has to change that sign again. The places must lie before the eye, where way.z is
        // negative.
        seen.Add(Vector3(-way.x, way.y, 0) / -way.z);
    }
    return {seen.low.x, seen.low.y, seen.Size().x, seen.Size().y};
}

const std::vector<PartChoice>& FramingOf(const ViewDescription& view) {
    return view.around.empty() ? view.about : view.around;
}

/// Of what fills the picture, in the body.
Box FrameOf(const ViewDescription& view, const Chosen& chosen) {
    // Not turned, so that low and high are along the body's own axes, as the shares in `at` and
    // the level cuts need them.
    return BoundsOf(chosen.Places(FramingOf(view), Quaternion(1, 0, 0, 0)));
}

/// What fills the picture, around its middle.
std::vector<Vector3> Framed(const ViewDescription& view, const Chosen& chosen, const Quaternion& turn,
                            Vector3& middle) {
    // With a height of its own, a view is framed by two points that far apart, whatever the size
    // of its parts. `at` says where in the bounds their middle is: 0.5 on each axis is the center.
    if (view.height > 0) {
        const Box bounds = FrameOf(view, chosen);
        middle = turn * (bounds.low + view.at * bounds.Size());
        return {Vector3(0, view.height / 2, 0), Vector3(0, -view.height / 2, 0)};
    }
    std::vector<Vector3> places = chosen.Places(FramingOf(view), turn);
    middle = BoundsOf(places).Center();
    for (Vector3& place : places)
        place -= middle;
    return places;
}

Quaternion Leaning(float degrees) { return glm::angleAxis(glm::radians(degrees), Vector3(0, 0, 1)); }

std::vector<Vector3> Turned(std::vector<Vector3> places, const Quaternion& turn) {
    for (Vector3& place : places)
        place = turn * place;
    return places;
}

/// Limbs and the spine lie aslant in the picture, where they have more room, and if they can with their upper
/// end on the right, or on the left where the view is of the right: it mirrors its fellow. Bodies stand.
float LeanOf(const std::vector<Vector3>& places, const Vector3& eye, bool isOfRight) {
    // Leaning has to pay: if the upright picture is 1.3 high, a lean must bring it below 1. The
    // less favoured way must bring it below 1 / 1.12, about 0.89.
    constexpr float Slender = 0.3f, Step = 5, Furthest = 60, LeastGain = 1.3f, OtherWay = 1.12f;
    const float toFavoured = isOfRight ? -1 : 1;
    const float upright = ThumbnailAround(AreaOf(places, eye)).height;
    float best = 0, least = upright / LeastGain, slenderness = 1;
    // The favoured side is mirrored by the sign, so a view and its fellow try the same angles in
    // the same order. Upright is among them but can't win, as `least` begins below its height.
    for (float lean = -Furthest; lean <= Furthest; lean += Step) {
        const Rect area = AreaOf(Turned(places, Leaning(lean * toFavoured)), eye);
        slenderness = std::min(slenderness, area.width / area.height);
        const float height = ThumbnailAround(area).height * (lean < 0 ? OtherWay : 1.0f);
        if (height < least) {
            least = height;
            best = lean * toFavoured;
        }
    }
    // Whatever was gained, only something narrow leans: in at least one of the angles its width
    // must be less than 0.3 of its height.
    return slenderness < Slender ? best : 0;
}

/// What ends shortly beyond the picture comes in as well.
Rect WithNeighbours(const Rect& area, const Rect& picture, const Rect& all) {
    constexpr float Reach = 0.16f; // in parts of the picture's height
    const float reach = Reach * picture.height;
    Vector2 low = area.Position(), high = low + area.Size();
    const Vector2 edge = picture.Position(), otherEdge = edge + picture.Size();
    const Vector2 allLow = all.Position(), allHigh = allLow + all.Size();
    for (int i = 0; i < 2; ++i) {
        // In a picture from 0 to 1, something that begins at -0.1 moves the edge there. What
        // begins at -0.3 runs on too far and stays cut off, so the area keeps its edge.
        if (allLow[i] < edge[i] && allLow[i] > edge[i] - reach)
            low[i] = allLow[i];
        if (allHigh[i] > otherEdge[i] && allHigh[i] < otherEdge[i] + reach)
            high[i] = allHigh[i];
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// In the body's space.
using Places = std::vector<Vector3>;

/// A long bone that leads from a joint to the eye would hide it from that side, or even be all around the
/// eye. So what stands beside the joint ends half way there: these planes cut it.
std::vector<Vector4> EndsTowards(const std::vector<Places>& bones, const Vector3& middle, float distance) {
    constexpr float TooNear = 0.4f; // to the eye, in shares of its way
    const Vector3 left(-1, 0, 0), up(0, 1, 0), front(0, 0, 1);
    std::vector<Vector4> ends;
    // For each of the six sides, an eye is imagined at the given distance from the middle. The
    // view can be turned later, so not only the side it starts from counts.
    for (const Vector3& side : {left, -left, up, -up, front, -front}) {
        const auto isInPicture = [&](const Vector3& place) {
            return glm::distance(place, middle) < HalfView * distance;
        };
        // `away` is what is left of the way to that eye. The place is in the way if less than 0.4
        // of it is left and it lies within what the eye sees there.
        const auto isBeforeEye = [&](const Vector3& place) {
            const float along = glm::dot(place - middle, side), away = distance - along;
            return away > 0 && away < TooNear * distance &&
                   glm::distance(place, middle + along * side) < HalfView * away;
        };
        const auto leadsToEye = [&](const Places& part) {
            return std::ranges::any_of(part, isInPicture) && std::ranges::any_of(part, isBeforeEye);
        };
        // A plane keeps the places where its product with them isn't negative. At a distance of 1
        // and with the middle at 0, a place 0.3 towards the eye gives 0.2 and stays, and one at
        // 0.7 gives -0.2 and goes.
        if (std::ranges::any_of(bones, leadsToEye))
            ends.emplace_back(-side, glm::dot(side, middle) + distance / 2);
    }
    return ends;
}

/// Where nothing else runs on with them, great vessels are cut off shortly before the screen's upper and
/// lower edge.
std::vector<Vector4> EndsAtEdges(const Vector3& middle, const Vector3& up, float distance) {
    constexpr float Edge = 0.89f; // in halves of the screen's height
    const float reach = Edge * HalfView * distance, height = glm::dot(up, middle);
    // The first plane keeps what is below the upper edge, the second what is above the lower one.
    // `up` has to be of unit length.
    return {Vector4(-up, reach + height), Vector4(up, reach - height)};
}

void AddPart(const SourceItem& part, bool isFaded, const std::optional<Vector4>& cut,
             std::vector<std::string>& parts) {
    const std::string id = PartIdOf(part);
    // With the comma, so that an id isn't taken for a longer one that begins with it. A part that
    // is already there keeps its first entry, whatever is asked for now.
    const auto isSame = [&](const std::string& entry) { return entry.starts_with(id + ","); };
    if (std::ranges::none_of(parts, isSame))
        parts.push_back(Brantor::Anatomy::SavedPart{id, isFaded, cut}.ToText());
}

/// Without those that lie beyond such an end.
void AddBeside(const ViewDescription& view, const Chosen& chosen, const Vector3& middle, const Vector3& up,
               float distance, std::vector<std::string>& parts) {
    const std::vector<const SourceItem*> beside = chosen.Parts(view.beside);
    std::vector<Places> places, bones;
    for (const SourceItem* part : beside) {
        places.push_back(chosen.PlacesOf(*part));
        if (part->IsOfSkeleton())
            bones.push_back(places.back());
    }
    // Bones run on beyond the screen and so does a view with a height of its own; there the
    // vessels may run on with them.
    const bool allRunsOn = view.height > 0 || !bones.empty() ||
                           std::ranges::any_of(chosen.Parts(view.about), &SourceItem::IsOfSkeleton);
    const std::vector<Vector4> towards = EndsTowards(bones, middle, distance),
                               atEdges = EndsAtEdges(middle, up, distance);
    for (std::size_t i = 0; i < beside.size(); ++i) {
        const auto isBeyond = [&](const Vector4& end) {
            return [&end](const Vector3& place) { return glm::dot(end, Vector4(place, 1)) < 0; };
        };
        const std::vector<Vector4>& ends = !allRunsOn && beside[i]->IsVessel() ? atEdges : towards;
        // An entry has room for one cut, so the first end that the part reaches beyond is taken.
        const auto end = std::ranges::find_if(
            ends, [&](const Vector4& end) { return std::ranges::any_of(places[i], isBeyond(end)); });
        if (end == ends.end())
            AddPart(*beside[i], false, std::nullopt, parts);
        else if (!std::ranges::all_of(places[i], isBeyond(*end)))
            AddPart(*beside[i], false, *end, parts);
    }
}

/// As both bones are shown; cut where both are.
void AddBetween(const BetweenBones& joint, std::vector<std::string>& parts) {
    std::vector<Brantor::Anatomy::SavedPart> bones;
    for (const SourceItem* bone : joint.bones) {
        const auto entry = std::ranges::find_if(
            parts, [id = PartIdOf(*bone) + ","](const std::string& part) { return part.starts_with(id); });
        // Without both bones in the view, what lies between them would hang in the air.
        if (entry == parts.end())
            return;
        bones.push_back(Brantor::Anatomy::SavedPart::Read(*entry));
    }
    // If both are cut, the first bone's plane is used for this part too.
    AddPart(*joint.part, bones[0].isFaded && bones[1].isFaded, bones[1].cut ? bones[0].cut : std::nullopt,
            parts);
}

RegionalView MakeView(const ViewDescription& view, const Chosen& chosen) {
    RegionalView made{view.id, view.name, {}, {}};
    // The right factor works first: the body turns around its upright axis, then tips towards the
    // eye or away from it.
    const Quaternion turn = glm::angleAxis(glm::radians(view.from.y), Vector3(1, 0, 0)) *
                            glm::angleAxis(glm::radians(view.from.x), Vector3(0, 1, 0));
    Vector3 middle(0);
    std::vector<Vector3> places = Framed(view, chosen, turn, middle), solid;
    // The parts of glass are left out, so they don't widen the picture.
    for (const std::vector<PartChoice>& choices : {view.about, view.beside, view.halved, view.capped}) {
        for (const Vector3& place : chosen.Places(choices, turn))
            solid.push_back(place - middle);
    }
    Vector4 cut(1, 0, 0, 0); // median
    // A depth of 0.25 puts the plane a quarter of the way from the front of the frame to its back
    // and keeps what is behind it; -0.25 puts it there too and keeps what is in front. With a
    // height of its own the frame is flat, so the plane goes through the middle and only the sign
    // counts.
    if (view.depth != 0) {
        const Box bounds = BoundsOf(places);
        const float away = view.depth > 0 ? 1 : -1; // to the side that stays
        const float lean = glm::radians(view.lean);
        const Vector3 towards(0, std::sin(lean), -away * std::cos(lean)),
            place = middle + Vector3(0, 0, std::lerp(bounds.high.z, bounds.low.z, std::abs(view.depth)));
        // The normal goes back into the body's space, where parts are cut. The last number stays,
        // as a turn around the origin doesn't change it.
        cut = Vector4(glm::inverse(turn) * towards, -glm::dot(towards, place));
    } else if (view.below != 0) {
        // Keeps what is above a level that far beneath the frame: with its lowest point at 1.0 and
        // 0.05 below, all from 0.95 up.
        cut = Vector4(0, 1, 0, view.below - FrameOf(view, chosen).low.y);
    }

    Vector3 eye(0, 0, DistanceTo(places));
    if (view.height == 0) {
        const Rect area = AreaOf(places, eye), wider = WithNeighbours(area, area, AreaOf(solid, eye));
        // AreaOf mirrored x, so the sign changes back here, and eye.z scales from a distance of 1
        // to that of the middle. Both lists must move along, since they are used as lying around
        // the middle.
        const Vector3 aside = Vector3(-wider.Center().x, wider.Center().y, 0) * eye.z;
        middle += aside;
        for (std::vector<Vector3>* moved : {&places, &solid}) {
            for (Vector3& place : *moved)
                place -= aside;
        }
        // Only ever further away: the neighbours that came in must fit into the gap too, but a
        // smaller area doesn't bring the eye closer.
        eye.z *= std::max(
            {wider.width / (2 * GapWidth * HalfView), wider.height / (2 * GapHeight * HalfView), 1.0f});
    }
    eye.z = std::min(eye.z, Furthest);

    std::vector<std::string>& parts = made.content.Parts;
    // What the view is about comes first and so stays whole, even if a later list holds it as
    // well. Glass comes last and fades only what nothing else has entered.
    for (const SourceItem* part : chosen.Parts(view.about))
        AddPart(*part, false, std::nullopt, parts);
    // The ends are planes in the body's space, so middle and up are turned back. The middle is
    // final only now, after the shift above.
    AddBeside(view, chosen, glm::inverse(turn) * middle, glm::inverse(turn) * Vector3(0, 1, 0), eye.z, parts);
    for (const SourceItem* part : chosen.Parts(view.halved))
        AddPart(*part, false, cut, parts);
    if (!view.capped.empty()) {
        // Keeps what isn't higher than the top of the frame.
        const Vector4 cap(0, -1, 0, FrameOf(view, chosen).high.y);
        for (const SourceItem* part : chosen.Parts(view.capped))
            AddPart(*part, false, cap, parts);
    }
    for (const SourceItem* part : chosen.Parts(view.glass))
        AddPart(*part, true, std::nullopt, parts);

    made.content.ModelRotation = turn;
    // The body is raised by BodyOffset before it is turned, so the turned offset has to be taken
    // off as well for the middle to come to the origin.
    made.content.ModelPosition = -(middle + turn * Vector3(0, BodyOffset, 0));
    made.content.CameraPosition = eye;

    made.lean = Leaning(view.height > 0 ? 0 : LeanOf(places, eye, view.name.ends_with(", right")));
    const Rect area = AreaOf(Turned(places, made.lean), eye);
    made.area = WithNeighbours(area, ThumbnailAround(area), AreaOf(Turned(solid, made.lean), eye));
    // Drops the lower end, as y grows upwards here: with 0.75 the lowest quarter goes. This needs
    // the full height, so it has to come before the next line.
    made.area.y += made.area.height * (1 - view.pictured);
    made.area.height *= view.pictured;
    return made;
}

} // namespace

Vector3 CameraBefore(const Box& area) {
    constexpr float FreeWidth = 1.2f, Margin = 1.15f; // windows lie over the screen's sides
    const Vector3 size = area.Size(), center = area.Center();
    // A box 0.6 wide and 0.3 high needs 0.6 / 1.2 = 0.5, more than its height, so half is 0.25 *
    // 1.15 = 0.2875. The distance counts from the front of the box, which is what looks largest.
    const float half = std::max(size.y, size.x / FreeWidth) / 2 * Margin;
    return {center.x, center.y, area.high.z + half / HalfView};
}

bool PartChoice::Holds(const SourceItem& item) const {
    const auto isBeginning = [&](std::string_view beginning) { return BeginsLike(item.id, beginning); };
    return std::ranges::any_of(Split(ids, ' '), isBeginning) &&
           (names.empty() || HasWord(item.name, names)) && !HasWord(item.name, without);
}

std::optional<ViewDescription> FellowOnRight(const ViewDescription& view) {
    if (!view.name.ends_with(", left"))
        return std::nullopt;
    ViewDescription right = view;
    right.id += "Right";
    right.name = OnRight(view.name);
    right.latin = OnRight(view.latin);
    // Mirrored: the eye goes around to the other side as far, and a place at 0.3 of the width
    // comes to 0.7. The angle from above or below stays.
    right.from.x = -view.from.x;
    right.at.x = 1 - view.at.x;
    // A list of choices that is missing here would show parts of the left in the view of the
    // right.
    for (std::vector<PartChoice>* choices :
         {&right.about, &right.beside, &right.glass, &right.halved, &right.capped, &right.around}) {
        for (PartChoice& choice : *choices)
            choice = OnOtherSide(choice);
    }
    return right;
}

Result<ViewList> ViewList::Read() {
    // If the document can't be found, an empty text is read in its place, and what ReadDocument
    // makes of that is returned.
    Result<ViewList> list =
        Authored::ReadDocument<ViewList>(ReadEmbedded("content/data/RegionalViews.xml").value_or(""));
    if (!list)
        return list;
    ViewList all{{}, list->between};
    for (const ViewDescription& view : list->views) {
        all.views.push_back(view);
        // Right behind its fellow, so the order of the document is kept.
        if (const std::optional<ViewDescription> right = FellowOnRight(view))
            all.views.push_back(*right);
    }
    return all;
}

bool IsInPicture(const RegionalView& view, const std::vector<MeshRef>& part) {
    constexpr Vector2 Frame(GapWidth, 1);
    constexpr float Finger = 0.15f; // in halves of the screen's height, of a phone that lies
    const Quaternion& turn = view.content.ModelRotation;
    const Vector3 place = view.content.ModelPosition - view.content.CameraPosition;
    std::size_t inside = 0, all = 0;
    Box seen;
    for (const MeshRef& mesh : part) {
        for (const MeshVertex& vertex : mesh->Vertices()) {
            // The same steps that the view's content describes: raise, turn, move, then seen from
            // the camera. Its lean isn't counted.
            const Vector3 way = turn * (vertex.position + Vector3(0, BodyOffset, 0)) + place;
            const Vector2 point = Vector2(way) / (HalfView * -way.z);
            ++all;
            if (way.z < 0 && glm::all(glm::lessThan(glm::abs(point), Frame))) {
                seen.Add(Vector3(point, 0));
                ++inside;
            }
        }
    }
    // Of a large part less than half may be in the picture: 40 of 100 vertices are enough if they
    // spread over 0.2. A part without vertices isn't in it.
    return 2 * inside > all || (inside > 0 && std::max(seen.Size().x, seen.Size().y) > Finger);
}

std::vector<RegionalView> MakeRegionalViews(const ViewList& list, const BodySource& source,
                                            const BodyShapes& shapes) {
    // Searched for once, as it depends on the body and not on the view.
    const std::vector<BetweenBones> between = FindBetweenBones(
        [&list](const SourceItem& item) {
            return std::ranges::any_of(list.between,
                                       [&](const PartChoice& choice) { return choice.Holds(item); });
        },
        source, shapes);
    std::vector<RegionalView> views;
    for (const ViewDescription& view : list.views) {
        const Chosen chosen(view, source, shapes);
        // A body that lacks something gets fewer views, so an index here isn't one in the list.
        if (!chosen.IsComplete())
            continue;
        views.push_back(MakeView(view, chosen));
        for (const BetweenBones& joint : between)
            AddBetween(joint, views.back().content.Parts);
    }
    return views;
}

} // namespace Content
