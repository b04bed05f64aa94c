#include "Platform/Space/renderer.h"

#include <epoxy/gl.h>

#include <bit>
#include <cmath>
#include <cstddef>
#include <map>

#include "Platform/Canvas/program.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Device/window.h"
#include "Platform/Files/packaged.h"
#include "Platform/Picture/pages.h"
#include "Platform/Space/finish_state.h"
#include "Platform/Space/skins.h"

using namespace space_parts;

namespace {

enum Unit { SKINS, ROWS, FIRST_OWN };

using Matrix = std::array<float, 16>;

// A program and the places of its uniforms.
struct Ready {
    Program program;
    int to_picture, to_world, rows_from, eye, ambient, sun, to_sun, fog, grade, pixel_way, time;
    int lamp_places, lamp_colours, lamp_ways;
    int sky, sky_fog, sky_tint;
    uint64_t frame = 0;
    // With which `look_of` it was drawn, a bit for each.
    uint64_t looks = 0;
    // How many worlds came since it was last needed.
    int rested = 0;

    explicit Ready(Program&& made) : program(std::move(made)) {
        const auto find = [&](const char* name) { return program.works() ? program.place(name) : -1; };
        to_picture = find("to_picture");
        to_world = find("to_world");
        rows_from = find("rows_from");
        eye = find("eye");
        ambient = find("ambient");
        sun = find("sun");
        to_sun = find("to_sun");
        fog = find("fog");
        grade = find("grading");
        pixel_way = find("pixel_way");
        time = find("time");
        lamp_places = find("lamp_places");
        lamp_colours = find("lamp_colours");
        lamp_ways = find("lamp_ways");
        sky = find("sky");
        sky_fog = find("sky_fog");
        sky_tint = find("sky_tint");
        program.use();
        glUniform1i(find("skins"), SKINS);
        glUniform1i(find("rows"), ROWS);
    }
};

using Programs = std::map<std::pair<Shading, std::string>, Ready>;

// Like all that the driver knows by a number, one for each thread with a graphics context. Never destroyed: that may be
// gone when the program ends.
Programs& programs() {
    thread_local auto* all = new Programs;
    return *all;
}

// Drivers without a card compile a shader anew for each way of blending, and when the sides of its picture are powers
// of two no longer.
uint64_t look_of(const Kind& kind) {
    return uint64_t{1} << (static_cast<uint32_t>(kind.cover) + 4 * kind.over_all + 8 * Skins::all().form(kind.texture));
}

Ready& ready(const Shading& shading, const std::string& shader) {
    const auto known = programs().find({shading, shader});
    if (known != programs().end())
        return known->second;
    std::string body = PLAIN;
    if (!shader.empty()) {
        body = packaged::text("Data/Shaders/Space/" + shader + ".glsl");
        if (body.empty()) {
            tell_once("missing shader: Space/" + shader);
            body = "vec4 paint(vec2 at) { return picture(at) * tint; }\n";
        }
    }
    const std::string glow = text::holds(body, "glow") ? "#define SETS_GLOW\n" : "";
    Program program(shader.empty() ? "of the 3D view" : shader, vertex_shader(shading, body), glow + prelude(shading),
                    body);
    return programs().emplace(std::pair(shading, shader), std::move(program)).first->second;
}

void describe(unsigned place, int size, unsigned type, bool as_share, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, size, type, as_share, sizeof(Corner), reinterpret_cast<const void*>(offset));
}

// The indices of all calls of a frame lie in one buffer.
unsigned index_buffer() {
    thread_local const unsigned buffer = [] {
        unsigned made = 0;
        glGenBuffers(1, &made);
        return made;
    }();
    return buffer;
}

unsigned make_layout(unsigned corners) {
    unsigned layout = 0;
    glGenVertexArrays(1, &layout);
    glBindVertexArray(layout);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, index_buffer());
    glBindBuffer(GL_ARRAY_BUFFER, corners);
    describe(0, 3, GL_FLOAT, false, offsetof(Corner, x));
    describe(1, 4, GL_BYTE, true, offsetof(Corner, normal));
    describe(2, 2, GL_FLOAT, false, offsetof(Corner, u));
    describe(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, colour));
    glEnableVertexAttribArray(4);
    glVertexAttribIPointer(4, 1, GL_UNSIGNED_INT, sizeof(Corner), reinterpret_cast<const void*>(offsetof(Corner, row)));
    return layout;
}

