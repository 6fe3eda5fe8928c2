/*
 * Renders scenes by tracing random paths from the camera. Expose runs over the pixels in parallel
 * and averages several samples in each; Render and RenderGlass tell it what a sample sees. In
 * Render, the Tracer adds up the light of the lamps at a hit and follows one random bounce, which
 * may lead to another hit, until the bounces run out and the background stands in. Threads share
 * only what they don't change: each pixel has its own Dice.
 */
#include "authoring/drawing/pictures/Tracer.h"

#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

// Counted from 0 at the camera's hit, so a path lights three surfaces at most.
constexpr int Bounces = 2;
constexpr float Brightest = 4; // a single sample that is brighter would stay visible as a dot
constexpr float Reflectance = 0.04f;

struct Surface {
    vec3 point, normal, color;
    const Material& material;
};

/// Two directions at right angles to the normal and to each other.
std::pair<vec3, vec3> Tangents(vec3 normal) {
    // The helper axis must not be parallel to the normal. Where x is above 0.5, y can't exceed
    // 0.87, and otherwise x itself is far enough off.
    const vec3 other = std::abs(normal.x) > 0.5f ? vec3(0, 1, 0) : vec3(1, 0, 0);
    const vec3 one = normalize(cross(normal, other));
    return {one, cross(normal, one)};
}

vec3 OnDisc(vec3 normal, float radius, Dice& dice) {
    const auto [one, other] = Tangents(normal);
    const float angle = 2 * Pi * dice.Roll();
    return (one * std::cos(angle) + other * std::sin(angle)) * radius;
}

vec3 TowardsLight(const Light& light, Dice& dice) {
    // The root spreads points evenly over the disc: half the radius holds a quarter of the area,
    // and a roll of 0.25 gives just that half.
    const float radius = std::sqrt(dice.Roll()) * light.spread;
    return normalize(light.direction + OnDisc(light.direction, radius, dice));
}

/// More often straight up than aslant, as a dull surface throws light.
vec3 AnyWayUp(vec3 normal, Dice& dice) {
    const float squared = dice.Roll();
    // The squares of both parts add up to 1, so the result has unit length. Directions come up in
    // proportion to their cosine, which is why Reflected multiplies by the colour alone.
    return OnDisc(normal, std::sqrt(squared), dice) + normal * std::sqrt(1 - squared);
}

vec3 Bumpy(vec3 normal, vec3 p, const Material& material) {
    // Shrinks as the grain gets finer, so the step is 0.08 in the noise's own scale.
    const float step = 0.08f / material.grain;
    const auto height = [&](vec3 at) { return Grain(at * material.grain, 3, 3); };
    const float here = height(p);
    const vec3 slope =
        (vec3(height(p + vec3(step, 0, 0)), height(p + vec3(0, step, 0)), height(p + vec3(0, 0, step))) -
         here) /
        step;
    // Only the slope along the surface tilts the normal; the part along the normal is taken out.
    return normalize(normal - (slope - normal * dot(slope, normal)) * material.bumps);
}

Surface SurfaceAt(const Hit& hit) {
    const Material& material = hit.material;
    // Lifted off the triangle on the side of the ray, so that rays from here don't start inside
    // the surface.
    Surface surface{hit.point + hit.face * 0.002f, hit.normal, material.color, material};
    if (material.spots > 0)
        surface.color *= 1 + material.spots * (Grain(hit.point * material.grain * 0.35f, 4, 7) * 2 - 1);
    if (material.bumps > 0)
        surface.normal = Bumpy(hit.normal, hit.point, material);
    if (material.stain)
        surface.color *= material.stain(hit.point, hit.acrossFibres);
    const vec3 painted = glm::pow(vec3(hit.paint), vec3(2.2f)); // stored as screens show it
    // Paint comes last and so covers spots and stain, as far as its opacity goes.
    surface.color = mix(surface.color, painted, hit.paint.w);
    return surface;
}

