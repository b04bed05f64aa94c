#include "Systems/Menu/landscape_login.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Systems/Menu/entry_art.h"
#include "Systems/Menu/entry_shade.h"
#include "Systems/Menu/game_rules.h"
#include "Systems/Menu/release.h"
#include "Systems/Menu/server_dialog.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour ERROR_COLOUR = rgb(0xce9496);
constexpr int CONSENT_LAYER = 95;

constexpr int MOST_CHARACTERS = 128;
constexpr size_t CODE_LENGTH = 6;
constexpr size_t LEAST_PASSWORD = 8;
// Until a new code may be asked for, where the server doesn't say.
constexpr double RESEND_AFTER = 60;
constexpr double CODE_LIFE = 600;

constexpr double TITLE_HEIGHT = 94;
constexpr double PADDING = 28;
constexpr double BAR = 16;
constexpr double ROW_GAP = 10;
constexpr double LINK_HEIGHT = 62;

bool is_code(std::string_view text) {
    return text.size() == CODE_LENGTH && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

// Of a pasted line only the digits stay.
class code_field : public soft_line_edit {
protected:
    std::string accepted(std::string text) const override {
        std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
        return text;
    }
};

std::string trimmed(const TextField& field) {
    return std::string(text::trim(field.text()));
}

void resize_text(Control& control, double points) {
    control.override("font_size", points);
}

soft_label* add_text(Control& parent, std::string caption, double points, const Colour& colour, Align align) {
    auto* label = parent.add(FieldTheme::label(std::move(caption), 16, colour));
    resize_text(*label, points);
    label->set_wrapped(true);
    label->set_align(align);
    return label;
}

Button* add_button(Control& parent, const char* name, const char* caption, double points, double height) {
    auto* button = parent.add<soft_button>(caption);
    button->set_name(name);
    button->set_wrapped(true);
    button->set_least(0, height);
    resize_text(*button, points);
    return button;
}

}

const landscape_login::Look landscape_login::LOOKS[] = {
    {"Введите логин и пароль своего аккаунта.", "Войти  →", "Вход в периметр…"},
    {"Почта, логин и пароль от 8 символов. На почту придёт код подтверждения. Игра для лиц старше 18 лет.",
     "Зарегистрироваться", "Создаём аккаунт…"},
    {"Подтвердите почту, чтобы закончить регистрацию.", "Подтвердить почту", "Проверяем…"},
    {"Восстановление пароля по почте.", "Отправить код", "Проверяем…"},
    {"Введите код из письма и новый пароль.", "Сменить пароль", "Проверяем…"},
};

landscape_login::landscape_login() {
    set_name("LoginScreen");
    fill_parent();
    set_stretch(1, 1);
    set_updating(true);
}

// The form -----------------------------------------------------------------------------------------------------------

void landscape_login::assemble() {
    _artwork = add<pixel_art>(Picture::load(entry_art::BACKDROP), Art::Fit::cover);
    _artwork->set_name("PerimeterArtwork");
    _shade = add<entry_shade>();
    _panel = add<Panel>();
    _panel->set_name("AccessPanel");
    _scroll = _panel->add<Scroll>();
    _scroll->set_name("AccessScroll");
    // The bar stands in the margin, so that the form stays in the middle.
    if (kit_style::has("panel_window"))
        _panel->set_style(std::make_shared<kit_picture>("panel_window", kit_style::SCALE, false,
                                                        Sides{PADDING, PADDING, PADDING - BAR, PADDING}));
    // A phone's keyboard leaves less room.
    _scroll->resized.connect(this, &landscape_login::_show_focused);

    _stack = _scroll->add<Column>();
    auto* title = _stack->add<pixel_art>(Picture::load(entry_art::TITLE));
    title->set_name("GameLogo");
    title->set_least(0, TITLE_HEIGHT);
    title->set_visible(!safe_layout::phone());
    _build_form(*_stack->add<Column>());
    _build_footer(*_stack->add<Column>());
    _set_mode(LOGIN);
    if (!letter_box.empty())
        notice("Впервые здесь? Нажмите «Регистрация». " + letter_box);
    // The page opens at its heading, even where the notice stands low.
    _scroll->show(_stack, {0, 0, 1, 1});
}

