/*
 * Keeps the questions that one player has put to another as rows that end by themselves. ask
 * checks the other and the asker's open questions, stores a row and sends the notice with its id;
 * the answer comes back with that id to take, which deletes the row, or to decline, which only
 * marks it. clear_out removes what has ended and reports silence. The table of kinds supplies the
 * texts and the snapshot's lists, while refuse uses the same rows for plain bans on asking again.
 */
#include "Server/Social/invitations.h"

#include <algorithm>
#include <string>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Server/Arena/duels.h"
#include "Server/Social/social.h"
#include "Server/Social/trades.h"

namespace {

constexpr double HOLDS = 120;
// Of one player, to whomever.
constexpr int64_t MOST_OPEN = 5;

// The texts begin with a space because a name is put directly before them.
struct Kind {
    std::string_view name;
    // The notice that the other gets, with buttons to answer; the name of whoever asks comes first.
    std::string_view notice;
    const char* text;
    // Where the snapshot lists them.
    const char* section;
    // What whoever asked is told, after the name of the other: of a no, and of silence.
    const char* declined;
    const char* unanswered;
};
// Refusals of friendship are stored under a kind that has no row here. They are marked as declined
// from the start, so the queries behind show and clear_out's notices pass them over.
constexpr Kind KINDS[] = {
    {"group", "group_invite", " зовёт вас в группу.", "invites", " не идёт в вашу группу.",
     " не отвечает на приглашение в группу."},
    {"duel", "duel_invite", " вызывает вас на дуэль.", "duel_invites", " отказывается от дуэли.",
     " не отвечает на вызов."},
    {"trade", "trade_invite", " предлагает обмен.", "trade_invites", " отказывается от обмена.",
     " не отвечает на предложение обмена."},
};
// A mouse that turns the view can't press the notice's buttons.
constexpr const char* WHERE_TO_ANSWER = " Ответить можно и в терминале: «Связь».";

// What a character may be at when somebody asks him for something. The first that holds is told.
struct Hindrance {
    const char* code;
    bool (*holds)(const Value& profile);
};
// The order matters, as one code is returned: somebody with no health left in the middle of a
// journey is reported as dead, not as travelling.
constexpr Hindrance HINDRANCES[] = {
    {"player_dead",
     [](const Value& profile) {
         return profile["health"].real() <= 0 || profile["adventure"]["encounter"]["phase"].view() == "defeat";
     }},
    {"player_travelling", [](const Value& profile) { return !profile["travel"]["journey"].is_null(); }},
    {"player_searching", [](const Value& profile) { return geometry::searching(profile["adventure"]["encounter"]); }},
    {"player_in_fight",
     [](const Value& profile) {
         return adventure_model::locked(profile) || adventure_model::equipment_locked(profile);
     }},
    {"player_at_well", [](const Value& profile) { return !profile["workshop"]["well_job"].empty(); }},
    {"player_crafting", [](const Value& profile) { return profile["workshop"]["job"]["phase"].view() == "working"; }},
};

const Kind* find_kind(std::string_view name) {
    const auto* kind = std::ranges::find(KINDS, name, &Kind::name);
    return kind == std::end(KINDS) ? nullptr : kind;
}

}

// Whether he exists in this world and is present comes first, since the later questions make sense
// only for such a character. The codes are fixed texts, so the result doesn't depend on the
// profile that was examined.
const char* invitations::hindrance(game& all, const character& who, std::string_view other) {
    character* asked = all.people.by_id(other);
    if (!asked || asked->id == who.id || asked->world != who.world)
        return "player_not_found";
    if (!social::is_present(all, *asked))
        return "player_offline";
    if (const char* busy = occupation(characters::present(*asked, all.now())))
        return busy;
    if (duels::fights(all, other))
        return "player_in_duel";
    return trades::active(all, other) ? "player_trading" : nullptr;
}

const char* invitations::occupation(const Value& profile) {
    const auto* found = std::ranges::find_if(HINDRANCES, [&](const Hindrance& one) { return one.holds(profile); });
    return found == std::end(HINDRANCES) ? nullptr : found->code;
}

const char* invitations::ask(game& all, const character& who, std::string_view other, std::string_view kind,
                             std::string_view about) {
    const Kind* its = find_kind(kind);
    if (!its)
        return "not_available";
    if (const char* refused = hindrance(all, who, other))
        return refused;
    // One query counts three things among the asker's rows that haven't ended: all but the
    // refusals, those of this kind to this person, and the declined among these. The sums are null
    // when there are no rows, hence coalesce.
    const Value open = all.kept.row(
        "SELECT coalesce(sum(about <> 'refused'), 0) AS count, coalesce(sum(asked = ?1 AND kind = ?2), 0) AS same, "
        "coalesce(sum(asked = ?1 AND kind = ?2 AND declined), 0) AS declined "
        "FROM invitations WHERE asking = ?3 AND until > ?4",
        {other, kind, who.id, all.now()});
    // He has his answer, and there is none to wait for.
    if (open["declined"].whole() > 0)
        return "player_busy";
    // Declined invitations keep their place until they end: four open ones and a declined one make
    // five, and a sixth to anybody has to wait. The declined case is tested before this, as such a
    // row would also count as the same.
    if (open["same"].whole() > 0 || open["count"].whole() >= MOST_OPEN)
        return "too_many_invites";
    all.kept.change("INSERT INTO invitations (kind, asking, asked, about, until) VALUES (?, ?, ?, ?, ?)",
                    {kind, who.id, other, about, all.now() + HOLDS});
    // The number must be read directly after the insertion, before another insertion can replace
    // it. It is the id by which the answer finds this row.
    const std::string id = std::to_string(all.kept.last_number());
    social::notify(all, other, its->notice, who.profile["display_name"].text() + its->text + WHERE_TO_ANSWER, id);
    confirm(all, who, other, id);
    return nullptr;
}

