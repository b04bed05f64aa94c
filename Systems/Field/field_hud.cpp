#include "Systems/Field/field_hud.h"

#include <cmath>

#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/mobile_input.h"
#include "Systems/UI/safe_layout.h"

namespace {

// By place, as far as the player can move them.
constexpr std::string_view MOVABLE[] = {"stick",  "fire",       "interaction", "quickbar", "reload", "run",
                                        "vitals", "experience", "radar",       "effects",  "minimap"};
// From the edge of the screen, and between neighbours.
constexpr double EDGE = 18, GAP = 12;
// Where the column at the left begins, below the title.
constexpr double COLUMN_TOP = 58;

bool is_movable(int place) {
    return place < static_cast<int>(std::size(MOVABLE));
}

}

field_hud::field_hud() {
    set_name("FieldControls");
    set_pointer(Pointer::ignores);
    join_group(notification_layout::LISTENERS);
    runtime_settings::hear(this, runtime_settings::About::text, &field_hud::refresh_preferences);
    runtime_settings::hear(this, runtime_settings::About::counters, &field_hud::refresh_preferences);
}

std::optional<field_hud::Place> field_hud::place_of(std::string_view key) {
    const auto* known = std::ranges::find(MOVABLE, key);
    return known == std::end(MOVABLE) ? std::nullopt : std::optional(static_cast<Place>(known - MOVABLE));
}

void field_hud::preview(const Value& layout) {
    _previews = true;
    _changed = layout;
    _counters = {"fps", "ping"};
    for (const Hung& one : _hung)
        _fade(one.place, *one.control);
    relayout();
}

void field_hud::apply_control_layout() {
    if (_previews)
        return;
    _changed = control_layout::read();
    _counters.clear();
    if (runtime_settings::setting("show_fps").boolean())
        _counters.push_back("fps");
    if (runtime_settings::setting("show_ping").boolean())
        _counters.push_back("ping");
    for (const Hung& one : _hung)
        _fade(one.place, *one.control);
    relayout();
}

void field_hud::_fade(Place place, Control& control) {
    if (is_movable(place))
        control.set_opacity(_changed[MOVABLE[place]]["opacity"].real(1));
}

bool field_hud::_moved(Place place) const {
    return _layout[MOVABLE[place]].has("center");
}

field_hud::Hung* field_hud::_shown(Place place) {
    for (Hung& one : _hung)
        if (one.place == place && one.control->visible())
            return &one;
    return nullptr;
}

Rect field_hud::_area(Place place) {
    const Hung* one = _shown(place);
    return one ? one->area : Rect();
}

// On phones buttons are higher than elsewhere.
double field_hud::_height(Place place, double width, double least) {
    const Hung* one = _shown(place);
    return one ? std::max(least, one->control->height_needed(width)) : least;
}

void field_hud::_put(Place place, const Rect& area) {
    if (Hung* one = _shown(place))
        one->area = area;
}

// Where the lowest row begins.
double field_hud::_lower_band() {
    const double bar = control_layout::rect("quickbar", size(), _layout).y, vitals = _area(VITALS).y;
    return vitals > size().y / 2 ? std::min(bar, vitals) : bar;
}

double field_hud::_middle_top(double width) {
    const double notices = to_window().undone().around(notification_layout::area()).right();
    const bool beside = std::max(notices, _area(TITLE).right()) + GAP <= (size().x - width) / 2;
    const double top = beside ? COLUMN_TOP : std::max(COLUMN_TOP, _area(TITLE).y + 40);
    const double covered = notification_layout::middle_bottom();
    return _previews || covered < 0 ? top : std::max(top, to_window().undone()({0, covered}).y + 8);
}

