#pragma once

#include "anatomy/FeatureMappingManager.h"

#include <string>
#include <vector>

class BonemapSelect;

namespace Brantor::Anatomy {

/// As what feature maps the selected parts are shown, and which region of these is selected: one at most,
/// together with its part.
class FeatureMapSelection : public Engine::Tracked, public Manager {
public:
    /// Each opening of a module has its own.
    static Engine::Handle<FeatureMapSelection> Instance();

    /// Of a region's name.
    static std::string TextIdOf(const std::string& key);

    /// One, or several; empty for none.
    static std::vector<std::string> SelectedParts();

    // What a user does. The others in the room see it too.
    /// Shows the selected parts as maps of this kind, or as themselves again. `onComplete` tells of each part
    /// when its map has come, or when it is clear that none will.
    void FeaturesListener(bool isOn, FeatureMapModes mode, Engine::Action<> onComplete = {});

    /// The key of the region; empty for none.
    const std::string& _SelectedSubfeatureId() const { return _selectedId; }
    /// As if the region had been pointed at.
    void HighLightSelectedSubfeature(const std::string& key);
    void DeselectSelectedFeaturemap();

    /// For the regions themselves.
    void Select(BonemapSelect& region);

    /// Gets its key, or an empty one when it isn't selected any more.
    Engine::Event<const std::string&> OnRegionSelected;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowRoom();
    void FollowSelection();
    static void Show(const std::vector<std::string>& parts, bool isOn, FeatureMapModes mode,
                     Engine::Action<> onComplete = {});
    void SelectLater(const std::string& id);

    std::string _selectedId;
    Engine::Action<> _selectAwaited; // a region that others have selected, once its map is there
};

} // namespace Brantor::Anatomy
