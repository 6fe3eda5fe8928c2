#pragma once

#include "multiuser/wire/NetValues.h"
#include "tools/TraceNames.h"

#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace Brantor::Tools {

/// Something that a user has done, and may take back and do again.
struct Step {
    std::string name; // empty as long as a room hasn't told it
    bool isUndone = false;
    int number = 0; // of this tool, by which it was done, taken back or done again
};

/// What one press of the pointer has left, until it was let go. It is kept when it goes.
struct Trace : Step {
    Step removal; // which has taken it away with all others; without a name there was none
    bool IsRemoved() const { return !removal.name.empty() && !removal.isUndone; }
    bool IsThere() const { return !isUndone && !IsRemoved(); }
};

/// The steps of one tool, in the order in which users go back and forth among them.
class TraceSteps {
public:
    using Traces = std::vector<Trace*>;
    template <class All> static auto Of(All& all) {
        std::vector<std::conditional_t<std::is_const_v<All>, const Trace, Trace>*> traces;
        for (auto& trace : all)
            traces.push_back(&trace);
        return traces;
    }

    /// Another one has been made.
    int Next() { return ++_last; }
    /// Takes back the latest of those that are meant, or does that one again which was taken back last.
    /// Answers with its name; empty where there is none.
    std::string Switch(const Traces& traces, bool isBack, const TraceNames::Choice& isMeant);

    /// All that are there, but for what others are just making: a name for their removal, and their own ones.
    static std::string NamesToRemove(const Traces& traces, Anatomy::ToolsIds tool);
    void Remove(const Traces& traces, Anatomy::ToolsIds tool, const std::string& names);

    /// For somebody who comes late and has all of them: what leads from there to those that are there.
    static std::vector<std::pair<int, NetValues>> BesideScene(const std::vector<const Trace*>& traces,
                                                              Anatomy::ToolsIds tool);

private:
    int _last = 0;
};

} // namespace Brantor::Tools
