/*
 * Plays the whole program from a test: input is posted to an unseen window and time is moved by
 * hand, frame by frame. Waiting of any length comes down to _frame, which moves the held clock,
 * runs the tree, polls the server in the same thread and then calls watch. Presses and typing
 * first wait for their target with until, then go through _tap, which finds the control again just
 * before it posts the event. The clock and the start arguments belong to the whole process, so the
 * constructor takes them over and the destructor gives them back.
 */
#include "Tests/Systems/Menu/gamer.h"

#include <algorithm>
#include <cstdlib>

#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/text_entry.h"
#include "Platform/Scene/work.h"
#include "Platform/Space/rehearsal.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/boot.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Tests/Systems/eyes.h"
#include "Tests/patience.h"

namespace {

constexpr double PATIENCE = 60;
constexpr Size OTHER_WINDOWS[] = {{1280, 720}, {1024, 768}, {2560, 1080}, {900, 1400}};
constexpr Size LONG_PHONE{2400, 1080};
// The others may be walking.
constexpr int FREE_FINGER = 9;
// Of a phone, in its pixels.
constexpr double KEYBOARD = 300;

// The pointers lead into the caller's strings and hold as long as that vector does: for the
// constructor's own list that is the Gamer's life, for a list written in the call just the call.
void start_with(const std::vector<std::string>& arguments) {
    std::vector<char*> words;
    for (const std::string& argument : arguments)
        words.push_back(const_cast<char*>(argument.c_str()));
    system_services::start(static_cast<int>(words.size()), words.data());
}

}

// The class declares game ahead of _arguments, so the server is up and has an address by the time
// the --server argument is put together. Moving these members about would break that.
Gamer::Gamer(const Form& its_form, const game_settings& settings)
    : form(its_form),
      game(settings),
      tree(make<WindowSurface>(Window::unseen(its_form.window))),
      _arguments{"game", std::string(its_form.argument), "--server=" + game.server->address()} {
    Clock::hold();
    start_with(_arguments);
    boot::start();
}

// This body runs before the members are taken down, so the tree and the server are still there
// when the arguments shrink to the bare name, and they go away with the clock already running.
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

