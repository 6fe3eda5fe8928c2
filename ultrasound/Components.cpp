#include "ultrasound/Components.h"

#include "engine/Template.h"
#include "ultrasound/UltrasoundVisualization.h"

void RegisterUltrasoundComponents() {
    Engine::RegisterComponents<Brantor::Ultrasound::UltrasoundVisualization>();
}