void field_hud::arrange() {
    _finger = key_bindings::enabled() ? 0 : mobile_input::fingertip();
    _layout = control_layout::effective(size(), _changed);
    for (Hung& one : _hung)
        one.area = is_movable(one.place) ? control_layout::rect(MOVABLE[one.place], size(), _layout) : Rect();
    _arrange_top();
    _arrange_weapon();
    _arrange_left();
    _arrange_busy();
    _arrange_middle();
    _arrange_thumbs();
    for (const Hung& one : _hung)
        if (one.control->visible())
            place(*one.control, one.area);
    for (Control* part : parts())
        if (std::ranges::find(_hung, part, &Hung::control) == _hung.end())
            place_by_anchor(*part);
}

Rect field_hud::_touched(const Rect& button) const {
    const Size size{std::max(button.width, _finger), std::max(button.height, _finger)};
    return {button.center() - size / 2, size};
}

// One row from the right: the counters, the way out of a lair, the vitals, the countdown. Who comes later gives way.
void field_hud::_arrange_top() {
    const double w = size().x;
    std::vector<Rect> taken;
    const Rect safe = _previews ? Rect{{}, size()} : safe_layout::rect();
    const Transform here = _previews ? Transform() : to_window().undone();
    for (const std::string_view counter : _counters)
        taken.push_back(here.around(control_layout::rect(counter, safe.size(), _changed).moved(safe.place())));
    const auto stand = [&](Place place, Rect area) {
        for (bool free = false; !free;) {
            free = true;
            for (const Rect& other : taken)
                if (area.overlaps(other)) {
                    area.x = other.x - GAP - area.width;
                    free = false;
                }
        }
        _put(place, area);
        taken.push_back(area);
    };
    if (const Hung* way_out = _shown(LEAVE)) {
        const double width = std::max(140.0, way_out->control->width_needed());
        Rect area{w - width - EDGE, 14, width, _height(LEAVE, width, 44)};
        area.y = std::max(area.y, area.y - _touched(area).y);
        stand(LEAVE, area);
    }
    if (_shown(VITALS) && !_moved(VITALS))
        stand(VITALS, _area(VITALS));
    if (const Hung* countdown = _shown(DEPARTURE)) {
        const double width = countdown->control->width_needed();
        stand(DEPARTURE, {(w - width) / 2, 10, width, countdown->control->height_needed(width)});
    }

    // The title takes what is left, and gives way to notices.
    const double covered = _previews ? -1 : notification_layout::corner_bottom();
    const double top = covered < 0 ? 15 : std::max(15.0, here({0, covered}).y + 8);
    double right = w - 170;
    for (const Rect& other : taken)
        if (other.y < top + 32 && other.bottom() > top)
            right = std::min(right, other.x - GAP);
    if (const Hung* title = _shown(TITLE)) {
        constexpr double LEFT = 20;
        const double width = std::min(title->control->width_wanted(), std::max(60.0, right - LEFT));
        _put(TITLE, {LEFT, top, width, std::max(32.0, title->control->height_needed(width))});
    }
}

void field_hud::_arrange_weapon() {
    const double w = size().x;
    double top = std::max(65.0, _area(LEAVE).bottom() + 7);
    if (const Hung* devices = _shown(VISION)) {
        const double width = devices->control->width_needed(), height = devices->control->height_needed(width);
        Rect area{w - EDGE - width, top, width, height};
        if (const Rect above = _area(LEAVE); !above.empty())
            top = area.y += std::max(0.0, _touched(above).bottom() - _touched(area).y);
        _put(VISION, area);
        top += height + 8;
    }
    const double width = w < 700 ? 145 : 225;
    const Rect weapon{w - EDGE - width, top, width, 64};
    _put(WEAPON, weapon);
    _put(FIRE_MODE, {weapon.x - 58, weapon.y + 6, 52, 52});
    const Rect fire = control_layout::rect("fire", size(), _layout);
    const double aim = std::clamp(0.42 * fire.height, 56.0, 84.0);
    _put(AIM, {fire.center().x - aim / 2, fire.y - 14 - aim, aim, aim});
}

