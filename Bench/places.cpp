// The first world's places: how long the longest slice of building one takes, and a finished frame of it seen all
// round from where one arrives and from every gate. Milliseconds, and the most triangles of any frame. Rooms likewise.
// And how long a frame takes in which something comes that wasn't there before.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <thread>

#include "Bench/street.h"
#include "Bench/worked.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/label.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/ordnance_view.h"
#include "Systems/Retro/Place/retro_effect_batch.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_precipitation.h"
#include "Systems/Retro/Rooms/retro_core.h"
#include "Systems/Retro/Rooms/retro_shelter.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_lands.h"
#include "Systems/Retro/View/retro_marks.h"

namespace {

// Builds a place in an unseen window and times finished frames of it. `measure` is the common path
// of yards and rooms: it sets the place up, builds it slice by slice, has the view prepare, draws
// a first frame and hands over to `measure_frames`, which the street and the fights use too. What
// moves between two frames is passed in as a function. `measure_frames` reads the game's clock,
// which must run; `latecomer` holds that clock and so reckons its frames itself.
constexpr const char* MAPS[] = {"razdolye",       "burned_ozerki",      "oparino", "topi",      "yurga",
                                "kemerovo",       "energograd_garages", "avrorsk", "rot_marsh", "uley",
                                "predator_lands", "zone_razdolye__topi"};

// With map and room alone a spot gets no furniture, no burst and no gang. `look` is tested as a
// pointer: null means that no gang is set.
struct Spot {
    const char *map, *room;
    // Of the player's house, with all its furniture.
    int level = 0;
    bool core_bursts = false;
    // Of a gang's hall, with ten people in it.
    const char* look = nullptr;
};
// A room's index here is the first argument of its benchmark, so one put in between shifts the
// numbers of those after it.
constexpr Spot ROOMS[] = {{"razdolye", "shop"},
                          {"razdolye", "hospital"},
                          {"kemerovo", "hangar"},
                          {"avrorsk", "casino"},
                          {"avrorsk", "kennel"},
                          {"yurga", "flat"},
                          {"oparino", "barracks"},
                          {"energograd_garages", "boiler"},
                          {"shelter", "house", 1},
                          {"shelter", "house", 2},
                          {"shelter", "house", 3},
                          {"uley", "core_lobby"},
                          {"world", "duel"},
                          {"world", "forest"},
                          {"world", "anomaly_forest_siberia"},
                          {"world", "anomaly_field_siberia"},
                          {"world", "anomaly_road_siberia"},
                          {"world", "anomaly_shore_siberia"},
                          {"uley", "core_hall"},
                          {"uley", "core_hall", 0, true},
                          {"gang_hq", "hall", 0, false, ""},
                          {"gang_hq", "hall", 0, false, "cinema"},
                          {"gang_hq", "hall", 0, false, "reactor"},
                          {"gang_hq", "hall", 0, false, "dacha"}};

// Takes a copy, as nth_element changes the order. Of an even count it gives the upper of the two
// in the middle: {4, 1, 3, 2} gives 3. The list must not be empty.
double median(std::vector<double> all) {
    std::nth_element(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(all.size() / 2), all.end());
    return all[all.size() / 2];
}

// The furniture is the same for every level; just the level itself differs.
Value furnished(int level) {
    Value placed = Value::record({{"stove", "shelter_stove_3"},
                                  {"bed", "shelter_bed_2"},
                                  {"carpet", "shelter_carpet_3"},
                                  {"dresser", "shelter_dresser_2"},
                                  {"door", "shelter_door_3"},
                                  {"pet_bed", "shelter_pet_bed"},
                                  {"workbench", "shelter_workbench"},
                                  {"repair", "shelter_repair"},
                                  {"bench_a", "shelter_bench_cook"},
                                  {"bench_b", "shelter_bench_technician"}});
    return Value::record({{"shelter", Value::record({{"level", level},
                                                     {"placed", std::move(placed)},
                                                     {"benches", Value::record({{"cook", 4}, {"technician", 4}})},
                                                     {"pet", "barsik"}})}});
}

// As CSV, all benchmarks must have the same ones.
constexpr const char* COUNTERS[] = {"building",    "longest_slice", "preparing", "slowest_step",
                                    "first_frame", "rebuilding",    "work",      "least",
                                    "median",      "worst",         "triangles", "calls"};

// A finished frame, again and again; `turn` comes before each.
template <class Turn, class Draw>
void measure_frames(benchmark::State& state, SpaceView& view, Turn turn, Draw draw) {
    std::vector<double> frames;
    int most = 0;
    double work = 0;
    for ([[maybe_unused]] const auto& _ : state) {
        // Stands before the clocks are read, so whatever `turn` does, even a whole frame of the
        // tree, is not measured. It gets the number of the coming frame, from 0.
        turn(frames.size());
        // Two measures of one frame: the time that passes, and the work of all threads together.
        // If 20 ms pass while four threads work 15 ms each, `work` gets 60.
        const double start = Clock::now(), before = worked(CLOCK_PROCESS_CPUTIME_ID);
        draw();
        glFinish();
        work += worked(CLOCK_PROCESS_CPUTIME_ID) - before;
        // The library wants seconds, the list of frames holds milliseconds. This time counts only
        // for benchmarks registered with UseManualTime.
        state.SetIterationTime(Clock::now() - start);
        frames.push_back((Clock::now() - start) * 1000);
        most = std::max(most, view.cost().triangles);
    }
    // Asking for a counter makes it with 0 if it is missing and leaves it alone if it is there.
    // What was measured before the loop is thus kept.
    for (const char* name : COUNTERS)
        state.counters[name];
    // Still 0 when nobody measured a first frame beforehand; then the first of the loop stands for
    // it. There must have been at least one.
    if (state.counters["first_frame"] == 0)
        state.counters["first_frame"] = frames.front();
    state.counters["work"] = work / static_cast<double>(frames.size());
    state.counters["least"] = *std::min_element(frames.begin(), frames.end());
    state.counters["median"] = median(frames);
    state.counters["worst"] = *std::max_element(frames.begin(), frames.end());
    // The most of any frame, while the calls below are those of the last one.
    state.counters["triangles"] = most;
    state.counters["calls"] = view.cost().calls;
}
template <class Turn>
void measure_frames(benchmark::State& state, SpaceView& view, Turn turn) {
    measure_frames(state, view, turn, [&view] { view.render(); });
}

// Gives the longest step.
double prepare(SpaceView& view) {
    double slowest = 0;
    // glFinish ends each step, so that the card's work for it is not left to the next one. Steps
    // of 3, 12 and 5 ms give 12; the sleep lies outside.
    for (bool goes_on = true; goes_on;) {
        const double start = worked();
        goes_on = view.prepare();
        glFinish();
        slowest = std::max(slowest, worked() - start);
        // Much is done beside the frames, which last longer elsewhere.
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
    }
    return slowest;
}

// Nobody comes to a place before other things were drawn and read.
void draw_card(Tree& tree) {
    WindowSurface::current()->add<Shade>(rgb(0))->fill_parent();
    WindowSurface::current()->add<Label>("Загрузка…");
    tree.frame();
    WindowSurface::current()->image();
}

void measure(benchmark::State& state, const Spot& spot) {
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    draw_card(tree);
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    auto* place = view->world().add<RetroPlace>();
    place->setup(RetroField::scenes(), spot.map, spot.room);
    // Furniture and gang are set before `build` starts, so that the building finds them.
    if (spot.level > 0)
        place->shelter_profile = furnished(spot.level);
    if (spot.look)
        place->gang = Value::record({{"look", spot.look}, {"name", "Северные волки"}, {"level", 10}});

    double longest = 0;
    const double began = worked();
    // The building goes on within the tree's frames, so each pass is one slice of it.
    for (const Running<> build = place->build(); build.running();) {
        const double start = worked();
        tree.frame();
        longest = std::max(longest, worked() - start);
        // Pictures are read beside the frames, which last longer elsewhere.
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
    }
    // Can be more than the slices together, as what `build()` does before the first pass counts
    // here too.
    state.counters["building"] = worked() - began;
    state.counters["longest_slice"] = longest;

    view->set_environment(place->environment);
    place->lighting->set(state.range(1) ? 1 : 0, {});
    // The arrival comes first. Outdoors the gates follow, and the camera visits the spots in this
    // order.
    std::vector<Point3> spots = {place->arrival({}).place};
    // They stand 4 to 22 ahead of the arrival and from -3 to 3 aside, in steps of 1.5. Without a
    // look the loop does not start, and somebody who could not be made is left out.
    for (int i = 0; spot.look && i < 10; i++)
        if (RetroActor* person = place->population->make_person("npc/gang_mechanic"))
            person->place = spots[0] - Point3{(i % 5 - 2) * 1.5, 0, 4.0 + i * 2};
    // Gates are given in the map's units, and `mpp` turns them into those of the space. Going back
    // by the normal takes the camera out of the middle of the gate.
    if (place->outdoor)
        for (const retro_gates::Gate& gate : retro_gates::gates(spot.map))
            spots.push_back(raised(gate.centre * place->mpp - gate.normal));
    auto* camera = view->world().add<Camera>(spots[0] + Point3{0, 1.6, 0});
    view->set_camera(camera);
    // This is time that passes, with the pauses between steps, while `prepare` gives the work of
    // its longest step. So `preparing` can be large where `slowest_step` is small.
    const double loading = Clock::now();
    state.counters["slowest_step"] = prepare(*view);
    state.counters["preparing"] = (Clock::now() - loading) * 1000;
    // Drawn after the preparing, so a long frame here shows what the preparing did not cover.
    const double first = Clock::now();
    view->render();
    glFinish();
    state.counters["first_frame"] = (Clock::now() - first) * 1000;
    if (place->shelter) {
        // Whatever the player places there costs one frame.
        const double start = worked();
        // Built a second time with the same furniture; the drawing after it belongs to the cost,
        // as new things first reach the card there.
        place->shelter->build(furnished(spot.level));
        view->render();
        glFinish();
        state.counters["rebuilding"] = worked() - start;
    }
    // Null in places without such a child, so it is tested before the burst.
    auto* core = place->child<retro_core>("VizoDove");
    measure_frames(state, *view, [&](size_t frame) {
        // 32 frames make a full turn at one spot, then comes the next: frame 40 stands at spot 40
        // / 32 = 1. With 128 frames there are four turns; where there are fewer spots, they begin
        // again from the arrival.
        constexpr size_t ROUND = 32;
        camera->place = spots[frame / ROUND % spots.size()] + Point3{0, 1.6, 0};
        camera->turn.y += 2 * M_PI / ROUND;
        if (core && spot.core_bursts) {
            // A burst that is over is made whole first, so that the next call can burst it anew.
            // The tree's frame then lets this take effect before the drawing.
            if (!core->bursting())
                core->set_alive(true);
            core->set_alive(false, true);
            tree.frame();
        }
    });
}

void place(benchmark::State& state) {
    const char* map = MAPS[state.range(0)];
    state.SetLabel(map);
    // Everything else keeps its default, so a yard has neither furniture nor gang.
    measure(state, {map, "yard"});
}

void room(benchmark::State& state) {
    const Spot& spot = ROOMS[state.range(0)];
    state.SetLabel(std::string(spot.map) + "/" + spot.room + (spot.core_bursts ? ", bursting" : "") +
                   (spot.look ? ", " : "") + (spot.look ? spot.look : ""));
    measure(state, spot);
}

// That of "space.cpp": no room may take longer.
void street_frame(benchmark::State& state) {
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    street::build(*view);
    prepare(*view);
    // Nothing moves between the frames, so they differ in time alone.
    measure_frames(state, *view, [](size_t) {});
}

// Four blasts with what flies around them.
class Blasts : public retro_effect_batch {
protected:
    void assemble() override {
        retro_effect_batch::assemble();
        for (int i = 0; i < 4; i++) {
            // The lights stand at x = -9, -3, 3 and 9. They are added once and stay, while the
            // effects are given anew in every update.
            auto* light = add<PointLight>(Point3{6.0 * i - 9, 1.2, -8});
            light->colour = {1, 0.62f, 0.28f};
            light->energy = 6;
            light->range = 14;
        }
        set_updating(true);
    }
    void update(double) override {
        begin_frame();
        // 48 effects in four rows of 12: x goes from -11 to 11, z from -5 to -14, in three
        // heights. Every fourth is a large explosion, which makes 12 of them and 36 small fires.
        for (int i = 0; i < 48; i++)
            effect(i % 4 == 0 ? "explosion" : "fire", i % 6, Point3{i % 12 * 2.0 - 11, 0.6 + i % 3, -5.0 - i / 12 * 3},
                   i % 4 == 0 ? 3 : 0.8, {1, 1, 1, i % 2 ? 1.0f : 0.7f});
        end_frame();
    }
};

// A fight around whoever stands at the arrival: figures, torches, blasts, marks and rain.
void add_fight(RetroPlace& place, Camera& camera) {
    const Point3 middle = camera.place;
    for (int i = 0; i < 30; i++) {
        // Each stands half a unit further than the one before, from 3 to 17.5, and up to 0.64
        // radians to either side of the direction in which the camera looks at first.
        const Point away = Point{0, -3 - i * 0.5}.turned((i % 9 - 4) * 0.16);
        if (RetroActor* figure = place.population->make_enemy(i % 3 ? "marauders" : "wild_dog"))
            figure->drive({.at = middle.ground() + away, .heading = {1, 0}, .moving = true});
        // Every third place gets a torch, ten in all, whether or not a figure could be made there.
        if (i % 3)
            continue;
        auto* torch = place.add<SpotLight>(raised(middle.ground() + away, 1.4));
        torch->turn.y = i;
        torch->energy = 6;
        torch->range = 17;
    }
    place.add<Blasts>()->place = middle;
    auto* marks = place.add<retro_marks>(place);
    // Marks are given in the map's units, hence the division by `mpp`; figures and torches use
    // those of the space.
    const Point here = middle.ground() / place.mpp;
    // The angle grows to 47 * 0.13 = 6.11, nearly a full circle, and the length from 60 to 107, so
    // no two shots lie on each other.
    for (int i = 0; i < 48; i++)
        marks->shot(here, here + Point{0, -60.0 - i}.turned(i * 0.13), 0.1, 0);
    for (int i = 0; i < 8; i++)
        marks->scorch(here + Point{i * 40.0 - 160, -200}, 90);
    place.add<RetroPrecipitation>(&camera)->set({.kind = "rain", .strength = 1}, 0.4);
}

void fight(benchmark::State& state) {
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    auto* place = view->world().add<RetroPlace>();
    place->setup(geometry::scenes(), "razdolye", "yard");
    for (const Running<> build = place->build(); build.running();)
        tree.frame();
    view->set_environment(place->environment);
    place->lighting->set(1, {.kind = "rain", .strength = 1});
    auto* camera = view->world().add<Camera>(place->arrival({}).place + Point3{0, 1.6, 0});
    view->set_camera(camera);
    // Place, light and camera are the same without the fight, so the difference between the two
    // runs is what the fight costs.
    if (state.range(0))
        add_fight(*place, *camera);
    // What was just added gets five frames to come into being, so that the preparing finds it
    // there.
    for (int i = 0; i < 5; i++)
        tree.frame();
    prepare(*view);
    measure_frames(state, *view,
                   [camera](size_t frame) { camera->turn.y = 0.3 * std::sin(0.1 * static_cast<double>(frame)); });
}

// Ten people who fight for a flag: beside a town of many windows, and on an open road.
void flag_fight(benchmark::State& state) {
    constexpr const char* FLAGS[] = {"refinery", "checkpoint"};
    state.SetLabel(FLAGS[state.range(0)]);
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    auto* place = view->world().add<RetroPlace>();
    place->setup(geometry::scenes(), "predator_lands", "yard");
    for (const Running<> build = place->build(); build.running();)
        tree.frame();
    view->set_environment(place->environment);
    place->lighting->set(state.range(1) ? 1 : 0, {});
    const Point flag = place->m(gang_model::territory(FLAGS[state.range(0)])["point"]).ground();
    // The camera stands 14 from the flag, at the height of the eyes. At turn 0 it looks along
    // negative z, straight at the flag.
    auto* camera = view->world().add<Camera>(raised(flag + Point{0, 14}, 1.6));
    view->set_camera(camera);
    place->add<retro_lands>();
    auto* marks = place->add<retro_marks>(*place);
    for (int i = 0; i < 10; i++) {
        // Ten steps of 0.63 radians close a circle around the flag, at distances of 3, 5, 7 and 9
        // in turn. They are in the space's units, so the shot below divides by `mpp`.
        const Point at = flag + Point{0, 3.0 + i % 4 * 2}.turned(i * 0.63);
        if (RetroActor* figure = place->population->make_enemy(i % 2 ? "gang_gunner" : "gang_raider"))
            figure->drive({.at = at, .heading = {1, 0}, .moving = true});
        marks->shot(at / place->mpp, flag / place->mpp, 0.1, 0);
    }
    for (int i = 0; i < 5; i++)
        tree.frame();
    prepare(*view);
    measure_frames(state, *view,
                   [camera](size_t frame) { camera->turn.y = 0.3 * std::sin(0.1 * static_cast<double>(frame)); });
}

// Two in the pit, who see each other across its whole length. All four grenades that they have go off at once, and
// again as soon as they are out. It may take no longer than the street.
void pit_fight(benchmark::State& state) {
    constexpr Point HERE{800, 1060}, FOE{1480, 496};
    constexpr double BLAST = 1.2;
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    auto* field = WindowSurface::current()->add<::canvas>();
    field->map_id = "world";
    field->room = "duel";
    field->point = HERE;
    auto made = make<RetroField>();
    made->canvas = field;
    RetroField* view = WindowSurface::current()->add(std::move(made));
    for (tree.frame(); view->loading(); tree.frame())
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
    const Point way = FOE - HERE;
    // Yaw 0 looks along negative y, hence the two signs. `way` is (680, -564), which gives
    // atan2(-680, 564), about -0.88.
    const double yaw = std::atan2(-way.x, -way.y);
    // The other one stands after a fifth of the way, at (936, 947.2), and aims back at the player.
    field->remote_players.push_back(
        {.model = RemotePlayer::new_model(), .point = HERE + way * 0.2, .aim = (-way).angle(), .weapon = "sks"});
    view->yaw = yaw;
    tree.frame();
    prepare(view->space());
    // A time long past, so the first frame already sets the grenades off.
    double out_at = 0;
    measure_frames(state, view->space(), [&](size_t frame) {
        // The clock runs freely here: new blasts follow after 1.2 seconds, not after a number of
        // frames. At 20 ms a frame that is about every 60th.
        if (state.range(0) && Clock::now() > out_at) {
            out_at = Clock::now() + BLAST;
            for (const double share : {0.25, 0.4, 0.6, 0.75})
                field->damage_fx->ordnance->explode_at(HERE + way * share, 90, rgb(0xffb050), false, 0);
        }
        // Sways by 0.2 around the line to the foe, so the blasts, which lie on that line, stay in
        // view.
        view->yaw = yaw + 0.2 * std::sin(0.1 * static_cast<double>(frame));
        tree.frame();
        // Only the picture is measured.
        glFinish();
    });
}

// Pixel for pixel of a large window, with all that brings them there.
void full_pixels(benchmark::State& state) {
    system_services::start(0, nullptr);
    Tree tree(make<WindowSurface>(Window::unseen({1600, 900})));
    draw_card(tree);
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    auto* place = view->world().add<RetroPlace>();
    // The dearest of all yards: many lamps, many houses, many trees.
    constexpr const char* PLACES[] = {"razdolye", "burned_ozerki", "pine_wood", "yurga"};
    state.SetLabel(PLACES[state.range(0)]);
    place->setup(geometry::scenes(), PLACES[state.range(0)], "yard");
    for (const Running<> build = place->build(); build.running();)
        tree.frame();
    view->set_environment(place->environment);
    place->lighting->set(state.range(1) ? 1 : 0, {});
    auto* camera = view->world().add<Camera>(place->arrival({}).place + Point3{0, 1.6, 0});
    view->set_camera(camera);
    state.counters["slowest_step"] = prepare(*view);
    view->set_still(false);
    WindowSurface& surface = *WindowSurface::current();
    Canvas canvas;
    const auto draw = [&] {
        canvas.begin(surface.window());
        surface.paint(canvas);
        canvas.finish();
        glFinish();
    };
    // One whole drawing before the loop, so that what the first painting brings with it is not
    // measured.
    draw();
    // Passes its own `draw`, which paints the whole surface instead of rendering the view alone.
    // 63 steps of 0.1 are 6.3, one full turn.
    measure_frames(
        state, *view, [camera](size_t) { camera->turn.y += 0.1; }, draw);
}

// Who or what comes when the loading card has long gone.
struct Latecomer {
    // `what` is either a word that `come` knows, "blast" or "concussion", or the beginning of an
    // enemy's id.
    const char *map, *what;
};
constexpr Latecomer LATECOMERS[] = {{"razdolye", "wild_dog"},  {"zone_lumber_camp__yurga", "forest_moose"},
                                    {"topi", "izbushka_1376"}, {"kolos", "kolos_773"},
                                    {"razdolye", "blast"},     {"razdolye", "concussion"}};

void come(std::string_view what, ::canvas& field, RetroField& view) {
    // 200 in the direction in which the player looks, so that what comes is in view at once.
    const Point ahead = field.point + view.forward2d() * 200;
    if (what == "concussion")
        return view.concuss(3);
    if (what == "blast")
        return field.damage_fx->ordnance->explode_at(ahead, 90, rgb(0xffb050), false, 0);
    // Replaces the whole population, so this one enemy is alone. From "wild_dog" the id
    // "wild_dog_101" is made, in the form that the field's other benchmarks use.
    field.population = Value::list({Value::record({{"enemy_id", std::string(what) + "_101"},
                                                   {"health", 60},
                                                   {"max_health", 60},
                                                   {"mode", "chase"},
                                                   {"point", to_value(ahead)}})});
    field.prepare_enemy();
}

// `first_frame` is the longest of the four after it came, `median` a quiet one before; by what this thread works.
void latecomer(benchmark::State& state) {
    constexpr double FRAME = 1.0 / 60;
    const Latecomer& one = LATECOMERS[state.range(0)];
    state.SetLabel(one.what);
    system_services::start(0, nullptr);
    // Every frame moves the game by exactly a sixtieth of a second, however long it takes. That is
    // why `worked` measures here and not the clock.
    Clock::hold();
    Tree tree(make<WindowSurface>(Window::unseen({1600, 900})));
    WindowSurface& surface = *WindowSurface::current();
    auto* field = surface.add<::canvas>();
    field->map_id = one.map;
    field->point = to_point(geometry::room_data("yard", one.map)["spawn"]);
    auto made = make<RetroField>();
    made->canvas = field;
    RetroField* view = surface.add(std::move(made));
    const auto frame = [&] {
        const double before = worked();
        Clock::move(FRAME);
        tree.frame();
        // Asked for within the measured span, so that drawing the picture counts as well as the
        // tree's frame.
        surface.image();
        return worked() - before;
    };
    for (frame(); view->loading(); frame())
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    for (const char* name : COUNTERS)
        state.counters[name];
    for ([[maybe_unused]] const auto& _ : state) {
        std::vector<double> quiet, first;
        for (int i = 0; i < 30; i++)
            quiet.push_back(frame());
        // The 30 quiet frames come first and give the measure to compare with. What the arrival
        // costs then falls into the very next frames.
        come(one.what, *field, *view);
        for (int i = 0; i < 4; i++)
            first.push_back(frame());
        state.counters["median"] = median(quiet);
        state.counters["first_frame"] = *std::ranges::max_element(first);
        // The counter holds milliseconds, the library wants seconds.
        state.SetIterationTime(state.counters["first_frame"] / 1000);
    }
    // The clock is shared by the whole program, and the other benchmarks here need it running.
    Clock::let_go();
}

}

