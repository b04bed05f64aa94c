#include "Tests/Systems/Field/played_field.h"

#include <chrono>
#include <deque>
#include <thread>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/button.h"
#include "Systems/Field/pad.h"
#include "Systems/Menu/key_bindings.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double FRAME = 1.0 / 60;
// Whom he shoots at.
constexpr double SIGHT = 420;
// What each finger does.
constexpr int STEPS = 0, EYES = 1, TRIGGER = 2, HOLD = 3;
// Radians in a unit.
constexpr double MOUSE_TURN = 0.0022, FINGER_TURN = 0.0042;
constexpr auto PATIENCE = std::chrono::seconds(60);

void start_with(std::vector<std::string> arguments) {
    std::vector<char*> words;
    for (std::string& argument : arguments)
        words.push_back(argument.data());
    system_services::start(static_cast<int>(words.size()), words.data());
}

}

PlayedField::PlayedField(Size window, bool keys)
    : PlayedSession(0, false, make<WindowSurface>(Window::unseen(window))), _keys(keys) {
    start_with({"game", keys ? "--pc-controls" : "--phone"});
    static_cast<WindowSurface&>(tree.root()).set_theme(FieldTheme::create());
}

PlayedField::~PlayedField() {
    start_with({"game"});
}

void PlayedField::begin(const std::string& name) {
    who = name;
    play(name);
    auto made = make<::view>();
    made->profile = auth->profile();
    page = tree.root().add(std::move(made));
    page->fill_parent();
    _connect();
    play_on(0.1);
    ASSERT_TRUE(play_until([this] { return !page->loading(); }));
    play_on(0.1);
}

// Numbers each request, and tells the page how it ended.
void PlayedField::_connect() {
    const auto begin = [this](const std::string& action) {
        page->asked = ++_asked;
        _open[_asked] = action;
        page->set_busy(true);
        return _asked;
    };
    const auto end = [this](int request) {
        const auto asked = _open.extract(request);
        if (!asked.empty() && _open.empty())
            page->set_busy(false);
        return asked.empty() ? std::string() : asked.mapped();
    };
    page->travel_requested.connect(page, [this, begin](const std::string& action, const Value& payload) {
        auth->travel_action(action, payload, begin(action));
    });
    for (auto* signal : {&page->action_requested, &page->radio_action_requested})
        signal->connect(page, [this, begin](const std::string& action, const Value& payload) {
            auth->adventure_action(action, payload, begin(action));
        });
    auth->profile_updated.connect(page, [this, end](const Value& profile, int request) {
        const std::string action = end(request);
        page->update_profile(profile);
        if (request != 0)
            page->request_ended(action, request, nullptr);
    });
    auth->world_action_failed.connect(page, [this, end](const request_failure& failure) {
        page->request_ended(end(failure.request), failure.request, &failure);
    });
}

void PlayedField::_frame() {
    Clock::move(FRAME);
    tree.frame();
    game.server->poll();
    watch();
    if (in_real_time)
        std::this_thread::sleep_for(std::chrono::duration<double>(FRAME));
}

void PlayedField::play_on(double seconds) {
    for (double passed = 0; passed < seconds; passed += FRAME)
        _frame();
}

bool PlayedField::play_until(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        _frame();
    }
    return true;
}

void PlayedField::_post(Event event) {
    static_cast<WindowSurface&>(tree.root()).window().post(event);
}

void PlayedField::hold(int key, bool down) {
    _post({.kind = down ? Event::Kind::key_down : Event::Kind::key_up, .key = key});
    _frame();
}

void PlayedField::_touch(int finger, bool down, Point place, Point way) {
    const bool was = _held.contains(finger);
    if (!down && !was)
        return;
    _post({.kind = !down ? Event::Kind::release
                   : was ? Event::Kind::move
                         : Event::Kind::press,
           .finger = finger,
           .place = place,
           .way = way});
    if (down)
        _held.insert(finger);
    else
        _held.erase(finger);
}

