/*
 * Checks the readers of the lists that tell which content belongs to which id: model paths,
 * feature maps, animation holders, clinical notes and cadaver images. Each test gives one reader a
 * short document and looks at the filled fields. The common points are entries joined by
 * semicolons, empty elements that still count as entries, and documents that are refused as a
 * whole.
 */
#include "anatomy/ContentLists.h"

#include <gtest/gtest.h>

using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

TEST(ContentLists, NameContentByIdAndAddress) {
    LoadDataFromXml models;
    ASSERT_TRUE(models.LoadXMLFromString("<AddressablesPaths><HolderPaths>"
                                         "<string>MI01001000;Assets/Microscopic/MI01001000.glb</string>"
                                         "<string>MI01002000</string><string>A;b;c</string>"
                                         "</HolderPaths></AddressablesPaths>"));
    ASSERT_EQ(models.HolderPaths.size(), 3u);
    // An entry is an id and an address with a semicolon between them. Without a semicolon there is
    // no address and the result is empty; of A;b;c the address is b and the rest is ignored.
    const auto model = AddressIn(models.HolderPaths[0]);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->_Id, "MI01001000");
    EXPECT_EQ(model->_Address, "Assets/Microscopic/MI01001000.glb");
    EXPECT_FALSE(AddressIn(models.HolderPaths[1]));
    EXPECT_EQ(AddressIn(models.HolderPaths[2])->_Address, "b");
    // Well-formed, but with the root of another list, so it is refused.
    EXPECT_FALSE(models.LoadXMLFromString("<FeatureMaps />"));
}

TEST(ContentLists, FeatureMapsStandBySystemAndCategory) {
    LoadFeatures features;
    // FeatureMaps is the name of the root and also of the entry inside featuremap, so the reader
    // has to tell them apart by depth. The paths stay raw text here and aren't split at the
    // semicolon.
    const Result<> read = features.LoadFeaturesText(
        "<FeatureMaps><featuremap><FeatureMaps><systemid>S01</systemid><featurecategories><FeatureCategories>"
        "<featuremapcategory>Landmarks</featuremapcategory><featurepaths><string>N01130010;a.glb</string>"
        "</featurepaths></FeatureCategories></featurecategories></FeatureMaps></featuremap></FeatureMaps>");
    ASSERT_TRUE(read) << read.Why();
    ASSERT_EQ(features.featuremap.size(), 1u);
    EXPECT_EQ(features.featuremap[0].systemid, "S01");
    ASSERT_EQ(features.featuremap[0].featurecategories.size(), 1u);
    EXPECT_EQ(features.featuremap[0].featurecategories[0].featuremapcategory, "Landmarks");
    EXPECT_EQ(features.featuremap[0].featurecategories[0].featurepaths, Texts{"N01130010;a.glb"});
}

TEST(ContentLists, ActionsTellBonesAndFirstPlaces) {
    LoadAnimDataFromXml rig;
    const Result<> read = rig.LoadXMLFromString(
        "<AddressablesPaths><HolderPaths><string>N01130010;0;Root/Jaw</string></HolderPaths>"
        "<AnimHolderPositions><AnimInfo><id>N01130010</id><_AnimPosition><x>1</x><y>2</y><z>3</z></"
        "_AnimPosition>"
        "</AnimInfo><AnimInfo /></AnimHolderPositions></AddressablesPaths>");
    ASSERT_TRUE(read) << read.Why();
    // The empty AnimInfo counts as an entry with an empty id and isn't dropped.
    ASSERT_EQ(rig.AnimHolderPositions.size(), 2u);
    EXPECT_EQ(rig.AnimHolderPositions[0]._AnimPosition, Vector3(1, 2, 3));
    EXPECT_EQ(rig.AnimHolderPositions[1].id, "");
}

TEST(ContentLists, ClinicalNotesKeepEmptyTexts) {
    ClinicalHolder notes;
    ASSERT_TRUE(notes.LoadClinicalXml(
        "<DiseasesData><DataDiseaseID><string>NS01000</string><string>NC01001</string></DataDiseaseID>"
        "<DataDiseaseDescription><string /><string>A break in a bone.</string></DataDiseaseDescription>"
        "</DiseasesData>"));
    // The empty first text has to stay, because descriptions belong to ids by position: without it
    // the text about the break would move from NC01001 to NS01000.
    EXPECT_EQ(notes.DataDiseaseDescription, (Texts{"", "A break in a bone."}));
}

TEST(ContentLists, CadaverImagesAreAddedWholeOrNotAtAll) {
    LoadCadaverXml images;
    // The name of the root doesn't matter here, an unknown element between the images is skipped,
    // and id and title may come in either order.
    const Result<> read = images.LoadImgXML(
        "<Any><Image><ImageID>C0001</ImageID><ImageTitleID>N01100000</ImageTitleID>"
        "<ImageDescription>Skull, front</ImageDescription><ParentID>01100000, 01130010</ParentID></Image>"
        "<Other /><Image><ImageTitleID>N2</ImageTitleID><ImageID>C0002</ImageID></Image></Any>");
    ASSERT_TRUE(read) << read.Why();
    const std::string good = "<Image><ImageID>C3</ImageID><ImageTitleID>N3</ImageTitleID></Image>";
    // A good image stands before the bad one in each document. A reader that added images while
    // reading would leave C3 behind, and the count below would be more than two. Missing title,
    // missing id and an unclosed element are all refused.
    for (const char* bad : {"<Image><ImageID>C4</ImageID></Image>",
                            "<Image><ImageTitleID>N4</ImageTitleID></Image>", "<Image>"})
        EXPECT_FALSE(images.LoadImgXML("<Images>" + good + bad + "</Images>")) << bad;

    ASSERT_EQ(images.xmlimages.size(), 2u);
    EXPECT_EQ(images.xmlimages[0].CadaverId, "C0001");
    EXPECT_EQ(images.xmlimages[0].ImageTitle, "N01100000");
    // Split at the comma without trimming, so the second id keeps its leading space.
    EXPECT_EQ(images.xmlimages[0].ParentIds, (Texts{"01100000", " 01130010"}));
    EXPECT_EQ(images.xmlimages[1].ImageDescription, "");
    // A missing ParentID gives no parents at all, not one empty id.
    EXPECT_TRUE(images.xmlimages[1].ParentIds.empty());
}
