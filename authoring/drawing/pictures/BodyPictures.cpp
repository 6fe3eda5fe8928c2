/*
 * Draws the finished pictures of the body: solid scenes seen by a studio camera, some with the
 * skin around them as glass. Filters on a part's id and tissue choose what goes into a scene.
 * Costly bodies and scenes are built at first use and kept in static variables, so that several
 * pictures share them. The pictures of the head go through BeforeWall, which mixes solid parts,
 * faint bones, skin and wall pixel by pixel, while DrawRooms lays several persons over each other,
 * the rear ones first.
 */
#include "authoring/drawing/pictures/BodyPictures.h"

#include "authoring/drawing/body/Body.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/pictures/Studio.h"
#include "authoring/drawing/pictures/Tissues.h"
#include "authoring/drawing/shapes/Noise.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace Drawing {

namespace {

/// The same id on the left. What lies in the middle stays there.
std::string OnLeftSide(std::string id) {
    // The fourth digit is the side: "04210030" on the right becomes "04220030", and a '3' stays.
    if (id[3] == '1')
        id[3] = '2';
    return id;
}

template <std::size_t Count>
bool IsAmong(const std::string& id, const std::string_view (&beginnings)[Count]) {
    return std::ranges::any_of(beginnings, [&](std::string_view one) { return id.starts_with(one); });
}

/// Where there is no flesh, these would hang in the air.
bool EndsInFlesh(const Part& part) {
    static constexpr std::string_view Ids[] = {
        "04220030", "04220040", "04220060",                                  // arteries of the neck
        "04620040", "0462007",  "0462008",  "0462009", "0462011", "0462012", // of shoulder and arm
        "04320030", "05320040", // vessels behind the breastbone, which go on into the wall of the belly
        "06",                   // lymph nodes and vessels
    };
    // The table lists ids of the left side, so those of the right are turned into them first and
    // one entry serves both.
    return IsAmong(OnLeftSide(part.id), Ids);
}

const Parts& Body() {
    static const Parts body = MakeBody(0.12f);
    return body;
}

const Parts& Muscles() {
    // Cells are coarser here than the 0.12 of the body.
    static const Parts muscles = MakeMuscles(0.3f);
    return muscles;
}

bool IsSkeleton(const Part& part) {
    return part.tissue == Tissue::Bone || part.tissue == Tissue::Tooth || part.tissue == Tissue::Cartilage ||
           part.tissue == Tissue::Disc || part.tissue == Tissue::Ligament;
}

// Airways are neither skeleton nor soft, so they are missing from both of those scenes, while
// WholeBody can show them.
bool IsSoft(const Part& part) { return !IsSkeleton(part) && part.tissue != Tissue::Airway; }

const Scene& WholeBody() {
    static const Scene scene = MakeScene(Body(), [](const Part& part) { return !EndsInFlesh(part); });
    return scene;
}

bool IsOfHead(const Part& part) { return part.id[2] == '1'; }
// Parts in the middle are not left, so filters for the left side leave them out.
bool IsLeft(const Part& part) { return part.id[3] == '2'; }
bool IsVessel(const Part& part) { return part.tissue == Tissue::Artery || part.tissue == Tissue::Vein; }

/// The face stays bare.
const Scene& MuscledBody() {
    static const Scene scene = [] {
        // A copy, because Body() is shared with the other scenes and must stay without muscles.
        Parts parts = Body();
        std::ranges::copy_if(Muscles(), std::back_inserter(parts), std::not_fn(IsOfHead));
        return MakeScene(parts, [](const Part& part) {
            return !EndsInFlesh(part) && !(IsVessel(part) && IsOfHead(part));
        });
    }();
    return scene;
}

/// Muscles on the left; bones, vessels and organs on the right. The head is a bare skull.
Scene HalfMuscledBody() {
    static constexpr std::string_view VeinsOfSkin[] = {"05220020", "05620020", "05620030", "05620040"},
                                      Organs[] = {"0931", "1143", "12410010"};
    Parts parts;
    for (const Part& part : Body()) {
        // This counts for vessels only, as the next line shows; bones stay on both sides. The left
        // artery "04620010" goes, while the left vein "05620020" stays, because it is listed
        // above.
        const bool isHidden = IsOfHead(part) || (IsLeft(part) && !IsAmong(part.id, VeinsOfSkin));
        if (!EndsInFlesh(part) && !(IsVessel(part) && isHidden))
            parts.push_back(part);
    }
    std::ranges::copy_if(Muscles(), std::back_inserter(parts),
                         [](const Part& muscle) { return IsLeft(muscle) && !IsOfHead(muscle); });
    std::ranges::copy_if(MakeViscera(0.15f), std::back_inserter(parts),
                         [](const Part& organ) { return IsAmong(organ.id, Organs); });
    // Returned by value and not kept, so every call builds the scene again, viscera included.
    return MakeScene(parts);
}

const Scene& Skeleton() {
    static const Scene scene = MakeScene(Body(), IsSkeleton);
    return scene;
}

const Scene& SoftParts() {
    static const Scene scene = MakeScene(Body(), IsSoft);
    return scene;
}

const Scene& Nerves() {
    static const Scene scene = MakeScene(MakeNerves(0.12f));
    return scene;
}

const Scene& Skin() {
    static const Scene scene = MakeGlassScene(MakeSkin(0.25f));
    return scene;
}

struct Person {
    // Only a reference, so the scene has to outlive the person. DrawRooms passes scenes that are
    // kept in static variables.
    const Scene& inside;
    float turn, scale;
    vec2 shift;
};

// Lays one person over what is already in the picture, so those further back must be added first.
// Inside and skin are drawn with the same view and therefore fit pixel by pixel. A smaller scale
// widens the field of view, which makes the person smaller: 0.80 gives 21 / 0.80 = 26.25.
void AddPerson(Image& picture, const Person& person, const ImageSize& size) {
    const View view{.turn = person.turn,
                    .tilt = 2,
                    .fieldOfView = 21.0f / person.scale,
                    .target = {0, 148.5f, 0},
                    .shift = person.shift};
    const Image glass = RenderGlass(Skin(), {}, view, size);
    // Where the glass covers a quarter, what was drawn before keeps three quarters of its opacity.
    for (size_t i = 0; i < picture.pixels.size(); ++i) // those behind don't shine through
        picture.pixels[i].w *= 1 - glass.pixels[i].w;
    LayOver(picture, OnCard(Render(person.inside, StudioLight(person.turn), view, size), glass), 0, 0);
}

/// Lighter in the middle, darker towards the corners.
vec3 Wall(vec2 at, float aspect) {
    // Scaling x by the aspect keeps the glow round in wide pictures. Its middle lies at 0.42 of
    // the height.
    const float away = length(vec2((at.x - 0.5f) * aspect, at.y - 0.42f));
    const float glow = std::exp(-away * away * 5.0f), edge = smoothstep(0.35f, 1.05f, away);
    // In the middle glow is 1 and edge 0, so the wall colour is taken 2.05 times. From 1.05 away
    // edge is 1 and the glow nearly gone, which leaves about 0.58 of it.
    return Color(0x1B2732) * (1 + 1.05f * glow) * (1 - 0.42f * edge) + Color(0x2E6976) * 0.05f * glow;
}

/// Bones that only show as a faint light around the others.
vec3 FaintLight(vec4 glass) {
    // The three weights add up to 0.18, so even full glass in all of them gives less than a fifth
    // of this colour.
    return Color(0xC8E2EC) * (glass.x * 0.105f + glass.y * 0.045f + glass.z * 0.03f);
}

Image BeforeWall(const Scene& inside, const Scene* faint, const ImageSize& size) {
    const View view{.turn = 24, .tilt = 1, .fieldOfView = 13.2f, .target = {0.6f, 154.0f, 0}};
    Image picture = Render(inside, StudioLight(view.turn), view, size);
    const Image skin = RenderGlass(Skin(), {}, view, size);
    // `faint` may be null. A blank image then takes its place, so the loop below needs no second
    // case.
    const Image bones = faint ? RenderGlass(*faint, {.sharpness = 1.7f, .layers = 5}, view, size)
                              : Image(size.width, size.height);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            vec4& pixel = picture.At(x, y);
            const vec2 at = (vec2(x, y) + 0.5f) / vec2(size.width, size.height);
            // The wall shows as far as the solid parts leave the pixel open: half covered, it
            // gives half its light.
            const vec3 wall = Wall(at, size.width / float(size.height)) * (1 - pixel.w);
            const vec3 light =
                Soften(vec3(pixel)) + wall + FaintLight(bones.At(x, y)) + GlassLight(skin.At(x, y));
            // Without a little noise the wall's soft light would show steps.
            const float noise = (Random(x, y, 3) + Random(x, y, 4) - 1) / 255;
            // The noise is added after the conversion, so it is at most one step of 1/255 up or
            // down in the stored values. Opacity is 1, as the wall fills the whole picture.
            pixel = vec4(ToStored(light) + noise, 1);
        }
    }
    return picture;
}

} // namespace

