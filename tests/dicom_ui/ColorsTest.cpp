/*
 * Checks the editing of colour schemes: their control points, the saved files, the typed values,
 * the clickable graph and the exchange with a room. The points live in the DICOMColorManager
 * singleton; tests change them through it, through widgets or through room messages, and then
 * compare the manager's nodes with what the fields show. Positions are kept from 0 to 1 and
 * translated into Hounsfield units for comparison. Most tests open the window first and reset the
 * scheme, which leaves just the two end points.
 */
#include "core/scheduling/CoroutineInvoker.h"
#include "dicom/DICOMColorManager.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "multiuser/bus/AllStateactions.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/widgets/SliderRange.h"
#include "ui/windows/ItemButtonInfo.h"

using namespace Engine;
using Values = std::vector<int>; // in Hounsfield units

class DICOMColorsTest : public DICOMWindowsTest {
protected:
    static DICOMColorManager& Colors() { return *DICOMColorManager::Instance(); }
    static std::vector<TFControlPoint> Nodes() { return Colors()._ColorSchemeNodes(); }
    // Position 0 gives -1024 and 1 gives 3071. Rounding matters: 100 becomes 1124 / 4095 and may
    // come back as 99.9999, which a plain cast would cut to 99.
    static Values Points() {
        Values values;
        for (const TFControlPoint& node : Nodes())
            values.push_back(int(std::lround(node.alphaPoint.dataValue * 4095 - 1024)));
        return values;
    }
    // The inverse of the translation in Points, for values from -1024 to 3071.
    static float InScale(float value) { return (value + 1024) / 4095; }
    // A volume is shown before the window opens, so the colours have something to apply to.
    void OpenColors() {
        OpenViewer();
        Show();
        Switch("Colorize", true);
        RunFor(1);
    }
    static AnchoredRect& Graph() { return Find<AnchoredRect>("Colors/Scale/Points/Frame/Graph"); }
    static std::vector<Handle<InputField>> Fields() { // value and opacity of the selected point
        return Find<Transform>("Colors/Below/Point").Object().FindAllInChildren<InputField>();
    }
    void ClickAt(const Vector2& pixel) {
        using Kind = InputEvent::Kind;
        // Each event gets a frame of its own, so the pointer has arrived before the button goes
        // down, and the press is handled before the release.
        for (const Kind kind : {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp}) {
            runtime->Input().Feed({.kind = kind, .position = pixel});
            Frame();
        }
    }
};

TEST_F(DICOMColorsTest, PointsKeepTheirOrderAndTheSelectedOneItsPlace) {
    OpenColors();
    ASSERT_TRUE(Colors().ResetColorScheme());
    Colors().AddColorSchemeNode(InScale(100), 0.5f);
    Colors().AddColorSchemeNode(InScale(500), 0.7f);
    EXPECT_EQ(Points(), (Values{-1024, 100, 500, 3071}));
    Colors().SetCurrentColorSchemeNode(2);
    // A point stops at its neighbour instead of passing it: 500 sent to -300 ends at 100 and keeps
    // index 2, so the selection still means the same point.
    Colors().MoveColorSchemeNode(2, InScale(-300), 0.7f); // past its neighbour
    EXPECT_EQ(Points(), (Values{-1024, 100, 100, 3071}));
    // The opacity of 2 is beyond the limit and is kept as 1, which is checked further down.
    Colors().MoveColorSchemeNode(2, InScale(600), 2);
    // The new point is sorted in at index 1 and becomes the selected one, so the colour set next
    // goes to it.
    Colors().AddColorSchemeNode(InScale(0), 0.1f);
    EXPECT_EQ(Points(), (Values{-1024, 0, 100, 600, 3071}));
    const Color red(1, 0, 0);
    Colors().UpdateCurrentNodeColor(red);
    EXPECT_EQ(Nodes()[1].colorPoint.colourValue, red) << "who adds a point wants to colour it";
    Colors().SetCurrentColorSchemeNode(3);
    Colors().SetCurrentNodeValue(InScale(200));
    EXPECT_EQ(Points(), (Values{-1024, 0, 100, 200, 3071}))
        << "another point than the selected one has moved";
    EXPECT_EQ(Nodes()[3].alphaPoint.alphaValue, 1);

    // Removing a point below the selected one moves the selection down with it, from 3 to 2.
    // Removing the selected point itself leaves -1, meaning none.
    EXPECT_TRUE(Colors().RemoveColorSchemeNode(1));
    EXPECT_EQ(Colors()._CurrentNodeIndex, 2);
    EXPECT_TRUE(Colors().RemoveColorSchemeNode(2));
    EXPECT_EQ(Colors()._CurrentNodeIndex, -1);
    // With nothing selected, these two calls have no point to change and must leave the scheme
    // usable.
    Colors().SetCurrentNodeAlpha(0.3f);
    Colors().UpdateCurrentNodeColor({1, 0, 0, 1});
    EXPECT_TRUE(Colors().RemoveColorSchemeNode(1));
    // Only the two ends are left now, and they can't be removed; index 1 is the upper one.
    EXPECT_EQ(Colors().RemoveColorSchemeNode(1).Why(), "QX0431");
    EXPECT_EQ(Points(), (Values{-1024, 3071}));
}

