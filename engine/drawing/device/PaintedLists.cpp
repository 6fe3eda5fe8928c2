#include "engine/drawing/device/PaintedLists.h"

#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/device/DeviceTextures.h"
#include "engine/drawing/device/Shaders.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cstddef>

namespace Engine {

namespace {

constexpr struct {
    GLint count;
    GLenum type;
    std::size_t offset;
} Attributes[] = {
    {3, GL_FLOAT, offsetof(PaintVertex, position)},      {2, GL_FLOAT, offsetof(PaintVertex, uv)},
    {4, GL_UNSIGNED_BYTE, offsetof(PaintVertex, color)}, {2, GL_FLOAT, offsetof(PaintVertex, fromCenter)},
    {4, GL_FLOAT, offsetof(PaintVertex, halfSize)},
};
static_assert(offsetof(PaintVertex, radius) == offsetof(PaintVertex, halfSize) + 8 &&
                  offsetof(PaintVertex, edge) == offsetof(PaintVertex, radius) + 4,
              "The shader takes size, radius and edge as one value");

const std::set<std::string>& KeywordsFor(PaintBatch::Kind kind, bool isInRoom) {
    static const std::set<std::string> keywords[][3] = {
        {{}, {"PICTURE"}, {"COVERAGE"}}, {{"IN_ROOM"}, {"IN_ROOM", "PICTURE"}, {"IN_ROOM", "COVERAGE"}}};
    return keywords[isInRoom][int(kind)];
}

} // namespace

PaintedLists::~PaintedLists() {
    for (const Buffers& buffers : _buffers) {
        glDeleteVertexArrays(1, &buffers.layout);
        glDeleteBuffers(1, &buffers.vertices);
        glDeleteBuffers(1, &buffers.indices);
    }
}

const PaintedLists::Buffers& PaintedLists::Uploaded(const PaintList& list) {
    const auto withRevision = [this](std::uint64_t revision) {
        return std::find_if(_buffers.begin(), _buffers.end(),
                            [revision](const Buffers& buffers) { return buffers.revision == revision; });
    };
    auto buffers = withRevision(list.revision);
    if (buffers == _buffers.end()) {
        buffers = withRevision(0);
        if (buffers == _buffers.end()) {
            buffers = _buffers.emplace(_buffers.end());
            glGenVertexArrays(1, &buffers->layout);
            glGenBuffers(1, &buffers->vertices);
            glGenBuffers(1, &buffers->indices);
        }
        buffers->revision = list.revision;
        glBindVertexArray(buffers->layout);
        glBindBuffer(GL_ARRAY_BUFFER, buffers->vertices);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(PaintVertex)),
                     list.vertices.data(), GL_DYNAMIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers->indices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.size() * sizeof(std::uint32_t)),
                     list.indices.data(), GL_DYNAMIC_DRAW);
        for (GLuint i = 0; i < std::size(Attributes); ++i) {
            const auto& [count, type, offset] = Attributes[i];
            glEnableVertexAttribArray(i);
            glVertexAttribPointer(i, count, type, type == GL_UNSIGNED_BYTE, sizeof(PaintVertex),
                                  reinterpret_cast<const void*>(offset));
        }
    }
    buffers->used = true;
    return *buffers;
}

void PaintedLists::Draw(const PaintList& list, const Matrix4& toTarget, unsigned depths,
                        DrawingStatistics& statistics) {
    if (list.batches.empty())
        return;
    glBindVertexArray(Uploaded(list).layout);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (depths) {
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, depths);
    }
    const Program* current = nullptr;
    for (const PaintBatch& batch : list.batches) {
        const Program& program = _shaders.Find("paint", KeywordsFor(batch.kind, depths != 0));
        if (!program.id || batch.count == 0)
            continue;
        if (std::exchange(current, &program) != &program) {
            glUseProgram(program.id);
            glUniformMatrix4fv(program.PlaceOf("toTarget"), 1, GL_FALSE, glm::value_ptr(toTarget));
            glUniform1i(program.PlaceOf("solidDepths"), 1);
        }
        constexpr float Far = 1e9f;
        const Rect& clip = batch.clip;
        batch.clips ? glUniform4f(program.PlaceOf("clip"), clip.x, clip.y, clip.Right(), clip.Top())
                    : glUniform4f(program.PlaceOf("clip"), -Far, -Far, Far, Far);
        if (batch.texture)
            _textures.Bind(*batch.texture, 0);
        glDrawElements(GL_TRIANGLES, GLsizei(batch.count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.first * sizeof(std::uint32_t)));
        ++statistics.drawCalls;
        statistics.triangles += batch.count / 3;
    }
}

void PaintedLists::EndFrame() {
    for (Buffers& buffers : _buffers) {
        if (!std::exchange(buffers.used, false))
            buffers.revision = 0;
    }
}

} // namespace Engine
