#include "ultrasound_field.glsl"
