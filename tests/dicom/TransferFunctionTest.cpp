/*
 * Checks how control points become the 512 columns of a colour texture and how such schemes are
 * saved and read. Node and Function build a transfer function and generate its texture at once, so
 * the tests can look at Columns directly. The tests with SceneTest work in the files of a
 * temporary folder; the last of them needs none and compares the columns, the texture and the
 * nodes after each change.
 */
#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "core/util/HelperFunctions.h"
#include "dicom/TransferFunctionDatabase.h"
#include "engine/files/Files.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

// Puts the opacity and the colour at the same place, as two lists that are kept side by side in
// one control point.
TFControlPoint Node(float value, float opacity, const Color& color) {
    return {{value, opacity}, {value, color}};
}

DICOMTransferFunction Function(std::vector<TFControlPoint> nodes) {
    DICOMTransferFunction function;
    function._ColorAlphaPair = std::move(nodes);
    function.GenerateTexture();
    return function;
}

// White is clear and Black is solid here, against the opacities that the nodes get. A texture that
// took its opacity from the colour's own alpha would fail.
constexpr Color Black{0, 0, 0, 1}, White{1, 1, 1, 0}, Red{1, 0, 0, 1};

} // namespace

TEST(DICOMTransferFunction, EachColumnHasItsColorAndOpacity) {
    // Column i lies at i / 511, so column 255 is at 0.49902. The smooth curve gives 0.49853 there,
    // and a straight line would be about 0.001 away over the four channels, ten times the
    // tolerance below.
    const float middle = 255.0f / 511, soft = middle * middle * (3 - 2 * middle);
    // The places decide the cases: column 100 is at 0.196, before a node at 0.2, and columns 255
    // and 256 are at 0.499 and 0.501, on both sides of a step at 0.5.
    const struct {
        const char* what;
        std::vector<TFControlPoint> nodes;
        int column;
        Vector4 expected;
    } cases[] = {
        {"first", {Node(0, 0, Black), Node(1, 1, White)}, 0, Vector4(0)},
        {"middle", {Node(0, 0, Black), Node(1, 1, White)}, 255, Vector4(soft)},
        {"last, clear color", {Node(0, 0, Black), Node(1, 1, White)}, 511, Vector4(1)},
        {"before the first node", {Node(0.2f, 0.5f, Red), Node(1, 1, White)}, 100, {1, 0, 0, 0.5f}},
        {"behind the last node", {Node(0, 0, White), Node(0.5f, 0.5f, Red)}, 300, {1, 0, 0, 0.5f}},
        {"before a step",
         {Node(0, 0, Red), Node(0.5f, 0, Red), Node(0.5f, 1, White), Node(1, 1, White)},
         255,
         {1, 0, 0, 0}},
        {"behind a step",
         {Node(0, 0, Red), Node(0.5f, 0, Red), Node(0.5f, 1, White), Node(1, 1, White)},
         256,
         Vector4(1)},
    };
    for (const auto& [what, nodes, column, expected] : cases) {
        const Vector4 found = Function(nodes).Columns().at(std::size_t(column));
        EXPECT_LT(glm::length(found - expected), 1e-4f) << what << ": " << found.r << ' ' << found.a;
    }
}

TEST(DICOMTransferFunction, FewerThanTwoNodesChangeNothing) {
    DICOMTransferFunction function = Function({Node(0, 0, Black), Node(1, 1, White)});
    // A copy, since the function's own columns are what GenerateTexture might change.
    const std::vector<Vector4> before = function.Columns();
    const TextureRef texture = function.GetTexture();
    // One node is left, which spans no range, so the last good columns and the same texture object
    // have to stay.
    function._ColorAlphaPair.pop_back();
    function.GenerateTexture();
    EXPECT_EQ(function.Columns(), before);
    EXPECT_EQ(function.GetTexture(), texture);
}

TEST_F(SceneTest, ASchemeIsReadAsItWasSaved) {
    // Two nodes share the place 0.25, so reading must keep their order and must not merge them.
    const DICOMTransferFunction saved =
        Function({Node(0, 0, Black), Node(0.25f, 0.5f, Red), Node(0.25f, 0.75f, Black), Node(1, 1, White)});
    // The dot is part of the name. Nothing may be cut off or added, as ReadFile below looks for
    // just this path.
    const std::filesystem::path file = Folder() / "Skin v1.2";
    ASSERT_TRUE(TransferFunctionDatabase::SaveTransferFunction(saved, file));
    const Result<TransferFunctionRef> read = TransferFunctionDatabase::LoadTransferFunction(file);
    ASSERT_TRUE(read) << read.Why();
    EXPECT_EQ((*read)->_ColorAlphaPair, saved._ColorAlphaPair);
    EXPECT_TRUE(ReadFile(file)->starts_with(
        R"({"version":1,"colourPoints":[{"dataValue":0.0,"colourValue":{"r":0.0,"g":0.0,"b":0.0,"a":1.0}})"))
        << *ReadFile(file);
}

