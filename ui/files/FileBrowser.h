#pragma once

#include "engine/Errand.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "ui/files/FolderList.h"
#include "ui/widgets/LongList.h"
#include "ui/windows/PanelBase.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// A row of the browser's list.
class FileRow : public Engine::Component {
public:
    RECORD(FileRow, _Button, _Content, _Icon, _Name, _Count, _Chosen)

    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::GroupFade> _Content; // faint for files that can't be opened
    Engine::Handle<Engine::Image> _Icon;
    Engine::Handle<Engine::Label> _Name, _Count;
    Engine::Handle<Engine::SceneObject> _Chosen;
    int index = -1; // in the list; set while it is seen
};

/// A window in which the user looks through the machine's folders and chooses one, or a file. A click leads
/// into a folder; the one that is shown is the one that gets chosen. Folders with files that can be opened
/// tell how many there are.
class FileBrowser : public PanelBase {
public:
    RECORD_ON(PanelBase, FileBrowser, _TitleRect, _CloseRect, _UpRect, _HomeRect, _PathRect, _List, _Message,
              _Cancel, _Submit)

    enum class Picks { Folder, File };
    struct Request {
        Picks picks = Picks::Folder;
        FolderList::CanOpen canOpen; // asked beside the frame loop
        std::string title;           // a text's id, as the next
        std::string submit = "QX0294";
        std::filesystem::path folder; // where it begins; empty: where the user was last, or at home
    };

    /// Opens it, or the browser's own one where only that sees the user's folders. One of the two is called
    /// when it closes.
    void Choose(Request request, Engine::Action<const std::filesystem::path&> onChosen,
                Engine::Action<> onCancelled = {});

private:
    using Rect = Engine::Handle<Engine::AnchoredRect>;

    void ChooseInSystem(Engine::Action<const std::filesystem::path&> onChosen, Engine::Action<> onCancelled);
    void CreateElements();
    void GoTo(std::filesystem::path folder);
    void GoToTyped(const std::string& text);
    void ShowFolder(const Engine::Result<std::vector<FolderList::Entry>>& found);
    void ShowRow(FileRow& row, int index);
    void AskFor(int index);
    void ClickRow(int index);
    void Submit();
    void Cancel();

    Rect _TitleRect, _CloseRect, _UpRect, _HomeRect, _PathRect;
    Engine::Handle<LongList> _List;
    Engine::Handle<Engine::Label> _Message; // instead of a list
    Engine::Handle<Engine::Button> _Cancel, _Submit;

    struct Shown : FolderList::Entry {
        // That can be opened: in a folder, or this one itself. Asked for when it is first seen.
        std::optional<int> files;
    };

    Request _request;
    Engine::Action<const std::filesystem::path&> _onChosen;
    Engine::Action<> _onCancelled;
    std::filesystem::path _folder;
    std::vector<Shown> _entries;
    int _chosen = -1;        // file
    Engine::Errand _listing; // of this folder
    bool _hasElements = false;
    Engine::Handle<Engine::Label> _title;
    Engine::Handle<Engine::InputField> _path;
};
