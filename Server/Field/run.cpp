#include "Server/Field/run.h"

#include <algorithm>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/json.h"
#include "Server/Field/hunt.h"
#include "Server/Field/kept.h"
#include "Server/Field/packed.h"
#include "Server/Field/ways.h"

namespace {

constexpr int64_t FIRST_NUMBER = 101;
constexpr double APART = 46;

// All that is kept beside the enemies, in one list for both ways. It is written in this order and without names: what
// is new stands last.
constexpr auto each_field = [](auto& run, const auto& each) {
    each("map", run.map);
    each("room", run.room);
    each("step", run.step);
    each("lived", run.lived);
    each("since", run.since);
    each("version", run.version);
    each("news", run.news);
    each("heard_at", run.heard_at);
    each("arrived_at", run.arrived_at);
    each("spared_until", run.spared_until);
    each("warned_at", run.warned_at);
    each("way", run.way);
    each("back", run.back);
    each("angered", run.angered);
    each("paid", run.paid);
    each("left", run.left);
    each("held", run.held);
    each("pulled_at", run.pulled_at);
    each("held_at", run.held_at);
    each("next_shot", run.next_shot);
    each("noise", run.noise);
    each("loaded", run.loaded);
    each("worn", run.worn);
    each("sheathed", run.sheathed);
    each("walked", run.walked);
    each("driven", run.driven);
    each("pet", run.pet.point);
    each("pet_direction", run.pet.direction);
    each("pet_attack_at", run.pet.attack_at);
    each("hurt_first_at", run.hurt.first_at);
    each("hurt_last_at", run.hurt.last_at);
    each("hurt_taken", run.hurt.taken);
    each("hurt_by", run.hurt.by);
    each("tally", run.tally);
    each("secrets", run.secrets);
    each("lacks_paid", run.lacks_paid);
};
static_assert(packed::order<field_run>(each_field, 36) == 4396560539057573828u,
              "Worlds hold these fields by their place alone: what is new stands last.");

std::string place(std::string_view map, std::string_view room) {
    return std::string(map) + "/" + std::string(room);
}

const Value& patrols(const field_run& run) {
    return geometry::room_data(run.room, run.map)["patrols"];
}

}

Value field_run::to_value() const {
    Value all = Value::record(), bodies = Value::list();
    each_field(*this, [&](const char* key, const auto& field) { all.set(key, kept::written(field)); });
    for (const enemy& one : enemies)
        bodies.add(enemies::to_value(one));
    all.set("enemies", bodies);
    return all;
}

// Behind an empty line, since older ones are JSON, and behind their sum: a damaged store would bring numbers that are
// none.
std::string field_run::to_text() const {
    constexpr size_t USUAL = 4000;
    std::string bytes, text = "\n";
    bytes.reserve(USUAL);
    packed::write(*this, each_field, bytes);
    for (const enemy& one : enemies)
        enemies::pack(one, bytes);
    packed::put(packed::sum(bytes), text);
    return text + bytes;
}

field_run field_run::from_text(std::string_view text) {
    if (!text.starts_with('\n'))
        return from_value(json::read(text).value_or(Value()));
    field_run run = from_value({});
    run.lacks_paid = true;
    std::string_view bytes = text.substr(1);
    uint32_t sum = 0;
    packed::take(bytes, sum);
    // The first ones have their hash there.
    if (packed::sum(bytes) != sum && text_hash(bytes) != sum)
        return run;
    packed::read(bytes, each_field, run);
    while (!bytes.empty())
        if (enemy one = enemies::unpack(bytes); enemies::complete(one))
            run.enemies.push_back(std::move(one));
    run._bring_up_to_date();
    return run;
}

