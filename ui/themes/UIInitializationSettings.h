#pragma once

#include "engine/Template.h"
#include "engine/drawing/Sprite.h"
#include "ui/themes/UITheme.h"
#include "ui/windows/FunctionData.h"
#include "ui/windows/LabelData.h"

#include <string>
#include <vector>

/// What an author decides about the interface of one kind of device: themes, element templates, the functions
/// of the menus, sizes.
struct UIInitializationSettings {
    Engine::SpriteRef _StaticLogo;
    std::vector<FunctionData> _ButtonFunctionsVR, _ButtonFunctionsPC; // of the anatomy main menu
    std::vector<FunctionData> _SystemFunctions;                       // one for each body system
    std::vector<FunctionData> _AdditionalSystemFunctions;
    std::vector<FunctionData> _DICOMButtonFunctions;
    std::vector<UITheme> _UIThemes; // the first is the default

    Engine::Template _MenuButtonTemplate, _ItemButtonTemplate, _PresetButtonTemplate, _MenuToggleTemplate,
        _ItemToggleTemplate, _InputfieldTemplate, _ItemImageTemplate, _MenuDivider;
    Engine::SpriteRef _CircleFullSprite;
    Engine::Template _DICOMScreenshotCamera;
    std::string _DICOMColorSchemeMaterial; // materials go by their shader's name
    Engine::Template _DICOMNodeTemplate;
    std::string _DICOMGraphMaterial;
    std::vector<Engine::Template> DICOMSlicingPanelsTemplates;
    Engine::Template _DICOMCutoffBoxTemplate;
    Engine::Template _DescriptionTemplate, _PartToggleTemplate, _PartButtonTemplate;

    int _GrowthToolsStep = 0, _SpurToolsStep = 0, _PainToolsStep = 0,
        _PaintToolsStep = 0; // from a tool's smallest value to its largest
    std::vector<Engine::Color> _ColorPresets;
    Engine::Color _GrowthColor, _PainColor, _PaintColor;
    float _FadeApha = 0; // of faded parts

    int _LoginFontSize = 0, _DialogueFontSize = 0, _InputFieldFontSize = 0, _PartToolButtonFontSize = 0;
    float _LabelItemHeight = 0;
    float _ScrollbarWidth = 0;
    float _VerticalItemSize = 0;
    float _FingerSize = 0,
          _FingerGap = 0; // what controls need at least where they are tapped; see `FingerRoom`
    Engine::Vector2 _CellSize{0};
    Engine::Template _LabelTemplate, _DropdownTemplate;
    LabelData _HeaderTextSettings, _BodyTextSettings;
    std::string _InvalidChars; // not kept at the end of a field that checks for them
    std::string HELP_URL, SITE_URL;
    std::string INITIAL_URL; // where users search; with "/" at its end
    std::string _PCSliceMaterial;

    RECORD(UIInitializationSettings, _StaticLogo, _ButtonFunctionsVR, _ButtonFunctionsPC, _SystemFunctions,
           _AdditionalSystemFunctions, _DICOMButtonFunctions, _UIThemes, _MenuButtonTemplate,
           _ItemButtonTemplate, _PresetButtonTemplate, _MenuToggleTemplate, _ItemToggleTemplate,
           _InputfieldTemplate, _ItemImageTemplate, _MenuDivider, _CircleFullSprite, _DICOMScreenshotCamera,
           _DICOMColorSchemeMaterial, _DICOMNodeTemplate, _DICOMGraphMaterial, DICOMSlicingPanelsTemplates,
           _DICOMCutoffBoxTemplate, _DescriptionTemplate, _PartToggleTemplate, _PartButtonTemplate,
           _GrowthToolsStep, _SpurToolsStep, _PainToolsStep, _PaintToolsStep, _ColorPresets, _GrowthColor,
           _PainColor, _PaintColor, _FadeApha, _LoginFontSize, _DialogueFontSize, _InputFieldFontSize,
           _PartToolButtonFontSize, _LabelItemHeight, _ScrollbarWidth, _VerticalItemSize, _FingerSize,
           _FingerGap, _CellSize, _LabelTemplate, _DropdownTemplate, _HeaderTextSettings, _BodyTextSettings,
           _InvalidChars, HELP_URL, SITE_URL, INITIAL_URL, _PCSliceMaterial)

    /// Of the anatomy main menu on this kind of device.
    const std::vector<FunctionData>& _ButtonFunctions() const;
};

/// That of the device on which the program runs. What an author has decided stays for the whole run.
const UIInitializationSettings& UIData();
void SetUIData(UIInitializationSettings data);
