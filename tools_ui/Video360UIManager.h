/*
 * Declares the manager between the capture controller's video files and the items in the video
 * panel. Its other private methods need the panel that Begin looks up.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "engine/ui/Label.h"
#include "tools_ui/VideoPlayerPanel.h"

#include <filesystem>

/// Fills the window of the recorded videos: a click on one's picture plays it.
class Video360UIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<Video360UIManager> Instance();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateHeader();
    void CreateVideoItem(const std::filesystem::path& video);
    void FillItem(ItemButtonInfo& item, const std::filesystem::path& video);
    void AskToDelete(const std::filesystem::path& video);
    void DeleteVideo(const std::filesystem::path& video);

    Engine::Handle<VideoPlayerPanel> _videoPlayerPanel;
    Engine::Handle<Engine::Label> _currentVideoTitle;
    // In the order in which they were added; passed to the grid after a change.
    ThumbnailGrid::Items _items;
};