/// Microfacets after Trowbridge and Reitz.
float Gloss(const Surface& surface, vec3 towardsLight, vec3 towardsEye) {
    const float roughness = surface.material.roughness, squared = roughness * roughness;
    const vec3 middle = normalize(towardsLight + towardsEye);
    const float light = Saturate(dot(surface.normal, towardsLight)),
                eye = Saturate(dot(surface.normal, towardsEye)) + 1e-3f,
                facets = Saturate(dot(surface.normal, middle));
    const float spread = facets * facets * (squared * squared - 1) + 1;
    const float density = squared * squared / (Pi * spread * spread);
    const float k = (roughness + 1) * (roughness + 1) / 8;
    // The masking of light and eye, already divided by their cosines. `k` is at least 1/8, so
    // neither factor can reach zero.
    const float visible = 1 / ((light * (1 - k) + k) * (eye * (1 - k) + k));
    const float grazing = std::pow(1 - Saturate(dot(middle, towardsLight)), 5.0f);
    // Reflection rises from 0.04 seen straight on to 1 at a grazing angle. FromLight leaves out
    // the 1/Pi of the dull part, so Pi is multiplied in here to keep both in the same measure.
    return density * visible * (Reflectance + (1 - Reflectance) * grazing) * light * Pi / 4;
}

class Tracer {
public:
    Tracer(const Scene& scene, const Lighting& lighting) : _scene(scene), _lighting(lighting) {}

    vec3 Reflected(const Hit& hit, vec3 ray, int bounce, Dice& dice) const {
        const Surface surface = SurfaceAt(hit);
        vec3 sum = surface.material.glow;
        for (const Light& light : _lighting.lights)
            sum += FromLight(light, surface, ray, dice);
        if (bounce < Bounces)
            sum +=
                surface.color * FromAround(surface.point, AnyWayUp(surface.normal, dice), bounce + 1, dice);
        else
            sum += surface.color * Background(surface.normal) * 0.35f;
        return glm::min(sum, vec3(Brightest));
    }

private:
    vec3 Background(vec3 direction) const {
        return mix(_lighting.ground, _lighting.sky, direction.y * 0.5f + 0.5f);
    }

    vec3 FromAround(vec3 from, vec3 direction, int bounce, Dice& dice) const {
        const std::optional<Hit> hit = _scene.Cast(from, direction);
        return hit ? Reflected(*hit, direction, bounce, dice) : Background(direction);
    }

    vec3 FromLight(const Light& light, const Surface& surface, vec3 ray, Dice& dice) const {
        const Material& material = surface.material;
        const vec3 direction = TowardsLight(light, dice);
        const float height = dot(surface.normal, direction);
        // Light reaches past the edge of the shadow: with a wrap of 0.15, a height of 0 still gets
        // 0.15 / 1.15 = 0.13, and it ends at -0.15.
        const float direct = Saturate((height + material.wrap) / (1 + material.wrap));
        const float shadowEdge = std::exp(-9 * height * height) * material.warmth;
        // Nothing worth seeing would come of it, so the shadow ray is saved.
        if (direct <= 0 && shadowEdge < 0.01f)
            return vec3(0);
        // Starts further out the more the light wraps, or the surface's own curve would block the
        // light that is meant to reach around it.
        if (_scene.IsBlocked(surface.point + surface.normal * (0.24f * material.wrap), direction))
            return vec3(0);
        const vec3 dull = surface.color * direct + material.scattered * shadowEdge * 0.16f;
        return light.color * (dull + Gloss(surface, direction, -ray));
    }

    const Scene& _scene;
    const Lighting& _lighting;
};

} // namespace

