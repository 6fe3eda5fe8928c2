/*
 * Reads folders for the file browser: Read gives a sorted listing, CountFiles a number for a
 * folder's row. Both go through EachEntry, which reports failures as an error code and stops when
 * its callback returns false. Nothing here keeps state between calls.
 */
#include "ui/files/FolderList.h"

#include <algorithm>
#include <cctype>
#include <system_error>

using namespace Engine;
using std::filesystem::directory_iterator;
using std::filesystem::path;

namespace FolderList {

namespace {

// tolower is undefined for negative values other than EOF, which a plain char can hold for letters
// beyond ASCII.
char Lower(char letter) { return char(std::tolower(static_cast<unsigned char>(letter))); }
bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

std::string InSmallLetters(std::string text) {
    std::ranges::transform(text, text.begin(), Lower);
    return text;
}

/// "Slice 9" stands before "slice 10".
bool ComesBefore(const std::string& a, const std::string& b) {
    std::size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        if (!IsDigit(a[i]) || !IsDigit(b[j])) {
            if (Lower(a[i]) != Lower(b[j]))
                return Lower(a[i]) < Lower(b[j]);
            ++i, ++j;
            continue;
        }
        const auto number = [](const std::string& text, std::size_t& at) {
            // Leading zeros are skipped, so "007" equals "7" here. For nothing but zeros the
            // result is empty, which is shorter than any other number.
            at = std::min(text.find_first_not_of('0', at), text.size());
            const std::size_t begin = at;
            while (at < text.size() && IsDigit(text[at]))
                ++at;
            return std::string_view(text).substr(begin, at - begin);
        };
        const std::string_view first = number(a, i), second = number(b, j);
        // Without leading zeros the longer number is the larger: "9" has one digit, "10" has two.
        // Comparing digits as text can't overflow, however long they are.
        if (first != second)
            return first.size() != second.size() ? first.size() < second.size() : first < second;
    }
    const std::size_t restOfA = a.size() - i, restOfB = b.size() - j;
    // Equal remainders mean that both names are used up. The plain comparison then separates "a7"
    // from "a07" or "A7", so different names never count as equal.
    return restOfA != restOfB ? restOfA < restOfB : a < b;
}

/// Leads over all entries; one that can't be asked is no folder.
template <class Take> std::error_code EachEntry(const path& folder, Take take) {
    std::error_code failure;
    for (directory_iterator at(folder, failure), end; !failure && at != end; at.increment(failure)) {
        std::error_code unknown;
        if (!take(*at, at->is_directory(unknown)))
            break;
    }
    return failure;
}

} // namespace

CanOpen WithExtension(std::initializer_list<std::string> extensions) {
    return [wanted = std::vector(extensions)](const path& file) {
        return std::ranges::count(wanted, InSmallLetters(file.extension().string())) > 0;
    };
}

Result<std::vector<Entry>> Read(const path& folder, const CanOpen& keepsFile) {
    std::vector<Entry> entries;
    const std::error_code failure = EachEntry(folder, [&](const auto& entry, bool isFolder) {
        std::string name = entry.path().filename().string();
        if (!name.starts_with('.') && (isFolder || !keepsFile || keepsFile(entry.path())))
            entries.push_back({std::move(name), isFolder});
        return true;
    });
    // An error midway discards the entries found so far too.
    if (failure)
        return Error(folder.string() + ": " + failure.message());
    std::ranges::sort(entries, [](const Entry& a, const Entry& b) {
        return a.isFolder != b.isFolder ? a.isFolder : ComesBefore(a.name, b.name);
    });
    return entries;
}

int CountFiles(const path& folder, const CanOpen& canOpen) {
    constexpr int Tried = 20; // each may have to be opened, on a slow disc too
    int files = 0;
    bool fits = false;
    EachEntry(folder, [&](const auto& entry, bool isFolder) {
        if (!isFolder) {
            // Once one file fits, canOpen isn't called again and the rest are merely counted. If
            // the third of 300 files fits, three are tried and the result is 300; if the first 20
            // all fail, the walk ends with 0.
            fits = fits || (files < Tried && canOpen(entry.path()));
            ++files;
        }
        return fits || files < Tried;
    });
    return fits ? files : 0;
}

} // namespace FolderList
