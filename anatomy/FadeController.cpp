/*
 * Fades parts by overriding two material properties on their renderers. The public methods look a
 * part up by id, and FadeWhole hands its object, subparts and feature map regions to FadeObject.
 * Fading in is done there at once; fading out is queued in _running, which a single routine works
 * through frame by frame until it is empty.
 */
#include "anatomy/FadeController.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

void ShowWithOpacity(SceneObject& object, float opacity) {
    if (const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>()) {
        renderer->SetProperty("_EnableFade", 1.0f);
        renderer->SetProperty("_FadeColor", Vector4(1, 1, 1, opacity));
    }
}

// Clears the overrides instead of setting an opacity of 1, so nothing of the fade stays on the
// renderer.
void ShowSolid(SceneObject& object) {
    if (const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>()) {
        renderer->ClearProperty("_EnableFade");
        renderer->ClearProperty("_FadeColor");
    }
}

} // namespace

FadeController::FadeController() : _fadeAlpha(UIData()._FadeApha) {}

void FadeController::FadeObject(SceneObject& object, Fading fading, float from, float to) {
    // Must come before the test for In: otherwise a fade still running would make the object
    // see-through again on the next frame.
    std::erase_if(_running, [&](const Running& running) { return running.object == &object; });
    if (fading == Fading::In)
        return ShowSolid(object);
    _running.push_back({&object, from, to});
    if (!_isAdvancing)
        CoroutineInvoker::Instance()->Start(Advance(this));
}

Routine FadeController::Advance(Handle<FadeController> controller) {
    controller->_isAdvancing = true;
    // The controller may go while the routine waits for a frame, so its handle is tested on each
    // round.
    while (controller && !controller->_running.empty()) {
        for (Running& running : controller->_running) {
            running.seconds += Runtime::Current().FrameSeconds();
            // From 1 to 0.2, after 0.15 of 0.3 seconds, done is 0.5 and the opacity 0.6. The limit
            // of 1 keeps a long frame from overshooting.
            const float done = std::min(running.seconds / FADE_DURATION, 1.0f);
            if (running.object)
                ShowWithOpacity(*running.object, running.from + (running.to - running.from) * done);
        }
        // Erased after the drawing step, so that the target opacity has been shown before an entry
        // goes.
        std::erase_if(controller->_running, [](const Running& running) {
            return !running.object || running.seconds >= FADE_DURATION;
        });
        co_await NextFrame();
    }
    if (controller)
        controller->_isAdvancing = false;
}

void FadeController::FadeWhole(const PartState& part, Fading fading, float from, float to) {
    if (part._PartObject)
        FadeObject(*part._PartObject, fading, from, to);
    for (const Handle<SceneObject>& subpart : part._SubPartsObjects)
        if (subpart)
            FadeObject(*subpart, fading, from, to);
    if (const Handle<SceneObject> map = part.FeatureMapObject())
        for (const Handle<MeshRenderer>& region : map->FindAllInChildren<MeshRenderer>(Inactive::Include))
            FadeObject(region->Object(), fading, from, to);
}

void FadeController::FadeOutPart(const std::string& partId) {
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    if (!part || part->_Fade())
        return;
    // The flag is set even if the part has no object yet; FadeWhole passes over what is missing.
    part->SetFade(true);
    FadeWhole(*part, Fading::Out, part->_PartInfo()._FadeAlphaValue, _fadeAlpha);
}

void FadeController::FadeInPart(const std::string& partId) {
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    if (!part || !part->_Fade())
        return;
    part->SetFade(false);
    FadeWhole(*part, Fading::In, _fadeAlpha, part->_PartInfo()._FadeAlphaValue);
}

void FadeController::ForceFadeOutPart(const std::string& partId) {
    // Equal opacities make the first step show the final look. The part's flag is neither asked
    // nor changed.
    if (const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId))
        FadeWhole(*part, Fading::Out, _fadeAlpha, _fadeAlpha);
}

} // namespace Brantor::Anatomy
