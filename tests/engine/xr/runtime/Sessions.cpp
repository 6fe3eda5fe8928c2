/*
 * Plays the headset's side of a session: it makes instances and sessions, moves the session's
 * state, runs the frame loop and hands out swapchains. What the simulated user does is read from
 * TheHeadset, and the picture and frame count are written back there. The state moves on when the
 * program polls for events, and on most steps only after a finished frame, so polling and drawing
 * have to alternate. Frames are awaited, begun and ended in turn; images are acquired, awaited and
 * released. What the program makes lives in the deques of objects, where appending moves nothing,
 * so a handle can be a plain pointer.
 */
#include "tests/engine/xr/runtime/Objects.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

using Engine::Pose;
using Use = SimulatedHeadset::Use;

namespace {

constexpr std::uint32_t EyeWidth = 320, EyeHeight = 320;

// Event has to be a plain structure no larger than XrEventDataBuffer, as its bytes are copied over
// the front of one. The rest stays zero.
template <class Event> void Queue(const Event& event) {
    XrEventDataBuffer buffer{};
    std::memcpy(static_cast<void*>(&buffer), &event, sizeof event);
    objects.events.push_back(buffer);
}

// The state changes at once, while the program learns of it only when it polls the queued event.
void Enter(XrSession session, XrSessionState state) {
    session->state = state;
    Queue(XrEventDataSessionStateChanged{XR_TYPE_EVENT_DATA_SESSION_STATE_CHANGED, nullptr, session, state,
                                         objects.Now()});
}

/// One step towards what the user does with it. Between READY and FOCUSED each step takes a frame, as with a
/// real one.
void Step(XrSession session) {
    const bool isClosed = TheHeadset.isClosedByUser;
    // The comparisons below rest on the order of OpenXR's values: IDLE 1, READY 2, SYNCHRONIZED 3,
    // VISIBLE 4, FOCUSED 5, and STOPPING, LOSS_PENDING and EXITING above them.
    const XrSessionState wanted = isClosed || TheHeadset.use == Use::TakenOff ? XR_SESSION_STATE_IDLE
                                  : TheHeadset.use == Use::UnderItsMenu       ? XR_SESSION_STATE_VISIBLE
                                                                              : XR_SESSION_STATE_FOCUSED;
    const XrSessionState now = session->state;
    // Loss goes before anything the user wants. With isLost set, PollEvent takes no more steps;
    // otherwise it would queue this same event on every poll.
    if (!TheHeadset.isConnected) {
        session->isLost = true;
        return Enter(session, XR_SESSION_STATE_LOSS_PENDING);
    }
    // A closed session wants IDLE and is there already, so without this case it would never get to
    // EXITING.
    if (now == XR_SESSION_STATE_IDLE && isClosed)
        return Enter(session, XR_SESSION_STATE_EXITING);
    // This step can't wait for a frame, because frames need a running session and BeginSession
    // needs READY.
    if (now == XR_SESSION_STATE_IDLE && wanted != now)
        return Enter(session, XR_SESSION_STATE_READY);
    // The exchange comes first so that a frame is used up even when there is nowhere to go; an old
    // frame can't pay for a later step. STOPPING is left to EndSession.
    if (!std::exchange(session->hasFrame, false) || now > XR_SESSION_STATE_FOCUSED || now == wanted)
        return;
    // The way down doesn't pass through READY again. Taking off a focused headset gives 5, 4, 3
    // and then STOPPING, one finished frame for each change.
    if (wanted < now && now <= XR_SESSION_STATE_SYNCHRONIZED)
        return Enter(session, XR_SESSION_STATE_STOPPING);
    // From READY to FOCUSED this takes three frames: 2 to 3, 3 to 4 and 4 to 5.
    Enter(session, XrSessionState(now + (wanted > now ? 1 : -1)));
}

// Both the listing and the check in CreateInstance use this table. The headless extension has to
// be in it, because the layer adds that name to what the program enables.
constexpr std::pair<const char*, std::uint32_t> Extensions[] = {
    {XR_KHR_OPENGL_ES_ENABLE_EXTENSION_NAME, XR_KHR_opengl_es_enable_SPEC_VERSION},
    {XR_MNDX_EGL_ENABLE_EXTENSION_NAME, XR_MNDX_egl_enable_SPEC_VERSION},
    {XR_EXT_HAND_TRACKING_EXTENSION_NAME, XR_EXT_hand_tracking_SPEC_VERSION},
    {XR_MND_HEADLESS_EXTENSION_NAME, XR_MND_headless_SPEC_VERSION}};

XrResult EnumerateExtensions(const char*, std::uint32_t capacity, std::uint32_t* count,
                             XrExtensionProperties* out) {
    return List(std::size(Extensions), capacity, count, [&](std::size_t i) {
        std::strcpy(out[i].extensionName, Extensions[i].first);
        out[i].extensionVersion = Extensions[i].second;
    });
}

XrResult CreateInstance(const XrInstanceCreateInfo* info, XrInstance* instance) {
    // The names are checked before anything is reset, so a refused call leaves the previous
    // instance's objects as they were.
    for (std::uint32_t i = 0; i < info->enabledExtensionCount; ++i) {
        if (std::ranges::none_of(Extensions, [&](const auto& known) {
                return std::strcmp(known.first, info->enabledExtensionNames[i]) == 0;
            }))
            return XR_ERROR_EXTENSION_NOT_PRESENT;
    }
    // Handles from the previous instance dangle from here on. The frame counter, and with it the
    // clock, starts again; hiddenBinding isn't part of objects and stays.
    objects = {};
    *instance = &objects.instance;
    return XR_SUCCESS;
}

XrResult DestroyInstance(XrInstance) { return XR_SUCCESS; }

XrResult GetInstanceProperties(XrInstance, XrInstanceProperties* out) {
    std::strcpy(out->runtimeName, "Simulated headset");
    out->runtimeVersion = XR_MAKE_VERSION(1, 0, 0);
    return XR_SUCCESS;
}

XrResult PollEvent(XrInstance, XrEventDataBuffer* event) {
    // Steps only when nothing is queued, and once at most, so no state is skipped. With the
    // headset worn, the first polls after CreateSession give IDLE, then READY, then nothing until
    // a frame has ended.
    if (objects.events.empty() && objects.session && !objects.session->isLost)
        Step(objects.session);
    if (objects.events.empty())
        return XR_EVENT_UNAVAILABLE;
    *event = objects.events.front();
    objects.events.pop_front();
    return XR_SUCCESS;
}

XrResult ResultToString(XrInstance, XrResult value, char out[XR_MAX_RESULT_STRING_SIZE]) {
    std::strcpy(out, std::to_string(value).c_str());
    return XR_SUCCESS;
}

XrResult StructureTypeToString(XrInstance, XrStructureType value, char out[XR_MAX_STRUCTURE_NAME_SIZE]) {
    std::strcpy(out, std::to_string(value).c_str());
    return XR_SUCCESS;
}

XrResult GetSystem(XrInstance, const XrSystemGetInfo* info, XrSystemId* system) {
    if (info->formFactor != XR_FORM_FACTOR_HEAD_MOUNTED_DISPLAY)
        return XR_ERROR_FORM_FACTOR_UNSUPPORTED;
    *system = 1;
    return TheHeadset.isConnected ? XR_SUCCESS : XR_ERROR_FORM_FACTOR_UNAVAILABLE;
}

XrResult EnumerateViews(XrInstance, XrSystemId, XrViewConfigurationType, std::uint32_t capacity,
                        std::uint32_t* count, XrViewConfigurationView* out) {
    return List(2, capacity, count, [&](std::size_t i) {
        // The caller's type and next are put back, as the assignment replaces the whole structure.
        // Then come recommended and largest width, the same for height, and recommended and
        // largest sample count.
        out[i] = {out[i].type, out[i].next, EyeWidth, 4096, EyeHeight, 4096, 1, 4};
    });
}

XrResult EnumerateBlendModes(XrInstance, XrSystemId, XrViewConfigurationType, std::uint32_t capacity,
                             std::uint32_t* count, XrEnvironmentBlendMode* out) {
    constexpr XrEnvironmentBlendMode Modes[] = {XR_ENVIRONMENT_BLEND_MODE_OPAQUE,
                                                XR_ENVIRONMENT_BLEND_MODE_ALPHA_BLEND};
    // OPAQUE stands first, so a count of 1 leaves out just the blending with the room.
    return List(TheHeadset.canShowRoom ? 2 : 1, capacity, count, [&](std::size_t i) { out[i] = Modes[i]; });
}

XrResult GetRequirements(XrInstance, XrSystemId, XrGraphicsRequirementsOpenGLESKHR* out) {
    objects.hasAskedRequirements = true;
    out->minApiVersionSupported = XR_MAKE_VERSION(3, 0, 0);
    out->maxApiVersionSupported = XR_MAKE_VERSION(3, 2, 0);
    return XR_SUCCESS;
}

XrResult CreateSession(XrInstance, const XrSessionCreateInfo* info, XrSession* session) {
    const auto* shown = FindIn<XrGraphicsBindingEGLMNDX>(info->next, XR_TYPE_GRAPHICS_BINDING_EGL_MNDX);
    // A binding in the chain wins. The saved one serves when the layer has taken it out on the way
    // here.
    const XrGraphicsBindingEGLMNDX binding = shown ? *shown : hiddenBinding;
    if (!objects.hasAskedRequirements)
        return XR_ERROR_GRAPHICS_REQUIREMENTS_CALL_MISSING;
    if (!binding.getProcAddress || !binding.display || !binding.config || !binding.context)
        return XR_ERROR_GRAPHICS_DEVICE_INVALID;
    *session = objects.session = &objects.sessions.emplace_back(XrSession_T{binding});
    Enter(*session, XR_SESSION_STATE_IDLE);
    return XR_SUCCESS;
}

// Zeroing the names makes a second call harmless, since glDeleteTextures ignores 0. DestroySession
// relies on that: it also goes over swapchains that the program has destroyed already.
void Free(XrSwapchain_T& swapchain) {
    glDeleteTextures(GLsizei(swapchain.images.size()), swapchain.images.data());
    swapchain.images = {};
}

XrResult DestroySession(XrSession) {
    std::ranges::for_each(objects.swapchains, Free);
    // Ends the stepping in PollEvent; events already queued can still be fetched.
    objects.session = nullptr;
    for (XrActionSet_T& set : objects.sets)
        set.isAttached = false;
    return XR_SUCCESS;
}

XrResult BeginSession(XrSession session, const XrSessionBeginInfo*) {
    // Being READY isn't enough to tell why a call is refused, so isRunning picks the error: begun
    // already, or too early.
    if (session->state != XR_SESSION_STATE_READY)
        return session->isRunning ? XR_ERROR_SESSION_RUNNING : XR_ERROR_SESSION_NOT_READY;
    session->isRunning = true;
    return XR_SUCCESS;
}

XrResult EndSession(XrSession session) {
    if (session->state != XR_SESSION_STATE_STOPPING)
        return session->isRunning ? XR_ERROR_SESSION_NOT_STOPPING : XR_ERROR_SESSION_NOT_RUNNING;
    session->isRunning = false;
    session->frame = XrSession_T::Idle;
    TheHeadset.shown = SimulatedHeadset::Shown::Nothing;
    // From IDLE the next poll leads on to READY if the headset is worn again, or to EXITING if the
    // user has closed the program.
    Enter(session, XR_SESSION_STATE_IDLE);
    return XR_SUCCESS;
}

XrResult WaitFrame(XrSession session, const XrFrameWaitInfo*, XrFrameState* out) {
    if (session->isLost)
        return XR_ERROR_SESSION_LOST;
    if (!session->isRunning)
        return XR_ERROR_SESSION_NOT_RUNNING;
    if (session->frame == XrSession_T::Awaited)
        return XR_ERROR_CALL_ORDER_INVALID; // a real one would wait here for ever
    session->frame = XrSession_T::Awaited;
    // The clock moves only here, by 11,111,111 ns a frame, about 90 frames a second. The first
    // frame's time is 1,011,111,111, and it holds until the next wait.
    ++objects.frame;
    out->predictedDisplayTime = objects.Now();
    out->predictedDisplayPeriod = 11'111'111;
    // In READY and SYNCHRONIZED the program needn't draw, but it must still end its frames, or
    // Step won't go further.
    out->shouldRender =
        session->state == XR_SESSION_STATE_VISIBLE || session->state == XR_SESSION_STATE_FOCUSED;
    return XR_SUCCESS;
}

XrResult BeginFrame(XrSession session, const XrFrameBeginInfo*) {
    if (session->isLost)
        return XR_ERROR_SESSION_LOST;
    if (session->frame != XrSession_T::Awaited)
        return XR_ERROR_CALL_ORDER_INVALID;
    session->frame = XrSession_T::Begun;
    return XR_SUCCESS;
}

XrResult Check(const XrCompositionLayerProjection& layer) {
    if (layer.type != XR_TYPE_COMPOSITION_LAYER_PROJECTION || layer.viewCount != 2)
        return XR_ERROR_LAYER_INVALID;
    for (const auto* view = layer.views; view != layer.views + 2; ++view) {
        const auto& [swapchain, rect, index] = view->subImage;
        // A rotation must have unit length to within 0.01: 0.995 passes, 0.98 doesn't.
        if (std::abs(glm::length(FromXr(view->pose).rotation) - 1) > 0.01f)
            return XR_ERROR_POSE_INVALID;
        // Negative values are refused first, because the casts to unsigned would turn them into
        // huge ones. In an image 320 wide, offset 160 with extent 160 just fits; 161 doesn't.
        if (rect.offset.x < 0 || rect.offset.y < 0 || rect.extent.width <= 0 || rect.extent.height <= 0 ||
            std::uint32_t(rect.offset.x + rect.extent.width) > swapchain->info.width ||
            std::uint32_t(rect.offset.y + rect.extent.height) > swapchain->info.height)
            return XR_ERROR_SWAPCHAIN_RECT_INVALID;
        // shown is -1 until an image has been released, and TakePicture uses it as an index. The
        // textures are plain 2D ones, so 0 is the only array index.
        if (swapchain->shown < 0 || index != 0)
            return XR_ERROR_LAYER_INVALID;
    }
    return XR_SUCCESS;
}

// Copies the whole image released last, not just the rectangle of the view, as four bytes a pixel:
// 409,600 for 320 by 320. Rows run from the bottom up, as OpenGL reads them. Check must have
// passed the layer first.
void TakePicture(const XrSwapchain_T& swapchain) {
    TheHeadset.width = int(swapchain.info.width);
    TheHeadset.height = int(swapchain.info.height);
    TheHeadset.pixels.resize(std::size_t(TheHeadset.width) * std::size_t(TheHeadset.height) * 4);
    GLint before = 0;
    // This runs in the program's own context, so its read framebuffer is noted here and bound
    // again afterwards.
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
    GLuint framebuffer = 0;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                           swapchain.images[std::size_t(swapchain.shown)], 0);
    glReadPixels(0, 0, TheHeadset.width, TheHeadset.height, GL_RGBA, GL_UNSIGNED_BYTE,
                 TheHeadset.pixels.data());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(before));
    glDeleteFramebuffers(1, &framebuffer);
}

