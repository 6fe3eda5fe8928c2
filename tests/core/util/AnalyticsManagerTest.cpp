/*
 * Counts uses by name and checks the JSON made from them, where names that differ in case are
 * counted apart.
 */
#include "core/util/AnalyticsManager.h"

#include "tests/SceneTest.h"

TEST_F(SceneTest, UsesAreCountedInTheOrderOfTheFirst) {
    EXPECT_EQ(AnalyticsManager::GetAnalyticsJSONContent(), R"({"data":[]})");
    AnalyticsManager::RegisterEntry("Dicom/Reset");
    // Applies to entries first used from now on: Dicom/Reset keeps "test" although its second use
    // comes later.
    AnalyticsManager::SetProductType("windows");
    AnalyticsManager::RegisterEntry("Anatomy");
    AnalyticsManager::RegisterEntry("anatomy");
    AnalyticsManager::RegisterEntry("Dicom/Reset");
    EXPECT_EQ(AnalyticsManager::GetAnalyticsJSONContent(),
              R"({"data":[{"app_name":"test","functionality":"Dicom/Reset","uses":2},)"
              R"({"app_name":"windows","functionality":"Anatomy","uses":1},)"
              R"({"app_name":"windows","functionality":"anatomy","uses":1}]})");
}