// What is put together anew in every frame.
struct Stream {
    unsigned corners = 0;
    unsigned reals = 0;
    unsigned layout = 0;
    unsigned layout_with_reals = 0;
    unsigned rows = 0;
    std::vector<uint32_t> indices = {};

    static Stream& the() {
        thread_local auto* stream = new Stream;
        return *stream;
    }

private:
    Stream() {
        glGenBuffers(1, &corners);
        glGenBuffers(1, &reals);
        layout = make_layout(corners);
        layout_with_reals = make_layout(corners);
        glBindBuffer(GL_ARRAY_BUFFER, reals);
        glEnableVertexAttribArray(5);
        glVertexAttribPointer(5, 4, GL_FLOAT, false, 0, nullptr);
        glGenTextures(1, &rows);
        glBindTexture(GL_TEXTURE_2D, rows);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
};

template <class Type>
void upload(unsigned kind, unsigned buffer, const std::vector<Type>& all) {
    glBindBuffer(kind, buffer);
    glBufferData(kind, static_cast<GLsizeiptr>(all.size() * sizeof(Type)), all.data(), GL_STREAM_DRAW);
}

Matrix matrix(const Frame& f) {
    return {f.x.x, f.x.y, f.x.z, 0, f.y.x,      f.y.y,      f.y.z,      0,
            f.z.x, f.z.y, f.z.z, 0, f.origin.x, f.origin.y, f.origin.z, 1};
}

Matrix operator*(const Matrix& a, const Matrix& b) {
    Matrix product{};
    for (size_t column = 0; column < 4; column++)
        for (size_t row = 0; row < 4; row++)
            for (size_t i = 0; i < 4; i++)
                product[column * 4 + row] += a[i * 4 + row] * b[column * 4 + i];
    return product;
}

// The first row of a target is the upper one: the picture is drawn upside down.
Matrix projection(const Eye& eye) {
    const Triple right = eye.right * (1 / eye.across), down = eye.up * (-1 / eye.down), forward = eye.forward;
    const float steep = (eye.far + eye.near) / (eye.far - eye.near);
    const float shift = -2 * eye.far * eye.near / (eye.far - eye.near);
    const float depth = -forward.dot(eye.place);
    return {right.x,
            down.x,
            forward.x * steep,
            forward.x,
            right.y,
            down.y,
            forward.y * steep,
            forward.y,
            right.z,
            down.z,
            forward.z * steep,
            forward.z,
            -right.dot(eye.place),
            -down.dot(eye.place),
            depth * steep + shift,
            depth};
}

// Leaves nothing behind that the canvas would have to undo.
void reset_state() {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
    glBindVertexArray(0);
    glUseProgram(0);
    for (unsigned unit = 0; unit < 8; unit++)
        glBindSampler(unit, 0);
    glActiveTexture(GL_TEXTURE0);
}

// The whole sky in a picture, which costs less than to reckon it for each pixel of the view. Two take turns: one is
// shown, the other is drawn anew, a strip in each frame.
class SkyMap {
public:
    static SkyMap& the() {
        thread_local auto* map = new SkyMap;
        return *map;
    }
    // Another sky, or another light on it: then nothing of the old ones counts.
    void see(const Finish& sky, double energy) {
        constexpr double JUMP = 0.03;
        const bool is_known = _of.state() == sky.state() && std::abs(_energy - energy) < JUMP;
        _of = sky;
        _energy = energy;
        if (is_known)
            return;
        _strip = 0;
        _complete = false;
    }
    void forget() { _of = {}; }
    bool complete() const { return _complete; }
    // Binds what is being drawn, and gives its rows from there on.
    std::pair<int, int> begin(bool all) {
        glBindFramebuffer(GL_FRAMEBUFFER, _frames[1 - _shown]);
        glViewport(0, 0, SKY_AROUND, SKY_UP);
        const int first = all ? 0 : _strip * SKY_UP / STRIPS, last = all ? SKY_UP : (_strip + 1) * SKY_UP / STRIPS;
        _strip = all ? 0 : (_strip + 1) % STRIPS;
        if (_strip == 0) {
            _shown = 1 - _shown;
            _complete = true;
        }
        return {first, last};
    }
    unsigned shown() const { return _textures[_shown]; }
    unsigned dome() const { return _dome; }
    static constexpr int CORNERS = 32 * 9 * 6;

private:
    static constexpr int STRIPS = 16;

