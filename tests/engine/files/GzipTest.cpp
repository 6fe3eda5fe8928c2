/*
 * Packs texts whole and in parts, unpacks them and compares, then damages the packed bytes and
 * expects a refusal. Parts come from a callback that fills a string by number, and the packed
 * pieces go to a second callback that can stop the work by returning an error. Joined in the order
 * they are handed over, the pieces form one stream.
 */
#include "engine/files/Gzip.h"

#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

using namespace Engine;

TEST(Gzip, UnpacksWhatItPackedAndRefusesTheRest) {
    const std::string large(3'000'000, 'x');
    for (const std::string& text : {std::string(), std::string("abc"), large})
        EXPECT_EQ(*Gunzipped(Gzipped(text)), text);
    std::string packed = Gzipped(large);
    // The second argument limits the unpacked size, so a small input can't fill the memory.
    EXPECT_FALSE(Gunzipped(packed, 1'000'000));
    // The last 8 bytes hold the checksum and the length; 9 also cut into the packed data.
    EXPECT_FALSE(Gunzipped(packed.substr(0, packed.size() - 9)));
    EXPECT_FALSE(Gunzipped("no gzip"));
    packed[packed.size() / 2] ^= 0x55;
    EXPECT_FALSE(Gunzipped(packed));
}

TEST(Gzip, MakesOneStreamOfParts) {
    // No parts must still give a valid, empty stream, and part 0 is itself empty.
    for (const std::size_t count : {0, 1, 2, 100}) {
        const auto make = [](std::size_t part) { return std::string(part * 1000, char('a' + part % 7)); };
        std::string whole, packed;
        for (std::size_t part = 0; part < count; ++part)
            whole += make(part);
        const auto take = [&](std::string_view piece) {
            packed += piece;
            return Result<>();
        };
        ASSERT_TRUE(
            GzipParts(count, [&](std::size_t part, std::string& bytes) { bytes = make(part); }, take));
        EXPECT_EQ(*Gunzipped(packed), whole) << count;
    }
}

TEST(Gzip, StopsAtTheFirstFailure) {
    const auto make = [](std::size_t, std::string& bytes) { bytes = "text"; };
    int taken = 0;
    const auto isFull = [&](std::string_view) {
        // The fifth piece fails, and the count below shows that no further one is handed over
        // after it.
        return ++taken < 5 ? Result<>() : Error("The disk is full");
    };
    EXPECT_EQ(GzipParts(1000, make, isFull).Why(), "The disk is full");
    EXPECT_EQ(taken, 5);
    // What the maker throws must reach the caller, even from the midst of the work.
    const auto fail = [](std::size_t part, std::string&) {
        if (part == 20)
            throw std::runtime_error("made");
    };
    EXPECT_THROW((void)GzipParts(1000, fail, [](std::string_view) { return Result<>(); }),
                 std::runtime_error);
}

TEST(Gzip, ReadsPartsThatHoldWhatLooksLikeTheirEnd) {
    std::mt19937 random(1);
    const auto make = [&](std::size_t) {
        std::string part;
        while (part.size() < 2'000'000) // can't be packed, so it stands in the stream as it is
            part += part.size() % 1000 ? char(random()) : '\0';
        // These four bytes are how a flushed deflate block ends, so a reader that looks for them
        // finds false ends within the part.
        for (std::size_t i = 600'000; i < part.size(); i += 600'000)
            part.replace(i, 4, std::string("\0\0\xff\xff", 4));
        return part;
    };
    std::string whole, packed;
    std::vector<std::string> parts;
    // Only part 2 is random; the last byte of the others differs, so exchanged parts would be
    // noticed.
    for (int i = 0; i < 5; ++i)
        whole += parts.emplace_back(i == 2 ? make(0) : std::string(500'000, 'x') + char(i));
    const auto take = [&](std::string_view piece) {
        packed += piece;
        return Result<>();
    };
    ASSERT_TRUE(
        GzipParts(parts.size(), [&](std::size_t part, std::string& bytes) { bytes = parts[part]; }, take));
    // Compared as a bool, so a failure doesn't print megabytes.
    EXPECT_TRUE(*Gunzipped(packed) == whole);
    // The last cut lies 700,000 bytes into the random part, behind its first false end at 600,000.
    // It can be found by its first bytes because it isn't packed.
    for (const std::size_t end :
         {packed.size() - 1, packed.size() / 2, packed.find(parts[2].substr(0, 20)) + 700'000})
        EXPECT_FALSE(Gunzipped(packed.substr(0, end))) << end;
    // This byte belongs to the length at the very end; the data itself stays whole.
    packed[packed.size() - 3] ^= 1;
    EXPECT_FALSE(Gunzipped(packed));
}

TEST(Gzip, ReadsWhatGrowsByAThousandTimes) {
    std::string packed;
    const auto make = [](std::size_t, std::string& bytes) { bytes.assign(20'000'000, 'x'); };
    const auto take = [&](std::string_view piece) {
        packed += piece;
        return Result<>();
    };
    ASSERT_TRUE(GzipParts(9, make, take));
    GunzipStream stream(packed);
    std::string piece(1'000'000, '\0');
    // 9 parts of 20 million are exactly 180 pieces of a million, and a read after them gives 0.
    for (int i = 0; i < 180; ++i) {
        ASSERT_EQ(*stream.Read(piece.data(), piece.size()), piece.size());
        ASSERT_EQ(piece.front(), 'x');
    }
    EXPECT_EQ(*stream.Read(piece.data(), piece.size()), 0u);
}
