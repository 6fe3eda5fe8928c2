#include "authoring/body/BodyContent.h"

#include "anatomy/BodyRecords.h"
#include "anatomy/ContentLists.h"
#include "anatomy/ItemTable.h"
#include "anatomy/SavedViews.h"
#include "authoring/body/PartModel.h"
#include "core/content/LanguageFile.h"
#include "engine/Text.h"
#include "engine/drawing/Model.h"
#include "engine/files/Files.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <clocale>
#include <set>

using namespace Brantor::Anatomy;
using namespace Content;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

constexpr std::string_view Head = "id\tname\tsex\tlayer\tmesh\tlatin\tdefinition\topposite\n";
constexpr std::string_view Rows =
    "01000000\tSkeletal system\tBoth\t\t\tSystema skeletale\t\t\n"
    "01100000\tSkull\tBoth\t\t\tCranium\t\t\n"
    "01130010\tMandible\tBoth\t\tcube.glb\tMandibula\tThe bone of the lower jaw.\t\n"
    "01130011\tChin\tBoth\t\tcube.glb\tMentum\t\t\n"
    "03000000\tMuscular system\tBoth\t\t\t\t\t\n"
    "03110010\tMasseter\tBoth\t4\tcube.glb\t\t\t\n"
    "13000000\tReproductive system\tBoth\t\t\t\t\t\n"
    "13500000\tPelvis\tBoth\t\t\t\t\t\n"
    "13530010\tProstate\tMale\t\tcube.glb\t\t\t\n"
    "13530020\tUterus\tFemale\t\tcube.glb\t\t\t13530010\n";

/// Ten centimetres wide, around this place of our left-handed world.
std::string CubeAround(const Vector3& center) {
    std::vector<MeshVertex> vertices;
    for (int i = 0; i < 8; ++i)
        vertices.push_back({center + (Vector3(i & 1, i >> 1 & 1, i >> 2) - 0.5f) * 0.1f});
    const std::vector<std::uint32_t> corners = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                                2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    return ToModelFile({"cube", "", Vector3(0), std::make_shared<const Mesh>(vertices, corners)});
}

std::string Asset(const BodyContent& body, const std::string& address) {
    const auto found = std::ranges::find(body.assets, address, &BodyAsset::address);
    return found == body.assets.end() ? "" : found->bytes;
}

LoadAnatomyData StructureOf(const BodyContent& body) {
    LoadAnatomyData structure;
    const Result<> read = structure.LoadXMLFromString(Asset(body, "Assets/AnatomyDataInfo.xml"));
    EXPECT_TRUE(read) << read.Why();
    return structure;
}

/// Around a model's meshes, in a body where it stands at `place`.
Box ExtentOf(const Model& model, const Vector3& place) {
    Box box;
    if (model.mesh)
        box = {model.mesh->Extent().low + place, model.mesh->Extent().high + place};
    for (const Model& child : model.children)
        box.Add(ExtentOf(child, place + child.position));
    return box;
}

void Silent(float) {}

BodySurroundings AllSurfaces() {
    BodySurroundings surroundings;
    for (const char* name : {"bone", "muscle", "genital", "nerve"})
        surroundings.surfaces.emplace(name, *Material::Parse("<Material shader=\"surface\"/>"));
    return surroundings;
}

} // namespace

class BodyContentTest : public testing::Test {
protected:
    Result<BodyContent> Make(std::string_view rows = Rows) {
        EXPECT_TRUE(WriteFile(_folder / "items.tsv", std::string(Head) + std::string(rows)));
        EXPECT_TRUE(WriteFile(_folder / "meshes/cube.glb", CubeAround({0.02f, 1.55f, 0.06f})));
        return MakeBodyContent(_folder.Path(), AllSurfaces(), Silent);
    }

    TemporaryFolder _folder;
};

