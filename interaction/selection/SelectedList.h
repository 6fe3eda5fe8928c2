#pragma once

#include "engine/Event.h"
#include "engine/OrderedMap.h"

#include <string>

namespace Brantor::Anatomy {

/// The list of several selected parts. Each can be pointed out, which flies there.
class SelectedList : public Engine::Tracked {
public:
    void FollowRoom();

    /// With whether they are pointed out.
    const Engine::OrderedMap<std::string, bool>& Parts() const { return _parts; }
    void Remove(const std::string& partId);
    /// The part isn't pointed out any more, as its row is out of sight.
    void LeaveAlone(const std::string& partId) { Mark(partId, false); }

    // What a user does. The others in the room see it too.
    /// Subparts aren't listed.
    void Add(const std::string& partId);
    void PointOut(const std::string& partId, bool isPointedOut);

    Engine::Event<const std::string&> OnAdded, OnRemoved,
        OnPointedOut; // the last one also when it no longer is

private:
    /// In the list alone.
    void Mark(const std::string& partId, bool isPointedOut);

    Engine::OrderedMap<std::string, bool> _parts;
};

} // namespace Brantor::Anatomy
