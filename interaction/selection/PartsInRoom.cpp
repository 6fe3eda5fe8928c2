/*
 * Writes ids of parts as one text for the room's actions and reads them back, dropping words the
 * body doesn't know.
 */
#include "interaction/selection/PartsInRoom.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/Text.h"

#include <set>

namespace Brantor::Anatomy {

std::string TextOf(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& id : parts)
        text += (text.empty() ? "" : " ") + id;
    return text;
}

std::vector<std::string> KnownIn(const std::string& text) {
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::vector<std::string> parts;
    std::set<std::string_view> seen;
    // If A and B are known and X isn't, "A X B A" gives A and B: the order of first mention is
    // kept.
    for (const std::string_view word : Engine::Split(text, ' ')) {
        const std::string id(word);
        if ((data->_partInfos.contains(id) || data->_subPartInfos.contains(id)) && seen.insert(word).second)
            parts.push_back(id);
    }
    return parts;
}

} // namespace Brantor::Anatomy
