#include "engine/film/SoundSystem.h"

#include <SDL.h>

namespace Engine {

namespace {

std::mutex mutex; // the library counts its users without one

} // namespace

SoundSystem::SoundSystem() : _lock(mutex) {}

// The library keeps the text of the last error for every thread, and only threads of its own free it.
SoundSystem::~SoundSystem() { SDL_TLSCleanup(); }

bool SoundSystem::Begin(bool isSilent) {
    if (isSilent)
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy"); // the environment's own choice comes first
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

void SoundSystem::End() { SDL_QuitSubSystem(SDL_INIT_AUDIO); }

} // namespace Engine
