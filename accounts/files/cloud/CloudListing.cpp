#include "accounts/files/cloud/CloudListing.h"

bool CloudListing::Add(const CloudRequests::Listing& page) {
    if (_pages > 0 && (page.total != _total || page.data.empty()))
        return false;
    for (const FileData& file : page.data) {
        if (!_hashes.insert(file.unique_hash).second && _pages > 0)
            return false;
    }
    ++_pages;
    _lastPage = page.last_page;
    _total = page.total;
    _files.insert(_files.begin(), page.data.begin(), page.data.end());
    return true;
}
