/*
 * Counts uses by name in one record that the runtime keeps, and gives them out as JSON.
 */
#include "core/util/AnalyticsManager.h"

#include "engine/Runtime.h"
#include "engine/files/Json.h"

#include <algorithm>

using namespace Engine;

namespace {

struct Counts : Tracked {
    AnalyticsPostBody body;
    std::string _app_name = "test";
};

Counts& TheCounts() { return *Runtime::Current().Single<Counts>(); }

} // namespace

void AnalyticsManager::RegisterEntry(const std::string& key) {
    auto& _analyticEntries = TheCounts().body.data;
    const auto entry = std::find_if(_analyticEntries.begin(), _analyticEntries.end(),
                                    [&](const AnalyticsEntry& known) { return known.functionality == key; });
    // The search ignores the product name. If "zoom" is registered twice with SetProductType in
    // between, there is one entry with 2 uses, under the first product name.
    if (entry == _analyticEntries.end())
        _analyticEntries.push_back({TheCounts()._app_name, key, 1});
    else
        ++entry->uses;
}

std::string AnalyticsManager::GetAnalyticsJSONContent() { return ToJson(TheCounts().body); }

void AnalyticsManager::SetProductType(const std::string& productName) { TheCounts()._app_name = productName; }
