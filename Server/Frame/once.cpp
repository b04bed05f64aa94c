/*
 * A command is looked up by account and `request_id` in the table `requests`: a hit gives back the
 * stored outcome, a miss runs the command and writes its outcome there. The hourly limit counts
 * the same rows, so the cleaning has to leave at least an hour of them.
 */
#include "Server/Frame/once.h"

#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/digest.h"

namespace {

constexpr double HOUR = 3600, DAY = 24 * HOUR;
// Has to stay above MOST_AN_HOUR, or the cleaning could remove rows that the hourly count still
// needs.
constexpr int64_t MOST_REMEMBERED = 5000;
// Of one account. No hand is so fast; and most commands leave something in the store, be it only a letter about them.
constexpr int64_t MOST_AN_HOUR = 3000;

// A fast digest is no place for secrets, and the rest is enough to tell two commands apart.
std::string digest(Value command) {
    for (const char* secret : {"password", "new_password", "code"})
        command.remove(secret);
    return sha256(json::write(command));
}

}

answer once(game& all, const call& request, answer (*run)(game& all, const call& request)) {
    const std::string id = request.body["request_id"].text();
    if (!text::is_hex(id, 32))
        return refusal("invalid_payload");
    const std::string command = digest(request.body);
    const Value earlier =
        all.kept.row("SELECT command, outcome FROM requests WHERE account = ? AND id = ?", {request.account, id});
    if (!earlier.is_null()) {
        const Value outcome = json::read(earlier["outcome"].view()).value_or(Value());
        return earlier["command"] == command ? answer{static_cast<int>(outcome["status"].whole()), outcome["body"]}
                                             : refusal("request_conflict", 409);
    }
    // Asked after the lookup, so that a repeat is answered even in a full hour. At a count of 2999
    // a new command still runs; at 3000 it is refused.
    const Value lately = all.kept.row("SELECT count(*) AS count FROM requests WHERE account = ? AND at > ?",
                                      {request.account, all.now() - HOUR});
    if (lately["count"].whole() >= MOST_AN_HOUR)
        return refusal("too_many_requests");
    const answer given = run(all, request);
    // A refusal given by `run` is remembered too, while the refusals above leave no row.
    all.kept.change("INSERT INTO requests (account, id, command, outcome, at) VALUES (?, ?, ?, ?, ?)",
                    {request.account, id, command,
                     json::write(Value::record({{"status", given.status}, {"body", given.body}})), all.now()});
    return given;
}

void forget_old_commands(game& all) {
    all.kept.change("DELETE FROM requests WHERE at < ?", {all.now() - DAY});
    const Value busy =
        all.kept.rows("SELECT account FROM requests GROUP BY account HAVING count(*) > ?", {MOST_REMEMBERED});
    // OFFSET 5000 passes over the newest 5000 and finds the time of the next; only rows older than
    // that go.
    for (const Value& row : busy.items())
        all.kept.change(
            "DELETE FROM requests WHERE account = ?1 AND at < "
            "(SELECT at FROM requests WHERE account = ?1 ORDER BY at DESC LIMIT 1 OFFSET ?2)",
            {row["account"], MOST_REMEMBERED});
}
