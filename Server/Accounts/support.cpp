#include "Server/Accounts/support.h"

#include <algorithm>
#include <cstdlib>

#include "Data/Models/social_limits.h"
#include "Platform/Core/text.h"
#include "Server/Frame/once.h"

namespace {

constexpr size_t SUBJECT = 60;
constexpr int64_t PAGE = 50;
constexpr int64_t MOST_TICKETS = 100;
constexpr int64_t MOST_AN_HOUR = 60;

struct Kind {
    std::string_view action;
    std::string_view kind;
    // The first answer. Who runs the server answers further in the store.
    const char* greeting;
};
constexpr Kind KINDS[] = {
    {"chat", "chat", "Сообщение принято. Дежурный ответит здесь же, как только вернётся с чаем."},
    {"create", "wish", "Пожелание записано. Если оно сбудется, вы узнаете об этом первыми."},
};

Value ticket_of(game& all, const call& request, int64_t id) {
    return all.kept.row("SELECT id, kind, status, subject, updated FROM tickets WHERE id = ? AND account = ?",
                        {id, request.account});
}

void add_message(game& all, int64_t ticket, std::string_view sender, std::string_view body) {
    all.kept.change("INSERT INTO ticket_messages (ticket, sender, at, body) VALUES (?, ?, ?, ?)",
                    {ticket, sender, all.now(), body});
    all.kept.change("UPDATE tickets SET updated = ? WHERE id = ?", {all.now(), ticket});
}

bool writes_too_much(game& all, const call& request) {
    return all.kept
               .row(
                   "SELECT count(*) AS count FROM tickets JOIN ticket_messages ON ticket = tickets.id "
                   "WHERE account = ?1 AND updated > ?2 AND at > ?2 AND sender = 'player'",
                   {request.account, all.now() - 3600})["count"]
               .whole() >= MOST_AN_HOUR;
}

answer take(game& all, const call& request) {
    const std::string message(text::trim(request.body["message"].view()));
    const std::string_view action = request.body["action"].view();
    if (message.empty() || text::length(message) > social_limits::SUPPORT)
        return refusal("invalid_message", 400, "Напишите от 1 до 4000 символов.");
    if (writes_too_much(all, request))
        return refusal("too_many_requests", 400, "Слишком много сообщений за час. Напишите чуть позже.");
    if (action == "reply") {
        const Value ticket = ticket_of(all, request, request.body["ticket"].whole());
        if (ticket["status"].view() != "open")
            return refusal("ticket_closed", 400, "Это обращение закрыто. Откройте новое.");
        add_message(all, ticket["id"].whole(), "player", message);
        return {200, Value::record({{"ticket", ticket["id"]}})};
    }
    const auto* kind = std::ranges::find(KINDS, action, &Kind::action);
    if (kind == std::end(KINDS))
        return refusal("invalid_payload", 400, "Обновите игру и повторите отправку.");
    const Value open = all.kept.row("SELECT id FROM tickets WHERE account = ? AND kind = 'chat' AND status = 'open'",
                                    {request.account});
    int64_t ticket = open["id"].whole();
    const bool continues = kind->kind == "chat" && ticket > 0;
    if (!continues) {
        all.kept.change("INSERT INTO tickets (account, kind, subject, updated) VALUES (?, ?, ?, ?)",
                        {request.account, kind->kind, text::first(message, SUBJECT), all.now()});
        ticket = all.kept.last_number();
    }
    add_message(all, ticket, "player", message);
    if (!continues)
        add_message(all, ticket, "admin:дежурный", kind->greeting);
    return {200, Value::record({{"ticket", ticket}})};
}

// The list of tickets, and of one of them the messages before a cursor.
answer listing(game& all, const call& request, int64_t ticket, int64_t before) {
    Value shown = Value::record({
        {"tickets", all.kept.rows("SELECT id, kind, status, subject, updated FROM tickets WHERE account = ? "
                                  "ORDER BY updated DESC LIMIT ?",
                                  {request.account, MOST_TICKETS})},
        {"messages", Value::list()},
        {"older", 0},
    });
    const Value selected = ticket_of(all, request, ticket);
    if (!selected.is_null()) {
        const Value page = all.kept.rows(
            "SELECT id, sender, at, body FROM ticket_messages WHERE ticket = ? AND (? = 0 OR id < ?) "
            "ORDER BY id DESC LIMIT ?",
            {ticket, before, before, PAGE + 1});
        Value messages = Value::list();
        const size_t count = std::min(page.size(), static_cast<size_t>(PAGE));
        for (size_t i = count; i-- > 0;)
            messages.add(page[i]);
        shown.set("selected", selected);
        shown.set("messages", messages);
        shown.set("older", page.size() > count ? messages[0]["id"].whole() : 0);
    }
    return {200, Value::record({{"support", shown}})};
}

}

answer support::show(game& all, const call& request) {
    const auto number = [&](std::string_view key) {
        return std::max<int64_t>(0, std::atoll(request.query[key].text().c_str()));
    };
    return listing(all, request, number("ticket"), number("before"));
}

answer support::write(game& all, const call& request) {
    const answer taken = once(all, request, take);
    return taken.status == 200 ? listing(all, request, taken.body["ticket"].whole(), 0) : taken;
}
