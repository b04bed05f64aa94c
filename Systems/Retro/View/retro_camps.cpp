#include "Systems/Retro/View/retro_camps.h"

#include "Data/Models/ambient_life.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Sound/placed_player.h"
#include "Platform/Space/model.h"
#include "Platform/Space/space_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Figures/wear_layers.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/View/retro_barks.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/soft_label.h"

namespace {

constexpr double LOG_RADIUS = 0.21, PIT_SCALE = 2;
// Field units from the fire to the gear.
constexpr double GEAR_OUT = 76;
// Metres within which a log must lie for one to sit on it, and from which on nobody is heard.
constexpr double SITS = 1.5, HEARD = 8;
constexpr Size BUBBLE{420, 62};

std::string camp_picture(std::string_view name) {
    return "Data/Art/Retro/camp/prop_" + std::string(name) + ".png";
}

// Sits: two pairs of pictures, on a log and on the ground. Warming hands rest, busy ones don't.
class Sitter : public RetroActor {
public:
    bool on_log = true;
    bool busy = false;
    // So that people of one camp don't move in step.
    double beat = 0;

protected:
    void update(double seconds) override {
        beat += 2 * seconds;
        RetroActor::update(seconds);
    }
    void display(Point to_camera, bool looks_right) override {
        const double angle = std::abs(std::atan2(facing.cross(to_camera), facing.dot(to_camera)));
        const int view = std::clamp(static_cast<int>(std::lround(angle / (PI / 4))), 0, 4);
        const int row = (on_log ? 0 : 2) + (busy ? static_cast<int>(beat * 0.6) % 2 : 0);
        show_cell(sheet(sprite_key), row, view, to_camera, looks_right);
    }
};

}

void retro_camps::assemble() {
    retro_effect_batch::assemble();
    _place_key = _state.place();
    for (size_t i = 0; i < _state.ambient->camps.size(); i++)
        _build_camp(i);
    for (const ambient_camps::Seat& seat : _state.ambient->seats)
        _seat(seat);
    set_updating(true);
}

void retro_camps::leave() {
    // A field that is only put aside comes back with them.
    if (closing())
        for (soft_label* bubble : std::exchange(_bubbles, {}))
            bubble->free_later();
    retro_effect_batch::leave();
}

// Building -----------------------------------------------------------------------------------------------------------

void retro_camps::_build_camp(size_t index) {
    const Value camp = _state.ambient->camps[index];
    const Point fire = to_point(camp["fire"]);
    const double scale = camp["fire_scale"].real(1);
    if (Model* pit = _prop("campfire", at(fire, 0))) {
        pit->scale = Point3{1, 1, 1} * (PIT_SCALE * scale);
        // Its own fire shines on it.
        pit->finish = RetroAssets::cutout(RetroAssets::model_picture_path("campfire"));
    } else {
        _stand_flat("fire_pit", fire, true);
    }
    for (const Value& log : camp["logs"].items())
        _lay_log(log);
    for (const Value& thing : camp["decor"].items())
        _stand_flat(thing["item"].text(), to_point(thing["at"]), false);
    auto* light = add<PointLight>(at(fire, 0.8));
    light->colour = {1, 0.55f, 0.22f};
    light->range = camp["light"].real(240) * mpp;
    _lights.push_back(light);
    auto* sound = add<PlacedPlayer>(Sound::load("Data/Audio/Soundscape/camp_fire.ogg"), "Ambience", at(fire, 0.4));
    sound->unit = 3;
    sound->range = 22;
    sound->set_level(-4);
    sound->set_loops(true);
    _sounds.push_back(sound);
    _bubbles.push_back(_field.bubbles().add(make_bubble(BUBBLE, rgb(0xe5dbc2))));
    if (_field.place()->outdoor)
        _lay_gear(camp, index);
}

Model* retro_camps::_prop(std::string_view name, Point3 at, double turn) {
    const Mesh mesh = RetroAssets::model(name);
    if (mesh.empty())
        return nullptr;
    const Finish finish = _field.place()->scatter->prop_material(RetroAssets::model_picture_path(name));
    auto* model = add<Model>(mesh.with(finish), at);
    model->turn.y = turn;
    return model;
}

void retro_camps::_stand_flat(std::string_view picture, Point point, bool lies) {
    const std::string path = camp_picture(picture);
    if (!Picture::exists(path))
        return;
    auto* prop = add<Sprite>(Picture::load(path), at(point, lies ? 0.02 : 0));
    prop->pixel = 2 * mpp / ambient_life::data()["props"]["pixels_per_world"].real(2);
    if (lies) {
        prop->facing = Facing::fixed;
        prop->turn.x = -PI / 2;
    } else {
        prop->middle = {0.5, 1};
    }
    prop->join_group("retro_dimmed");
}

