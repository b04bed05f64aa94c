#include "Systems/Menu/Account/support_view.h"

#include <algorithm>

#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Interface/text_area.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/Account/account_panel.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/idle_view.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double ASKED_EVERY = 2;
constexpr double LIST = 360;
// From here on the feed counts as being at its end.
constexpr double NEAR_END = 24;
constexpr int REQUEST_BYTES = 16;
// A bubble's part of the row, compared with the room beside it.
constexpr double BUBBLE = 3.2;
constexpr double LEAST_FEED = 120;
constexpr const char* SENT = "Сообщение отправлено.";

struct Topic {
    const char* id;
    const char* caption;
    const char* icon;
    const char* hint;
};
constexpr Topic TOPICS[] = {
    {"chat", "Вопрос или проблема", "chat",
     "Опишите вопрос или проблему. Сотрудник ответит здесь; если он сейчас занят, переписка сохранится и ответ придёт "
     "позже."},
    {"wish", "Пожелание или идея", "quests",
     "Расскажите, что хотелось бы видеть в игре. Каждое пожелание — отдельное обращение, ответ придёт сюда."},
};
const Topic& topic_of(std::string_view kind) {
    return TOPICS[kind == "chat" ? 0 : 1];
}

std::string title_of(const Value& ticket) {
    return ticket["kind"].view() == "chat" ? "Чат с поддержкой" : "Пожелание · " + ticket["subject"].text();
}
const char* state_of(const Value& ticket) {
    return ticket["status"].view() == "open" ? "открыто" : "закрыто";
}
std::string key_of(const Value& row) {
    return std::to_string(row["id"].whole());
}

class ticket_row : public soft_button {
public:
    explicit ticket_row(const Value& ticket) {
        override("most_width", 0.0);
        auto* row = add<Row>();
        row->set_pointer(Pointer::ignores);
        row->add(FieldTheme::texture(topic_of(ticket["kind"].view()).icon, {34, 34}));
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        _title = texts->add(FieldTheme::label("", 20));
        _title->set_most_lines(1);
        _facts = texts->add(FieldTheme::label("", 16, FieldTheme::MUTED));
        _facts->set_most_lines(1);
    }
    void show(const Value& newer, bool chosen) {
        ticket = newer;
        FieldTheme::list_row(*this, chosen);
        _title->set_text(title_of(ticket));
        community_layout::tint(*_title, chosen ? FieldTheme::GOLD : FieldTheme::TEXT);
        _facts->set_text(worded("№ %d · %s · %s", ticket["id"].whole(), state_of(ticket),
                                community_layout::short_date(ticket["updated"].real())));
        community_layout::tint(*_facts, ticket["status"].view() == "open" ? FieldTheme::GREEN : FieldTheme::MUTED);
    }

    Value ticket;

private:
    soft_label *_title, *_facts;
};

// The player's own stand at the right.
Held<Row> bubble(const Value& message) {
    const bool staff = message["sender"].view().starts_with("admin:");
    auto row = make<Row>();
    if (!staff)
        row->add<Control>()->set_stretch(1);
    auto* plate = row->add<Panel>();
    plate->set_stretch(BUBBLE);
    plate->set_style(staff ? FieldTheme::box(rgb(0x2b302d), FieldTheme::BORDER, 4, 18)
                           : FieldTheme::box(rgb(0x2a2519), rgb(0x6b5a35), 4, 18));
    auto* texts = plate->add<Column>();
    texts->set_gap(2);
    texts->add(
        FieldTheme::label((staff ? "ПОДДЕРЖКА · " : "ВЫ · ") + community_layout::short_date(message["at"].real()), 16,
                          staff ? AMBER : FieldTheme::MUTED));
    concept_layout::text(*texts, message["body"].text(), 20);
    if (staff)
        row->add<Control>()->set_stretch(1);
    return row;
}

}

support_view::support_view() {
    set_name("SupportView");
    set_gap(8);
    set_updating(true);
}

// What stands there --------------------------------------------------------------------------------------------------

void support_view::assemble() {
    _add_list();
    _add_talk();
    if (service) {
        service->support_updated.connect(this, &support_view::receive);
        service->support_failed.connect(this, &support_view::fail);
    }
    _show();
}

void support_view::_add_list() {
    Column* column = concept_layout::panel(*this, 0);
    column->set_least(LIST, 0);
    static_cast<Control*>(column->parent())->set_stretch(0, 1);
    if (!safe_layout::phone())
        column->add(marked_heading(FieldTheme::label("ОБРАЩЕНИЯ", 24, AMBER)));
    _new = concept_layout::button(*column, "Новое обращение", [this] { _begin(_topic); });
    _new->override("most_width", 0.0);
    _new->set_icon(FieldTheme::icon("mail"), 32);
    FieldTheme::primary(*_new);
    _no_tickets = column->add<idle_view>("Data/Art/Retro/loading/pine_wood.png", "Обращений пока нет.", 0.5);
    auto* listed = column->add<Column>();
    listed->set_stretch(1, 1);
    _listed = listed;
    _tickets = concept_layout::hinted_scroll(*listed)->add<ShownList>();
    _tickets->set_gaps(0, 6);
}

