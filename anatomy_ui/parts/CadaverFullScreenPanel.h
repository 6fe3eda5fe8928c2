/*
 * Tells the shared picture screen which objects make up the screen for photographs.
 */
#pragma once

#include "ui/windows/PictureScreen.h"

/// For photographs of the selected part.
class CadaverFullScreenPanel : public PictureScreen {
public:
    RECORD_ON(PanelBase, CadaverFullScreenPanel, _CadaverFullscreen, CadaverFullScreenImage,
              _CadaverFullScreenHeaderRect, _ExitCadaverButtonRect)

    Engine::Handle<Engine::Image> _CadaverFullscreen; // the background
    Engine::Handle<Engine::Image> CadaverFullScreenImage;
    Engine::Handle<Engine::AnchoredRect> _CadaverFullScreenHeaderRect, _ExitCadaverButtonRect;

private:
    // The order matters: background, picture, header, exit button. Each pair has one type, so
    // swapped handles would still compile.
    Parts Own() const override {
        return {_CadaverFullscreen, CadaverFullScreenImage, _CadaverFullScreenHeaderRect,
                _ExitCadaverButtonRect};
    }
};