TEST_F(SceneTest, ADamagedSchemeIsRefused) {
    // Hides the type of the same name within this test.
    constexpr const char* Color = R"({"dataValue":0.5,"colourValue":{"r":1,"g":1,"b":1,"a":1}})";
    // Ends inside the list of opacities, so each case adds its points and closes the text with
    // "]}".
    const std::string colors =
        std::string("{\"colourPoints\":[") + Color + "," + Color + "],\"alphaPoints\":[";
    const std::string point = R"({"dataValue":0.5,"alphaValue":1})";
    // Two colours need at least two opacities, while a third one is accepted. 1e60 is a valid
    // number in JSON but lies beyond a float, which ends near 3.4e38.
    const struct {
        std::string text;
        bool isSound;
    } cases[] = {
        {"", false},
        {"{}", false},
        {"[1,2", false},
        {colors + point + "]}", false}, // an opacity is missing
        {colors + point + "," + point + "]}", true},
        {colors + point + "," + point + "," + point + "]}", true},
        {colors + point + R"(,{"dataValue":1e60,"alphaValue":1}]})", false},
    };
    for (const auto& [text, isSound] : cases) {
        ASSERT_TRUE(WriteFile(Folder() / "scheme", text));
        EXPECT_EQ(bool(TransferFunctionDatabase::LoadTransferFunction(Folder() / "scheme")), isSound) << text;
    }
    EXPECT_FALSE(TransferFunctionDatabase::LoadTransferFunction(Folder() / "missing"));
}

TEST_F(SceneTest, ANewVolumeHasColorsEvenWithoutTheUsersFile) {
    // Has to be set before the folders are made, as they and the scheme's path below lie under it.
    Brantor::Session::Current()._UserPath = Folder() / "user";
    HelperFunctions::InitializeDICOMFolders();
    const std::filesystem::path file =
        Folder() / "user" / DICOMConstants::COLOR_SCHEMES_FOLDER / DICOMConstants::DEFAULT_COLOR_SCHEMES[0];
    const std::vector<Vector4> usual = TransferFunctionDatabase::CreateTransferFunction()->Columns();
    ASSERT_EQ(usual.size(), 512u);
    ASSERT_TRUE(
        TransferFunctionDatabase::SaveTransferFunction(Function({Node(0, 1, Red), Node(1, 1, Red)}), file));
    // Each call reads the scheme anew, so the red one shows at once, and so do the damaged and the
    // removed file below.
    EXPECT_EQ(TransferFunctionDatabase::CreateTransferFunction()->Columns()[100], Vector4(1, 0, 0, 1));
    ASSERT_TRUE(WriteFile(file, "{"));
    EXPECT_EQ(TransferFunctionDatabase::CreateTransferFunction()->Columns(), usual);
    std::filesystem::remove(file);
    EXPECT_EQ(TransferFunctionDatabase::CreateTransferFunction()->Columns(), usual);
}

TEST_F(SceneTest, UsualColorsAndAnotherTextureLeaveTheNodes) {
    DICOMTransferFunction function = Function({Node(0, 0, Black), Node(1, 1, White)});
    // Replaces the columns but not the nodes, from which GenerateTexture can restore them below.
    function.ClearTF();
    EXPECT_EQ(function.Columns().front(), Vector4(0));
    EXPECT_NEAR(function.Columns().back().a, 0.5266f, 1e-4f);
    EXPECT_EQ(function._ColorAlphaPair.size(), 2u);
    const auto other =
        std::make_shared<Texture>(DICOMTransferFunction::TEXTURE_WIDTH, 1, Texture::Format::HalfFloats);
    // The next GenerateTexture must fill this texture and not put one of its own in its place.
    function.SetTexture(other);
    function.GenerateTexture();
    EXPECT_EQ(function.GetTexture(), other);
    EXPECT_EQ(function.Columns().back(), Vector4(1));
}
