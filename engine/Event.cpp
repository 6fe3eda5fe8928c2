/*
 * Keeps an event's callbacks as untyped shared pointers, some with an owner, and hands them to a
 * caller that knows their type. Entries whose owner is gone stop counting at once, but can stay
 * listed until the next `Call`, which clears them out.
 */
#include "engine/Event.h"

#include "engine/Log.h"

#include <algorithm>

namespace Engine {

Handlers::Handlers() = default;
Handlers::Handlers(const Handlers&) = default;
Handlers::Handlers(Handlers&&) noexcept = default;
Handlers& Handlers::operator=(const Handlers&) = default;
Handlers& Handlers::operator=(Handlers&&) noexcept = default;
Handlers::~Handlers() = default;

void Handlers::Add(Function function) { _entries.push_back({std::move(function), nullptr, false}); }

void Handlers::Add(Function function, const Tracked& owner) {
    _entries.push_back({std::move(function), &owner, true});
}

void Handlers::Remove(const Function& function) {
    const auto found = std::ranges::find(_entries, function, &Entry::function);
    if (found != _entries.end())
        _entries.erase(found);
}

void Handlers::RemoveOwner(const Tracked& owner) {
    // A dead owner's handle compares as null, so its entries don't match here.
    std::erase_if(_entries, [&](const Entry& entry) { return entry.owned && entry.owner == &owner; });
}

void Handlers::Clear() { _entries.clear(); }

std::size_t Handlers::Count() const { return std::size_t(std::ranges::count_if(_entries, &Entry::Lives)); }

void Handlers::Call(const std::function<void(void*)>& call) const {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.Lives(); });
    // Callbacks may change the list meanwhile: what they add isn't run in this round, and what
    // they remove still is.
    const std::vector<Entry> snapshot = _entries;
    for (const Entry& entry : snapshot) {
        // Asked again, as an earlier callback may have ended the owner.
        if (!entry.Lives() || !entry.function)
            continue;
        try {
            call(entry.function.get());
        } catch (...) {
            Log::Exception("A callback failed");
        }
    }
}

} // namespace Engine
