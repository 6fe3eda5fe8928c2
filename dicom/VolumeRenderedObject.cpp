#include "dicom/VolumeRenderedObject.h"

#include "core/util/DICOMConstants.h"
#include "dicom/drawing/StepColors.h"
#include "dicom/drawing/VolumeTextures.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/Tasks.h"
#include "engine/drawing/Drawing.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

using namespace Engine;

namespace {

/// From -0.5 to 0.5.
MeshRef UnitCube() {
    std::vector<MeshVertex> vertices;
    for (int i = 0; i < 8; ++i)
        vertices.push_back({.position = Vector3(i & 1, i >> 1 & 1, i >> 2) - 0.5f});
    return std::make_shared<const Mesh>(std::move(vertices),
                                        std::vector<std::uint32_t>{0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6,
                                                                   0, 1, 4, 1, 5, 4, 2, 6, 3, 3, 6, 7,
                                                                   0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5});
}

/// Different for each pixel, as evenly spread as can be, so that neither steps on the rays nor grains show.
const TextureRef& Noise() {
    static constexpr int Side = 512;
    static const TextureRef noise = [] {
        std::vector<std::uint8_t> pixels;
        pixels.reserve(Side * Side);
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                const float mixed = glm::fract(0.06711056f * float(x) + 0.00583715f * float(y));
                pixels.push_back(std::uint8_t(glm::fract(52.9829189f * mixed) * 256));
            }
        }
        auto texture = std::make_shared<Texture>(Side, Side, Texture::Format::Coverage);
        texture->Write(0, 0, Side, Side, pixels.data());
        return texture;
    }();
    return noise;
}

/// Where the values in the texture begin on that scale, and how much of it they take.
Vector2 RangeOnScale(const VolumeDataset& dataset) {
    const ValueScale scale = dataset.Scale();
    const float lowest = scale.ShareOf(dataset.GetMinDataValue());
    return {lowest, scale.ShareOf(dataset.GetMaxDataValue()) - lowest};
}

/// From which opacity on something has a surface. Schemes that are clear all over have theirs, too.
float SurfaceOpacity(const std::vector<Vector4>& columns) {
    constexpr float Usual = 0.05f, Least = 0.001f; // or the air would be a solid box
    const float highest = std::ranges::max(columns, {}, &Vector4::a).a;
    return std::clamp(highest / 4, Least, Usual);
}

} // namespace

void VolumeRenderedObject::OnCreated() {
    _renderer = Object().Add<MeshRenderer>();
    _renderer->SetMesh(UnitCube());
    Runtime::Current().Drawing().OnTakenBack.Add(*this, [this] { MakeAnew(); });
}

void VolumeRenderedObject::MakeAnew() {
    if (!_GlobalDataset)
        return;
    _renderer->SetMaterial(nullptr);
    _materials = {};
    _values = nullptr;
    for (const Handle<MeshRenderer>& slice : _slices) {
        if (slice)
            slice->ClearProperties();
    }
    const auto made = std::make_shared<VolumeTextures>();
    Tasks& tasks = Runtime::Current().Tasks();
    tasks.Run([made, dataset = _GlobalDataset, longest = Runtime::Current().Drawing().LongestVolume(),
               &tasks] { *made = VolumeTextures(*dataset, longest, tasks); },
              [self = Handle(this), made, dataset = _GlobalDataset](std::exception_ptr why) {
                  if (!self || why || self->_GlobalDataset != dataset)
                      return;
                  self->MakeMaterials(std::move(*made));
                  self->ShowMode();
                  self->UpdateSteps();
              });
}

void VolumeRenderedObject::InitializeDataset(VolumeDatasetRef dataset, Action<Result<>> onComplete) {
    struct Work {
        VolumeDatasetRef dataset;
        int longest;
        VolumeTextures textures;
    };
    const auto work =
        std::make_shared<Work>(std::move(dataset), Runtime::Current().Drawing().LongestVolume());
    _preparation = Errand(*this);
    const auto ended = [self = Handle(this), work, onComplete,
                        isWanted = _preparation.Watched()](std::exception_ptr why) {
        if (!self || !self->IsActive())
            return;
        if (why)
            return onComplete(Error("There isn't enough memory for this volume."));
        self->Start(self->Upload(std::move(work->dataset), std::move(work->textures), isWanted, onComplete));
    };
    Tasks& tasks = Runtime::Current().Tasks();
    tasks.Run([work, &tasks] { work->textures = VolumeTextures(*work->dataset, work->longest, tasks); },
              ended);
}

/// One a frame, as a driver may take long to find the memory for a large one.
Routine VolumeRenderedObject::Upload(VolumeDatasetRef dataset, VolumeTextures textures,
                                     Errand::Watch isWanted, Action<Result<>> onComplete) {
    const std::array all{textures.values, textures.smooth, textures.normals};
    for (const Texture3DRef& texture : all) {
        if (const Result<> uploaded = Runtime::Current().Drawing().Upload(texture); !uploaded)
            co_return onComplete(uploaded);
        co_await NextFrame();
        if (!isWanted)
            co_return onComplete(Error("Another volume was opened meanwhile."));
    }
    Show(std::move(dataset), std::move(textures));
    // Or the first surface would keep its user waiting.
    while (_warmed < _materials.size()) {
        WarmUp(*_materials[_warmed++]);
        co_await NextFrame();
        if (!isWanted)
            co_return onComplete(Error("Another volume was opened meanwhile."));
    }
    onComplete({});
}

