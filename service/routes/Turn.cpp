/*
 * Lets threads wait for their turn in one line that the whole process shares, under one mutex. The
 * constructor joins the line and blocks until `GoOn` calls it, it is turned away or its patience
 * ends. The destructor of a turn that had come frees its account and calls the next.
 */
#include "service/routes/Turn.h"

#include <algorithm>
#include <chrono>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

namespace Service {

using namespace std::chrono_literals;

struct Turn::Line {
    static constexpr std::size_t MostAtWork = 4, MostWaiting = 250;

    std::mutex mutex;
    std::vector<Turn*> waiting;
    std::set<std::string> atWork; // their e-mails
    long place = 0;               // of who came last

    // The caller holds the mutex, as for all methods here. `_isAwaited` is thus asked under the
    // lock and must not make or end a turn itself.
    void Join(Turn& turn) {
        LetGo();
        constexpr long Later = 20; // places behind the known, which many strangers can't lengthen
        const auto isBefore = [&](const Turn* other) {
            return other->_address == turn._address && other->_asker == turn._asker;
        };
        // With `place` at 7 and two of the same machine and kind waiting, a known one gets 9 and a
        // stranger 29.
        turn._place =
            place + std::ranges::count_if(waiting, isBefore) + (turn._asker == Asker::Stranger ? Later : 0);
        waiting.push_back(&turn);
        // The highest place has to go, which needn't be the newcomer's.
        if (waiting.size() > MostWaiting)
            Call(std::ranges::max_element(waiting, {}, &Turn::_place), State::IsTurnedAway);
        GoOn();
    }
    void GoOn() {
        while (atWork.size() < MostAtWork) {
            // Accounts at work sort behind all others, so if the first one is at work, nobody can
            // be called.
            const auto next = std::ranges::min_element(waiting, {}, [this](const Turn* turn) {
                return std::pair(atWork.contains(turn->_email), turn->_place);
            });
            if (next == waiting.end() || atWork.contains((*next)->_email))
                return;
            if (!(*next)->_isAwaited()) {
                Call(next, State::IsTurnedAway);
                continue;
            }
            // Somebody whose account was busy may come late with a low place; the count must not
            // fall back to it.
            place = std::max(place, (*next)->_place);
            atWork.insert((*next)->_email);
            Call(next, State::HasCome);
        }
    }
    /// Those who have given up.
    void LetGo() {
        // Backwards, since `Call` erases the entry and moves those after it.
        for (std::size_t i = waiting.size(); i-- > 0;) {
            if (!waiting[i]->_isAwaited())
                Call(waiting.begin() + std::ptrdiff_t(i), State::IsTurnedAway);
        }
    }
    void Call(std::vector<Turn*>::iterator turn, State state) {
        (*turn)->_state = state;
        (*turn)->_isCalled.notify_one();
        waiting.erase(turn);
    }
};

Turn::Line& Turn::TheLine() {
    static Line line;
    return line;
}

Turn::Turn(std::string email, std::string address, Asker asker, std::function<bool()> isAwaited)
    : _email(std::move(email)), _address(std::move(address)), _asker(asker),
      _isAwaited(std::move(isAwaited)) {
    std::unique_lock lock(TheLine().mutex);
    TheLine().Join(*this);
    const auto patience = asker == Asker::Stranger ? 3s : 60s; // a stranger who comes again is one no more
    // Whoever runs out of patience is still in the line, which must not keep a pointer to him.
    if (!_isCalled.wait_for(lock, patience, [this] { return _state != State::Waits; }))
        std::erase(TheLine().waiting, this);
}

Turn::~Turn() {
    if (!HasCome())
        return;
    const std::lock_guard lock(TheLine().mutex);
    TheLine().atWork.erase(_email);
    TheLine().GoOn();
}

} // namespace Service
