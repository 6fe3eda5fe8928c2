/*
 * Keeps the undo and redo order of one tool's traces and of the removals that took many away at
 * once. Every change draws a number from Next, and the highest number among the fitting steps
 * decides what Switch takes. NamesToRemove writes the text that Remove reads, and BesideScene
 * turns the resulting state into room actions.
 */
#include "tools/TraceSteps.h"

#include "engine/Text.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

using namespace Engine;
using Brantor::Anatomy::ToolsIds;

namespace Brantor::Tools {

std::string TraceSteps::Switch(const Traces& traces, bool isBack, const TraceNames::Choice& isMeant) {
    const bool isTold = NetworkManager::SentFromNet(); // else the user means what he sees
    std::vector<Step*> steps;
    for (Trace* trace : traces) {
        // For the user a removed trace is no candidate, as its removal is; a told step may mean it
        // nevertheless.
        if (isTold || !trace->IsRemoved())
            steps.push_back(trace);
        if (!trace->removal.name.empty())
            steps.push_back(&trace->removal);
    }
    // Going back leaves those still done, going forth those undone.
    std::erase_if(steps, [&](const Step* step) { return step->isUndone == isBack || !isMeant(step->name); });
    const auto latest = std::ranges::max_element(steps, {}, &Step::number);
    if (latest == steps.end())
        return {};
    // The fresh number makes redo run in reverse: with strokes 1, 2 and 3, two undos give stroke 3
    // the number 4 and stroke 2 the number 5, so redo picks stroke 2 first.
    const Step taken{(*latest)->name, isBack, Next()};
    // Each removed trace holds its own copy of the removal, so all copies of that name must
    // change. Only the Step part of a trace is assigned; its removal stays.
    for (Step* step : steps) {
        if (step->name == taken.name)
            *step = taken;
    }
    return taken.name;
}

std::string TraceSteps::NamesToRemove(const Traces& traces, ToolsIds tool) {
    std::string names = TraceNames::New(tool);
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    for (const Trace* trace : traces) {
        if (trace->IsThere() && !tools->IsInOthersHand(trace->name))
            names += " " + trace->name;
    }
    return names;
}

void TraceSteps::Remove(const Traces& traces, ToolsIds tool, const std::string& names) {
    const std::vector<std::string_view> all = Split(names, ' ');
    // The first entry names the removal itself, the rest the traces it takes.
    const std::set<std::string_view> meant(std::next(all.begin()), all.end());
    const Step removal{TraceNames::Of(tool, std::string(all.front())), false, Next()};
    for (Trace* trace : traces) {
        if (meant.contains(trace->name))
            trace->removal = removal;
    }
}

std::vector<std::pair<int, NetValues>> TraceSteps::BesideScene(const std::vector<const Trace*>& traces,
                                                               ToolsIds tool) {
    using namespace RoomActions;
    // Copies of one removal share a number and so fall into one entry.
    std::map<int, Step> steps; // by their numbers, so that they come in this order
    std::map<std::string, std::set<std::string>> removed;
    for (const Trace* trace : traces) {
        if (trace->isUndone)
            steps[trace->number] = *trace;
        if (trace->removal.name.empty())
            continue;
        steps[trace->removal.number] = trace->removal;
        removed[trace->removal.name].insert(trace->name);
    }
    std::vector<std::pair<int, NetValues>> actions;
    for (const auto& [number, step] : steps) {
        if (const auto found = removed.find(step.name); found != removed.end()) {
            std::string names = step.name;
            for (const std::string& name : found->second)
                names += " " + name;
            actions.push_back(tool == ToolsIds::Paint
                                  ? std::pair(PaintClear.Key(), PaintClear.Named(names))
                                  : std::pair(ClearMarks.Key(), ClearMarks.Named(int(tool), names)));
        }
        // A removal that was undone sends both actions, first the clearing and then the step back.
        if (step.isUndone)
            actions.emplace_back(ToolStep.Key(), ToolStep.Named(int(tool), true, step.name));
    }
    return actions;
}

} // namespace Brantor::Tools