TEST_F(DICOMColorsTest, SchemesAreKeptUnderAnyNameThatAFileCanHave) {
    OpenColors();
    ASSERT_TRUE(Colors().ResetColorScheme());
    Colors().AddColorSchemeNode(InScale(-200), 0.4f);
    const std::vector<TFControlPoint> saved = Nodes();
    constexpr const char* NoName = "This can’t be a name. Choose another one.";
    // An empty why means that the name is accepted. "Angio" is taken by a scheme that comes along,
    // but "angio" differs in case and is a name of its own. Names with a slash, names of dots
    // alone and the empty one would not give a file in the schemes' folder.
    const struct {
        const char *name, *why; // it isn't kept
    } cases[] = {{"Skin v1.2", ""}, {"angio", ""}, {"Angio", "QX0379"}, {"../x", NoName},
                 {"a/b", NoName},   {".", NoName}, {"", NoName},        {"..", NoName}};
    for (const auto& [name, why] : cases) {
        const Result<std::filesystem::path> kept = Colors().SaveNewColorScheme(name);
        EXPECT_EQ(kept ? "" : kept.Why(), why) << name;
    }
    const std::filesystem::path file = Colors().FileOf("Skin v1.2");
    // "../x" would have landed one level above the schemes' folder, which is the parent of the
    // file's parent.
    EXPECT_FALSE(std::filesystem::exists(file.parent_path().parent_path() / "x"));
    // Half a JSON text. It must be missing from the list below, and applying it must fail without
    // touching the nodes.
    ASSERT_TRUE(WriteFile(Colors().FileOf("Damaged"), "{"));

    // The window is closed first, so that it isn't open while the manager is dropped and made
    // anew.
    Switch("Colorize", false);
    Runtime::Current().Drop<DICOMColorManager>(); // as another start finds them
    const Handle<DICOMColorManager> again = DICOMColorManager::Instance();
    // No frame runs before the list is read, so it has to be complete when Start returns.
    Brantor::Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(again->InitializeFeature());
    std::vector<std::string> names;
    for (const auto& scheme : again->_SavedTransferFunctions)
        names.push_back(scheme.file.filename().string());
    // Schemes that come along stand before the saved ones. These are ordered with capitals first,
    // hence "Skin v1.2" before "angio". The names have no extension, so the dot in "v1.2" cuts
    // nothing off.
    EXPECT_EQ(names, (std::vector<std::string>{"Profile_1", "Profile_2", "Profile_3", "Angio",
                                               "Bronchial_tree__Lungs", "Profile_4", "Profile_5", "Profile_6",
                                               "Skin v1.2", "angio"}));
    // Another scheme is applied first, as otherwise the saved nodes might simply still be there.
    ASSERT_TRUE(again->ApplyColorScheme(again->FileOf("Profile_2")));
    EXPECT_NE(Nodes(), saved);
    ASSERT_TRUE(again->ApplyColorScheme(file));
    EXPECT_EQ(Nodes(), saved);
    EXPECT_FALSE(again->ApplyColorScheme(again->FileOf("Damaged")));
    EXPECT_EQ(Nodes(), saved) << "a damaged scheme has changed the colours";
    EXPECT_FALSE(again->DeleteColorScheme(again->FileOf("Angio")));
    EXPECT_TRUE(again->DeleteColorScheme(file));
    EXPECT_FALSE(std::filesystem::exists(file));
    // Deleting the file of the applied scheme doesn't change the colours in use.
    EXPECT_EQ(Nodes(), saved);
}

