#pragma once

#include "engine/ui/Label.h"

/// Moves a label that is too long for its mask: on phones again and again, elsewhere once whenever the
/// pointer comes to its element. It rests where its beginning can be read, with "…" at the end.
class ScrollingText_Legacy : public Engine::Component {
public:
    RECORD(ScrollingText_Legacy, scrollSpeed, pauseDuration, _TargetEventTrigger, _MaskObject, changepos,
           _breaks, _smallest)

    float _smallest = 15;    // letters, before a text is cut off
    float scrollSpeed = 50;  // canvas units a second
    float pauseDuration = 1; // seconds at the end
    bool _breaks = false;    // into lines that all fit, so nothing has to move
    bool changepos = false;  // rests at its own place instead of the mask's middle
    Engine::Handle<Engine::SceneObject> _TargetEventTrigger; // has a `HoverScrollingHandler`
    Engine::Handle<Engine::SceneObject> _MaskObject;

    /// Once the label has its text and its place.
    void Initialize();
    /// After another text: `AdjustMaskRect`, then `ConfigureTextRectTransform`.
    void AdjustMaskRect() {}
    void ConfigureTextRectTransform();

    void PlayAnimation();
    void StopAnimation();

protected:
    void OnEnabled() override;

private:
    bool IsTooLong() const { return textComponent && _Textwidth > maskWidth; }
    void FitLetters();
    void SetupEventTrigger();
    void Rest();
    float EndOfPass() const;
    Engine::Routine ScrollText();
    Engine::Routine ScrollTextLoop();

    Engine::Handle<Engine::Label> textComponent;
    Engine::Handle<Engine::AnchoredRect> maskRectTransform;
    float maskWidth = 0, _Textwidthsizedelta = 0, _Textwidth = 0;
    float _authoredLetters = 0, _fittedSize = 0;
    Engine::Running _playing;
    Engine::Vector2 _initialPos{0}, _authoredPosition{0}, _authoredSize{0};
};
