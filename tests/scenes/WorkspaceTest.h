/*
 * Opens the body in a small window and gives tests of saved scenes the steps they share: showing a
 * system, saving, loading, resetting and taking a picture. Work that ends in a callback is waited
 * for, and the steps then let some time run, so a test can look at the result right after the
 * call.
 */
#pragma once

#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "engine/drawing/Drawing.h"
#include "interaction/camera/CameraController.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"

#include <optional>
#include <string>

/// Works with scenes as the user keeps them, and looks at small pictures of the model.
class WorkspaceTest : public BodyInterfaceTest {
protected:
    using WorkSpaceSceneManager = Brantor::Anatomy::WorkSpaceSceneManager;
    using SaveAs = WorkSpaceSceneManager::SaveAs;
    // Used for the window and for the captured picture, so both have the same proportions.
    static constexpr int Width = 320, Height = 180;
    WorkspaceTest() : BodyInterfaceTest(Engine::StartOptions{.size = {Width, Height}}) {}
    void SetUp() override { OpenBody(); }

    static WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }
    static std::string Document() { return Brantor::Anatomy::ToSceneDocument(Scenes().SaveSceneData()); }
    static AssetFile FileOf(const std::string& name) {
        return UserAssetsManager::Instance()->GetLocalAssetFile(name, "anatomy_scene");
    }
    Engine::Picture Shot() {
        RunFor(1);
        return runtime->Drawing().Capture(*CameraController::s_Instance()->_CameraRef, Width, Height);
    }

    void ShowSystem(const std::string& id) {
        // The callback writes to this local, so the method has to wait for it before going on.
        bool isThere = false;
        ::SystemsManager::Instance()->EnableSystem(true, id, [&] { isThere = true; });
        ASSERT_TRUE(WaitUntil([&] { return isThere; }));
        RunFor(0.5f);
    }
    void Save(const std::string& name, SaveAs how = SaveAs::New,
              const WorkSpaceSceneManager::Categories& categories = {}) {
        Scenes().SaveAsScene(name, how, categories);
        RunFor(0.5f);
    }
    /// Why it couldn't be; empty after a success.
    std::string Load(const std::string& name) {
        // Stays without a value until the callback comes, which tells a success, the empty text,
        // from a load still under way.
        std::optional<std::string> why;
        const bool begins = Scenes().LoadScene(
            name, [&](const Engine::Result<>& result) { why = result ? "" : result.Why(); });
        // A load that doesn't begin is answered at once, without waiting for the callback.
        if (!begins)
            return "ignored";
        EXPECT_TRUE(WaitUntil([&] { return why.has_value(); }));
        RunFor(2);
        return *why;
    }
    void Reset() {
        Brantor::Anatomy::AnatomyModule::Instance()->ResetAnatomy();
        RunFor(3);
    }
};