void PlayedField::_press(Control* control) {
    ASSERT_TRUE(control);
    ASSERT_TRUE(control->visible_in_tree()) << control->name();
    const int finger = _keys ? MOUSE : 9;
    const Point place = control->window_area().center();
    _post({.kind = Event::Kind::press, .finger = finger, .place = place});
    _frame();
    _post({.kind = Event::Kind::release, .finger = finger, .place = place});
    _frame();
}

void PlayedField::arrange(std::initializer_list<std::pair<Value, Value>> changes, const Value& gifts) {
    Value set = Value::list();
    for (const auto& [path, value] : changes)
        set.add(Value::list({path, value}));
    const Value wishes =
        Value::record({{"player", who}, {"set", set}, {"give", gifts.is_null() ? Value::record() : gifts}});
    ASSERT_FALSE(game.server->arrange(wishes).is_null());
    ASSERT_TRUE(play_until([this] { return !auth->busy(); }));
    auth->refresh_world();
    ASSERT_TRUE(play_until([this] { return !auth->busy(); }));
}

void PlayedField::wear(std::string_view item, std::string_view slot) {
    const Value owned = rows::find(auth->profile()["inventory"], "definition_id", item);
    ASSERT_FALSE(owned.is_null()) << item;
    ASSERT_TRUE(play_until([this] { return !auth->busy(); }));
    auth->inventory_action("equip", owned["instance_id"].text(), slot);
    ASSERT_TRUE(play_until([this] { return !auth->busy(); }));
    EXPECT_EQ(auth->profile()["equipment"][slot]["definition_id"].text(), item);
}

void PlayedField::press(const char* caption) {
    ASSERT_TRUE(play_until([&] { return press_now(caption); })) << caption;
}

namespace {

// Not scrolled out of sight.
bool in_sight(const Control& control) {
    const Point centre = control.window_area().center();
    for (const Node* node = control.parent(); node; node = node->parent())
        if (const auto* around = dynamic_cast<const Control*>(node);
            around && around->clips() && !around->window_area().holds(centre))
            return false;
    return control.visible_in_tree();
}

}

bool PlayedField::press_now(std::string_view beginning) {
    Button* found = nullptr;
    const std::function<void(Node&)> search = [&](Node& node) {
        for (Node* child : node.children()) {
            auto* button = dynamic_cast<Button*>(child);
            if (button && button->enabled() && button->text().starts_with(beginning) && in_sight(*button))
                found = button;
            search(*child);
        }
    };
    search(*page);
    if (found)
        _press(found);
    return found;
}

void PlayedField::picture(const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    if (!folder)
        return;
    const Image seen = static_cast<WindowSurface&>(tree.root()).image();
    EXPECT_TRUE(user_files::write(format("%s/%s.png", folder, name), seen.png()));
}

bool PlayedField::settled() {
    return play_until([this] {
        return !auth->busy() && !page->busy() && page->canvas->point == geometry::position(page->profile) &&
               geometry::position(page->profile) == geometry::position(auth->profile());
    });
}

// Hands --------------------------------------------------------------------------------------------------------------

void PlayedField::steer(Point way) {
    const Point ahead = page->retro->forward2d(), right{-ahead.y, ahead.x};
    const Point stick = way.length() > 0 ? Point{way.direction().dot(right), -way.direction().dot(ahead)} : Point{};
    if (!_keys) {
        const Point landing = page->size().y > 0 ? Point{page->size().x * 0.15, page->size().y * 0.7} : Point{};
        if (!_held.contains(STEPS) && stick != Point{})
            _touch(STEPS, true, landing);
        return _touch(STEPS, stick != Point{}, landing + stick * pad::FLOAT_TRAVEL);
    }
    const std::pair<int, bool> keys[] = {
        {'W', stick.y < -0.38}, {'S', stick.y > 0.38}, {'A', stick.x < -0.38}, {'D', stick.x > 0.38}};
    for (const auto& [key, down] : keys) {
        if (down == _held.contains(key))
            continue;
        if (down)
            _held.insert(key);
        else
            _held.erase(key);
        _post({.kind = down ? Event::Kind::key_down : Event::Kind::key_up, .key = key});
    }
}

