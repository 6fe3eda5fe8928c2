/*
 * Each update shows the frame count modulo `norm` as the fill, with 300 from 0 to 299/300.
 */
#include "ui/services/LoadingAnimation.h"

#include "engine/SceneObject.h"

void LoadingAnimation::OnCreated() { image = Object().Get<Engine::Image>(); }

void LoadingAnimation::OnUpdate(float) {
    if (image && norm > 0)
        image->SetFillAmount(float(timer++ % unsigned(norm)) / float(norm));
}