void VolumeRenderedObject::Show(VolumeDatasetRef dataset, VolumeTextures textures) {
    _GlobalDataset = std::move(dataset);
    if (_GlobalDataset->scaleX != 0 && _GlobalDataset->scaleY != 0 && _GlobalDataset->scaleZ != 0)
        Transform().SetLocalScale(_GlobalDataset->Extent());
    MakeMaterials(std::move(textures));
    _keywords = {"MODE_DVR", "DVR_BACKWARD_ON"};
    _renderer->ClearProperties();
    ShowMode();
    SetProperty("_Density", DICOMConstants::_DENSITYDEFAULT);
    SetProperty("_MinVal", 0.0f);
    SetProperty("_MaxVal", 1.0f);
    ShowTransferFunction(TransferFunctionDatabase::CreateTransferFunction());
}

void VolumeRenderedObject::MakeMaterials(VolumeTextures textures) {
    _blocks = std::move(textures.blocks);
    _values = std::move(textures.values);
    Material material("volume", DrawingPass::Volume);
    material.Set("_DataTex", textures.smooth);
    material.Set("_DataRange", RangeOnScale(*_GlobalDataset));
    material.Set("_GradientTex", textures.normals);
    material.Set("_NoiseTex", Noise());
    material.Set("_TextureSize", Vector4(textures.counts, 0));
    material.Set("_BlockSize", float(_blocks.Size()));
    material.Set("_EndOpacity", 0.99f);
    material.Set("_Extent", Transform().LocalScale());
    _materials[0] = std::make_shared<const Material>(material);
    material.EnableKeyword("MODE_SURF");
    _materials[1] = std::make_shared<const Material>(std::move(material));
}

void VolumeRenderedObject::WarmUp(Material whole) const {
    for (const auto& [name, value] : _renderer->Properties())
        whole.Set(name, value);
    Runtime::Current().Drawing().WarmUp(whole);
}

void VolumeRenderedObject::ShowTransferFunction(TransferFunctionRef function) {
    transferFunction = std::move(function);
    transferFunction->GenerateTexture();
    SetProperty("_TFTex", transferFunction->GetTexture());
    SetProperty("_SurfaceOpacity", SurfaceOpacity(transferFunction->Columns()));
    UpdateSteps();
}

void VolumeRenderedObject::SetProperty(const std::string& name, Material::Value value) {
    if (const int* whole = std::get_if<int>(&value))
        value = float(*whole);
    _renderer->SetProperty(name, std::move(value));
    if (name == "_MinVal" || name == "_MaxVal" || name == "_Density")
        UpdateSteps();
}

void VolumeRenderedObject::SetKeyword(const std::string& keyword, bool isOn) {
    if (isOn)
        _keywords.insert(keyword);
    else
        _keywords.erase(keyword);
    // Each keyword of a material has its shader compiled anew, which would be felt, so cuts are told by a
    // number.
    constexpr const char* Cutters[] = {"CUTOUT_PLANE", "CUTOUT_BOX_INCL", "CUTOUT_BOX_EXCL"};
    const auto cutter =
        std::ranges::find_if(Cutters, [this](const char* name) { return _keywords.contains(name); });
    _renderer->SetProperty("_Cutter", cutter == std::end(Cutters) ? 0.0f : float(cutter - Cutters + 1));
    ShowMode();
}

void VolumeRenderedObject::ShowMode() {
    const bool isSurface = _keywords.contains("MODE_SURF");
    if (_GlobalDataset && _renderer->Material() != _materials[isSurface])
        _renderer->SetMaterial(_materials[isSurface]);
}

/// What a ray meets at each step, and which blocks it may pass by.
void VolumeRenderedObject::UpdateSteps() {
    if (!_GlobalDataset || !transferFunction)
        return;
    const StepColors steps(transferFunction->Columns(), _renderer->Float("_Density"),
                           _renderer->Float("_MinVal"), _renderer->Float("_MaxVal"));
    const ValueScale scale = _GlobalDataset->Scale();
    // New textures also tell the cameras to draw again.
    _renderer->SetProperty("_StepColors", steps.Texture());
    _renderer->SetProperty("_EmptyBlocks", _blocks.Distances(steps.Visible(), scale.first, scale.last));
}

void VolumeRenderedObject::AddSlice(MeshRenderer& panel) { _slices.push_back(panel); }

void VolumeRenderedObject::OnLateUpdate(float) {
    std::erase_if(_slices, [](const Handle<MeshRenderer>& slice) { return !slice; });
    if (!_values)
        return;
    const Matrix4 toVolume = glm::inverse(Transform().WorldMatrix());
    for (const Handle<MeshRenderer>& slice : _slices) {
        slice->SetProperty("_DataTex", _values);
        slice->SetProperty("_DataRange", _renderer->Material()->Values().at("_DataRange"));
        for (const char* name : {"_TFTex", "_EmptyBlocks"})
            slice->SetProperty(name, _renderer->Properties().at(name));
        slice->SetProperty("_parentInverseMat", toVolume);
    }
}

bool VolumeRenderedObject::IsVisible() const { return _renderer->IsEnabled(); }
void VolumeRenderedObject::SetVisible(bool isVisible) { _renderer->SetEnabled(isVisible); }

void VolumeRenderedObject::Clear() {
    _preparation.End();
    _GlobalDataset = nullptr;
    transferFunction = nullptr;
    _blocks = {};
    _values = nullptr;
    _renderer->ClearProperties();
    _renderer->SetMaterial(nullptr);
    _materials = {};
    for (const Handle<MeshRenderer>& slice : _slices) {
        if (slice)
            slice->ClearProperties();
    }
}
