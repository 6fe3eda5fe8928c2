/*
 * Feeds packed pieces of a tone to the mixer, takes one mixed piece out per round, and measures
 * what would be heard: gaps, pitch, loudness and delay. A round stands for the 0.02 s that a piece
 * lasts. Speakers number their own pieces, and the mixer is given that number with the piece.
 */
#include "engine/voice/VoiceMixer.h"

#include "tests/VoiceSample.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

using namespace Engine;

namespace {

/// Somebody's tone on its way into the mixer.
struct Speaker {
    explicit Speaker(std::string name) : name(std::move(name)) {}
    std::string Say() { return packer.Pack(tone.Next()); }

    std::string name;
    std::uint32_t number = 0;
    Tone tone;
    VoicePacker packer;
};

VoicePiece Heard(VoiceMixer& mixer) {
    VoicePiece piece;
    mixer.Mix(piece);
    return piece;
}

constexpr int Beginning = 10; // pieces until a voice is there

} // namespace

TEST(VoiceMixerTest, LostAndUnevenPiecesLeaveNoGap) {
    const struct {
        const char* what;
        double lost; // of all
        int bunch;   // pieces that come at once
        int pause;   // every so often none comes, and all that follow are later
    } cases[] = {{"all in time", 0, 1, 1001},
                 {"some lost", 0.05, 1, 1001},
                 {"in bunches", 0, 3, 1001},
                 {"by a slower clock", 0, 1, 50}};
    for (const auto& [what, lost, bunch, pause] : cases) {
        VoiceMixer mixer;
        Speaker tom("tom");
        Recording recording;
        std::minstd_rand random(7);
        for (int i = 0; i < 1000; ++i) {
            // In bunches, rounds 0, 3, 6 bring three pieces each and those between none. With a
            // pause of 50, rounds 49, 99 and so on bring none; 1001 is never reached in 1000
            // rounds and so means no pause.
            for (int k = 0; i % bunch == 0 && i % pause != pause - 1 && k < bunch; ++k) {
                // Packed even when it is then lost, so the tone moves on and the loss is a real
                // hole in it.
                const std::string packed = tom.Say();
                if (std::uniform_real_distribution()(random) >= lost)
                    mixer.Take(tom.name, tom.number, packed);
                ++tom.number;
            }
            const VoicePiece piece = Heard(mixer);
            if (i >= Beginning)
                recording.Add(piece);
        }
        EXPECT_LE(recording.LongestGap(), 0.04) << what;
        EXPECT_NEAR(recording.Frequency(), 440, 5) << what;
    }
}

TEST(VoiceMixerTest, NobodyFallsBehindForGood) {
    VoiceMixer mixer;
    Speaker tom("tom");
    for (int i = 0; i < 1000; ++i) { // his clock runs faster
        // Makes 1100 pieces in 1000 rounds. Played in full, they would leave him 100 pieces, or 2
        // s, behind.
        for (int k = i % 10 == 0 ? 2 : 1; k > 0; --k)
            mixer.Take(tom.name, tom.number++, tom.Say());
        Heard(mixer);
    }
    int left = 0; // until he is silent
    // The first pass must run before there is anything to judge; then it goes on until a piece is
    // silent throughout.
    for (Recording last; left == 0 || last.LongestGap() < 0.02; ++left) {
        last = {};
        last.Add(Heard(mixer));
    }
    EXPECT_LE(left, 10) << "within 0.2 s";
}

TEST(VoiceMixerTest, SeveralAreHeardAtOnceAndAgainAfterAPause) {
    VoiceMixer mixer;
    Speaker tom("tom"), ann("ann");
    const auto loudest = [&](bool isTomHere, bool isAnnHere) {
        int most = 0;
        for (int i = 0; i < 50; ++i) {
            if (isTomHere)
                mixer.Take(tom.name, tom.number++, tom.Say());
            if (isAnnHere)
                mixer.Take(ann.name, ann.number++, ann.Say());
            const VoicePiece piece = Heard(mixer);
            if (i >= Beginning)
                most = std::max(most, int(*std::ranges::max_element(piece)));
        }
        return most;
    };
    EXPECT_EQ(loudest(false, false), 0);
    const int one = loudest(true, false);
    EXPECT_NEAR(one, 8000, 1500);
    EXPECT_GT(loudest(true, true), one * 3 / 2);
    EXPECT_EQ(loudest(false, false), 0);
    // Tom goes on with number 100 after 50 silent rounds, which his numbers don't count.
    EXPECT_NEAR(loudest(true, false), 8000, 1500);
}

TEST(VoiceMixerTest, WhatIsNoSoundIsBridged) {
    VoiceMixer mixer;
    for (std::uint32_t number = 0; number < 100; ++number) {
        mixer.Take("tom", number, std::string(number % 7 * 50, char(number)));
        // The product wraps at 32 bits, so the numbers leap: 32 gives 4294967264, and 33 gives
        // 134217695. The test asks no more than that mixing goes on.
        mixer.Take("tom", number * 0x7FFFFFF, "");
        Heard(mixer);
    }
}
