#include "engine/files/Catalogue.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <map>
#include <set>

using namespace Engine;

namespace {

using Path = std::filesystem::path;

struct Outcome {
    int code;
    std::string said;
};

Outcome Build(const Path& list, const Path& folder) {
    const std::string command = (ProgramFolder() / "content-builder").string() + " " + list.string() + " " +
                                folder.string() + " 2>&1";
    std::FILE* program = ::popen(command.c_str(), "r");
    std::string said;
    for (int c = std::fgetc(program); c != EOF; c = std::fgetc(program))
        said += char(c);
    return {::pclose(program), said};
}

/// What they hold, as hashes.
std::map<std::string, std::string> AllFiles(const Path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file())
            files[entry.path().lexically_relative(folder).string()] = ToHex(Sha256(*ReadFile(entry.path())));
    }
    return files;
}

Catalogue ReadCatalogue(const std::string& name) {
    return *FromJson<Catalogue>(*ReadFile(ProgramFolder() / "content" / ("catalog_" + name + ".json")));
}

} // namespace

TEST(ContentBuilder, MakesTheSameBytesEachTimeAndLeavesNothingOld) {
    const TemporaryFolder folder;
    const Path list = ProgramFolder() / "../../content/catalogues/list.xml";
    ASSERT_TRUE(WriteFile(folder / "payloads/of-an-earlier-build", "old"));

    const Outcome outcome = Build(list, folder.Path());

    EXPECT_EQ(outcome.code, 0) << outcome.said;
    EXPECT_EQ(AllFiles(folder.Path()), AllFiles(ProgramFolder() / "content-listed"));
}

TEST(ContentBuilder, HasAllThatAProgramNeedsToStart) {
    std::map<std::string, std::set<std::string>> addresses; // by catalogue
    std::set<std::string> labels;
    for (const char* name : {"body", "main", "dicom", "environmentsxml", "microscopic"}) {
        for (const CatalogueEntry& entry : ReadCatalogue(name).entries) {
            addresses[name].insert(entry.address);
            labels.insert(entry.labels.begin(), entry.labels.end());
            const Result<std::string> payload = ReadFile(ProgramFolder() / "content/payloads" / entry.hash);
            ASSERT_TRUE(payload) << entry.address;
            EXPECT_EQ(ToHex(Sha256(*payload)), entry.hash) << entry.address;
            EXPECT_EQ(std::int64_t(payload->size()), entry.size) << entry.address;
        }
    }

    const std::set<std::string>& main = addresses["main"];
    for (const std::string& address : addresses["body"])
        EXPECT_FALSE(main.contains(address)) << address;
    for (const char* address :
         {"Assets/initialize.prefab", "Assets/Icons/WhiteIcons/All_Other_Icons/I0000.png",
          "Assets/UI/LobbyUI/Anatomy.png", "Assets/UI/LoginUI/Cross-platform.jpg",
          "Assets/StaticModelMaterials.xml"})
        EXPECT_TRUE(main.contains(address)) << address;
    for (const char* address :
         {"Assets/Items.xml", "Assets/AddressablesAnimationsPath.xml",
          "Assets/Animations2021/3D_Vitrane_Animations_urp.prefab", "Assets/Icons/AnimationThumbnails.xml",
          "Assets/Icons/CadaverImages/PreviewImagesXML.xml", "Assets/Icons/RegionalThumbnails.xml",
          "Assets/AddressablesFeaturesMapsTest.xml"})
        EXPECT_TRUE(addresses["body"].contains(address)) << address;
    for (const char* address : {"Assets/Microscopic/SavedScenesMicro/MI01001000.xml",
                                "Assets/AddressablesMicro.xml", "Assets/Icons/MicroscopicIcons.xml"})
        EXPECT_TRUE(addresses["microscopic"].contains(address)) << address;
    EXPECT_TRUE(addresses["environmentsxml"].contains("Assets/Environments/Scifi_Blue.prefab"));
    for (const char* label : {"whiteicons", "staticmodelmaterials", "microscopicxml"})
        EXPECT_TRUE(labels.contains(label)) << label;
    EXPECT_GT(std::stol(*ReadFile(ProgramFolder() / "content/number")), 0);
}

TEST(ContentBuilder, NamesFileAndLineOfWhatIsWrong) {
    const std::string good = "<Text address=\"A.xml\" file=\"good.xml\"/>";
    const struct {
        const char* asset;
        const char* file; // the content of "bad.xml"
        const char* said;
    } cases[] = {
        {"<Text address=\"B.xml\" file=\"none.xml\"/>", "", "list.xml: line 3: "},
        {"<Text address=\"A.xml\" file=\"good.xml\"/>", "", "list.xml: line 3: "},
        {"<Text adress=\"B.xml\" file=\"good.xml\"/>", "", "list.xml: line 3: "},
        {"<Sound address=\"B.xml\" file=\"good.xml\"/>", "", "no kind of asset"},
        {"<Text address=\"B.xml\" file=\"bad.xml\"/>", "<a>\n<b>\n</a>", "bad.xml: line 3: "},
        {"<Icons address=\"B/\" file=\"bad.xml\"/>", "<a>\n<Icon name=\"x\"/></a>", "bad.xml: line 2: "},
        {"<Sprite address=\"B.png\" file=\"good.png\"/>", "", "good.png"},
        {"<Template address=\"B\" file=\"bad.xml\"/>", "<Object>\n<Imago/></Object>", "bad.xml:2: "},
        {"<Template address=\"B\" file=\"bad.xml\"/>", "<Object>\n<Image color=\"red\"/></Object>",
         "bad.xml:2: "},
        {"<Controller address=\"B\" file=\"bad.xml\"/>", "<C>\n\n<states speed=\"1\"/></C>",
         "bad.xml: line 3: "},
        {"<Clip address=\"B\" file=\"bad.xml\"/>", "<C>\n<values seconds=\"x\"/></C>", "bad.xml: line 2: "},
        {"<Material address=\"B\" file=\"bad.xml\"/>", "<M shader=\"a\" color=\"x\"/>", "bad.xml: line 1: "},
    };
    for (const auto& [asset, file, said] : cases) {
        const TemporaryFolder folder;
        ASSERT_TRUE(WriteFile(folder / "good.xml", "<a/>"));
        ASSERT_TRUE(WriteFile(folder / "good.png", "no picture"));
        ASSERT_TRUE(WriteFile(folder / "bad.xml", file));
        ASSERT_TRUE(WriteFile(folder / "list.xml", "<Catalogues><Catalogue name=\"a\">\n" + good + "\n" +
                                                       asset + "\n</Catalogue></Catalogues>"));

        const Outcome outcome = Build(folder / "list.xml", folder / "built");

        EXPECT_NE(outcome.code, 0) << asset;
        EXPECT_NE(outcome.said.find(said), std::string::npos) << asset << " says: " << outcome.said;
        EXPECT_FALSE(std::filesystem::exists(folder / "built/number")) << asset;
    }
}