TEST_F(DICOMColorsTest, SchemesThatComeAlongSayWhatTheyShow) {
    OpenColors();
    Find<Button>("Colors/Save").Click();
    DialogueUIManager::Instance()->Object().FindInChildren<InputField>()->SetText("Profile_9");
    Answer("OK");
    // A scheme that comes along is shown under a title, here "Bone" for Profile_3. One saved by
    // the user keeps its own name, even if it looks like one of the others.
    for (const auto& [file, shown] : {std::pair("Profile_3", "Bone"), {"Profile_9", "Profile_9"}}) {
        const auto& item = Find<ItemButtonInfo>(std::string("Colors/Below/Schemes/Scroll/Items/") + file);
        EXPECT_EQ(item._LabelText->Text(), shown);
        EXPECT_TRUE(item._Label->IsActive());
    }
}

TEST_F(DICOMColorsTest, WhatIsTypedIsKeptWithinItsLimits) {
    OpenColors();
    ASSERT_TRUE(Colors().ResetColorScheme());
    Colors().AddColorSchemeNode(InScale(100), 0.5f);
    Colors().SetCurrentColorSchemeNode(1);
    const struct {
        const char* typed;
        // Values outside the scale go to its nearer end, also when they are too large for an int,
        // and text that is no number counts as 0. The neighbours of point 1 are the two ends, so
        // they set no tighter limit.
        int value;
    } cases[] = {{"5000", 3071}, {"-2000", -1024}, {"abc", 0}, {"99999999999", 3071}, {"-200", -200}};
    const std::vector<Handle<InputField>> fields = Fields();
    ASSERT_EQ(fields.size(), 2u);
    for (const auto& [typed, value] : cases) {
        fields[0]->SetText(typed);
        // SetText only fills the field; ending the edit is what takes the value over and writes
        // the limited one back.
        fields[0]->OnEndEdit(typed);
        EXPECT_EQ(fields[0]->Text(), std::to_string(value)) << typed;
        EXPECT_EQ(Points()[1], value) << typed;
    }
    fields[1]->OnEndEdit("150");
    EXPECT_EQ(fields[1]->Text(), "100");
    // Both opacities are exact in binary and fall on a half, 12.5 and 37.5 percent. Halves go to
    // the even number, so one is rounded down and the other up.
    for (const auto& [opacity, text] : {std::pair(0.125f, "12"), std::pair(0.375f, "38")}) {
        Colors().SetCurrentNodeAlpha(opacity);
        EXPECT_EQ(fields[1]->Text(), text);
    }
}

TEST_F(DICOMColorsTest, WhatIsNoCTHasTheScaleOfItsOwnValues) {
    OpenColors();
    const auto texts = [] {
        std::vector<std::string> shown;
        for (const auto& label : Find<Transform>("Colors/Below/Point").Object().FindAllInChildren<Label>())
            shown.push_back(label->Text());
        return shown;
    };
    Colors().SetCurrentColorSchemeNode(1);
    EXPECT_EQ(texts().front(), "HU Value");

    // The values run in steps of 200 from 0 to 6200, and these become the ends of the scale.
    // Position 0.5 therefore reads 3100, and a typed 9999 is held at 6200, which is position 1.
    Show([](int x, int, int) { return float(x) * 200; });
    ASSERT_TRUE(Colors().ResetColorScheme());
    Colors().AddColorSchemeNode(0.5f, 0.5f);
    Colors().SetCurrentColorSchemeNode(1);
    EXPECT_EQ(texts().front(), "Value");
    EXPECT_EQ(Fields()[0]->Text(), "3100");
    Fields()[0]->OnEndEdit("9999");
    EXPECT_EQ(Fields()[0]->Text(), "6200");
    EXPECT_EQ(Nodes()[1].alphaPoint.dataValue, 1);
    EXPECT_EQ(Find<Label>("Shaders/Lowest").Text(), "0");
    EXPECT_EQ(Find<Label>("Shaders/Highest").Text(), "6200");
}

