/*
 * Checks how a whole view, its volume, preset, cuts and tools, is packed as JSON and read back.
 * Made builds a view whose values differ in kind, Written packs its scene, and the tests look at
 * the text itself, at the scene after a round trip and at texts that must be refused. The scene
 * and the view around it share one preset, which the reader has to restore.
 */
#include "dicom/documents/SceneDocument.h"

#include "engine/Text.h"
#include "engine/files/Gzip.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

std::string Written(const DICOMVolumeScene& scene) {
    std::string packed;
    // The pieces are joined in the order in which they come; the empty result asks for more.
    EXPECT_TRUE(SceneDocument::Write(scene, [&](std::string_view piece) {
        packed += piece;
        return Result<>();
    }));
    return packed;
}

DICOMInformation Made() {
    DICOMInformation view;
    VolumeDataset dataset;
    dataset.dimX = 2;
    dataset.dimY = dataset.dimZ = 1;
    dataset.Data = {-1000, 0.5f};
    view._VolumeScene._VolumeDataset = *VolumeDataset::Checked(std::move(dataset));
    // Set through the view but written with the scene, as both refer to the same preset.
    view._VolumePreset->_Position = {0.1f, 0.2f, 0.3f};
    view._VolumePreset->_RenderMode = VolumeRenderMode::IsosurfaceRendering;
    view._VolumeScene._CutoffEnabled = true;
    view._VolumeScene._CutOutMode = CutoutType::Inclusive;
    // Brackets and a quote that don't match. The tools are kept as plain text, so a reader must
    // not count them as part of the structure.
    view._VolumeScene._SceneTools = "[{\"}\"]";
    return view;
}

} // namespace

TEST(SceneDocument, HasTheFormThatOthersRead) {
    const std::string text = *Gunzipped(Written(Made()._VolumeScene));
    // The volume comes first, right after the byte order mark.
    EXPECT_TRUE(text.starts_with("\xEF\xBB\xBF{\"_VolumeDataset\":{\"dimX\":2,")) << text;
    // The render mode is written as its number, not as a name.
    EXPECT_NE(
        text.find("\"Data\":[-1000,0.5]},\"_VolumePreset\":{\"_RenderMode\":1,\"_Position\":{\"x\":0.1,"),
        text.npos)
        << text;
    EXPECT_NE(text.find("\"alphaPoints\":[]}},\"_SlicingEnabled\":false,"), text.npos) << text;
    // The tools stand at the end as an escaped string and not as nested JSON.
    EXPECT_TRUE(text.ends_with("\"_CutOutMode\":1,\"_SceneTools\":\"[{\\\"}\\\"]\"}")) << text;
}

TEST(SceneDocument, GivesBackTheView) {
    const DICOMInformation view = Made();
    const Result<DICOMInformationRef> read = SceneDocument::Read(Written(view._VolumeScene));
    ASSERT_TRUE(read) << read.Why();
    const DICOMVolumeScene& scene = (*read)->_VolumeScene;
    EXPECT_EQ(scene._VolumeDataset->Data, view._VolumeScene._VolumeDataset->Data);
    // The same object, not an equal one; otherwise a change in the view would not reach the scene.
    EXPECT_EQ(scene._VolumePreset, (*read)->_VolumePreset);
    EXPECT_EQ(scene._VolumePreset->_Position, view._VolumePreset->_Position);
    EXPECT_TRUE(scene._CutoffEnabled);
    EXPECT_EQ(scene._CutOutMode, CutoutType::Inclusive);
    EXPECT_EQ(scene._SceneTools, view._VolumeScene._SceneTools);
}

TEST(SceneDocument, RefusesWhatCantBeShown) {
    const std::string packed = Written(Made()._VolumeScene);
    // Nothing, half of it, and all but the last byte.
    for (const std::size_t length : {std::size_t(0), packed.size() / 2, packed.size() - 1})
        EXPECT_FALSE(SceneDocument::Read(packed.substr(0, length))) << length;
    const std::string volume = R"("_VolumeDataset":{"dimX":1,"dimY":1,"dimZ":1,"Data":[1]})";
    // A volume alone is enough, so the refusals below come from the one thing that is missing or
    // wrong in each.
    EXPECT_TRUE(SceneDocument::Read(Gzipped("{" + volume + "}")));
    // No volume at all, then numbers beyond a float, which ends near 3.4e38: 1e39 is just too
    // large.
    for (const std::string& text :
         {std::string("{}"), "{" + volume + R"(,"_VolumePreset":{"_Position":{"x":1e99}}})",
          "{" + volume + R"(,"_CutOutBoxScale":{"y":1e39}})"})
        EXPECT_FALSE(SceneDocument::Read(Gzipped(text))) << text;
}
