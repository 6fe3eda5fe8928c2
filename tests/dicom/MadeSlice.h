/*
 * Builds the bytes of a DICOM file in memory from plain fields. A preamble and a meta group that
 * names the encoding come first, then the data elements, and the pixels last. Text, numbers and
 * sequences pass through Element, which adds padding, kind and length; compressed pixels are
 * written apart, as their total length stays open. The format asks for elements in rising order of
 * group and number, so a new one has to go in at its place.
 */
#pragma once

#include <glm/glm.hpp>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

/// Writes a slice as scanners do, byte for byte. Text fields may hold anything, also what is no number.
struct MadeSlice {
    std::string series = "1.2.3.1", modality = "CT", kind = "ORIGINAL\\PRIMARY\\AXIAL";
    std::string position = "0\\0\\0", orientation = "1\\0\\0\\0\\1\\0", spacing = "1\\1"; // empty: not said
    std::string slope = "1", intercept = "0";
    int number = 1, columns = 4, rows = 3;
    int bits = 16, storedBits = 16, components = 1;
    std::string colours;  // empty: grey, or red, green and blue
    bool byPlane = false; // each component of all pixels lies together
    bool isSigned = true;
    bool saysKinds = true;    // otherwise as older files, whose reader has to know what each element holds
    bool isBigEndian = false; // all but the pixels, which come as they are
    // If there are any, place, orientation and spacing move from the top level into Groups, and
    // pixels has to hold the pictures one after another.
    std::vector<std::string> positions; // of several pictures in this file
    std::string syntax;                 // of compressed ones
    std::string pixels;

    // Copies the numbers as they lie in memory: 12 of 16 bits become 24 bytes.
    template <class Number> void SetPixels(const std::vector<Number>& numbers) {
        pixels.assign(reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(Number));
    }

