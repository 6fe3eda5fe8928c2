/*
 * Runs the content loader against a local service that serves assets made up by each test. A test
 * first adds its assets, then Serve publishes them, starts the service and loads the catalogue,
 * and only then are assets asked for by address or label. The loader hands over its results
 * through callbacks inside routines, so each call is run to its end before anything is compared.
 * Failures are expected to show as a missing result, a failure text or a logged error, and not to
 * stop the rest.
 */
#include "core/content/RemoteContentLoader.h"

#include "authoring/body/PartModel.h"
#include "engine/Template.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sprite.h"
#include "engine/picking/MeshCollider.h"
#include "engine/ui/Animator.h"
#include "tests/ServedContent.h"
#include "tests/ServiceTest.h"

#include <map>

using namespace Engine;
using Texts = std::vector<std::string>;

class RemoteContentLoaderTest : public ServiceTest {
protected:
    // Returns only when the routine has ended or the wait has given up, which fails the test. That
    // is why callbacks may write to the caller's locals by reference.
    void Run(Routine routine) {
        const Running running = Scene().Routines().Start(std::move(routine));
        EXPECT_TRUE(WaitUntil([&] { return running.HasEnded(); }));
    }
    // Call it after the assets are added, since the catalogue is loaded here, once. The order
    // matters too: the catalogue comes from the service, which must be running by then.
    void Serve() {
        _content.Publish(1);
        StartService();
        Run(RemoteContentLoader::LoadCatalog(Services().Content() + "/files/content/catalog_main.json"));
    }
    // The result stays empty if the loader never calls back, so an empty optional means that
    // nothing was given for this address and type.
    template <class T> std::optional<T> Load(const std::string& address) {
        std::optional<T> asset;
        Run(RemoteContentLoader::LoadAsset<T>(address, [&](const T& loaded) { asset = loaded; }));
        return asset;
    }

    ServedContent _content{ContentToServe()};
};

TEST_F(RemoteContentLoaderTest, GivesAssetsByAddressAndLabel) {
    const std::string picture = ToPng({2, 1, {255, 0, 0, 255, 0, 255, 0, 255}});
    const std::string icons =
        R"(<Sprites><Icon name="I1" glyph="magnify"/><Icon name="I2" glyph="home"/></Sprites>)";
    _content.Add({.address = "a.txt", .kind = "text", .labels = {"texts"}}, "a");
    _content.Add({.address = "b.txt", .kind = "text", .labels = {"texts"}}, "a"); // the same bytes
    _content.Add({.address = "p.png", .kind = "sprite", .name = "P", .labels = {"icons"}}, picture);
    _content.Add({.address = "q.png", .kind = "sprite", .name = "Q", .labels = {"icons"}}, picture);
    // The bytes of a sprite may also be a list of icons instead of a picture. The entry named I2
    // has to come out as a sprite of that name.
    _content.Add({.address = "i2.png", .kind = "sprite", .name = "I2", .labels = {"icons"}}, icons);
    _content.Add({.address = "bone.mat", .kind = "material"}, R"(<Material shader="surface" _Gloss="0.5"/>)");
    _content.Add({.address = "x.prefab", .kind = "template"}, R"(<Object name="X"/>)");
    _content.Add({.address = "x.anim", .kind = "clip"}, R"(<Clip name="Go" repeats="true"/>)");
    _content.Add({.address = "x.controller", .kind = "controller"}, R"(<Controller begins="Go"/>)");
    _content.Add({.address = "broken.png", .kind = "sprite"}, "no picture");
    Serve();

    EXPECT_EQ(Load<std::string>("a.txt"), "a");
    EXPECT_EQ((*Load<TextureRef>("p.png"))->Width(), 2); // a picture is both
    EXPECT_EQ(Load<Material>("bone.mat")->Shader(), "surface");
    EXPECT_EQ(Load<Template>("x.prefab")->Name(), "X");
    EXPECT_TRUE(Load<AnimationState>("x.anim")->repeats);
    EXPECT_EQ(Load<AnimationController>("x.controller")->begins, "Go");
    // An asset of another kind and an unknown address both give nothing, just as the damaged
    // picture does.
    EXPECT_FALSE(Load<std::string>("x.prefab"));
    EXPECT_FALSE(Load<std::string>("missing"));
    EXPECT_FALSE(Load<SpriteRef>("broken.png"));
    // Three loads gave nothing, yet only one error in all is expected.
    EXPECT_EQ(TakeErrors().size(), 1u);

    Texts names;
    // The lists come in the order of the labels asked for. A label that nothing bears still gets
    // its list, an empty one, so that positions keep matching.
    Run(RemoteContentLoader::LoadAssetsByLabels<SpriteRef>({"icons", "none"}, [&](const auto& lists) {
        ASSERT_EQ(lists.size(), 2u);
        EXPECT_TRUE(lists[1].empty());
        for (const SpriteRef& sprite : lists[0])
            names.push_back(sprite->name);
    }));
    EXPECT_EQ(names, (Texts{"P", "Q", "I2"}));
    Run(RemoteContentLoader::LoadAssetAddressesByLabels({"texts"}, [](const std::vector<Texts>& lists) {
        ASSERT_EQ(lists.size(), 1u);
        // Both addresses are listed although their bytes are equal, so equal content must not
        // merge two entries.
        EXPECT_EQ(lists[0], (Texts{"a.txt", "b.txt"}));
    }));
}