BENCHMARK(latecomer)
    ->DenseRange(0, std::size(LATECOMERS) - 1)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
BENCHMARK(full_pixels)
    ->ArgNames({"", "night"})
    ->ArgsProduct({{0, 1, 2, 3}, {0, 1}})
    ->Iterations(63)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
// The camera sways by sin(0.1 * frame): 126 frames come to 12.6, two full swings, so both sides
// are seen equally often.
BENCHMARK(fight)->ArgNames({"fight"})->Arg(0)->Arg(1)->Iterations(126)->Unit(benchmark::kMillisecond)->UseManualTime();
BENCHMARK(flag_fight)
    ->ArgNames({"", "night"})
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->Iterations(126)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();

BENCHMARK(place)
    ->ArgNames({"", "night"})
    ->ArgsProduct({benchmark::CreateDenseRange(0, std::size(MAPS) - 1, 1), {0, 1}})
    ->Iterations(128)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
BENCHMARK(room)
    ->ArgNames({"", "night"})
    ->ArgsProduct({benchmark::CreateDenseRange(0, std::size(ROOMS) - 1, 1), {0, 1}})
    ->Iterations(128)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
// With 0 no grenade goes off, so the two runs differ by what the four blasts cost.
BENCHMARK(pit_fight)
    ->ArgNames({"grenades"})
    ->Arg(0)
    ->Arg(1)
    ->Iterations(128)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
BENCHMARK(street_frame)->Iterations(128)->Unit(benchmark::kMillisecond)->UseManualTime();