Camera::Camera(const View& view, float aspect) {
    const vec3 back = TurnY(TurnX({0, 0, 1}, -view.tilt), view.turn);
    // Half the picture's height at distance 1, so `fieldOfView` is the vertical angle and the
    // width follows from `aspect`.
    const float size = std::tan(glm::radians(view.fieldOfView) / 2);
    eye = view.target + back * view.distance;
    _front = -back;
    _right = normalize(cross(_front, vec3(0, 1, 0)));
    // Has to come before `_right` is scaled, or the aspect would stretch the height too.
    _up = cross(_right, _front) * size;
    _right *= size * aspect;
    _shift = view.shift;
}

vec3 Camera::Ray(vec2 at) const {
    at += _shift;
    return normalize(_front + _right * at.x + _up * at.y);
}

float Dice::Roll() {
    _state = _state * 747796405u + 2891336453u;
    const uint32_t word = ((_state >> ((_state >> 28) + 4)) ^ _state) * 277803737u;
    // Keeps 24 bits, which a float holds exactly, and divides by 2 to the 24th: the result can be
    // 0 but doesn't reach 1.
    return ((word >> 22 ^ word) >> 8) * (1.0f / 16777216.0f);
}

Image Expose(const ImageSize& size, const std::function<vec4(vec2 at, Dice& dice)>& look) {
    Image image(size.width, size.height);
    const int samples = size.samples;
    const vec2 pixel = 2.0f / vec2(size.width, size.height);
    Parallel(size.height, [&](int y) {
        for (int x = 0; x < size.width; ++x) {
            // Seeded by the pixel's place, so the picture doesn't depend on how threads share the
            // rows.
            Dice dice(Scramble(x * 9781u + y * 6271u + 1));
            vec4 sum(0);
            for (int i = 0; i < samples * samples; ++i) {
                // One random point in each square of a grid, which spreads the samples better than
                // rolling freely: `samples` = 3 gives 9 of them.
                const float right = (i % samples + dice.Roll()) / samples,
                            down = (i / samples + dice.Roll()) / samples;
                sum += look({(x + right) * pixel.x - 1, 1 - (y + down) * pixel.y}, dice);
            }
            image.At(x, y) = sum / float(samples * samples);
        }
    });
    return image;
}

Image Render(const Scene& scene, const Lighting& lighting, const View& view, const ImageSize& size) {
    const Camera camera(view, size.width / float(size.height));
    const Tracer tracer(scene, lighting);
    return Expose(size, [&](vec2 at, Dice& dice) {
        const vec3 ray = camera.Ray(at);
        const std::optional<Hit> hit = scene.Cast(camera.eye, ray);
        // A miss counts as zero in all four channels. After averaging, w is the covered share of
        // the pixel and the colour is already weighted by it.
        return hit ? vec4(tracer.Reflected(*hit, ray, 0, dice), 1) : vec4(0);
    });
}

Image RenderGlass(const Scene& scene, const Glass& glass, const View& view, const ImageSize& size) {
    const Camera camera(view, size.width / float(size.height));
    const vec3 before = normalize(vec3(-0.55f, 0.62f, 0.3f)), behind = normalize(vec3(0.6f, 0.4f, -0.6f));
    return Expose(size, [&](vec2 at, Dice&) {
        const vec3 ray = camera.Ray(at);
        vec3 from = camera.eye;
        vec4 sum(0);
        for (int layer = 0; layer < glass.layers; ++layer) {
            const std::optional<Hit> hit = scene.Cast(from, ray);
            if (!hit)
                break;
            // 0 where the glass faces the eye and 1 where it's seen edge on; a higher sharpness
            // narrows the bright rim.
            const float edge = std::pow(max(0.0f, 1 - std::abs(dot(hit->normal, ray))), glass.sharpness);
            if (layer == 0)
                sum = vec4(edge, Saturate(dot(hit->normal, before)), Saturate(dot(hit->normal, behind)), 1);
            else
                sum.x += edge / 2;
            // A step past the surface, so the next ray meets what lies behind it.
            from = hit->point + ray * 1e-2f;
        }
        return sum;
    });
}

} // namespace Drawing
