#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// Makes a window as high as its header, content and footer together. Where there isn't so much room, the
/// content scrolls between the two others.
class ScrolledMiddle : public Engine::Component {
public:
    RECORD(ScrolledMiddle, _Header, _View, _Content, _Footer, _margin, _share)

    /// Of what it has just been given.
    float MeasureContent();
    /// The footer stays where a content of this height would have it, so that its buttons remain below the
    /// pointer while contents change. 0: the window stays where it belongs.
    void KeepFooterFor(float tallestContent) { _tallestContent = tallestContent; }

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::Handle<Engine::AnchoredRect> _Header, _View, _Content, _Footer;
    float _margin = 0; // above and below the window
    float _share = 1;  // of an upright screen; the rest is for the model behind it
    float _tallestContent = 0;
    float _lowered = 0; // by so much, for the footer's sake
};
