/*
 * Surrounds the user with windows, one for each photograph that is opened. Open finds a place,
 * lists the window and starts the load, TakePicture keeps the load beside its window, and Close
 * releases the one and destroys the other. Windows are closed by index, so _viewers must keep the
 * same order as the opened photographs.
 */
#include "anatomy_ui/parts/CadaverViewers.h"

#include "core/Session.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "engine/files/RemoteAssets.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/headset/Bearing.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LateContent.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

/// Beyond the other windows: how far to the right of straight ahead, in degrees, and how high, in metres.
constexpr float Distance = 1.4f;
// Tried from first to last: to the right from 63 degrees on, then to the left from 93, the upper
// place before the lower.
constexpr struct {
    float turn, height;
} Places[] = {{63, 0.39f},   {63, -0.39f}, {101, 0.39f},  {101, -0.39f}, {139, 0.39f},
              {139, -0.39f}, {-93, 0.39f}, {-93, -0.39f}, {-131, 0.39f}, {-131, -0.39f}};

CadaverImages& Images() { return PartToolsManager::s_Reading()->cadaverImages; }

} // namespace

void CadaverViewers::FollowPhotographs() {
    Images().OnShown.Add(*this, [this](const CadaverInfo* image) { image ? Open(*image) : CloseAll(); });
    Images().OnClosed.Add(*this, [this](std::size_t index) { Close(index); });
}

void CadaverViewers::Stand(Engine::Transform& window, std::size_t place) {
    const Quaternion turn = FromEuler({0, Places[place].turn, 0});
    // At 63 degrees and a height of 0.39 this gives about x = 1.25, y = 0.39, z = 0.64. The same
    // turn sets the window square to that direction.
    window.SetLocalPosition(turn * Vector3(0, 0, Distance) + Vector3(0, Places[place].height, 0));
    window.SetLocalRotation(turn);
}

// Moves the window from place to place to measure it, so it may end up elsewhere than the result
// says. Open therefore stands it once more.
std::size_t CadaverViewers::FindPlace(AnchoredRect& window) const {
    std::vector<std::size_t> free;
    for (std::size_t place = 0; place < std::size(Places); ++place) {
        if (std::ranges::find(_viewers, place, &Viewer::place) == _viewers.end())
            free.push_back(place);
    }
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    // What covers what depends on where one looks from. Without a camera the centre of the viewers
    // serves.
    const Vector3 eyes = camera ? camera->Transform().Position() : Transform().Position();
    const std::vector<Bearing> pages = _pages ? Bearing::OfAllIn(*_pages, eyes) : std::vector<Bearing>();
    for (const std::size_t place : free) {
        Stand(window, place);
        if (!Bearing::Of(window, eyes).MeetsAny(pages))
            return place;
    }
    return free.empty() ? std::size(Places) - 1 : free.front(); // there are as many as photographs at once
}

void CadaverViewers::Open(const CadaverInfo& image) {
    const Handle<CadaverFullScreenPanel> window =
        _window.Instantiate<CadaverFullScreenPanel>(Runtime::Current().Scene(), &Transform());
    const std::size_t place = FindPlace(*AsRect(&window->Transform()));
    Stand(window->Transform(), place);
    window->Fill([this, window] {
        // Looked up only on closing, since indices shift: when the first of three windows goes,
        // the third has index 1. The list of photographs is told, and its OnClosed leads to Close
        // here.
        const auto closed = std::ranges::find(_viewers, window, &Viewer::window);
        Images().Close(std::size_t(closed - _viewers.begin()));
    });
    ThemeManager::Instance()->AddThemeAction(
        *window, [&panel = *window](const UITheme& theme) { panel.SetUiTheme(theme); });
    window->IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    // Listed before the load starts, as TakePicture and the wait below look the window up here.
    _viewers.push_back({window, place, {}});
    CoroutineInvoker::Instance()->Start(RemoteContentLoader::LoadAssetsByList<SpriteRef>(
        image.address, [self = Handle(this), window, title = image.ImageTitle](const AssetLoad& picture) {
            if (self && window)
                self->TakePicture(window, title, picture);
            else
                Runtime::Current().RemoteAssets().Release(picture); // it was closed meanwhile
        }));
    LateContent::Instance()->TellWhile([self = Handle(this), window] {
        return self && window && !std::ranges::find(self->_viewers, window, &Viewer::window)->picture;
    });
}

void CadaverViewers::TakePicture(const Handle<CadaverFullScreenPanel>& window, const std::string& title,
                                 const AssetLoad& picture) {
    std::ranges::find(_viewers, window, &Viewer::window)->picture = picture;
    window->Show(picture.Asset<SpriteRef>(), Languages::Translated(title));
}

void CadaverViewers::Close(std::size_t index) {
    // A copy, because the entry is erased before its picture and window are dealt with.
    const Viewer viewer = _viewers.at(index);
    _viewers.erase(_viewers.begin() + std::ptrdiff_t(index));
    // Empty while the load is under way. Its callback then finds the window gone and releases the
    // picture itself.
    if (viewer.picture)
        Runtime::Current().RemoteAssets().Release(*viewer.picture);
    if (viewer.window)
        viewer.window->Object().Destroy();
}

void CadaverViewers::CloseAll() {
    while (!_viewers.empty())
        Close(_viewers.size() - 1);
}
