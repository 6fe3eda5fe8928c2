/*
 * Shows one dataset as a box whose shader follows rays through 3D textures, and works out on the
 * CPU where a ray meets something. A new dataset has its textures made in a background task and
 * uploaded one a frame, and only then does Show put it in place of the old one. Density, value
 * range and transfer function all lead to UpdateSteps, which makes the step colours and the map of
 * empty blocks. A null _GlobalDataset means that nothing is shown, and a null _values that slices
 * get nothing for now.
 */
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
#include <cmath>
#include <iterator>
#include <utility>

using namespace Engine;

namespace {

/// From -0.5 to 0.5.
MeshRef UnitCube() {
    std::vector<MeshVertex> vertices;
    // The bits of i are the corner's x, y and z: 5 is 101 in binary, so it lies at (0.5, -0.5,
    // 0.5).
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
    // The second number is a length, not an end: shares of 0.2 and 0.5 give 0.2 and 0.3.
    return {lowest, scale.ShareOf(dataset.GetMaxDataValue()) - lowest};
}

/// From which opacity on something has a surface. Schemes that are clear all over have theirs, too.
float SurfaceOpacity(const std::vector<Vector4>& columns) {
    constexpr float Usual = 0.05f, Least = 0.001f; // or the air would be a solid box
    // A quarter of the highest opacity counts: 0.1 gives 0.025, while 0.8 is held at 0.05 and 0 at
    // 0.001. There must be at least one column.
    const float highest = std::ranges::max(columns, {}, &Vector4::a).a;
    return std::clamp(highest / 4, Least, Usual);
}

/// The part of a ray that lies in the volume's box.
std::pair<float, float> WithinBox(const Ray& ray, float furthest) {
    float begin = 0, end = furthest;
    for (int axis = 0; axis < 3; ++axis) {
        const float way = ray.direction[axis], from = ray.origin[axis];
        // Without any way along this axis, a ray is either outside for its whole length or not
        // limited by these two sides. Both cases are settled before the division by `way`.
        if (way == 0 && std::abs(from) > 0.5f)
            return {0, 0};
        if (way == 0)
            continue;
        // From -1 with direction 1, the box is entered at 0.5 and left at 1.5. For a ray that
        // misses, begin ends up beyond end, and the loop in FirstSeen doesn't run.
        const auto [entry, exit] = std::minmax({(-0.5f - from) / way, (0.5f - from) / way});
        begin = std::max(begin, entry);
        end = std::min(end, exit);
    }
    return {begin, end};
}

/// A series runs to the patient's left, which lies at -x.
float ValueAt(const VolumeDataset& dataset, const Vector3& place) {
    const glm::ivec3 counts(dataset.dimX, dataset.dimY, dataset.dimZ);
    // With 512 columns, an x of -0.5 comes to 512 and is clamped to 511, while 0.5 comes to 0.
    // GetData doesn't check its indices, so the clamp has to.
    const glm::ivec3 at = glm::clamp(glm::ivec3((place * Vector3(-1, 1, 1) + 0.5f) * Vector3(counts)),
                                     glm::ivec3(0), counts - 1);
    return dataset.GetData(at.x, at.y, at.z);
}

/// What cuts the volume, as its shader knows it.
class Cutter {
public:
    explicit Cutter(const MeshRenderer& volume) : _kind(Kind(int(volume.Float("_Cutter")))) {
        const auto found = volume.Properties().find("_CrossSectionMatrix");
        if (found != volume.Properties().end())
            _toCutter = std::get<Matrix4>(found->second);
    }
    bool Removes(const Vector3& place) const {
        // In the cutter's own space its box reaches from -0.5 to 0.5, and its plane is y = 0, of
        // which the upper side goes.
        const Vector3 at = _toCutter * Vector4(place, 1), away = glm::abs(at);
        const bool isInBox = std::max({away.x, away.y, away.z}) <= 0.5f;
        return (_kind == Kind::Plane && at.y > 0) || (_kind == Kind::KeepingBox && !isInBox) ||
               (_kind == Kind::RemovingBox && isInBox);
    }

private:
    // The order must match Cutters in SetKeyword, which writes the position in that list plus one.
    enum class Kind { None, Plane, KeepingBox, RemovingBox };
    Kind _kind;
    Matrix4 _toCutter{1};
};

} // namespace