void retro_camps::_lay_log(const Value& log) {
    const Point from = to_point(log["from"]) * mpp, to = to_point(log["to"]) * mpp;
    const double length = from.distance(to);
    const auto lay = [&](const Finish& finish, double radius, double its_length) {
        const Mesh body = shapes::cylinder({.bottom = radius, .top = radius, .height = its_length, .sides = 8});
        auto* model = add<Model>(body.with(finish), raised((from + to) / 2, LOG_RADIUS));
        // An upright log, laid down.
        model->turn = {PI / 2, turn_to_face(to - from), 0};
    };
    const bool known = Picture::exists(RetroAssets::texture_path("props_bark"));
    Finish bark = RetroAssets::surface(known ? "props_bark" : "crate", {0.9f, 0.85f, 0.8f}).copy();
    FinishLook look = bark.look();
    look.repeat = {2, std::max(1.0, length / 0.8)};
    bark.set_look(std::move(look));
    lay(bark, LOG_RADIUS, length);
    // Its heart shows where it was sawn.
    lay(RetroAssets::surface("props_cut"), 0.96 * LOG_RADIUS, length + 0.01);
}

Point retro_camps::gear_way(Point fire, const std::vector<Point>& taken) {
    Point best{1, 0};
    double most = -1;
    for (int i = 0; i < 24; i++) {
        const Point way = Point{1, 0}.turned(i * PI / 12);
        double free = std::numeric_limits<double>::max();
        for (const Point one : taken)
            free = std::min(free, one.distance(fire + way * GEAR_OUT));
        if (free > most) {
            most = free;
            best = way;
        }
    }
    return best;
}

void retro_camps::_lay_gear(const Value& camp, size_t index) {
    std::vector<Point> taken;
    for (const size_t seat : _state.ambient->members[index])
        taken.push_back(_state.ambient->seats[seat].point);
    for (const Value& log : camp["logs"].items()) {
        const Point from = to_point(log["from"]), to = to_point(log["to"]);
        taken.insert(taken.end(), {from, to, (from + to) / 2});
    }
    for (const Value& thing : camp["decor"].items())
        taken.push_back(to_point(thing["at"]));
    const Point fire = to_point(camp["fire"]), out = gear_way(fire, taken), along{-out.y, out.x};
    const double turn = std::atan2(-along.y, along.x);
    const Point3 stump = at(fire + out * GEAR_OUT, 0);
    if (!_prop("camp_stump", stump, turn))
        return;
    for (const Point offset : {Point{-1.05, 0}, Point{-0.5, 0.75}})
        _prop("stash_backpack", stump + raised(along * offset.x + out * offset.y), turn + 0.9 + 1.7 * offset.y);
}

// People -------------------------------------------------------------------------------------------------------------

void retro_camps::_seat(const ambient_camps::Seat& seat) {
    const Value& spec = seat.spec;
    const Value camp = _state.ambient->camps[seat.camp];
    const std::string base = spec["base"].text("stand"), enemy = spec["enemy"].text();
    const std::string outfit = spec["outfit"].text("vagrant_a"), key = "camp/" + (enemy.empty() ? outfit : enemy);
    const Point facing = Point{1, 0}.turned(seat.angle);
    Held<RetroActor> actor;
    Point place = seat.point * mpp;
    // Nobody sits whom nobody drew sitting.
    const bool sits = base != "stand" && RetroActor::has_sprite(key);
    if (sits) {
        auto sitter = make<Sitter>();
        sitter->on_log = base == "sit_log";
        sitter->busy = spec["hands"].text("warm") != "warm";
        sitter->beat = text_hash(std::to_string(seat.point.x) + "," + std::to_string(seat.point.y)) % 100 / 10.0;
        sitter->height = 1.3;
        sitter->sprite_key = key;
        actor = std::move(sitter);
        if (base == "sit_log")
            place = _on_log(camp, place, facing);
    } else {
        actor = make<RetroActor>();
        actor->height = 1.8;
        actor->sprite_key = enemy.empty() ? wear_layers::sheet_for(ambient_life::outfit(outfit)) : "enemy/" + enemy;
    }
    actor->actor_id = enemy;
    actor->hostile = false;
    actor->puppet = actor->untouchable = true;
    actor->place = raised(place);
    actor->facing = facing;
    actor->tint = {0.95f, 0.82f, 0.67f};
    Model* stick = sits && spec["hands"].view() == "roast" ? _hold_stick(camp, seat) : nullptr;
    _people.push_back({add(std::move(actor)), stick});
}

