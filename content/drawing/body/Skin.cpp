/*
 * Describes the skin as a field in space that is positive outside, and turns it into a mesh. The
 * head is built up in the skull's space by joining one feature after another to a thickened
 * braincase, and MakeSkin moves it onto the figure of the chosen sex.
 */
#include "content/drawing/body/Skin.h"

#include "content/drawing/body/Skull.h"

namespace Drawing {

float HeadSkin(vec3 p) {
    // Cheek, brow, lips and ear are measured from this point and so described for one side only;
    // what lies on the middle plane takes p itself.
    const vec3 left = OnLeft(p);
    float head = Braincase(p) - 0.75f;
    head = Join(head, Ellipsoid(p - vec3(0, -3.5f, 3.4f), {6.3f, 5.6f, 6.2f}), 2.0f);
    const float jaw = Ellipsoid(p - vec3(0, -8.6f, 3.6f), {5.1f, 4.4f, 5.4f});
    const float chin = Ellipsoid(p - vec3(0, -12.0f, 7.4f), {2.2f, 1.5f, 1.7f});
    head = Join(Join(head, jaw, 2.4f), chin, 1.8f);
    const float cheek = Ellipsoid(left - vec3(4.3f, -4.9f, 5.9f), {2.2f, 1.9f, 2.0f});
    const float brow = Rod(left, {1.0f, -1.1f, 8.6f}, {4.4f, -1.3f, 7.3f}, 0.75f);
    head = Join(Join(head, cheek, 1.8f), brow, 1.4f);
    const float nose = Rod(p, {0, -2.2f, 8.5f}, {0, -5.5f, 10.2f}, 0.55f, 0.95f);
    const float lips = Rod(left, {0, -8.9f, 8.9f}, {1.4f, -8.9f, 8.4f}, 0.9f);
    head = Join(Join(head, nose, 2.6f), lips, 1.8f);
    const vec3 ear = TurnX(TurnY(left - vec3(7.25f, -3.6f, -0.5f), 20), -8);
    return Join(head, Ellipsoid(ear, {0.75f, 2.7f, 1.6f}), 1.3f);
}

float HeadAndNeckSkin(vec3 p) {
    return Join(HeadSkin(p), Rod(p, {0, -8, -1.5f}, {0, -24, -3}, 5.6f, 6.0f), 2.2f);
}

Mesh MakeSkin(float cell, Sex sex) {
    // Subtracting HeadAt brings a point of the body into the space in which HeadSkin is written.
    const auto skin = [sex](vec3 p) { return Join(HeadSkin(p - HeadAt), Figure(p, sex), 2.2f); };
    return Polygonise(skin, {{-42, -1.5f, -17}, {42, 178, 20}}, cell, 3.0f);
}

} // namespace Drawing
