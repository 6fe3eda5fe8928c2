#pragma once

#include "core/scheduling/Manager.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/web/WebView.h"
#include "engine/xr/Pose.h"
#include "ui/windows/PanelBase.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class Key;

/// The keyboard in the air, on which a hand's ray types into the field that was chosen last. It moves with
/// the user's eyes.
class KeyboardManager : public PanelBase, public Brantor::Manager {
public:
    RECORD_ON(PanelBase, KeyboardManager, isUppercase, maxInputLength, inputText, keys, _PanelBackground,
              _BackspaceButton, _ClearAllButton, _ShiftButton, _CapsLockButton, _EnterButton, _CloseButton)

    /// Null where the device has none.
    static Engine::Handle<KeyboardManager> instance();

    bool isUppercase = false;         // at the start
    std::int32_t maxInputLength = 64; // without a field, which has its own; one more character is taken
    Engine::Handle<Engine::Label> inputText;
    Engine::Handle<Engine::InputField> TargetinputText;
    Engine::Handle<Engine::WebView> TargetPage; // in place of a field
    Engine::Handle<Engine::Transform> keys;
    Engine::Handle<Engine::Image> _PanelBackground;
    Engine::Handle<Engine::Button> _BackspaceButton, _ClearAllButton, _ShiftButton, _CapsLockButton,
        _EnterButton, _CloseButton;

    /// The text of the field, if there is one: others may change it, too.
    const std::string& Input() const { return TargetinputText ? TargetinputText->Text() : inputText->Text(); }
    void SetInput(const std::string& text);

    void GenerateInput(const std::string& s);
    void Backspace();
    void Clear();
    void Shift();
    void CapsLock();
    /// As Close, but a page hears it.
    void PressEnter();
    void CloseKeyboard();
    /// Hides the keyboard from a field that isn't the one it types into.
    void SetTargetInputfield(Engine::Handle<Engine::InputField> newInput);

    /// Stays before eyes that were there; null: it moves along with the user's.
    void StandBefore(const std::optional<Engine::Pose>& view);

    /// Opens it for the place where the user writes in that page; `text` stands there.
    void TypeInto(Engine::WebView& page, const std::string& text);

    void IntializeUITheme(const UITheme& theme) override;
    void SetUiTheme(const UITheme& theme) override { IntializeUITheme(theme); }

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CollectKeys();
    void PressInPage(Engine::Key key);
    /// The click on a key has taken it away.
    void GiveFocusToPage();
    /// False when it has just come to other eyes, which hides it.
    std::string Shown() const;
    bool StaysBeforeEyes();

    std::vector<Engine::Handle<::Key>> keyList;
    bool capslockFlag = false;
    bool _hadField = false; // in the last frame
};
