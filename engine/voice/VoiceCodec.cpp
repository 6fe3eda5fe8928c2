/*
 * Packs and unpacks 20 ms pieces of speech with Opus, whose state goes from one piece to the next,
 * so a stream needs its own packer and unpacker.
 */
#include "engine/voice/VoiceCodec.h"

#include "engine/Require.h"

#include <opus/opus.h>

namespace Engine {

namespace {

constexpr int Samples = std::tuple_size_v<VoicePiece>;

int Decode(void* state, std::string_view packed, VoicePiece& piece) {
    // Given no bytes, Opus makes up a piece from what it decoded before.
    const auto* bytes = packed.empty() ? nullptr : reinterpret_cast<const unsigned char*>(packed.data());
    return opus_decode(static_cast<OpusDecoder*>(state), bytes, opus_int32(packed.size()), piece.data(),
                       Samples, 0);
}

} // namespace

VoicePacker::VoicePacker() {
    constexpr int BitsASecond = 24000, Effort = 5; // of 10
    OpusEncoder* encoder = opus_encoder_create(VoiceRate, 1, OPUS_APPLICATION_VOIP, nullptr);
    Require(encoder, "there is memory for an encoder");
    _state.reset(encoder, opus_encoder_destroy);
    opus_encoder_ctl(encoder, OPUS_SET_BITRATE(BitsASecond));
    opus_encoder_ctl(encoder, OPUS_SET_COMPLEXITY(Effort));
    opus_encoder_ctl(encoder, OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
}

std::string VoicePacker::Pack(const VoicePiece& piece) {
    // Far more than is needed: 24000 bits a second over 50 pieces is about 60 bytes each.
    std::string packed(1000, '\0');
    const opus_int32 size =
        opus_encode(static_cast<OpusEncoder*>(_state.get()), piece.data(), Samples,
                    reinterpret_cast<unsigned char*>(packed.data()), opus_int32(packed.size()));
    // A failure gives an empty string, which Unpack treats like a lost piece.
    packed.resize(std::size_t(size > 0 ? size : 0));
    return packed;
}

VoiceUnpacker::VoiceUnpacker() {
    OpusDecoder* decoder = opus_decoder_create(VoiceRate, 1, nullptr);
    Require(decoder, "there is memory for a decoder");
    _state.reset(decoder, opus_decoder_destroy);
}

void VoiceUnpacker::Unpack(std::string_view packed, VoicePiece& piece) {
    // A damaged piece is replaced by a guess, and if that fails too, by silence.
    if (Decode(_state.get(), packed, piece) != Samples && Decode(_state.get(), {}, piece) != Samples)
        piece.fill(0);
}

} // namespace Engine
