#pragma once

#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

#include <functional>
#include <string>
#include <vector>

/// For content that a broken connection holds back: tells the user that it comes by itself, and brings it.
class LateContent : public Engine::Tracked {
public:
    static Engine::Handle<LateContent> Instance();

    /// For whoever still waits. `describe` says in a further line what lacks, and nothing is told while that
    /// is empty.
    void TellWhile(std::function<bool()> isAwaited, std::function<std::string()> describe = {});
    /// For what has failed: calls `onThere` when it is worth another try. False where it wouldn't be.
    /// `waived` is what `RemoteAssets::Waived` has said before.
    bool Bring(std::vector<std::string> addresses, int waived, Engine::Errand::Watch isWanted,
               Engine::Action<> onThere);
    /// It can't be had.
    static void TellThatItLacks();

private:
    struct Awaited {
        std::function<bool()> isAwaited;
        std::function<std::string()> describe;
    };

    bool HasAllCome();
    bool Tell();
    Engine::Routine KeepTelling();

    std::vector<Awaited> _awaited;
    bool _hasNews = false; // more is awaited than was told
    Engine::Running _telling;
};
