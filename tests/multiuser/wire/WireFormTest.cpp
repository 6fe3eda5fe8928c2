/*
 * Compares the binary form of the program's records with a table of expected bytes, in which a row
 * gives a code, the name of a sample and the bytes as hex digits. Is() turns a record into a
 * check, Samples keeps the checks by name, and the first test runs the one that each row names.
 * The other tests cover the numbers and texts below the records, payloads that must be refused,
 * and lists whose records are too long for one payload and have to be divided.
 */
#include "multiuser/wire/WireForm.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/PartStateData.h"
#include "dicom/DICOMInformation.h"
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"
#include "multiuser/wire/NetValues.h"
#include "scenes/PartDataCons.h"
#include "tests/Paths.h"
#include "tools/DissolveSceneState.h"
#include "tools/LineData.h"
#include "tools/ScreenNoteData.h"
#include "tools/ToolArtifactGroup.h"
#include "tools/ToolsUISceneElement.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <map>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;
using Scheme = TransferFunctionDatabase::TF1DSerialisationData;

namespace {

constexpr char Filler = '.'; // in the table, for half a byte that readers skip

std::string Hex(std::string_view bytes) {
    std::string digits;
    for (const char byte : bytes) {
        // Without the unsigned cast a byte above 127 could be negative, and the shift would give
        // an index outside the digits. The first byte of "é", 0xC3, gives 12 and 3, so "c3".
        digits += "0123456789abcdef"[std::uint8_t(byte) >> 4];
        digits += "0123456789abcdef"[std::uint8_t(byte) & 15];
    }
    return digits;
}

// Reads two digits to a byte. Only the first of a pair is compared with Filler, so fillers have to
// cover whole bytes; they become 0xFF, which would show in the record if a reader used them after
// all.
std::string FromHex(std::string_view digits) {
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        bytes +=
            digits[i] == Filler ? '\xFF' : char(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return bytes;
}

/// A copy of the first bytes alone, so that sanitizers see who reads on.
template <class Read> auto WithoutEnd(std::string_view bytes, std::size_t kept, const Read& read) {
    // The copy ends with this call, so what read returns must not point into the bytes.
    const std::vector<char> cut(bytes.begin(), bytes.begin() + long(kept));
    return read(std::string_view(cut.data(), cut.size()));
}

using Check = std::function<void(int code, const std::string& form)>;

// The record is copied into the check, because the temporaries in Samples are gone when the test
// runs it. The check goes both ways: the record must give the bytes of the table, and those bytes
// must give the record.
template <class T> Check Is(const T& record) {
    return [record](int code, const std::string& form) {
        EXPECT_EQ(Wire::FormOf<T>.code, code);
        std::string sent = Hex(Wire::ToPayload(record).value());
        // The loop uses positions of form in sent, so differing lengths have to end the check
        // here.
        ASSERT_EQ(sent.size(), form.size());
        // What the writer puts into skipped bytes is left open: those digits are overwritten with
        // Filler before the comparison.
        for (std::size_t i = 0; i < form.size(); ++i) {
            if (form[i] == Filler)
                sent[i] = Filler;
        }
        EXPECT_EQ(sent, form);

        const std::string received = FromHex(form);
        // Comparing as JSON spares the records an equality operator of their own, but a field that
        // ToJson leaves out isn't compared.
        EXPECT_EQ(ToJson(Wire::FromPayload<T>(received).value()), ToJson(record));
        // Bytes behind a complete record are ignored, unlike those behind a whole ActionFrame. An
        // empty payload is exempt, since "more" would then be all of its content.
        if (!received.empty())
            EXPECT_EQ(ToJson(Wire::FromPayload<T>(received + "more").value()), ToJson(record));
        for (std::size_t kept = 0; kept < received.size(); ++kept) {
            const bool isRefused = !WithoutEnd(received, kept, Wire::FromPayload<T>);
            // No bytes at all are a valid stroke without marks, so a stroke cut down to nothing is
            // accepted while the other records are refused at that length.
            const bool isEmptyStroke = std::is_same_v<T, ToolArtifactGroup> && kept == 0;
            EXPECT_EQ(isRefused, !isEmptyStroke) << kept;
        }
    };
}

// Three samples contain this mark: the mark itself, the stroke and the marked part. A change here
// changes the bytes expected in all three rows.
const ToolArtifact Mark{._PartId = "N01110010",
                        ._LocalPosition = {1, 2, 3},
                        ._LocalRotation = {0, 90, 0},
                        ._LocalScale = Vector3(0.5f),
                        ._Color = {1, 0, 0, 1},
                        ._ArtId = "A0001"};

// Being far away, hidden and at the starting position are separate fields, and the sample sets
// them together. The last test also uses this part as the valid neighbour of one that is left out.
PartStateData HiddenPart() {
    PartStateData part;
    part._Id = "N01110010";
    part._LocalPositon = {10000, 0, 0};
    part._IsHidden = part._isAtStartingPosition = true;
    return part;
}

PartStateData MarkedPart() {
    PartStateData part;
    part._Id = "N03210040";
    part._LocalPositon = {0.5f, 1, -0.25f};
    part._LocalRotation = {0, 45, 0};
    part._IsFaded = part._IsFeatureMap = true;
    part._toolArtifacts = {Mark};
    return part;
}

// The names are those in the second column of the table. A row with an unknown name makes at()
// throw, and a sample without a row shows in the count at the end of the test. Two samples with
// the same name would silently become one, as a map keeps the first.
const std::map<std::string, Check> Samples = {
    {"free note", Is(ScreenNoteData{._LocalPosition = {10, -20},
                                    ._SizeDelta = {200, 100},
                                    ._Text = "Hi",
                                    ._ColorIndex = 3,
                                    ._Mode = ModelModes::Model})},
    {"note on a part",
     Is(ScreenNoteData{
         ._SizeDelta = {1, 1}, ._ColorIndex = 255, ._PartId = "N01110010", ._Mode = ModelModes::Micro})},
    {"feature map",
     Is(FeatureMapInfo{._Id = "N01110010", ._FeatureMapMode = FeatureMapModes::Muscle_Attachments})},
    {"line", Is(LineData{{1, 0, 0, 1}, 0.5f, {{0, 0, 0}, {1, 0, 0}, {1, -1, 0.25f}}})},
    {"line without points", Is(LineData{{0, 0, 0, 0}, 1, {}})},
    {"mark", Is(Mark)},
    {"empty stroke", Is(ToolArtifactGroup())},
    {"stroke", Is(ToolArtifactGroup{{Mark}})},
    {"model", Is(ModelHolderNonVRTransformValues{{0, 1, 0}, {0, 0, 1, 0}, Vector3(2)})},
    {"hidden part", Is(HiddenPart())},
    {"marked part", Is(MarkedPart())},
    {"untouched parts", Is(PartDataCons{"N01A00998", 2})},
    {"cut system", Is(FunctionDissolvedData{"S01", true})},
    {"no cut", Is(DissolveSceneState())},
    {"cut", Is(DissolveSceneState{true, true, {0, 1, 0}, {90, 0, 0}, {{"S01", true}, {"S03", false}}})},
    {"tool", Is(ToolsUISceneElement{ToolsIds::Dissolve, true, false, true})},
    {"cut in a headset",
     Is(DissolveSceneStateVR{true, true, {0, 1.5f, 0.25f}, {0, 0, 270}, {{"S01", true}}})},
    {"colour of a value", Is(TFColourControlPoint{1, Color::White()})},
    {"look of a volume", Is(DICOMVolumePreset{._RenderMode = VolumeRenderMode::IsosurfaceRendering,
                                              ._Position = {1, 2, 3},
                                              ._Scale = {4, 5, 6},
                                              ._ParentPosition = {7, 8, 9},
                                              ._Rotation = {1, 0, 0, 0},
                                              ._Density = 0.5f,
                                              ._VisibleRangeMin = 0.25f,
                                              ._VisibleRangeMax = 0.75f,
                                              ._ScaleModifier = 2,
                                              ._CameraPositionPC = {10, 11, 12},
                                              ._CameraRotationPC = {0, 0, 1, 0}})},
    {"opacity of a value", Is(TFAlphaControlPoint{0.5f, 0.25f})},
    {"empty colour scheme", Is(Scheme{1, {}, {}})},
    {"colour scheme",
     Is(Scheme{1, {{0, Color::Black()}, {1, Color::White()}}, {{0, 0}, {0.5f, 0.25f}, {1, 1}}})},
    {"sliced volume", Is(DICOMVolumeScene{._SlicingEnabled = true,
                                          ._SlicingPanelPosition = {0, 0, 0.5f},
                                          ._SlicingPanelRotation = {1, 0, 0, 0},
                                          ._SliceAngle = SlicingPlaneAngle::Frontal,
                                          ._CutOutBoxRotation = {1, 0, 0, 0},
                                          ._CutOutBoxScale = {1, 1, 1},
                                          ._CutOutMode = CutoutType::Inclusive})},
    {"red", Is(Color{1, 0, 0, 1})},
};

} // namespace

TEST(WireForm, EachRecordHasItsBytesAndNoneIsTakenWithoutItsEnd) {
    const Result<std::string> table = ReadFile(TestData() / "wire-forms.tsv");
    ASSERT_TRUE(table) << table.Why();
    std::size_t rows = 0;
    for (const std::string_view line : Lines(*table)) {
        // The third cell is needed even for a record that has no bytes, since at(2) throws where
        // it is missing.
        const std::vector<std::string_view> cells = Split(line, '\t');
        SCOPED_TRACE(cells.at(1));
        Samples.at(std::string(cells[1]))(*ParseInt(cells[0]), std::string(cells.at(2)));
        ++rows;
    }
    EXPECT_EQ(rows, Samples.size());
}

TEST(WireForm, NumbersAndTexts) {
    Wire::Writer writer;
    writer.Whole(258);
    writer.Whole(-1);
    writer.Float(1);
    writer.Sized("abc");
    writer.Sized("");
    writer.Sized("é");
    // Numbers take four bytes with the highest first: 258 is 1 × 256 + 2, hence 00000102. A text
    // is preceded by its length in bytes, not characters, so "é" counts as 2.
    EXPECT_EQ(Hex(writer.bytes), "00000102"
                                 "ffffffff"
                                 "3f800000"
                                 "00000003616263"
                                 "00000000"
                                 "00000002c3a9");
    Wire::Reader reader(writer.bytes);
    EXPECT_EQ(reader.Whole(), 258);
    EXPECT_EQ(reader.Whole(), -1);
    EXPECT_EQ(reader.Float(), 1);
    EXPECT_EQ(reader.Text(), "abc");
    EXPECT_EQ(reader.Text(), "");
    EXPECT_EQ(reader.Text(), "é");
    EXPECT_TRUE(reader.IsSound() && reader.Left().empty());
    // Reading beyond the end gives 0, which could as well be a number that was sent. Only
    // IsSound() tells them apart, so it has to be asked after the reads it is meant to cover.
    EXPECT_EQ(reader.Whole(), 0);
    EXPECT_FALSE(reader.IsSound());
    // The byte c3 opens a character of two bytes, but 61 can't continue it. It is replaced by
    // U+FFFD alone, and the "aj" behind it is kept.
    EXPECT_EQ(Wire::Reader(FromHex("00000003c3616a")).Text(), "\uFFFDaj") << "what is no UTF-8";
}

TEST(WireForm, DamagedPayloadsAreRefused) {
    // Zeros fill the fields that come before a count, so that the refusal is due to the count or
    // to what follows it.
    const std::string line(20, 0), cut(32, 0), noteFields(20, 0);
    // The payloads are read while this table is built; the loop below merely reports. The count
    // 7fffffff asks for 2147483647 entries and ffffffff means -1. The text announces 9 bytes where
    // 7 are left, and 7fc00000 and 7f800000 are the float forms of NaN and infinity.
    const struct {
        const char* what;
        bool isRefused;
    } cases[] = {
        {"more points than bytes", !Wire::FromPayload<LineData>(line + FromHex("7fffffff00000000"))},
        {"fewer than no points", !Wire::FromPayload<LineData>(line + FromHex("ffffffff00000000"))},
        {"more systems than bytes", !Wire::FromPayload<DissolveSceneState>(cut + FromHex("7fffffff") + cut)},
        {"a system beyond the end",
         !Wire::FromPayload<DissolveSceneState>(cut + FromHex("000000010000ffff") + cut)},
        {"a damaged system", !Wire::FromPayload<DissolveSceneState>(cut + FromHex("0000000100000001") + cut)},
        {"a text beyond the end",
         !Wire::FromPayload<FunctionDissolvedData>(FromHex("0000000953303100000001"))},
        {"no number", !Wire::FromPayload<TFAlphaControlPoint>(FromHex("7fc0000000000000"))},
        {"an endless one", !Wire::FromPayload<TFAlphaControlPoint>(FromHex("000000007f800000"))},
        {"an unknown tool",
         !Wire::FromPayload<ToolsUISceneElement>(FromHex("000000ff") + std::string(12, 0))},
    };
    for (const auto& [what, isRefused] : cases)
        EXPECT_TRUE(isRefused) << what;
}

TEST(WireForm, LongLinesAndStrokesTravelInPartsAndOnlyWhatCantIsLeftOut) {
    LineData line{{1, 0, 0, 1}, 2, {}};
    for (int i = 0; i < 2046; ++i)
        line._LinePoints.emplace_back(i, 0, 0);
    // This is 28 bytes and 16 for each point: 28 + 2046 × 16 = 32764. With 5000 points it would be
    // 80028, which ToPayload refuses; dividing a line is left to NetValue, which takes the whole
    // list.
    EXPECT_EQ(Wire::ToPayload(line).value().size(), 32764u);
    for (int i = 2046; i < 5000; ++i)
        line._LinePoints.emplace_back(i, 0, 0);
    EXPECT_FALSE(Wire::ToPayload(line));
    // The line starts at the origin as well, so the first part can be checked like the others.
    // Each later part repeats the last point of the one before it, without which the drawn line
    // would have gaps; that point is skipped when the parts are joined again.
    std::vector<Vector3> points{{0, 0, 0}};
    const auto lines = NetValue(std::vector{line}).As<std::vector<LineData>>();
    for (const LineData& part : lines.value()) {
        EXPECT_EQ(part._LinePoints.front(), points.back()) << "they meet";
        points.insert(points.end(), part._LinePoints.begin() + 1, part._LinePoints.end());
        EXPECT_EQ(part._LineWidth, 2);
    }
    EXPECT_EQ(points, line._LinePoints);

    ToolArtifact endless = Mark;
    endless._ArtId = std::string(40000, 'A');
    ToolArtifactGroup stroke{std::vector(700, Mark)};
    // A single mark can't be divided, and this one is too long by itself. It stands in the middle
    // to show that the marks on both sides of it still arrive: 700 - 1 = 699.
    stroke.Group[300] = endless;
    std::size_t marks = 0;
    const auto strokes = NetValue(std::vector{stroke}).As<std::vector<ToolArtifactGroup>>();
    for (const ToolArtifactGroup& part : strokes.value())
        marks += part.Group.size();
    EXPECT_EQ(marks, 699u);

    PartStateData nobody = HiddenPart();
    // Without the leading N of the other part ids this one can't be packed. It is left out alone
    // and doesn't take the valid part beside it along.
    nobody._Id = "01110010";
    EXPECT_EQ(NetValue(std::vector{nobody, HiddenPart()}).As<std::vector<PartStateData>>().value().size(),
              1u);
}
