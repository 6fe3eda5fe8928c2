#pragma once

/// The layer of what lies within something else that a hand can hold, as marks do in a volume: a ray that
/// meets both means the mark.
constexpr int InnerLayer = 9;