    std::string Bytes() const {
        // The first that applies wins. Compressed and big-endian files have to name their kinds,
        // so saysKinds must stay on for both.
        const std::string written = !syntax.empty() ? syntax
                                    : isBigEndian   ? "1.2.840.10008.1.2.2"
                                    : saysKinds     ? "1.2.840.10008.1.2.1"
                                                    : "1.2.840.10008.1.2";
        // Made first because the element before it holds its length: the 19 characters of
        // 1.2.840.10008.1.2.1 are padded to 20 and get 8 bytes of header, so 28. This group names
        // its kinds whatever the rest does.
        const std::string meta = Element(2, 0x10, "UI", written, true);
        std::string bytes = std::string(128, '\0') + "DICM" +
                            Element(2, 0, "UL", Packed<std::uint32_t>(std::uint32_t(meta.size())), true) +
                            meta;
        bytes += Text(8, 8, "CS", kind) + Text(8, 0x60, "CS", modality) + Text(0x20, 0xE, "UI", series);
        bytes += Text(0x20, 0x13, "IS", std::to_string(number));
        if (positions.empty())
            bytes += Text(0x20, 0x32, "DS", position) + Text(0x20, 0x37, "DS", orientation);
        bytes += Short(0x28, 2, components) + Text(0x28, 4, "CS",
                                                   !colours.empty()  ? colours
                                                   : components == 1 ? "MONOCHROME2"
                                                                     : "RGB");
        if (components > 1)
            bytes += Short(0x28, 6, byPlane);
        if (!positions.empty())
            bytes += Text(0x28, 8, "IS", std::to_string(positions.size()));
        bytes += Short(0x28, 0x10, rows) + Short(0x28, 0x11, columns);
        if (positions.empty())
            bytes += Text(0x28, 0x30, "DS", spacing);
        // The third number is the highest bit in use, counted from 0: 15 for 16 stored bits.
        bytes += Short(0x28, 0x100, bits) + Short(0x28, 0x101, storedBits) +
                 Short(0x28, 0x102, storedBits - 1) + Short(0x28, 0x103, isSigned);
        bytes += Text(0x28, 0x1052, "DS", intercept) + Text(0x28, 0x1053, "DS", slope);
        if (!positions.empty())
            bytes += Groups();
        return bytes + Pixels();
    }

private:
    template <class Number> static std::string Packed(Number number, bool isBig = false) {
        std::string bytes(sizeof number, '\0');
        // Takes over the machine's byte order, which has to be little-endian here, as it is turned
        // round for isBig.
        std::memcpy(bytes.data(), &number, sizeof number);
        if (isBig)
            std::ranges::reverse(bytes);
        return bytes;
    }
    std::string Element(int group, int element, std::string_view kind, std::string content, bool says) const {
        // Lengths must be even: the 5 characters of a position at the origin get a space and
        // become 6, while an identifier gets a zero byte.
        if (content.size() % 2)
            content += kind == "UI" ? '\0' : ' ';
        // With the kind written, these four have two spare bytes and a length of 4 bytes; the
        // others have a length of 2, which limits their content to 65534 bytes. Without the kind
        // every length takes 4.
        const bool isLong = kind == "SQ" || kind == "OW" || kind == "OF" || kind == "OB";
        const bool isBig = isBigEndian && group > 2; // what comes before says so
        std::string bytes = Packed(std::uint16_t(group), isBig) + Packed(std::uint16_t(element), isBig);
        if (says)
            bytes += std::string(kind) + (isLong ? std::string(2, '\0') : "");
        bytes += says && !isLong ? Packed(std::uint16_t(content.size()), isBig)
                                 : Packed(std::uint32_t(content.size()), isBig);
        return bytes + content;
    }
    std::string Text(int group, int element, std::string_view kind, const std::string& text) const {
        // An empty text leaves out the whole element, not just its content.
        return text.empty() ? "" : Element(group, element, kind, text, saysKinds);
    }
    std::string Short(int group, int element, int number) const {
        // The number is turned round here, since Element does that to the header alone.
        return Element(group, element, "US", Packed(std::uint16_t(number), isBigEndian), saysKinds);
    }
    std::string Sequence(int group, int element, const std::vector<std::string>& items) const {
        std::string content;
        for (const std::string& item : items)
            content += Packed(std::uint16_t(0xFFFE)) + Packed(std::uint16_t(0xE000)) +
                       Packed(std::uint32_t(item.size())) + item;
        return Element(group, element, "SQ", content, saysKinds);
    }
    /// What all pictures of the file have in common, and the place of each.
    std::string Groups() const {
        std::vector<std::string> places;
        for (const std::string& place : positions)
            places.push_back(Sequence(0x20, 0x9113, {Text(0x20, 0x32, "DS", place)}));
        // One item with both sequences serves the whole file. In the second sequence an item's
        // place in the row tells which picture it belongs to.
        return Sequence(0x5200, 0x9229,
                        {Sequence(0x20, 0x9116, {Text(0x20, 0x37, "DS", orientation)}) +
                         Sequence(0x28, 0x9110, {Text(0x28, 0x30, "DS", spacing)})}) +
               Sequence(0x5200, 0x9230, places);
    }
    /// Compressed ones lie in pieces behind an empty table.
    std::string Pixels() const {
        if (syntax.empty())
            return Element(0x7FE0, 0x10, bits == 8 ? "OB" : "OW", pixels, saysKinds);
        const auto item = [](int element, const std::string& content) {
            return Packed(std::uint16_t(0xFFFE)) + Packed(std::uint16_t(element)) +
                   Packed(std::uint32_t(content.size())) + content;
        };
        // A length of -1 is 0xFFFFFFFF and means open: a reader goes on item by item until the
        // closing one, 0xE0DD. An odd number of pixel bytes gets a zero.
        return Packed(std::uint16_t(0x7FE0)) + Packed(std::uint16_t(0x10)) + "OB" + std::string(2, '\0') +
               Packed(std::uint32_t(-1)) + item(0xE000, "") +
               item(0xE000, pixels + std::string(pixels.size() % 2, '\0')) + item(0xE0DD, "");
    }
};