field_run field_run::from_value(const Value& row) {
    field_run run;
    run.lacks_paid = true;
    each_field(run, [&](const char* key, auto& field) {
        if (row.has(key))
            kept::read(row[key], field);
    });
    if (!row.has("lived"))
        run.lived = run.step;
    // Older worlds have them in one piece.
    if (const Value& pet = row["pet"]; pet.size() == 4)
        run.pet = {to_point(pet), pet[2].whole(), false, pet[3].real()};
    if (const Value& hurt = row["hurt"]; !hurt.is_null())
        run.hurt = {hurt[0].real(), hurt[1].real(), hurt[2].whole(), hurt[3].text()};
    for (const Value& body : row["enemies"].items()) {
        enemy one = enemies::from_value(body);
        if (enemies::complete(one))
            run.enemies.push_back(std::move(one));
    }
    run._bring_up_to_date();
    return run;
}

// Nobody is paid once more for what was dead when the server began to note whose kills they were.
void field_run::_bring_up_to_date() {
    if (!std::exchange(lacks_paid, false))
        return;
    for (const Entry& killed : back.entries())
        paid.set(killed.name(), std::max(killed.value.real(), paid[killed.name()].real()));
    for (const Entry& other : Value(left).entries())
        if (!other.value.has("paid"))
            left.set({other.name(), "paid"}, other.value["back"]);
}

Value field_run::killed_in(std::string_view some_map, std::string_view some_room) const {
    return map == some_map && room == some_room ? back : left[place(some_map, some_room)]["back"];
}

Value field_run::paid_in(std::string_view some_map, std::string_view some_room) const {
    return map == some_map && room == some_room ? paid : left[place(some_map, some_room)]["paid"];
}

double field_run::boss_back(std::string_view id) const {
    double at = 0;
    for (const std::string& shape : adventure_model::shapes(ecology_model::kind(id)))
        at = std::max(at, paid[shape + std::string(id.substr(id.rfind('_')))].real());
    for (const enemy& one : enemies)
        if (!one.alive() && one.spec["world_boss"].boolean())
            at = std::max(at, one.died_at + enemy::LIES);
    return at;
}

void field_run::leave_body(const field_run& there, const enemy& one) {
    const std::string where = place(there.map, there.room);
    Value bodies = Value::list({enemies::to_value(one)});
    for (const Value& row : left[where]["bodies"].items())
        if (enemies::from_value(row).id != one.id)
            bodies.add(row);
    if (!left.has(where))
        left.set(where, Value::record({{"back", Value::record()}, {"paid", Value::record()}}));
    left.set({where, "bodies"}, bodies);
    left.set({where, "back", one.id}, there.back[one.id]);
    if (there.paid.has(one.id))
        left.set({where, "paid", one.id}, there.paid[one.id]);
}

enemy* field_run::find(std::string_view id) {
    const auto found = std::ranges::find(enemies, id, &enemy::id);
    return found == enemies.end() ? nullptr : &*found;
}

bool field_run::outranks(const field_run& other) const {
    return since != other.since ? since < other.since : version > other.version;
}

bool field_run::is_asleep(double now) const {
    // As long as bodies lie there, whoever lost his line finds his share of them.
    return static_cast<double>(step) * hunt::STEP + enemy::LIES < now;
}

void field_run::hear(Value row) {
    // Of a room that others have left only the row that counts is kept.
    const auto without_enemies = [](Value left) {
        left.remove("enemies");
        return from_value(left);
    };
    if (row["kind"].view() == "room") {
        Value others = Value::list();
        for (const Value& known : news.items()) {
            if (known["kind"] != row["kind"] || known["map"] != row["map"] || known["room"] != row["room"]) {
                others.add(known);
                continue;
            }
            const field_run before = without_enemies(known), present = without_enemies(row);
            const double last = static_cast<double>(std::max(before.step, present.step)) * hunt::STEP;
            if (!before.is_asleep(last) && (present.is_asleep(last) || before.outranks(present)))
                row = known;
        }
        news = std::move(others);
    }
    news.add(std::move(row));
}