TEST_F(BodyContentTest, IsWhatTheReadersTake) {
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // has no effect where it isn't installed
    const Result<BodyContent> body = Make();
    ASSERT_TRUE(body) << body.Why();
    const LoadAnatomyData structure = StructureOf(*body);
    std::setlocale(LC_ALL, "C");

    ASSERT_EQ(structure._PartInfos.size(), 4u);
    const PartInfo& mandible = structure._PartInfos[0];
    EXPECT_EQ(mandible._Address, "Assets/Models/S01/S0101/N01130010.glb");
    EXPECT_TRUE(AlmostEqual(mandible._LocalPosition, {0.02f, 1.55f, 0.06f}));
    EXPECT_EQ(mandible._SubpartsListIds, Texts{"N01130011"});
    EXPECT_EQ(mandible._MaterialName, "bone");
    EXPECT_EQ(structure._SubPartInfos[0]._ParentPartId, "N01130010");
    EXPECT_EQ(structure._PartInfos[2]._OppositeGenderId, "N13530020");
    EXPECT_EQ(structure._PartInfos[3]._OppositeGenderId, "N13530010");
    EXPECT_EQ(structure._SubSystemInfos.back()._Id, "S13M5");
    EXPECT_EQ(structure._SubSystemInfos.back()._OppositeGenderId, "S13F5");
    EXPECT_EQ(structure._SystemInfos.back()._PartListIds, (Texts{"N13530010", "N13530020"}));

    DataHolder table;
    ASSERT_TRUE(table.Load(Asset(*body, "Assets/Items.xml")));
    EXPECT_EQ(table.DataChild[1], "01130010"); // a subpart is nobody's child
    EXPECT_EQ(table.DataChildOrder[3], "01130011,01130010,01100000,01000000");
    EXPECT_EQ(table.DataLatin[2], "Mandibula");
    EXPECT_EQ(Asset(*body, "Assets/Musclegroups/Muscle4.txt"), "N03110010_Masseter\n");
    EXPECT_EQ(Asset(*body, "Assets/Musclegroups/Muscle1.txt"), "");
    EXPECT_NE(body->latin.find("<string>Cranium</string>"), std::string::npos);
}

TEST_F(BodyContentTest, PartsAreNoGroupsWhateverTheirIds) {
    const Result<BodyContent> body = Make("01000000\tSkeletal system\tBoth\n"
                                          "01710000\tLower limb\tBoth\n"
                                          "01710200\tPatella\tBoth\t\tcube.glb\n"
                                          "01710210\tTibia\tBoth\t\tcube.glb\n"
                                          "01710211\tMalleolus\tBoth\t\tcube.glb\n");
    ASSERT_TRUE(body) << body.Why();
    DataHolder table;
    ASSERT_TRUE(table.Load(Asset(*body, "Assets/Items.xml")));
    EXPECT_EQ(table.DataChild, (Texts{"01710000", "01710200,01710210", "", "", ""}));
    EXPECT_EQ(table.DataChildOrder.back(), "01710211,01710210,01710000,01000000");
}

TEST_F(BodyContentTest, ModelsLieAroundTheirOwnMiddleAndKnowTheirLight) {
    const Result<BodyContent> body = Make();
    ASSERT_TRUE(body) << body.Why();
    const std::string file = Asset(*body, "Assets/Models/S01/S0101/N01130010.glb");
    const Result<MeshRef> mesh = ReadMesh(file);
    ASSERT_TRUE(mesh) << mesh.Why();

    EXPECT_TRUE(AlmostEqual((*mesh)->Extent().Center(), Vector3(0)));
    EXPECT_NE(file.find("\"N01130010_Mandible\""), std::string::npos);
    EXPECT_NE(file.find("\"N01130011_Chin\""), std::string::npos);
    EXPECT_NE(file.find("\"bone\""), std::string::npos);
    for (const MeshVertex& vertex : (*mesh)->Vertices()) {
        EXPECT_GT(glm::dot(vertex.Normal(), vertex.position), 0) << "it is inside out";
        EXPECT_EQ(vertex.occlusion, 255) << "nothing stands before a cube";
    }
}

