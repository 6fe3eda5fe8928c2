#include "ui/widgets/RemotePicture.h"

#include "engine/Runtime.h"
#include "engine/files/RemoteAssets.h"
#include "engine/ui/ScrollView.h"

#include <utility>

using namespace Engine;

void RemotePicture::Show(Image& image, std::string address) {
    _image = image;
    _image->Object().SetActive(false);
    _address = std::move(address);
}

void RemotePicture::OnUpdate(float seconds) {
    if (_load && _load->HasEnded()) {
        if (_load->HasSucceeded() && _image) {
            _image->SetSprite(_load->Asset<SpriteRef>());
            _image->Object().SetActive(true);
        }
        return Component::OnUpdate(seconds);
    }
    const Handle<ScrollView> view = Object().FindInParents<ScrollView>();
    if (!_load && (!view || view->IsNear(*AsRect(&Transform()))))
        _load = Runtime::Current().RemoteAssets().Load<SpriteRef>(_address);
}

void RemotePicture::OnDestroyed() {
    if (_load)
        Runtime::Current().RemoteAssets().Release(*_load);
}
