#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"
#include "interaction/hands/GesturesController.h"
#include "interaction/hands/Vit_VRInteractorController.h"

/// Knows which of the player's interactors stand for the hands now: controllers or bare hands, and in the
/// DICOM module others than elsewhere.
class VRControllerManager : public Engine::Component {
public:
    RECORD(VRControllerManager, _rightControllerVit_VRInteractorController,
           _rightHandVit_VRInteractorController, _leftControllerVit_VRInteractorController,
           _leftHandVit_VRInteractorController, _rightControllerVit_VRInteractorControllerDICOM,
           _rightHandVit_VRInteractorControllerDICOM, _leftControllerVit_VRInteractorControllerDICOM,
           _leftHandVit_VRInteractorControllerDICOM)
    using Interactor = Engine::Handle<Vit_VRInteractorController>;

    /// Null outside VR.
    static Engine::Handle<VRControllerManager> Instance();

    /// None until hands were seen for the first time; then controllers are expected.
    static Engine::HandKind InputMode();
    Interactor GetVit_VRInteractorControllerByHandiness(Engine::HandSide side) const;
    const Engine::Handle<GesturesController>& Gestures() const { return _gesturesController; }

protected:
    void OnCreated() override;

private:
    Interactor _rightControllerVit_VRInteractorController, _rightHandVit_VRInteractorController,
        _leftControllerVit_VRInteractorController, _leftHandVit_VRInteractorController,
        _rightControllerVit_VRInteractorControllerDICOM, _rightHandVit_VRInteractorControllerDICOM,
        _leftControllerVit_VRInteractorControllerDICOM, _leftHandVit_VRInteractorControllerDICOM;
    Engine::Handle<GesturesController> _gesturesController;
};
