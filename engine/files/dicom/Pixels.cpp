/*
 * Reads the values of one picture from a DICOM dataset as scaled real numbers. ReadDicomValues
 * picks the way: elements of real numbers go to ReadReals, JPEG 2000 and run lengths to
 * ReadOwnKinds, and all else to ReadIntegers. The last two end in Convert, which cuts each number
 * out of its bits as Layout describes and applies the scale. Of colour pictures the first
 * component is taken. TroubleWithValues makes the choice of way in advance without decoding
 * anything.
 */
#include "engine/files/dicom/Pixels.h"

#include "engine/files/dicom/Header.h"
#include "engine/files/dicom/Jpeg2000.h"
#include "engine/files/dicom/RunLengths.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dccodec.h>
#include <dcmtk/dcmdata/dcpixseq.h>
#include <dcmtk/dcmdata/dcpxitem.h>
#include <dcmtk/dcmdata/dctk.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

namespace Engine {

namespace {

/// How the numbers of a picture are stored.
struct Layout {
    // For numbers of 12 bits at the low end of 16, these are 16, 12 and 11.
    Uint16 bits = 0, storedBits = 0, highBit = 0; // the place that a number has, and what it takes of it
    Uint16 isSigned = 0, components = 0, byPlane = 0;
    Uint16 columns = 0, rows = 0;
    bool sharesColours = false; // two neighbours do: both their brightnesses, then the two colours

