#include "Systems/UI/event_toasts.h"

#include "Data/Models/achievement_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/keys.h"
#include "Platform/Scene/tree.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Character/achievement_card.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/level_up.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 30;
// Between one thing and the next.
constexpr double PAUSE = 1;
constexpr double PAUSE_AFTER_BANNER = 0.3;
// So long a warning is one: it outlasts a short text before it.
constexpr double FRESH = 8;
// What answers a question on desktops.
constexpr int ANSWERS[] = {keys::F1, keys::F1 + 1};

}

event_toasts::event_toasts() : Layer(NUMBER), _toast(add<toast_panel>()) {
    set_pointer(Pointer::ignores);
    join_group(HEARS_FIRST);
    join_group(safe_layout::LISTENERS);
    join_group(notification_layout::LISTENERS);
    _toast->set_visible(false);
}

void event_toasts::leave() {
    notification_layout::publish_corner(-1);
}

// What is to be told ------------------------------------------------------------------------------------------------

void event_toasts::push(std::string heading, std::string detail, std::string icon) {
    _pending.push_back({{std::move(heading), {{std::move(detail)}}, std::move(icon)}});
    _begin();
}

void event_toasts::push_at_once(std::string heading, std::string detail, std::string icon) {
    Entry entry{{std::move(heading), {{std::move(detail)}}, std::move(icon)}};
    entry.old_from = Clock::now() + FRESH;
    _pending.push_front(std::move(entry));
    _begin();
}

void event_toasts::push_actions(std::string heading, std::string detail, std::vector<toast_action> buttons,
                                std::string question) {
    for (size_t i = 0; i < std::min(buttons.size(), std::size(ANSWERS)); i++)
        if (key_bindings::enabled())
            buttons[i].key = keys::name(ANSWERS[i]);
    _pending.push_front({{std::move(heading), {{std::move(detail)}}, "!"}, std::move(buttons), std::move(question)});
    _begin();
}

void event_toasts::take_back(std::string_view question) {
    std::erase_if(_pending, [question](const Entry& entry) { return entry.question == question; });
    if (!_current || _current->question != question || !_toast->visible())
        return;
    _timeline.stop();
    _toast->end_actions();
    _fade();
}

void event_toasts::observe(const Value& before, const Value& after) {
    if (before.empty() || profile_news::only_moved(before, after))
        return;
    for (const auto& [id, when] : after["achievements"]["earned"].entries())
        if (!achievement_model::earned(before, id.view()) && _told_achievements.insert(id.text()).second)
            _pending.push_front({{}, {}, {}, id.text(), after});
    if (const int64_t level = after["level"].whole(1); level > before["level"].whole(1))
        _tell_level(static_cast<int>(level));
    for (profile_news::Item& item : profile_news::between(before, after)) {
        // What a quest still wanted is no news once it has gone on.
        std::erase_if(_pending, [&](const Entry& told) { return !item.quest.empty() && told.quest == item.quest; });
        _pending.push_back({std::move(item)});
    }
    _begin();
}

// One after another --------------------------------------------------------------------------------------------------

void event_toasts::_begin() {
    if (!_playing)
        _play();
}

void event_toasts::_play() {
    std::erase_if(_pending, [now = Clock::now()](const Entry& entry) { return entry.old_from < now; });
    _playing = !_pending.empty();
    if (!_playing)
        return;
    if (!tree().group(HOLDS).empty())
        return _play_after(PAUSE);
    if (game_audio* audio = game_audio::current())
        audio->play("notice");
    _current = std::move(_pending.front());
    _pending.pop_front();
    if (_current->achievement.empty())
        _play_toast();
    else
        _play_achievement();
}

void event_toasts::_play_toast() {
    const auto shift = [this](double y) { _toast->set_shift({0, y}); };
    _toast->show(*_current, _current->actions);
    _toast->set_opacity(0);
    _toast->set_visible(true);
    _timeline = tween()
                    .slide(14, 0, 0.34, shift, Curve::cubic_out)
                    .with()
                    .to(_toast, OPACITY, 1, 0.2)
                    .wait(_toast->seconds())
                    .call([this] { _fade(); });
}

