/*
 * Collects conditions that somebody still waits on and, as long as content is interrupted or
 * offline, reminds the user with toasts. TellWhile adds a condition and sees to it that one
 * routine, KeepTelling, is running; the routine ends when the list is empty. Bring fetches content
 * and waits through the same list.
 */
#include "ui/services/LateContent.h"

#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/files/RemoteAssets.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

RemoteAssets& Content() { return Runtime::Current().RemoteAssets(); }

} // namespace

Handle<LateContent> LateContent::Instance() { return Runtime::Current().Single<LateContent>(); }

void LateContent::TellWhile(std::function<bool()> isAwaited, std::function<std::string()> describe) {
    _awaited.push_back({std::move(isAwaited), std::move(describe)});
    _hasNews = true;
    if (_telling.HasEnded())
        _telling = Runtime::Current().Scene().Routines().Start(KeepTelling());
}

// An unchanged `waived` means false, and then nothing is fetched. Waiting ends when the fetch does
// or when nobody wants it any more; in the latter case `onThere` isn't called.
bool LateContent::Bring(std::vector<std::string> addresses, int waived, Errand::Watch isWanted,
                        Action<> onThere) {
    if (Content().Waived() == waived)
        return false;
    const Running coming = CoroutineInvoker::Instance()->Start(
        RemoteContentLoader::FetchLater(std::move(addresses), [isWanted, onThere] {
            if (isWanted)
                onThere();
        }));
    TellWhile([isWanted, coming] { return isWanted && !coming.HasEnded(); });
    return true;
}

void LateContent::TellThatItLacks() {
    if (const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance())
        toast->ShowToastMessage(NotSaved::WhyContentLacks(), 5);
}

// Also removes what is no longer awaited, so each condition is asked again and again until it says
// no.
bool LateContent::HasAllCome() {
    std::erase_if(_awaited, [](const Awaited& awaited) { return !awaited.isAwaited(); });
    return _awaited.empty();
}

bool LateContent::Tell() {
    constexpr float Shown = 8;
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    const bool isBroken = Content().IsInterrupted() || Content().IsOffline();
    // Where the disk is full, the program says so, once.
    if (!toast || !isBroken || !Content().WhyNotKept().empty())
        return false;
    bool lacks = false;
    // Sorted and without duplicates: two waiters with the same description give one line.
    std::set<std::string> lines;
    for (const Awaited& awaited : _awaited) {
        const std::string what = awaited.describe ? awaited.describe() : "";
        // A waiter without `describe` always counts as lacking, one with an empty description
        // doesn't.
        lacks = lacks || !awaited.describe || !what.empty();
        if (!what.empty())
            lines.insert("\n" + what);
    }
    if (!lacks)
        return false;
    std::string text = NotSaved::WhyContentWaits();
    for (const std::string& line : lines)
        text += line;
    toast->ShowToastMessage(text, Shown);
    return true;
}

Routine LateContent::KeepTelling() {
    // A toast takes a second to come and one to go, and its end would take the next one along.
    constexpr float Patience = 1, Between = 12;
    co_await Seconds(Patience); // what lies on the disk comes meanwhile
    while (!HasAllCome()) {
        const bool isTold = Tell();
        // News stays news until a toast was really shown, so an untold one is tried again after a
        // second.
        _hasNews = _hasNews && !isTold;
        // A toast needs 1 + 8 + 1 = 10 seconds, which must stay below the 12 here.
        co_await Seconds(isTold ? Between : Patience);
        // Without a connection from the beginning, once is enough.
        co_await Until([this] { return _hasNews || !Content().IsOffline() || HasAllCome(); });
    }
}
