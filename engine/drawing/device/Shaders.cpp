#include "engine/drawing/device/Shaders.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/drawing/device/DeviceTextures.h"
#include "engine/files/Embedded.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <iterator>

namespace Engine {

namespace {

using SetKeywords = std::set<std::string>;

std::string MessageOf(GLuint object, decltype(glGetShaderInfoLog) read) {
    char text[2000] = "";
    read(object, sizeof text, nullptr, text);
    return text;
}

/// With the sources that it includes, as `#include "light.glsl"` on a line of its own.
std::optional<std::string> ReadSource(const std::string& path) {
    const std::optional<std::string> source = ReadEmbedded(path);
    if (!source) {
        Log::Error("There is no shader \"" + path + "\"");
        return std::nullopt;
    }
    constexpr std::string_view Begin = "#include \"", End = "\"";
    std::string whole;
    int number = 0;
    for (std::string_view line : Lines(*source)) {
        ++number;
        if (line.starts_with(Begin) && line.ends_with(End)) {
            line.remove_prefix(Begin.size());
            line.remove_suffix(End.size());
            const std::optional<std::string> included = ReadSource("shaders/" + std::string(line));
            if (!included)
                return std::nullopt;
            whole += *included + "#line " + std::to_string(number + 1) + "\n";
        } else {
            whole.append(line) += '\n';
        }
    }
    return whole;
}

GLuint Compile(GLenum stage, const std::string& path, const SetKeywords& keywords) {
    const std::optional<std::string> source = ReadSource(path);
    if (!source)
        return 0;
    std::string head = "#version 300 es\n";
    if (stage == GL_VERTEX_SHADER && keywords.contains("EYES"))
        head += "#extension GL_EXT_clip_cull_distance : require\n";
    head += "precision highp float;\nprecision highp sampler3D;\nprecision highp usampler3D;\n";
    for (const std::string& keyword : keywords)
        head += "#define " + keyword + "\n";
    head += "#line 1\n";
    const char* const parts[] = {head.c_str(), source->c_str()};
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled)
        Log::Error("The shader \"" + path + "\" can't be compiled: " + MessageOf(shader, glGetShaderInfoLog));
    return shader;
}

GLuint Link(const std::string& name, const SetKeywords& keywords) {
    const std::string own = "shaders/" + name + ".vert";
    const GLuint stages[] = {
        Compile(GL_VERTEX_SHADER, ReadEmbedded(own) ? own : "shaders/screen.vert", keywords),
        Compile(GL_FRAGMENT_SHADER, "shaders/" + name + ".frag", keywords)};
    const GLuint program = glCreateProgram();
    for (const GLuint stage : stages) {
        if (stage)
            glAttachShader(program, stage);
        glDeleteShader(stage); // lives on with the program
    }
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked)
        return program;
    Log::Error("The shader \"" + name + "\" can't be linked: " + MessageOf(program, glGetProgramInfoLog));
    glDeleteProgram(program);
    return 0;
}

/// Gives each texture that a program uses a unit for good.
std::map<std::string, int> UnitsOf(GLuint program) {
    constexpr GLenum Kinds[] = {GL_SAMPLER_2D, GL_SAMPLER_3D, GL_UNSIGNED_INT_SAMPLER_3D};
    std::map<std::string, int> units;
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    glUseProgram(program);
    for (GLint i = 0; i < count; ++i) {
        char name[200] = "";
        GLint length = 0;
        GLenum kind = 0;
        glGetActiveUniform(program, GLuint(i), sizeof name, nullptr, &length, &kind, name);
        if (std::ranges::find(Kinds, kind) == std::end(Kinds))
            continue;
        const int unit = int(units.size());
        glUniform1i(glGetUniformLocation(program, name), unit);
        units[name] = unit;
    }
    return units;
}

struct SetValue {
    int place, unit;
    DeviceTextures& textures;

    void operator()(float value) const { glUniform1f(place, value); }
    void operator()(int value) const { glUniform1i(place, value); }
    void operator()(const Vector2& value) const { glUniform2fv(place, 1, glm::value_ptr(value)); }
    void operator()(const Vector3& value) const { glUniform3fv(place, 1, glm::value_ptr(value)); }
    void operator()(const Vector4& value) const { glUniform4fv(place, 1, glm::value_ptr(value)); }
    void operator()(const Matrix4& value) const {
        glUniformMatrix4fv(place, 1, GL_FALSE, glm::value_ptr(value));
    }
    template <class Texture> void operator()(const std::shared_ptr<Texture>& texture) const {
        if (unit < 0)
            return;
        texture ? textures.Bind(*texture, unit) : textures.Unbind(unit);
    }
};

Material::Value ZeroLike(const Material::Value& value) {
    return std::visit([]<class T>(const T&) { return Material::Value(T{}); }, value);
}

} // namespace

int Program::PlaceOf(const std::string& value) const {
    const auto [entry, isNew] = _places.try_emplace(value, -1);
    if (isNew)
        entry->second = glGetUniformLocation(id, value.c_str());
    return entry->second;
}

int Program::UnitOf(const std::string& texture) const {
    const auto found = _units.find(texture);
    return found == _units.end() ? -1 : found->second;
}

Shaders::~Shaders() {
    for (const auto& [name, program] : _programs)
        glDeleteProgram(program.id);
}

const Program& Shaders::Find(const std::string& shader, const SetKeywords& keywords) {
    return Compiled(shader, keywords);
}

Program& Shaders::Compiled(const std::string& shader, const SetKeywords& keywords) {
    std::string name = shader;
    for (const std::string& keyword : keywords)
        name += ' ' + keyword;
    const auto [entry, isNew] = _programs.try_emplace(name);
    if (isNew) {
        entry->second.id = Link(shader, keywords);
        if (entry->second.id) {
            entry->second._units = UnitsOf(entry->second.id);
            entry->second.isForBothEyes =
                glGetUniformBlockIndex(entry->second.id, "Eyes") != GL_INVALID_INDEX;
        }
        for (const auto& [texture, unit] : entry->second._units)
            entry->second._properties[texture] = {entry->second.PlaceOf(texture), unit, TextureRef()};
    }
    return entry->second;
}

const Program* Shaders::Use(const Material& material, DeviceTextures& textures, const SetKeywords& keywords,
                            const Material::ValuesByName& before) {
    SetKeywords all = material.Keywords();
    all.insert(keywords.begin(), keywords.end());
    Program& program = Compiled(material.Shader(), all);
    if (!program.id)
        return nullptr;
    glUseProgram(program.id);
    for (const Material::ValuesByName* values : {&material.Values(), &before}) {
        for (const auto& [name, value] : *values) {
            if (!program._properties.contains(name))
                program._properties[name] = {program.PlaceOf(name), program.UnitOf(name), ZeroLike(value)};
        }
    }
    // All are sorted by name.
    auto own = before.begin(), common = material.Values().begin();
    for (auto& [name, property] : program._properties) {
        const Material::Value* value = nullptr;
        if (common != material.Values().end() && common->first == name)
            value = &common++->second;
        if (own != before.end() && own->first == name)
            value = &own++->second;
        if (property.place < 0)
            continue;
        const Material::Value zero = ZeroLike(property.current), &wanted = value ? *value : zero;
        const bool isTexture = property.unit >= 0; // which another program may have replaced
        if (!isTexture && property.current == wanted)
            continue;
        std::visit(SetValue{property.place, property.unit, textures}, wanted);
        if (!isTexture)
            property.current = wanted;
    }
    return &program;
}

} // namespace Engine