TEST_F(BodyContentTest, AListWithFaultsIsRefused) {
    const struct {
        const char *rows, *said;
    } cases[] = {
        {"", "nothing is listed"},
        {"0100000\tA\tBoth\n", "no item's id"},
        {"16000000\tA\tBoth\n", "no item's id"},
        {"01000000\tA\tBoth\n01000000\tB\tBoth\n", "line 3: 01000000 is there already"},
        {"01000000\tA\tBoth\n01100000\tA\tBoth\n", "the name of two items"},
        {"01000000\tA_B\tBoth\n", "\"_\""},
        {"01000000\tA\tboth\n", "neither Both, Male nor Female"},
        {"01000000\tA\tBoth\n03100010\tB\tBoth\t\tcube.glb\n", "belongs to no group"},
        {"01000000\tA\tBoth\n01100011\tB\tBoth\t\tcube.glb\n", "belongs to no part"},
        {"01000000\tA\tBoth\n01100010\tB\tBoth\t\t../items.tsv\n", "outside the folder"},
        {"01000000\tA\tBoth\n01100010\tB\tBoth\t\tnone.glb\n", "none.glb"},
        {"01000000\tA\tBoth\n01100010\tB\tBoth\t5\tcube.glb\n", "no layer"},
    };
    for (const auto& [rows, said] : cases) {
        const Result<BodyContent> body = Make(rows);
        ASSERT_FALSE(body) << rows;
        EXPECT_NE(body.Why().find(said), std::string::npos) << body.Why();
    }
}

TEST_F(BodyContentTest, PicturesAndNamesComeAlong) {
    BodySurroundings surroundings = AllSurfaces();
    const Result<BodyContent> first = Make();
    ASSERT_TRUE(first) << first.Why();
    Brantor::DevelopmentTools::Precon view;
    ASSERT_TRUE(view.LoadXMLFromTextAsset(Asset(*first, "Assets/Regionals/01SkullFront.xml")));
    EXPECT_EQ(view.Parts, Texts{"N01130010,False"});
    EXPECT_EQ(Asset(*first, "Assets/Icons/Regional/01SkullFront.png").substr(1, 3), "PNG");
    EXPECT_NE(first->latin.find("<string>Norma facialis</string>"), std::string::npos);
    LoadDataFromXml pictures;
    ASSERT_TRUE(pictures.LoadXMLFromString(Asset(*first, "Assets/Icons/Cadaver.xml")));
    ASSERT_FALSE(pictures.HolderPaths.empty());
    EXPECT_EQ(pictures.HolderPaths[0], "C01SkullFront;Assets/Icons/Regional/01SkullFront.png");
    LoadCadaverXml described;
    ASSERT_TRUE(described.LoadImgXML(Asset(*first, "Assets/Icons/CadaverImages/PreviewImagesXML.xml")));
    ASSERT_EQ(described.xmlimages.size(), pictures.HolderPaths.size());
    EXPECT_EQ(described.xmlimages[0].ParentIds, Texts{"01100000"});

    // A body without them takes over what was known of parts of the same name.
    surroundings.english = first->english;
    surroundings.latin = first->latin;
    ASSERT_TRUE(WriteFile(_folder / "items.tsv", "id\tname\tsex\tlayer\tmesh\n01000000\tBones\tBoth\n"
                                                 "01230990\tMandible\tBoth\t\tcube.glb\n"));
    const Result<BodyContent> second = MakeBodyContent(_folder.Path(), surroundings, Silent);
    ASSERT_TRUE(second) << second.Why();
    EXPECT_NE(second->latin.find("<string>Mandibula</string>"), std::string::npos);
    EXPECT_NE(second->english.find("<string>The bone of the lower jaw.</string>"), std::string::npos);
}

