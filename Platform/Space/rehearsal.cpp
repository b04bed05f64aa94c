#include "Platform/Space/rehearsal.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <condition_variable>
#include <deque>
#include <mutex>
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
        return std::tuple(trial.kind.shading, trial.kind.cover, trial.kind.over_all, trial.with_reals, form, shaders);
    }
};

class Stage {
public:
    // Never destroyed: its threads wait for more until the program ends.
    static Stage& all() {
        static auto* stage = new Stage;
        // The driver must not go while one of them is in it.
        static const struct End {
            ~End() { all()._end(); }
        } end;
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
        _threads = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 3u);
        const std::vector<GraphicsBeside> all = GraphicsBeside::open(_threads);
        _threads = _busy = all.size();
        for (const GraphicsBeside& graphics : all)
            std::thread([this, graphics] { _draw(graphics); }).detach();
    }

    void _draw(const GraphicsBeside& graphics) {
        if (!graphics.use())
            return _leave();
        Pages::all().begin_small();
        Target target(8, 8, true);
        Scene scene;
        std::unique_lock lock(_mutex);
        for (;;) {
            _busy--;
            _idle.notify_all();
            _wake.wait(lock, [this] { return !_waiting.empty(); });
            const Order order = std::move(_waiting.front());
            _waiting.pop_front();
            _busy++;
            lock.unlock();
            _draw(order, scene, target);
            lock.lock();
            _open--;
        }
    }

    // The others do its work, if there are any.
    void _leave() {
        const std::lock_guard lock(_mutex);
        _busy--;
        _idle.notify_all();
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
            scene.add_speck(kind, trial.with_reals);
        }
        Rendered rendered;
        render(scene, target, rendered);
        glFinish();
        end_picture_frame();
    }

    void _end() {
        std::unique_lock lock(_mutex);
        _open -= _waiting.size();
        _waiting.clear();
        _idle.wait(lock, [this] { return _busy == 0; });
    }

    std::mutex _mutex;
    std::condition_variable _wake, _idle;
    std::deque<Order> _waiting;
    std::set<decltype(std::declval<Order>().key())> _known;
    size_t _threads = 0, _asked = 0, _open = 0;
    // How many threads are in the driver, from the making of their context on.
    size_t _busy = 0;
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