void landscape_login::_build_form(Column& form) {
    form.set_gap(ROW_GAP);
    auto* heading = add_text(form, "ДОСТУП В ПЕРИМЕТР", 36, FieldTheme::TEXT, Align::center);
    heading->override("font", FieldTheme::TITLE_FONT);
    // It is read well enough, and the fields need the room.
    if (safe_layout::phone())
        heading->set_mark(text_scale::CATEGORY, "fixed");
    // Just below one of the theme's sizes, which would grow into a heading's bold letters.
    _intro = add_text(form, "", 23, FieldTheme::MUTED, Align::center);
    _hint = add_text(form, "", 20, FieldTheme::MUTED, Align::center);
    _parts_of_form.push_back({_hint, {REGISTER_CODE, RESET_LOGIN, RESET_CODE}});

    _reset_login = _add_field(form, "ResetLogin", "ЛОГИН ИЛИ ПОЧТА", "Логин или адрес почты", {RESET_LOGIN});
    _code =
        _add_field(form, "EmailCodeInput", "КОД ИЗ ПИСЬМА", "000000", {REGISTER_CODE, RESET_CODE}, make<code_field>());
    _code->set_most(CODE_LENGTH);
    _code->set_keyboard(KeyboardKind::number);
    _code->set_align(Align::center);
    resize_text(*_code, 34);
    _new_password = _add_field(form, "NewPassword", "НОВЫЙ ПАРОЛЬ", "От 8 символов", {RESET_CODE});
    _new_password_again =
        _add_field(form, "NewPasswordRepeat", "ПОВТОРИТЕ НОВЫЙ ПАРОЛЬ", "Введите пароль ещё раз", {RESET_CODE});
    _email = _add_field(form, "Email", "ПОЧТА", "pochta@example.org", {REGISTRATION});
    _email->set_keyboard(KeyboardKind::email);
    _username = _add_field(form, "Username", "ЛОГИН", "Ваш логин", {LOGIN, REGISTRATION});
    _password = _add_field(form, "Password", "ПАРОЛЬ", "Введите пароль", {LOGIN, REGISTRATION});
    _password_again = _add_field(form, "PasswordRepeat", "ПОВТОРИТЕ ПАРОЛЬ", "Введите пароль ещё раз", {REGISTRATION});
    for (TextField* field : {_new_password, _new_password_again, _password, _password_again})
        field->set_secret(true);

    _consent = _add_check(form, "ConsentCheck", "Даю согласие на обработку персональных данных", {REGISTRATION});
    _add_link(form, "ConsentLink", "Прочитать согласие ›", {REGISTRATION})
        ->pressed.connect(this, &landscape_login::_open_consent);
    _adult = _add_check(form, "AdultCheck", "Мне исполнилось 18 лет", {REGISTRATION});
    for (CheckBox* check : {_consent, _adult})
        check->toggled.connect(this, &landscape_login::_check);
    remember = _add_check(form, "RememberLogin", "Запомнить данные для входа", {LOGIN, REGISTRATION});

    _message = add_text(form, "", 22, ERROR_COLOUR, Align::center);
    _message->set_name("LoginError");
    _message->set_least(0, 28);
    _restore = add_button(form, "RestoreSession", "Повторить сохранённый вход", 24, 58);
    _restore->pressed.connect(this, [this] { restore_requested.emit(); });
    _restore->set_visible(false);
    _action = add_button(form, "LoginButton", "", 28, 64);
    FieldTheme::primary(*_action);
    _action->pressed.connect(this, &landscape_login::_submit);

    _resend_link = _add_link(form, "ResendCode", "", {REGISTER_CODE, RESET_CODE});
    _resend_link->pressed.connect(this, &landscape_login::_resend);
    _add_link(form, "CodeBack", "‹ Назад ко входу", {REGISTER_CODE, RESET_LOGIN, RESET_CODE})
        ->pressed.connect(this, [this] { _change_mode(_plain); });
    _toggle = add_button(form, "RegistrationButton", "", 26, LINK_HEIGHT);
    _parts_of_form.push_back({_toggle, {LOGIN, REGISTRATION}});
    _toggle->pressed.connect(this, [this] {
        _password_again->set_text("");
        _change_mode(_mode == LOGIN ? REGISTRATION : LOGIN);
    });
    _add_link(form, "ForgotPassword", "Забыли пароль?", {LOGIN})->pressed.connect(this, [this] {
        _change_mode(RESET_LOGIN);
    });
}

