/*
 * Reads tables of translated names, one for each language, into maps by English name. A row for a
 * left part can hold the words for both sides in brackets, from which the name of the right part
 * is made as well. Rows are checked as they are read, and the first bad one ends the reading with
 * an error that tells its line and, for a folder, its file.
 */
#include "authoring/body/NameTable.h"

#include "authoring/body/Rows.h"
#include "authoring/body/Sides.h"
#include "engine/files/Files.h"

#include <optional>

using namespace Engine;

namespace Content {

namespace {

struct NameRow {
    std::string english, name;
    RECORD(NameRow, english, name)
};

struct Pair {
    std::string left, right;
};

/// "[Linker/Rechter] Fuß" tells both names; one without brackets is the same twice. None where a bracket
/// doesn't hold two words.
std::optional<Pair> BothSides(std::string_view name) {
    Pair pair;
    while (true) {
        const auto [before, behind] = SplitOnce(name, '[');
        // Text outside brackets goes to both names, and each bracket adds one word to either.
        // "[Linker/Rechter] Fuß" starts with nothing, adds the two words, and then " Fuß" to both.
        pair.left += before;
        pair.right += before;
        // No bracket opens any more, so this was the last piece. A closing one in it has no
        // partner.
        if (before.size() == name.size())
            return before.find(']') == before.npos ? std::optional(pair) : std::nullopt;
        const auto [words, rest] = SplitOnce(behind, ']');
        const std::vector<std::string_view> sides = Split(words, '/');
        // Equal sizes mean that the bracket isn't closed. "[a]", "[a/b/c]" and "[a/]" are turned
        // down too.
        if (words.size() == behind.size() || sides.size() != 2 || sides[0].empty() || sides[1].empty())
            return std::nullopt;
        pair.left += sides[0];
        pair.right += sides[1];
        name = rest;
    }
}

} // namespace

Result<Names> ReadNameTable(std::string_view text) {
    Names names, onRight;
    int line = 1;
    for (const NameRow& row : ReadRows<NameRow>(text)) {
        const std::string place = "line " + std::to_string(++line) + ": ";
        const std::optional<Pair> pair = BothSides(row.name);
        if (row.english.empty() || row.name.empty() || row.name.find('_') != std::string::npos)
            return Error(place + "an English name, a tab and the translation, without \"_\"");
        // This gives the same name back for what isn't a left part, which is how brackets in a
        // wrong row are found.
        const std::string right = OnRight(row.english);
        if (!pair || (pair->left != pair->right && right == row.english))
            return Error(place +
                         "both sides' words stand as [left/right], and only in the name of a left part");
        // A second row for the same English name is an error, not a replacement.
        if (!names.emplace(row.english, pair->left).second)
            return Error(place + "\"" + row.english + "\" is there already");
        // Names made for the right wait in a map of their own, since a row for the right part may
        // still follow. Without brackets no name is made for it.
        if (pair->left != pair->right)
            onRight.emplace(right, pair->right);
    }
    // Merging after the last row lets a row of its own win wherever it stands in the table.
    names.merge(onRight); // keeps what is there
    return names;
}

// The file's name without its extension is the language. One bad table fails them all, so that no
// language is silently absent.
Result<std::map<std::string, Names>> ReadNameTables(const std::filesystem::path& folder) {
    std::map<std::string, Names> tables;
    std::error_code missing; // then it has none
    // With the error code, a folder that can't be opened gives an empty range instead of throwing.
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().extension() != ".tsv")
            continue;
        const Result<std::string> text = ReadFile(entry.path());
        Result<Names> names = text ? ReadNameTable(*text) : Error(text.Why());
        if (!names)
            return Error(entry.path().filename().string() + ", " + names.Why());
        tables[entry.path().stem().string()] = std::move(*names);
    }
    return tables;
}

} // namespace Content
