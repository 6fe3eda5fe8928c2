#pragma once

#include <string>

/// When something couldn't be written on this device, one sentence says why, in the user's language. `why` is
/// what the write has told.
namespace NotSaved {

/// For the window that waited for it. It may be given to whoever translates texts.
std::string Text(const std::string& why);
/// As news, for what is saved by the way.
void Tell(const std::string& why);

/// Why the body and other content lacks something, and that the rest comes by itself: for as long as loads
/// wait.
std::string WhyContentWaits();
/// The same when it doesn't come by itself.
std::string WhyContentLacks();

} // namespace NotSaved
