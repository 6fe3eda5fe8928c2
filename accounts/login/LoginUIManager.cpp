#include "accounts/login/LoginUIManager.h"

#include "accounts/login/LoginManager.h"
#include "accounts/login/LoginReferencies.h"
#include "accounts/login/LoginScreen_UI_RandomImageSeq.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Assets.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/InputField.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using namespace Brantor;
using Languages::LanguagesController;

namespace {

constexpr Color Grey{0.5f, 0.5f, 0.5f, 1}, Petrol{0.18039216f, 0.4117647f, 0.4627451f, 1};
float SmallText() { return float(UIData()._LoginFontSize) - 2; }
constexpr const char* MovingPictures = "Assets/UI/LoginUI/AnimationLoginImage/LOGINIMAGEANIM.anim";
constexpr const char* Pictures[] = {"Assets/UI/LoginUI/Cross-platform.jpg",
                                    "Assets/UI/LoginUI/Morvessa_OC2_flipped.jpg",
                                    "Assets/UI/LoginUI/New VTR_loading_screen_01_reverse.jpg"};

LoginManager& Login() { return *LoginManager::Instance(); }
LoginReferencies& Window() { return *Login()._LoginReferencies; }

} // namespace

Handle<LoginUIManager> LoginUIManager::Instance() { return Runtime::Current().Single<LoginUIManager>(); }

Routine LoginUIManager::Begin() {
    const Handle<LoginReferencies> window = Login()._LoginReferencies;
    Login().NotifyUICredentials.Add(*this, [this](const std::string& email, const std::string& password) {
        NotifyUICredentials(email, password);
    });
    co_await LoadPictures(window);
    CreateFields(*window);
    CreateButtons(*window);
    CreateServerChoice(*window);
    window->_LanguageToggle->Transform().SetSiblingIndex(0);
    PrepareCountdown(*window);
    if (const Handle<MenuUIController> settings = MenuUIController::Instance()) {
        const Handle<Canvas> canvas = window->Object().FindInChildren<Canvas>();
        settings->BelongTo("Login", *canvas->Object().Get<AnchoredRect>());
        co_await settings->InitializeFeature();
        settings->OnCloseButtonClicked = [this] { CloseMenu(); };
    }
    CreateTexts(*window);
    ThemeManager::Instance()->InitializeTheme();
    co_await NextFrame();
}

Routine LoginUIManager::LoadPictures(Handle<LoginReferencies> window) {
    if (!window->_AnimationImage)
        co_return;
    AnimationState clip;
    co_await RemoteContentLoader::LoadAsset<AnimationState>(
        MovingPictures, [&clip](const AnimationState& loaded) { clip = loaded; });
    const SceneObject& background = window->_AnimationImage->Object();
    const auto sequence = background.Get<LoginScreen_UI_RandomImageSeq>();
    for (const char* address : Pictures) {
        co_await RemoteContentLoader::LoadAsset<SpriteRef>(
            address, [sequence](const SpriteRef& picture) { sequence->Images.push_back(picture); });
    }
    if (!sequence->Images.empty()) {
        window->_DefaultImage->SetSprite(sequence->Images.front());
        window->_DefaultImage->Object().SetActive(true);
    }
    sequence->TransitionImage();
    background.Get<Animator>()->Play(clip); // in step with the pictures that it moves
}

void LoginUIManager::CreateFields(LoginReferencies& window) {
    const auto create = [&](const char* name, Handle<AnchoredRect> place, const std::string& hint,
                            const std::string& text, Action<const std::string&> onTyped, InputKind kind) {
        const auto finish = [&](InputFieldInfo& field) {
            field._InputField->SetKind(kind);
            field._InputField->SetText(text);
            field._PlaceHolderText->SetColor(Grey);
            field._InputFieldText->SetColor(Color::Black());
        };
        SceneObject& field = AppUIManager::Instance()->CreateInputfieldItem(
            window._LoginInputField, *place->Parent(), "", std::move(onTyped), place, finish, hint, true);
        field.SetName(name);
        field.SetActive(true);
        return Handle<SceneObject>(field);
    };
    window._UserNameInputField = create(
        "EmailField", window.__UserNameInputFieldRect, "LS01", Login().Email,
        [](const std::string& text) { Login().Email = Trimmed(text); }, InputKind::Plain);
    window._PasswordInputField = create(
        "PasswordField", window.__PasswordInputFieldRect, "LS02", Login().Password,
        [](const std::string& text) { Login().Password = text; }, InputKind::Password);
    Handle<SceneObject> firstEmpty;
    for (const Handle<SceneObject>& field : {window._UserNameInputField, window._PasswordInputField}) {
        const Handle<InputField> input = field->Get<InputField>();
        input->OnSubmitted.Add(window, [](const std::string&) { Login().Login(); });
        if (!firstEmpty && input->Text().empty())
            firstEmpty = field;
    }
    if (!FingerRoom::Current().IsNeeded()) // a keyboard on the screen would cover half of it
        Runtime::Current().Pointing().Focus(firstEmpty);
}

