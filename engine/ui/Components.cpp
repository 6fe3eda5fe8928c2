/*
 * Makes each component type listed here known to templates in one call, those of the interface
 * along with cameras, meshes, movements, films and web views.
 */
#include "engine/ui/Components.h"

#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/Movement.h"
#include "engine/film/MovieCapture.h"
#include "engine/film/VideoPlayer.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Line.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/web/WebView.h"

namespace Engine {

void RegisterInterfaceComponents() {
    // Each type needs its header above, since the list names the class itself. Graphic is left
    // out: its Paint is pure virtual, so only kinds of it such as Image can be created.
    RegisterComponents<Camera, MeshRenderer, PointerHooks, Canvas, GroupFade, RectMask, Image, Label, Line,
                       LayoutElement, SizeFitter, HorizontalLayout, VerticalLayout, GridLayout, Button,
                       Toggle, ToggleGroup, Slider, Scrollbar, ScrollView, Dropdown, InputField, Animator,
                       MovementPlayer, MovieCapture, VideoPlayer, WebView>();
}

} // namespace Engine