/// Takes what the program needs: one layer with both eyes, or none.
XrResult EndFrame(XrSession session, const XrFrameEndInfo* info) {
    using Shown = SimulatedHeadset::Shown;
    if (session->isLost)
        return XR_ERROR_SESSION_LOST;
    if (session->frame != XrSession_T::Begun)
        return XR_ERROR_CALL_ORDER_INVALID;
    // Must be exactly the time that the last WaitFrame predicted; the clock hasn't moved since.
    if (info->displayTime != objects.Now())
        return XR_ERROR_TIME_INVALID;
    const bool seesRoom = info->environmentBlendMode == XR_ENVIRONMENT_BLEND_MODE_ALPHA_BLEND;
    if (info->environmentBlendMode == XR_ENVIRONMENT_BLEND_MODE_ADDITIVE ||
        (seesRoom && !TheHeadset.canShowRoom))
        return XR_ERROR_ENVIRONMENT_BLEND_MODE_UNSUPPORTED;
    // An error in here returns with the frame still Begun, so the program can end it again with
    // better layers.
    for (std::uint32_t i = 0; i < info->layerCount; ++i) {
        const auto& layer = *reinterpret_cast<const XrCompositionLayerProjection*>(info->layers[i]);
        if (const XrResult result = Check(layer); result != XR_SUCCESS)
            return result;
        if (TheHeadset.takesPicture)
            TakePicture(*layer.views[0].subImage.swapchain);
    }
    TheHeadset.shown = info->layerCount == 0 ? Shown::Nothing : seesRoom ? Shown::OverRoom : Shown::Alone;
    ++TheHeadset.frames;
    session->frame = XrSession_T::Idle;
    // Step uses this up at a later poll to move the state by one.
    session->hasFrame = true;
    return XR_SUCCESS;
}