// Radar, map and quests stand below each other; who finds no room there stands at the top of the next column.
void field_hud::_arrange_left() {
    const bool desktop = key_bindings::enabled(), maps = _shown(MINIMAP) && !_moved(MINIMAP);
    const Rect map = _area(MINIMAP);
    const double floor = desktop && maps ? map.y : control_layout::rect("stick", size(), _layout).y;
    const double title = _area(TITLE).bottom();
    // Notices push the title down, and the title all that stands below it.
    const Hung* strength = _shown(STRENGTH);
    const bool crowded = _shown(RADAR) || _shown(QUESTS) || strength || title + 8 > map.y;
    double top = std::max(COLUMN_TOP, title + 8);
    if (strength) {
        const double width = std::min(strength->control->width_wanted(), 0.36 * size().x);
        _put(STRENGTH, {EDGE, top, width, strength->control->height_needed(width)});
        top = _area(STRENGTH).bottom() + 8;
    }
    Point next{EDGE, top};
    double right = EDGE;
    const auto stand = [&](Place place, Size needs) {
        if (next.x == EDGE && next.y > top && next.y + needs.y + GAP > floor && right > EDGE)
            next = {right + GAP, top};
        _put(place, {next, needs});
        next.y += needs.y + GAP;
        right = std::max(right, next.x + needs.x);
    };
    if (_shown(RADAR) && !_moved(RADAR)) {
        Size radar = _area(RADAR).size();
        // Small windows have room for both only if it is a little smaller.
        const double room = floor - next.y - GAP - (maps && !desktop ? map.height + GAP : 0);
        radar = radar * std::clamp(room / radar.y, 0.7, 1.0);
        stand(RADAR, radar);
    }
    if (maps && !desktop && crowded)
        stand(MINIMAP, map.size());
    const Hung* quests = _shown(QUESTS);
    if (!quests)
        return;
    double width = std::clamp(0.29 * size().x, 174.0, 260.0);
    if (next.y + quests->control->height_needed(width) + GAP > floor && right > EDGE) {
        // What stands in the middle above leaves it so much.
        double middle = size().x / 2;
        for (const Place busy : {EFFECTS, CAPTURE, REEL, TACKLE, BITE})
            if (const Hung* one = _shown(busy))
                middle = std::min(middle, size().x / 2 - std::min(0.25 * size().x, one->control->width_wanted() / 2));
        width = std::clamp(middle - GAP - right - GAP, 174.0, width);
    }
    // A wider list is a lower one: with large letters it would end behind the map.
    while (maps && desktop && width < 0.25 * size().x && next.y + quests->control->height_needed(width) + GAP > floor)
        width += 20;
    stand(QUESTS, {width, quests->control->height_needed(width)});
}

void field_hud::_arrange_busy() {
    const double w = size().x, half = w / 2, top = _middle_top(w);
    // The column at the left may leave them less.
    double left = 0;
    for (const Place place : {RADAR, MINIMAP, QUESTS})
        if (const Rect area = _area(place); !area.empty() && area.y < top + 190 && area.right() < half)
            left = std::max(left, area.right() + GAP);
    if (!_shown(TACKLE))
        _tackle_top.reset();
    else if (!_tackle_top)
        _tackle_top = top;
    const auto stand = [&](Place place, double least, double most) {
        const Hung* one = _shown(place);
        if (!one)
            return;
        const double width = std::max(least, std::min(std::clamp(half, least, most), 2 * (half - left)));
        const bool is_bar = place == CAPTURE || place == REEL;
        const double height = is_bar ? std::clamp(0.3 * size().y, 120.0, 190.0) : one->control->height_needed(width);
        _put(place, {half - width / 2, place == TACKLE ? *_tackle_top : top, width, height});
    };
    stand(CAPTURE, 300, 640);
    stand(REEL, 320, 560);
    stand(TACKLE, 320, 560);
    stand(BITE, 240, 340);
}