void VolumeRenderedObject::OnCreated() {
    _renderer = Object().Add<MeshRenderer>();
    _renderer->SetMesh(UnitCube());
    Runtime::Current().Drawing().OnTakenBack.Add(*this, [this] { MakeAnew(); });
}

// The renderer keeps its properties here, so density, range and cuts are still there when the new
// materials arrive.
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
                  // The dataset may have been cleared or replaced while the task ran, and these
                  // textures would then belong to something else.
                  if (!self || why || self->_GlobalDataset != dataset)
                      return;
                  // This goes first, as it sets the materials that ShowMode picks from and the
                  // blocks that UpdateSteps reads.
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
    // The task and its end share this, so it lives until both are done with it.
    const auto work =
        std::make_shared<Work>(std::move(dataset), Runtime::Current().Drawing().LongestVolume());
    // This takes the place of the errand before, whose upload then finds that it isn't wanted any
    // more.
    _preparation = Errand(*this);
    const auto ended = [self = Handle(this), work, onComplete,
                        isWanted = _preparation.Watched()](std::exception_ptr why) {
        // Nobody hears from onComplete if the object has gone or is inactive by now.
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
        // Until Show is called the old volume is untouched, so a failure here leaves it as it was.
        if (const Result<> uploaded = Runtime::Current().Drawing().Upload(texture); !uploaded)
            co_return onComplete(uploaded);
        co_await NextFrame();
        // Another volume may have been asked for during the wait, so this is looked at again after
        // each frame.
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
    // An extent of 0 would flatten the box and leave its matrix without an inverse, so the scale
    // before stays then. This has to come before MakeMaterials, which copies the scale into
    // "_Extent".
    if (_GlobalDataset->scaleX != 0 && _GlobalDataset->scaleY != 0 && _GlobalDataset->scaleZ != 0)
        Transform().SetLocalScale(_GlobalDataset->Extent());
    MakeMaterials(std::move(textures));
    _keywords = {"MODE_DVR", "DVR_BACKWARD_ON"};
    // What was set for the volume before goes, its cuts included.
    _renderer->ClearProperties();
    ShowMode();
    SetProperty("_Density", DICOMConstants::_DENSITYDEFAULT);
    SetProperty("_MinVal", 0.0f);
    SetProperty("_MaxVal", 1.0f);
    // This comes last, so that the steps are finally made from this function and the three values
    // above.
    ShowTransferFunction(TransferFunctionDatabase::CreateTransferFunction());
}

void VolumeRenderedObject::MakeMaterials(VolumeTextures textures) {
    // "_BlockSize" is read from the member further down, so the blocks have to be moved there
    // first.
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
    // A copy is stored before the keyword is switched on, so this one stays free of it. ShowMode
    // uses the places as an index: 0 for the whole volume, 1 for surfaces.
    _materials[0] = std::make_shared<const Material>(material);
    material.EnableKeyword("MODE_SURF");
    _materials[1] = std::make_shared<const Material>(std::move(material));
}

void VolumeRenderedObject::WarmUp(Material whole) const {
    // The copy takes on what the renderer has set for itself, so that it is warmed up with the
    // values it will be drawn with.
    for (const auto& [name, value] : _renderer->Properties())
        whole.Set(name, value);
    Runtime::Current().Drawing().WarmUp(whole);
}

void VolumeRenderedObject::ShowTransferFunction(TransferFunctionRef function) {
    transferFunction = std::move(function);
    // The nodes may have changed within the same function, so the texture is generated again
    // before it is fetched.
    transferFunction->GenerateTexture();
    SetProperty("_TFTex", transferFunction->GetTexture());
    SetProperty("_SurfaceOpacity", SurfaceOpacity(transferFunction->Columns()));
    // Neither of the two names above makes SetProperty update the steps, so it is done here.
    UpdateSteps();
}