void support_view::_add_talk() {
    Column* column = concept_layout::panel(*this);
    auto* heading = column->add<Row>();
    auto title = FieldTheme::label("", 24, AMBER);
    title->set_most_lines(1);
    _title = title.get();
    heading->add(marked_heading(std::move(title)))->set_stretch(1);
    _state = heading->add(FieldTheme::label("", 18, FieldTheme::MUTED));
    _topics = column->add<Row>();
    _topics->set_gap(8);
    for (const Topic& topic : TOPICS) {
        auto* chip = concept_layout::button(*_topics, topic.caption, [this, id = topic.id] { _begin(id); });
        chip->set_name(std::string("Topic_") + topic.id);
        chip->set_icon(FieldTheme::icon(topic.icon), 30);
        chip->override("most_width", 0.0);
        chip->set_stretch(1);
    }
    const auto add_status = [&] { _status = concept_layout::text(*column, "", 18, FieldTheme::GOLD); };
    const bool phone = safe_layout::phone();
    if (!phone)
        add_status();
    _older = concept_layout::button(*column, "Предыдущие сообщения", [this] { _ask_for_older(); });
    _feed = concept_layout::hinted_scroll(*column);
    _feed->set_least(0, LEAST_FEED);
    auto* feed = _feed->add<Column>();
    _hint = concept_layout::text(*feed, "", 20, FieldTheme::MUTED);
    _bubbles = feed->add<ShownList>();
    _bubbles->set_gaps(0, 8);
    // There the keyboard leaves only what stands beside the field.
    if (phone)
        add_status();
    _add_composer(*column);
}

void support_view::_add_composer(Control& parent) {
    auto* row = parent.add<Row>();
    _text = row->add<TextArea>("Ваше сообщение…");
    _text->set_name("SupportMessage");
    _text->set_rows(2);
    _text->set_stretch(1);
    _go = concept_layout::button(*row, "", [this] { _send(); });
    _go->set_name("SupportSend");
    _go->set_least(190, 56);
    _go->set_fill(Fill::whole, Fill::end);
    FieldTheme::primary(*_go);
}

// What the player does -----------------------------------------------------------------------------------------------

void support_view::open() {
    if (_sending)
        return;
    // Whatever the player did elsewhere has taken its place.
    _loads_older = false;
    const int64_t chat = _open_chat()["id"].whole();
    _turn_to("chat", chat);
    _follows_chat = chat == 0;
    desktop_window::begin_typing(*_text);
}

void support_view::_begin(std::string topic) {
    if (!_is_held())
        _turn_to(std::move(topic), 0);
}

void support_view::_choose(const Value& ticket) {
    if (!_is_held())
        _turn_to(ticket["kind"].text(), ticket["id"].whole());
}

void support_view::_turn_to(std::string topic, int64_t ticket) {
    _topic = std::move(topic);
    _selected = ticket;
    _messages = Value::list();
    _follows_chat = false;
    _say("");
    _show();
    _ask();
}

void support_view::_ask() {
    _since_asked = 0;
    if (service && !_sending && !_loads_older)
        service->request_support({}, _selected);
}

void support_view::_ask_for_older() {
    if (service && !_sending && !_loads_older)
        _loads_older = service->request_support({}, _selected, _answer["older"].whole());
    _show_controls();
}

void support_view::_send() {
    if (_sending || _loads_older || !service)
        return;
    if (_pending.empty()) {
        const std::string message(text::trim(_text->text()));
        if (message.empty() || text::length(message) > social_limits::SUPPORT)
            return _say("Сообщение должно содержать от 1 до 4000 символов.");
        const char* action = _selected ? "reply" : _topic == "chat" ? "chat" : "create";
        _pending = Value::record({{"action", action}, {"message", message}, {"request_id", random_hex(REQUEST_BYTES)}});
        if (_selected)
            _pending.set("ticket", _selected);
    }
    _sending = true;
    _say("Отправляем…");
    _show_controls();
    if (!service->request_support(_pending) && _sending)
        fail({"Дождитесь завершения текущего действия и повторите отправку.", request_failure::Kind::not_sent});
}

void support_view::update(double seconds) {
    if (!visible_in_tree() || !service)
        return;
    _since_asked += seconds;
    if (service->busy())
        return;
    // Something else took its place, and no answer will come.
    if (std::exchange(_loads_older, false))
        _show_controls();
    if (_since_asked >= ASKED_EVERY)
        _ask();
}

// What the server says -----------------------------------------------------------------------------------------------

