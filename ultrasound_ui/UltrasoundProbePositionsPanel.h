#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/windows/PanelBase.h"
#include "ultrasound/UltrasoundManager.h"

namespace Brantor::Ultrasound {

/// The places that the user has saved for the probe. A click brings it there.
class UltrasoundProbePositionsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, UltrasoundProbePositionsPanel, ProbePosPanelTitle, ProbePosPanelExitBtn, SaveBtnRect,
              ClearBtnRect, ProbePosContent, _rowTemplate)

    void Fill();

private:
    void SaveProbePositionDialogue();
    void CreateProbePositionButton(const UltrasoundManager::Position& position);
    void ClearAll();

    Rect ProbePosPanelTitle, ProbePosPanelExitBtn, SaveBtnRect, ClearBtnRect, ProbePosContent;
    Engine::Template _rowTemplate; // with places for the name and the button that deletes it
};

} // namespace Brantor::Ultrasound
