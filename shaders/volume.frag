// Follows a ray through a scanned volume, from the eye until nothing more can be seen.
#include "volume.glsl"
#include "light.glsl"

uniform sampler3D _GradientTex; // which way a surface looks, as long as it is clear, and how clear that is
uniform highp sampler2D _StepColors; // the sum of all colours before each value from 0 to 1, in 2048 columns
uniform sampler2D _NoiseTex;
uniform highp usampler3D _EmptyBlocks; // the distance to the next block in which there may be something to see
uniform vec4 _TextureSize;
uniform float _BlockSize;
uniform vec3 _Extent;   // in metres
uniform float _Density; // steps along the diagonal
uniform float _MinVal, _MaxVal;
uniform float _EndOpacity; // where a ray ends, as hardly anything behind is seen
uniform float _Cutter; // what cuts the volume: nothing, a plane, a box that keeps what is in it, or one that removes it
uniform mat4 _CrossSectionMatrix; // into its space
uniform mat4 toView;
uniform mat4 fromClip;
uniform float rowsAside; // from where a pixel is in the picture
uniform highp sampler2D solidDepths;
uniform float rayStart;

out vec4 result;

vec2 pixel() { return gl_FragCoord.xy - vec2(0.0, rowsAside); }

vec3 placeAt(float depth) {
    vec2 across = pixel() / vec2(textureSize(solidDepths, 0));
    vec4 place = fromClip * vec4(vec3(across, depth) * 2.0 - 1.0, 1.0);
    return place.xyz / place.w;
}

// Directions in the texture, with lengths in metres.
struct Directions {
    vec3 toKey, toFill, up, toViewer, halfway;
};

vec3 alongTexture(vec3 local) { return local * vec3(-1.0, 1.0, 1.0); }

Directions directionsFor(vec3 ray) {
    // From the camera's x, y and the way towards it.
    mat3 turn = mat3(normalize(toView[0].xyz), normalize(toView[1].xyz), normalize(toView[2].xyz));
    const vec3 towards = vec3(1.0, 1.0, -1.0);
    Directions directions;
    directions.toKey = alongTexture(keyDirection * towards * turn);
    directions.toFill = alongTexture(fillDirection * towards * turn);
    directions.up = alongTexture(vec3(0.0, 1.0, 0.0) * turn);
    directions.toViewer = -normalize(alongTexture(ray * _Extent));
    directions.halfway = normalize(directions.toKey + directions.toViewer);
    return directions;
}

// As on the surfaces of the body, with what they throw back as the last number. The square root stands for the way
// to linear light and back.
vec4 lightOn(vec3 normal, Directions directions) {
    float day = clamp((dot(normal, directions.toKey) + 0.25) / 1.25, 0.0, 1.0);
    float fill = clamp((dot(normal, directions.toFill) + 0.4) / 1.4, 0.0, 1.0);
    vec3 around = mix(groundColor, skyColor, dot(normal, directions.up) * 0.5 + 0.5);
    float shine = max(dot(normal, directions.halfway), 0.0);
    shine *= shine;
    shine *= shine;
    shine *= shine;
    shine *= shine;
    return vec4(sqrt(keyColor * day + fillColor * fill + around), 0.08 * shine);
}

struct Ray {
    vec3 from, along; // in the texture, by the metre
    vec3 fromInBlocks, alongInBlocks, inverse;
    bvec3 isAhead;
    float step, stepsInMetre;
    float low, high; // the range of values that is to be seen
    float begin, end;
    vec2 gap; // what a box has removed on the way
    vec3 cut, cutBehindGap; // the normals of cuts behind which it begins, and goes on
    Directions directions;
};

// What has no surface is lit as if it looked at the viewer. Within thin layers the normals turn around, so they are
// read where the ray comes from, and a side that still looks away is lit like the other.
vec3 normalAt(Ray ray, float t) {
    const float Before = 0.001; // as far as the normals are smoothed
    vec4 surface = texture(_GradientTex, ray.from + ray.along * (t - Before));
    vec3 normal = surface.xyz * 2.0 - 1.0, toViewer = ray.directions.toViewer;
    float away = max(-dot(normal, toViewer), 0.0);
    return normal + toViewer * (2.0 * away + 1.0 - surface.a);
}