TEST_F(DICOMColorsTest, TheGraphWidensAndPointsComeWhereItIsClicked) {
    OpenColors();
    ASSERT_TRUE(Colors().ResetColorScheme());
    SliderRange& range = Find<SliderRange>("Colors/Scale/Range");
    const struct {
        float lower, upper, width; // in frames
        float left, right;         // beyond its edges
    } cases[] = {
        {0, 1, 1, 0, 0}, {0, 0.5f, 5.5f, 0, 4.5f}, {0.5f, 1, 5.5f, 4.5f, 0}, {0.99f, 1, 9.091f, 8.091f, 0}};
    for (const auto& [lower, upper, width, left, right] : cases) {
        // Goes back to the full range first, so that the ends left by the previous case have no
        // bearing on this one.
        range.Set(0);
        range.SetMax(1);
        range.SetMax(upper);
        range.Set(lower);
        const float frame = Graph().ParentRect()->Width();
        EXPECT_NEAR(Graph().Width() / frame, width, 0.001f) << lower << ' ' << upper;
        // The graph is widened by its anchors, which count in frames; an offset, counted in
        // pixels, would spoil the sum. For the upper half the left anchor is at -4.5.
        EXPECT_NEAR(-Graph().OffsetMin().x - Graph().AnchorMin().x, left, 0.001f);
        EXPECT_NEAR(Graph().AnchorMax().x - 1, right, 0.001f);
    }
    // The graph is still wider than its frame, so the click below has to be translated through its
    // real rectangle and not the frame's.
    range.Set(0.25f);
    // In this mode a click on the graph adds a point.
    Find<Toggle>("Colors/Modes/I0094").SetIsOn(true);
    const Vector2 middle =
        Vector2(Graph().ParentRect()->PointToWorld({Graph().ParentRect()->LocalRect().Center(), 0}));
    const Rect area = Graph().LocalRect();
    // The click as a share of the graph's width and height, which are the new point's value and
    // opacity. It is worked out before the click and compared to within one unit of the rectangle.
    const Vector2 expected = (Vector2(Graph().PointToLocal({middle, 0})) - area.Position()) / area.Size();
    ClickAt(middle);
    ASSERT_EQ(Nodes().size(), 3u);
    EXPECT_NEAR(Nodes()[1].alphaPoint.dataValue, expected.x, 1 / area.width);
    EXPECT_NEAR(Nodes()[1].alphaPoint.alphaValue, expected.y, 1 / area.height);
}

TEST_F(DICOMColorsTest, TheRoomSeesTheSameColors) {
    OpenColors();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto receive = [&](NetValues values) {
        static int order = 100;
        // Each message gets a higher Order than the one before, starting with 101.
        values["Order"] = NetValue(++order);
        room.OnReceived(9200, values);
        RunFor(0.1f);
    };
    DICOMTransferFunction sent;
    sent._ColorAlphaPair = {{{0, 0}, {0, Color::Black()}},
                            {{0.5f, 0.25f}, {0.5f, Color::White()}},
                            {{1, 1}, {1, Color::White()}}};
    receive({{"DicomTF1", TransferFunctionDatabase::SerializeTransferFunction(sent)}, {"isNode", false}});
    EXPECT_EQ(Nodes(), sent._ColorAlphaPair);
    // A node message selects the point as well as changing it. Its 0.5 is 1023.5 in Hounsfield
    // units and is shown as 1024.
    receive({{"isNode", true}, {"NodeAlpha", 0.25f}, {"NodeHU", 0.5f}, {"NodeIndex", 1}});
    EXPECT_EQ(Colors()._CurrentNodeIndex, 1);
    EXPECT_EQ(Fields()[0]->Text(), "1024");
    // The colour goes to the index in the message, 2, although point 1 was selected.
    receive({{"isPalette", true}, {"CurrentColor", Color{1, 0, 0, 1}}, {"CurrentNodeIndex", 2}});
    EXPECT_EQ(Nodes()[2].colorPoint.colourValue, (Color{1, 0, 0, 1}));
    // There are only three points, so index 7 clears the selection.
    receive({{"isNode", true}, {"NodeAlpha", 0.25f}, {"NodeHU", 0.5f}, {"NodeIndex", 7}});
    EXPECT_EQ(Colors()._CurrentNodeIndex, -1);
    receive({{"isReset", true}});
    EXPECT_EQ(Nodes().size(), 2u);
    // Applying a received change must not send it on, or members of a room would keep answering
    // each other.
    EXPECT_TRUE(std::ranges::none_of(room.sent, [](const auto& action) { return action.first == 9200; }))
        << "what came from the room was sent back";
    Colors().AddColorSchemeNode(0.5f, 0.5f);
    // Taking the last element of an empty list is undefined, so the test stops here if nothing was
    // sent.
    ASSERT_FALSE(room.sent.empty());
    const auto& [key, values] = room.sent.back();
    EXPECT_EQ(key, 9200);
    const auto record =
        AllStateactions::Find<TransferFunctionDatabase::TF1DSerialisationData>(values, "DicomTF1");
    ASSERT_TRUE(record);
    EXPECT_EQ(record->colourPoints.size(), 3u);
}
