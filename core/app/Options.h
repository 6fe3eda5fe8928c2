#pragma once

#include "core/app/AppManager.h"
#include "engine/Result.h"
#include "engine/Runtime.h"

#include <string>
#include <vector>

namespace Brantor {

/// All that can stand behind the program's name.
struct Options {
    Engine::StartOptions engine;
    AppOptions application;
    bool hasPhotoBooth = false; // for authors of views
    bool checksContent = false; // reads all templates, says what is wrong with them, and ends

    static Engine::Result<Options> Parse(const std::vector<std::string>& words);
    /// The same words, but a script that has been played isn't played again.
    static std::vector<std::string> ForRestart(std::vector<std::string> words);
};

} // namespace Brantor