Image DrawAnatomy(const ImageSize& size) {
    const View view{.turn = 20, .tilt = 2, .fieldOfView = 24.5f, .target = {2.0f, 137.0f, 0}};
    const Image solid = Render(HalfMuscledBody(), StudioLight(view.turn), view, size);
    // The second image is blank, so this body stands there without the glass of a skin.
    Image picture = OnCard(solid, Image(size.width, size.height));
    FadeOut(picture, 0.74f, 0.97f);
    return picture;
}

Image DrawChest(const ImageSize& size) {
    const View view{.turn = 14, .tilt = 2, .fieldOfView = 13.5f, .target = {0, 133, 0}};
    return OnCard(Render(WholeBody(), StudioLight(view.turn), view, size), Image(size.width, size.height));
}

Image DrawRooms(const ImageSize& size) {
    Image picture(size.width, size.height);
    // The two at the back are smaller and turned 38 to either side, with mirrored shifts. The
    // muscled one comes last, at full size, and covers them.
    AddPerson(picture, {Skeleton(), 38, 0.80f, {0.186f, 0.12f}}, size);
    AddPerson(picture, {Nerves(), -38, 0.80f, {-0.186f, 0.12f}}, size);
    AddPerson(picture, {MuscledBody(), 0, 1, {0, 0}}, size);
    FadeOut(picture, 0.66f, 0.95f);
    return picture;
}

Image DrawWholeHead(const ImageSize& size) { return BeforeWall(WholeBody(), nullptr, size); }
// Here the bones are left out of the solid scene and come back as faint light, so they don't hide
// the vessels.
Image DrawVesselsOfHead(const ImageSize& size) { return BeforeWall(SoftParts(), &Skeleton(), size); }
Image DrawNervesOfHead(const ImageSize& size) { return BeforeWall(Nerves(), &Skeleton(), size); }

} // namespace Drawing
