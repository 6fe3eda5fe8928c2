#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"

#include <string>

class BonemapSelect;

namespace Brantor::Anatomy {

/// Which region of the shown feature maps is selected: one at most, together with its part.
class FeatureMapSelection : public Engine::Tracked, public Manager {
public:
    /// Each opening of a module has its own.
    static Engine::Handle<FeatureMapSelection> Instance();

    /// Of a region's name.
    static std::string TextIdOf(const std::string& key);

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

    std::string _selectedId;
};

} // namespace Brantor::Anatomy
