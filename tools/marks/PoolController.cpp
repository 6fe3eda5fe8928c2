/*
 * Keeps the marks of one tool in named groups and lends each mark a scene object while its part is
 * shown. Records come in through Place and Restore; Show hangs an object on the part, taken from
 * the ready ones or newly made, and Release takes it back. A record outlives its object, so a mark
 * can wait for its part and appear through ShowOn. Steps back and forth only change which groups
 * are there, and UpdateActive then carries that over to the objects.
 */
#include "tools/marks/PoolController.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/drawing/MeshRenderer.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::PartState;
using Brantor::Anatomy::ToolArtifact;

namespace Brantor::Tools::Poolables {

// The mesh and the material are built once and shared by the objects that Take creates, so this
// has to run before the first mark is shown.
void PoolController::OnCreated() {
    _mesh = _Shape.MakeMesh();
    Material material("surface");
    material.Set("roughness", _Roughness);
    material.Set("specular", 0.045f);
    material.Set("warmth", 0.5f);
    material.Set("wrap", 0.25f);
    _material = std::make_shared<const Material>(std::move(material));
}

// The reference points into _groups and holds only until a group is added or erased.
SpawnGroup& PoolController::Open(const std::string& name, bool isStroke) {
    const Step made{name, false, _steps.Next()};
    return _groups.emplace_back(SpawnGroup{{made, {}}, {}, isStroke, Runtime::Current().Time()});
}

void PoolController::Place(ToolArtifact artifact, const std::string& name, int index, bool isStroke) {
    const auto known = std::ranges::find(_groups, name, &SpawnGroup::name);
    SpawnGroup& group = known == _groups.end() ? Open(name, isStroke) : *known;
    // A mark that arrives twice changes nothing: the check comes before a number is used up or an
    // object is taken.
    if (std::ranges::count(group.Group, index, &Poolable::index) > 0)
        return;
    artifact._ArtId = Object().Name() + std::to_string(++_lastNumber);
    Show(group, group.Group.emplace_back(Poolable{std::move(artifact), nullptr, index}));
}

void PoolController::Restore(std::vector<ToolArtifact> artifacts, const std::string& name, bool isStroke) {
    SpawnGroup& group = Open(name, isStroke);
    for (ToolArtifact& artifact : artifacts) {
        // Reads back the number that Place put behind the name: "Growth12" gives 12, so the next
        // mark gets at least 13. For an id of digits alone, npos + 1 wraps to 0 and the whole id
        // is read.
        const std::size_t number = artifact._ArtId.find_last_not_of("0123456789") + 1;
        _lastNumber = std::max(_lastNumber, int(ParseInt(artifact._ArtId.substr(number)).value_or(0)));
        const int index = int(group.Group.size());
        Show(group, group.Group.emplace_back(Poolable{std::move(artifact), nullptr, index}));
    }
}

// Pairs the nameless groups with the names by order alone. They are taken out first and put back
// at the end, so groups that already had a name come before them.
void PoolController::SetNames(const std::vector<TraceNames::Counted>& names) {
    std::vector<SpawnGroup> nameless;
    std::ranges::copy_if(_groups, std::back_inserter(nameless), &std::string::empty, &SpawnGroup::name);
    std::erase_if(_groups, [](const SpawnGroup& group) { return group.name.empty(); });
    auto next = nameless.begin();
    for (const auto& [name, count] : names) {
        if (next == nameless.end())
            return;
        SpawnGroup group = std::move(*next++);
        group.name = name;
        // With a count of 5 and pieces of 3 and 2 marks, the second piece is joined to the first.
        for (; next != nameless.end() && group.Group.size() < count; ++next) // long ones come in pieces
            std::ranges::move(next->Group, std::back_inserter(group.Group));
        // Each piece counted from 0, and Place tells marks apart by index, so the joined group is
        // numbered anew.
        for (std::size_t i = 0; i < group.Group.size(); ++i)
            group.Group[i].index = int(i);
        // If a group of this name exists already, that one stays and the objects of the brought
        // one are given back. Several groups may remain without a name.
        if (name.empty() || std::ranges::count(_groups, name, &SpawnGroup::name) == 0)
            _groups.push_back(std::move(group));
        else
            ReleaseAll(group);
    }
    // Groups for which no name was left stay nameless.
    std::move(next, nameless.end(), std::back_inserter(_groups));
}

void PoolController::ShowOn(const std::string& partId) {
    for (SpawnGroup& group : _groups) {
        for (Poolable& mark : group.Group) {
            if (mark.record._PartId == partId)
                Show(group, mark);
        }
    }
}

void PoolController::Show(const SpawnGroup& group, Poolable& mark) {
    const Handle<PartState>* part = AnatomyDataManager::Instance()->_SpawnedParts.Find(mark.record._PartId);
    const Handle<SceneObject> shown = part ? (*part)->ShownObject() : nullptr;
    // Without a shown part the record just waits. A mark that already hangs on the right object is
    // left alone, so repeated calls cost little; if the part is now seen as another object, the
    // mark moves there.
    if (!shown || (mark.object && mark.object->Transform().Parent() == &shown->Transform()))
        return;
    const bool isNew = !mark.object;
    SceneObject& object = isNew ? Take() : *mark.object;
    object.Transform().SetParent(&shown->Transform());
    // The record's values are relative to the part, so they follow the change of parent.
    object.Transform().SetLocalPosition(mark.record._LocalPosition);
    object.Transform().SetLocalEuler(mark.record._LocalRotation);
    object.Transform().SetLocalScale(mark.record._LocalScale);
    object.Get<MeshRenderer>()->SetColor("color", mark.record._Color);
    object.Get<MeshRenderer>()->SetColor("scatter", mark.record._Color);
    object.SetActive(IsShown(group));
    mark.object = object;
    // Listeners hear of a newly lent object, not of one that only moves to another parent.
    if (isNew)
        OnShown(object, **part);
}

SceneObject& PoolController::Take() {
    // Only real objects are put in here, but a handle may have become null since then.
    std::erase(_ready, nullptr);
    if (!_ready.empty()) {
        const Handle<SceneObject> object = _ready.back();
        _ready.pop_back();
        return *object;
    }
    SceneObject& object = Scene().Create(Object().Name(), &Transform());
    object.SetTag("Poolable"); // it is no part of the model that it lies on
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(_mesh);
    renderer.SetMaterial(_material);
    return object;
}

void PoolController::Release(Poolable& mark) {
    constexpr std::size_t maxSize = 100;
    // The mark's handle is emptied first, so a second release does nothing.
    const Handle<SceneObject> object = std::exchange(mark.object, nullptr);
    if (!object)
        return;
    if (_ready.size() >= maxSize)
        return object->Destroy();
    object->SetActive(false);
    // Back below this object, so that it no longer hangs on a part.
    object->Transform().SetParent(&Transform());
    _ready.push_back(object);
}

void PoolController::ReleaseAll(SpawnGroup& group) {
    for (Poolable& mark : group.Group)
        Release(mark);
}

bool PoolController::HasArtifacts() const { return std::ranges::any_of(_groups, &SpawnGroup::IsThere); }

bool PoolController::IsGone(const std::string& name) const {
    const auto found = std::ranges::find(_groups, name, &SpawnGroup::name);
    return found != _groups.end() && !found->IsThere();
}

void PoolController::Clear() {
    Keep([](const auto&, bool) { return false; });
}

void PoolController::ForgetGone() {
    Keep([](const auto&, bool isGone) { return !isGone; });
}

// The objects are given back before their group is erased, as afterwards nothing here would know
// them.
void PoolController::Keep(const TraceNames::Stays& stays) {
    std::erase_if(_groups, [&](SpawnGroup& group) {
        const bool goes = !stays({group.name, group.Group.size()}, !group.IsThere());
        if (goes)
            ReleaseAll(group);
        return goes;
    });
}

void PoolController::TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost) {
    for (SpawnGroup& group : _groups)
        group.isUntold |= areLost({group.name, group.Group.size()});
}

