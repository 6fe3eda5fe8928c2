#include "tools/Components.h"

#include "engine/Template.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/SliceDissolvePC.h"
#include "tools/Spawner.h"
#include "tools/Video360CaptureController.h"
#include "tools/notes/ImageToolFullScreenPanel.h"
#include "tools/notes/ScreenNote.h"
#include "tools/notes/ScreenNoteLinePanel.h"

using namespace Brantor::Tools;

void RegisterToolComponents() {
    Engine::RegisterComponents<Brantor::Anatomy::DissolveController, Brantor::Anatomy::SliceDissolvePC,
                               Explode, GenericToolsManager, PaintTool, Poolables::PoolController, Spawner,
                               ScreenNoteManager, ScreenNote, ScreenNoteLine, ScreenNoteLinePanel,
                               NotesInputField, ImageToolFullScreenPanel,
                               Brantor::Anatomy::Video360CaptureController>();
}
