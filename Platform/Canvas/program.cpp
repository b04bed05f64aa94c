#include "Platform/Canvas/program.h"

#include <epoxy/gl.h>

#include <array>
#include <utility>

#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Picture/source.h"

namespace {

constexpr std::string_view FOR_ALL =
    "#version 300 es\n"
    "precision highp float;\n"
    "precision highp int;\n"
    "precision highp sampler2D;\n"
    "precision highp sampler2DArray;\n";
constexpr std::string_view FOR_DESKTOPS = "#version 330 core\n";

unsigned compile(unsigned kind, std::string_view name, const std::string& source) {
    const unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int works = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
    if (works)
        return shader;
    std::array<char, 2000> reason{};
    glGetShaderInfoLog(shader, reason.size(), nullptr, reason.data());
    tell_once(worded("shader %s: %s", name, reason.data()));
    glDeleteShader(shader);
    return 0;
}

unsigned link(std::string_view name, unsigned vertex, unsigned fragment) {
    const unsigned program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    int works = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &works);
    if (works)
        return program;
    std::array<char, 2000> reason{};
    glGetProgramInfoLog(program, reason.size(), nullptr, reason.data());
    tell_once(worded("shader %s: %s", name, reason.data()));
    glDeleteProgram(program);
    return 0;
}

void set_reals(int place, const ShaderParameter& parameter, const std::vector<float>& reals) {
    const int items = std::min(parameter.items, static_cast<int>(reals.size()) / parameter.reals);
    switch (parameter.reals) {
        case 1:
            return glUniform1fv(place, items, reals.data());
        case 2:
            return glUniform2fv(place, items, reals.data());
        case 3:
            return glUniform3fv(place, items, reals.data());
        default:
            return glUniform4fv(place, items, reals.data());
    }
}

Reading reading_of(const ShaderParameter& parameter, bool from_afar) {
    if (!parameter.hard)
        return parameter.repeated ? Reading::smooth_repeated : Reading::smooth;
    if (from_afar)
        return parameter.repeated ? Reading::hard_from_afar_repeated : Reading::hard_from_afar;
    return parameter.repeated ? Reading::hard_repeated : Reading::hard;
}

// Where a picture's part lies in the whole, as shares of its size.
std::array<float, 4> part_of(const Picture& picture) {
    const Rect part = picture.area();
    const Size whole = picture.whole().size();
    return {static_cast<float>(part.x / whole.x), static_cast<float>(part.y / whole.y),
            static_cast<float>(part.width / whole.x), static_cast<float>(part.height / whole.y)};
}

}

Program::Program(std::string_view name, std::string_view vertex, std::string_view prelude, std::string_view body) {
    // To ask takes a millisecond.
    static const bool on_desktop = epoxy_is_desktop_gl();
    const std::string version(on_desktop ? FOR_DESKTOPS : FOR_ALL);
    const unsigned first = compile(GL_VERTEX_SHADER, name, version + std::string(vertex));
    const unsigned second =
        compile(GL_FRAGMENT_SHADER, name, version + std::string(prelude) + "\n#line 1\n" + std::string(body));
    if (first && second)
        _number = link(name, first, second);
    glDeleteShader(first);
    glDeleteShader(second);
    for (ShaderParameter& parameter : shader_parameters(works() ? body : "")) {
        const int place = this->place(parameter.name.c_str());
        const int part_place = parameter.reals == 0 ? this->place((parameter.name + "_part").c_str()) : -1;
        if (place >= 0)
            _parameters.push_back({std::move(parameter), place, part_place});
    }
}

Program::Program(Program&& other) noexcept
    : _number(std::exchange(other._number, 0)), _parameters(std::move(other._parameters)) {}

Program::~Program() {
    if (_number)
        glDeleteProgram(_number);
}

void Program::use() const {
    glUseProgram(_number);
}

int Program::place(const char* uniform) const {
    return glGetUniformLocation(_number, uniform);
}

void Program::set(const ShaderValues& values, int first_unit, bool from_afar) const {
    for (const auto& [parameter, place, part_place] : _parameters) {
        if (parameter.reals > 0) {
            const std::vector<float>* reals = values.reals(parameter.name);
            const bool fits = reals && reals->size() >= static_cast<size_t>(parameter.reals);
            const std::vector<float>& taken = fits ? *reals : parameter.otherwise;
            parameter.is_whole ? glUniform1i(place, static_cast<int>(taken[0])) : set_reals(place, parameter, taken);
            continue;
        }
        const Picture* picture = values.picture(parameter.name);
        const bool shown = picture && picture->source();
        // First the unit: a texture that is only now made is bound to whichever is active.
        glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(first_unit));
        const unsigned texture = shown ? picture->source()->texture(!parameter.hard || from_afar) : 0;
        glBindTexture(GL_TEXTURE_2D, texture);
        set_reading(first_unit, reading_of(parameter, from_afar));
        glUniform1i(place, first_unit++);
        if (part_place >= 0 && shown)
            glUniform4fv(part_place, 1, part_of(*picture).data());
    }
    glActiveTexture(GL_TEXTURE0);
}

void set_reading(int unit, Reading reading) {
    struct Kind {
        int edge;
        int near;
        int far;
    };
    constexpr std::array KINDS = {
        Kind{GL_CLAMP_TO_EDGE, GL_NEAREST, GL_NEAREST},
        Kind{GL_CLAMP_TO_EDGE, GL_LINEAR, GL_LINEAR_MIPMAP_LINEAR},
        Kind{GL_REPEAT, GL_NEAREST, GL_NEAREST},
        Kind{GL_REPEAT, GL_LINEAR, GL_LINEAR_MIPMAP_LINEAR},
        Kind{GL_CLAMP_TO_EDGE, GL_NEAREST, GL_NEAREST_MIPMAP_NEAREST},
        Kind{GL_REPEAT, GL_NEAREST, GL_NEAREST_MIPMAP_NEAREST},
    };
    thread_local const std::array<unsigned, KINDS.size()> samplers = [&] {
        std::array<unsigned, KINDS.size()> made{};
        glGenSamplers(static_cast<int>(made.size()), made.data());
        for (size_t i = 0; i < made.size(); i++) {
            glSamplerParameteri(made[i], GL_TEXTURE_WRAP_S, KINDS[i].edge);
            glSamplerParameteri(made[i], GL_TEXTURE_WRAP_T, KINDS[i].edge);
            glSamplerParameteri(made[i], GL_TEXTURE_MAG_FILTER, KINDS[i].near);
            glSamplerParameteri(made[i], GL_TEXTURE_MIN_FILTER, KINDS[i].far);
        }
        return made;
    }();
    glBindSampler(static_cast<unsigned>(unit), samplers[static_cast<size_t>(reading)]);
}
