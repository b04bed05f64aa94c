#include "Platform/Canvas/painter.h"

#include <epoxy/gl.h>

#include <cmath>
#include <cstddef>
#include <map>
#include <optional>

#include "Platform/Canvas/prelude.h"
#include "Platform/Canvas/program.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"
#include "Platform/Files/packaged.h"

using namespace canvas_parts;

namespace {

// A shader and its programs for what a drawing may want. Never destroyed: the graphics context may be gone when the
// program ends.
struct Shader {
    std::string name;
    std::string source;
    std::optional<Program> programs[8] = {};

    const Program& program(Wants wants);
};

Shader& plain_shader() {
    static auto* plain = new Shader{"of the canvas", std::string(PLAIN)};
    return *plain;
}

Shader& shader_of(const Material& material) {
    static auto* shaders = new std::map<std::string, Shader, std::less<>>;
    const auto known = shaders->find(material.shader());
    if (known != shaders->end())
        return known->second;
    Shader shader{material.shader(), packaged::text("Data/Shaders/" + material.shader() + ".glsl")};
    if (shader.source.empty()) {
        tell_once("missing shader: " + shader.name);
        shader.source = PLAIN;
    }
    return shaders->emplace(shader.name, std::move(shader)).first->second;
}

const Program& Shader::program(Wants wants) {
    const bool is_plain = this == &plain_shader();
    // Materials are compiled for everything at once: each program costs time when it is first needed.
    if (!is_plain)
        wants = {.own = wants.own};
    std::optional<Program>& program = programs[wants.own + 2 * wants.smooth + 4 * wants.saturation];
    if (!program)
        program.emplace(name, CORNERS, prelude(wants), source);
    // One that doesn't compile was told of; what it should draw is still seen.
    return program->works() || is_plain ? *program : plain_shader().program(wants);
}

struct Buffers {
    unsigned layout = 0;
    unsigned vertices = 0;
    unsigned indices = 0;
};

void describe(int place, int size, unsigned type, size_t offset) {
    glEnableVertexAttribArray(static_cast<unsigned>(place));
    glVertexAttribPointer(static_cast<unsigned>(place), size, type, GL_FALSE, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
}

const Buffers& buffers() {
    static const Buffers made = [] {
        Buffers b;
        glGenVertexArrays(1, &b.layout);
        glGenBuffers(1, &b.vertices);
        glGenBuffers(1, &b.indices);
        glBindVertexArray(b.layout);
        glBindBuffer(GL_ARRAY_BUFFER, b.vertices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, b.indices);
        describe(0, 2, GL_FLOAT, offsetof(Vertex, x));
        describe(1, 2, GL_FLOAT, offsetof(Vertex, u));
        describe(2, 4, GL_UNSIGNED_SHORT, offsetof(Vertex, tint));
        describe(3, 4, GL_UNSIGNED_SHORT, offsetof(Vertex, part));
        describe(4, 4, GL_SHORT, offsetof(Vertex, clip));
        describe(5, 4, GL_UNSIGNED_SHORT, offsetof(Vertex, page));
        return b;
    }();
    return made;
}

void upload(const Collected& drawing, const Batches& batches) {
    glBindVertexArray(buffers().layout);
    glBindBuffer(GL_ARRAY_BUFFER, buffers().vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(drawing.vertices.size() * sizeof(Vertex)),
                 drawing.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(batches.indices.size() * sizeof(uint32_t)),
                 batches.indices.data(), GL_STREAM_DRAW);
}

// What a filter reads: a copy of what was drawn beneath it, with the first row above.
Target& copy_beneath(const Ground& surface, const Area& area) {
    static auto* copy = new Target(1, 1);
    int drawn_into = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawn_into);
    if (copy->width() < surface.width || copy->height() < surface.height)
        copy->resize(std::max(copy->width(), surface.width), std::max(copy->height(), surface.height));
    copy->bind();
    const int top = area.y, bottom = area.y + area.height, left = area.x, right = area.x + area.width;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(drawn_into));
    const int from_top = surface.target ? top : surface.height - top;
    const int from_bottom = surface.target ? bottom : surface.height - bottom;
    glBlitFramebuffer(left, from_top, right, from_bottom, left, top, right, bottom, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(drawn_into));
    glViewport(0, 0, surface.width, surface.height);
    return *copy;
}

// A picture's upper left and lower right corner, where it can be copied over what was there: a third of a drawing's
// time. None where it lies askew.
struct Copied {
    const Vertex *from = nullptr, *to = nullptr;

    explicit operator bool() const { return from; }
    bool covers(const Ground& surface) const {
        return from->x <= 0 && from->y <= 0 && to->x >= static_cast<float>(surface.width) &&
               to->y >= static_cast<float>(surface.height);
    }
};

