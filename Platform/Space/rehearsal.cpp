#include "Platform/Space/rehearsal.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "Platform/Device/graphics_beside.h"
#include "Platform/Files/packaged.h"
#include "Platform/Picture/source.h"
#include "Platform/Space/renderer.h"
#include "Platform/Space/skins.h"

using namespace space_parts;
using rehearsal::Trial;

namespace {

// What is compiled depends on whether a picture's sides are powers of two, not on its size.
int short_side_like(int side) {
    return std::has_single_bit(static_cast<unsigned>(side)) ? 4 : 3;
}

std::vector<ShaderParameter> parameters(const Finish& finish) {
    const std::string& shader = finish.look().shader;
    return shader_parameters(shader.empty() ? "" : packaged::text("Data/Shaders/Space/" + shader + ".glsl"));
}

struct Order {
    Trial trial;
    uint32_t form;

    // What the driver compiles once.
    auto key() const {
        std::string shaders;
        for (const Finish& finish : {trial.finish, trial.around.sky}) {
            shaders += finish.look().shader + " ";
            for (const Picture& picture : finish.values().pictures())
                shaders += std::to_string(picture.source()->width + 10 * picture.source()->height) + " ";
        }
        return std::tuple(trial.kind.shading, trial.kind.cover, trial.kind.over_all, form, shaders);
    }
};

class Stage {
public:
    // Never destroyed: its threads wait for more until the program ends.
    static Stage& all() {
        static auto* stage = new Stage;
        return *stage;
    }

    void add(Order order) {
        const std::lock_guard lock(_mutex);
        if (_threads == 0 || !_known.insert(order.key()).second)
            return;
        if (_open == 0)
            _asked = 0;
        _asked++;
        _open++;
        _waiting.push_back(std::move(order));
        _wake.notify_one();
    }

    double share_done() {
        const std::lock_guard lock(_mutex);
        return _open == 0 ? 1 : 1 - static_cast<double>(_open) / static_cast<double>(_asked);
    }

private:
    Stage() {
        const std::lock_guard lock(_mutex);
        // The player waits for them on his first evening. One core is left to the frame, one to its drawing.
        _threads = std::clamp(std::thread::hardware_concurrency(), 3u, 8u) - 2;
        const std::vector<GraphicsBeside> all = GraphicsBeside::open(_threads);
        _threads = all.size();
        for (const GraphicsBeside& graphics : all)
            std::thread([this, graphics] { _draw(graphics); }).detach();
    }

    void _draw(const GraphicsBeside& graphics) {
        std::optional<GraphicsBeside::Turn> turn(std::in_place);
        if (!graphics.use())
            return _leave();
        Pages::all().begin_small();
        Target target(8, 8, true);
        Scene scene;
        for (;;) {
            turn.reset();
            _wait();
            turn.emplace();
            if (const std::optional<Order> order = _take()) {
                _draw(*order, scene, target);
                const std::lock_guard lock(_mutex);
                _open--;
            }
        }
    }

    void _wait() {
        std::unique_lock lock(_mutex);
        _wake.wait(lock, [this] { return !_waiting.empty(); });
    }

    std::optional<Order> _take() {
        const std::lock_guard lock(_mutex);
        if (_waiting.empty())
            return {};
        std::optional<Order> order = std::move(_waiting.front());
        _waiting.pop_front();
        return order;
    }

    // The others do its work, if there are any.
    void _leave() {
        const std::lock_guard lock(_mutex);
        if (--_threads > 0)
            return;
        _waiting.clear();
        _open = 0;
    }

    static void _draw(const Order& order, Scene& scene, Target& target) {
        const Trial& trial = order.trial;
        scene.begin(trial.eye, trial.around);
        if (trial.kind.drawn) {
            Kind kind = trial.kind;
            if (kind.texture != ON_PAGES)
                kind.texture = Skins::all().empty_texture(order.form);
            if (trial.finish) {
                kind.own = trial.finish.state();
                scene.add_own_shader(trial.finish);
            }
            scene.add_speck(kind);
        }
        Rendered rendered;
        render(scene, target, rendered);
        glFinish();
        // The frame finds on disk what was compiled here.
        forget_shaders(0);
        end_picture_frame();
    }

    std::mutex _mutex;
    std::condition_variable _wake;
    std::deque<Order> _waiting;
    std::set<decltype(std::declval<Order>().key())> _known;
    size_t _threads = 0, _asked = 0, _open = 0;
};

}

Finish rehearsal::stand_in(const Finish& finish) {
    const FinishLook& look = finish.look();
    Finish other({.lit = look.lit, .fogged = look.fogged, .shader = look.shader});
    for (const ShaderParameter& parameter : parameters(finish))
        if (const Picture* picture = finish.values().picture(parameter.name); picture && picture->source())
            other.set(parameter.name, Picture(Image(short_side_like(picture->source()->width),
                                                    short_side_like(picture->source()->height))));
    return other;
}

void rehearsal::add(Trial trial) {
    const Kind& kind = trial.kind;
    const uint32_t form = kind.drawn ? Skins::all().form(kind.texture) : 0;
    Stage::all().add({std::move(trial), form});
}

double rehearsal::share_done() {
    return Stage::all().share_done();
}
