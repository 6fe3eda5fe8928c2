/*
 * Checks that several holders can lock the model's controls at once and that each release gives
 * back only what no other holder still locks. One test takes and drops locks through a lock
 * object, the diagram and the paint tool, and reads the state of all five controls as a short
 * string after each step.
 */
#include "interaction/pointer/ModelLock.h"

#include "core/AppModule.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/Vit_InteractorController.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/GenericToolsManager.h"

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;

class ModelLockTest : public BodyInterfaceTest {
protected:
    /// What a user can do: interact, select, turn, move, zoom.
    static std::string Free() {
        using Model = ModelTransformInteractionControllerNonVrBase;
        // The order fixes each letter's position, and a locked control shows as a dash: "-stm-"
        // means that interacting and zooming are locked. ToolBlocker is negated because it reports
        // a block, not a freedom.
        const std::pair<char, bool> controls[] = {{'i', Vit_InteractorController::_CanInteract()},
                                                  {'s', !Vit_InteractorController::ToolBlocker()},
                                                  {'t', Model::_CanRotate()},
                                                  {'m', Model::_CanMove()},
                                                  {'z', ZoomController::_CanZoom()}};
        std::string free;
        for (const auto& [name, isFree] : controls)
            free += isFree ? name : '-';
        return free;
    }
};

TEST_F(ModelLockTest, EachHolderLocksForItself) {
    OpenBody();
    EXPECT_EQ(Free(), "istmz");
    ModelLock watching{ModelControl::Interact, ModelControl::Zoom}; // as for one in a class
    EXPECT_EQ(Free(), "-stm-");
    ClickAt(PartOnScreen("N01710190").value());
    EXPECT_FALSE(PartToolsManager::s_SelectionController()->AreAnyPartsSelected());

    SwitchTo("Diagram");
    EXPECT_EQ(Free(), "-st--");
    GenericToolsManager::s_Instance()->OpenTool(ToolsIds::Paint);
    EXPECT_EQ(Free(), "-----");
    // Leaving the diagram frees nothing yet, as the paint tool still locks all five. Once it
    // closes, only the two locks of watching remain.
    SwitchTo("Systems");
    EXPECT_EQ(Free(), "-----");
    GenericToolsManager::s_Instance()->CloseTool(ToolsIds::Paint);
    EXPECT_EQ(Free(), "-stm-");
    // Assigning an empty lock releases what the object held.
    watching = {};
    EXPECT_EQ(Free(), "istmz");

    // Closing the module while the diagram is open must release the diagram's locks as well.
    SwitchTo("Diagram");
    app->Close(Brantor::AppModule::Anatomy);
    WaitForLobby();
    EXPECT_EQ(Free(), "istmz");
}
