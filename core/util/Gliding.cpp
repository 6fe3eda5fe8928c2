/*
 * Keeps one list of the movements under way, so that others can finish them early. The list holds
 * weak pointers and a `Gliding` the strong one, so a movement drops out when its holder goes. An
 * empty `arrive` marks one that was ended.
 */
#include "core/util/Gliding.h"

#include "engine/Runtime.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace Engine;

struct Gliding::UnderWay : Tracked {
    std::vector<std::weak_ptr<Way>> all; // in the order in which they began
};

Gliding::Gliding(const Transform& thing, Action<> arrive)
    : _way(std::make_shared<Way>(Handle(&thing), std::move(arrive))) {
    auto& all = Runtime::Current().Single<UnderWay>()->all;
    std::erase_if(all, [](const std::weak_ptr<Way>& way) { return way.expired(); });
    all.push_back(_way);
}

void Gliding::EndFor(const Transform* thing) {
    // A reference to the live list: an arrival may add to it and invalidate iterators, so each
    // search starts anew. `arrive` is emptied before it is called, so the same movement isn't
    // found twice.
    const auto& all = Runtime::Current().Single<UnderWay>()->all;
    const auto isMeant = [thing](const std::weak_ptr<Way>& gliding) {
        const std::shared_ptr<Way> way = gliding.lock();
        return way && way->arrive && way->thing && (!thing || thing->IsWithin(*way->thing));
    };
    // Arriving may begin others, and end some.
    for (auto next = all.end(); (next = std::ranges::find_if(all, isMeant)) != all.end();)
        std::exchange(next->lock()->arrive, nullptr)();
}

void Gliding::End(const Transform& thing) { EndFor(&thing); }

void Gliding::EndAll() { EndFor(nullptr); }

bool Gliding::IsAnyUnderWay() {
    return std::ranges::any_of(Runtime::Current().Single<UnderWay>()->all,
                               [](const std::weak_ptr<Way>& gliding) {
                                   const std::shared_ptr<Way> way = gliding.lock();
                                   return way && way->arrive && way->thing;
                               });
}