void VolumeRenderedObject::SetProperty(const std::string& name, Material::Value value) {
    // Whole numbers are stored as floats, since these values are read back with Float.
    if (const int* whole = std::get_if<int>(&value))
        value = float(*whole);
    _renderer->SetProperty(name, std::move(value));
    // The step colours are made from these three. UpdateSteps reads them from the renderer, so the
    // new value must already be there.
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
    // If several cuts are on, the first in the list wins.
    const auto cutter =
        std::ranges::find_if(Cutters, [this](const char* name) { return _keywords.contains(name); });
    // No cut gives 0, "CUTOUT_PLANE" gives 1 and "CUTOUT_BOX_EXCL" gives 3, which Cutter reads as
    // RemovingBox.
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
    // Show sets properties before the first transfer function exists, so this can be called too
    // early to do anything.
    if (!_GlobalDataset || !transferFunction)
        return;
    _steps.emplace(transferFunction->Columns(), _renderer->Float("_Density"), _renderer->Float("_MinVal"),
                   _renderer->Float("_MaxVal"));
    const ValueScale scale = _GlobalDataset->Scale();
    // New textures also tell the cameras to draw again.
    _renderer->SetProperty("_StepColors", _steps->Texture());
    // Which blocks are empty depends on what the steps let be seen, so they must have been made
    // just before.
    _renderer->SetProperty("_EmptyBlocks", _blocks.Distances(_steps->Visible(), scale.first, scale.last));
}

/// As the shader follows a ray, from value to value.
std::optional<float> VolumeRenderedObject::FirstSeen(const Ray& ray, float furthest) const {
    constexpr float ClearlySeen = 0.3f, FewestSteps = 16;
    if (!_GlobalDataset || !_steps)
        return std::nullopt;
    const auto [begin, end] = WithinBox(ray, furthest);
    const Vector3 extent = Transform().LocalScale();
    // The box's diagonal divided by the density is a step in metres, and dividing by the metres in
    // one length of the direction makes it a step along the ray. A diagonal of 1.3 at density 130
    // gives 0.01, and with a direction that spans 1.2 metres about 0.0083.
    const float step = glm::length(extent) / std::max(_renderer->Float("_Density"), FewestSteps) /
                       glm::length(ray.direction * extent);
    const Cutter cutter(*_renderer);
    const ValueScale scale = _GlobalDataset->Scale();
    float seen = 0;
    // Values are taken from the middle of each step.
    for (float way = begin + step / 2; way < end; way += step) {
        const Vector3 place = ray.At(way);
        if (cutter.Removes(place))
            continue;
        // Going from front to back, each step adds its share of what still shines through: two
        // with opacity 0.2 give 0.2 and then 0.36, which is enough to be seen.
        seen += (1 - seen) *
                _steps->Opacity(std::clamp(scale.ShareOf(ValueAt(*_GlobalDataset, place)), 0.0f, 1.0f));
        if (seen > ClearlySeen)
            return way;
    }
    return std::nullopt;
}

// Only a handle is kept, and the panel gets its textures at the next OnLateUpdate.
void VolumeRenderedObject::AddSlice(MeshRenderer& panel) { _slices.push_back(panel); }

void VolumeRenderedObject::OnLateUpdate(float) {
    // The loop below uses each handle without asking whether its panel still exists, so those that
    // have gone leave first.
    std::erase_if(_slices, [](const Handle<MeshRenderer>& slice) { return !slice; });
    // While _values is set, the renderer has its material and the properties that are looked up
    // below. Whoever clears those must clear _values as well.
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
    // Otherwise an upload that is still under way could show its volume after this.
    _preparation.End();
    _GlobalDataset = nullptr;
    transferFunction = nullptr;
    _steps.reset();
    _blocks = {};
    _values = nullptr;
    _renderer->ClearProperties();
    _renderer->SetMaterial(nullptr);
    _materials = {};
    // The panels stay in the list, so they will show the next dataset, too.
    for (const Handle<MeshRenderer>& slice : _slices) {
        if (slice)
            slice->ClearProperties();
    }
}
