// What all that read a scanned volume have in common.
uniform sampler3D _DataTex; // from 0 to 1 over the volume's own values
uniform vec2 _DataRange;    // where those begin on the scale of the colours, and how long they are there
uniform sampler2D _TFTex;   // column i belongs to the value i / 511 of that scale

// From a place in the volume's box, whose sides are 1, into its textures. A series runs to the patient's left, and in
// our left-handed world that lies at -x.
vec3 inTexture(vec3 place) { return place * vec3(-1.0, 1.0, 1.0) + 0.5; }

float valueAt(vec3 inTexture) { return texture(_DataTex, inTexture).r * _DataRange.y + _DataRange.x; }

vec4 colorOf(float value) { return texture(_TFTex, vec2((value * 511.0 + 0.5) / 512.0, 0.5)); }
