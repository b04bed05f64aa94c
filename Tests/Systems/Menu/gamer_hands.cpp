// What somebody's hands do in the field.
#include <deque>
#include <map>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Server/Field/ways.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"
#include "Tests/Systems/Menu/gamer.h"

namespace {

// Whom he shoots at.
constexpr double SIGHT = 420;
// What each finger does.
constexpr int STEPS = 0, EYES = 1, TRIGGER = 2, HOLD = 3;
// Radians in a unit.
constexpr double MOUSE_TURN = 0.0022, FINGER_TURN = 0.0042;

}

// What is posted depends on _held: a new finger presses, one that is already down moves, a lifted
// one is released, and lifting one that isn't down does nothing. So callers may repeat themselves
// every frame.
void Gamer::_touch(int finger, bool down, Point place, Point way) {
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

// Turns a way on the field into a stick seen from where he looks, with ahead as negative y.
// Looking along (1, 0), a way of (0, 5) gives the stick (1, 0), a step to the right. The length of
// the way doesn't matter, and an empty one lets go.
void Gamer::steer(Point way) {
    const Point ahead = page->retro->forward2d(), right{-ahead.y, ahead.x};
    const Point stick = way.length() > 0 ? Point{way.direction().dot(right), -way.direction().dot(ahead)} : Point{};
    if (!_has_keys()) {
        const Point landing = page->size().y > 0 ? Point{page->size().x * 0.15, page->size().y * 0.7} : Point{};
        // The finger lands in the middle first and is then drawn aside by the next call, so that
        // the pad has a point to measure the travel from.
        if (!_held.contains(STEPS) && stick != Point{})
            _touch(STEPS, true, landing);
        return _touch(STEPS, stick != Point{}, landing + stick * pad::FLOAT_TRAVEL);
    }
    // The threshold allows eight directions: 30 degrees to the right of ahead gives (0.5, -0.87)
    // and holds W and D, 20 degrees gives an x of 0.34 and holds W alone.
    const std::pair<int, bool> keys[] = {
        {'W', stick.y < -0.38}, {'S', stick.y > 0.38}, {'A', stick.x < -0.38}, {'D', stick.x > 0.38}};
    for (const auto& [key, down] : keys) {
        // Keys that are as they should be get no event. _held is shared with the fingers, whose
        // small numbers don't meet the letters' codes.
        if (down == _held.contains(key))
            continue;
        if (down)
            _held.insert(key);
        else
            _held.erase(key);
        _post({.kind = down ? Event::Kind::key_down : Event::Kind::key_up, .key = key});
    }
}

// The way is the field's and the stick depends on his gaze, so it is worked out anew each frame.
// Nothing is let go at the end: he walks on until steer gets an empty way.
void Gamer::go(Point way, double seconds) {
    for (double passed = 0; passed < seconds; passed += frame_length) {
        steer(way);
        _frame();
    }
}

// One call is one step of the turn, at most 0.12 radians, so a half turn takes at least 27 calls
// with frames between them. That step is about 55 units of a mouse or 29 of a finger.
void Gamer::look_at(Point target) {
    const double off = wrapped((target - page->canvas->point).angle() - page->retro->forward2d().angle());
    // As fast as a hand turns.
    const double turn = std::clamp(off, -0.12, 0.12);
    if (_has_keys())
        return _post({.kind = Event::Kind::move, .place = {800, 450}, .way = {turn / MOUSE_TURN, 0}});
    const Point place{page->size().x * 0.7, page->size().y * 0.35};
    // The landing carries no way; the turn goes with the move that follows, for which the finger
    // must already be down.
    if (!_held.contains(EYES))
        _touch(EYES, true, place);
    _touch(EYES, true, place, {turn / FINGER_TURN, 0});
}

// Posts just the changes, so fight can call it every frame. The event takes effect in the caller's
// next frame.
void Gamer::fire(bool pull) {
    if (pull == _pulls)
        return;
    _pulls = pull;
    if (_has_keys())
        _post({.kind = pull ? Event::Kind::press : Event::Kind::release, .place = {800, 450}});
    else
        _touch(TRIGGER, pull, page->trigger->window_area().center());
}

// On a phone an action without an entry here is taken for the button's name itself. With keys the
// bindings are read at each tap, so a key that was changed in the settings is followed.
void Gamer::tap(const char* action) {
    static const std::map<std::string_view, const char*> BUTTONS = {
        {"ride", "RideToggle"}, {"interact", "Interact"}, {"reload", "Reload"}, {"fire_mode", "FireMode"}};
    if (!_has_keys()) {
        const auto button = BUTTONS.find(action);
        return press(button == BUTTONS.end() ? action : button->second);
    }
    const int key = static_cast<int>(key_bindings::read()[action].whole());
    hold(key);
    hold(key, false);
}

void Gamer::hold_on(const char* button, const char* action, bool down) {
    if (_has_keys())
        return hold(static_cast<int>(key_bindings::read()[action].whole()), down);
    // What is let go may be gone by then.
    const Control* its = page->find<Control>(button);
    ASSERT_TRUE(its && (its->visible_in_tree() || !down)) << button;
    // A finger of its own, so that he can walk, look and shoot while the button stays down.
    _touch(HOLD, down, its->window_area().center());
    _frame();
}

namespace {

constexpr double CELL = 32;

// Corner after corner from here to there, over a grid of free places.
std::vector<Point> route(Point from, Point to, const std::string& room, const std::string& map) {
    // Gives no corners when there is no way. Otherwise they start at the grid point nearest to him
    // and end at the exact goal, not at the middle of its cell.
    const geometry::Walls& walls = geometry::walls(room, map);
    const auto cell = [](Point point) {
        return std::pair(static_cast<int>(std::lround(point.x / CELL)), static_cast<int>(std::lround(point.y / CELL)));
    };
    const auto start = cell(from), end = cell(to);
    // The search runs from the goal back to him, so each entry names the next cell towards the
    // goal and the way can be read off forwards. The goal's entry points to itself, which marks it
    // as visited.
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
            // His own cell is let through even if its grid point is blocked, since he may stand
            // close to a wall; the goal's cell isn't tested either, as it was entered at the
            // start. Without this many a walk would find no way at all.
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

bool Gamer::walk_to(Point goal, double near) {
    const ::canvas& scene = *page->canvas;
    const std::string place = scene.place();
    // Corners on the way count as reached within 24, less than a cell, and the goal within near;
    // being near the goal also ends the corners that are left. Without a route the loop is
    // skipped, and the answer is true only if he stands there already.
    for (const Point corner : route(scene.point, goal, scene.room, scene.map_id))
        for (double waited = 0;
             scene.point.distance(corner) > (corner == goal ? near : 24) && scene.point.distance(goal) > near;
             waited += frame_length) {
            // Each corner has ten seconds of its own. A change of place makes the route worthless,
            // and a fight or a defeat needs the hands elsewhere, so the keys are let go before he
            // gives up.
            if (waited > 10 || scene.place() != place || phase() == "field" || phase() == "defeat")
                return steer({}), false;
            look_at(corner);
            steer(corner - scene.point);
            _frame();
        }
    steer({});
    return scene.point.distance(goal) <= near;
}

// The pointer leads into the canvas's own rows, which may change with a frame, so fight asks again
// each time round.
const EnemyRow* Gamer::nearest_enemy() const {
    const EnemyRow* nearest = nullptr;
    for (const auto& [id, row] : page->canvas->enemy_rows)
        if (row.visible &&
            (!nearest || row.point.distance(page->canvas->point) < nearest->point.distance(page->canvas->point)))
            nearest = &row;
    return nearest;
}

bool Gamer::fight(double seconds) {
    const ::canvas& scene = *page->canvas;
    // side says which way round he goes and flips about every 1.1 seconds. It turns his way off
    // the enemy's direction by 1.4 radians, which still brings him a little closer, or by 2.2
    // within 200, which takes him away.
    double side = 1, turn = 0;
    for (double passed = 0; passed < seconds; passed += frame_length) {
        const EnemyRow* enemy = nearest_enemy();
        const bool hunted = phase() == "field";
        // In a fight anybody in sight is reason to go on, however far. Outside one he starts only
        // on somebody within SIGHT, and not while another phase of an encounter lasts.
        if (!enemy || (!hunted && (!scene.encounter.empty() || enemy->point.distance(scene.point) > SIGHT)))
            break;
        const Point to = enemy->point - scene.point;
        look_at(enemy->point);
        if (passed > turn) {
            side = -side;
            turn = passed + 1.1;
        }
        // Behind a fence nobody hits it.
        const bool sees = ways::sees(scene.point, enemy->point, geometry::walls(scene.room, scene.map_id));
        // Far off and without a clear line he follows the way round with the trigger let go.
        // Nearer than 200 he keeps circling instead, and holds his fire until he sees.
        if (!sees && to.length() > 200) {
            fire(false);
            steer((ways::next(scene.point, enemy->point, scene.room, scene.map_id) - scene.point).direction());
            _frame();
            continue;
        }
        // Round it, and away when it is close.
        steer(to.direction().turned(side * (to.length() < 200 ? 2.2 : 1.4)));
        // The gaze may lag behind, as look_at turns a step at a time, so he shoots only when it is
        // nearly there: 0.08 radians are about 32 units aside at a distance of 400.
        const double off = wrapped(to.angle() - page->retro->forward2d().angle());
        fire(sees && std::abs(off) < 0.08 && to.length() < SIGHT);
        // The test for a reload under way keeps him from tapping again in each frame that the
        // magazine is still empty.
        if (scene.weapon["rounds"].whole() == 0 && scene.weapon["ammo"].whole() > 0 && !scene.reloading)
            tap("reload");
        _frame();
    }
    fire(false);
    steer({});
    // Until the last hit has rung out.
    wait(1);
    // Also true when nobody was there or the seconds ran out: what counts is that he lives and
    // isn't defeated. hunt and search_the_fallen rely on this and call it without looking for an
    // enemy first.
    return phase() != "defeat" && page->profile["health"].whole() > 0;
}

void Gamer::use(const char* name) {
    wait(0.3);
    tap("interact");
    // When no chooser opens, the name isn't looked at: the key has already gone to the one thing
    // on offer.
    if (const Control* chooser = page->find<Control>("InteractionChooser"); chooser && chooser->visible())
        press(name);
    wait(0.5);
}

// Needs the play screen. Outside an encounter the text is empty, which _reach tests for.
std::string Gamer::phase() const {
    return _playing()->profile["adventure"]["encounter"]["phase"].text();
}

const Value* Gamer::_fallen() const {
    for (const Value& one : page->canvas->population.items())
        if (!one["corpse_id"].view().empty())
            return &one;
    return nullptr;
}

// Into a thicket, where dogs lie, no way leads: there he is put down.
void Gamer::_reach(Point goal, double near) {
    // He is put down only if no encounter stopped him. When a fight broke off the walk, he stays
    // where he is, and the caller's next fight deals with it.
    if (!walk_to(goal, near) && phase().empty())
        arrange({{Value::list({"travel", "cordon", "point"}), to_value(goal)}});
}

// A body that already lies there ends it before the first round. Otherwise each round heals him,
// goes up to the nearest enemy and fights; a walk that is cut short by the attack leads straight
// into that fight.
bool Gamer::hunt() {
    for (int i = 0; i < 40 && !_fallen(); i++) {
        // Rested, so that no run of bad luck ends the evening early.
        arrange({{Value::list({"health"}), page->profile["stats"]["health"]}});
        // Hurt dogs limp off, and he goes after them.
        if (const EnemyRow* enemy = nearest_enemy())
            _reach(enemy->point, 40);
        if (!fight())
            return false;
        wait(1);
    }
    return _fallen();
}

bool Gamer::search_the_fallen() {
    for (int i = 0; i < 10 && phase() != "loot"; i++) {
        // Another one may have come.
        if (!fight() || !_fallen())
            return false;
        // Closer than the usual 40, to come within reach of the body. If the button still isn't
        // enabled, the next round walks up again.
        _reach(to_point((*_fallen())["point"]), 12);
        wait(0.2);
        if (!page->interact->enabled())
            continue;
        picture("body");
        tap("interact");
        // Mushrooms or a fire may be within reach, too; and the list closes when another dog comes.
        if (Control* chooser = page->find<Control>("InteractionChooser"); chooser && chooser->visible())
            press_now("Тело: ");
        wait(0.2);
        // The search is answered by the server, so the phase means something only once the session
        // and the page are at rest and "search" is over.
        if (!until([this] { return !session().busy() && !page->busy() && phase() != "search"; }))
            return false;
    }
    // Nothing is taken by a key that was pressed for something else.
    wait(0.5);
    // Read again after the pause, since another attack may have closed the list in that half
    // second.
    return phase() == "loot";
}
