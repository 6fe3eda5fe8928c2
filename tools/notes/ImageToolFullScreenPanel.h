/*
 * Hands the window's recorded elements to PictureScreen, which does the rest.
 */
#pragma once

#include "ui/windows/PictureScreen.h"

/// For the pictures of notes.
class ImageToolFullScreenPanel : public PictureScreen {
public:
    RECORD_ON(PanelBase, ImageToolFullScreenPanel, _Background, _ImageToDisplay, _ImageToolHeaderRect,
              _ExitButtonRect)

private:
    // The order must fit Parts: neighbours of the same type could be swapped without an error from
    // the compiler.
    Parts Own() const override {
        return {_Background, _ImageToDisplay, _ImageToolHeaderRect, _ExitButtonRect};
    }

    Engine::Handle<Engine::Image> _Background, _ImageToDisplay;
    Engine::Handle<Engine::AnchoredRect> _ImageToolHeaderRect, _ExitButtonRect;
};