    std::size_t Values() const { return std::size_t(columns) * rows; }
    // A picture of 512 by 512 with one component of 16 bits takes 524,288 bytes. With shared
    // colours two neighbours take four numbers, thus two each, whatever the count of components.
    std::size_t Bytes() const { return Values() * (sharesColours ? 2 : components) * bits / 8; }
};

Result<Layout> LayoutOf(DcmItem& dataset) {
    Layout layout;
    const bool isWhole = dataset.findAndGetUint16(DCM_BitsAllocated, layout.bits).good() &&
                         dataset.findAndGetUint16(DCM_Columns, layout.columns).good() &&
                         dataset.findAndGetUint16(DCM_Rows, layout.rows).good();
    if (dataset.findAndGetUint16(DCM_BitsStored, layout.storedBits).bad())
        layout.storedBits = layout.bits;
    // If no bits are stored, this wraps to 65535, and the test below refuses the layout.
    if (dataset.findAndGetUint16(DCM_HighBit, layout.highBit).bad())
        layout.highBit = Uint16(layout.storedBits - 1);
    if (dataset.findAndGetUint16(DCM_SamplesPerPixel, layout.components).bad())
        layout.components = 1;
    dataset.findAndGetUint16(DCM_PixelRepresentation, layout.isSigned); // absent: 0
    dataset.findAndGetUint16(DCM_PlanarConfiguration, layout.byPlane);
    // Convert relies on these limits: they keep both of its shifts between 0 and 31. Four
    // components at the most also bound the size of a picture.
    const bool isKnown = (layout.bits == 8 || layout.bits == 16 || layout.bits == 32) &&
                         layout.storedBits > 0 && layout.highBit < layout.bits &&
                         layout.storedBits <= layout.highBit + 1 && layout.components > 0 &&
                         layout.components <= 4;
    if (!isWhole || !isKnown)
        return Error("A picture is stored in an unknown way.");
    return layout;
}

/// Whether uncompressed pictures, of so many bytes in all, do. Their size decides: programs that decompress
/// files often leave the old name in them.
bool SharesColours(DcmItem& dataset, Layout layout, std::uint64_t bytes) {
    OFString colours;
    dataset.findAndGetOFString(DCM_PhotometricInterpretation, colours); // absent: empty
    Sint32 pictures = 1;
    dataset.findAndGetSint32(DCM_NumberOfFrames, pictures);
    // The layout is a copy, so the caller's stays as it was. At 100 by 100 values of 8 bits, a
    // picture with shared colours has 20,000 bytes, one with three full components 30,000.
    layout.sharesColours = true;
    const std::uint64_t expected = std::uint64_t(std::max(pictures, 1)) * layout.Bytes();
    return (colours == "YBR_FULL_422" || colours == "YBR_PARTIAL_422") && bytes == expected + expected % 2;
}

/// Other data may stand in the bits around a number.
template <class Stored>
void Convert(const Stored* stored, std::size_t step, const Layout& layout, const DicomScale& scale,
             std::span<float> values) {
    // The first shift pushes out foreign bits above the number, the second those below it. With 12
    // bits stored and 11 as the high bit both are 20: 0xF123 becomes 0x12300000, then 0x123. For
    // signed numbers the second shift repeats the sign, so 0x0FFF becomes -1.
    const int above = 31 - layout.highBit, below = 32 - layout.storedBits;
    const auto slope = float(scale.slope), intercept = float(scale.intercept);
    const auto convert = [&](auto number) {
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = float(number(std::uint32_t(stored[i * step]) << above)) * slope + intercept;
    };
    if (layout.isSigned)
        convert([=](std::uint32_t bits) { return std::int32_t(bits) >> below; });
    else if (below > 0) // processors know signed numbers best
        convert([=](std::uint32_t bits) { return std::int32_t(bits >> below); });
    else
        convert([](std::uint32_t bits) { return bits; });
}

template <class Stored> void Scale(const Stored* stored, const DicomScale& scale, std::span<float> values) {
    // Computed in double and rounded to float once, at the end.
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = float(double(stored[i]) * scale.slope + scale.intercept);
}

/// Pictures of real numbers have an element of their own, which is never compressed.
template <class Real>
Result<> ReadReals(DcmElement& element, int picture, const DicomScale& scale, std::span<float> values) {
    std::vector<Real> numbers(values.size());
    // Pictures lie one after another without gaps. With 512 by 512 numbers of 4 bytes, picture 2
    // starts at byte 2,097,152. The size comes from the caller's span alone, so that must be
    // exactly one picture long.
    const std::size_t bytes = numbers.size() * sizeof(Real), start = std::size_t(picture) * bytes;
    if (start + bytes > element.getLength() ||
        element.getPartialValue(numbers.data(), Uint32(start), Uint32(bytes)).bad())
        return Error("A picture is damaged.");
    Scale(numbers.data(), scale, values);
    return {};
}

/// The compressed picture, put together from the pieces in which it lies in the file.
Result<std::string> CompressedBytes(DcmItem& dataset, DcmPixelSequence& pieces, int picture) {
    const Error damaged("A picture is damaged.");
    Sint32 pictures = 0;
    if (dataset.findAndGetSint32(DCM_NumberOfFrames, pictures).bad())
        pictures = 1;
    // The pieces of a picture run from its own start up to that of the next one, or to the end of
    // the sequence for the last. If picture 0 starts at piece 1 and picture 1 at piece 3, pieces 1
    // and 2 are joined.
    Uint32 first = 0, end = Uint32(pieces.card());
    if (DcmCodec::determineStartFragment(Uint32(picture), pictures, &pieces, first).bad() ||
        (picture + 1 < pictures &&
         DcmCodec::determineStartFragment(Uint32(picture + 1), pictures, &pieces, end).bad()))
        return damaged;
    std::string bytes;
    for (; first < end; ++first) {
        DcmPixelItem* piece = nullptr;
        Uint8* content = nullptr;
        if (pieces.getItem(piece, first).bad() || piece->getUint8Array(content).bad() || !content)
            return damaged;
        // The content belongs to the piece, so it is copied.
        bytes.append(reinterpret_cast<const char*>(content), piece->getLength());
    }
    return bytes;
}

E_TransferSyntax SyntaxOf(DcmPixelData& pixels) {
    E_TransferSyntax syntax = EXS_Unknown;
    const DcmRepresentationParameter* parameter = nullptr;
    // Asks how the pixels were stored at first, as the library can hold further representations
    // beside that one.
    pixels.getOriginalRepresentationKey(syntax, parameter);
    return syntax;
}

bool IsJpeg2000(E_TransferSyntax syntax) {
    return syntax == EXS_JPEG2000LosslessOnly || syntax == EXS_JPEG2000;
}

/// Two kinds that the library can't decode, or not safely.
bool IsOwnKind(E_TransferSyntax syntax) { return IsJpeg2000(syntax) || syntax == EXS_RLELossless; }

Result<> ReadOwnKinds(DcmItem& dataset, DcmPixelData& pixels, E_TransferSyntax syntax, int picture,
                      const Layout& layout, const DicomScale& scale, std::span<float> values) {
    DcmPixelSequence* pieces = nullptr;
    if (pixels.getEncapsulatedRepresentation(syntax, nullptr, pieces).bad() || !pieces)
        return Error("A picture is damaged.");
    const Result<std::string> bytes = CompressedBytes(dataset, *pieces, picture);
    if (!bytes)
        return Error(bytes.Why());
    // Both decoders fill one whole number for each value, hence the step of 1 below. Convert still
    // has to run, for the sign, the unused bits and the scale.
    std::vector<std::int32_t> numbers(values.size());
    Result<> decoded = IsJpeg2000(syntax) ? DecodeJpeg2000(*bytes, layout.columns, layout.rows, numbers)
                                          : DecodeRunLengths(*bytes, layout.bits / 8, numbers);
    if (decoded)
        Convert(numbers.data(), 1, layout, scale, values);
    return decoded;
}

bool IsBigEndian(const DcmItem& dataset) {
    // The original syntax is known to a whole dataset. For an item nested in one the cast gives
    // null, and the answer is no.
    const auto* whole = dynamic_cast<const DcmDataset*>(&dataset);
    return whole && whole->getOriginalXfer() == EXS_BigEndianExplicit;
}

/// Takes numbers as they lie in a big-endian file. Writers disagree about which half comes first; in the
/// right order neighbours are alike.
void TakeBigEndian(std::span<std::uint32_t> numbers) {
    constexpr int Half = 16;
    double asWritten = 0, withHalvesTurned = 0;
    std::uint32_t before = 0;
    for (std::uint32_t& number : numbers) {
        // On a little-endian machine the bytes 00 01 02 03 become 0x00010203 here. Turning the
        // halves would make that 0x02030001.
        number = __builtin_bswap32(number);
        const auto apart = [](std::uint32_t a, std::uint32_t b) {
            return std::abs(double(std::int32_t(a - b)));
        };
        // Both orders are judged by the sum of steps between neighbours. For 5 and 6 that is 5 + 1
        // as written, but 327,680 + 65,536 with the halves turned, so they stay. The difference
        // wraps and is then read as signed, which puts -1 and 1 just 2 apart.
        asWritten += apart(number, before);
        withHalvesTurned += apart(std::rotl(number, Half), std::rotl(before, Half));
        before = number;
    }
    // A tie, as in a picture of zeros, keeps the order as written.
    if (withHalvesTurned >= asWritten)
        return;
    for (std::uint32_t& number : numbers)
        number = std::rotl(number, Half);
}

/// All other kinds. The library decodes them by what was registered with it.
Result<> ReadIntegers(DcmItem& dataset, DcmPixelData& pixels, bool isCompressed, int picture,
                      const Layout& layout, const DicomScale& scale, std::span<float> values) {
    static thread_local std::vector<std::uint32_t> buffer; // stays warm from one picture to the next
    // Whole 32-bit elements keep the memory aligned for each width of number. The extra one makes
    // up for the division: 5 bytes need two elements.
    buffer.resize(layout.Bytes() / sizeof(buffer[0]) + 1);
    const auto bytes = Uint32(layout.Bytes());
    const bool isBigEndian = layout.bits == 32 && !isCompressed && IsBigEndian(dataset);
    // Zero leaves it to the library to find the piece at which the picture starts.
    Uint32 piece = 0;
    OFString colours;
    // Uncompressed data is read in part, so other pictures aren't copied. Numbers arrive in the
    // machine's byte order, except 32-bit ones from big-endian files, which TakeBigEndian puts
    // right afterwards.
    const OFCondition read =
        isCompressed ? pixels.getUncompressedFrame(&dataset, Uint32(picture), piece, buffer.data(),
                                                   Uint32(buffer.size() * sizeof(buffer[0])), colours)
                     : pixels.getPartialValue(buffer.data(), Uint32(picture) * bytes, bytes, nullptr,
                                              isBigEndian ? EBO_BigEndian : gLocalByteOrder);
    if (read.bad())
        return Error("A picture is damaged.");
    // The spare element at the end is left out, since its leftover content would distort the
    // comparison of neighbours.
    if (isBigEndian)
        TakeBigEndian(std::span(buffer).first(layout.Bytes() / sizeof(buffer[0])));
    const bool isByPlane = layout.byPlane && !isCompressed;
    const auto convert = [&](auto* stored) {
        const bool isInPairs = layout.sharesColours && !isByPlane;
        // Moves the brightnesses together: values 0, 1, 2, 3 come from places 0, 1, 4, 5. A source
        // never lies before its target, so going forward in place overwrites nothing that is still
        // needed.
        for (std::size_t i = 0; isInPairs && i < values.size(); ++i)
            stored[i] = stored[i / 2 * 4 + i % 2];
        // In planes, or once the pairs are moved together, the first component lies without gaps.
        // Otherwise the step passes over the other components.
        Convert(stored, isByPlane || isInPairs ? 1 : layout.components, layout, scale, values);
    };
    if (layout.bits == 8)
        convert(reinterpret_cast<std::uint8_t*>(buffer.data()));
    else if (layout.bits == 16)
        convert(reinterpret_cast<std::uint16_t*>(buffer.data()));
    else
        convert(buffer.data());
    return {};
}

} // namespace

std::string_view TroubleWithValues(DcmItem& dataset) {
    if (dataset.tagExists(DCM_FloatPixelData) || dataset.tagExists(DCM_DoubleFloatPixelData))
        return {};
    DcmElement* element = nullptr;
    dataset.findAndGetElement(DCM_PixelData, element); // absent: null
    auto* pixels = dynamic_cast<DcmPixelData*>(element);
    const E_TransferSyntax syntax = pixels ? SyntaxOf(*pixels) : EXS_LittleEndianExplicit;
    // The answer depends on the decoders registered with the library at this moment, so they must
    // be registered before this is asked.
    if (DcmXfer(syntax).isEncapsulated() && !IsOwnKind(syntax) &&
        !DcmCodecList::canChangeCoding(syntax, EXS_LittleEndianExplicit))
        return DicomTroubles::UnknownCompression;
    return LayoutOf(dataset) ? std::string_view() : DicomTroubles::UnknownForm;
}

Result<> ReadDicomValues(DcmItem& dataset, int picture, std::span<float> values) {
    const DicomScale scale = ScaleOf(dataset, picture);
    DcmElement* element = nullptr;
    // Real numbers are looked for first and need no Layout, as their type is given by the element
    // itself.
    if (dataset.findAndGetElement(DCM_FloatPixelData, element).good())
        return ReadReals<Float32>(*element, picture, scale, values);
    if (dataset.findAndGetElement(DCM_DoubleFloatPixelData, element).good())
        return ReadReals<Float64>(*element, picture, scale, values);
    dataset.findAndGetElement(DCM_PixelData, element); // absent: null
    auto* pixels = dynamic_cast<DcmPixelData*>(element);
    Result<Layout> layout = LayoutOf(dataset);
    // The span must hold exactly columns times rows values, because the readers take their count
    // from it.
    if (!pixels || !layout || layout->Values() != values.size())
        return Error("A picture is missing or stored in an unknown way.");
    const E_TransferSyntax syntax = SyntaxOf(*pixels);
    const bool isCompressed = DcmXfer(syntax).isEncapsulated();
    if (IsOwnKind(syntax))
        return ReadOwnKinds(dataset, *pixels, syntax, picture, *layout, scale, values);
    // Must be settled before the next test, since it changes what Bytes returns.
    layout->sharesColours = !isCompressed && SharesColours(dataset, *layout, pixels->getLength(syntax));
    // Tested for this picture alone, so the earlier ones of a shortened file can still be read:
    // with 524,288 bytes each, 1,200,000 bytes give pictures 0 and 1 but not 2. As the length has
    // 32 bits, the offset computed in ReadIntegers fits them too.
    if (!isCompressed && std::uint64_t(picture + 1) * layout->Bytes() > pixels->getLength(syntax))
        return Error("A picture is cut short.");
    return ReadIntegers(dataset, *pixels, isCompressed, picture, *layout, scale, values);
}

} // namespace Engine