TextField* landscape_login::_add_field(Column& form, const char* name, const char* caption, const char* placeholder,
                                       std::vector<Mode> modes, Held<TextField> made) {
    auto* column = form.add<Column>();
    column->set_gap(0);
    add_text(*column, caption, 20, FieldTheme::GOLD, Align::left);
    TextField* field = column->add(made ? std::move(made) : make<soft_line_edit>());
    field->set_placeholder(placeholder);
    field->set_name(name);
    field->set_least(0, 60);
    field->set_most(MOST_CHARACTERS);
    resize_text(*field, 26);
    field->changed.connect(this, &landscape_login::_check);
    field->submitted.connect(this, [this, field] { _press_enter(field); });
    // Above a phone's keyboard the next field is in sight, too.
    if (!_fields.empty())
        _fields.back()->set_answer(field);
    _fields.push_back(field);
    _parts_of_form.push_back({column, std::move(modes)});
    return field;
}

CheckBox* landscape_login::_add_check(Column& form, const char* name, const char* caption, std::vector<Mode> modes) {
    auto* check = form.add<CheckBox>(caption);
    check->set_name(name);
    check->set_wrapped(true);
    check->set_least(0, safe_layout::phone() ? 68 : 44);
    resize_text(*check, 22);
    _parts_of_form.push_back({check, std::move(modes)});
    return check;
}

Button* landscape_login::_add_link(Column& form, const char* name, const char* caption, std::vector<Mode> modes) {
    Button* link = add_button(form, name, caption, 22, LINK_HEIGHT);
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled"})
        link->override(state, FieldTheme::box(rgb(0, 0), rgb(0, 0), 0, 4));
    link->override("font_color", FieldTheme::GOLD);
    _parts_of_form.push_back({link, std::move(modes)});
    return link;
}

void landscape_login::_build_footer(Column& footer) {
    footer.set_gap(4);
    add_text(footer, "ЕДИНЫЙ СЕРВЕР · " + text::upper(release::version()) + " · 18+", 18, FieldTheme::GOLD,
             Align::center);
    if (!server_locked) {
        auto* button = footer.add<soft_button>();
        button->set_name("ServerSettings");
        button->set_least(0, 38);
        button->set_tooltip(server_address);
        button->pressed.connect(this, &landscape_login::_choose_server);
        const size_t scheme = server_address.find("://");
        auto* caption = button->add(FieldTheme::label(
            "Сервер · " + (scheme == std::string::npos ? server_address : server_address.substr(scheme + 3))));
        resize_text(*caption, 20);
        caption->set_most_lines(1);
        caption->set_align(Align::center);
    }
    add_text(footer, "Ваш путь сохраняется на сервере.", 18, FieldTheme::MUTED, Align::center);
}

// What the player does -----------------------------------------------------------------------------------------------

void landscape_login::_change_mode(Mode mode) {
    if (_submitting)
        return;
    _set_mode(mode);
    _scroll->set_offset({});
}

void landscape_login::_set_mode(Mode mode) {
    _mode = mode;
    const bool plain = mode == LOGIN || mode == REGISTRATION;
    if (plain)
        _plain = mode;
    else
        _restore->set_visible(false);
    for (const Part& part : _parts_of_form)
        part.control->set_visible(std::ranges::count(part.modes, mode) > 0);
    if (mode == RESET_LOGIN) {
        _hint->set_text("Введите логин или почту аккаунта. Мы пришлём на почту код из 6 цифр.");
        _reset_login->set_text(trimmed(*_username));
    } else if (!plain) {
        for (TextField* field : {_code, _new_password, _new_password_again})
            field->set_text("");
    }
    _intro->set_text(LOOKS[mode].intro);
    // On a phone the fields need the room, and "Войти" stays in sight.
    _intro->set_visible(mode != LOGIN || !safe_layout::phone());
    _toggle->set_text(mode == REGISTRATION ? "Уже есть аккаунт · Войти" : "Регистрация");
    _unlock();
}

void landscape_login::_check() {
    if (_submitting)
        return;
    _message->set_text("");
    _action->set_enabled(_is_complete());
}

bool landscape_login::_is_complete() const {
    const bool has_login = !trimmed(*_username).empty() && !_password->text().empty();
    switch (_mode) {
        case LOGIN:
            return has_login;
        case REGISTRATION:
            return has_login && !trimmed(*_email).empty() && _consent->on() && _adult->on();
        case REGISTER_CODE:
            return is_code(_code->text());
        case RESET_LOGIN:
            return !trimmed(*_reset_login).empty();
        case RESET_CODE:
            return is_code(_code->text()) && text::length(_new_password->text()) >= LEAST_PASSWORD &&
                   !_new_password_again->text().empty();
    }
    return false;
}

