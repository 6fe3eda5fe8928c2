#pragma once

#include "anatomy_ui/parts/PartToolsPanel.h"
#include "ui/windows/ItemToggleInfo.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// In the window of the selected part, the notes on diseases: a heading, and names that unfold their texts.
class ClinicalView : public Engine::Tracked {
public:
    void Create(::PartToolsPanel& panel);

private:
    struct Row {
        Engine::Handle<ItemToggleInfo> name;
        Engine::Handle<Engine::SceneObject> text;
    };

    /// It is filled while it is seen.
    void Fill();
    void Clear();
    void AddHeading(const std::string& id);
    void AddNote(const std::string& id);
    void ShowText(std::size_t note);

    Engine::Handle<::PartToolsPanel> _panel;
    Engine::Handle<Engine::SceneObject> _ClinicalHeader;
    std::vector<Row> _rows;
};

} // namespace Brantor::Anatomy
