/*
 * Registers the component types of the UI folders with the engine in one function, so that
 * templates can refer to them. The types are passed as template arguments, which is why their
 * headers are all included here. A new component needs both its include and its name in one of the
 * lists below. A wrong name stops the build, but a forgotten one compiles and is simply not
 * registered by this function.
 */
#include "ui/Components.h"

#include "engine/Template.h"
#include "ui/files/FileBrowser.h"
#include "ui/headset/AttatchOverlayCanvasToVRCamera.h"
#include "ui/headset/EnableTester.h"
#include "ui/headset/GazeRaycaster.h"
#include "ui/headset/GestureUIController.h"
#include "ui/headset/Key.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/headset/OpenKeyboard.h"
#include "ui/headset/OpensInSight.h"
#include "ui/headset/PageKeyboard.h"
#include "ui/headset/PassthroughReferences.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/headset/VRCanvasController.h"
#include "ui/headset/VRControllerUIController.h"
#include "ui/headset/VivePassthrough.h"
#include "ui/languages/TranslatedLabel.h"
#include "ui/menu/MenuUIController.h"
#include "ui/menu/ShrinkToParent.h"
#include "ui/menu/SwitchPicture.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingAnimation.h"
#include "ui/services/LoadingScreen.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/services/WaitForConnection.h"
#include "ui/themes/ThemedGraphic.h"
#include "ui/widgets/ColorPicker.h"
#include "ui/widgets/EditorFButton.h"
#include "ui/widgets/EditorFToggle.h"
#include "ui/widgets/FocusFadePanel.h"
#include "ui/widgets/ForFingers.h"
#include "ui/widgets/GrowingView.h"
#include "ui/widgets/HalfAtEdge.h"
#include "ui/widgets/HoverScrollingHandler.h"
#include "ui/widgets/ScrollingText_Legacy.h"
#include "ui/widgets/SliderRange.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/widgets/ThumbnailGrid.h"
#include "ui/windows/AdjustToolSettingsLayout.h"
#include "ui/windows/AnatomyButtonInfo.h"
#include "ui/windows/BetweenWindows.h"
#include "ui/windows/DescriptionTextInfo.h"
#include "ui/windows/DropdownInfo.h"
#include "ui/windows/FitsWidth.h"
#include "ui/windows/FreePlace.h"
#include "ui/windows/InactivableGOPanel.h"
#include "ui/windows/InputFieldInfo.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/ItemImageInfo.h"
#include "ui/windows/ItemTextInfo.h"
#include "ui/windows/ItemToggleInfo.h"
#include "ui/windows/LobbyButtonInfo.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuDivider.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PartSelectableInfo.h"
#include "ui/windows/RoomForWindow.h"
#include "ui/windows/SidewaysPlace.h"
#include "ui/windows/ToolToggleWithOptions.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowNextTo.h"
#include "ui/windows/WindowOrder.h"
#include "ui/windows/WindowPlace.h"
#include "ui/windows/WindowScaler.h"

// Call this before loading templates that use these components. The calls are split by subject, to
// keep the lists readable.
void RegisterUiComponents() {
    Engine::RegisterComponents<PanelBase, InactivableGOPanel, DialogueUIManager>();
    // These are mostly the records of parts that code reads from a copied template. AppUIManager
    // requires such a record on the copy, so its type has to be known by then. PartToggleInfo and
    // PartButtonInfo have no include of their own name.
    Engine::RegisterComponents<MenuButtonInfo, MenuToggleInfo, ItemButtonInfo, ItemToggleInfo,
                               AnatomyButtonInfo, ItemTextInfo, DescriptionTextInfo, DropdownInfo,
                               InputFieldInfo, ItemImageInfo, PartToggleInfo, PartButtonInfo, LobbyButtonInfo,
                               MenuDivider>();
    Engine::RegisterComponents<WindowDragger, WindowScaler, FitsWidth, ToolToggleWithOptions,
                               AdjustToolSettingsLayout, SidewaysPlace, ViewBesideWindows, WindowNextTo,
                               WindowOrder, WindowPlace, RoomForWindow, BetweenWindows, FreePlace>();
    // ColorPicker is written with its namespace, because no using directive here opens it.
    Engine::RegisterComponents<FocusFadePanel, HoverScrollingHandler, ScrollingText_Legacy, SlidingArrow,
                               SliderRange, Brantor::Tools::ColorPicker, ThemedGraphic, TranslatedLabel,
                               ForFingers, HalfAtEdge>();
    // FileRow and LongList are registered too, though no include bears their names; they arrive
    // with other headers of the list.
    Engine::RegisterComponents<FileBrowser, FileRow, GrowingView, LongList, ThumbnailGrid>();
    Engine::RegisterComponents<ToastMessageUIManager, LoadingUIManager, LoadingAnimation, LoadingScreen,
                               ScreenTransitionUIManager, WaitForConnection>();
    // One include can bring several components, so compare class names, not header names, when
    // checking whether something is registered.
    Engine::RegisterComponents<MenuUIController, OptionsUIController, ThemeUIController, ThemeButtonInfo,
                               LanguageUIController, LanguageUIItem, SwitchPicture, ShrinkToParent>();
    // EditorFButton and EditorFToggle come from the widgets folder but are listed with the headset
    // components.
    Engine::RegisterComponents<StandsBeforeUser, OpensInSight, VRCanvasController,
                               AttatchOverlayCanvasToVRCamera, PassthroughReferences, VivePassthrough,
                               VRControllerUIController, GestureUIController, EnableTester, EditorFButton,
                               EditorFToggle>();
    // The key types Alphabet, Number, Shift and Symbol are separate components, so a new kind of
    // key needs its own entry.
    Engine::RegisterComponents<KeyboardManager, Alphabet, Number, Shift, Symbol, OpenKeyboard, PageKeyboard,
                               GazeRaycaster>();
}
