#pragma once

#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/Routine.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A photograph of parts of the body.
struct CadaverInfo {
    std::string address, CadaverImageId, ImageDescription;
    std::vector<std::string> ParentIds; // items that it shows
    std::string ImageTitle;             // a text's id
};

/// The photographs of the selected part and of all groups that it belongs to. The user looks at one of them
/// on the whole screen; in a headset each that he opens has a window of its own.
class CadaverImages : public Engine::Tracked {
public:
    Engine::Routine Load();
    void FollowRoom();
    /// After another part has been selected. The path is that of its item.
    void Refresh(const std::vector<std::string>& pathIds);

    const std::vector<CadaverInfo>& Images() const { return _images; }
    /// Also when none of the photographs that were announced can be had.
    bool PathIdExists() const { return _areAnnounced; }

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void CadaverListener(const std::string& cadaverImageId);
    void Close();
    /// One of those in a headset.
    void Close(std::size_t index);

    /// Of those that are open, in this order: one on the whole screen, or several in a headset.
    const std::vector<std::string>& ShownIds() const { return _shownIds; }

    /// Null when there is nothing to be seen any more.
    Engine::Event<const CadaverInfo*> OnShown;
    Engine::Event<std::size_t> OnClosed; // one of several
    Engine::Event<> OnImagesChanged;

private:
    void TakeAddresses(const std::string& text);
    void TakeImages(const std::string& text);
    void Remove(std::size_t index);

    Engine::OrderedMap<std::string, std::string> cadaverinit; // addresses
    std::vector<CadaverInfo> _cadaverListInfos;
    std::vector<std::string> parentIdsList; // of all photographs

    std::vector<CadaverInfo> _images; // for what is selected
    bool _areAnnounced = false;
    std::vector<std::string> _shownIds;
};

} // namespace Brantor::Anatomy
