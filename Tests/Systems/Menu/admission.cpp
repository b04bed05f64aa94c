// From the login screen into a world, by mouse and keyboard, against a real game server.
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Systems/Menu/game_rules.h"
#include "Systems/Menu/landscape_login.h"
#include "Systems/Menu/server_browser.h"
#include "Systems/Menu/server_queue.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/Networking/played_session.h"
#include "Tests/Systems/eyes.h"
#include "Tests/read_json.h"

namespace {

// The blanks at both ends belong to the password. It is typed like this in both registration
// fields and again at login, so trimming it on one of these ways but not on the other would end in
// a refused login.
constexpr const char* PASSWORD = " тёмный лес ";

// Joins the login form to the auth service in both directions: a press in the window becomes a
// request to the server, and the answer changes the screen. A successful login frees the form and
// puts a server browser in its place.
class newcomer : public PlayedSession {
protected:
    newcomer() : PlayedSession(1, true, make<WindowSurface>(Window::unseen({1600, 900}))) {
        Clock::hold();
        window().set_theme(FieldTheme::create());
        // The handler is tied to the window and not to the form, because it is the form that it
        // frees. Until it has run, browser is null; afterwards login must not be touched.
        auth->login_succeeded.connect(&window(), [this] {
            login->free_later();
            browser = window().add(with_session(make<server_browser>()));
        });
        login = window().add<landscape_login>();
        login->login_requested.connect(auth, &auth_service::login);
        login->registration_requested.connect(auth, &auth_service::register_account);
        login->code_submitted.connect(auth, &auth_service::confirm_registration);
        // The info goes to the form as it came. It carries the request, which the form gives back
        // together with the typed digits through code_submitted.
        auth->registration_code_required.connect(login, [this](const Value& info) { login->show_code(info); });
        auth->registration_succeeded.connect(login, &landscape_login::registered);
    }

    // The cast holds because the constructor gave the base a WindowSurface as root. With another
    // kind of root it would be undefined behaviour.
    WindowSurface& window() { return static_cast<WindowSurface&>(tree.root()); }
    // Sets the service while the browser is still outside the tree, so that it has one from the
    // moment it is added to the window.
    Held<server_browser> with_session(Held<server_browser> made) {
        made->service = auth;
        return made;
    }

    // Where a player would press: brought into view, and not covered by anything.
    void press(const char* name) {
        // A missing or hidden control is reported by its name. ASSERT_TRUE leaves this method
        // alone, and the calling test goes on with its next step, so the first failure in a run is
        // the one to read.
        auto* control = window().find<Control>(name);
        ASSERT_TRUE(control && control->visible_in_tree()) << name;
        if (auto* list = control->above<Scroll>())
            list->show(control);
        // He has seen what has come there.
        pass(0.5);
        frame();
        Event event;
        // Taken after the scrolling and the wait, since both may have moved the control. The event
        // goes to the window with a place and not to the control itself, so a button that lies
        // under something else is not pressed by a shortcut.
        event.place = control->window_area().center();
        for (const Event::Kind kind : {Event::Kind::press, Event::Kind::release}) {
            event.kind = kind;
            window().window().post(event);
        }
        frame();
    }
    // The press comes first because the text event names no field: the text goes to whatever has
    // the focus. The string arrives in one event, not key by key.
    void type(const char* name, const std::string& text) {
        press(name);
        Event event;
        event.kind = Event::Kind::text;
        event.text = text;
        window().window().post(event);
        frame();
    }
    // A control that does not exist counts as not shown, so a test may wait for a screen that has
    // yet to be made. For press the same case is a failure.
    bool is_shown(const char* name) {
        auto* control = window().find<Control>(name);
        return control && control->visible_in_tree();
    }

    // Somebody who has the only seat.
    std::string take_the_seat() {
        // Enlist is given the name alone, so this address has to agree with the one it registers
        // for that name; otherwise no code is found for it.
        const std::string email = "Сторож@example.org";
        const Value asked = game.enlist("Сторож").body;
        game.ask("/v1/auth/register/confirm",
                 Value::record({{"request", asked["request"]}, {"code", game.code_for(email)}}));
        // What comes back is the guard's token, with which the test later logs him out to free the
        // seat.
        return game.play("Сторож");
    }