TEST_F(RemoteContentLoaderTest, TellsHowMuchHasCome) {
    _content.Add({.address = "large", .kind = "text", .dependencies = {"small"}},
                 std::string(3'400'000, 'x'));
    _content.Add({.address = "small", .kind = "text"}, std::string(100'000, 'y'));
    _content.Add({.address = "medium", .kind = "text"}, std::string(600'000, 'z'));
    Serve();
    // Sizes are in units of 1024 and rounded down: 300,000 of 600,000 bytes are 292.97 and 585.94
    // KB, shown as "292KB / 585KB". The large one has more than 3 but less than 4 MB and is shown
    // with 3MB.
    const struct {
        const char *address, *trouble, *shown;
    } cases[] = {{"large", R"({"cut": 1650000})", "1MB / 3MB"},
                 {"medium", R"({"cut": 300000})", "292KB / 585KB"}};
    for (const auto& [address, trouble, shown] : cases) {
        // Payloads are served under their hash, not their address, so the trouble has to name the
        // hash.
        SetTrial(R"({"/files/content/payloads/)" + _content.HashOf(address) + R"(": )" + trouble + "}");
        Texts texts;
        int ended = 0;
        Run(RemoteContentLoader::DownloadBundle(
            address, [&](float, const std::string& size) { texts.push_back(size); }, [&] { ++ended; }));
        // How many reports come is left open. It is enough that the expected one is among them.
        EXPECT_NE(std::ranges::find(texts, shown), texts.end()) << testing::PrintToString(texts);
        // The end is told exactly once, in spite of the cut.
        EXPECT_EQ(ended, 1);
    }
    TakeErrors();

    SetTrial("{}");
    Texts said;
    // Both callbacks are the same, so the wording alone tells which outcome was reported.
    // Everything before "path" is dropped, and a text without that word would make substr throw.
    const auto hear = [&](const std::string& text) { said.push_back(text.substr(text.find("path"))); };
    Run(RemoteContentLoader::VerifyBundle("large", hear, hear));
    Run(RemoteContentLoader::VerifyBundle("missing", hear, hear));
    EXPECT_EQ(said, (Texts{"path found: large", "path not found: missing"}));
}

TEST_F(RemoteContentLoaderTest, CopiesManyTemplatesThoughSomeFail) {
    for (const char* name : {"a", "b", "c"})
        _content.Add({.address = name, .kind = "template"}, "<Object name=\"" + std::string(name) + "\"/>");
    Serve();
    // "unknown" is left out of the table on purpose, while "lost" is in it but has no asset. These
    // are two different ways to fail.
    const std::map<std::string, int> table = {{"a", 1}, {"b", 2}, {"c", 3}, {"lost", 4}};
    std::map<int, std::string> copied; // by place
    std::vector<float> fractions;
    int ended = 0;
    Run(RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
        {"a", "unknown", "b", "lost", "c"}, table, [](const auto&, const std::string& id) { return id; },
        [&](SceneObject& object, const int& value, int place) {
            // Noted before the check below throws for the value 1, so "a" still appears among the
            // copies.
            copied[place] = object.Name() + std::to_string(value);
            Require(value != 1, "A callback that fails is its own business");
        },
        [&] { ++ended; }, [&](float fraction) { fractions.push_back(fraction); }));
    // The place is the index in the list of ids, and those that fail leave gaps: "b" keeps place 2
    // although "unknown" before it gave nothing.
    EXPECT_EQ(copied, (std::map<int, std::string>{{0, "a1"}, {2, "b2"}, {4, "c3"}}));
    // Four of the five ids are in the table and three of them can be copied, so the fractions stop
    // at 0.75. The end is told all the same.
    EXPECT_EQ(fractions, (std::vector<float>{0.25f, 0.5f, 0.75f})); // of four
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(TakeErrors().size(), 1u);

    std::string found, missing;
    Run(RemoteContentLoader::InstatiateObject("a", [&](SceneObject& object) { found = object.Name(); }));
    // The failure callback gets the bare address, and the callback for success may be left empty.
    Run(RemoteContentLoader::InstatiateObject("lost", {}, [&](const std::string& text) { missing = text; }));
    EXPECT_EQ(found + missing, "alost");
}

TEST_F(RemoteContentLoaderTest, GivesModelsWithTheirSubpartsAndSharedSurfaces) {
    // A right triangle in the plane z = 0, with its corner at the origin and both legs as long as
    // the size given.
    const auto triangle = [](float size) {
        std::vector<MeshVertex> vertices(3);
        vertices[1].position = {0, size, 0};
        vertices[2].position = {size, 0, 0};
        return std::make_shared<const Mesh>(std::move(vertices), std::vector<std::uint32_t>{0, 1, 2});
    };
    const Content::PartModel chin{"N2_Chin", "bone", {0.25f, -1, 0}, triangle(1), {}};
    // Both parts name the surface "bone", which has to be found as the material added below. The
    // jaw's own place of 5, 5, 5 is there to be ignored, while the chin's place has to survive.
    const Content::PartModel jaw{"N1_Jaw", "bone", {5, 5, 5}, triangle(2), {chin}};
    _content.Add({.address = "jaw.glb", .kind = "model"}, Content::ToModelFile(jaw));
    _content.Add({.address = "Assets/Materials/bone.mat", .kind = "material"},
                 R"(<Material shader="surface" roughness="0.5"/>)");
    Serve();

    Handle<SceneObject> part;
    Run(RemoteContentLoader::InstatiateObject("jaw.glb", [&](SceneObject& object) { part = object; }));
    ASSERT_TRUE(part);
    EXPECT_EQ(part->Name(), "N1_Jaw");
    EXPECT_EQ(part->Transform().Position(), Vector3(0)); // its place is the caller's affair
    ASSERT_EQ(part->Transform().Children().size(), 1u);
    const SceneObject& subpart = part->Transform().Children()[0]->Object();
    EXPECT_EQ(subpart.Name(), "N2_Chin");
    EXPECT_EQ(subpart.Transform().LocalPosition(), Vector3(0.25f, -1, 0));
    EXPECT_EQ(subpart.Get<MeshRenderer>()->Mesh()->Extent().high, Vector3(1, 1, 0));
    // Parts that name the same surface have to share one material.
    EXPECT_EQ(subpart.Get<MeshRenderer>()->Material(), part->Get<MeshRenderer>()->Material());
    // A value that stands only in the material's file shows that the file was really read.
    EXPECT_TRUE(part->Get<MeshRenderer>()->Material()->Values().contains("roughness"));
    // The ray meets the plane at 0.5, 0.5. That lies within the jaw's triangle, where x + y may be
    // up to 2.
    EXPECT_TRUE(part->Get<MeshCollider>()->Tree()->Cast({{0.5f, 0.5f, -1}, {0, 0, 1}}));
}
