#include "Tests/Systems/Field/played_field.h"

#include <chrono>

#include "Data/Models/geometry.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double FRAME = 1.0 / 60;

void start_with(std::vector<std::string> arguments) {
    std::vector<char*> words;
    for (std::string& argument : arguments)
        words.push_back(argument.data());
    system_services::start(static_cast<int>(words.size()), words.data());
}

}

PlayedField::PlayedField(Size window, bool keys)
    : PlayedSession(0, false, make<WindowSurface>(Window::unseen(window))) {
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
}

// Numbers each request, and tells the page how it ended.
void PlayedField::_connect() {
    const auto number = [this] {
        page->asked = ++_asked;
        page->set_busy(true);
        return _asked;
    };
    page->travel_requested.connect(page, [this, number](const std::string& action, const Value& payload) {
        auth->travel_action(action, payload, number());
    });
    page->action_requested.connect(page, [this, number](const std::string& action, const Value& payload) {
        auth->adventure_action(action, payload, number());
    });
    auth->profile_updated.connect(page, [this](const Value& profile, int request) {
        if (request == _asked)
            page->set_busy(false);
        page->update_profile(profile);
        if (request != 0)
            page->request_ended("", request, nullptr);
    });
    auth->world_action_failed.connect(page, [this](const request_failure& failure) {
        page->set_busy(false);
        page->request_ended("", failure.request, &failure);
    });
}

void PlayedField::_frame() {
    Clock::move(FRAME);
    tree.frame();
    game.server->poll();
}

void PlayedField::play_on(double seconds) {
    for (double passed = 0; passed < seconds; passed += FRAME)
        _frame();
}

bool PlayedField::play_until(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        _frame();
    }
    return true;
}

void PlayedField::hold(int key, bool down) {
    static_cast<WindowSurface&>(tree.root())
        .window()
        .post({.kind = down ? Event::Kind::key_down : Event::Kind::key_up, .key = key});
    _frame();
}

void PlayedField::press_mouse(bool down, Point place) {
    static_cast<WindowSurface&>(tree.root())
        .window()
        .post({.kind = down ? Event::Kind::press : Event::Kind::release, .place = place});
    _frame();
}

void PlayedField::arrange(std::initializer_list<std::pair<Value, Value>> changes) {
    Value set = Value::list();
    for (const auto& [path, value] : changes)
        set.add(Value::list({path, value}));
    ASSERT_FALSE(game.server->arrange(Value::record({{"player", who}, {"set", set}})).is_null());
    auth->refresh_world();
    ASSERT_TRUE(play_until([this] { return !auth->busy(); }));
}

bool PlayedField::settled() {
    return play_until([this] {
        return !auth->busy() && !page->busy() && page->canvas->point == geometry::position(page->profile) &&
               geometry::position(page->profile) == geometry::position(auth->profile());
    });
}
