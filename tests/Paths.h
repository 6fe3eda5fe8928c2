#pragma once

#include <filesystem>

/// `tests/data`.
std::filesystem::path TestData();
/// Where the built programs lie.
std::filesystem::path ProgramFolder();