TEST_F(BodyContentTest, LargePartsAreCutIntoRegions) {
    BodySurroundings surroundings = AllSurfaces();
    surroundings.notes =
        "<DiseasesData><DataDiseaseID><string>NC01001</string></DataDiseaseID>"
        "<DataDiseaseName><string>Fracture</string></DataDiseaseName>"
        "<DataDiseaseDescription><string>A break.</string></DataDiseaseDescription></DiseasesData>";
    ASSERT_TRUE(WriteFile(_folder / "meshes/cube.glb", CubeAround({0.02f, 1.55f, 0.06f})));
    ASSERT_TRUE(WriteFile(_folder / "items.tsv", "id\tname\tsex\tlayer\tmesh\n01000000\tBones\tBoth\n"
                                                 "01130050\tMandible\tBoth\t\tcube.glb\n"
                                                 "01710190\tRight femur\tBoth\t\tcube.glb\n"));
    const Result<BodyContent> body = MakeBodyContent(_folder.Path(), surroundings, Silent);
    ASSERT_TRUE(body) << body.Why();

    const LoadAnatomyData structure = StructureOf(*body);
    ASSERT_FALSE(structure._PartInfos[0]._SubpartsListIds.empty());
    EXPECT_EQ(structure._PartInfos[0]._SubpartsListIds[0], "N01130051");
    EXPECT_NE(Asset(*body, structure._PartInfos[0]._Address).find("\"N01130051_"), std::string::npos);

    LoadFeatures maps;
    ASSERT_TRUE(maps.LoadFeaturesText(Asset(*body, "Assets/AddressablesFeaturesMapsTest.xml")));
    ASSERT_EQ(maps.featuremap.size(), 1u);
    ASSERT_EQ(maps.featuremap[0].featurecategories.size(), 3u);
    for (const FeatureCategories& kind : maps.featuremap[0].featurecategories) {
        const auto map = AddressIn(kind.featurepaths[0]);
        EXPECT_EQ(map->_Id, "N01710190");
        EXPECT_NE(Asset(*body, map->_Address).find("N01710190_" + kind.featuremapcategory),
                  std::string::npos);
    }
    for (const PartInfo& part : structure._PartInfos) {
        for (const char* kind : {"Landmarks", "Surfaces", "Muscle_Attachments"}) {
            SCOPED_TRACE(part._Id + ", " + kind);
            const Result<ModelRef> map =
                ReadModel(Asset(*body, "Assets/FeatureMaps/" + part._Id + "_" + kind + ".glb"));
            ASSERT_TRUE(map) << map.Why();
            const Box box = ExtentOf(**map, part._LocalPosition);
            EXPECT_TRUE(AlmostEqual(box.low, {-0.03f, 1.5f, 0.01f})) << "it stands where its part does";
            EXPECT_TRUE(AlmostEqual(box.high, {0.07f, 1.6f, 0.11f}));
        }
    }
    for (const char* text : {"NC01001", "DC01001", "Fracture", "N01L0101"})
        EXPECT_NE(body->english.find("<string>" + std::string(text) + "</string>"), std::string::npos)
            << text;
}

