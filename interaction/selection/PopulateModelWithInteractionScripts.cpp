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
    const std::string id = object.Name().substr(0, IdLength);
    const auto initialize = [&](auto& part) {
        part._IsSubPart = body->_subPartInfos.contains(id);
        part.Initialize(id, body->GetPartState(body->WholePartOf(id)));
    };
    if (Platform::Current()._IsVR())
        initialize(object.Add<BonePartDemo>());
    else
        initialize(object.Add<BonePartSelectableOnlyDemo>());
    const MeshRef& mesh = object.Get<MeshRenderer>()->Mesh();
    if (mesh && !object.Get<MeshCollider>())
        object.Add<MeshCollider>().SetTree(TreeOf(*mesh));
}

} // namespace

void PopulateModelWithInteractionScripts::Traverse(Transform& model) {
    const std::vector<Transform*> children = model.Children(); // labels may join them
    for (Transform* child : children)
        Traverse(*child);
    SceneObject& object = model.Object();
    if (object.Tag() != "Poolable" && object.Get<MeshRenderer>() && !object.Get<ISelectable>())
        MakeInteractive(object);
}

} // namespace Brantor::Anatomy