XrResult LocateViews(XrSession session, const XrViewLocateInfo* info, XrViewState* state,
                     std::uint32_t capacity, std::uint32_t* count, XrView* out) {
    if (session->isLost)
        return XR_ERROR_SESSION_LOST;
    state->viewStateFlags = FlagsOf(TheHeadset.head.tracking); // the bits are the same
    // Turns the head's pose from the floor's terms into the space's. With the head at height 1.6
    // and an unturned space at 1.0, the result has height 0.6.
    const Pose pose = Inverse(Locate(*info->space).pose) * TheHeadset.head.pose;
    return List(2, capacity, count, [&](std::size_t i) {
        // Angles are in radians and distances in metres, so the eyes are 64 mm apart. Each sees
        // further outwards than towards the nose: the left from -0.85 to 0.75, the right from
        // -0.75 to 0.85.
        constexpr float Inner = 0.75f, Outer = 0.85f, HalfApart = 0.032f;
        out[i].pose = ToXr(pose * Pose{{i == 0 ? -HalfApart : HalfApart, 0, 0}});
        out[i].fov = {i == 0 ? -Outer : -Inner, i == 0 ? Inner : Outer, 0.8f, -0.85f};
    });
}

XrResult EnumerateFormats(XrSession, std::uint32_t capacity, std::uint32_t* count, std::int64_t* out) {
    return List(1, capacity, count, [&](std::size_t) { *out = GL_SRGB8_ALPHA8; });
}

