#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/GroupFade.h"

struct UITheme;

/// A window. It fades in and out, wears the user's theme, and can be locked by the host of a room.
class PanelBase : public Engine::Component {
public:
    RECORD(PanelBase, _IsOpenOnStart, BlockException, ActiveException, Block, _CanvasGroup)

    bool _IsOpenOnStart = false;  // only together with `ActiveException`
    bool BlockException = false;  // opening doesn't make it usable
    bool ActiveException = false; // only `ForceOpenPanel` opens it, and only while this is set
    Engine::Handle<Engine::SceneObject> Block;
    Engine::Handle<Engine::GroupFade> _CanvasGroup; // found on its own object when left out

    bool _IsActive() const { return _isActive; }

    /// After another theme has been chosen: everything, down to the elements that were added later.
    virtual void SetUiTheme(const UITheme& theme);
    /// Once a module's interface has been built: backgrounds, titles and whatever else is fixed.
    virtual void IntializeUITheme(const UITheme& theme) {}
    virtual void ToggleLockBlocker();
    /// What it is on its way to while it fades.
    virtual bool IsPanelActive() const { return _isActive; }
    /// The second argument of these: switches the window's object on or off as well.
    virtual void SetPanelActive(bool value, bool ChangeObject);
    virtual void OpenPanel(bool OpenObject);
    virtual void ClosePanel(bool CloseObject);
    virtual void ForceClosePanel(bool CloseObject);
    virtual void ForceOpenPanel(bool OpenObject);

    Engine::Event<> OnOpened;

protected:
    void OnCreated() override;

    bool _isActive = false;

private:
    void Fade(float from, float to, Engine::Action<> onEnd = {});

    Engine::Running _fade;
};
