/*
 * Builds a small tree of objects and checks which of them get a collider and a selectable script,
 * and that a second pass adds no more. What an object gets depends on its mesh, its tag and the
 * part id at the start of its name.
 */
#include "anatomy/AnatomyDataManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/selection/BonePartSelectableOnlyDemo.h"
#include "interaction/selection/PopulateModelWithInteractionScripts.h"
#include "tests/SceneTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

TEST_F(SceneTest, AllThatIsSeenOfAModelBecomesSelectableOnce) {
    // The id has to be known as that of a sub part before the scripts are added, since _IsSubPart
    // is expected to be true for the tooth and false for the bone.
    AnatomyDataManager::Instance()->_subPartInfos.Add("N01130011", SubPartInfo());
    const auto mesh = std::make_shared<Mesh>(std::vector<MeshVertex>{{{0, 0, 0}}, {{0, 1, 0}}, {{1, 0, 0}}},
                                             std::vector<std::uint32_t>{0, 1, 2});
    const auto add = [&](const char* name, SceneObject* parent) -> SceneObject& {
        SceneObject& object = Scene().Create(name, parent ? &parent->Transform() : nullptr);
        object.Add<MeshRenderer>().SetMesh(mesh);
        return object;
    };
    SceneObject& model = Scene().Create("Model");
    SceneObject& bone = add("N01130010_Mandible", &model);
    SceneObject& mark = add("Mark", &bone);
    SceneObject& tooth = add("N01130011_Tooth", &mark);
    // The tag keeps the mark itself out, but not what hangs below it: the tooth is its child and
    // must still be found.
    mark.SetTag("Poolable");
    for (int time = 0; time < 2; ++time)
        PopulateModelWithInteractionScripts::GetObject(model);

    // The model has no mesh and the mark has the tag, so both stay at 0. Bone and tooth stay at 1
    // though the pass ran twice.
    for (const auto& [object, count] : {std::pair(&model, 0u), {&bone, 1u}, {&mark, 0u}, {&tooth, 1u}}) {
        EXPECT_EQ(object->GetAll<BonePartSelectableOnlyDemo>().size(), count) << object->Name();
        EXPECT_EQ(object->GetAll<MeshCollider>().size(), count) << object->Name();
    }
    EXPECT_EQ(bone.Get<BonePartSelectableOnlyDemo>()->_Id(), "N01130010");
    EXPECT_FALSE(bone.Get<BonePartSelectableOnlyDemo>()->_IsSubPart);
    EXPECT_TRUE(tooth.Get<BonePartSelectableOnlyDemo>()->_IsSubPart);
}