XrResult CreateSwapchain(XrSession, const XrSwapchainCreateInfo* info, XrSwapchain* swapchain) {
    if (info->format != GL_SRGB8_ALPHA8)
        return XR_ERROR_SWAPCHAIN_FORMAT_UNSUPPORTED;
    XrSwapchain_T& made = objects.swapchains.emplace_back(XrSwapchain_T{*info});
    // Making textures changes the program's binding, which is put back after the loop.
    GLint before = 0;
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &before);
    glGenTextures(GLsizei(made.images.size()), made.images.data());
    for (const GLuint image : made.images) {
        glBindTexture(GL_TEXTURE_2D, image);
        // Storage of a fixed size with a single level, in the one format that EnumerateFormats
        // offers.
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_SRGB8_ALPHA8, GLsizei(info->width), GLsizei(info->height));
    }
    glBindTexture(GL_TEXTURE_2D, GLuint(before));
    *swapchain = &made;
    return XR_SUCCESS;
}

XrResult DestroySwapchain(XrSwapchain swapchain) {
    Free(*swapchain);
    return XR_SUCCESS;
}

XrResult EnumerateImages(XrSwapchain swapchain, std::uint32_t capacity, std::uint32_t* count,
                         XrSwapchainImageBaseHeader* out) {
    return List(swapchain->images.size(), capacity, count, [&](std::size_t i) {
        // Only the name is written. The type stays as the caller set it, which the layer's
        // renaming there and back depends on.
        reinterpret_cast<XrSwapchainImageOpenGLESKHR*>(out)[i].image = swapchain->images[i];
    });
}

