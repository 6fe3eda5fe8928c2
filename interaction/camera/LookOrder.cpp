/*
 * Keeps a history of looks, oldest first, and finds the one the view is about. _present counts
 * from 1 and is 0 for the whole body. Follow steps back over looks whose parts are hidden but
 * keeps them, so that they count again once shown. Add and Forget make the last look the present
 * one, while Looks hands out nothing behind the present. A look with an empty list of parts is one
 * at all parts.
 */
#include "interaction/camera/LookOrder.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <string_view>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

using Ids = LookOrder::Ids;

/// Which of them, each once, aren't among the others.
Ids Beyond(const Ids& ids, const Ids& others) {
    const std::set<std::string_view> known(others.begin(), others.end());
    Ids beyond;
    std::ranges::copy_if(ids, std::back_inserter(beyond),
                         [&](const std::string& id) { return !known.contains(id); });
    return beyond;
}

/// Whether the look at these parts has all of those in it.
bool Has(const Ids& parts, const Ids& others) { return parts.empty() || Beyond(others, parts).empty(); }

} // namespace

LookOrder::LookOrder(std::vector<Look> looks) : _looks(std::move(looks)), _present(_looks.size()) {}

const std::optional<ShownThing>& LookOrder::Thing() const {
    // The result is a reference, so the empty answer needs something that outlives the call.
    static const std::optional<ShownThing> wholeBody;
    return _present > 0 ? _looks[_present - 1].thing : wholeBody;
}

/// The others come behind it, see `Follow`.
bool LookOrder::IsLeft(const IsPart& isShown) const {
    return _present > 0 && !_looks[_present - 1].parts.empty() &&
           !isShown(_looks[_present - 1].parts.front());
}

std::vector<Look> LookOrder::Looks() const {
    return {_looks.begin(), _looks.begin() + std::ptrdiff_t(_present)};
}

const Look* LookOrder::Around(const Ids& seen) const {
    const auto found =
        std::ranges::find_if(_looks, [&](const Look& look) { return look.thing && Has(look.parts, seen); });
    return found == _looks.end() ? nullptr : &*found;
}

void LookOrder::Add(Look look) {
    // A new look at everything clears the whole history; otherwise those go whose parts are all in
    // the new one. After [A B] and [C], adding [A B D] leaves [C] and [A B D].
    std::erase_if(_looks, [&](const Look& older) { // which would never count again
        return look.parts.empty() || (!older.parts.empty() && Has(look.parts, older.parts));
    });
    if (_looks.size() == Most)
        _looks.erase(_looks.begin());
    _looks.push_back(std::move(look));
    _present = _looks.size();
}

// Needs a present look: with _present at 0 there is no element to write to.
void LookOrder::Replace(std::optional<ShownThing> thing) { _looks[_present - 1].thing = std::move(thing); }

bool LookOrder::Follow(const IsPart& isThere, const IsPart& isShown, const std::function<Ids()>& left) {
    // A copy, as Thing() refers into _looks, which changes below.
    const std::optional<ShownThing> before = Thing();
    const auto hasAny = [](const Look& look, const IsPart& isPart) {
        return look.parts.empty() || std::ranges::any_of(look.parts, isPart);
    };
    // Must come before the loop below: with a shown part added, the present look has something
    // shown again and isn't passed over.
    if (left && _present > 0 && !hasAny(_looks[_present - 1], isShown)) {
        Ids& parts = _looks[_present - 1].parts;
        std::ranges::copy(Beyond(left(), parts), std::back_inserter(parts));
    }
    std::erase_if(_looks, [&](const Look& look) { return !hasAny(look, isThere); });
    _present = _looks.size();
    while (_present > 0 && !hasAny(_looks[_present - 1], isShown))
        --_present;
    return Thing() != before;
}

void LookOrder::Forget(const Ids& parts) {
    std::erase_if(_looks, [&](const Look& look) { return !look.parts.empty() && Has(parts, look.parts); });
    _present = _looks.size();
}

void LookOrder::Widen(const Ids& seen) {
    if (_looks.empty())
        return;
    if (const Look* around = Around(seen)) {
        // From index to count: the third look, at index 2, leaves 3.
        _looks.resize(std::size_t(around - _looks.data()) + 1);
        _present = _looks.size();
        return;
    }
    // With looks at [A] and [B] and A B C seen, just C is left for the new look, so Add keeps the
    // two older ones. Were all three named, it would erase both.
    Ids others = seen;
    for (const Look& look : _looks)
        others = Beyond(others, look.parts);
    Add({{}, others.empty() ? seen : others});
}

void LookOrder::Tell(const Ids& seen) {
    for (Look& look : _looks) {
        // Once named, the parts can be found gone or hidden by Follow; an empty list passes there
        // whatever becomes of them.
        if (look.parts.empty())
            look.parts = seen;
    }
}

void LookOrder::Turn(const Quaternion& turned, const Camera& camera) {
    for (Look& look : _looks) {
        if (look.thing)
            look.thing->Turn(turned, camera);
    }
}

void LookedAt::Turn(const Quaternion& turned, const Camera& camera) {
    for (std::optional<ShownThing>* thing : {&focused, &shown}) {
        if (*thing)
            (*thing)->Turn(turned, camera);
    }
    LookOrder order(std::move(looks));
    order.Turn(turned, camera);
    looks = order.Looks();
}

bool LookedAt::IsSound() const {
    const auto isSound = [](const std::optional<ShownThing>& thing) { return !thing || thing->IsSound(); };
    return isSound(focused) && isSound(shown) && looks.size() <= LookOrder::Most &&
           std::ranges::all_of(looks, isSound, &Look::thing);
}

} // namespace Brantor::Anatomy
