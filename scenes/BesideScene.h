#pragma once

#include "multiuser/wire/NetValues.h"

#include <string>
#include <utility>
#include <vector>

namespace Brantor::Anatomy {

/// What a workspace has beside its scene: the open function, the selection and all else that stored scenes do
/// without. These room actions bring whoever has the scene to the same state.
using StepsBeside = std::vector<std::pair<int, NetValues>>;
StepsBeside ActionsBesideScene();
/// Here to where those of somebody else lead. What is so already isn't touched, nor what this user has
/// changed since.
void FollowBesideScene(const StepsBeside& there);

/// Of the menu: the open one, or else that which was open last.
std::string LastFunction();

} // namespace Brantor::Anatomy
