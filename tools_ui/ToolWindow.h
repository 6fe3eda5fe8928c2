#pragma once

#include "engine/ui/Layout.h"
#include "ui/windows/InactivableGOPanel.h"

/// One of the windows beside the tools, which stand in a column. It leaves the column at once when it closes,
/// so that the next one doesn't wait for its place until this one has faded.
class ToolWindow : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, ToolWindow)

    void OpenPanel(bool OpenObject) override {
        Object().Get<Engine::LayoutElement>()->SetIgnored(false);
        InactivableGOPanel::OpenPanel(OpenObject);
    }
    void ClosePanel(bool CloseObject) override {
        Object().Get<Engine::LayoutElement>()->SetIgnored(true);
        InactivableGOPanel::ClosePanel(CloseObject);
    }
};
