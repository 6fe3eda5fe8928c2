#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace Engine {

/// Where this program itself lies.
std::filesystem::path FolderOfProgram();

/// Lets no more heaps serve all threads than these need, and keeps large blocks out of them, so that these go
/// back to the system. Otherwise a program that loads much on many threads grows with each time. To be called
/// before there are any.
void KeepMemoryTogether();
/// Processor time that the calling thread has taken so far.
double ThreadMilliseconds();
/// How many threads may work at once. Each takes some memory, so on phones they are few.
unsigned ThreadsForWork();
/// Memory that this program occupies.
double MegabytesInUse();

/// Begins this program anew in its own place, with these words on its command line. Returns only when that
/// fails.
void BeginAnew(std::vector<std::string> words);

/// Lets the system show a web page.
bool ShowPage(const std::string& address);

/// Starts a program that may outlive this one, and waits for the first line that it writes: call it beside
/// the frame loop.
Result<std::string> StartProgram(const std::filesystem::path& program,
                                 const std::vector<std::string>& arguments);

/// Runs a program to its end, which must be a good one. `onLine` gets what it writes, errors too, line by
/// line. Beside the frame loop, too.
Result<> RunProgram(const std::filesystem::path& program, const std::vector<std::string>& arguments,
                    const std::function<void(const std::string&)>& onLine);

} // namespace Engine
