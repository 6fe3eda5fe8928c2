// A panel that shows what lies where it stands in a scanned volume.
#include "volume.glsl"

in vec3 inVolume;
out vec4 result;

void main() {
    vec4 color = colorOf(valueAt(inTexture(inVolume)));
    if (any(greaterThan(abs(inVolume), vec3(0.5))) || color.a < 0.01)
        discard;
    result = vec4(color.rgb, 1.0);
}
