// The screens before the game, each in its states, as a session would drive them.
#include "Platform/Core/json.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/text_field.h"
#include "Systems/Menu/game_rules.h"
#include "Systems/Menu/landscape_login.h"
#include "Systems/Menu/server_browser.h"
#include "Systems/Menu/server_queue.h"
#include "Systems/UI/field_backdrop.h"
#include "Systems/UI/safe_area.h"
#include "Tools/gallery/page.h"

namespace {

// A literal that does not parse becomes a default Value instead of stopping the gallery, so a slip
// in the JSON shows up as a screen with nothing in it.
Value from_json(const char* text) {
    return json::read(text).value_or(Value());
}

// Builds the whole login scene and hands back the screen for further driving. The backdrop goes in
// first, then the safe area with its column. The address and letter_box are set while the screen
// is still owned here; after the move the window's tree owns it and the returned pointer merely
// borrows it. The background is mounted on the window, not on the safe area that holds the screen.
landscape_login* login(Control& window, const char* letter_box = "") {
    window.add<field_backdrop>()->fill_parent();
    auto* area = window.add<safe_area>()->add<Column>();
    auto made = make<landscape_login>();
    made->server_address = "http://192.168.0.10:8080";
    made->letter_box = letter_box;
    auto* screen = area->add(std::move(made));
    screen->mount_background(window);
    return screen;
}

// Imitates typing: the text is stored first and the signal emitted after it, so a listener that
// reads the field back finds the same text it was handed. The field must exist in the screen under
// this name, since the found pointer is used at once.
void type(Control& screen, const char* field, const char* text) {
    auto* found = screen.find<TextField>(field);
    found->set_text(text);
    found->changed.emit(text);
}

// Goes through the button's own click, so the state that follows comes from the screen's handlers
// and not from values planted here. The name must belong to a Button already in the screen.
void press(Control& screen, const char* button) {
    screen.find<Button>(button)->click();
}

void open_login(Control& window) {
    login(window);
}

// The one login state with a letter_box text; the other openers leave it at the default empty
// string.
void open_first_login(Control& window) {
    login(window, "Письмо с кодом появится в окне, из которого запущена игра.");
}

void open_filled_login(Control& window) {
    auto* screen = login(window);
    type(*screen, "Username", "Волк_07");
    type(*screen, "Password", "тёмный лес");
    // The switch is a public member of the screen, so it is set directly and needs no lookup by
    // name.
    screen->remember->set_on(true);
}

void open_refused_login(Control& window) {
    auto* screen = login(window);
    type(*screen, "Username", "Волк_07");
    type(*screen, "Password", "светлый лес");
    press(*screen, "LoginButton");
    // The refusal is supplied by hand after the press, in the order a session would have it: the
    // attempt first, then the answer, then the offer to restore.
    screen->show_error("Неверный логин или пароль.");
    screen->allow_restore(true);
}

void open_registration(Control& window) {
    auto* screen = login(window);
    // Registration is entered before anything is typed, so the text lands in the form as that mode
    // lays it out.
    press(*screen, "RegistrationButton");
    type(*screen, "Email", "volk@example.org");
    type(*screen, "Username", "Волк_07");
}

void open_code(Control& window) {
    auto* screen = login(window);
    // The record stands for the server's answer to a request for a code. The code typed next is
    // text, not a number, so "0481" keeps its leading zero.
    screen->show_code(Value::record({{"request", "7"}, {"resend_in", 43}, {"email", "volk@example.org"}}));
    type(*screen, "EmailCodeInput", "0481");
}

void open_new_password(Control& window) {
    auto* screen = login(window);
    // Carries just the request, without the resend_in and email that open_code passes along.
    screen->show_reset_code(Value::record({{"request", "7"}}));
}

void open_registered(Control& window) {
    login(window)->registered("Волк_07");
}

void open_consent(Control& window) {
    auto* screen = login(window);
    // Two presses in a fixed order: the consent link is reached by way of the registration form.
    press(*screen, "RegistrationButton");
    press(*screen, "ConsentLink");
}

void open_server_dialog(Control& window) {
    press(*login(window), "ServerSettings");
}

// What a server sends; with the rules, before they are accepted.
Value directory(bool gate = false) {
    // The four worlds differ on purpose in which keys they have. The first has a character and no
    // ping; the second is full at 200 of 200 and has a ping; the third has a very long name and
    // neither status_code nor character; the fourth is unavailable and its online is null, not
    // zero. Keep such gaps when editing, as they exercise the browser's handling of absent values.
    Value all = from_json(R"({"servers": [
        {"id": "oparino", "name": "Опарино", "mode": "Выживание", "region": "Сибирь", "language": "Русский",
         "created": "12 мая", "available": true, "capacity": 500, "online": 317, "status": "Стабильно", "local": true,
         "illustration": "oparino", "summary": "Первый мир. Чайник общий.", "status_code": "stable",
         "description": "Самый старый из миров: здесь знают, где вода, а где только говорят, что вода. Новичку покажут дорогу, иногда даже верную.",
         "character": {"exists": true, "name": "Волк_07", "level": 14}},
        {"id": "north", "name": "Северный пост", "mode": "Выживание", "region": "Аврора", "available": true, "full": true,
         "capacity": 200, "online": 200, "status": "Заполнен", "status_code": "full", "ping_ms": 84,
         "illustration": "north", "summary": "Людей меньше, ночи длиннее.",
         "description": "Тихий мир для тех, кому хватает собственной тени.", "character": {"exists": false}},
        {"id": "yards", "name": "Заводской район с очень длинным названием", "mode": "Выживание", "region": "Твердын",
         "available": true, "capacity": 300, "online": 141, "status": "Стабильно", "illustration": "central",
         "summary": "Трубы дымят, кто топит, неизвестно.", "description": "Железо, ржавчина и те, кому это нравится."},
        {"id": "range", "name": "Полигон", "mode": "Испытания", "region": "Твердын", "available": false, "capacity": 50,
         "online": null, "status": "Закрыт", "illustration": "closed", "summary": "За забором что-то строят.",
         "description": "Вход закрыт до конца испытаний."}]})");
    // Inside a raw string the \n\n stays as two escapes for the JSON reader, which turns them into
    // the blank lines between paragraphs.
    const Value rules =
        from_json(R"({"version": "1", "digest": "a", "title": "Правила сети", "text": "Прочитайте три документа.",
        "documents": [{"id": "agreement", "title": "Пользовательское соглашение", "text": "1. Игра и сервер предоставляются как есть. Мы чиним то, что ломается, но не обещаем, что не сломается ничего.\n\n2. Учётная запись принадлежит тому, кто её завёл. Не передавайте пароль: вернуть вещи, отданные вместе с ним, мы не сможем.\n\n3. Вещи, рубли и ЗПС существуют только в игре."},
                      {"id": "rules", "title": "Правила игры", "text": "1. Не притворяйтесь дежурным."},
                      {"id": "privacy", "title": "Политика конфиденциальности", "text": "1. Сервер хранит адрес почты."}]})");
    // The flag goes into a copy, then the copy goes into the directory. The rules are present
    // either way; gate changes nothing but "required".
    Value own = rules;
    own.set("required", gate);
    all.set("rules", own);
    return all;
}