XrResult AcquireImage(XrSwapchain swapchain, const XrSwapchainImageAcquireInfo*, std::uint32_t* index) {
    // Only one image can be out at a time. The index is handed out here, but next doesn't move
    // before ReleaseImage.
    if (std::exchange(swapchain->state, XrSwapchain_T::Acquired) != XrSwapchain_T::Free)
        return XR_ERROR_CALL_ORDER_INVALID;
    *index = swapchain->next;
    return XR_SUCCESS;
}

XrResult WaitImage(XrSwapchain swapchain, const XrSwapchainImageWaitInfo*) {
    return std::exchange(swapchain->state, XrSwapchain_T::Awaited) == XrSwapchain_T::Acquired
               ? XR_SUCCESS
               : XR_ERROR_CALL_ORDER_INVALID;
}

XrResult ReleaseImage(XrSwapchain swapchain, const XrSwapchainImageReleaseInfo*) {
    if (std::exchange(swapchain->state, XrSwapchain_T::Free) != XrSwapchain_T::Awaited)
        return XR_ERROR_CALL_ORDER_INVALID;
    // The old index becomes the one to show and next goes round the three images: releasing 2
    // gives shown 2 and next 0.
    swapchain->shown = int(std::exchange(swapchain->next, (swapchain->next + 1) % swapchain->images.size()));
    return XR_SUCCESS;
}

} // namespace