void event_toasts::_fade() {
    _timeline = tween()
                    .slide(
                        0, 8, 0.25,
                        [this](double y) {
                            _toast->set_shift({0, y});
                        },
                        Curve::cubic_in)
                    .with()
                    .to(_toast, OPACITY, 0, 0.22)
                    .call([this] {
                        _toast->set_visible(false);
                        _play_after(PAUSE);
                    });
}

void event_toasts::_play_achievement() {
    auto made = make<achievement_card>();
    made->entry = achievement_model::card(_current->achievement);
    made->profile = _current->profile;
    made->compact = true;
    made->set_opacity(0);
    achievement_card* banner = add(std::move(made));
    const int title = notification_layout::points(26, 14);
    FieldTheme::set_points(*banner->title, title);
    FieldTheme::set_points(*banner->description, notification_layout::points_below(title, 22, 12));
    _banner = banner;
    _timeline = tween().to(banner, OPACITY, 1, 0.25).wait(4.5).to(banner, OPACITY, 0, 0.3).call([this, banner] {
        banner->free_later();
        _play_after(PAUSE_AFTER_BANNER);
    });
}

void event_toasts::_play_after(double pause) {
    _current.reset();
    _stop_reading();
    _timeline = tween().wait(pause).call([this] { _play(); });
}

// A new level waits for nobody; what it interrupts begins anew after it.
void event_toasts::_tell_level(int level) {
    _timeline.stop();
    if (_banner)
        _banner->free_later();
    if (_current)
        _pending.push_front(*std::exchange(_current, {}));
    _toast->set_visible(false);
    _stop_reading();
    _playing = true;
    level_up* notice = add<level_up>(level);
    _level_up = notice;
    notice->left_tree.connect(this, [this, notice] {
        if (_level_up != notice)
            return;
        _publish_corner();
        _play_after(PAUSE);
    });
}

// A finger on a long text holds the time -----------------------------------------------------------------------------

bool event_toasts::hear_first(const Event& event) {
    if (event.kind == Event::Kind::key_down && !event.repeated && key_bindings::enabled() && _toast->visible())
        for (size_t i = 0; i < std::size(ANSWERS); i++)
            if (event.key == ANSWERS[i] && _toast->answer(i))
                return true;
    const bool left = event.finger != MOUSE || event.button == LEFT_BUTTON;
    if (event.kind == Event::Kind::press && left && !_reader && _toast->visible() && _toast->scrolls_at(event.place)) {
        _reader = event.finger;
        _timeline.pause();
    }
    const bool ends = event.kind == Event::Kind::release || event.kind == Event::Kind::cancel;
    if (ends && _reader == event.finger)
        _stop_reading();
    return false;
}

void event_toasts::_stop_reading() {
    if (std::exchange(_reader, {}))
        _timeline.go_on();
}

void event_toasts::visibility_changed() {
    Layer::visibility_changed();
    if (!visible_in_tree())
        _stop_reading();
}

// The corner ---------------------------------------------------------------------------------------------------------

void event_toasts::notification_corner_changed() {
    if (notification_layout::area() == _corner)
        return;
    relayout();
    if (_level_up)
        _level_up->relayout();
}

void event_toasts::arrange() {
    _corner = notification_layout::area();
    for (Control* part : parts())
        place(*part, {_corner.place(), {_corner.width, part->height_needed(_corner.width)}});
    defer([this] { _publish_corner(); });
}

void event_toasts::_publish_corner() {
    double bottom = _level_up && !_level_up->closing() ? _level_up->bottom() : -1;
    for (const Control* part : parts())
        bottom = std::max(bottom, part->area().bottom());
    notification_layout::publish_corner(bottom);
}
