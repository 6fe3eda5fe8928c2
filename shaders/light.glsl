// The light comes from the camera's side and turns with it. Colours are linear, with their strength.
const vec3 keyDirection = vec3(-0.5499, 0.6198, 0.5599);
const vec3 keyColor = vec3(0.9200, 0.8169, 0.6997);
const vec3 fillDirection = vec3(0.7814, 0.0601, 0.6211);
const vec3 fillColor = vec3(0.0993, 0.1217, 0.1509);
const vec3 rimDirection = vec3(0.5495, 0.5495, -0.6294);
const vec3 rimColor = vec3(0.5716, 0.6859, 0.8500);
const vec3 skyColor = vec3(0.1407, 0.1703, 0.2095);
const vec3 groundColor = vec3(0.0397, 0.0276, 0.0228);
