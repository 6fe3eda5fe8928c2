#include "engine/files/Assets.h"
#include "engine/files/JsonDocument.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, EachColorSchemeHasAnOpacityForEachColor) {
    const std::vector<std::string> paths = runtime->Assets().DocumentsIn("DICOMTransferFunctions");
    EXPECT_EQ(paths.size(), 8u);
    for (const std::string& path : paths) {
        const Result<JsonDocument> scheme = JsonDocument::Parse(*runtime->Assets().Document(path));
        ASSERT_TRUE(scheme) << path << ": " << scheme.Why();
        const JsonValue colors = *scheme->Root().Find("colourPoints");
        const JsonValue opacities = *scheme->Root().Find("alphaPoints");
        ASSERT_EQ(colors.Size(), opacities.Size()) << path;
        double last = -1;
        for (std::size_t i = 0; i < colors.Size(); ++i) {
            const double at = colors.At(i).Find("dataValue")->Decimal();
            EXPECT_EQ(at, opacities.At(i).Find("dataValue")->Decimal()) << path;
            EXPECT_GT(at, last) << path; // in the order of the scale
            last = at;
        }
        EXPECT_EQ(last, 1) << path;
    }
}
