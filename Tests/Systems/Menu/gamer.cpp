#include "Tests/Systems/Menu/gamer.h"

#include <chrono>
#include <cstdlib>
#include <thread>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/text_entry.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/boot.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/eyes.h"

namespace {

constexpr double FRAME = 1.0 / 30;
constexpr auto PATIENCE = std::chrono::seconds(60);
constexpr Size OTHER_WINDOWS[] = {{1280, 720}, {1024, 768}, {2560, 1080}, {900, 1400}};
constexpr Size LONG_PHONE{2400, 1080};
// Of a phone, in its pixels.
constexpr double KEYBOARD = 300;

void start_with(const std::vector<std::string>& arguments) {
    std::vector<char*> words;
    for (const std::string& argument : arguments)
        words.push_back(const_cast<char*>(argument.c_str()));
    system_services::start(static_cast<int>(words.size()), words.data());
}

}

Gamer::Gamer(const Form& its_form, const game_settings& settings)
    : form(its_form),
      game(settings),
      tree(make<WindowSurface>(Window::unseen(its_form.window))),
      _arguments{"game", its_form.argument, "--server=" + game.server->address()} {
    Clock::hold();
    start_with(_arguments);
    boot::start();
}

Gamer::~Gamer() {
    start_with({"game"});
    Clock::let_go();
}

game_settings Gamer::open_world() {
    game_settings its;
    its.codes = false;
    its.testing = true;
    return its;
}

void Gamer::enter_world(std::string_view name) {
    game.enlist(name);
    press("ВОЙТИ В ИГРУ");
    type("Username", name);
    type("Password", LocalGame::PASSWORD);
    press("LoginButton");
    press("RulesAgreement");
    press("ПРИНЯТЬ И ПРОДОЛЖИТЬ");
    press("ВОЙТИ В МИР");
    until([&] { return sees("CharacterScreen"); });
}

void Gamer::start_again() {
    root().clear();
    _frame();
    boot::start();
}

auth_service& Gamer::session() {
    return *auth_service::live_session();
}

landscape_screen& Gamer::device() {
    return dynamic_cast<landscape_screen&>(*tree.root().child<class main>("Main")->screen);
}

// Time flies, but for as long as an answer is awaited: another thread works on passwords.
void Gamer::_frame() {
    const auth_service* asking = auth_service::live_session();
    const bool waits = asking && asking->busy();
    if (waits)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Clock::move(waits ? 0.001 : FRAME);
    tree.frame();
    if (game.server)
        game.server->poll();
}

bool Gamer::until(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        _frame();
    }
    return true;
}

void Gamer::wait(double seconds) {
    for (double passed = 0; passed < seconds; passed += FRAME)
        _frame();
}

Control* Gamer::see(std::string_view what) {
    Control* found = nullptr;
    eyes::each_seen(root(), [&](Control& control) {
        if (control.name() == what || eyes::caption_of(control) == what || control.tooltip() == what)
            found = &control;
    });
    return found;
}

void Gamer::press(std::string_view what) {
    ASSERT_TRUE(until([&] { return sees(what) && see(what)->enabled(); })) << what;
    _tap(*see(what));
}

void Gamer::_tap(Control& control) {
    for (auto* list = control.above<Scroll>(); list; list = list->above<Scroll>())
        list->show(&control);
    wait(0.1);
    const Point place = eyes::seen_area(control).center();
    const std::vector<Control*> hit = root().under(place);
    ASSERT_FALSE(hit.empty()) << control.name() << " is out of sight";
    ASSERT_TRUE(hit.front()->within(&control))
        << eyes::caption_of(control) << control.name() << " lies under " << hit.front()->name();
    const int finger = form.name == PHONE.name ? 0 : MOUSE;
    root().window().post({.kind = Event::Kind::press, .finger = finger, .place = place});
    _frame();
    root().window().post({.kind = Event::Kind::release, .finger = finger, .place = place});
    _frame();
}

void Gamer::type(std::string_view field, std::string_view text) {
    ASSERT_TRUE(until([&] { return sees(field); })) << field;
    auto* entry = dynamic_cast<TextEntry*>(see(field));
    ASSERT_TRUE(entry) << field;
    _tap(*entry);
    ASSERT_TRUE(entry->has_focus()) << field;
    entry->select_all();
    root().window().post({.kind = Event::Kind::text, .text = std::string(text)});
    _frame();
    EXPECT_EQ(entry->text(), text);
}

void Gamer::press_key(int key) {
    for (const Event::Kind kind : {Event::Kind::key_down, Event::Kind::key_up}) {
        root().window().post({.kind = kind, .key = key, .symbol = key});
        _frame();
    }
}

// Looking ------------------------------------------------------------------------------------------------------------

void Gamer::look(const std::string& name) {
    wait(0.3);
    for (const std::string& fault : eyes::faults(root(), {{}, root().window().size()}))
        ADD_FAILURE() << form.name << ", " << name << ": " << fault;
    const char* pictures = std::getenv("PICTURES");
    if (!pictures)
        return;
    const std::string file = format("%s/%s-%02d-%s.png", pictures, form.name, ++_pictures, name);
    EXPECT_TRUE(user_files::write(file, root().image().png()));
}

void Gamer::resize(Size pixels, double keyboard) {
    Screen screen = root().window().screen();
    screen.size = pixels;
    screen.safe = {{}, pixels};
    screen.has_virtual_keyboard = form.name == PHONE.name;
    screen.keyboard_height = keyboard;
    root().window().pretend(screen);
    root().window().resize(pixels);
    wait(0.5);
}

void Gamer::look_everywhere(const std::string& name) {
    look(name);
    for (const Size window : OTHER_WINDOWS) {
        resize(window);
        look(format("%s-%dx%d", name, window.x, window.y));
    }
    if (form.name == PHONE.name) {
        resize(LONG_PHONE);
        look(name + "-long");
        resize(form.window, KEYBOARD);
        look(name + "-keyboard");
    }
    resize(form.window);
}
