/*
 * Walks through a model from its leaves up and makes its drawn objects selectable, with the id
 * taken from the name, the state of the whole part and a collider to point at. MakeSelectable
 * picks the script for headsets or for other devices and can also be used alone.
 */
#include "interaction/selection/PopulateModelWithInteractionScripts.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/Platform.h"
#include "interaction/selection/BonePartDemo.h"
#include "interaction/selection/BonePartSelectableOnlyDemo.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

void MakeInteractive(SceneObject& object) {
    constexpr std::size_t IdLength = 9;
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    // The name may go on after the ninth character; a shorter one is taken whole.
    const std::string id = object.Name().substr(0, IdLength);
    MakeSelectable(object, id, body->GetPartState(body->WholePartOf(id)), body->_subPartInfos.contains(id));
    const MeshRef& mesh = object.Get<MeshRenderer>()->Mesh();
    if (mesh && !object.Get<MeshCollider>())
        object.Add<MeshCollider>().SetTree(TreeOf(*mesh));
}

} // namespace

ISelectable& MakeSelectable(SceneObject& object, const std::string& id, Handle<PartState> partState,
                            bool isSubPart) {
    const auto initialize = [&](auto& part) -> ISelectable& {
        // Set before Initialize, so that it is already in place there.
        part._IsSubPart = isSubPart;
        part.Initialize(id, partState);
        return part;
    };
    return Platform::Current()._IsVR() ? initialize(object.Add<BonePartDemo>())
                                       : initialize(object.Add<BonePartSelectableOnlyDemo>());
}

void PopulateModelWithInteractionScripts::Traverse(Transform& model) {
    const std::vector<Transform*> children = model.Children(); // labels may join them
    for (Transform* child : children)
        Traverse(*child);
    SceneObject& object = model.Object();
    // An object that is selectable already is skipped, so a second walk adds no second script.
    if (object.Tag() != "Poolable" && object.Get<MeshRenderer>() && !object.Get<ISelectable>())
        MakeInteractive(object);
}

} // namespace Brantor::Anatomy
