/*
 * Builds, takes apart and checks the names by which a room identifies traces. A name has the form
 * tool.maker.rest, and the functions here read it by its first and last dot. New makes one for the
 * current actor, Of lets a told name through only if it is sound and belongs to the tool, and
 * ToText and Read turn counted lists into text and back.
 */
#include "tools/TraceNames.h"

#include "engine/Text.h"
#include "multiuser/bus/NetworkManager.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::ToolsIds;

namespace Brantor::Tools::TraceNames {

namespace {

// Takes what lies between the first and the last dot, so a maker's id may have dots itself:
// "2.a.b.7" gives "a.b". With one dot all after it is the maker.
std::string_view MakerOf(std::string_view name) {
    const std::string_view rest = SplitOnce(name, '.').second;
    return rest.substr(0, std::min(rest.rfind('.'), rest.size()));
}

/// Fit for files and for lists with other separators.
bool IsSound(std::string_view name) {
    constexpr std::size_t Longest = 100;
    const auto isPlain = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.';
    };
    return name.size() <= Longest && std::ranges::all_of(name, isPlain);
}

} // namespace

ToolsIds ToolOf(std::string_view name) {
    return ToolsIds(ParseInt(SplitOnce(name, '.').first).value_or(int(ToolsIds::none)));
}

std::string New(ToolsIds tool) {
    return std::to_string(int(tool)) + "." + NetworkManager::Instance()->Actor() + "." +
           NetworkManager::NewName();
}

std::string Of(ToolsIds tool, const std::string& told) {
    return IsSound(told) && ToolOf(told) == tool ? told : New(tool);
}

bool HaveSameMaker(std::string_view name, std::string_view other) { return MakerOf(name) == MakerOf(other); }

bool IsOwn(std::string_view name) {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const std::string_view maker = MakerOf(name);
    // Outside a room this is true for every name; inside one, an empty name is nobody's.
    if (!network->CheckIfRoom() || name.empty())
        return !network->CheckIfRoom();
    const bool isFromBefore = maker.empty() && NetworkManager::State().isTrueMaster; // he may have had no id
    return maker == network->Connection().UserId() || isFromBefore;
}

Choice Only(const std::string& name) {
    return [name](const std::string& other) { return other == name; };
}

std::string ToText(const std::vector<Counted>& names) {
    std::string text;
    for (const auto& [name, count] : names)
        text += (text.empty() ? "" : " ") + name + ":" + std::to_string(count);
    return text;
}

std::vector<Counted> Read(std::string_view text) {
    std::vector<Counted> names;
    for (const std::string_view entry : Split(text, ' ')) {
        const auto [name, count] = SplitOnce(entry, ':');
        // An unsound name becomes an empty one instead of being left out, so later entries keep
        // their positions. A count that is negative or no number becomes 0.
        names.push_back(
            {std::string(IsSound(name) ? name : ""), std::size_t(std::max(ParseInt(count).value_or(0), 0))});
    }
    return names;
}

} // namespace Brantor::Tools::TraceNames