void landscape_login::_press_enter(const TextField* field) {
    if (field == _username)
        _password->take_focus();
    else if (field == _password && _mode == REGISTRATION)
        _password_again->take_focus();
    else if (field != _email)
        _submit();
}

void landscape_login::_submit() {
    if (_submitting)
        return;
    if (_mode == REGISTRATION) {
        // With Enter, before all is there: the player is told what is missing.
        if (trimmed(*_username).empty() || _password->text().empty() || trimmed(*_email).empty())
            return;
        if (!_consent->on() || !_adult->on())
            return _say("Отметьте согласие на обработку данных и подтвердите, что вам есть 18 лет.", ERROR_COLOUR);
        if (!_agree(*_password, *_password_again))
            return;
    }
    if (!_is_complete() || (_mode == RESET_CODE && !_agree(*_new_password, *_new_password_again)))
        return;
    // Whoever only went back to look at his details has a code already.
    if (_mode == REGISTRATION && _details() == _code_for && Clock::now() < _code_until) {
        _set_mode(REGISTER_CODE);
        _hint->set_text(_code_hint);
        return _code->take_focus();
    }
    _lock();
    _send();
}

std::string landscape_login::_details() const {
    return trimmed(*_email) + "\n" + trimmed(*_username) + "\n" + _password->text();
}

bool landscape_login::_agree(const TextField& first, TextField& again) {
    if (first.text() == again.text())
        return true;
    _say("Пароли не совпадают. Проверьте оба поля.", ERROR_COLOUR);
    again.take_focus();
    return false;
}

void landscape_login::_send() {
    switch (_mode) {
        case LOGIN:
            return login_requested.emit(trimmed(*_username), _password->text());
        case REGISTRATION:
            return registration_requested.emit(trimmed(*_email), trimmed(*_username), _password->text(), true, true);
        case REGISTER_CODE:
            return code_submitted.emit(_code_request, _code->text());
        case RESET_LOGIN:
            return reset_requested.emit(trimmed(*_reset_login));
        case RESET_CODE:
            return reset_confirm_requested.emit(_code_request, _code->text(), _new_password->text());
    }
}

void landscape_login::_resend() {
    if (_submitting || _code_request.empty())
        return;
    _lock();
    code_resend_requested.emit(_code_request, _mode == RESET_CODE);
}

void landscape_login::update(double) {
    if (!_resend_link->visible())
        return;
    const int left = std::max(0, static_cast<int>(std::ceil(_resend_at - Clock::now())));
    _resend_link->set_enabled(!_submitting && left == 0);
    _resend_link->set_text(left == 0 ? "Отправить код ещё раз" : worded("Отправить код ещё раз · %d с", left));
}

void landscape_login::_open_consent() {
    const Value consent = auth_service::consent_document();
    const Value& version = consent["version"];
    const Value document = Value::record({{"title", consent["title"].text()},
                                          {"text", consent["text"].text()},
                                          {"version", version.is_number() ? plain(version.real()) : version.text()}});
    auto* view = add<game_rules>(document, true, CONSENT_LAYER);
    view->set_name("ConsentLayer");
    view->declined.connect(view, [view] { view->free_later(); });
}

void landscape_login::_choose_server() {
    add<server_dialog>(server_address)->applied.connect(this, [this](const std::string& address) {
        server_changed.emit(address);
    });
}

// What comes back ----------------------------------------------------------------------------------------------------

void landscape_login::_wait(const char* action) {
    _submitting = true;
    _message->set_text("");
    _action->set_text(action);
    for (Button* button : {_action, _toggle, _restore})
        button->set_enabled(false);
}

void landscape_login::_lock() {
    _wait(LOOKS[_mode].waiting);
    _typed_in = nullptr;
    for (TextField* field : _fields) {
        if (field->has_focus())
            _typed_in = field;
        field->set_read_only(true);
        field->release_focus();
    }
}

void landscape_login::_unlock() {
    _submitting = false;
    _action->set_text(LOOKS[_mode].action);
    _toggle->set_enabled(true);
    _restore->set_enabled(true);
    for (TextField* field : _fields)
        field->set_read_only(false);
    _check();
}

