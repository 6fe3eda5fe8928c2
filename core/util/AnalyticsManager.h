#pragma once

#include "engine/Record.h"

#include <cstdint>
#include <string>
#include <vector>

struct AnalyticsEntry {
    std::string app_name;
    std::string functionality;
    std::int32_t uses = 0;
    RECORD(AnalyticsEntry, app_name, functionality, uses)
};

struct AnalyticsPostBody {
    std::vector<AnalyticsEntry> data;
    RECORD(AnalyticsPostBody, data)
};

/// Counts how often each function was used in this run. Nothing is stored on the device.
class AnalyticsManager {
public:
    static void RegisterEntry(const std::string& key);
    /// All counts, in the order of first use.
    static std::string GetAnalyticsJSONContent();
    /// Under this name new entries are made; "test" until it is set.
    static void SetProductType(const std::string& productName);
};