void invitations::confirm(game& all, const character& who, std::string_view other, std::string_view id) {
    social::notify(all, who.id, "asked",
                   "Приглашение отправлено. Ответит " + all.people.section(other, "display_name").text() + ".", id);
}

// The condition on `asked` lets people answer only what was put to them. An ended row no longer
// counts, even if clear_out hasn't removed it yet.
Value invitations::find(game& all, const character& who, std::string_view kind, std::string_view id) {
    return all.kept.row(
        "SELECT id, asking, about FROM invitations WHERE asked = ? AND kind = ? AND until > ? AND id = ? AND "
        "declined = 0",
        {who.id, kind, all.now(), id});
}

// If two have challenged each other to a duel, one acceptance removes both rows. Invitations of
// other kinds between them stay.
Value invitations::take(game& all, const character& who, std::string_view kind, std::string_view id) {
    const Value found = find(all, who, kind, id);
    // Whoever has asked the same of the one who asks him has his answer, too.
    if (!found.is_null())
        all.kept.change("DELETE FROM invitations WHERE id = ?1 OR (kind = ?2 AND asking = ?3 AND asked = ?4)",
                        {found["id"], kind, who.id, found["asking"]});
    return found;
}

const char* invitations::decline(game& all, const character& who, std::string_view kind, std::string_view id) {
    const Value found = find(all, who, kind, id);
    if (found.is_null())
        return nullptr;
    // The row stays until its time is up, and ask finds the mark there: the same question then
    // gets "player_busy". An id that no longer holds ends above without a word to anybody.
    all.kept.change("UPDATE invitations SET declined = 1 WHERE id = ?", {found["id"]});
    social::notify(all, found["asking"].view(), "declined",
                   who.profile["display_name"].text() + find_kind(kind)->declined, id);
    return nullptr;
}

void invitations::refuse(game& all, std::string_view asking, std::string_view asked, std::string_view kind,
                         double seconds) {
    // It stands for no invitation, and takes nobody's place among those that are open.
    all.kept.change(
        "INSERT INTO invitations (kind, asking, asked, about, until, declined) VALUES (?, ?, ?, 'refused', ?, 1)",
        {kind, asking, asked, all.now() + seconds});
}

// The mark for declined isn't looked at. This fits friendship, where refuse writes the rows; for a
// kind that goes through ask, an invitation still open would count as a refusal, too.
bool invitations::was_refused(game& all, std::string_view asking, std::string_view asked, std::string_view kind) {
    return !all.kept
                .row("SELECT id FROM invitations WHERE asking = ? AND asked = ? AND kind = ? AND until > ?",
                     {asking, asked, kind, all.now()})
                .is_null();
}

void invitations::show(game& all, const character& who, Value& snapshot) {
    // Every list is set first, so a kind without invitations shows as an empty list, and the rows
    // below have something to be added to.
    for (const Kind& kind : KINDS)
        snapshot.set(kind.section, Value::list());
    for (const Value& row :
         all.kept
             .rows("SELECT id, kind, asking FROM invitations WHERE asked = ? AND until > ? AND declined = 0",
                   {who.id, all.now()})
             .items())
        if (const Kind* kind = find_kind(row["kind"].view()))
            snapshot.add(
                Path{kind->section},
                Value::record(
                    {{"id", std::to_string(row["id"].whole())},
                     {"leader", Value::record({{"id", row["asking"]},
                                               {"name", all.people.section(row["asking"].view(), "display_name")}})}}));
}

// Counts the lists that show has put into the snapshot, so show has to come first.
int64_t invitations::waiting(const Value& snapshot) {
    int64_t count = 0;
    for (const Kind& kind : KINDS)
        count += std::ssize(snapshot[kind.section]);
    return count;
}

void invitations::clear_out(game& all) {
    // The notices go out before the rows are deleted, as they are made from them. Declined ones
    // are skipped, because their askers have had an answer; they vanish silently with the rest.
    for (const Value& row :
         all.kept.rows("SELECT id, kind, asking, asked FROM invitations WHERE until <= ? AND declined = 0", {all.now()})
             .items())
        if (const Kind* kind = find_kind(row["kind"].view()))
            social::notify(all, row["asking"].view(), "declined",
                           all.people.section(row["asked"].view(), "display_name").text() + kind->unanswered,
                           std::to_string(row["id"].whole()));
    all.kept.change("DELETE FROM invitations WHERE until <= ?", {all.now()});
}