// The account has to exist at the server before the login form is sent. No waits stand between the
// steps, because press and type wait for their own targets.
void Gamer::enter_world(std::string_view name) {
    who = name;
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

// The server and the account live on, as game isn't touched. The emptied tree gets a frame of its
// own before anything is started, and the name is put in front of the arguments again, where the
// constructor had it.
void Gamer::start_again() {
    root().clear();
    _frame();
    std::vector<std::string> words = system_services::arguments();
    words.insert(words.begin(), "game");
    start_with(words);
    boot::start();
}

// Each change goes out as a pair of path and value: health set to 100 becomes [["health"], 100]
// inside "set". Without gifts an empty record is sent rather than null.
void Gamer::arrange(std::initializer_list<std::pair<Value, Value>> changes, const Value& gifts) {
    Value set = Value::list();
    for (const auto& [path, value] : changes)
        set.add(Value::list({path, value}));
    const Value wishes =
        Value::record({{"player", who}, {"set", set}, {"give", gifts.is_null() ? Value::record() : gifts}});
    const Value known = game.server->arrange(wishes)["profile"];
    ASSERT_TRUE(known.is_record());
    // Whatever was under way was asked before.
    ASSERT_TRUE(until([this] { return !session().busy(); }));
    // The server has changed the character behind the session's back, so the session must ask for
    // it again; the second wait makes sure that the answer is in before a test reads the profile.
    session().refresh_world();
    ASSERT_TRUE(until([this] { return !session().busy(); }));
}

// The bag is searched by definition_id, but the server is told the instance_id, since that names
// the one piece he owns. The check at the end goes back to definition_id.
void Gamer::wear(std::string_view item, std::string_view slot) {
    const auto rests = [this] { return !session().busy(); };
    const Value owned = rows::find(session().profile()["inventory"], "definition_id", item);
    ASSERT_FALSE(owned.is_null()) << item;
    ASSERT_TRUE(until(rests));
    session().inventory_action("equip", owned["instance_id"].text(), slot);
    ASSERT_TRUE(until(rests));
    EXPECT_EQ(session().profile()["equipment"][slot]["definition_id"].text(), item);
}

void Gamer::troubles(const Value& rules) {
    ASSERT_FALSE(game.server->arrange(Value::record({{"faults", rules}})).is_null());
}

auth_service& Gamer::session() {
    return *auth_service::live_session();
}

// Null until there is a Main whose screen is the play screen. device() doesn't check for that, so
// it may be called only once a world is entered.
landscape_screen* Gamer::_playing() const {
    const auto* shell = tree.root().child<class main>("Main");
    return shell ? dynamic_cast<landscape_screen*>(shell->screen) : nullptr;
}

landscape_screen& Gamer::device() {
    return *_playing();
}

::view* Gamer::_field() {
    // A duel's field goes before the page of the play screen, even when both exist. Any other page
    // gives null through the cast.
    if (const Node* duel = tree.first<Node>(duel_view::GROUP))
        if (auto* field = duel->find<::view>("Field"))
            return field;
    const landscape_screen* playing = _playing();
    return playing ? dynamic_cast<::view*>(playing->page()) : nullptr;
}

// The server's threads work on passwords, the game's read pictures and try out how a place will be drawn.
bool Gamer::_awaits_threads() {
    // With a field open the session's requests don't count, so there time runs at its full pace
    // while the server is asked; what slows it is a field still loading with work left for the
    // threads.
    if (const ::view* field = _field())
        return field->loading() && (Labour::any() || space_parts::rehearsal::share_done() < 1);
    const auth_service* asking = auth_service::live_session();
    return asking && asking->busy();
}

void Gamer::_frame() {
    constexpr double MOMENT = 0.001;
    const bool waits = _awaits_threads();
    // The real rest and the clock's step are equally long here. A hundred such frames cost the
    // game 0.1 seconds, where ordinary ones would have cost it 3.3 and let its delays run out.
    if (waits)
        Patience::rest(MOMENT);
    else if (in_real_time)
        Patience::rest(frame_length);
    Clock::move(waits ? MOMENT : frame_length);
    tree.frame();
    if (game.server)
        game.server->poll();
    if (::view* field = _field())
        page = field;
    watch();
}

// What already holds costs no frame, and the condition is tried before the patience, so something
// that comes true in the very last frame still counts.
bool Gamer::until(const std::function<bool()>& holds) {
    const Patience patience(PATIENCE);
    while (!holds()) {
        if (patience.over())
            return false;
        _frame();
    }
    return true;
}

// Counts frames, not the clock, and rounds up: 0.05 seconds at 30 frames a second make two frames.
// While threads are awaited, each of them moves the clock by a thousandth only.
void Gamer::wait(double seconds) {
    for (double passed = 0; passed < seconds; passed += frame_length)
        _frame();
}

// When several controls match, the last one visited is taken. A disabled one is found as well,
// which lets press wait for it to wake.
Control* Gamer::see(std::string_view what) {
    Control* found = nullptr;
    eyes::each_seen(root(), [&](Control& control) {
        if (control.name() == what || eyes::caption_of(control) == what || control.tooltip() == what)
            found = &control;
    });
    return found;
}

Control* Gamer::_button(std::string_view beginning) {
    Control* found = nullptr;
    eyes::each_seen(root(), [&](Control& control) {
        if (dynamic_cast<Button*>(&control) && control.enabled() && eyes::caption_of(control).starts_with(beginning) &&
            !eyes::seen_area(control).empty())
            found = &control;
    });
    return found;
}

// An exact name, caption or tooltip wins over a caption's beginning, even while that control is
// disabled; then the press waits for it and doesn't turn to another button.
void Gamer::press(std::string_view what) {
    const auto look = [&] {
        Control* named = see(what);
        return named ? named : _button(what);
    };
    ASSERT_TRUE(until([&] {
        const Control* found = look();
        return found && found->enabled() && !_is_too_quick();
    })) << what;
    _tap(look);
}

// Nobody presses anything on a page before the field's last word is answered, a few frames after he has left it.
bool Gamer::_is_too_quick() const {
    const landscape_screen* playing = _playing();
    return playing && !playing->field_active() && auth_service::field_waiting();
}

// Doesn't wait for the button to appear, but _tap still runs some frames before it presses.
bool Gamer::press_now(std::string_view beginning) {
    if (!_button(beginning))
        return false;
    _tap([&] { return _button(beginning); });
    return true;
}

// The control is looked up anew after each pause, and the pointer from before is dropped. The
// caller must know that it is there now, as the first look isn't checked.
void Gamer::_tap(const std::function<Control*()>& look) {
    Control* first = look();
    for (auto* list = first->above<Scroll>(); list; list = list->above<Scroll>())
        list->show(first);
    wait(0.1);
    // He sees what has come where he has just pressed before he presses it.
    constexpr double NEAR = 120, TO_SEE = 0.4;
    // After a press at (640, 300), a target at (700, 380) is 100 away and gets the longer look.
    // _tapped starts far outside the window, so the first press has no such delay.
    if (Control* there = look(); there && eyes::seen_area(*there).center().distance(_tapped) < NEAR)
        wait(TO_SEE);
    Control* found = look();
    ASSERT_TRUE(found) << "is gone before the press";
    Control& control = *found;
    const Point place = eyes::seen_area(control).center();
    const std::vector<Control*> hit = root().under(place);
    ASSERT_FALSE(hit.empty()) << control.name() << " is out of sight";
    // Words on a button are pressed with it.
    const Control* button = control.above<Button>();
    // What lies over it may let the press pass.
    ASSERT_TRUE(std::ranges::any_of(hit, [&](const Control* one) { return one->within(button ? button : &control); }))
        << eyes::caption_of(control) << control.name() << " lies under " << hit.front()->name();
    // Fingers 0 to 3 may be down in the field, so a phone's press has a number of its own and
    // doesn't end his walking or shooting. Press and release get a frame each, so that the control
    // can react to the one before the other comes.
    const int finger = _has_keys() ? MOUSE : FREE_FINGER;
    _tapped = place;
    root().window().post({.kind = Event::Kind::press, .finger = finger, .place = place});
    _frame();
    root().window().post({.kind = Event::Kind::release, .finger = finger, .place = place});
    _frame();
}

// The text goes to the window, not to the entry, and so depends on the focus that the tap brings.
// Selecting all first makes it replace what stood there.
void Gamer::type(std::string_view field, std::string_view text) {
    ASSERT_TRUE(until([&] { return sees(field); })) << field;
    auto* entry = dynamic_cast<TextEntry*>(see(field));
    ASSERT_TRUE(entry) << field;
    _tap([&] { return see(field); });
    ASSERT_TRUE(entry->has_focus()) << field;
    entry->select_all();
    root().window().post({.kind = Event::Kind::text, .text = std::string(text)});
    _frame();
    EXPECT_EQ(entry->text(), text);
}

void Gamer::hold(int key, bool down) {
    _post({.kind = down ? Event::Kind::key_down : Event::Kind::key_up, .key = key, .symbol = key});
    _frame();
}

void Gamer::press_key(int key) {
    hold(key);
    hold(key, false);
}

// Looking ------------------------------------------------------------------------------------------------------------

void Gamer::look(const std::string& name) {
    wait(0.3);
    // These failures don't stop the test: all of them are listed, and the picture that shows them
    // is still taken.
    for (const std::vector<std::string>& faults :
         {eyes::faults(root(), {{}, root().window().size()}), eyes::cut_letters(root())})
        for (const std::string& fault : faults)
            ADD_FAILURE() << form.name << ", " << name << ": " << fault;
    picture(name);
}

// With PICTURES=shots the third picture of a phone named "bag" becomes shots/phone-03-bag.png. The
// number keeps the files in the order in which they were taken.
void Gamer::picture(const std::string& name) {
    const char* pictures = std::getenv("PICTURES");
    if (!pictures)
        return;
    const std::string file = worded("%s/%s-%02d-%s.png", pictures, form.name, ++_pictures, name);
    EXPECT_TRUE(user_files::write(file, root().image().png()));
}

// The whole window counts as safe area, and a keyboard height of 0 means that it is put away. Half
// a second lets the layout settle before anybody looks.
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

// Makes five looks on a desktop and seven on a phone, then goes back to the form's own window
// without a keyboard, so that the test can go on where it was.
void Gamer::look_everywhere(const std::string& name) {
    look(name);
    for (const Size window : OTHER_WINDOWS) {
        resize(window);
        look(worded("%s-%dx%d", name, window.x, window.y));
    }
    if (form.name == PHONE.name) {
        resize(LONG_PHONE);
        look(name + "-long");
        resize(form.window, KEYBOARD);
        look(name + "-keyboard");
    }
    resize(form.window);
}