// As wide as what stands at either side leaves it, in the middle of the screen.
Rect field_hud::_between_sides(const Rect& wanted) {
    constexpr double LEAST = 174;
    const double middle = size().x / 2;
    double half = wanted.width / 2;
    for (const Place side : {RADAR, MINIMAP, QUESTS, WEAPON, FIRE_MODE, VISION})
        if (const Rect other = _area(side); !other.empty() && other.y < wanted.bottom() && other.bottom() > wanted.y)
            half = std::min(half, (other.x < middle ? middle - other.right() : other.x - middle) - GAP);
    half = std::max(half, LEAST / 2);
    return {middle - half, wanted.y, 2 * half, wanted.height};
}

void field_hud::_arrange_middle() {
    const double w = size().x, band = _lower_band();
    if (const Hung* effects = _shown(EFFECTS); effects && !_moved(EFFECTS)) {
        Rect area = _area(EFFECTS);
        if (notification_layout::middle_bottom() >= 0)
            area.y = std::max(area.y, _middle_top(area.width));
        if (const Rect above = _area(DEPARTURE); area.overlaps(above))
            area.y = above.bottom() + 8;
        area = _between_sides(area);
        effects->control->set_least(0, area.height);
        area.height = std::max(area.height, effects->control->height_needed(area.width));
        _put(EFFECTS, area);
    }
    if (const Hung* note = _shown(NOTE)) {
        // Below whatever stands in the middle above.
        const double widest = std::min({560.0, w - 24, note->control->width_wanted()});
        double top = _middle_top(widest);
        for (const Place place : {EFFECTS, CAPTURE, REEL, TACKLE, BITE, DEPARTURE})
            top = std::max(top, _area(place).bottom() + 8);
        Rect area = _between_sides({(w - widest) / 2, top, widest, note->control->height_needed(widest)});
        area.height = note->control->height_needed(area.width);
        // Tackle that reaches down to the buttons has its room above.
        if (const Rect tackle = _area(TACKLE);
            !tackle.empty() && (area.bottom() > band || area.overlaps(_area(INTERACTION))))
            area.y = std::max(8.0, tackle.y - 8 - area.height);
        _put(NOTE, area);
    }
    const double cancel = _height(CANCEL_THROW, 218, 44);
    _put(CANCEL_THROW, {(w - 218) / 2, std::max(90.0, band - 14 - cancel), 218, cancel});
    const double tower = std::min(360.0, w - 24), repair = _height(TOWER, tower, 102);
    const double above = std::max(6.0, band - 8 - repair);
    _put(TOWER, {(w - tower) / 2, above, tower, repair});
    const double hint = std::min(500.0, w - 24);
    _put(HINT, {(w - hint) / 2, std::max(80.0, (_shown(TOWER) ? above + 8 : band) - 60), hint, 44});
    const double dial = std::clamp(0.21 * size().y, 120.0, 190.0);
    _put(SPEEDOMETER, {0.8 * w - dial / 2, std::max(8.0, band - 12 - dial), dial, dial});
}

