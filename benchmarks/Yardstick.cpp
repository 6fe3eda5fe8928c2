#include "benchmarks/Yardstick.h"

#include "engine/Process.h"
#include "engine/Require.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <glm/glm.hpp>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <utility>

using Engine::Require;

namespace {

/// A little of all that programs do: tables, numbers, sorting. Asks for no memory, which may take longer the
/// more a program has.
void Compute() {
    constexpr std::uint32_t Count = 8192, Places = 4 * Count;
    static std::array<std::uint32_t, Places> table;
    static std::array<glm::vec4, Count> points;
    table.fill(0);
    std::uint32_t random = 1, sum = 0;
    for (glm::vec4& point : points) {
        random = random * 1664525 + 1013904223;
        point = {random % 1000, random % 777, random % 333, 1};
        std::uint32_t place = random >> 8;
        while (table[place % Places] != 0)
            ++place;
        table[place % Places] = random | 1;
    }
    for (const std::uint32_t value : table)
        sum += table[value % Places] >> (value % 7);
    glm::mat4 turn(1);
    turn[0][1] = 0.1f, turn[1][0] = -0.1f;
    for (int round = 0; round < 20; ++round) {
        for (glm::vec4& point : points)
            point = turn * point;
    }
    std::ranges::sort(points, {}, [](const glm::vec4& point) { return point.x; });
    static std::atomic<std::uint32_t> result; // or the compiler leaves all of it out
    result = sum + std::uint32_t(std::abs(points[Count / 2].x));
}

/// A wavy sheet of small squares.
constexpr const char* Corners = R"(#version 300 es
out vec3 colour;
void main() {
    int square = gl_VertexID / 6, corner = gl_VertexID % 6;
    vec2 place = vec2(square % 60, square / 60);
    place += vec2(corner == 1 || corner > 3, corner == 2 || corner == 3 || corner == 5);
    place = place / 30.0 - 1.0;
    colour = vec3(place, sin(place.x * 9.0) * cos(place.y * 7.0));
    gl_Position = vec4(place, colour.z * 0.5, 1.0);
})";
constexpr int CornerCount = 60 * 60 * 6;

constexpr const char* Pixels = R"(#version 300 es
precision highp float;
in vec3 colour;
out vec4 pixel;
void main() {
    vec3 sum = colour;
    for (int i = 0; i < 16; ++i)
        sum = abs(sum * 1.7 - floor(sum)) / max(dot(sum, sum), 0.2);
    pixel = vec4(sum, 1.0);
})";

/// On a device of its own; the one that the program uses at the moment stays as it is.
class Painting {
public:
    Painting() {
        constexpr EGLint Wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
        constexpr EGLint Version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        Require(eglInitialize(_display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_ES_API) &&
                    eglChooseConfig(_display, Wanted, &config, 1, &count) && count == 1,
                "There is a device for the yardstick");
        _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, Version);
        const InUse inUse(*this);
        MakeTarget();
        MakeProgram();
    }

    /// Without a pause between several pictures: whoever works for longer is interrupted more often.
    double TimeOf(int pictures) const {
        const InUse inUse(*this);
        const double begin = ::Milliseconds(Yardstick::Driver);
        for (int i = 0; i < pictures; ++i) {
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
            glDrawArrays(GL_TRIANGLES, 0, CornerCount);
            glFlush();
        }
        glFinish();
        return ::Milliseconds(Yardstick::Driver) - begin;
    }

private:
    class InUse {
    public:
        explicit InUse(const Painting& painting) : _own(painting._display) {
            eglMakeCurrent(_own, EGL_NO_SURFACE, EGL_NO_SURFACE, painting._context);
        }
        ~InUse() { eglMakeCurrent(_context ? _display : _own, _drawn, _read, _context); }

    private:
        EGLDisplay _own, _display = eglGetCurrentDisplay();
        EGLSurface _drawn = eglGetCurrentSurface(EGL_DRAW), _read = eglGetCurrentSurface(EGL_READ);
        EGLContext _context = eglGetCurrentContext();
    };

    static void MakeTarget() {
        constexpr int Width = 640, Height = 360;
        GLuint framebuffer = 0;
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        for (const auto& [place, format] : {std::pair(GL_COLOR_ATTACHMENT0, GL_RGBA8),
                                            std::pair(GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24)}) {
            GLuint picture = 0;
            glGenRenderbuffers(1, &picture);
            glBindRenderbuffer(GL_RENDERBUFFER, picture);
            glRenderbufferStorage(GL_RENDERBUFFER, GLenum(format), Width, Height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GLenum(place), GL_RENDERBUFFER, picture);
        }
        glViewport(0, 0, Width, Height);
        glEnable(GL_DEPTH_TEST);
    }
    static void MakeProgram() {
        const GLuint program = glCreateProgram();
        for (const auto& [stage, source] :
             {std::pair(GL_VERTEX_SHADER, Corners), std::pair(GL_FRAGMENT_SHADER, Pixels)}) {
            const GLuint shader = glCreateShader(GLenum(stage));
            glShaderSource(shader, 1, &source, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
        }
        glLinkProgram(program);
        GLint isLinked = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
        Require(isLinked, "The yardstick can be drawn");
        glUseProgram(program);
    }

    EGLDisplay _display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    EGLContext _context = EGL_NO_CONTEXT;
};

double TimeToCompute() {
    const double begin = Milliseconds(Yardstick::Thread);
    Compute(); // fetches code and data
    const double middle = Milliseconds(Yardstick::Thread);
    Compute();
    return std::min(middle - begin, Milliseconds(Yardstick::Thread) - middle);
}

// What each takes on the machine for which the marks were set, while nobody else works there.
constexpr double QuietCompute = 0.59, QuietPicture = 1.6;

} // namespace

double Milliseconds(Yardstick kind) {
    if (kind == Yardstick::Thread)
        return Engine::ThreadMilliseconds();
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration<double, std::milli>(now).count();
}

double Slowness(Yardstick kind, double milliseconds) {
    if (kind == Yardstick::Clock)
        return 1;
    if (kind == Yardstick::Thread)
        return TimeToCompute() / QuietCompute;
    static const Painting painting;
    const int pictures = int(std::clamp(milliseconds / QuietPicture, 5.0, 50.0));
    return painting.TimeOf(pictures) / pictures / QuietPicture;
}