    landscape_login* login;
    server_browser* browser = nullptr;
};

TEST_F(newcomer, registers_accepts_the_rules_queues_and_enters) {
    // The guard has to sit down first. With a free seat EnterServer would let the newcomer
    // straight in, and there would be no queue to leave.
    const std::string guard = take_the_seat();
    press("RegistrationButton");
    // The blank before the address must be gone when it reaches the server: the code is fetched
    // below for the address without it.
    type("Email", " volk@example.org");
    type("Username", "Волк_07 ");
    type("Password", PASSWORD);
    type("PasswordRepeat", PASSWORD);
    press("ConsentCheck");
    press("AdultCheck");
    // LoginButton sends the registration here, then the code, then the login. Which of them it is
    // depends on the page the form shows, so each press waits for the right page.
    press("LoginButton");
    ASSERT_TRUE(until([&] { return is_shown("EmailCodeInput"); }));
    type("EmailCodeInput", game.code_for("volk@example.org"));
    press("LoginButton");
    ASSERT_TRUE(until([&] { return is_shown("Username"); }));
    // The name is not typed again. The login relies on the form having it in its field after the
    // registration.
    type("Password", PASSWORD);
    press("LoginButton");

    ASSERT_TRUE(until([&] { return is_shown("RulesAgreement"); }));
    // The list must stay away until the rules are accepted, or a world could be entered past them.
    EXPECT_FALSE(is_shown("ServerList"));
    press("RulesAgreement");
    press("AcceptRules");
    ASSERT_TRUE(until([&] { return is_shown("ServerRow"); }));

    press("EnterServer");
    ASSERT_TRUE(until([&] { return is_shown("ServerQueue"); }));
    press("LeaveQueue");
    // An answer that was still on its way.
    auth->server_queued.emit(read_json(R"({"position": 1, "total": 1, "online": 1, "capacity": 1, "poll_after": 1})"));
    frame();
    EXPECT_FALSE(is_shown("ServerQueue"));
    // Press looks at whether a control is visible, not at whether it is enabled. Without this wait
    // the next press could meet a button that is still disabled and do nothing.
    EXPECT_TRUE(until([&] { return window().find<Button>("EnterServer")->enabled(); }));
    press("EnterServer");
    ASSERT_TRUE(until([&] { return is_shown("ServerQueue"); }));

    // The way is free as soon as the seat is.
    game.ask("/v1/auth/logout", Value::record(), guard);
    bool entered = false;
    auth->server_entered.connect(&window(), [&] { entered = true; });
    // Nothing is pressed after the guard has left: the place in the queue has to turn into an
    // entry by itself.
    EXPECT_TRUE(until([&] { return entered; }));
}

// The form on its own, without a service. Its requests are written down in sent, so that one
// comparison tells what went out, in which order and how often. The tests play the server's
// answers by calling the form's methods.
class login_form : public Screened {
protected:
    login_form() {
        root().set_theme(FieldTheme::create());
        form = root().add<landscape_login>();
        // Puts a bar behind each string a signal carries, however many there are: a name and a
        // password give "Волк| лес |", a reset with its request, code and password gives three
        // parts.
        const auto write_down = [this](auto... said) { ((sent += said + "|"), ...); };
        form->login_requested.connect(form, write_down);
        form->code_submitted.connect(form, write_down);
        form->reset_requested.connect(form, write_down);
        form->reset_confirm_requested.connect(form, write_down);
        form->code_resend_requested.connect(form, [this](const std::string& request, bool reset) {
            sent += "again " + request + (reset ? " for a password" : "");
        });
        // The two flags get a handler that leaves them out. In write_down a bool plus "|" would be
        // pointer arithmetic and not text.
        form->registration_requested.connect(
            form, [this](const std::string& email, const std::string& name, const std::string& password, bool, bool) {
                sent += email + "|" + name + "|" + password + "|";
            });
        pass();
    }
    TextField& field(const char* name) { return *form->find<TextField>(name); }
    Button& button(const char* name) { return *form->find<Button>(name); }
    std::string message() { return form->find<Label>("LoginError")->text(); }
    // The text is in the field before changed is emitted, so that whoever listens finds the new
    // content there. The order of the list matters to the cases below, which press Enter in its
    // last field.
    void fill(std::initializer_list<std::pair<const char*, const char*>> texts) {
        for (const auto& [name, text] : texts) {
            field(name).set_text(text);
            field(name).changed.emit(text);
        }
    }

