/*
 * Writes small films of plain colours and a tone, reads them back and compares pictures, sound and
 * times. The writer knows no file: it hands bytes and their place to a callback, which here writes
 * to a replacement file, to a string or fails. A film is begun, gets pictures and sound, and is
 * finished; Complete then works on the written bytes and also mends a film that was never
 * finished. The reader returns pieces that may hold a picture, sound or both.
 */
#include "engine/files/Files.h"
#include "engine/film/FilmReader.h"
#include "engine/film/FilmWriter.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <numbers>

using namespace Engine;

namespace {

constexpr int Width = 64, Height = 48, Rate = 10;

Picture Plain(int red, int green, int blue, int width = Width, int height = Height) {
    Picture picture{width, height, {}};
    for (int i = 0; i < width * height; ++i)
        picture.pixels.insert(picture.pixels.end(),
                              {std::uint8_t(red), std::uint8_t(green), std::uint8_t(blue), 255});
    return picture;
}

// Every call starts the wave anew. A tenth of a second holds exactly 44 waves of 440 Hz, so tones
// of that length join without a jump.
std::vector<std::int16_t> Tone(double seconds) {
    std::vector<std::int16_t> samples(std::size_t(seconds * FilmWriter::SoundRate));
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] =
            std::int16_t(12000 * std::sin(2 * std::numbers::pi * 440 * double(i) / FilmWriter::SoundRate));
    return samples;
}

/// A film compresses, so colours come back nearly.
void ExpectColor(const Picture& picture, int red, int green, int blue) {
    // The width is checked first because the offset of the middle pixel, (24 * 64 + 32) * 4,
    // counts on it and an empty picture has no pixels.
    ASSERT_EQ(picture.width, Width);
    const std::uint8_t* pixel = &picture.pixels[(std::size_t(Height / 2) * Width + Width / 2) * 4];
    const int expected[] = {red, green, blue};
    for (int channel = 0; channel < 3; ++channel)
        EXPECT_LE(std::abs(pixel[channel] - expected[channel]), 10) << "channel " << channel;
}

class FilmTest : public testing::Test {
protected:
    /// Two seconds: red, then green for as long, then blue; a tone through the first second.
    void WriteFilm() {
        // Nothing stands at the path until the last step moves the file there, so a failure on the
        // way leaves no film.
        FileReplacement file(_path);
        auto film =
            FilmWriter::Begin({Width, Height, Rate}, [&file](std::int64_t place, std::string_view bytes) {
                return file.Write(place, bytes);
            });
        ASSERT_TRUE(film) << film.Why();
        // The second argument is for how many frames the picture stays: 8 + 8 + 4 make 20, two
        // seconds at 10 a second.
        ASSERT_TRUE((*film)->Add(Plain(200, 30, 30), 8));
        ASSERT_TRUE((*film)->AddSound(Tone(1)));
        // One pixel larger each way than the film; the writer has to accept it and keep the film's
        // size.
        ASSERT_TRUE((*film)->Add(Plain(30, 160, 40, Width + 1, Height + 1), 8));
        ASSERT_TRUE((*film)->Add(Plain(20, 40, 210), 4));
        const Result<> finished = (*film)->Finish();
        ASSERT_TRUE(finished) << finished.Why();
        // The film isn't in place yet, so it is read from where the replacement is kept meanwhile.
        // A finished film must pass through this unharmed, with its 20 pictures counted.
        const auto completed =
            FilmWriter::Complete(file.Meanwhile(), [&file](std::int64_t place, std::string_view bytes) {
                return file.Write(place, bytes);
            });
        ASSERT_TRUE(completed) << completed.Why();
        EXPECT_EQ(*completed, 20);
        ASSERT_TRUE(file.MoveIntoPlace());
    }

    // Gives null after a failure, so callers check it before they use the film.
    std::unique_ptr<FilmReader> Open() {
        auto film = FilmReader::Open(_path);
        EXPECT_TRUE(film) << film.Why();
        return film ? std::move(*film) : nullptr;
    }
    // Skips pieces that hold only sound, which have a picture of width 0. The end and an error
    // both give an empty picture.
    static Picture NextPicture(FilmReader& film) {
        while (true) {
            const auto piece = film.Next();
            if (!piece || !*piece)
                return {};
            if ((*piece)->picture.width > 0)
                return (*piece)->picture;
        }
    }

    // Must stand before the path, which is made from it.
    TemporaryFolder _folder;
    std::filesystem::path _path = _folder.Path() / "Film, 1.mp4";
};

} // namespace

TEST_F(FilmTest, ComesBackAsItWasWritten) {
    WriteFilm();
    const auto film = Open();
    ASSERT_TRUE(film);
    EXPECT_EQ(film->FrameCount(), 20);
    EXPECT_DOUBLE_EQ(film->FrameRate(), Rate);
    int pictures = 0;
    std::size_t samples = 0;
    double loudness = 0;
    // An error ends the loop just as the end of the film does; the counts below tell them apart.
    for (auto piece = film->Next(); piece && *piece; piece = film->Next()) {
        samples += (*piece)->sound.size();
        for (const std::int16_t sample : (*piece)->sound)
            loudness += std::abs(sample);
        if ((*piece)->picture.width == 0)
            continue;
        EXPECT_NEAR((*piece)->time, double(pictures) / Rate, 0.001);
        if (++pictures == 1)
            ExpectColor((*piece)->picture, 200, 30, 30);
        else if (pictures == 20)
            ExpectColor((*piece)->picture, 20, 40, 210);
    }
    EXPECT_EQ(pictures, 20);
    EXPECT_NEAR(double(samples) / FilmReader::SoundRate, 1, 0.05);
    // The mean of a sine without its sign is 2 / pi of its height, here about 7639. Silence or a
    // wrong volume would miss it by far.
    EXPECT_NEAR(loudness / double(samples), 12000 * 2 / std::numbers::pi, 800);
}

