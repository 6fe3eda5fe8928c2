/*
 * Runs a table of cases in which a part is selected, systems are switched off and on, and the
 * selection is compared at the end. A bone is expected to be selected again when the skeleton
 * returns, but not after a reset, and a part of the heart not at all. Each case begins with a
 * reset, so none depends on the one before.
 */
#include "interaction/selection/SelectionController.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

TEST_F(BodyInterfaceTest, OnlyABoneThatWentWithTheSkeletonComesBackSelected) {
    constexpr const char *Femur = "N01720190", *Skeleton = "S01", *Arteries = "S04", *Heart = "S08",
                         *PartOfHeart = "N08320020";
    const struct {
        const char *what, *part;
        // A name switches its system to the opposite of what it is at that moment. Skeleton,
        // Arteries, Skeleton therefore hides the bones, changes the arteries while they are
        // hidden, and brings the bones back.
        std::vector<const char*> switched; // each off, or on again
        bool isReset;
        std::string selected;
    } cases[] = {
        {"a bone with the skeleton", Femur, {Skeleton, Skeleton}, false, Femur},
        {"a bone, while arteries go meanwhile", Femur, {Skeleton, Arteries, Skeleton}, false, Femur},
        {"after a reset", Femur, {Skeleton}, true, ""},
        {"after a reset, when other systems came and went", Femur, {Arteries, Arteries}, true, ""},
        {"a part of the heart", PartOfHeart, {Heart, Heart, Skeleton, Skeleton}, false, ""},
    };
    OpenBody();
    for (const auto& [what, part, switched, isReset, selected] : cases) {
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
        const Handle<SystemsManager> systems = SystemsManager::Instance();
        // The heart is switched on in all cases, as its part has to be there before it can be
        // selected, and so the first switch of the last case turns it off.
        systems->SystemsListener(Heart, true);
        RunFor(2);
        SelectionController::Select(part);
        EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), part) << what;
        for (const char* system : switched) {
            systems->SystemsListener(system, !systems->IsShown(system));
            RunFor(2);
        }
        if (isReset)
            AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
        EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), selected) << what;
    }
}
