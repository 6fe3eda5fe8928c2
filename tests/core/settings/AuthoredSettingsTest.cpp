/*
 * Reads settings through their manager and straight from XML, and checks that a few values arrive.
 */
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/VideoRecorderSettings.h"
#include "engine/files/Assets.h"
#include "tests/SceneTest.h"

using namespace Brantor::Zelq::Settings;

TEST_F(SceneTest, AuthoredSettingsCanBeRead) {
    // Has to come before the static settings are read; no frame passes in between, so they must be
    // filled when Start returns.
    Scene().Routines().Start(ZelqSettingsManager::s_Instance()->InitializeFeature());
    // The body is in sight from here.
    const float distance =
        ZelqSettingsManager::s_PlayerControllerSettings()._PcPlayerControllerSettings.CameraInitialPosition.z;
    EXPECT_TRUE(distance > 0.2f && distance < 6);

    for (const char* name : {"VideoRecorderSettings", "VideoRecorderSettingsStandalone"}) {
        const auto video =
            runtime->Assets().Read<VideoRecorderSettings>("data/" + std::string(name) + ".xml");
        ASSERT_TRUE(video) << video.Why();
        EXPECT_FALSE(video->_VR360RecorderSettings.CaptureDirectory.empty());
    }
}
