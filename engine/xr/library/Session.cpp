// OpenXR's header for graphics needs the types of this one.
#include <EGL/egl.h>

#define XR_USE_PLATFORM_EGL
#define XR_USE_GRAPHICS_API_OPENGL_ES
#include "engine/xr/library/Session.h"

#include "engine/Pacer.h"
#include "engine/xr/library/HeadsetLibrary.h"

#include <glm/gtc/matrix_transform.hpp>
#include <openxr/openxr_platform.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <vector>

namespace Engine::OpenXr {

namespace {

constexpr XrViewConfigurationType BothEyes = XR_VIEW_CONFIGURATION_TYPE_PRIMARY_STEREO;

// Can be asked before there is an instance, which is why it serves to choose what the instance is
// made with. Each entry needs its type set before the second call.
std::vector<XrExtensionProperties> OfferedExtensions() {
    std::uint32_t count = 0;
    NEED(xrEnumerateInstanceExtensionProperties(nullptr, 0, &count, nullptr));
    std::vector<XrExtensionProperties> offered(count, {XR_TYPE_EXTENSION_PROPERTIES});
    NEED(xrEnumerateInstanceExtensionProperties(nullptr, count, &count, offered.data()));
    return offered;
}

/// From the eye's own space, which looks along z.
Matrix4 ProjectionOf(const XrFovf& view) {
    // The four angles differ, as each eye sees further outwards than towards the nose; those to
    // the left and down are usually negative. An angle of -45 degrees puts the left edge at 0.05 *
    // tan(-45°) = -0.05 on the near plane.
    constexpr float Near = 0.05f, Far = 1000;
    // GLM's own one for that is only right in the middle of the picture.
    const Matrix4 backwards =
        glm::frustumRH_NO(Near * std::tan(view.angleLeft), Near * std::tan(view.angleRight),
                          Near * std::tan(view.angleDown), Near * std::tan(view.angleUp), Near, Far);
    // The frustum expects things in front at negative z, but FromDevice() has turned z round. A
    // point at z = 2 therefore becomes -2 before it is projected.
    return glm::scale(backwards, Vector3(1, 1, -1));
}

/// The headset's own pace, as long as it wants pictures.
class HeadsetPacer : public Pacer {
public:
    explicit HeadsetPacer(Headset& headset) : _headset(headset) {}

