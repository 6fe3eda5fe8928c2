#pragma once

namespace Engine {

/// Older files don't say of what kind their elements are. The library has a file that knows them all; where
/// it is missing, it gets to know those that are asked for here.
void CompleteDicomDictionary();

} // namespace Engine