// On the nearest log, a little before its middle.
Point retro_camps::_on_log(const Value& camp, Point at, Point facing) const {
    Point best = at;
    double nearest = SITS;
    for (const Value& log : camp["logs"].items()) {
        const Point spot = polygon::nearest(at, to_point(log["from"]) * mpp, to_point(log["to"]) * mpp);
        if (spot.distance(at) <= nearest) {
            nearest = spot.distance(at);
            best = spot + facing * (LOG_RADIUS + 0.04);
        }
    }
    return best;
}

Model* retro_camps::_hold_stick(const Value& camp, const ambient_camps::Seat& seat) {
    const Point way = to_point(camp["fire"]) - seat.point, toward = way.direction();
    const bool low = seat.spec["base"].view() == "sit_ground";
    Model* stick = _prop("stick_rat", at(seat.point + toward * 12, low ? 0.42 : 0.62));
    if (!stick)
        return nullptr;
    const double reach = std::clamp((way.length() - 12) * mpp - 0.7, 0.8, 1.9);
    stick->turn = {0, std::atan2(-toward.y, toward.x), 14 * M_PI / 180};
    stick->scale = Point3{1, 1, 1} * (reach / 1.1);
    return stick;
}

// Every frame --------------------------------------------------------------------------------------------------------

void retro_camps::update(double) {
    // He has been moved on already, while the next place is made ready: its camps are others.
    if (_state.place() != _place_key)
        return;
    begin_frame();
    const double time = _state.world_time;
    const Value& camps = _state.ambient->camps;
    for (size_t i = 0; i < _lights.size(); i++) {
        const bool burns = _state.ambient->burns(_state, camps[i]);
        if (burns != _sounds[i]->playing())
            burns ? _sounds[i]->play() : _sounds[i]->stop();
        _bubbles[i]->set_visible(false);
        _lights[i]->energy = 0;
        if (!burns)
            continue;
        const RetroSheet fire = RetroActor::sheet("fx/fx_fire");
        const double width = 1.1 * camps[i]["fire_scale"].real(1);
        if (fire) {
            const Rect cell = fire.cell(0, 0);
            effect("fire", static_cast<int>(std::fmod(8 * time, 6)),
                   at(to_point(camps[i]["fire"]), width * cell.height / cell.width / 2), width);
        }
        _lights[i]->energy = 1.25 + 0.13 * std::sin(7.3 * time) + 0.07 * std::sin(11.1 * time);
    }
    for (size_t i = 0; i < _people.size(); i++)
        _tend(_state.ambient->seats[i], _people[i], i);
    end_frame();
}

void retro_camps::_tend(const ambient_camps::Seat& seat, Person& person, size_t number) {
    const Value camp = _state.ambient->camps[seat.camp];
    // Whoever fights sits no more.
    const std::string enemy = seat.spec["enemy"].text();
    const bool fights = !enemy.empty() && std::ranges::any_of(_state.enemy_rows, [&](const auto& one) {
        return one.second.visible && ecology_model::kind(one.first) == ecology_model::kind(enemy);
    });
    const bool there = !fights && !_state.ambient->gone(_state, camp, seat.spec);
    person.actor->set_visible(there);
    if (person.stick)
        person.stick->set_visible(there);
    if (!there)
        return;
    if (!person.stick && seat.spec["hands"].view() == "roast") {
        const Point way = (to_point(camp["fire"]) - seat.point).direction();
        line(at(seat.point + way * 15, 0.65), at(seat.point + way * 55, 0.55), rgb(0x93734a));
    }
    _speak(seat, *person.actor, number);
}

void retro_camps::_speak(const ambient_camps::Seat& seat, const RetroActor& actor, size_t number) {
    const auto said = _state.ambient->shown.find(seat.camp);
    if (said == _state.ambient->shown.end())
        return;
    const std::vector<size_t>& members = _state.ambient->members[seat.camp];
    const auto speaker = static_cast<size_t>(said->second["seat"].whole());
    const double hears = std::min(ambient_life::data()["timing"]["hear_radius"].real(260), HEARD / mpp);
    const SpaceView& view = _field.space();
    const Camera* camera = view.camera();
    const Point3 head = actor.place + Point3{0, actor.height + 0.15, 0};
    if (speaker >= members.size() || members[speaker] != number || seat.point.distance(_state.point) > hears ||
        !camera || camera->is_behind(head) || !_field.place()->solids.sees(camera->world_place(), head))
        return;
    soft_label& bubble = *_bubbles[seat.camp];
    bubble.set_text(said->second["text"].text());
    place_bubble(bubble, _field.bubbles().to_window().undone()(view.window_place(head)));
}
