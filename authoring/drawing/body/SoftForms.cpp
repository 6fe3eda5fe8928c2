#include "authoring/drawing/body/SoftForms.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr float Away = 45;        // from here one looks at the body
constexpr float Closeness = 0.7f; // of the points along a line, in widths
constexpr float Fading = 2.5f;    // widths, behind which nothing is left of a point

/// From 1 to 0 at the last width.
float FadingHill(float squaredWidths) {
    constexpr float End = Fading * Fading;
    return squaredWidths < End ? std::exp(-squaredWidths) * (1 - squaredWidths / End) : 0;
}

/// Where one sees the skin at this place of the picture.
vec3 Seen(const Shape& ground, float from, vec2 at) {
    const float angle = glm::radians(from);
    const vec3 out(std::sin(angle), 0, std::cos(angle)), right(std::cos(angle), 0, -std::sin(angle));
    vec3 p = right * at.x + vec3(0, at.y, 0) + out * Away;
    for (int i = 0; i < 60; ++i)
        p -= out * (0.7f * ground(p));
    return p;
}

} // namespace

SoftForms::SoftForms(const Shape& ground, std::span<const SoftForm> forms, Sex sex) {
    for (const SoftForm& form : forms) {
        Laid laid{{}, vec3(0), 0, form.width, form.height + (sex == Sex::Male ? form.ofMan : 0)};
        if (laid.height == 0)
            continue;
        Curve line;
        float whole = 0;
        for (const vec2& point : form.line) {
            if (!line.points.empty())
                whole += glm::distance(point, vec2(line.points.back()));
            line.points.push_back({point, 0, 0});
        }
        const int pieces = int(std::ceil(whole / (Closeness * form.width)));
        const float fading = min(0.35f * whole, 5.0f);
        for (int i = 0; i <= pieces; ++i) {
            const float place = float(i) / float(max(pieces, 1)), toEnd = min(place, 1 - place) * whole;
            const float strength = pieces < 5 ? 1 : smoothstep(-0.3f * fading, fading, toEnd);
            laid.points.push_back(vec4(Seen(ground, form.from, vec2(line.At(place))), strength));
            laid.middle += vec3(laid.points.back()) / float(pieces + 1);
        }
        for (const vec4& point : laid.points)
            laid.reach = max(laid.reach, glm::distance(vec3(point), laid.middle));
        laid.reach += Fading * laid.width;
        // Together they are as high as the form in its middle.
        laid.height /= Sum(laid, vec3(laid.points[laid.points.size() / 2]));
        _forms.push_back(std::move(laid));
    }
}

float SoftForms::Sum(const Laid& form, vec3 left) {
    float sum = 0;
    for (const vec4& point : form.points) {
        const vec3 way = left - vec3(point);
        sum += point.w * FadingHill(dot(way, way) / (form.width * form.width));
    }
    return sum;
}

float SoftForms::HeightAt(vec3 left) const {
    float height = 0;
    for (const Laid& form : _forms) {
        if (const vec3 way = left - form.middle; dot(way, way) < form.reach * form.reach)
            height += form.height * Sum(form, left);
    }
    return height;
}

} // namespace Drawing
