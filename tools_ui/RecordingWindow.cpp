/*
 * Shows the time and the light of a recording, with a button that stops it or, where one was
 * added, a button that leads back. The time is read from the video controller at each update, so
 * the window keeps no clock.
 */
#include "tools_ui/RecordingWindow.h"

#include "tools/Video360CaptureController.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <cstdio>

using namespace Engine;
using Brantor::Anatomy::Video360CaptureController;

void RecordingWindow::Initialize(Action<> onStop) {
    _stopButton = Brantor::AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *_StopRecordingRect->Parent(), "I0072", "", ItemStatus::Active,
        std::move(onStop), _StopRecordingRect, KeepPainted);
}

void RecordingWindow::AddWayBack(Action<> onBack) {
    _wayBack = Brantor::AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *_StopRecordingRect->Parent(), "I0005", "", ItemStatus::Active,
        std::move(onBack), _StopRecordingRect, KeepPainted);
}

// Initialize must have made the stop button before. Both buttons share one place, so they are
// switched oppositely.
void RecordingWindow::ShowStopButton(bool isShown) {
    _stopButton->SetActive(isShown);
    if (_wayBack)
        _wayBack->SetActive(!isShown);
}

void RecordingWindow::OnUpdate(float) {
    const Handle<Video360CaptureController> videos = Video360CaptureController::s_Instance();
    if (!videos)
        return;
    const int seconds = int(videos->RecordedSeconds());
    char time[32];
    // Minutes aren't turned into hours: 125 seconds give 2:05, and 3700 give 61:40.
    std::snprintf(time, sizeof time, "%d:%02d", seconds / 60, seconds % 60);
    _Time->SetText(time);
    _RecordMask->SetActive(videos->IsRecording());
}
