/*
 * Announces the component types to the engine through a single call, which main makes before it
 * creates a Runtime, so that the content check and the application both start with the same set.
 * Areas with a registration function of their own are called one after another. Types that stand
 * alone, such as the module managers and some lobby and login parts, are registered here directly.
 */
#include "core/app/Components.h"

#include "accounts/files/CloudStorageGauge.h"
#include "accounts/login/LoginReferencies.h"
#include "accounts/login/LoginScreen_UI_RandomImageSeq.h"
#include "anatomy_ui/Components.h"
#include "core/Components.h"
#include "core/app/PurgeBundles.h"
#include "dicom/Components.h"
#include "dicom_ui/Components.h"
#include "engine/ui/Components.h"
#include "engine/xr/Components.h"
#include "files_ui/UserAssetsUIManager.h"
#include "interaction/Components.h"
#include "modules/AnatomyModuleManager.h"
#include "modules/DICOMModuleManager.h"
#include "modules/QuizModuleManager.h"
#include "modules/UltrasoundModuleManager.h"
#include "multiuser/Components.h"
#include "quiz/QuizTimeController.h"
#include "quiz_ui/Components.h"
#include "tools/Components.h"
#include "tools_ui/Components.h"
#include "ui/Components.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyManager.h"
#include "ultrasound/Components.h"
#include "ultrasound_ui/Components.h"

namespace Brantor {

void RegisterAllComponents() {
    Engine::RegisterInterfaceComponents();
    Engine::RegisterHeadsetComponents();
    RegisterCoreComponents();
    RegisterUiComponents();
    RegisterRoomComponents();
    RegisterInteractionComponents();
    RegisterUltrasoundComponents();
    RegisterToolComponents();
    RegisterDicomComponents();
    RegisterAnatomyUiComponents();
    RegisterToolsUiComponents();
    RegisterDicomUiComponents();
    RegisterUltrasoundUiComponents();
    RegisterQuizUiComponents();
    // A type that none of the functions above registers has to be added here together with the
    // include of its header, because the template arguments need the declared classes.
    Engine::RegisterComponents<Anatomy::AnatomyModuleManager, CloudStorageGauge, DICOMModuleManager,
                               LoginReferencies, LoginScreen_UI_RandomImageSeq, LobbyCanvasRefereces,
                               LobbyManager, PurgeBundles, QuizModuleManager, QuizTimeController,
                               Ultrasound::UltrasoundModuleManager, UserAssetsUIManager>();
}

} // namespace Brantor