TEST_F(BodyContentTest, MapsShowLandmarksWhereTheBodyHasThem) {
    const auto makeWith = [&](const std::string& row) {
        EXPECT_TRUE(WriteFile(_folder / "landmarks.tsv", "part\tregion\tfrom\tto\treach\tfacing\n" + row));
        return Make();
    };
    // On the cube's upper side, and so that both lie on its right, in the file's right-handed world.
    const Result<BodyContent> body =
        makeWith("01130010\tMental foramen\t-0.04 1.6 0.06\t-0.05 1.6 0.06\t0.008\t0 1 0\n"
                 "01130010\tMasseter (insertion)\t-0.07 1.55 0.06\t-0.07 1.55 0.06\t0.02\t0 0 0\n");
    ASSERT_TRUE(body) << body.Why();
    const auto middleOf = [&](const std::string& kind, const std::string& region) {
        const Result<ModelRef> map = ReadModel(Asset(*body, "Assets/FeatureMaps/N01130010_" + kind + ".glb"));
        EXPECT_TRUE(map) << map.Why();
        const std::vector<Model>& regions = (*map)->children.at(0).children;
        const auto found =
            std::ranges::find_if(regions, [&](const Model& model) { return model.name.ends_with(region); });
        return found == regions.end() ? Vector3(0) : found->position;
    };
    EXPECT_LT(glm::distance(middleOf("Landmarks", "_Mental foramen"), {0.025f, 0.05f, 0}), 0.002f);
    EXPECT_LT(glm::distance(middleOf("Muscle_Attachments", "_Masseter (insertion)"), {0.05f, 0, 0}), 0.002f);
    EXPECT_LT(middleOf("Landmarks", "_Mental protuberance").y, 0) << "it isn't listed, and stays";

    const struct {
        const char *row, *said;
    } refused[] = {
        {"01130010\tMental hole\t-0.04 1.6 0.06\t-0.04 1.6 0.06\t0.01\t0 1 0",
         "01130010 shows no \"Mental hole\""},
        {"01130010\tMental foramen\t-0.04 1.7 0.06\t-0.04 1.7 0.06\t0.01\t0 1 0",
         "shows no \"Mental foramen\""},
        {"01130020\tMental foramen\t-0.04 1.6 0.06\t-0.04 1.6 0.06\t0.01\t0 1 0", "01130020 shows no"},
        {"01130010\tMental foramen\t-0.04 1.6\t-0.04 1.6 0.06\t0.01\t0 1 0", "line 2: "},
        {"01130010\tMental foramen\t-0.04 1.6 0.06\t-0.04 1.6 0.06\t\t0 1 0", "line 2: "},
    };
    for (const auto& [row, said] : refused) {
        const Result<BodyContent> wrong = makeWith(row);
        ASSERT_FALSE(wrong) << row;
        EXPECT_NE(wrong.Why().find(said), std::string::npos) << wrong.Why();
    }
}

TEST_F(BodyContentTest, NamesComeInFurtherLanguages) {
    constexpr std::string_view Foot =
        "01000000\tSkeletal system\tBoth\t\t\tSystema skeletale\n"
        "01610010\tRight cuboid bone\tBoth\t\tcube.glb\tOs cuboideum dextrum\n"
        "01620010\tLeft cuboid bone\tBoth\t\tcube.glb\tOs cuboideum sinistrum\tA bone of the foot.\n"
        "01620020\tLeft navicular bone\tBoth\t\tcube.glb\tOs naviculare sinistrum\n";
    const auto write = [&](const char* language, const std::string& rows) {
        EXPECT_TRUE(WriteFile(_folder / "names" / language, "english\tname\n" + rows));
    };
    write("German.tsv", "Left cuboid bone\t[Linker/Rechter] Würfelknochen\nSkeletal system\tSkelett\n");
    write("French.tsv",
          "Left cuboid bone\tCuboïde [gauche/droit]\nLeft navicular bone\tNaviculaire [gauche/droit]\n");
    const Result<BodyContent> body = Make(Foot);
    ASSERT_TRUE(body) << body.Why();

    using Names = std::map<std::string, std::string>;
    const auto names = [](const BodyContent& of, const std::string& language) { // of items alone
        const auto read = Languages::FromLanguageDocument(Asset(of, "Assets/Texts/" + language + ".xml"));
        Names all = read ? Names(read->texts.begin(), read->texts.end()) : Names();
        std::erase_if(all,
                      [](const auto& text) { return !text.first.starts_with("N01") || text.first[3] > '9'; });
        return all;
    };
    const Names inGerman = {{"N01000000", "Skelett"},
                            {"N01610010", "Rechter Würfelknochen"},
                            {"N01620010", "Linker Würfelknochen"},
                            {"N01620020", "Os naviculare sinistrum"}}; // missing: Latin
    EXPECT_EQ(names(*body, "German"), inGerman);
    EXPECT_EQ(names(*body, "French")["N01610010"], "Cuboïde droit");
    EXPECT_EQ(names(*body, "French")["N01620020"], "Naviculaire gauche");
    for (const char* lack : {"French lacks \"Skeletal system\"", "German lacks \"Left navicular bone\""})
        EXPECT_EQ(std::ranges::count(body->lacking, lack), 1) << lack;
    EXPECT_EQ(std::ranges::count(body->lacking, "German lacks \"Left cuboid bone\""), 0);

    // Another body takes them over for parts of the same name.
    BodySurroundings surroundings = AllSurfaces();
    surroundings.english = body->english;
    surroundings.latin = body->latin;
    surroundings.names["German"] = Asset(*body, "Assets/Texts/German.xml");
    std::filesystem::remove_all(_folder / "names");
    ASSERT_TRUE(WriteFile(_folder / "items.tsv", "id\tname\tsex\tlayer\tmesh\n01000000\tBones\tBoth\n"
                                                 "01710990\tRight cuboid bone\tBoth\t\tcube.glb\n"));
    const Result<BodyContent> other = MakeBodyContent(_folder.Path(), surroundings, Silent);
    ASSERT_TRUE(other) << other.Why();
    EXPECT_EQ(names(*other, "German"), (Names{{"N01710990", "Rechter Würfelknochen"}}));

    const struct {
        const char *row, *said;
    } refused[] = {
        {"Left cubid bone\tCuboïde", "the body has no \"Left cubid bone\""},
        {"Left cuboid bone\tCuboïde [gauche]", "French.tsv, line 2: "},
        {"Left cuboid bone\tCuboïde [gauche/droit", "line 2: "},
        {"Skeletal system\tSquelette [gauche/droit]", "line 2: "},
        {"Left cuboid bone", "line 2: "},
        {"Left cuboid bone\tA\nLeft cuboid bone\tB", "line 3: \"Left cuboid bone\" is there already"},
    };
    for (const auto& [row, said] : refused) {
        write("French.tsv", row);
        const Result<BodyContent> wrong = Make(Foot);
        ASSERT_FALSE(wrong) << row;
        EXPECT_NE(wrong.Why().find(said), std::string::npos) << wrong.Why();
    }
}

