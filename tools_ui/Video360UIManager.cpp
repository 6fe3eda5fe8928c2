/*
 * Fills the window of recorded videos with one item per video file and keeps that list in step as
 * videos are added or deleted. Begin finds the panel, has it create its controls, subscribes to
 * the capture controller and then builds the items for the files already there. A click on an item
 * plays its video and puts the file name in the header, while its badge leads through a question
 * to DeleteVideo. The items are shared through _items, and a change to them reaches the grid only
 * with another call of Show.
 */
#include "tools_ui/Video360UIManager.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/files/Files.h"
#include "engine/ui/Canvas.h"
#include "tools/ToolWindows.h"
#include "tools/Video360CaptureController.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/windows/ItemBadges.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowHeader.h"

#include <algorithm>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Anatomy::Video360CaptureController;

namespace {

constexpr const char* Title = "QX0395";

Video360CaptureController& Videos() { return *Video360CaptureController::s_Instance(); }

void TellWhy(const std::string& reason) { DialogueUIManager::Instance()->OpenOkDialogue(reason); }

// Fails with the reason of whichever step failed: reading the file or making a picture of its
// bytes.
Result<Picture> ReadThumbnail(const std::filesystem::path& file) {
    const Result<std::string> bytes = ReadFile(file);
    return bytes ? ReadPicture(*bytes) : Error(bytes.Why());
}

} // namespace

Handle<Video360UIManager> Video360UIManager::Instance() {
    return Runtime::Current().Single<Video360UIManager>();
}

Routine Video360UIManager::Begin() {
    _videoPlayerPanel = PanelOf<VideoPlayerPanel>(ToolWindows::Instance()->_VideoPlayerPanel);
    if (!_videoPlayerPanel)
        co_return;
    CreateHeader();
    _videoPlayerPanel->CreateControls();
    Videos()._CreateVideoItem.Add(*this, [this](const std::filesystem::path& video) {
        CreateVideoItem(video);
        _videoPlayerPanel->_Videos->Show(_items);
    });
    Videos()._VideoPlayer->OnFailed.Add(*this, TellWhy);
    // The files that exist already go through the same method as a new one, but the grid is shown
    // once after the loop instead of once per file.
    std::ranges::for_each(Videos()._videoFilesPaths(),
                          [this](const std::filesystem::path& video) { CreateVideoItem(video); });
    _videoPlayerPanel->_Videos->Show(_items);
    co_await NextFrame();
    _videoPlayerPanel->ForceClosePanel(false);
}

Routine Video360UIManager::End() {
    Runtime::Current().Drop<Video360UIManager>(); // with what it has bound
    co_await NextFrame();
}

void Video360UIManager::CreateHeader() {
    VideoPlayerPanel& panel = *_videoPlayerPanel;
    // The header's label is kept because it changes later: to the file name of a video that is
    // played, and back to Title when that video is deleted.
    _currentVideoTitle = SetUpHeader(panel, {panel._PanelTitleRect, panel._ClosePlayerButtonRect}, Title, [] {
                             Videos().CloseVideoLibrary();
                         })._LabelText;
    if (const auto dragger = panel.Object().Get<WindowDragger>()) // the panel itself covers the canvas
        dragger->Initialize(Canvas::Of(panel.Transform())->Object().Get<AnchoredRect>(),
                            AsRect(&panel._VideoPlayerWindow->Transform()), false, true);
    Languages::LanguagesController::Instance()->Translate(*panel._Message, "No videos yet");
}

// Only appends to _items; the caller has to call Show afterwards.
void Video360UIManager::CreateVideoItem(const std::filesystem::path& video) {
    const std::string name = video.filename().string();
    // The path and the name are captured as copies, since the click comes long after the reference
    // passed in here has ended.
    const auto play = [this, video, name] {
        Videos().SetVideoAndPlay(video);
        _currentVideoTitle->SetText(name);
    };
    // The thumbnail's path is worked out now, but its file is read only when the last callback
    // runs.
    _items.push_back(std::make_shared<ThumbnailGrid::Item>(
        name, play, [this, video](ItemButtonInfo& item) { FillItem(item, video); },
        [thumbnail = Video360CaptureController::ThumbnailOf(video)] { return ReadThumbnail(thumbnail); }));
}

void Video360UIManager::FillItem(ItemButtonInfo& item, const std::filesystem::path& video) {
    item.FillWithPicture();
    item._Foreground->SetSprite(AppUIManager::Instance()->GetWhiteIcon("I0049")); // until its picture comes
    item._Foreground->Object().SetActive(true);
    AddBadge(_videoPlayerPanel->_BadgeTemplate, item, *item._ButtonsLayout, "I0116",
             [this, video] { AskToDelete(video); });
}

void Video360UIManager::AskToDelete(const std::filesystem::path& video) {
    // The answer can come when this manager is already gone, so the callback holds a handle and
    // tests it before use.
    DialogueUIManager::Instance()->OpenYesNoDialogue("Are you sure sure you want to Delete this video? ",
                                                     [self = Handle(this), video] {
                                                         if (self)
                                                             self->DeleteVideo(video);
                                                     });
}

void Video360UIManager::DeleteVideo(const std::filesystem::path& video) {
    // Asked before the deletion, so that the answer doesn't depend on what deleting does to the
    // player's source.
    const bool isShown = Videos()._VideoPlayer->Source() == video;
    // On failure the user is told why, and both the item and the title stay as they were.
    if (const Result<> deleted = Videos().DeleteVideo(video); !deleted)
        return TellWhy(deleted.Why());
    if (isShown)
        Languages::LanguagesController::Instance()->Translate(*_currentVideoTitle, Title);
    // The item is found by the name that CreateVideoItem gave it, the path's last part: for
    // "videos/a.mp4" that is "a.mp4".
    std::erase_if(_items,
                  [name = video.filename().string()](const auto& item) { return item->name == name; });
    _videoPlayerPanel->_Videos->Show(_items);
}