    // Whoever asks for it is about to draw elsewhere.
    SkyMap() {
        int drawn_into = 0;
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawn_into);
        glGenTextures(2, _textures.data());
        glGenFramebuffers(2, _frames.data());
        for (size_t i = 0; i < 2; i++) {
            glBindTexture(GL_TEXTURE_2D, _textures[i]);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, SKY_AROUND, SKY_UP, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
            glBindFramebuffer(GL_FRAMEBUFFER, _frames[i]);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _textures[i], 0);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(drawn_into));
        _make_dome();
    }
    // Ways with the spots of the map that lie there; the lowest band is all below the horizon.
    void _make_dome() {
        std::vector<std::array<float, 5>> corners;
        const auto corner = [&](int around, int up) {
            const double turn = (around / 32.0 - 0.5) * 2 * M_PI, rise = up < 0 ? -M_PI / 2 : up / 8.0 * M_PI / 2;
            corners.push_back({static_cast<float>(std::sin(turn) * std::cos(rise)), static_cast<float>(std::sin(rise)),
                               static_cast<float>(-std::cos(turn) * std::cos(rise)),
                               static_cast<float>(around / 32.0 * SKY_AROUND),
                               static_cast<float>(up < 0 ? 0 : 1 + up / 8.0 * (SKY_UP - 1))});
        };
        for (int up = -1; up < 8; up++)
            for (int around = 0; around < 32; around++)
                for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}})
                    corner(around + x, up + y);
        unsigned buffer = 0;
        glGenVertexArrays(1, &_dome);
        glGenBuffers(1, &buffer);
        glBindVertexArray(_dome);
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof corners[0]), corners.data(),
                     GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glVertexAttribPointer(0, 3, GL_FLOAT, false, 20, nullptr);
        glEnableVertexAttribArray(1);
        glVertexAttribPointer(1, 2, GL_FLOAT, false, 20, reinterpret_cast<const void*>(12));
    }

    std::array<unsigned, 2> _textures = {}, _frames = {};
    unsigned _dome = 0;
    size_t _shown = 0;
    int _strip = 0;
    bool _complete = false;
    // Held, so that no other comes to lie where it was.
    Finish _of;
    double _energy = 0;
};

const Program& dome_program() {
    thread_local auto* program = new Program("of the sky's dome", R"(
layout(location = 0) in vec3 way;
layout(location = 1) in vec2 its_spot;
uniform mat4 to_picture;
uniform vec3 eye;
out vec2 spot;
void main() {
    gl_Position = (to_picture * vec4(eye + way, 1.0)).xyww;
    spot = its_spot;
}
)",
                                             R"(
uniform sampler2D map;
in vec2 spot;
layout(location = 0) out vec4 drawn;
void main() {
    // Below the horizon one row is all there is.
    float row = spot.y < 1.0 ? 0.0 : spot.y;
    drawn = texelFetch(map, ivec2(min(vec2(spot.x, row), vec2(textureSize(map, 0)) - 1.0)), 0);
}
)");
    return *program;
}

class Drawing {
public:
    Drawing(const Scene& scene, Target& target, Rendered& rendered)
        : _scene(scene), _eye(scene.eye()), _target(target), _rendered(rendered), _projection(projection(scene.eye())) {
        thread_local uint64_t frames = 0;
        _frame = ++frames;
    }