const Functions& SessionFunctions() {
// The inner static_cast lets the compiler compare each function with OpenXR's type for it. The
// reinterpret_cast alone would accept a wrong signature, and that would show only when called.
#define X(name, own) {#name, reinterpret_cast<PFN_xrVoidFunction>(static_cast<PFN_##name>(own))}
    static const Functions functions = {X(xrEnumerateInstanceExtensionProperties, EnumerateExtensions),
                                        X(xrCreateInstance, CreateInstance),
                                        X(xrDestroyInstance, DestroyInstance),
                                        X(xrGetInstanceProperties, GetInstanceProperties),
                                        X(xrPollEvent, PollEvent),
                                        X(xrResultToString, ResultToString),
                                        X(xrStructureTypeToString, StructureTypeToString),
                                        X(xrGetSystem, GetSystem),
                                        X(xrEnumerateViewConfigurationViews, EnumerateViews),
                                        X(xrEnumerateEnvironmentBlendModes, EnumerateBlendModes),
                                        X(xrGetOpenGLESGraphicsRequirementsKHR, GetRequirements),
                                        X(xrCreateSession, CreateSession),
                                        X(xrDestroySession, DestroySession),
                                        X(xrBeginSession, BeginSession),
                                        X(xrEndSession, EndSession),
                                        X(xrWaitFrame, WaitFrame),
                                        X(xrBeginFrame, BeginFrame),
                                        X(xrEndFrame, EndFrame),
                                        X(xrLocateViews, LocateViews),
                                        X(xrEnumerateSwapchainFormats, EnumerateFormats),
                                        X(xrCreateSwapchain, CreateSwapchain),
                                        X(xrDestroySwapchain, DestroySwapchain),
                                        X(xrEnumerateSwapchainImages, EnumerateImages),
                                        X(xrAcquireSwapchainImage, AcquireImage),
                                        X(xrWaitSwapchainImage, WaitImage),
                                        X(xrReleaseSwapchainImage, ReleaseImage)};
#undef X
    return functions;
}