void support_view::receive(const Value& answer) {
    const bool was_sent = std::exchange(_sending, false);
    if (!was_sent && !visible_in_tree())
        return;
    const auto keep = [this](const Value& messages) {
        for (const Value& message : messages.items())
            if (rows::find(_messages, "id", message["id"]).is_null())
                _messages.add(message);
    };
    if (std::exchange(_loads_older, false)) {
        keep(answer["messages"]);
        _answer.set("older", answer["older"]);
        _show_messages();
        return _show_controls();
    }
    const Value& ticket = answer["selected"];
    const int64_t id = ticket["id"].whole();
    if (!was_sent && id != _selected)
        return;
    const int64_t oldest = _answer["older"].whole();
    _answer = answer;
    // Pages that were fetched before stay.
    if (!_messages.empty() && id == _selected)
        _answer.set("older", std::min(oldest, answer["older"].whole()));
    if (was_sent) {
        if (id != _selected)
            _messages = Value::list();
        _selected = id;
        _topic = ticket["kind"].text(_topic);
        _pending = {};
        _text->set_text("");
        _say(SENT);
    }
    if (!_selected && std::exchange(_follows_chat, false))
        if (const Value chat = _open_chat(); !chat.is_null())
            return _choose(chat);
    if (_selected)
        keep(answer["messages"]);
    _show();
}

void support_view::fail(const request_failure& failure) {
    if (_sending && !failure.retryable())
        _pending = {};
    const bool asked = std::exchange(_sending, false) || std::exchange(_loads_older, false);
    _loads_older = false;
    if (asked || !failure.passing())
        _say(failure.message);
    _show_controls();
}

// How it looks -------------------------------------------------------------------------------------------------------

Value support_view::_ticket(int64_t id) const {
    return rows::find(_answer["tickets"], "id", id);
}

Value support_view::_open_chat() const {
    for (const Value& ticket : _answer["tickets"].items())
        if (ticket["kind"].view() == "chat" && ticket["status"].view() == "open")
            return ticket;
    return {};
}

void support_view::_say(std::string text) {
    concept_layout::say(*_status, std::move(text));
}

void support_view::_show() {
    _show_tickets();
    _show_talk();
    _show_messages();
    _show_controls();
}

void support_view::_show_tickets() {
    _no_tickets->set_visible(_answer["tickets"].empty());
    _listed->set_visible(!_no_tickets->visible());
    _tickets->show(
        _answer["tickets"], key_of,
        [this](const Value& ticket) {
            auto row = make<ticket_row>(ticket);
            row->pressed.connect(this, [this, it = row.get()] { _choose(it->ticket); });
            return row;
        },
        [this](ticket_row& row, const Value& ticket) { row.show(ticket, ticket["id"].whole() == _selected); });
}

void support_view::_show_talk() {
    const Value ticket = _ticket(_selected);
    _title->set_text(!_selected         ? "Новое обращение"
                     : ticket.is_null() ? worded("Обращение № %d", _selected)
                                        : title_of(ticket));
    _state->set_text(ticket.is_null() ? "" : worded("№ %d · %s", _selected, state_of(ticket)));
    if (_sending || !_pending.empty() || (_selected && _status->text() == SENT))
        return;
    const bool closed = ticket["status"].view() == "closed";
    _say(closed ? "Обращение закрыто. Чтобы продолжить, начните новое." : "");
}

void support_view::_show_messages() {
    const bool at_end = _feed->offset().y >= _feed->most_offset().y - NEAR_END;
    const size_t before = _bubbles->children().size();
    _messages.sort([](const Value& a, const Value& b) { return a["id"].whole() < b["id"].whole(); });
    concept_layout::say(*_hint, _messages.empty() ? topic_of(_topic).hint : "");
    // Messages never change.
    _bubbles->show(_messages, key_of, bubble, [](Row&, const Value&) {});
    if (at_end && _bubbles->children().size() != before)
        _feed->to_end();
}

void support_view::_show_controls() {
    const bool locked = _sending || !_pending.empty();
    const bool closed = _selected && _ticket(_selected)["status"].text() == "closed";
    _new->set_enabled(!locked);
    for (Node* row : _tickets->children())
        static_cast<Control*>(row)->set_enabled(!locked);
    _topics->set_visible(!_selected);
    for (size_t i = 0; i < std::size(TOPICS); i++) {
        auto& chip = static_cast<soft_button&>(*_topics->children()[i]);
        FieldTheme::selection(chip, &topic_of(_topic) == &TOPICS[i]);
        chip.set_enabled(!locked);
    }
    _text->set_read_only(locked || closed);
    _go->set_text(!_sending && !_pending.empty() ? "Повторить" : "Отправить");
    _go->set_enabled(!_sending && !closed);
    _older->set_visible(_selected && _answer["older"].whole() > 0);
    _older->set_enabled(!_sending && !_loads_older);
}
