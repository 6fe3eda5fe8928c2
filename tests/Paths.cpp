/*
 * Turns TEST_DATA and PROGRAM_FOLDER, which are set elsewhere, into paths.
 */
#include "tests/Paths.h"

std::filesystem::path TestData() { return TEST_DATA; }
std::filesystem::path ProgramFolder() { return PROGRAM_FOLDER; }