void landscape_login::_say(std::string message, const Colour& colour) {
    _message->override("font_color", colour);
    _message->set_text(std::move(message));
    if (_message->text().empty())
        return;
    _scroll->show(_message);
    if (safe_layout::phone())
        _answer_typed_field();
}

// The keyboard leaves no room for what stands between the field and the button.
void landscape_login::_answer_typed_field() {
    const auto typed = std::ranges::find_if(_fields, &TextField::has_focus);
    if (typed == _fields.end())
        return;
    Held<Node> line = _message->remove();
    // It kept the box a fingertip above the button.
    remember->set_least(0, 66);
    const Node* column = (*typed)->parent();
    column->parent()->insert(column->index() + 1, std::move(line));
    (*typed)->set_answer(_message);
    _scroll->show(*typed);
}

void landscape_login::show_error(std::string message) {
    _unlock();
    // What was refused is typed anew.
    if (TextField* field = std::exchange(_typed_in, nullptr)) {
        field->take_focus();
        field->select_all();
    }
    _say(std::move(message), ERROR_COLOUR);
}

void landscape_login::notice(std::string message) {
    _say(std::move(message), FieldTheme::MUTED);
}

void landscape_login::show_code(const Value& info, bool reset) {
    _set_mode(reset ? RESET_CODE : REGISTER_CODE);
    _code_request = info["request"].text();
    _resend_at = Clock::now() + info["resend_in"].real(RESEND_AFTER);
    _code_for = reset ? "" : _details();
    _code_until = Clock::now() + CODE_LIFE;
    const std::string sent = reset ? "Если аккаунт с таким логином или почтой существует, на его почту отправлен код."
                                   : "Мы отправили код на " + info["email"].text() + ".";
    _code_hint = sent + " Код действует 10 минут. " +
                 (letter_box.empty() ? "Если письма нет, проверьте папку «Спам»." : letter_box);
    _hint->set_text(_code_hint);
    defer([this] { _code->take_focus(); });
}

void landscape_login::registered(std::string username) {
    // Its code is used up.
    _code_for.clear();
    _welcome_back(std::move(username), "Аккаунт создан. Войдите с вашим логином и паролем.");
}

void landscape_login::reset_done(std::string username) {
    _welcome_back(std::move(username), "Пароль изменён. Войдите с новым паролем.");
}

void landscape_login::_welcome_back(std::string username, const char* message) {
    _username->set_text(username);
    _password->set_text("");
    _set_mode(LOGIN);
    _password->take_focus();
    _say(message, FieldTheme::GREEN);
}

void landscape_login::restoring() {
    _wait("Восстанавливаем вход…");
}

void landscape_login::allow_restore(bool available) {
    _restore->set_visible(available);
    _restore->set_enabled(true);
}

// Where it stands ----------------------------------------------------------------------------------------------------

void landscape_login::arrange() {
    constexpr double LEAST_WIDTH = 240, MOST_WIDTH = 660, LEAST_HEIGHT = 80;
    constexpr Size FREE{40, 32}, SHADE{160, 110};
    const double factor = safe_layout::phone() ? safe_frame::LARGER : 1;
    const Size room = size() / factor;
    const Sides rims = _panel->style("panel")->margins();
    const double width = std::clamp(room.x - FREE.x, LEAST_WIDTH, MOST_WIDTH);
    const double height = _stack->height_needed(width - rims.left - rims.right - _scroll->bar_width());
    const double edges = rims.top + rims.bottom;
    const Size panel{width, std::max(LEAST_HEIGHT, std::min(height, room.y - FREE.y - edges)) + edges};
    const Point corner = (size() - panel * factor) / 2;
    _panel->set_pivot({0, 0});
    _panel->set_scale({factor, factor});
    place(*_panel, {{std::round(corner.x), std::round(corner.y)}, panel});
    place(*_shade, {corner - SHADE, panel * factor + SHADE * 2});
    if (_artwork && _artwork->parent() == this)
        place(*_artwork, inside());
}

void landscape_login::_show_focused() {
    Control* focused = WindowSurface::current()->focused();
    if (focused && focused->within(_scroll))
        _scroll->show(focused);
}

void landscape_login::mount_background(Control& host) {
    const Node* frame = host.child("SafeArea");
    Held<Node> artwork = _artwork->remove();
    host.insert(frame ? frame->index() : 0, std::move(artwork));
    _artwork->fill_parent();
}

void landscape_login::leave() {
    if (_artwork)
        _artwork->free_later();
}
