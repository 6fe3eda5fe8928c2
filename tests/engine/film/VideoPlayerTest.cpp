/*
 * Writes a small film with FilmWriter, plays it with VideoPlayer and tells from the grey of the
 * picture how far the player has come. GoogleTest builds a new fixture for each test, so the film
 * is written anew every time and a test may spoil it, as the last one does. The tests move time on
 * with RunFor and then compare Seen() with the picture due at that time, Rate pictures a second.
 */
#include "engine/film/VideoPlayer.h"

#include "engine/files/Files.h"
#include "engine/film/FilmWriter.h"
#include "tests/SceneTest.h"

#include <cstdlib>

using namespace Engine;

namespace {

/// Plays a film of two seconds whose pictures get lighter from the first to the last, 10 a second.
class VideoPlayerTest : public SceneTest {
protected:
    static constexpr int Pictures = 20, Rate = 10;

    VideoPlayerTest() {
        FileReplacement file(_path);
        // The writer keeps a reference to file, so file has to outlive film; declared first, it is
        // destroyed last.
        auto film = FilmWriter::Begin({64, 32, Rate}, [&file](std::int64_t place, std::string_view bytes) {
            return file.Write(place, bytes);
        });
        for (int i = 0; i < Pictures; ++i)
            EXPECT_TRUE(
                (*film)->Add({64, 32, std::vector<std::uint8_t>(64 * 32 * 4, std::uint8_t(20 + i * 10))}, 1));
        EXPECT_TRUE((*film)->AddSound(std::vector<std::int16_t>(2 * FilmWriter::SoundRate)));
        EXPECT_TRUE((*film)->Finish());
        EXPECT_TRUE(file.MoveIntoPlace());
        tasksTakeNoTime = true;
        _player = Add<VideoPlayer>("Player");
        _player->OnEnded.Add([this] { ++_ends; });
    }
    /// The number of the picture that is seen.
    int Seen() const {
        // Picture i was written with the grey 20 + i * 10. Adding 5 before the division rounds, so
        // a 120 that coding has turned into 117 still gives (117 - 20 + 5) / 10 = 10. Without a
        // picture the result is -1.
        return _player->Picture() ? int((_player->Picture()->Written()[0] - 20 + 5) / 10) : -1;
    }

    const std::filesystem::path _path = Folder() / "Film.mp4";
    Handle<VideoPlayer> _player;
    int _ends = 0;
};

} // namespace

TEST_F(VideoPlayerTest, PlaysToTheEndAndBeginsAnewThere) {
    _player->SetSource(_path);
    _player->Play();
    RunFor(0.1f);
    EXPECT_TRUE(_player->IsPrepared());
    EXPECT_EQ(_player->FrameCount(), Pictures);
    RunFor(1);
    EXPECT_NEAR(Seen(), 10, 1);
    _player->Pause();
    const int paused = Seen();
    RunFor(0.5f);
    EXPECT_EQ(Seen(), paused);
    _player->Play();
    RunFor(1.2f);
    EXPECT_EQ(Seen(), Pictures - 1);
    EXPECT_EQ(_ends, 1);
    EXPECT_FALSE(_player->IsPlaying());

    _player->SetLooping(true);
    _player->Play();
    RunFor(0.5f);
    EXPECT_NEAR(Seen(), 5, 1);
    // Two seconds are one whole film, so the same picture is due again; passing the end counts in
    // _ends although the player goes on.
    RunFor(2);
    EXPECT_NEAR(Seen(), 5, 1);
    EXPECT_EQ(_ends, 2);
    EXPECT_TRUE(_player->IsPlaying());
}

TEST_F(VideoPlayerTest, ShowsThePictureOfAnyTime) {
    _player->SetSource(_path);
    RunFor(0.1f);
    EXPECT_EQ(Seen(), 0);
    _player->SetTime(1);
    RunFor(0.1f);
    EXPECT_EQ(Seen(), 10);
    _player->Play();
    RunFor(0.5f);
    _player->Stop();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), 0);
    EXPECT_EQ(_player->Time(), 0);
}

TEST_F(VideoPlayerTest, TellsWhatItCantPlay) {
    std::string why;
    _player->OnFailed.Add([&](const std::string& reason) { why = reason; });
    ASSERT_TRUE(WriteFile(_path, "Not a film."));
    _player->SetSource(_path);
    _player->Play();
    RunFor(0.1f);
    EXPECT_NE(why, "");
    EXPECT_TRUE(_player->Source().empty());
}