std::vector<SpawnGroup> PoolController::TakeUntold() {
    std::vector<SpawnGroup> untold;
    for (SpawnGroup& group : _groups) {
        // The order of the two conditions matters: a group that isn't there keeps its flag and is
        // handed out once it is back.
        if (group.IsThere() && std::exchange(group.isUntold, false))
            untold.push_back(group);
    }
    return untold;
}

void PoolController::RemoveFirst() {
    if (_groups.empty())
        return;
    std::vector<Poolable>& marks = _groups.front().Group;
    Release(marks.front());
    marks.erase(marks.begin());
    if (marks.empty())
        _groups.erase(_groups.begin());
}

std::string PoolController::Switch(bool isBack, const TraceNames::Choice& isMeant) {
    std::string name = _steps.Switch(TraceSteps::Of(_groups), isBack, isMeant);
    UpdateActive();
    return name;
}

void PoolController::Remove(const std::string& names) {
    _steps.Remove(TraceSteps::Of(_groups), _Tool, names);
    UpdateActive();
}

// Hiding leaves the steps alone. IsShown asks for both, so a group that was taken back stays
// unseen when the marks are shown again.
void PoolController::SetArtifactsActive(bool status) {
    _isHidden = !status;
    UpdateActive();
}

void PoolController::UpdateActive() {
    for (const SpawnGroup& group : _groups) {
        for (const Poolable& mark : group.Group) {
            if (mark.object)
                mark.object->SetActive(IsShown(group));
        }
    }
}

} // namespace Brantor::Tools::Poolables