    landscape_login* form;
    std::string sent;
};

TEST_F(login_form, sends_only_what_is_complete) {
    const Value code = read_json(R"({"request": "r7", "email": "volk@example.org"})");
    struct Case {
        const char* what;
        std::function<void()> open;
        std::initializer_list<std::pair<const char*, const char*>> texts;
        // Whether the button can be pressed, what Enter in the last field sends, and what the player reads then.
        bool ready;
        const char* sent;
        const char* message;
    };
    // The way back to the login page from whatever page the case before has left. The cases for a
    // forgotten password and for registration begin here too, as their buttons are on that page.
    const auto log_in = [this] { form->reset_done(""); };
    const auto forget = [this, log_in] {
        log_in();
        button("ForgotPassword").click();
    };
    // The length counts in characters, not bytes: "семь 77" has 7 and is refused though it takes
    // 11 bytes in UTF-8, while "восемь 8" has 8 and passes.
    const auto new_password = [&] { form->show_reset_code(code); };
    // The code is text, not a number: 000000 has to go out with its zeros, and +00000 is refused
    // for its sign although it is six characters long.
    const auto confirm = [&] { form->show_code(code); };
    const auto enlist = [this, log_in] {
        log_in();
        button("RegistrationButton").click();
    };
    constexpr const char* DIFFER = "Пароли не совпадают. Проверьте оба поля.";
    // The button and the message do not follow from each other. Blanks disable the button and say
    // nothing, two different passwords leave it enabled and are refused on sending, and a missing
    // consent disables it while Enter still tells the reason.
    const Case cases[] = {
        {"blanks are no login", log_in, {{"Username", "  "}, {"Password", "лес"}}, false, "", ""},
        {"a password keeps its blanks",
         log_in,
         {{"Username", " Волк "}, {"Password", " лес "}},
         true,
         "Волк| лес |",
         ""},
        {"a forgotten password", forget, {{"ResetLogin", " Волк"}}, true, "Волк|", ""},
        {"five digits", confirm, {{"EmailCodeInput", "00000"}}, false, "", ""},
        {"a sign among them", confirm, {{"EmailCodeInput", "+00000"}}, false, "", ""},
        {"six zeros", confirm, {{"EmailCodeInput", "000000"}}, true, "r7|000000|", ""},
        {"a short password",
         new_password,
         {{"EmailCodeInput", "123456"}, {"NewPassword", "семь 77"}, {"NewPasswordRepeat", "семь 77"}},
         false,
         "",
         ""},
        {"two passwords",
         new_password,
         {{"EmailCodeInput", "123456"}, {"NewPassword", "восемь 8"}, {"NewPasswordRepeat", "восемь 9"}},
         true,
         "",
         DIFFER},
        {"a new password",
         new_password,
         {{"EmailCodeInput", "123456"}, {"NewPassword", "восемь 8"}, {"NewPasswordRepeat", "восемь 8"}},
         true,
         "r7|123456|восемь 8|",
         ""},
        {"no consent",
         enlist,
         {{"Email", "volk@example.org"},
          {"Username", "Волк"},
          {"Password", "восемь 8"},
          {"PasswordRepeat", "восемь 8"}},
         false,
         "",
         "Отметьте согласие на обработку данных и подтвердите, что вам есть 18 лет."},
    };
    for (const Case& c : cases) {
        sent.clear();
        c.open();
        fill(c.texts);
        EXPECT_EQ(button("LoginButton").enabled(), c.ready) << c.what;
        // Enter reaches the form even where the button is disabled, so the form has to check once
        // more. The signal's own text is empty here, yet the password is sent: the form reads its
        // fields.
        field(std::rbegin(c.texts)->first).submitted.emit("");
        EXPECT_EQ(sent, c.sent) << c.what;
        EXPECT_EQ(message(), c.message) << c.what;
        // While an answer is awaited nothing is sent again.
        button("LoginButton").click();
        // For the cases that sent nothing, this shows that the button does not let an incomplete
        // form through either.
        EXPECT_EQ(sent, c.sent) << c.what;
    }
}

TEST_F(login_form, asks_for_no_code_that_was_used) {
    // Begins with registered, which stands for the confirmation of an earlier code. On the second
    // call r7 is therefore used up, and the form is back where the registration button can be
    // clicked.
    const auto register_him = [this] {
        sent.clear();
        form->registered("");
        button("RegistrationButton").click();
        for (const char* check : {"ConsentCheck", "AdultCheck"})
            form->find<CheckBox>(check)->set_on(true);
        fill({{"Email", "volk@example.org"},
              {"Username", "Волк"},
              {"Password", "восемь 8"},
              {"PasswordRepeat", "восемь 8"}});
        button("LoginButton").click();
        return sent;
    };
    EXPECT_EQ(register_him(), "volk@example.org|Волк|восемь 8|");
    form->show_code(read_json(R"({"request": "r7", "email": "volk@example.org"})"));
    // The same address and the same name as before, and still a new registration has to go out
    // instead of a return to the code page of r7.
    EXPECT_EQ(register_him(), "volk@example.org|Волк|восемь 8|");
}

TEST_F(login_form, asks_for_a_new_code_after_a_while) {
    form->show_code(read_json(R"({"request": "r7", "email": "volk@example.org"})"));
    pass();
    Button& link = button("ResendCode");
    EXPECT_EQ(link.text(), "Отправить код ещё раз · 60 с");
    EXPECT_FALSE(link.enabled());
    EXPECT_TRUE(field("EmailCodeInput").has_focus());
    // Sixty seconds use up the 60 in the caption. The number disappears and the link can be
    // clicked.
    pass(60);
    EXPECT_EQ(link.text(), "Отправить код ещё раз");
    link.click();
    // Without " for a password" at the end, because this code belongs to a registration and the
    // reset flag is false.
    EXPECT_EQ(sent, "again r7");
    // Refused: the form is free again, and the code can still be typed.
    form->show_error("Подождите минуту.");
    EXPECT_EQ(message(), "Подождите минуту.");
    EXPECT_FALSE(field("EmailCodeInput").read_only());
    button("CodeBack").click();
    EXPECT_TRUE(field("Username").visible_in_tree());
    // Going back has to take the refusal along, or the login page would show an error that is not
    // its own.
    EXPECT_EQ(message(), "");
}

TEST(game_rules, finds_its_parts_in_an_old_text) {
    // An old text is a single string of numbered paragraphs. Part 1 starts at 5. and ends before
    // 6., part 2 starts at 9. Paragraph 50. stands before 5. to catch a search that is content
    // with the first digit.
    const Value old = read_json(R"({"text": "1. А\n\n50. Не то\n\n5. Б\n\n6. В\n\n9. Г"})");
    // Where there are documents, the index picks one of them: 1 is the second entry, its title and
    // text joined by an empty line.
    const Value present =
        read_json(R"({"text": "Всё", "documents": [{}, {"title": "Правила", "text": "1. Не шуметь."}]})");
    EXPECT_EQ(game_rules::section(old, 0), old["text"].text());
    EXPECT_EQ(game_rules::section(old, 1), "5. Б");
    EXPECT_EQ(game_rules::section(old, 2), "9. Г");
    EXPECT_EQ(game_rules::section(present, 1), "Правила\n\n1. Не шуметь.");
    // A text without paragraph 5 is given whole, so the player never faces an empty page here.
    EXPECT_EQ(game_rules::section(read_json(R"({"text": "1. А"})"), 1), "1. А");
}

TEST(server_queue, says_how_long_it_takes) {
    struct Case {
        const char* wait;
        const char* said;
    };
    // Seconds are rounded up to minutes, and from 120 minutes on to hours: 61 gives 2 minutes,
    // 7140 is 119 exactly, 7141 makes 120 and is told as 2 hours, 7201 makes 121 and is told as 3.
    // A negative wait reads like a short one.
    const Case cases[] = {
        {"null", "Считаем время ожидания…"},     {"-5", "Ждать примерно: меньше минуты"},
        {"60", "Ждать примерно: меньше минуты"}, {"61", "Ждать примерно: 2 мин"},
        {"7140", "Ждать примерно: 119 мин"},     {"7141", "Ждать примерно: 2 ч"},
        {"7201", "Ждать примерно: 3 ч"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(server_queue::caption(read_json(c.wait)), c.said) << c.wait;
}

// In any window, nothing to read or press may lie over another such thing, or outside.
class every_window : public Screened {
protected:
    // The safe area is widened by 1, so that an overshoot within that is no fault. ADD_FAILURE
    // does not stop the test, and one run lists the faults of all screens and forms.
    void check(const std::string& where) {
        for (const std::string& fault : eyes::faults(root(), safe_layout::rect().grown(1)))
            ADD_FAILURE() << where << ": " << fault;
    }
};

TEST_F(every_window, has_room_for_all_screens) {
    // Meant to be hard to fit: long names, six-digit counts and a five-digit ping in the first
    // world, and in the second an unknown number of players and no character.
    const Value worlds = read_json(R"({"servers": [
        {"id": "a", "name": "Заводской район с очень длинным названием", "description": "Железо.", "mode": "Выживание",
         "status": "Временно закрыт", "online": 100000, "capacity": 100000, "available": true, "full": true, "ping_ms": 12345,
         "summary": "Трубы дымят, кто топит, неизвестно. Спросили бы, да некого, и дым мешает.", "region": "Твердынь",
         "character": {"exists": true, "name": "Константин Константинопольский", "level": 100}},
        {"id": "b", "name": "Опарино", "description": "Село.", "mode": "Выживание", "status": "Стабильно", "online": null,
         "capacity": 500, "available": true}]})");
    Value gate = worlds;
    gate.set("rules",
             read_json(R"({"required": true, "version": "12", "digest": "a", "title": "Правила", "text": "Все."})"));
    // The form sits in a plain Control. That is what the loop below finds as the root's first
    // child and puts into the safe area, as the shell does with a page.
    const auto login = [this] { return root().add<Control>()->add<landscape_login>(); };
    struct Screen {
        const char* name;
        std::function<void()> open;
    };
    const Screen screens[] = {
        {"login", [&] { login()->show_error("Нет ответа от сервера. Проверьте соединение и попробуйте ещё раз."); }},
        {"registration", [&] { login()->find<Button>("RegistrationButton")->click(); }},
        {"new password", [&] { login()->show_reset_code({}); }},
        {"server address", [&] { login()->find<Button>("ServerSettings")->click(); }},
        {"worlds", [&] { root().add<server_browser>()->update_servers(worlds, 1); }},
        {"rules", [&] { root().add<server_browser>()->update_servers(gate, 1); }},
        {"queue", [&] { root().add<server_queue>()->show_offline(); }},
    };
    struct Form {
        Size pixels;
        bool phone;
        double keyboard;
    };
    // With the keyboard up, a phone keeps about half its height: 590 less 280 leaves 310, and 1080
    // less 560 leaves 520.
    const Form forms[] = {{{1600, 900}, false, 0},  {{1920, 1080}, false, 0}, {{900, 700}, false, 0},
                          {{1000, 600}, false, 0},  {{1280, 590}, true, 0},   {{2400, 1080}, true, 0},
                          {{1280, 590}, true, 280}, {{2400, 1080}, true, 560}};
    // Writable arrays, because start takes char* like main does. A count of 1 hides the second
    // argument, a count of 2 makes it a phone.
    char program[] = "test", phone[] = "--phone";
    char* arguments[] = {program, phone};
    root().set_theme(FieldTheme::create());
    for (const Screen& screen : screens) {
        screen.open();
        for (const Form& form : forms) {
            system_services::start(form.phone ? 2 : 1, arguments);
            Window& window = root().window();
            window.resize(form.pixels);
            window.pretend(
                {.size = form.pixels, .dots_per_inch = form.phone ? 400.0 : 96.0, .keyboard_height = form.keyboard});
            runtime_settings::enforce_landscape(window);
            // Comes after the window has its size and keyboard and before rect() is used, for the
            // page here and for the limits in check.
            safe_layout::refresh();
            if (auto* field = root().find<TextField>("NewPasswordRepeat"))
                field->take_focus();
            // The shell keeps pages in the safe area; the rest sees to it itself.
            if (auto* page = dynamic_cast<Control*>(root().children()[0]); page && !dynamic_cast<Layer*>(page))
                page->put(safe_layout::rect());
            pass();
            pass();
            check(worded("%s, %d × %d, keyboard %d", screen.name, form.pixels.x, form.pixels.y, form.keyboard));
        }
        // The old screen has to go before the next one opens, since the loop takes the root's
        // first child for the page.
        root().clear();
        pass();
    }
    // The last form was a phone, and without this the tests that follow would run as one.
    system_services::start(1, arguments);
}

}
