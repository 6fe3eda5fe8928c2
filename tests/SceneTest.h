#pragma once

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

/// A runtime without a window, a scene, and a clock that the test moves. A line at error level that the test
/// didn't announce fails it; those that begin with "Info: " don't count.
class SceneTest : public testing::Test {
protected:
    SceneTest() : SceneTest({.drawing = false}) {}
    explicit SceneTest(Engine::StartOptions options)
        : _folder(std::filesystem::temp_directory_path() /
                  ("vitrane-test-" + std::to_string(::getpid()) + "-" + std::to_string(Count()++))) {
        options.headless = true;
        options.data = _folder;
        Engine::Log::SetSink([this](Engine::Log::Level level, const std::string& text) {
            if (level == Engine::Log::Level::Error && !text.starts_with("Info: "))
                errors.push_back(text);
        });
        runtime = std::make_unique<Engine::Runtime>(options);
    }

    ~SceneTest() override {
        runtime.reset();
        Engine::Log::SetSink({});
        std::error_code ignored; // the folder may not have been made
        std::filesystem::remove_all(_folder, ignored);
        for (const std::string& error : errors)
            ADD_FAILURE() << "Logged: " << error;
    }

    /// As if the program ended and were started again, perhaps over another data folder.
    void Restart(const std::filesystem::path& data = {}) {
        Engine::StartOptions options = runtime->Options();
        if (!data.empty())
            options.data = data;
        Restart(options);
    }
    void Restart(const Engine::StartOptions& options) {
        runtime.reset();
        runtime = std::make_unique<Engine::Runtime>(options);
    }

    Engine::Scene& Scene() { return runtime->Scene(); }
    template <class T> Engine::Handle<T> Add(std::string name) {
        return Scene().Create(std::move(name)).Add<T>();
    }

    void Frame(float seconds = 1.0f / 64) {
        runtime->Step(seconds);
        while (tasksTakeNoTime && !runtime->Tasks().IsIdle())
            runtime->Tasks().RunPosted();
    }
    /// Frames of 1/64 s, which add up without rounding.
    void RunFor(float seconds) {
        for (int frame = 0; frame < int(seconds * 64 + 0.5f); ++frame)
            Frame();
    }
    /// From a user's hands.
    void Feed(Engine::InputEvent event) {
        runtime->Input().Feed(std::move(event));
        Frame();
    }
    /// All at once.
    void PressKeys(std::initializer_list<Engine::Key> keys) {
        for (const auto kind : {Engine::InputEvent::Kind::KeyDown, Engine::InputEvent::Kind::KeyUp}) {
            for (const Engine::Key key : keys)
                runtime->Input().Feed({.kind = kind, .key = key});
            Frame();
        }
    }
    /// The errors so far; they no longer fail the test.
    std::vector<std::string> TakeErrors() { return std::exchange(errors, {}); }

    const std::filesystem::path& Folder() const { return _folder; }
    std::unique_ptr<Engine::Runtime> runtime;
    bool tasksTakeNoTime = false; // what a frame begins beside the loop ends with it
    std::vector<std::string> errors;

private:
    static int& Count() {
        static int count = 0;
        return count;
    }
    std::filesystem::path _folder;
};

using Engine::Handle;
