#pragma once

#include "anatomy/FeatureMappingManager.h"
#include "core/scheduling/Manager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"

#include <map>
#include <string>
#include <vector>

class PartToolsPanel;

/// A row in the list of a map's regions.
class FeatureMapRow : public Engine::Component {
public:
    RECORD(FeatureMapRow, _Button, _Swatch, _Name, _Chosen)

    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::Image> _Swatch; // in the region's colour
    Engine::Handle<Engine::Label> _Name;
    Engine::Handle<Engine::SceneObject> _Chosen;
    int index = -1; // in the list; set while it is seen
};

namespace Brantor::Anatomy {

/// In the window of the selected parts: which kinds of feature maps they can be shown as, and the regions of
/// those that are shown.
class FeatureMappingUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<FeatureMappingUIManager> Instance();

    static std::string ReturnTranslationIdOfFeatureMode(FeatureMapModes mode);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateModes();
    void Switch(FeatureMapModes mode, bool isOn);
    void FollowModel();
    static Engine::Routine FollowSelectionLater(Engine::Handle<FeatureMappingUIManager> self);

    /// Of the selected parts.
    static std::vector<const FeatureMap*> SelectedMaps();
    /// Which kinds there are for the selected parts.
    void DisableTogglesOnChangeSelection();
    void ShowPresentMode();
    void ShowRegions();
    void ListRegions();
    void ShowRow(FeatureMapRow& row, int index);
    void ChooseRow(int index);
    void ChooseAwaited();
    void Choose(const std::string& key);
    void DisplaySelectedSubfeature(const std::string& key);
    void TellWhetherMapIsMissing(const std::vector<std::string>& parts, FeatureMapModes mode);

    Engine::Handle<::PartToolsPanel> _partToolsUI;
    std::map<FeatureMapModes, Engine::Handle<Engine::Toggle>> _FeatureMapsToggleDict;
    FeatureMapModes _FeatureMapMode = FeatureMapModes::Landmarks;
    /// A region of a map by its key, or what is attached to the selected landmark above, by its name's id.
    struct Line {
        std::string id;
        bool isAttachment = false;
    };
    std::vector<Line> _lines;       // of the list
    std::string _awaitedAttachment; // whose map is on its way
    bool _awaitsSelection = false;  // of several parts, until it is complete
};

} // namespace Brantor::Anatomy
