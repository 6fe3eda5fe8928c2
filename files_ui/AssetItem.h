#pragma once

#include "accounts/files/CommonFile.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Template.h"
#include "files_ui/FilePictures.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuButtonInfo.h"

/// A place on a page of files: picture and name of one, and buttons for what can be done with it.
class AssetItem : public Engine::Component {
public:
    RECORD(AssetItem)

    // The buttons, with the file that is shown.
    Engine::Event<const CommonFile&> OnDelete, OnUpload, OnDownload, OnShare;
    Engine::Event<> OnClicked; // beside its buttons

    /// Hidden until it shows a file.
    static AssetItem& Create(const Engine::Template& itemTemplate, const Engine::Template& buttonTemplate,
                             Engine::Transform& parent, const Engine::Handle<Engine::AnchoredRect>& place);

    void Show(const CommonFile& file, FilePictures& pictures);
    void Reset();

private:
    using Button = Engine::Handle<MenuButtonInfo>;

    Button CreateButton(const Engine::Template& buttonTemplate, Engine::Transform& column, const char* icon,
                        Engine::Action<> onClicked);
    void ShowPicture(const Engine::SpriteRef& picture);

    Engine::Handle<ItemButtonInfo> _ItemButton;
    Button _DeleteButton, _UpDownButton, _ShareButton;
    CommonFile _file;
    Engine::Errand _picture; // of this file
};