// From `t` to the next block with something in it, in whole steps; returns where that ends.
float nextBlock(inout Ray ray, inout float t, inout bool hasSkipped) {
    while (t < ray.end) {
        if (t >= ray.gap.x) {
            t += ray.step * max(ceil((ray.gap.y - t) * ray.stepsInMetre), 0.0);
            ray.begin = ray.gap.y;
            ray.cut = ray.cutBehindGap;
            ray.gap.x = ray.end;
            hasSkipped = true;
        }
        vec3 place = ray.fromInBlocks + ray.alongInBlocks * t, block = floor(place);
        float empty = float(texelFetch(_EmptyBlocks, ivec3(block), 0).r);
        // Out of the block, or of all around it that are empty too.
        vec3 ways = (block - place + mix(vec3(min(1.0 - empty, 0.0)), vec3(max(empty, 1.0)), ray.isAhead)) * ray.inverse;
        float way = min(min(ways.x, ways.y), ways.z);
        if (empty == 0.0)
            return min(t + max(way, 0.01 * ray.step), ray.gap.x); // or one on the border would stay there
        t += ray.step * max(ceil(way * ray.stepsInMetre), 1.0);
        hasSkipped = true;
    }
    return ray.end;
}

#ifdef MODE_SURF

uniform float _SurfaceOpacity; // from which on it is solid

bool isSolid(Ray ray, float t) {
    float value = valueAt(ray.from + ray.along * t);
    return value >= ray.low && value <= ray.high && colorOf(value).a >= _SurfaceOpacity;
}

// The first surface on the way.
vec4 march(Ray ray, float noise) {
    float t = ray.begin + ray.step * noise;
    bool isFound = false, hasSkipped = false;
    while (t < ray.end && !isFound) {
        float blockEnd = nextBlock(ray, t, hasSkipped);
        while (t < blockEnd && !isFound) {
            isFound = isSolid(ray, t);
            t += ray.step;
        }
    }
    if (!isFound)
        return vec4(0.0);
    float inside = t - ray.step, outside = max(inside - ray.step, ray.begin);
    bool isCut = ray.cut != vec3(0.0) && isSolid(ray, ray.begin) && inside - ray.begin <= ray.step;
    for (int i = 0; i < 5; ++i) {
        float middle = 0.5 * (inside + outside);
        if (isSolid(ray, middle))
            inside = middle;
        else
            outside = middle;
    }
    vec3 at = ray.from + ray.along * inside;
    vec3 normal = isCut ? ray.cut : normalAt(ray, inside);
    normal *= sign(dot(normal, ray.directions.toViewer)); // seen from within, too
    vec4 light = lightOn(normal, ray.directions);
    return vec4(colorOf(valueAt(at)).rgb * light.rgb + light.a, 1.0);
}

#else

// The light of what was cut through is that of the cut, not of the surfaces that begin there.
vec3 behindCut(vec3 normal, vec3 cut, float depth) {
    return cut == vec3(0.0) ? normal : mix(cut, normal, clamp(depth * 400.0, 0.0, 1.0));
}

struct Passed {
    highp int column; // or drivers take 16 bits, which cost more
    vec4 sum; // of all colours before it
};

// What the step to this place adds, with its colour multiplied by its opacity: the mean of all values on the way.
vec4 stepTo(Ray ray, float t, inout Passed before) {
    highp int column = int(clamp(valueAt(ray.from + ray.along * t), 0.0, 1.0) * 2046.0 + 0.5);
    column += int(column == before.column); // there is a mean in any case
    vec4 sum = texelFetch(_StepColors, ivec2(column, 0), 0);
    vec4 mean = (sum - before.sum) / float(column - before.column);
    before = Passed(column, sum);
    return mean;
}

vec4 march(Ray ray, float noise) {
    float t = ray.begin + ray.step * noise;
    vec4 sum = vec4(0.0);
    Passed before = Passed(0, vec4(0.0));
    bool isFirst = true; // behind what was empty one goes a step back, to know where the values come from
    while (t < ray.end && sum.a < _EndOpacity) {
        float blockEnd = nextBlock(ray, t, isFirst);
        t -= isFirst ? ray.step : 0.0;
        while (t < blockEnd && sum.a < _EndOpacity) { // two steps have their light in common
            vec4 light = lightOn(behindCut(normalAt(ray, t), ray.cut, t - ray.begin), ray.directions);
            vec4 color = stepTo(ray, t, before) * (isFirst ? 0.0 : 1.0 - sum.a);
            isFirst = false;
            sum += vec4(color.rgb * light.rgb + color.a * light.a, color.a);
            t += ray.step;
            color = stepTo(ray, t, before) * (t < ray.gap.x ? 1.0 - sum.a : 0.0);
            sum += vec4(color.rgb * light.rgb + color.a * light.a, color.a);
            t += ray.step;
        }
    }
    return sum;
}