TEST_F(FilmTest, GoesToAnyTime) {
    WriteFilm();
    const auto film = Open();
    ASSERT_TRUE(film);
    // At 10 frames a second this is frame 10, within the green ones from 8 to 15.
    ASSERT_TRUE(film->GoTo(1));
    ExpectColor(NextPicture(*film), 30, 160, 40);
    ASSERT_TRUE(film->GoTo(5)); // beyond the end: the last one
    ExpectColor(NextPicture(*film), 20, 40, 210);
    EXPECT_EQ(NextPicture(*film).width, 0);
    // Going back must also work after the film was read to its end.
    ASSERT_TRUE(film->GoTo(0));
    ExpectColor(NextPicture(*film), 200, 30, 30);
}

TEST_F(FilmTest, PlaysWhereverItBreaksOff) {
    constexpr int Seconds = 4;
    std::string written;
    // Acts as a file in memory: it grows as needed, and bytes for an earlier place replace what is
    // there.
    const auto keep = [&written](std::int64_t place, std::string_view bytes) {
        written.resize(std::max(written.size(), std::size_t(place) + bytes.size()));
        written.replace(std::size_t(place), bytes.size(), bytes);
        return Result<>();
    };
    auto film = FilmWriter::Begin({Width, Height, Rate}, keep);
    ASSERT_TRUE(film) << film.Why();
    for (int i = 0; i < Seconds * Rate; ++i) {
        // The colour changes with every frame, red from 0 to 195 and green from 200 to 83, so the
        // pictures aren't mere repetitions.
        ASSERT_TRUE((*film)->Add(Plain(i * 5, 200 - i * 3, 90), 1));
        ASSERT_TRUE((*film)->AddSound(Tone(1.0 / Rate)));
    }
    film->reset(); // as if its program had been killed
    const std::string whole = written;

    std::int64_t before = 0;
    for (const bool isDiskFull : {false, true}) {
        // Cuts the film after 0 to 12 twelfths of its bytes, first with room on the disk and then
        // without.
        for (int part = 0; part <= 12; ++part) {
            const std::size_t length = whole.size() * std::size_t(part) / 12;
            ASSERT_TRUE(WriteFile(_path, std::string_view(whole).substr(0, length)));
            const auto change = [&](std::int64_t place, std::string_view bytes) {
                // On a full disk, bytes within the cut file can still be changed, but nothing may
                // make it longer.
                if (isDiskFull && std::size_t(place) + bytes.size() > length)
                    return Result<>(Error(NoRoom));
                // The buffer takes the file's present content first, as an earlier change or a new
                // cut has altered it; then the change is put in and the whole is written back.
                written = *ReadFile(_path);
                if (const Result<> kept = keep(place, bytes); !kept)
                    return kept;
                return WriteFile(_path, written);
            };
            const Result<std::int64_t> pictures = FilmWriter::Complete(_path, change);
            if (!pictures || *pictures == 0) {
                // Only a short beginning may hold no picture: less than a third of the film, or
                // two thirds if the mending has to find its room within the file.
                EXPECT_LT(part, isDiskFull ? 8 : 4);
                continue;
            }
            const auto film = Open();
            ASSERT_TRUE(film);
            EXPECT_EQ(film->FrameCount(), *pictures);
            int seen = 0;
            while (NextPicture(*film).width > 0)
                ++seen;
            // The number of pictures promised must be the number that can really be read.
            EXPECT_EQ(seen, *pictures);
            before = *pictures;
        }
        // Of the uncut film's 40 pictures at least 30 must be kept, or 20 on a full disk: what is
        // lost is the last second or two.
        EXPECT_GE(before, (Seconds - (isDiskFull ? 2 : 1)) * Rate);
    }
}

TEST_F(FilmTest, TellsWhyItCantBeWrittenOrRead) {
    auto film = FilmWriter::Begin({Width, Height, Rate}, [](std::int64_t, std::string_view) {
        return Result<>(Error("The disk is full."));
    });
    // The failure may show at the beginning, while adding or only at the end, as bytes may be held
    // back. Whichever comes first has to carry the callback's own words.
    Result<> written = film ? (*film)->Add(Plain(1, 2, 3), 3) : Error(film.Why());
    if (written)
        written = (*film)->Finish();
    ASSERT_FALSE(written);
    EXPECT_EQ(written.Why(), "The disk is full.");

    EXPECT_FALSE(FilmReader::Open(_path)); // there is none
    ASSERT_TRUE(WriteFile(_path, "Not a film."));
    EXPECT_FALSE(FilmReader::Open(_path));
    WriteFilm();
    const Result<std::string> whole = ReadFile(_path);
    ASSERT_TRUE(whole);
    ASSERT_TRUE(WriteFile(_path, std::string_view(*whole).substr(0, whole->size() / 2)));
    EXPECT_FALSE(FilmReader::Open(_path)); // its end tells where everything is
}
