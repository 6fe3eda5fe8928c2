#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

namespace Content {

/// What parts and groups are called in one language, by their English names.
using Names = std::map<std::string, std::string>;

/// A table of one language: under a first line "english	name", the English name and, behind a tab, the
/// translation. A pair stands there once, under the name of the left part, with the words for both sides:
///     Left femur	[Linker/Rechter] Oberschenkelknochen
/// A row of its own for the right part holds before that.
Engine::Result<Names> ReadNameTable(std::string_view text);

/// The tables in a folder, by language: `German.tsv` and the like. None where there is no such folder.
Engine::Result<std::map<std::string, Names>> ReadNameTables(const std::filesystem::path& folder);

} // namespace Content
