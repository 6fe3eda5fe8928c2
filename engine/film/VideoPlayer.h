#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/drawing/Texture.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>

namespace Engine {

/// Plays a film into a texture, with its sound. It is read beside the frame loop.
class VideoPlayer : public Component {
public:
    RECORD(VideoPlayer)

    const std::filesystem::path& Source() const { return _source; }
    /// What was played before stops. Empty for none.
    void SetSource(const std::filesystem::path& file);

    void Play();
    void Pause();
    /// Back to the beginning.
    void Stop();
    bool IsPlaying() const { return _isPlaying; }
    /// Once its first picture can be seen.
    bool IsPrepared() const { return _isPrepared; }
    bool IsLooping() const { return _isLooping; }
    void SetLooping(bool isLooping) { _isLooping = isLooping; }

    /// In seconds.
    double Time() const { return _time; }
    /// Shows the picture of this time, playing or not.
    void SetTime(double seconds);
    // 0 until the film is prepared.
    std::int64_t FrameCount() const { return _frameCount; }
    double FrameRate() const { return _frameRate; }

    /// As large as the film. Null until there is a picture.
    const TextureRef& Picture() const { return _picture; }
    /// Another texture has the pictures from now on.
    Event<const TextureRef&> OnPictureChanged;
    Event<> OnPrepared;
    /// Has reached the end, also when it begins anew there.
    Event<> OnEnded;
    Event<const std::string&> OnFailed;

protected:
    void OnUpdate(float seconds) override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    class Film;

    void Show(const Engine::Picture& picture);
    void ReachEnd();

    std::filesystem::path _source;
    std::shared_ptr<Film> _film; // null without a source
    TextureRef _picture;
    double _time = 0, _frameRate = 0;
    std::int64_t _frameCount = 0;
    bool _isPlaying = false, _isPrepared = false, _isLooping = false;
    bool _isAwaited = false; // the picture of the present time
};

} // namespace Engine
