/*
 * Checks how events of SDL become those of the engine. The tests push events into SDL's queue, and
 * the next frame takes them out and translates them. Nothing arrives before that frame, so several
 * events sent in a row are read together, in their order.
 */
#include "engine/Window.h"

#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "tests/SceneTest.h"

#include <SDL2/SDL.h>

using namespace Engine;

/// Events as the window system sends them; the window has 400 by 300 pixels.
class WindowTest : public SceneTest {
protected:
    WindowTest() : SceneTest({.size = {400, 300}}) {}

    // SDL answers 1 when the event was queued, 0 when it was filtered out and less on failure.
    void Send(SDL_Event event) { ASSERT_EQ(SDL_PushEvent(&event), 1); }
    void SendKey(SDL_Keycode code, SDL_Scancode place) {
        SDL_Event event{.type = SDL_KEYDOWN};
        event.key.keysym.sym = code;
        event.key.keysym.scancode = place;
        Send(event);
    }
    // SDL gives places as fractions of the window, 0 to 1, with y downwards.
    void SendTouch(Uint32 type, SDL_FingerID finger, float x, float y) {
        SDL_Event event{.type = type};
        event.tfinger.fingerId = finger;
        event.tfinger.x = x;
        event.tfinger.y = y;
        Send(event);
    }
    // Returns the input's own list, not a copy, so read it before the next frame.
    const std::vector<InputEvent>& Received() {
        Frame();
        return runtime->Input().Events();
    }
};

TEST_F(WindowTest, KeysAreFoundByLetterOrWithoutLatinOnesByPlace) {
    const struct {
        SDL_Keycode code;
        SDL_Scancode place;
        Key key;
    } cases[] = {
        {SDLK_q, SDL_SCANCODE_A, Key::Q}, // a French keyboard
        {0x03C8, SDL_SCANCODE_C, Key::C}, // a Greek one: copying works there too
        {SDLK_7, SDL_SCANCODE_7, Key::Digit7},
        {SDLK_F12, SDL_SCANCODE_F12, Key::F12},
        {SDLK_KP_ENTER, SDL_SCANCODE_KP_ENTER, Key::Enter},
        {SDLK_RCTRL, SDL_SCANCODE_RCTRL, Key::Control},
    };
    for (const auto& [code, place, key] : cases)
        SendKey(code, place);
    SendKey(SDLK_PRINTSCREEN, SDL_SCANCODE_PRINTSCREEN); // nobody's
    const std::vector<InputEvent>& events = Received();
    // The key without a counterpart leaves no event at all.
    ASSERT_EQ(events.size(), std::size(cases));
    for (std::size_t i = 0; i < events.size(); ++i)
        EXPECT_EQ(events[i].key, cases[i].key) << i;
}

TEST_F(WindowTest, FingersKeepTheirNumberUntilTheyLeave) {
    // Identifiers may be larger than 32 bits, so they can't serve as finger numbers themselves.
    SendTouch(SDL_FINGERDOWN, 9'000'000'001, 0.25f, 0.25f);
    SendTouch(SDL_FINGERDOWN, 77, 0.5f, 1);
    SendTouch(SDL_FINGERUP, 9'000'000'001, 0.25f, 0.25f);
    // Takes number 0, which was given back just before. That happens within one frame, so numbers
    // must be freed while the events are read and not afterwards.
    SendTouch(SDL_FINGERDOWN, 78, 0, 0);
    SendTouch(SDL_FINGERMOTION, 77, 0.5f, 0.5f);
    const std::vector<InputEvent>& events = Received();
    ASSERT_EQ(events.size(), 5u);
    const int fingers[] = {0, 1, 0, 0, 1};
    for (std::size_t i = 0; i < events.size(); ++i)
        EXPECT_EQ(events[i].finger, fingers[i]) << i;
    // 0.25 * 400 = 100 and (1 - 0.25) * 300 = 225.
    EXPECT_EQ(events[0].position, Vector2(100, 225)); // y up
    EXPECT_EQ(events[4].position, Vector2(200, 150));
}

TEST_F(WindowTest, ClosingTheWindowQuits) {
    Send({.type = SDL_QUIT});
    Frame();
    EXPECT_TRUE(runtime->IsQuitting());
}
