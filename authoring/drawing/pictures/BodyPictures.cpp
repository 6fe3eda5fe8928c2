#include "authoring/drawing/pictures/BodyPictures.h"

#include "authoring/drawing/body/Body.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/pictures/Studio.h"
#include "authoring/drawing/pictures/Tissues.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

const Parts& Body() {
    static const Parts body = MakeBody(0.09f);
    return body;
}

const Parts& Muscles() {
    static const Parts muscles = MakeMuscles(0.3f);
    return muscles;
}

bool IsSkeleton(const Part& part) {
    return part.tissue == Tissue::Bone || part.tissue == Tissue::Tooth || part.tissue == Tissue::Cartilage ||
           part.tissue == Tissue::Disc || part.tissue == Tissue::Ligament;
}

bool IsSoft(const Part& part) { return !IsSkeleton(part) && part.tissue != Tissue::Airway; }

const Scene& WholeBody() {
    static const Scene scene = MakeScene(Body());
    return scene;
}

enum class Muscled { LeftHalf, Both };

/// The face stays bare.
Scene MuscledBody(Muscled sides) {
    Parts parts = Body();
    for (const Part& muscle : Muscles()) {
        const bool isOfHead = muscle.id.starts_with("031"), isLeft = muscle.id[3] == '2';
        if (!isOfHead && (isLeft || sides == Muscled::Both))
            parts.push_back(muscle);
    }
    for (const Part& organ : MakeViscera(0.15f)) {
        if (organ.id == "11430010") // the liver
            parts.push_back(organ);
    }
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
    const Scene& inside;
    float turn, scale;
    vec2 shift;
};

void AddPerson(Image& picture, const Person& person, const ImageSize& size) {
    const View view{.turn = person.turn,
                    .tilt = 2,
                    .fieldOfView = 21.0f / person.scale,
                    .target = {0, 148.5f, 0},
                    .shift = person.shift};
    const Image glass = RenderGlass(Skin(), {}, view, size);
    for (size_t i = 0; i < picture.pixels.size(); ++i) // those behind don't shine through
        picture.pixels[i].w *= 1 - glass.pixels[i].w;
    LayOver(picture, OnCard(Render(person.inside, StudioLight(person.turn), view, size), glass), 0, 0);
}

/// Lighter in the middle, darker towards the corners.
vec3 Wall(vec2 at, float aspect) {
    const float away = length(vec2((at.x - 0.5f) * aspect, at.y - 0.42f));
    const float glow = std::exp(-away * away * 5.0f), edge = smoothstep(0.35f, 1.05f, away);
    return Color(0x1B2732) * (1 + 1.05f * glow) * (1 - 0.42f * edge) + Color(0x2E6976) * 0.05f * glow;
}

/// Bones that only show as a faint light around the others.
vec3 FaintLight(vec4 glass) {
    return Color(0xC8E2EC) * (glass.x * 0.105f + glass.y * 0.045f + glass.z * 0.03f);
}

Image BeforeWall(const Scene& inside, const Scene* faint, const ImageSize& size) {
    const View view{.turn = 24, .tilt = 1, .fieldOfView = 13.2f, .target = {0.6f, 154.0f, 0}};
    Image picture = Render(inside, StudioLight(view.turn), view, size);
    const Image skin = RenderGlass(Skin(), {}, view, size);
    const Image bones = faint ? RenderGlass(*faint, {.sharpness = 1.7f, .layers = 5}, view, size)
                              : Image(size.width, size.height);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            vec4& pixel = picture.At(x, y);
            const vec2 at = (vec2(x, y) + 0.5f) / vec2(size.width, size.height);
            const vec3 wall = Wall(at, size.width / float(size.height)) * (1 - pixel.w);
            const vec3 light =
                Soften(vec3(pixel)) + wall + FaintLight(bones.At(x, y)) + GlassLight(skin.At(x, y));
            // Without a little noise the wall's soft light would show steps.
            const float noise = (Random(x, y, 3) + Random(x, y, 4) - 1) / 255;
            pixel = vec4(ToStored(light) + noise, 1);
        }
    }
    return picture;
}

} // namespace

Image DrawAnatomy(const ImageSize& size) {
    const View view{.turn = 20, .tilt = 2, .fieldOfView = 24.5f, .target = {2.0f, 137.0f, 0}};
    const Image solid = Render(MuscledBody(Muscled::LeftHalf), StudioLight(view.turn), view, size);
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
    AddPerson(picture, {Skeleton(), 38, 0.80f, {0.186f, 0.12f}}, size);
    AddPerson(picture, {Nerves(), -38, 0.80f, {-0.186f, 0.12f}}, size);
    AddPerson(picture, {MuscledBody(Muscled::Both), 0, 1, {0, 0}}, size);
    FadeOut(picture, 0.66f, 0.95f);
    return picture;
}

Image DrawWholeHead(const ImageSize& size) { return BeforeWall(WholeBody(), nullptr, size); }
Image DrawVesselsOfHead(const ImageSize& size) { return BeforeWall(SoftParts(), &Skeleton(), size); }
Image DrawNervesOfHead(const ImageSize& size) { return BeforeWall(Nerves(), &Skeleton(), size); }

} // namespace Drawing