    double Now() const override {
        return std::chrono::duration<double>(Clock::now().time_since_epoch()).count();
    }
    // The headset blocks until it wants the next frame. When it isn't running nothing would block,
    // so the loop is held to about 60 rounds a second by sleeping until 16 ms after the last one
    // began.
    void WaitForFrame() override {
        if (!_headset.WaitForFrame())
            std::this_thread::sleep_until(_begun + std::chrono::milliseconds(16));
        _begun = Clock::now();
    }
    // Each call that answers true has slept for 1 ms, so a caller may ask in a loop without
    // keeping the processor busy. Once more than 5 ms of the frame are gone it answers false,
    // which leaves about 3 of 8 ms for drawing.
    bool HasTimeBetween() override {
        constexpr std::chrono::milliseconds Pause(1), Enough(5); // of the shortest usual frame, 8
        if (Clock::now() - _begun > Enough)
            return false;
        std::this_thread::sleep_for(Pause);
        return true;
    }

private:
    using Clock = std::chrono::steady_clock;
    Headset& _headset;
    Clock::time_point _begun = Clock::now();
};

} // namespace

Headset::Instance::Instance() {
    // The last argument keeps a value that the user has set already.
    setenv("XR_LOADER_DEBUG", "none", 0); // it writes to the standard error; what it answers says enough
    std::vector<const char*> extensions = {XR_KHR_OPENGL_ES_ENABLE_EXTENSION_NAME,
                                           XR_MNDX_EGL_ENABLE_EXTENSION_NAME};
    // An instance can't be made with an extension that isn't offered, so the optional one is
    // looked for first. The two for graphics are indispensable: without them xrCreateInstance()
    // fails and the constructor throws.
    hasHandTracking = std::ranges::any_of(OfferedExtensions(), [](const XrExtensionProperties& extension) {
        return std::strcmp(extension.extensionName, XR_EXT_HAND_TRACKING_EXTENSION_NAME) == 0;
    });
    if (hasHandTracking)
        extensions.push_back(XR_EXT_HAND_TRACKING_EXTENSION_NAME);
    XrInstanceCreateInfo info{XR_TYPE_INSTANCE_CREATE_INFO};
    std::strcpy(info.applicationInfo.applicationName, "Vitrane");
    info.applicationInfo.apiVersion = XR_CURRENT_API_VERSION;
    info.enabledExtensionCount = std::uint32_t(extensions.size());
    info.enabledExtensionNames = extensions.data();
    NEED(xrCreateInstance(&info, &handle));
}

Headset::Instance::~Instance() { xrDestroyInstance(handle); }

// Both members take the instance's handle, so `_instance` has to be declared before them in the
// class.
Headset::Headset() : _controllers(_instance.handle), _fingers(_instance.handle, _instance.hasHandTracking) {}

// The session is closed while the instance still exists, as members are destroyed after this body.
// The GL context must still be current, for the framebuffer's sake.
Headset::~Headset() { CloseSession(); }

// Has to be called regularly, even while no headset is in use: here events are taken, and they
// alone start and stop the session. A new session isn't running at once; that waits for its READY
// event in a later call.
bool Headset::IsThere() {
    During([this] { TakeEvents(); });
    if (!_session && !_hasQuit)
        Connect();
    return _isRunning; // else it lies on the desk, and the user sits before the screen
}

void Headset::TakeEvents() {
    XrEventDataBuffer event{XR_TYPE_EVENT_DATA_BUFFER};
    // Empties the queue. An empty one is answered with XR_EVENT_UNAVAILABLE, which is a success
    // code too, hence the comparison with XR_SUCCESS itself.
    while (xrPollEvent(_instance.handle, &event) == XR_SUCCESS) {
        if (event.type == XR_TYPE_EVENT_DATA_INSTANCE_LOSS_PENDING)
            throw std::runtime_error("The headset's software has ended");
        if (event.type == XR_TYPE_EVENT_DATA_SESSION_STATE_CHANGED) {
            const auto& change = reinterpret_cast<const XrEventDataSessionStateChanged&>(event);
            if (change.session == _session) // others have ended
                TakeState(change.state);
        }
        // The floor's origin will move at that time, for instance when the user recentres the
        // view. Update() compares it with the time of the frame.
        if (event.type == XR_TYPE_EVENT_DATA_REFERENCE_SPACE_CHANGE_PENDING)
            _turnsAt = reinterpret_cast<const XrEventDataReferenceSpaceChangePending&>(event).changeTime;
        event = {XR_TYPE_EVENT_DATA_BUFFER}; // the last one has changed its type
    }
}

// Follows the session's life as OpenXR dictates it: it may begin when READY and must be ended when
// STOPPING, yet the same session can become READY again. VISIBLE and FOCUSED need no action; they
// are kept in `_state` for Update().
void Headset::TakeState(XrSessionState state) {
    _state = state;
    const XrSessionBeginInfo begin{XR_TYPE_SESSION_BEGIN_INFO, nullptr, BothEyes};
    switch (state) {
    case XR_SESSION_STATE_READY:
        NEED(xrBeginSession(_session, &begin));
        _isRunning = true;
        return;
    case XR_SESSION_STATE_STOPPING: // taken off; it is ready again when it is put on
        // The flags change before the call that may throw, so that no frame is waited for or ended
        // in a session that has stopped.
        _isRunning = false;
        _frame = Frame::None;
        NEED(xrEndSession(_session));
        return;
    case XR_SESSION_STATE_EXITING:
        // Keeps IsThere() from connecting again after the user has quit. After LOSS_PENDING it
        // does search for a headset again.
        _hasQuit = true;
        return CloseSession();
    case XR_SESSION_STATE_LOSS_PENDING:
        return CloseSession();
    default:
        return;
    }
}

/// Asking takes time, so it is done now and then.
void Headset::Connect() {
    const auto now = std::chrono::steady_clock::now();
    if (now < _nextSearch)
        return;
    // Set before asking, so that a search that fails also counts and the next comes a second later
    // at the earliest.
    _nextSearch = now + std::chrono::seconds(1);
    const XrSystemGetInfo form{XR_TYPE_SYSTEM_GET_INFO, nullptr, XR_FORM_FACTOR_HEAD_MOUNTED_DISPLAY};
    const XrResult found = xrGetSystem(_instance.handle, &form, &_system);
    // The software knows headsets but none is connected now, so the search goes on later. Other
    // errors are thrown by Need().
    if (found == XR_ERROR_FORM_FACTOR_UNAVAILABLE)
        return;
    Need(found, "xrGetSystem");
    During([this] { OpenSession(); });
}

// Has to run on the thread where the program's GL context is current, since that context is given
// to OpenXR. `_session` must exist before the spaces, controllers, fingers and pictures, which are
// all made from it.
void Headset::OpenSession() {
    PFN_xrGetOpenGLESGraphicsRequirementsKHR getRequirements = nullptr;
    NEED(xrGetInstanceProcAddr(_instance.handle, "xrGetOpenGLESGraphicsRequirementsKHR",
                               reinterpret_cast<PFN_xrVoidFunction*>(&getRequirements)));
    XrGraphicsRequirementsOpenGLESKHR requirements{XR_TYPE_GRAPHICS_REQUIREMENTS_OPENGL_ES_KHR};
    NEED(getRequirements(_instance.handle, _system, &requirements)); // else the session is refused

    XrGraphicsBindingEGLMNDX binding{XR_TYPE_GRAPHICS_BINDING_EGL_MNDX};
    binding.getProcAddress = reinterpret_cast<decltype(binding.getProcAddress)>(eglGetProcAddress);
    binding.display = eglGetCurrentDisplay();
    binding.context = eglGetCurrentContext();
    EGLint id = 0, count = 0;
    // OpenXR also wants the configuration of the context, which EGL tells only as a number.
    // Choosing by that number ignores other attributes and finds the one configuration that has
    // it.
    eglQueryContext(binding.display, binding.context, EGL_CONFIG_ID, &id);
    const EGLint sameId[] = {EGL_CONFIG_ID, id, EGL_NONE};
    eglChooseConfig(binding.display, sameId, &binding.config, 1, &count);
    const XrSessionCreateInfo info{XR_TYPE_SESSION_CREATE_INFO, &binding, 0, _system};
    const EGLSurface draw = eglGetCurrentSurface(EGL_DRAW), read = eglGetCurrentSurface(EGL_READ);
    NEED(xrCreateSession(_instance.handle, &info, &_session));
    eglMakeCurrent(binding.display, draw, read, binding.context); // some leave another one

    std::uint32_t spaceCount = 0;
    NEED(xrEnumerateReferenceSpaces(_session, 0, &spaceCount, nullptr));
    std::vector<XrReferenceSpaceType> spaces(spaceCount);
    NEED(xrEnumerateReferenceSpaces(_session, spaceCount, &spaceCount, spaces.data()));
    // Without a known floor, the origin is where the eyes were at the start.
    const bool hasFloor = std::ranges::find(spaces, XR_REFERENCE_SPACE_TYPE_STAGE) != spaces.end();
    // The local space has its origin at the eyes, so the floor is put 1.6 m below it. Eyes at
    // height 0 there are at 1.6 in `_floor`, as they would be above a real floor.
    constexpr float EyeHeight = 1.6f;
    const XrReferenceSpaceCreateInfo floor{XR_TYPE_REFERENCE_SPACE_CREATE_INFO,
                                           nullptr,
                                           hasFloor ? XR_REFERENCE_SPACE_TYPE_STAGE
                                                    : XR_REFERENCE_SPACE_TYPE_LOCAL,
                                           {{0, 0, 0, 1}, {0, hasFloor ? 0 : -EyeHeight, 0}}};
    const XrReferenceSpaceCreateInfo head{XR_TYPE_REFERENCE_SPACE_CREATE_INFO, nullptr,
                                          XR_REFERENCE_SPACE_TYPE_VIEW, Origin};
    NEED(xrCreateReferenceSpace(_session, &floor, &_floor));
    NEED(xrCreateReferenceSpace(_session, &head, &_head));

    std::uint32_t modeCount = 0;
    NEED(xrEnumerateEnvironmentBlendModes(_instance.handle, _system, BothEyes, 0, &modeCount, nullptr));
    std::vector<XrEnvironmentBlendMode> modes(modeCount);
    NEED(xrEnumerateEnvironmentBlendModes(_instance.handle, _system, BothEyes, modeCount, &modeCount,
                                          modes.data()));
    // OpenXR lists at least one mode, and the one the headset prefers comes first.
    _usualMode = modes.front();
    _surroundings.reset();
    if (std::ranges::find(modes, XR_ENVIRONMENT_BLEND_MODE_ALPHA_BLEND) != modes.end())
        _surroundings = XR_ENVIRONMENT_BLEND_MODE_ALPHA_BLEND;

    _controllers.BeginSession(_session);
    _fingers.BeginSession(_session);
    _pictures.BeginSession(_instance.handle, _system, _session);
}

/// And with it spaces, hand trackers and pictures.
void Headset::CloseSession() {
    // Without a session there is nothing to do, so it may be called repeatedly. The controllers
    // need no call here: their actions belong to the instance, and BeginSession() replaces their
    // spaces.
    if (!_session)
        return;
    xrDestroySession(std::exchange(_session, XR_NULL_HANDLE));
    _fingers.EndSession();
    _pictures.EndSession();
    _isRunning = _isHeadSeen = false;
    _frame = Frame::None;
    _state = XR_SESSION_STATE_UNKNOWN;
}

// A frame goes from None to Awaited here, to Begun in Update() and back to None in EndFrame(). One
// that was begun but not shown is ended first, to keep the calls in pairs.
bool Headset::WaitForFrame() {
    if (!_isRunning)
        return false;
    During([this] {
        if (_frame == Frame::Begun) // it couldn't be drawn
            EndFrame();
        // xrWaitFrame() blocks until the frame awaited before has begun, so a second call without
        // Update() in between would hang.
        if (_frame == Frame::Awaited)
            return;
        NEED(xrWaitFrame(_session, nullptr, &_timing));
        _frame = Frame::Awaited;
    });
    return _isRunning;
}

void Headset::Update(HeadsetReport& report) {
    // If the origin moves at 500 and frames are due at 490 and 510, the second one reports the
    // headset as not worn. The time is then cleared, so the next report is normal again.
    const bool turns = _turnsAt && _timing.predictedDisplayTime > *_turnsAt;
    if (turns)
        _turnsAt.reset();
    // A session that is merely visible, as under the system's menu, counts as worn but isn't
    // heard.
    report.isWorn = !turns && (_state == XR_SESSION_STATE_VISIBLE || _state == XR_SESSION_STATE_FOCUSED);
    report.isHeard = _state == XR_SESSION_STATE_FOCUSED;
    report.canShowSurroundings = _surroundings.has_value();
    // Kind, buttons and stick fall back to their defaults, so a hand that nobody reads below has
    // let go of everything. The poses and joints stay where they were last seen.
    for (HandReport& hand : report.hands)
        hand = {.grip = hand.grip, .aim = hand.aim, .joints = hand.joints};
    During([&] {
        if (_frame == Frame::Awaited) {
            NEED(xrBeginFrame(_session, nullptr));
            _frame = Frame::Begun;
        }
        // No frame has been waited for yet, and OpenXR refuses to locate anything at time 0.
        if (_timing.predictedDisplayTime == 0)
            return;
        // The order counts: Fingers::Read() needs the head's pose, and has to know which hands
        // hold controllers.
        LocateHead(report);
        _controllers.Read(_session, _floor, _timing.predictedDisplayTime, report);
        _fingers.Read(_floor, _timing.predictedDisplayTime, report);
    });
}

void Headset::LocateHead(HeadsetReport& report) {
    const XrTime time = _timing.predictedDisplayTime;
    XrSpaceLocation head{XR_TYPE_SPACE_LOCATION};
    NEED(xrLocateSpace(_head, _floor, time, &head));
    const XrViewLocateInfo info{XR_TYPE_VIEW_LOCATE_INFO, nullptr, BothEyes, time, _floor};
    XrViewState state{XR_TYPE_VIEW_STATE};
    std::array<XrView, 2> eyes{};
    eyes.fill({XR_TYPE_VIEW});
    std::uint32_t count = 0;
    NEED(xrLocateViews(_session, &info, &state, std::uint32_t(eyes.size()), &count, eyes.data()));
    // The flags for views have the same bits as those for spaces, so IsWhole() serves both. If
    // either is incomplete, the report and `_eyes` keep the last known poses.
    report.isTracked = _isHeadSeen = IsWhole(head.locationFlags) && IsWhole(state.viewStateFlags);
    if (!_isHeadSeen)
        return;
    _eyes = eyes;
    report.head = FromDevice(head.pose);
    report.eyes.clear();
    for (const XrView& eye : eyes)
        report.eyes.push_back({FromDevice(eye.pose), ProjectionOf(eye.fov)});
}

void Headset::Show(Picture picture) {
    if (_frame != Frame::Begun)
        return;
    During([&] {
        if (picture == Picture::New) {
            // Remembers from where this picture was drawn, as `_eyes` moves on with each Update()
            // while the picture may be shown for several frames.
            _drawnEyes = _eyes;
            _isPictureNew = true;
        }
        // While IsShown() is false the mark isn't cleared, so the copy is made by a later call.
        // The picture must be bound for reading then.
        if (IsShown() && std::exchange(_isPictureNew, false))
            _pictures.Take();
        EndFrame();
    });
}

/// Each picture is shown from where it was drawn, so that it stands still in the room until the next one
/// comes.
void Headset::EndFrame() {
    // It takes both the wish to see the room and a headset that can blend by alpha. The picture's
    // alpha then decides how much of the room shows through.
    const bool isOverSurroundings = _showsSurroundings && _surroundings;
    std::array<XrCompositionLayerProjectionView, 2> views{};
    // The poses are OpenXR's own, not turned by FromDevice(), and relative to `_floor`, which the
    // layer names as its space.
    for (std::size_t eye = 0; eye < views.size(); ++eye)
        views[eye] = {XR_TYPE_COMPOSITION_LAYER_PROJECTION_VIEW, nullptr, _drawnEyes[eye].pose,
                      _drawnEyes[eye].fov, _pictures.Share(int(eye))};
    XrCompositionLayerProjection layer{XR_TYPE_COMPOSITION_LAYER_PROJECTION};
    layer.layerFlags = isOverSurroundings ? XR_COMPOSITION_LAYER_BLEND_TEXTURE_SOURCE_ALPHA_BIT : 0;
    layer.space = _floor;
    layer.viewCount = std::uint32_t(views.size());
    layer.views = views.data();
    const auto* const layers = reinterpret_cast<const XrCompositionLayerBaseHeader*>(&layer);
    // A begun frame must be ended even with nothing to show, so the count of layers may be 0. It
    // stays 0 until Take() has released an image, as a layer can't refer to a swapchain without
    // one.
    const XrFrameEndInfo end{XR_TYPE_FRAME_END_INFO,
                             nullptr,
                             _timing.predictedDisplayTime,
                             isOverSurroundings ? *_surroundings : _usualMode,
                             IsShown() && _pictures.HasAny() ? 1u : 0u,
                             &layers};
    // Set before the call, so that a frame whose end fails isn't ended a second time.
    _frame = Frame::None;
    NEED(xrEndFrame(_session, &end));
}

// The pacer keeps a reference to this headset and must not outlive it.
std::unique_ptr<Pacer> Headset::MakePacer() { return std::make_unique<HeadsetPacer>(*this); }

void Headset::Vibrate(HandSide side, float strength, float seconds) {
    if (_isRunning)
        During([&] { _controllers.Vibrate(_session, side, strength, seconds); });
}

} // namespace Engine::OpenXr

// The header declares this name `extern "C"`; without that, a constant would be visible in this
// file alone. What the constructor throws reaches the caller, and tells why there is no headset.
const Engine::HeadsetOpener OpenHeadset = []() -> std::unique_ptr<Engine::HeadsetSource> {
    return std::make_unique<Engine::OpenXr::Headset>();
};
