/*
 * Wraps an Embree scene of triangle meshes and keeps beside it what Embree doesn't know: normals,
 * materials, paint and fibres. Add gives each mesh the index of its item as geometry ID, so that
 * Cast can find the item from a hit and blend its values between the triangle's corners. Close has
 * to come between the last Add and the first ray.
 */
#include "authoring/drawing/pictures/Scene.h"

#include <embree3/rtcore.h>

#include <cstring>
#include <deque>

namespace Drawing {

namespace {

constexpr float Gap = 1e-3f; // a ray doesn't meet the surface it leaves

RTCRay MakeRay(vec3 from, vec3 direction) {
    RTCRay ray{};
    ray.org_x = from.x, ray.org_y = from.y, ray.org_z = from.z;
    ray.dir_x = direction.x, ray.dir_y = direction.y, ray.dir_z = direction.z;
    ray.tnear = Gap;
    ray.tfar = 1e9f;
    ray.mask = ~0u;
    return ray;
}

template <typename T>
void CopyBuffer(RTCGeometry geometry, RTCBufferType type, RTCFormat format, const std::vector<T>& values) {
    // Embree allocates the buffer and owns it. T has to be laid out just as `format` says, with no
    // padding.
    void* buffer = rtcSetNewGeometryBuffer(geometry, type, 0, format, sizeof(T), values.size());
    std::memcpy(buffer, values.data(), values.size() * sizeof(T));
}

} // namespace

struct Scene::Contents {
    struct Item {
        Mesh mesh;
        Material material;
        std::vector<vec4> paint;
        std::vector<float> fibres;
    };

    ~Contents() {
        rtcReleaseScene(scene);
        rtcReleaseDevice(device);
    }

    // The scene is made from the device, so the device has to be declared first.
    RTCDevice device = rtcNewDevice(nullptr);
    RTCScene scene = rtcNewScene(device);
    // Hits refer to the materials in here. A deque leaves its items in place when more are added
    // at the end.
    std::deque<Item> items;
};

Scene::Scene() : _contents(std::make_unique<Contents>()) {}
Scene::~Scene() = default;
Scene::Scene(Scene&&) noexcept = default;

void Scene::Add(Mesh mesh, Material material, std::vector<vec4> paint, std::vector<float> fibres) {
    RTCGeometry geometry = rtcNewGeometry(_contents->device, RTC_GEOMETRY_TYPE_TRIANGLE);
    CopyBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, RTC_FORMAT_FLOAT3, mesh.points);
    CopyBuffer(geometry, RTC_BUFFER_TYPE_INDEX, RTC_FORMAT_UINT3, mesh.triangles);
    rtcCommitGeometry(geometry);
    // The ID is the index that the item is about to get, so this has to come before the push_back.
    // The scene keeps its own reference to the geometry, and ours can go.
    rtcAttachGeometryByID(_contents->scene, geometry, unsigned(_contents->items.size()));
    rtcReleaseGeometry(geometry);
    _contents->items.push_back({std::move(mesh), std::move(material), std::move(paint), std::move(fibres)});
}

void Scene::Close() { rtcCommitScene(_contents->scene); }

std::optional<Hit> Scene::Cast(vec3 from, vec3 direction) const {
    RTCRayHit ray{.ray = MakeRay(from, direction), .hit = {}};
    // Stays like this if nothing is met. Left at 0 it would look like a hit on the first mesh.
    ray.hit.geomID = RTC_INVALID_GEOMETRY_ID;
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    rtcIntersect1(_contents->scene, &context, &ray);
    if (ray.hit.geomID == RTC_INVALID_GEOMETRY_ID)
        return {};

    const auto& [mesh, material, paint, fibres] = _contents->items[ray.hit.geomID];
    const glm::uvec3 corners = mesh.triangles[ray.hit.primID];
    const float u = ray.hit.u, v = ray.hit.v;
    const auto here = [&](const auto& values) {
        // Embree's u and v are the weights of the second and third corner; the first gets the
        // rest.
        return values[corners.x] * (1 - u - v) + values[corners.y] * u + values[corners.z] * v;
    };
    const vec3 smooth = normalize(here(mesh.normals));
    const vec3 face = normalize(vec3(ray.hit.Ng_x, ray.hit.Ng_y, ray.hit.Ng_z));
    // Meshes can be seen from behind, so both normals are turned to the side that the ray comes
    // from.
    const vec3 towardsRay = dot(face, direction) > 0 ? -face : face;
    const vec3 normal = dot(smooth, towardsRay) < 0 ? -smooth : smooth;
    return Hit{ray.ray.tfar, from + direction * ray.ray.tfar,       normal,
               towardsRay,   paint.empty() ? vec4(0) : here(paint), fibres.empty() ? 0 : here(fibres),
               material};
}

bool Scene::IsBlocked(vec3 from, vec3 direction) const {
    RTCRay ray = MakeRay(from, direction);
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    rtcOccluded1(_contents->scene, &context, &ray);
    // Embree reports a blocked ray by setting `tfar` to minus infinity.
    return ray.tfar < 0;
}

} // namespace Drawing