// What the thumbs need gives way to all that stands.
void field_hud::_arrange_thumbs() {
    const Rect quests = _area(QUESTS), tower = _area(TOWER);
    Rect reload = _area(RELOAD), use = _area(INTERACTION);
    if (!quests.empty() && !_moved(RELOAD) && control_layout::corner() == Size() && reload.overlaps(quests.grown(GAP)))
        reload.x = quests.right() + GAP;
    // Whoever misses it by a little shouldn't use up a bandage, as far as the device's buttons leave room.
    if (const Rect bar = _area(QUICKBAR);
        !_moved(RELOAD) && control_layout::corner() != Size() && reload.y < bar.bottom() && reload.x > bar.center().x) {
        const double last = size().x - control_layout::corner().x - GAP - reload.width;
        reload.x = std::max(reload.x, std::min(bar.right() + _finger / 2, last));
    }
    if (!_moved(INTERACTION)) {
        if (!quests.empty() && size().x < 700)
            use = {size().x - 188, use.y, 170, use.height};
        // A long name takes two lines, and the vitals stand right below. Large letters would make it three.
        if (const Hung* its = _shown(INTERACTION)) {
            constexpr double TWO_LINES = 1.7, WIDEST = 270, STEP = 15;
            while (use.width < WIDEST && its->control->height_needed(use.width) > TWO_LINES * use.height)
                use = {use.x - STEP / 2, use.y, use.width + STEP, use.height};
            const double more = std::max(0.0, its->control->height_needed(use.width) - use.height);
            use = {use.x, use.y - more, use.width, use.height + more};
        }
        if (use.overlaps(reload))
            use.x = reload.right() + GAP;
        if (use.overlaps(tower))
            use.y = std::max(6.0, tower.y - 8 - use.height);
        use = _with_long_caption(use);
    }
    _put(RELOAD, reload);
    _put(INTERACTION, use);

    Rect run = control_layout::rect("run", size(), _layout);
    run.height = _height(RUN, run.width, run.height);
    _put(RUN, {});
    if (!_moved(RUN)) {
        // Short screens have no room for it beside the quick bar.
        if (!reload.empty() && run.overlaps(_area(QUICKBAR))) {
            run = {reload.x, reload.y - GAP - run.height, run.width, run.height};
            run.y -= std::max(0.0, _touched(run).bottom() - _touched(reload).y);
        }
        run = _free_place(run);
    }
    _put(RUN, run);
    const double width = std::max(run.width, 200.0), last = std::max(6.0, size().x - width - 6);
    const double left = _shown(RUN) ? std::max(6.0, run.x - 8 - width) : std::min(run.x, last);
    _put(RIDE, _free_place({left, run.y, width, _height(RIDE, width, run.height)}));
}

// What doesn't fit makes the button twice as wide, then higher; it never grows downwards.
Rect field_hud::_with_long_caption(Rect area) {
    const Hung* button = _shown(INTERACTION);
    if (!button || button->control->height_needed(area.width) <= area.height)
        return area;
    const double width = std::min(2 * area.width, size().x - 2 * GAP);
    area.x = std::clamp(area.center().x - width / 2, GAP, size().x - GAP - width);
    area.width = width;
    const double height = std::max(area.height, button->control->height_needed(width));
    return {area.x, area.bottom() - height, width, height};
}

// The free place that is nearest to the wanted one.
Rect field_hud::_free_place(const Rect& wanted) {
    constexpr double MARGIN = 6, STEP = 12, CROSSHAIR = 88;
    const Size corner = control_layout::corner();
    std::vector<Rect> obstacles = {{size() - corner, corner},
                                   {size() / 2 - Size{CROSSHAIR, CROSSHAIR} / 2, {CROSSHAIR, CROSSHAIR}}};
    for (const Place place : {STICK, FIRE, QUICKBAR, RELOAD, INTERACTION, RUN, LEAVE, QUESTS, VISION, DEPARTURE, VITALS,
                              EXPERIENCE, TOWER, CANCEL_THROW, MINIMAP, RADAR, WEAPON, AIM})
        if (const Rect area = _area(place); !area.empty())
            obstacles.push_back(area.grown(MARGIN).with(_touched(area)));
    const auto is_free = [&](const Rect& button) {
        const Rect area = _touched(button);
        return std::ranges::none_of(obstacles, [&area](const Rect& one) { return one.overlaps(area); });
    };
    if (is_free(wanted))
        return wanted;
    Rect best = wanted;
    double nearest = std::numeric_limits<double>::infinity();
    for (double y = MARGIN; y < size().y - wanted.height - MARGIN; y += STEP)
        for (double x = MARGIN; x < size().x - wanted.width - MARGIN; x += STEP) {
            const Rect place{{x, y}, wanted.size()};
            const double away = (place.place() - wanted.place()).square();
            if (away < nearest && is_free(place)) {
                best = place;
                nearest = away;
            }
        }
    return best;
}