#endif

// Where a ray is in a box from -0.5 to 0.5, and across which axis it comes in and leaves.
vec2 inBox(vec3 from, vec3 along, out vec3 entry, out vec3 exit) {
    vec3 sides = (-0.5 - from) / along, others = (0.5 - from) / along;
    vec3 entries = min(sides, others), exits = max(sides, others);
    vec2 range = vec2(max(max(entries.x, entries.y), entries.z), min(min(exits.x, exits.y), exits.z));
    entry = vec3(equal(entries, vec3(range.x)));
    exit = vec3(equal(exits, vec3(range.y)));
    return range;
}

// A row of the cutter's matrix is the normal of one of its sides. It is lit so that one can read the cut from wherever
// it is seen.
vec3 cutAlong(vec3 side, Directions directions) {
    vec3 normal = normalize(alongTexture(side * mat3(_CrossSectionMatrix) / _Extent));
    return normalize(normal * sign(dot(normal, directions.toViewer)) + directions.toViewer);
}

void cutRay(inout Ray ray, vec3 eye, vec3 way) {
    const float Plane = 1.0, KeepingBox = 2.0;
    vec3 from = (_CrossSectionMatrix * vec4(eye, 1.0)).xyz, along = mat3(_CrossSectionMatrix) * way;
    if (_Cutter == Plane) {
        float crossing = -from.y / along.y;
        if (along.y > 0.0) {
            ray.end = min(ray.end, crossing);
        } else if (crossing > ray.begin) {
            ray.begin = crossing;
            ray.cut = cutAlong(vec3(0.0, 1.0, 0.0), ray.directions);
        }
        return;
    }
    vec3 entry, exit;
    vec2 box = inBox(from, along, entry, exit);
    if (_Cutter == KeepingBox) {
        if (box.x > ray.begin)
            ray.cut = cutAlong(entry, ray.directions);
        ray.begin = max(ray.begin, box.x);
        ray.end = min(ray.end, box.y);
    } else if (box.x < box.y && box.y > ray.begin) {
        ray.gap = box;
        ray.cutBehindGap = cutAlong(exit, ray.directions);
    }
}

void main() {
    vec3 eye = placeAt(0.0), way = placeAt(texelFetch(solidDepths, ivec2(pixel()), 0).r) - eye;
    float end = length(way * _Extent);
    way /= end;
    way = mix(way, vec3(1e-6), lessThan(abs(way), vec3(1e-6))); // dividing by it leaves a number
    vec3 entry, exit;
    vec2 range = inBox(eye, way, entry, exit);

    Ray ray;
    ray.begin = max(range.x, 0.0);
    ray.end = min(range.y, end);
    ray.from = inTexture(eye);
    ray.along = alongTexture(way);
    vec3 blocks = _TextureSize.xyz / _BlockSize;
    ray.fromInBlocks = ray.from * blocks;
    ray.alongInBlocks = ray.along * blocks;
    ray.inverse = 1.0 / ray.alongInBlocks;
    ray.isAhead = greaterThan(ray.along, vec3(0.0));
    ray.step = length(_Extent) / max(_Density, 16.0);
    ray.stepsInMetre = 1.0 / ray.step;
    ray.low = _MinVal > 0.0 ? _MinVal : -1.0;
    ray.high = _MaxVal < 1.0 ? _MaxVal : 2.0;
    ray.directions = directionsFor(way);
    ray.cut = ray.cutBehindGap = vec3(0.0);
    ray.gap = vec2(1e9);
    if (_Cutter > 0.0)
        cutRay(ray, eye, way);
    ray.gap.x = min(ray.gap.x, ray.end);
    result = march(ray, fract(texelFetch(_NoiseTex, ivec2(pixel()) & 511, 0).r + rayStart));
}