void field_run::enter(std::string_view new_map, std::string_view new_room, double now) {
    if (!map.empty())
        _leave(now);
    map = new_map;
    room = new_room;
    step = lived = static_cast<int64_t>(now / hunt::STEP);
    since = now;
    enemies.clear();
    angered = Value::list();
    pet = {};
    const std::string here = place(map, room);
    const Value before = left[here];
    left.remove(here);
    back = before["back"].is_record() ? before["back"] : Value::record();
    paid = before["paid"].is_record() ? before["paid"] : Value::record();
    for (const Value& row : before["bodies"].items()) {
        enemy one = enemies::from_value(row);
        if (enemies::complete(one))
            enemies.push_back(std::move(one));
    }
    settle(now);
}

// What is alive is at home again when he returns. What is dead stays as it is.
void field_run::_leave(double now) {
    Value bodies = Value::list(), later = Value::record();
    for (const enemy& one : enemies)
        if (!one.alive() && now < one.died_at + enemy::LIES)
            bodies.add(enemies::to_value(one));
    // Also what lives for the others, or will sooner, and not for him. A great boss that only they have killed is his.
    for (const Value* all : {&paid, &back})
        for (const Entry& killed : all->entries()) {
            const double at = enemies::is_boss(killed.name()) ? boss_back(killed.name()) : killed.value.real();
            if (at > std::max(now, later[killed.name()].real()))
                later.set(killed.name(), at);
        }
    if (!bodies.empty() || !later.empty())
        left.set(place(map, room), Value::record({{"bodies", bodies}, {"back", later}, {"paid", paid}}));
    // Bodies are gone before anybody is back.
    const auto is_away = [now](const Entry& killed) { return killed.value.real() > now; };
    for (const Entry& other : left.entries())
        if (std::ranges::none_of(other.value["back"].entries(), is_away))
            left.remove(other.name());
}

// A great boss stands there in the first of its shapes that he hasn't killed. One that is there already stays, however
// long ago he killed those before it.
std::string field_run::_shape(std::string_view enemy, int64_t number, double now) const {
    const std::vector<std::string> shapes = adventure_model::shapes(enemy);
    const auto id = [number](const std::string& shape) { return shape + "_" + std::to_string(number); };
    const auto is_there = [&](const std::string& shape) {
        const auto* one = find(id(shape));
        return (one && one->alive()) || std::ranges::count(joining, id(shape), &enemy::id) > 0;
    };
    auto lives = std::ranges::find_if(shapes, is_there);
    if (lives == shapes.end())
        lives = std::ranges::find_if(shapes, [&](const std::string& shape) { return back[id(shape)].real() <= now; });
    return lives == shapes.end() ? shapes.back() : *lives;
}

// Everybody who isn't dead or away stands at home. The numbers follow from the room alone: a body keeps its id.
void field_run::settle(double now) {
    for (Value* all : {&back, &paid})
        for (const Entry& killed : Value(*all).entries())
            if (killed.value.real() <= now)
                all->remove(killed.name());
    int64_t number = FIRST_NUMBER;
    const Value& bands = patrols(*this);
    for (int64_t band = 0; band < static_cast<int64_t>(bands.size()); band++) {
        const std::string kind = _shape(bands[band]["enemy"].view(), number, now);
        const Value& rises = bands[band]["rises"][kind];
        const Point home = to_point(rises, to_point(bands[band]["home"]));
        const std::vector<Value> members = enemies::members(kind);
        for (int64_t member = 0; member < std::ssize(members); member++, number++) {
            const std::string id = std::string(ecology_model::kind(members[static_cast<size_t>(member)]["id"].view())) +
                                   "_" + std::to_string(number);
            if (back[id].real() > now || find(id) || std::ranges::count(joining, id, &enemy::id) > 0)
                continue;
            enemy one;
            one.id = id;
            one.band = band;
            one.group = kind;
            one.member = member;
            const double angle = 2.4 * static_cast<double>(member);
            const Point beside = member == 0 ? Point{} : Point{std::cos(angle), std::sin(angle)} * APART;
            // What rises may hang where nobody can walk.
            one.home = rises.is_null() ? ways::spot(home + beside, room, map) : home;
            one.point = one.home;
            if (!enemies::complete(one))
                continue;
            one.health = one.spec["health"].whole();
            one.direction = (band * 3 + member) % 8;
            enemies.push_back(std::move(one));
        }
    }
}