Copied copied(const Collected& drawing, const Batches& batches, const Batch& batch, const Ground& surface) {
    if (!batch.paint.replaces || !batch.paint.own || batch.paint.material >= 0 || batch.saturates || batch.count != 6)
        return {};
    const Vertex &from = drawing.vertices[batches.indices[batch.first]],
                 &to = drawing.vertices[batches.indices[batch.first + 2]];
    const auto whole = [](float at) { return std::abs(at - std::round(at)) < 0.01f; };
    const bool lies_even =
        whole(from.x) && whole(from.y) && whole(to.x) && whole(to.y) && to.x > from.x && to.y > from.y;
    const bool is_clipped = static_cast<float>(from.clip[0]) > from.x || static_cast<float>(from.clip[1]) > from.y ||
                            static_cast<float>(from.clip[2]) < std::min(to.x, static_cast<float>(surface.width)) ||
                            static_cast<float>(from.clip[3]) < std::min(to.y, static_cast<float>(surface.height));
    if (!lies_even || is_clipped || from.tint != packed(Colour()))
        return {};
    return {&from, &to};
}

// Nobody sees what a copied picture covers wholly, such as all that stands behind the field.
size_t first_seen(const Collected& drawing, const Batches& batches, const Ground& surface) {
    for (size_t i = batches.all.size(); i-- > 0;)
        if (const Copied picture = copied(drawing, batches, batches.all[i], surface);
            picture && picture.covers(surface))
            return i;
    return 0;
}

void copy(const Batch& batch, const Vertex& from, const Vertex& to, const Ground& surface) {
    static const unsigned read = [] {
        unsigned made = 0;
        glGenFramebuffers(1, &made);
        return made;
    }();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, read);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, batch.paint.own->texture(), 0);
    const auto pixel = [](float at) { return static_cast<int>(std::lround(at)); };
    const auto row = [&](float at) { return surface.target ? pixel(at) : surface.height - pixel(at); };
    glBlitFramebuffer(pixel(from.u), pixel(from.v), pixel(to.u), pixel(to.v), pixel(from.x), row(from.y), pixel(to.x),
                      row(to.y), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    int drawn_into = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawn_into);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(drawn_into));
}

void set_state() {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glEnable(GL_BLEND);
    glBlendEquation(GL_FUNC_ADD);
}

// Leaves nothing behind that a 3D view would have to undo.
void reset_state() {
    glBindVertexArray(0);
    glUseProgram(0);
    glDisable(GL_BLEND);
    for (unsigned unit = 0; unit < 8; unit++)
        glBindSampler(unit, 0);
}

void bind_picture(const Batch& batch, const Ground& surface) {
    glActiveTexture(GL_TEXTURE0);
    if (!batch.paint.beneath.empty())
        glBindTexture(GL_TEXTURE_2D, copy_beneath(surface, batch.paint.beneath).picture().source()->texture());
    else if (batch.paint.own)
        glBindTexture(GL_TEXTURE_2D, batch.paint.own->texture(batch.paint.with_smaller));
    else
        glBindTexture(GL_TEXTURE_2D_ARRAY, Pages::all().texture());
    set_reading(0, batch.paint.smooth ? Reading::smooth : Reading::hard);
}

// Whether its shader reads the time.
bool draw(const Collected& drawing, const Batch& batch, const Ground& surface) {
    bind_picture(batch, surface);
    const bool own = batch.paint.own || !batch.paint.beneath.empty();
    const Material* material =
        batch.paint.material < 0 ? nullptr : &drawing.materials[static_cast<size_t>(batch.paint.material)];
    const Program& program =
        (material ? shader_of(*material) : plain_shader()).program({own, batch.paint.smooth, batch.saturates});
    if (!program.works())
        return false;
    const int time = program.place("time");
    program.use();
    glUniform1i(program.place(own ? "own" : "pages"), 0);
    glUniform2f(program.place("surface"), static_cast<float>(surface.width), static_cast<float>(surface.height));
    glUniform1f(program.place("upward"), surface.target ? 1.0f : -1.0f);
    // Kept small: a shader's reals are coarse.
    glUniform1f(time, static_cast<float>(std::fmod(Clock::now(), 3600)));
    if (material)
        program.set(material->values(), 1);
    // Colours arrive multiplied by alpha; multiplying leaves the alpha beneath as it is.
    if (batch.paint.multiplies)
        glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
    else
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawElements(GL_TRIANGLES, static_cast<int>(batch.count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.first * sizeof(uint32_t)));
    return time >= 0;
}

}

Painted canvas_parts::paint(const Collected& drawing, const Ground& surface) {
    Painted painted;
    if (drawing.indices.empty())
        return painted;
    const Batches batches = gather(drawing);
    set_state();
    upload(drawing, batches);
    for (size_t i = first_seen(drawing, batches, surface); i < batches.all.size(); i++) {
        const Batch& batch = batches.all[i];
        if (const Copied picture = copied(drawing, batches, batch, surface))
            copy(batch, *picture.from, *picture.to, surface);
        else
            painted.moves |= draw(drawing, batch, surface);
        painted.calls++;
    }
    reset_state();
    return painted;
}
