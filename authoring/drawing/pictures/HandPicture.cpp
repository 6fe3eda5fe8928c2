#include "authoring/drawing/pictures/HandPicture.h"

#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/HandSkin.h"
#include "authoring/drawing/pictures/Studio.h"
#include "authoring/drawing/pictures/Tissues.h"

namespace Drawing {

namespace {

Scene MakeMarkedHand() {
    Scene scene;
    for (const Part& part : MakeHand(0.05f)) {
        Material material = MaterialOf(part);
        material.grain = 5;
        if (part.id == "01620110") {
            material.color = Color(0x37B6A6);
            material.scattered = Color(0x7FF0E0);
            material.glow = material.color * 0.35f;
            material.spots = 0;
        }
        scene.Add(part.mesh, material);
    }
    scene.Close();
    return scene;
}

Image DrawHand(const View& view, const ImageSize& size) {
    static const Scene bones = MakeMarkedHand(), skin = MakeGlassScene(MakeHandSkin(0.10f));
    Image picture =
        OnCard(Render(bones, StudioLight(view.turn), view, size), RenderGlass(skin, {}, view, size));
    FadeOut(picture, 0.70f, 0.94f);
    return picture;
}

} // namespace

Image DrawQuiz(const ImageSize& size) { return DrawHand({18, 4, 14.2f, {-1.6f, 3.3f, 0}, 120}, size); }
Image DrawQuizFile(const ImageSize& size) { return DrawHand({18, 4, 9.0f, {0.1f, 1.6f, 0}, 120}, size); }

} // namespace Drawing
