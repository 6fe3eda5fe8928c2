#include "engine/drawing/MeshRenderer.h"

#include "engine/Scene.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/device/SeenMeshes.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

namespace {

std::uint64_t NextNumber() {
    static std::uint64_t last = 0;
    return ++last;
}

constexpr const char* Hover = "_EnableHover";

} // namespace

MeshRenderer::~MeshRenderer() { MeshRenderer::OnDisabled(); }

void MeshRenderer::SetMesh(MeshRef mesh) {
    _mesh = std::move(mesh);
    ShapeChanged();
}

void MeshRenderer::SetMaterial(std::shared_ptr<const Engine::Material> material) {
    _material = std::move(material);
    ShapeChanged();
}

void MeshRenderer::SetCut(CutRef cut, Handle<const SceneObject> solid) {
    if (_cut == cut && _solid == solid)
        return;
    _cut = std::move(cut);
    _solid = solid;
    ShapeChanged();
}

void MeshRenderer::SetBones(std::vector<Handle<Engine::Transform>> bones, std::size_t root) {
    _bones = std::move(bones);
    _rootBone = root;
    ShapeChanged();
}

MeshPlace MeshRenderer::Place() const {
    MeshPlace place{Transform().WorldMatrix(), _mesh->Extent(), {}};
    const std::vector<Vector3>& rests = _mesh->Skin().rests;
    for (std::size_t i = 0; i < rests.size(); ++i) {
        const bool isThere = i < _bones.size() && _bones[i];
        place.bones.push_back(isThere ? glm::translate(_bones[i]->WorldMatrix(), -rests[i]) : place.toWorld);
    }
    if (_rootBone >= rests.size())
        return place;
    place.toWorld = place.bones[_rootBone];
    const Matrix4 fromWorld = glm::inverse(place.toWorld);
    place.extent = {};
    for (std::size_t i = 0; i < rests.size(); ++i)
        place.extent.Add(Engine::BoundsOf(_mesh->ExtentOf(i), fromWorld * place.bones[i]));
    return place;
}

void MeshRenderer::SetProperty(const std::string& name, Material::Value value) {
    const auto [entry, isNew] = _properties.try_emplace(name, value);
    if (!isNew && std::exchange(entry->second, value) == value)
        return;
    if (name == Hover) { // the outline lies over the picture, which needn't be drawn again
        _isHovered = Float(Hover) > 0;
        Scene().MarkVisibleChange();
    } else {
        LookChanged();
    }
}

void MeshRenderer::SetColor(const std::string& name, const Color& color) {
    SetProperty(name, Vector4(color.r, color.g, color.b, color.a));
}

void MeshRenderer::ClearProperty(const std::string& name) {
    if (_properties.erase(name) != 0)
        LookChanged();
}

void MeshRenderer::ClearProperties() {
    _properties.clear();
    LookChanged();
}

float MeshRenderer::Float(const std::string& name) const {
    const auto in = [&name](const Material::ValuesByName& values) -> const Material::Value* {
        const auto found = values.find(name);
        return found == values.end() ? nullptr : &found->second;
    };
    const Material::Value* value = in(_properties);
    if (!value && _material)
        value = in(_material->Values());
    const float* number = value ? std::get_if<float>(value) : nullptr;
    return number ? *number : 0;
}

void MeshRenderer::ShapeChanged() {
    _shapeNumber = NextNumber();
    LookChanged();
}

void MeshRenderer::LookChanged() {
    _lookNumber = NextNumber();
    _isFaded = Float("_Fade") > 0 || Float("_EnableFade") > 0;
    _isHovered = Float(Hover) > 0;
    Scene().MarkVisibleChange();
}

bool MeshRenderer::IsClear() const {
    const DrawingPass pass = _material ? _material->Pass() : DrawingPass::Solid;
    return _isFaded || pass == DrawingPass::Glass || pass == DrawingPass::Outline;
}

bool MeshRenderer::IsInViewOf(const Camera& camera) const {
    return IsActive() && _mesh && !_mesh->Extent().IsEmpty() &&
           !IsOutside(_mesh->Extent(), camera.Views(), camera.ViewMatrix() * Transform().WorldMatrix());
}

std::vector<MeshRenderer*>& MeshRenderer::Active() {
    static std::vector<MeshRenderer*> active;
    return active;
}

void MeshRenderer::OnEnabled() {
    Active().push_back(this);
    _place = Active().size();
}

void MeshRenderer::OnDisabled() {
    if (_place == 0)
        return;
    Active().back()->_place = _place;
    Active()[_place - 1] = Active().back();
    Active().pop_back();
    _place = 0;
}

namespace {

/// Around what the plane leaves of the box, in the world.
Box WithoutCutOff(const Box& box, const Matrix4& toWorld, const Vector4& plane) {
    Box left;
    const std::array<Vector3, 8> corners = box.Corners();
    const auto place = [&](std::size_t corner) { return Vector3(toWorld * Vector4(corners[corner], 1)); };
    for (std::size_t from = 0; from < corners.size(); ++from) {
        const float above = glm::dot(plane, Vector4(place(from), 1));
        if (above >= 0)
            left.Add(place(from));
        for (const std::size_t axis : {1, 2, 4}) {
            const float other = glm::dot(plane, Vector4(place(from | axis), 1));
            if ((above < 0) != (other < 0))
                left.Add(glm::mix(place(from), place(from | axis), above / (above - other)));
        }
    }
    return left;
}

} // namespace

Box BoundsOf(const SceneObject& object) {
    const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>();
    if (!renderer || !renderer->Mesh())
        return {};
    const MeshPlace place = renderer->Place();
    const Box whole = BoundsOf(place.extent, place.toWorld);
    Box left = whole;
    for (const Cut* cut = renderer->Cut().get(); cut && !whole.IsEmpty(); cut = cut->second.get()) {
        const Box beside = WithoutCutOff(place.extent, place.toWorld, cut->InWorld());
        left = {glm::max(left.low, beside.low), glm::min(left.high, beside.high)};
    }
    return left.IsEmpty() ? whole : left;
}

} // namespace Engine