void PlayedField::go(Point way, double seconds) {
    for (double passed = 0; passed < seconds; passed += FRAME) {
        steer(way);
        _frame();
    }
}

void PlayedField::look_at(Point target) {
    const double off = wrapped((target - page->canvas->point).angle() - page->retro->forward2d().angle());
    // As fast as a hand turns.
    const double turn = std::clamp(off, -0.12, 0.12);
    if (_keys)
        return _post({.kind = Event::Kind::move, .place = {800, 450}, .way = {turn / MOUSE_TURN, 0}});
    const Point place{page->size().x * 0.7, page->size().y * 0.35};
    if (!_held.contains(EYES))
        _touch(EYES, true, place);
    _touch(EYES, true, place, {turn / FINGER_TURN, 0});
}

void PlayedField::fire(bool pull) {
    if (pull == _pulls)
        return;
    _pulls = pull;
    if (_keys)
        _post({.kind = pull ? Event::Kind::press : Event::Kind::release, .place = {800, 450}});
    else
        _touch(TRIGGER, pull, page->trigger->window_area().center());
}

void PlayedField::tap(const char* action) {
    static const std::map<std::string_view, const char*> BUTTONS = {
        {"ride", "RideToggle"}, {"interact", "Interact"}, {"reload", "Reload"}, {"fire_mode", "FireMode"}};
    if (!_keys) {
        const auto button = BUTTONS.find(action);
        return _press(page->find<Control>(button == BUTTONS.end() ? action : button->second));
    }
    const int key = static_cast<int>(key_bindings::read()[action].whole());
    hold(key);
    hold(key, false);
}

void PlayedField::hold_on(const char* button, const char* action, bool down) {
    if (_keys)
        return hold(static_cast<int>(key_bindings::read()[action].whole()), down);
    // What is let go may be gone by then.
    const Control* its = page->find<Control>(button);
    ASSERT_TRUE(its && (its->visible_in_tree() || !down)) << button;
    _touch(HOLD, down, its->window_area().center());
    _frame();
}

namespace {

constexpr double CELL = 32;

// Corner after corner from here to there, over a grid of free places.
std::vector<Point> route(Point from, Point to, const std::string& room, const std::string& map) {
    const geometry::Walls& walls = geometry::walls(room, map);
    const auto cell = [](Point point) {
        return std::pair(static_cast<int>(std::lround(point.x / CELL)), static_cast<int>(std::lround(point.y / CELL)));
    };
    const auto start = cell(from), end = cell(to);
    std::map<std::pair<int, int>, std::pair<int, int>> before = {{end, end}};
    std::deque<std::pair<int, int>> open = {end};
    while (!open.empty() && !before.contains(start)) {
        const auto here = open.front();
        open.pop_front();
        for (int i = 0; i < 8; i++) {
            const Point way = geometry::direction(i);
            const std::pair next(here.first + static_cast<int>(std::lround(way.x)),
                                 here.second + static_cast<int>(std::lround(way.y)));
            const Point at{next.first * CELL, next.second * CELL};
            if (before.contains(next) || (next != start && !geometry::clear(at, walls, geometry::Body::walker, 16)))
                continue;
            before[next] = here;
            open.push_back(next);
        }
    }
    std::vector<Point> corners;
    if (!before.contains(start))
        return corners;
    for (auto at = start; at != end; at = before[at])
        corners.push_back({at.first * CELL, at.second * CELL});
    corners.push_back(to);
    return corners;
}

}

