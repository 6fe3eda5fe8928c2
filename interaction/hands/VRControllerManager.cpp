/*
 * Answers which interactor stands for a side of the user right now. The first manager created
 * registers itself as the one that Instance gives out, and each lookup reads the kind of hands and
 * the current module afresh. So callers should ask again rather than keep an interactor.
 */
#include "interaction/hands/VRControllerManager.h"

#include "core/ModuleSwitch.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/Headset.h"

using namespace Engine;
using Brantor::AppModule;
using Brantor::ModuleSwitch;

namespace {

Handle<VRControllerManager> s_manager;

} // namespace

Handle<VRControllerManager> VRControllerManager::Instance() { return s_manager; }

HandKind VRControllerManager::InputMode() { return Runtime::Current().Headset().HandsKind(); }

void VRControllerManager::OnCreated() {
    // A second manager destroys its whole object and returns before it takes the first one's
    // place.
    if (s_manager)
        return Object().Destroy();
    s_manager = this;
    _gesturesController = Object().Get<GesturesController>();
}

VRControllerManager::Interactor
VRControllerManager::GetVit_VRInteractorControllerByHandiness(HandSide side) const {
    // Whatever is not Fingers counts as controllers, so None on the right side, outside DICOM,
    // gives _rightControllerVit_VRInteractorController.
    const bool isRight = side == HandSide::Right, isBare = InputMode() == HandKind::Fingers;
    if (ModuleSwitch::Current()._AppModule == AppModule::Dicom)
        return isRight ? (isBare ? _rightHandVit_VRInteractorControllerDICOM
                                 : _rightControllerVit_VRInteractorControllerDICOM)
                       : (isBare ? _leftHandVit_VRInteractorControllerDICOM
                                 : _leftControllerVit_VRInteractorControllerDICOM);
    return isRight
               ? (isBare ? _rightHandVit_VRInteractorController : _rightControllerVit_VRInteractorController)
               : (isBare ? _leftHandVit_VRInteractorController : _leftControllerVit_VRInteractorController);
}
