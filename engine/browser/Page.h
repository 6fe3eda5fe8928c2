#pragma once

#include "engine/Runtime.h"

namespace Engine {

/// What the page says in place of a command line.
std::vector<std::string> WordsOfPage();

/// Makes a frame for each of the browser's, as long as there is the page. Returns at once.
void RunInPage(Runtime& runtime);

} // namespace Engine
