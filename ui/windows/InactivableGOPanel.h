#pragma once

#include "ui/windows/PanelBase.h"

/// A window whose object is switched off while it is closed.
class InactivableGOPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, InactivableGOPanel)

    void SetPanelActive(bool value, bool ChangeObject) override { PanelBase::SetPanelActive(value, true); }
    void OpenPanel(bool OpenObject) override { PanelBase::OpenPanel(true); }
    void ClosePanel(bool CloseObject) override { PanelBase::ClosePanel(true); }

protected:
    void OnCreated() override {
        PanelBase::OnCreated();
        ForceClosePanel(true);
    }
};