server_browser* browser(Control& window, bool gate = false) {
    auto* screen = window.add<server_browser>();
    // The list is delivered before the screen is returned, so callers that press or look up
    // controls find a browser already filled.
    screen->update_servers(directory(gate), 12);
    return screen;
}

void open_browser(Control& window) {
    browser(window);
}

void open_stale_browser(Control& window) {
    // The error arrives after a successful list, so the browser has worlds to show along with the
    // message.
    browser(window)->show_error("На сервере заняты все 500 мест. Попробуйте позже.");
}

void open_gate(Control& window) {
    auto* screen = browser(window, true);
    // Looked up here because press() finds Buttons and this is a CheckBox. The box is ticked and
    // nothing more is pressed, which leaves the rules at the step before acceptance.
    screen->find<CheckBox>("RulesAgreement")->click();
}

void open_document(Control& window) {
    // The rules are added to the window on their own, with no browser beneath, and come from a
    // directory whose "required" is false.
    auto* view = window.add<game_rules>(directory()["rules"], true);
    press(*view, "Document0");
}

void open_news(Control& window) {
    press(*browser(window), "News");
}

void open_queue(Control& window) {
    browser(window);
    // The queue is added after the browser, as a second child of the same window. The figures
    // agree with the second world of directory(): 200 of 200 online. The wait of 750 seconds is 12
    // minutes 30 seconds.
    window.add<server_queue>()->show_state(
        "Северный пост",
        Value::record({{"position", 17}, {"total", 42}, {"online", 200}, {"capacity", 200}, {"wait_seconds", 750}}));
}

}

// Each row pairs an id and a title with a function. Building the list runs none of the openers; a
// screen is made when its function is called with a window. A new state needs its own opener and a
// row with an id not yet in use.
std::vector<GalleryScreen> entry_screens() {
    return {
        {"login", "Вход", open_login},
        {"login_first", "Вход: первый запуск", open_first_login},
        {"login_filled", "Вход: заполнен", open_filled_login},
        {"login_refused", "Вход: отказ", open_refused_login},
        {"login_registration", "Регистрация", open_registration},
        {"login_code", "Код из письма", open_code},
        {"login_password", "Новый пароль", open_new_password},
        {"login_registered", "Аккаунт создан", open_registered},
        {"login_consent", "Согласие", open_consent},
        {"login_server", "Адрес сервера", open_server_dialog},
        {"rules", "Условия", open_gate},
        {"rules_document", "Документ", open_document},
        {"worlds", "Миры", open_browser},
        {"worlds_stale", "Миры: нет связи", open_stale_browser},
        {"worlds_news", "Новости", open_news},
        {"worlds_queue", "Очередь", open_queue},
    };
}
