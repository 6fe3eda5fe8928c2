/*
 * Makes the component classes of the tools known to the engine, through one function that hands
 * them over as template arguments in two calls.
 */
#include "tools/Components.h"

#include "engine/Template.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/PaintToolVR.h"
#include "tools/ScreenNoteManager.h"
#include "tools/SliceDissolvePC.h"
#include "tools/SliceDissolveVR.h"
#include "tools/Spawner.h"
#include "tools/Video360CaptureController.h"
#include "tools/WebViewManager.h"
#include "tools/groups/LeansTowardsUser.h"
#include "tools/groups/SystemIndependentMovementGroupUI.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "tools/notes/ImageToolFullScreenPanel.h"
#include "tools/notes/ScreenNote.h"
#include "tools/notes/ScreenNoteLinePanel.h"

using namespace Brantor::Tools;

// A new tool component has to be added to one of these lists, with its header included above, or
// it stays out of this registration.
void RegisterToolComponents() {
    // The names from Brantor::Anatomy are written out, because the using above opens just
    // Brantor::Tools.
    Engine::RegisterComponents<Brantor::Anatomy::DissolveController, Brantor::Anatomy::SliceDissolvePC,
                               Brantor::Anatomy::SliceDissolveVR, Explode, GenericToolsManager, PaintTool,
                               PaintToolVR, Poolables::PoolController, Spawner, ScreenNoteManager, ScreenNote,
                               ScreenNoteLine, ScreenNoteLinePanel, NotesInputField, ImageToolFullScreenPanel,
                               Brantor::Anatomy::Video360CaptureController, WebViewManager>();
    // A separate call for the components of movement groups, which keeps that list apart from the
    // general tools.
    Engine::RegisterComponents<LeansTowardsUser, SystemIndependentMovementGroupComponent,
                               SystemIndependentMovementGroupUI, SystemIndependentMovementManager,
                               SystemIndependentMovementUIComponent>();
}
