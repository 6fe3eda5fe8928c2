/*
 * Sets up the lamps and turns rendered light into pictures for a card of a known colour. OnCard
 * joins a solid rendering with a glass one: it works out the colour to be seen on the card, then
 * the opacity and the pixel that blend to it. Soften holds back bright light on the way.
 */
#include "authoring/drawing/pictures/Studio.h"

namespace Drawing {

namespace {

constexpr uint32_t CardColor = 0x22323F, GlassColor = 0xA8E6DE;

/// How opaque the glass must be, in stored colours, to look on the card as bright as its light makes it.
float GlassOpacity(vec3 light) {
    const vec3 card = StoredColor(CardColor);
    const vec3 parts = (ToStored(Color(CardColor) + light) - card) / (StoredColor(GlassColor) - card);
    // The channel that moves furthest from the card's colour towards the glass's decides.
    return Saturate(max(parts.x, max(parts.y, parts.z)));
}

} // namespace

Lighting StudioLight(float turn) {
    Lighting lighting{.lights = {{{-0.55f, 0.62f, 0.56f}, Color(0xFFF2E2), 0.28f},
                                 {{0.78f, 0.06f, 0.62f}, Color(0xC9DCF2) * 0.20f, 0.5f},
                                 {{0.55f, 0.55f, -0.63f}, Color(0xD6E8FF) * 1.5f, 0.3f}},
                      .sky = Color(0xBFD0E4) * 0.34f,
                      .ground = Color(0x5A5A60) * 0.30f};
    for (Light& light : lighting.lights)
        light.direction = TurnY(normalize(light.direction), turn);
    return lighting;
}

vec3 Soften(vec3 light) {
    constexpr float Straight = 0.6f, Rest = 1 - Straight;
    const float brightest = max(light.x, max(light.y, light.z));
    if (brightest <= Straight)
        return light;
    // Straight up to 0.6, then bending towards 1 without reaching it: a brightest channel of 1
    // becomes 0.6 + 0.4 * (1 - 1/e), about 0.85. All channels shrink by one factor, which keeps
    // the hue.
    return light * ((Straight + Rest * (1 - std::exp((Straight - brightest) / Rest))) / brightest);
}

vec3 GlassLight(vec4 glass) {
    return Color(GlassColor) * (glass.x * 0.40f + glass.y * 0.015f + glass.z * 0.05f);
}

Image OnCard(const Image& solid, const Image& glass) {
    Image picture(solid.width, solid.height);
    const vec3 card = StoredColor(CardColor);
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
        const vec3 light = GlassLight(glass.pixels[i]);
        const float uncovered = 1 - solid.pixels[i].w;
        // With half the pixel uncovered and glass of 0.2 this is 1 - 0.5 * 0.8 = 0.6.
        const float opacity = 1 - uncovered * (1 - GlassOpacity(light));
        // The solid colour isn't multiplied by its coverage here, as averaging with empty samples
        // in Render has done so already.
        const vec3 seen = ToStored(Soften(vec3(solid.pixels[i])) + Color(CardColor) * uncovered + light);
        vec4& pixel = picture.pixels[i];
        // Too little to divide by. The glass's colour stays, so that smoothing between pixels
        // brings in no dark fringe.
        if (opacity < 1.5f / 255)
            pixel = vec4(StoredColor(GlassColor), 0);
        else // what blends with the card to the colour that is to be seen
            pixel = vec4(glm::clamp((glm::min(seen, vec3(1)) - card * (1 - opacity)) / opacity, 0.0f, 1.0f),
                         opacity);
    }
    return picture;
}

void FadeOut(Image& picture, float from, float to) {
    for (int y = 0; y < picture.height; ++y) {
        const float rest = 1 - smoothstep(from, to, (y + 0.5f) / picture.height);
        for (int x = 0; x < picture.width; ++x)
            picture.At(x, y).w *= rest;
    }
}

} // namespace Drawing