bool PlayedField::walk_to(Point goal, double near) {
    const ::canvas& scene = *page->canvas;
    const std::string place = scene.place();
    for (const Point corner : route(scene.point, goal, scene.room, scene.map_id))
        for (double waited = 0;
             scene.point.distance(corner) > (corner == goal ? near : 24) && scene.point.distance(goal) > near;
             waited += FRAME) {
            if (waited > 10 || scene.place() != place || phase() == "field" || phase() == "defeat")
                return steer({}), false;
            look_at(corner);
            steer(corner - scene.point);
            _frame();
        }
    steer({});
    return scene.point.distance(goal) <= near;
}

const EnemyRow* PlayedField::nearest_enemy() const {
    const EnemyRow* nearest = nullptr;
    for (const auto& [id, row] : page->canvas->enemy_rows)
        if (row.visible &&
            (!nearest || row.point.distance(page->canvas->point) < nearest->point.distance(page->canvas->point)))
            nearest = &row;
    return nearest;
}

bool PlayedField::fight(double seconds) {
    const ::canvas& scene = *page->canvas;
    double side = 1, turn = 0;
    for (double passed = 0; passed < seconds; passed += FRAME) {
        const EnemyRow* enemy = nearest_enemy();
        const bool hunted = phase() == "field";
        if (!enemy || (!hunted && (!scene.encounter.empty() || enemy->point.distance(scene.point) > SIGHT)))
            break;
        const Point to = enemy->point - scene.point;
        look_at(enemy->point);
        if (passed > turn) {
            side = -side;
            turn = passed + 1.1;
        }
        // Round it, and away when it is close.
        steer(to.direction().turned(side * (to.length() < 200 ? 2.2 : 1.4)));
        const double off = wrapped(to.angle() - page->retro->forward2d().angle());
        fire(std::abs(off) < 0.08 && to.length() < SIGHT);
        if (scene.weapon["rounds"].whole() == 0 && scene.weapon["ammo"].whole() > 0 && !scene.reloading)
            tap("reload");
        _frame();
    }
    fire(false);
    steer({});
    play_on(0.5);
    return phase() != "defeat" && page->profile["health"].whole() > 0;
}

void PlayedField::use(const char* name) {
    play_on(0.3);
    tap("interact");
    if (const Control* chooser = page->find<Control>("InteractionChooser"); chooser && chooser->visible())
        press(name);
    play_on(0.5);
}

std::string_view PlayedField::phase() const {
    return page->canvas->encounter["phase"].view();
}

const Value* PlayedField::_fallen() const {
    for (const Value& one : page->canvas->population.items())
        if (!one["corpse_id"].view().empty())
            return &one;
    return nullptr;
}

bool PlayedField::hunt() {
    for (int i = 0; i < 40 && !_fallen(); i++) {
        // Rested, so that no run of bad luck ends the evening early.
        arrange({{Value::list({"health"}), page->profile["stats"]["health"]}});
        // Hurt dogs limp off, and he goes after them.
        if (const EnemyRow* enemy = nearest_enemy())
            walk_to(enemy->point);
        if (!fight())
            return false;
        play_on(1);
    }
    return _fallen();
}

bool PlayedField::search_the_fallen() {
    for (int i = 0; i < 10 && phase() != "loot"; i++) {
        // Another one may have come.
        if (!fight() || !_fallen())
            return false;
        walk_to(to_point((*_fallen())["point"]), 12);
        play_on(0.2);
        if (!page->interact->enabled())
            continue;
        picture("body");
        tap("interact");
        // Mushrooms or a fire may be within reach, too; and the list closes when another dog comes.
        if (Control* chooser = page->find<Control>("InteractionChooser"); chooser && chooser->visible())
            press_now("Тело: ");
        play_on(0.2);
        if (!play_until([this] { return !auth->busy() && !page->busy(); }))
            return false;
    }
    play_on(0.3);
    return phase() == "loot";
}