    void draw(Calls calls) {
        const bool as_map = _renew_sky_map();
        _upload();
        _set_state();
        // Triangles, three numbers each. The card begins with what it has while the rest is handed over.
        constexpr size_t PORTION = 3 * 4000;
        size_t first = 0, begun = 0, number = 0;
        const auto draw = [&](const Batch& batch) {
            const bool wanted = number >= calls.first && number - calls.first < calls.count;
            number++;
            return wanted ? _draw(batch, first) : first + batch.indices.size();
        };
        bool fills = true;
        for (const Batch& batch : _scene.solid()) {
            // What fills most of the picture came first.
            const bool turns_small = fills && batch.kind.shading.by_corner;
            if (first > begun && (turns_small || first >= begun + PORTION)) {
                glFlush();
                begun = first;
            }
            fills = fills && !turns_small;
            first = draw(batch);
        }
        if (as_map || _is_trial())
            _draw_dome();
        if (!as_map || _is_trial())
            _draw_sky();
        glEnable(GL_BLEND);
        glDepthMask(GL_FALSE);
        for (const Batch& batch : _scene.veils())
            first = draw(batch);
        reset_state();
    }

private:
    void _upload() {
        Stream& stream = Stream::the();
        stream.indices.clear();
        for (const std::span<const Batch> batches : {_scene.solid(), _scene.veils()})
            for (const Batch& batch : batches)
                stream.indices.insert(stream.indices.end(), batch.indices.begin(), batch.indices.end());
        glBindVertexArray(stream.layout);
        upload(GL_ELEMENT_ARRAY_BUFFER, index_buffer(), stream.indices);
        upload(GL_ARRAY_BUFFER, stream.corners, _scene.corners());
        if (!_scene.reals().empty())
            upload(GL_ARRAY_BUFFER, stream.reals, _scene.reals());
        glActiveTexture(GL_TEXTURE0 + ROWS);
        glBindTexture(GL_TEXTURE_2D, stream.rows);
        glBindSampler(ROWS, 0);
        // Drivers without a card compile shaders anew when the height of what they read is a power of two no longer.
        const size_t rows = _scene.rows().size();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, 4, static_cast<int>(std::bit_ceil(rows)), 0, GL_RGBA, GL_FLOAT,
                     nullptr);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 4, static_cast<int>(rows), GL_RGBA, GL_FLOAT, _scene.rows().data());
    }

    void _set_state() {
        const Colour& c = _scene.environment().background;
        const auto energy = static_cast<float>(_scene.environment().background_energy);
        glDisable(GL_SCISSOR_TEST);
        glDisable(GL_STENCIL_TEST);
        glDisable(GL_BLEND);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glDepthMask(GL_TRUE);
        glClearColor(c.r * energy, c.g * energy, c.b * energy, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glBlendEquation(GL_FUNC_ADD);
        glCullFace(GL_BACK);
        // Clockwise, but upside down.
        glFrontFace(GL_CCW);
    }

    Ready& _use(const Shading& shading, const std::string& shader) {
        Ready& its = ready(shading, shader);
        its.program.use();
        its.rested = 0;
        if (std::exchange(its.frame, _frame) == _frame)
            return its;
        const Environment& around = _scene.environment();
        const Colour light = around.ambient.light(around.ambient_energy);
        glUniform3f(its.eye, _eye.place.x, _eye.place.y, _eye.place.z);
        glUniform3f(its.ambient, light.r, light.g, light.b);
        glUniform3f(its.sun, _scene.sun().x, _scene.sun().y, _scene.sun().z);
        glUniform3f(its.to_sun, _scene.to_sun().x, _scene.to_sun().y, _scene.to_sun().z);
        _set_fog(its, around.fog);
        glUniform3f(its.grade, static_cast<float>(around.contrast), static_cast<float>(around.contrast_middle),
                    around.contrast == 1 ? 0.0f : 1.0f);
        glUniform4f(its.pixel_way, 2 * _eye.across / static_cast<float>(_eye.width),
                    2 * _eye.down / static_cast<float>(_eye.height), -_eye.across, -_eye.down);
        // Kept small: a shader's reals are coarse.
        glUniform1f(its.time, static_cast<float>(std::fmod(Clock::now(), 3600)));
        return its;
    }

    void _set_fog(const Ready& its, const Colour& colour) {
        // Halves instead of powers of e.
        glUniform4f(its.fog, colour.r, colour.g, colour.b,
                    static_cast<float>(_scene.environment().fog_density / std::log(2.0)));
    }

    void _set_lamps(const Ready& its, const LampList& list, int room) {
        // Where there are fewer lamps than the program has room for, the others stay dark and far away.
        std::array<std::array<float, 4>, MOST_LAMPS> places, colours{}, ways{};
        places.fill({0, -1e4f, 0, 1});
        for (int i = 0; i < list.count; i++) {
            const auto at = static_cast<size_t>(i);
            const Lamp& lamp = _scene.lamps()[static_cast<size_t>(list.lamps[at])];
            places[at] = {lamp.place.x, lamp.place.y, lamp.place.z, 1 / lamp.range};
            colours[at] = {lamp.colour.x, lamp.colour.y, lamp.colour.z, lamp.fading};
            ways[at] = {lamp.way.x, lamp.way.y, lamp.way.z, lamp.edge};
        }
        glUniform4fv(its.lamp_places, room, places[0].data());
        glUniform4fv(its.lamp_colours, room, colours[0].data());
        if (list.cones)
            glUniform4fv(its.lamp_ways, room, ways[0].data());
    }

    void _bind_skins(int texture) {
        glActiveTexture(GL_TEXTURE0 + SKINS);
        glBindTexture(GL_TEXTURE_2D_ARRAY,
                      texture == ON_PAGES ? Pages::all().texture() : Skins::all().texture(texture));
        set_reading(SKINS, texture == ON_PAGES ? Reading::hard : Reading::hard_from_afar_repeated);
    }

    void _blend(const Kind& kind) {
        if (kind.cover == Cover::added)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        else
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
        (kind.over_all ? glDisable : glEnable)(GL_DEPTH_TEST);
    }

    size_t _draw(const Batch& batch, size_t first) {
        const Kind& kind = batch.kind;
        const size_t next = first + batch.indices.size();
        const Finish* own = kind.own ? _scene.own_shader(kind.own) : nullptr;
        Shading shading = kind.shading;
        const LampList* lamps = batch.lamps < 0 ? nullptr : &_scene.lamp_lists()[static_cast<size_t>(batch.lamps)];
        if (lamps) {
            shading.lamps = room_for(lamps->count, shading.by_corner);
            shading.cones = lamps->cones;
        }
        Ready& its = _use(shading, own ? own->look().shader : std::string());
        its.looks |= look_of(kind);
        if (!its.program.works())
            return next;
        _bind_skins(kind.texture);
        if (own)
            its.program.set(own->values(), FIRST_OWN, true);
        if (lamps)
            _set_lamps(its, *lamps, shading.lamps);
        static const Frame nowhere{Transform3()};
        const Frame& frame = batch.mesh ? _scene.frames()[static_cast<size_t>(batch.frame)] : nowhere;
        glUniformMatrix4fv(its.to_picture, 1, false, (_projection * matrix(frame)).data());
        glUniformMatrix4fv(its.to_world, 1, false, matrix(frame).data());
        glUniform2i(its.rows_from, batch.mesh ? batch.first_row : 0, batch.mesh ? batch.row_step : 1);
        if (kind.veils())
            _blend(kind);
        // What adds its light fades away in fog, and adds none of the fog's.
        const bool fades = kind.cover == Cover::added && kind.shading.fogged;
        if (fades)
            _set_fog(its, rgb(0));
        (kind.both_sides ? glDisable : glEnable)(GL_CULL_FACE);
        Stream& stream = Stream::the();
        glBindVertexArray(batch.mesh               ? batch.mesh->layout
                          : _scene.reals().empty() ? stream.layout
                                                   : stream.layout_with_reals);
        glDrawElements(kind.lines ? GL_LINES : GL_TRIANGLES, static_cast<int>(batch.indices.size()), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * sizeof(uint32_t)));
        if (fades)
            _set_fog(its, _scene.environment().fog);
        _rendered.calls++;
        _rendered.triangles += static_cast<int>(batch.indices.size() / 3);
        return next;
    }

    // Specks of all that will be drawn: the sky in each of its ways.
    bool _is_trial() const { return _target.width() < _eye.width; }

    // Before the rest: to change between pictures within a frame takes long. False where the sky itself has to be
    // drawn, as it changes at once, or as its map isn't complete yet.
    bool _renew_sky_map() {
        // Where more pixels show it than the map has, all of that is drawn at once.
        constexpr int LARGE = 400000;
        const Environment& around = _scene.environment();
        if (!around.sky)
            return false;
        SkyMap& map = SkyMap::the();
        if (around.lively_sky && !_is_trial()) {
            map.forget();
            return false;
        }
        map.see(around.sky, around.background_energy);
        if (_is_trial() && map.complete())
            return true;
        if (!_use_sky(true))
            return false;
        const auto [first, last] = map.begin(!map.complete() && _eye.width * _eye.height > LARGE);
        glDisable(GL_DEPTH_TEST);
        glDisable(GL_BLEND);
        glEnable(GL_SCISSOR_TEST);
        glScissor(0, first, SKY_AROUND, last - first);
        glDrawArrays(GL_TRIANGLES, 0, 3);
        glDisable(GL_SCISSOR_TEST);
        _rendered.calls++;
        _target.bind();
        return map.complete();
    }

    bool _use_sky(bool mapped) {
        const Environment& around = _scene.environment();
        if (!around.sky)
            return false;
        const FinishLook& look = around.sky.look();
        Ready& its = _use({.lit = false, .fogged = false, .own = true, .sky = true, .mapped = mapped}, look.shader);
        if (!its.program.works())
            return false;
        its.program.set(around.sky.values(), FIRST_OWN, true);
        const Frame ways(_eye.right * _eye.across, _eye.up * -_eye.down, _eye.forward, {});
        glUniformMatrix4fv(its.to_world, 1, false, matrix(ways).data());
        glUniform2f(its.sky, static_cast<float>(around.background_energy), static_cast<float>(around.fog_on_sky));
        glUniform3f(its.sky_fog, around.fog.r, around.fog.g, around.fog.b);
        glUniform4f(its.sky_tint, look.tint.r, look.tint.g, look.tint.b, look.tint.a);
        glDisable(GL_CULL_FACE);
        glBindVertexArray(Stream::the().layout);
        return true;
    }

    void _draw_sky() {
        if (!_use_sky(false))
            return;
        glDrawArrays(GL_TRIANGLES, 0, 3);
        _rendered.calls++;
    }

    void _draw_dome() {
        if (!_scene.environment().sky)
            return;
        const Program& dome = dome_program();
        dome.use();
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, SkyMap::the().shown());
        glBindSampler(0, 0);
        glUniform1i(dome.place("map"), 0);
        glUniform3f(dome.place("eye"), _eye.place.x, _eye.place.y, _eye.place.z);
        glUniformMatrix4fv(dome.place("to_picture"), 1, false, _projection.data());
        glDisable(GL_CULL_FACE);
        glBindVertexArray(SkyMap::the().dome());
        glDrawArrays(GL_TRIANGLES, 0, SkyMap::CORNERS);
        _rendered.calls++;
    }

    const Scene& _scene;
    const Eye& _eye;
    Target& _target;
    Rendered& _rendered;
    const Matrix _projection;
    uint64_t _frame = 0;
};

