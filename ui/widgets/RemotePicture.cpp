/*
 * Asks for a remote picture once its element is near the visible part of the scroll view, and puts
 * it into the image when the load has succeeded. `OnUpdate` goes through this one step at a time,
 * and `_load` is its state: it stays set after the end of a load, so nothing is asked for twice.
 */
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
    RemoteAssets& content = Runtime::Current().RemoteAssets();
    if (_load && _load->HasEnded()) {
        // `_waived` was read just before the load began, so another count now means that files
        // were waived meanwhile. Such a failure empties `_load`, and the picture is asked for
        // again when `IsWaived` no longer holds. After any other failure `_load` stays, which
        // prevents another attempt.
        if (!_load->HasSucceeded() && content.Waived() != _waived) { // the user hasn't waited for it
            content.Release(*_load);
            _isLate = true;
            return _load.reset();
        }
        if (_load->HasSucceeded() && _image) {
            _image->SetSprite(_load->Asset<SpriteRef>());
            _image->Object().SetActive(true);
        }
        return Component::OnUpdate(seconds);
    }
    const Handle<ScrollView> view = Object().FindInParents<ScrollView>();
    if (_load || (_isLate && content.IsWaived()) || (view && !view->IsNear(*AsRect(&Transform()))))
        return;
    _waived = content.Waived();
    _load = content.Load<SpriteRef>(_address);
}

void RemotePicture::OnDestroyed() {
    if (_load)
        Runtime::Current().RemoteAssets().Release(*_load);
}
