#pragma once

#include "accounts/files/CloudRecords.h"
#include "accounts/files/cloud/CloudRequests.h"

#include <cstdint>
#include <set>
#include <string>
#include <vector>

/// Puts the pages of a user's files in the cloud together. The newest files are on the first page, and each
/// page is counted anew when it is asked for: what other devices add or delete between two pages moves files
/// from one to the other.
class CloudListing {
public:
    int NextPage() const { return _pages + 1; }
    /// False when it doesn't go with those before: then only a new list, from its first page, has all files
    /// once.
    bool Add(const CloudRequests::Listing& page);
    bool IsWhole() const { return _pages > 0 && _pages >= _lastPage; }
    /// The oldest first.
    const std::vector<FileData>& Files() const { return _files; }

private:
    int _pages = 0, _lastPage = 0;
    std::int32_t _total = 0;
    std::vector<FileData> _files;
    std::set<std::string> _hashes; // of these
};