// Deleted in a drawn frame: a mesh may go when there is no graphics context any more.
std::vector<std::pair<unsigned, unsigned>>& dead() {
    thread_local auto* meshes = new std::vector<std::pair<unsigned, unsigned>>;
    return *meshes;
}

}

void ReadyMesh::to_card() {
    glGenBuffers(1, &corners);
    layout = make_layout(corners);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(cut.corners.size() * sizeof(Corner)), cut.corners.data(),
                 GL_STATIC_DRAW);
    // The corners stay: copies are put together from them in each frame.
    glBindVertexArray(0);
}

ReadyMesh::~ReadyMesh() {
    if (layout)
        dead().emplace_back(layout, corners);
}

bool space_parts::render(const Scene& scene, Target& target, Rendered& rendered, Calls calls) {
    rendered = {};
    if (!target.bind())
        return false;
    for (const auto& [layout, corners] : std::exchange(dead(), {})) {
        glDeleteVertexArrays(1, &layout);
        glDeleteBuffers(1, &corners);
    }
    Drawing(scene, target, rendered).draw(calls);
    return true;
}

bool space_parts::is_ready(const Kind& kind, const std::string& shader) {
    const auto known = programs().find({kind.shading, shader});
    return known != programs().end() && known->second.looks & look_of(kind);
}

void space_parts::forget_shaders(int worlds) {
    for (auto& [key, its] : programs())
        its.rested++;
    std::erase_if(programs(), [worlds](const auto& known) { return known.second.rested > worlds; });
}