void LoginUIManager::CreateButtons(LoginReferencies& window) {
    const Handle<AppUIManager> factory = AppUIManager::Instance();
    const UIInitializationSettings& data = UIData();
    constexpr float Height = 37;
    window._Loginbutton = factory->CreateLabelButton(
        data._ItemButtonTemplate, *window._LoginButtonRect->Parent(), "LS04", [] { Login().Login(); }, Height,
        window._LoginButtonRect,
        [&](ItemButtonInfo& button) {
            button._LabelText->SetFontSize(float(data._LoginFontSize));
            button._LabelText->SetColor(Color::White());
            button._Background->SetSprite(Runtime::Current().Assets().Sprite("row"));
            ColorStates colors = button._Button->Colors();
            colors.highlighted = colors.selected = {0.2157f, 0.4863f, 0.5451f, 1};
            colors.pressed = {0.1412f, 0.3333f, 0.3804f, 1};
            button._Button->SetColors(colors);
            button._Button->SetFlat(false);
        },
        Petrol);
    factory->CreateLabelToggle(
        data._ItemToggleTemplate, *window._LanguageToggleRect->Parent(), "Languages",
        [](bool on) {
            const Handle<MenuUIController> settings = MenuUIController::Instance();
            if (!settings)
                return;
            settings->SetPanelActive(on, true);
            if (on)
                settings->OpenLanguages();
        },
        Height, window._LanguageToggleRect,
        [&](ItemToggleInfo& toggle) {
            toggle._LabelText->SetFontSize(SmallText());
            toggle._LabelText->SetColor(Grey);
            ColorStates colors = toggle._Toggle->Colors();
            colors.highlighted = colors.selected = {0.914f, 0.941f, 0.945f, 1};
            colors.pressed = {0.863f, 0.902f, 0.91f, 1};
            toggle._Toggle->SetColors(colors);
            toggle._Toggle->SetFlat(false);
            window._LanguageToggle = toggle._Toggle;
        },
        Color::White());
}

void LoginUIManager::CreateServerChoice(LoginReferencies& window) {
    std::vector<DropdownOption> servers;
    for (const std::string& name : window._GlobalData)
        servers.push_back({.text = name});
    AppUIManager::Instance()->CreateDropdownItem(
        UIData()._DropdownTemplate, *window._GlobalDropdownRect->Parent(), servers,
        [](int index) { Login().SelectServerByIndex(index); }, window._GlobalDropdownRect,
        [&window](DropdownInfo& choice) {
            choice.Transform().SetSiblingIndex(0); // below its rim
            choice._Dropdown->SetValueWithoutNotify(Login().SelectedServerIndex);
            choice._LabelText->SetFontSize(SmallText());
            choice._LabelText->SetColor(Color::Black());
            choice._Template->SetColor({0.914f, 0.941f, 0.945f, 1});
            const float height = window._GlobalDropdownRect->Height(), margins = 20;
            choice._Item->Get<AnchoredRect>()->SetHeight(height); // as easy to hit as the choice itself
            choice._Template->Area().SetHeight(height * float(window._GlobalData.size()) + margins);
            const Handle<Label> entry = choice._Dropdown->EntryLabel();
            entry->SetFontSize(SmallText());
            entry->SetColor(Color::Black());
        },
        Color::White(), false);
}

void LoginUIManager::CreateTexts(LoginReferencies& window) {
    const UIInitializationSettings& data = UIData();
    const auto create = [&](Handle<AnchoredRect> place, const std::string& id, const Color& color) {
        Handle<Label> text;
        AppUIManager::Instance()->CreateDescriptionText(
            data._DescriptionTemplate, *place->Parent(), data._BodyTextSettings, place, id,
            [&](DescriptionTextInfo& info) { text = info._LabelText; });
        text->SetFontSize(float(data._LoginFontSize));
        text->SetAlignment(Alignment::MiddleCenter);
        text->SetColor(color);
        return text;
    };
    window._VersionText = create(window._VersionTextRect, "", Color::Black());
    window._VersionText->SetText("Version " VITRANE_VERSION);
    window._CopywriteText = create(window._CopywriteTextRect, "QX0080", Color::Black());
    window._WarningText = create(window._WarningTextRect, "QX0081", Grey);
    window._WarningText->SetAlignment(Alignment::UpperCenter); // it may take a second line
}

void LoginUIManager::PrepareCountdown(LoginReferencies& window) {
    if (!window._AutoLoginObject)
        return;
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->Translate(*window._AutoLoginText, "LS25");
    languages->Translate(*window._CancelButtonLabel, "QX0301");
    if (window._CancelIcon)
        window._CancelIcon->SetSprite(AppUIManager::Instance()->GetWhiteIcon("I0120"));
    window._CancelButton->OnClicked.Add(window, [this] { CancelAutoLogin(); });
    Runtime::Current().Pointing().OnFreeKey.Add(window, [this, &window](const InputEvent& event) {
        if (event.key == Key::Escape && window._AutoLoginObject->IsActive())
            CancelAutoLogin();
    });
    Login().NotifyTimer.Add(*this, [this](int left) { SetTimerText(left); });
    Login().OpenAutoLogin.Add(*this, [this](bool open) { OpenAutoLoginPanel(open); });
}

void LoginUIManager::NotifyUICredentials(const std::string& email, const std::string& password) {
    if (!Window()._UserNameInputField || !Window()._PasswordInputField)
        return;
    Window()._UserNameInputField->Get<InputField>()->SetText(email);
    Window()._PasswordInputField->Get<InputField>()->SetText(password);
}

void LoginUIManager::OpenAutoLoginPanel(bool status) { Window()._AutoLoginObject->SetActive(status); }

void LoginUIManager::SetTimerText(int timer) { Window()._TimerText->SetText(std::to_string(timer)); }

void LoginUIManager::CancelAutoLogin() { Login().StopAutoLogin(); }

void LoginUIManager::CloseMenu() { Window()._LanguageToggle->SetIsOn(false); }

Routine LoginUIManager::End() {
    if (const Handle<MenuUIController> settings = MenuUIController::Instance())
        co_await settings->DestroyFeature();
    Window().Object().Destroy();
    Runtime::Current().Drop<LoginUIManager>();
    co_await NextFrame();
}