TEST_F(BodyContentTest, MicroscopicModelsAreTreesOfPieces) {
    ASSERT_TRUE(WriteFile(_folder / "microscopic.tsv",
                          "id\tobject\tname\tsurface\tmesh\twithin\n"
                          "MI07001000\tCRANIAL_NERVE_NUCLEI\tCranial nerve nuclei\n"
                          "MI07001001\tRIGHT_HALF\tRight half\tnerve\tcube.glb\n"
                          "MI07001002\tNUCLEUS\tRed nucleus\tnerve\tcube.glb\tMI07001001\n"));
    const Result<BodyContent> body = Make();
    ASSERT_TRUE(body) << body.Why();

    const auto find = [&](const std::string& address) {
        const auto found = std::ranges::find(body->microscopic, address, &BodyAsset::address);
        return found == body->microscopic.end() ? BodyAsset() : *found;
    };
    LoadDataFromXml models;
    ASSERT_TRUE(models.LoadXMLFromString(find("Assets/AddressablesMicro.xml").bytes));
    EXPECT_EQ(models.HolderPaths, Texts{"MI07001000;Assets/Microscopic/MI07001000.glb"});
    const std::string model = find("Assets/Microscopic/MI07001000.glb").bytes;
    for (const char* name :
         {"CRANIAL_NERVE_NUCLEI_MI07001000", "RIGHT_HALF_MI07001001", "NUCLEUS_MI07001002"})
        EXPECT_NE(model.find(name), std::string::npos) << name;
    const BodyAsset pose = find("Assets/Microscopic/SavedScenesMicro/MI07001000.xml");
    EXPECT_EQ(pose.label, "microscopicxml");
    LoadMicroscopicPositions read;
    EXPECT_TRUE(read.LoadMicrosscopicPositionsXml(pose.bytes));
    EXPECT_GT(read.CameraPosition.z, 0.1f);
    EXPECT_NE(body->english.find("<string>Red nucleus</string>"), std::string::npos);
}
