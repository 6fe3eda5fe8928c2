#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// A browser that the user has installed, without a window and in a process of its own. Both sides speak by
/// messages over a pipe, so that neither outlives the other, however that one ends.
class BrowserProcess {
public:
    static bool IsInstalled();

    /// On a thread of its own.
    struct Hearing {
        std::function<void(std::string message)> onMessage;
        std::function<void()> onEnded; // nothing follows
    };
    /// Begins to start it. What it remembers lies in `profile`, or beside that while another one is there.
    BrowserProcess(std::filesystem::path profile, std::vector<std::string> options, Hearing hearing);
    /// What was sent still goes. Something may be heard for a moment.
    ~BrowserProcess();
    BrowserProcess(const BrowserProcess&) = delete;
    BrowserProcess& operator=(const BrowserProcess&) = delete;

    void Send(std::string message);

private:
    struct Line;
    std::shared_ptr<Line> _line;
};

} // namespace Engine
