// Finding people, and asking them to be friends.
#include "Platform/Core/text.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/social.h"

namespace {

// Accepted friendships count against this on both sides; whoever asks must also count his own
// requests that are still open.
constexpr int64_t MOST_FRIENDS = 50;
constexpr int MOST_FOUND = 20;
// So long nobody is asked again by whom he has refused.
constexpr double REFUSED = 24 * 3600;

// Their row, whoever asked; null for strangers.
Value bond(game& all, std::string_view one, std::string_view other) {
    // Both directions are looked up because a pair shares one row: friend_request inserts only
    // after finding none either way.
    return all.kept.row(
        "SELECT asking, asked, accepted FROM friends WHERE (asking = ?1 AND asked = ?2) OR "
        "(asking = ?2 AND asked = ?1)",
        {one, other});
}

// Those whom the server plays are there for everybody.
bool is_full(game& all, std::string_view character) {
    // Only accepted rows count here, whoever of the two asked, so requests that wait for an answer
    // don't keep anybody from accepting another.
    return !bots::is_one(character) &&
           all.kept.row("SELECT count(*) AS count FROM friends WHERE accepted = 1 AND (asking = ?1 OR asked = ?1)",
                        {character})["count"]
                   .whole() >= MOST_FRIENDS;
}

// Whom he has asked will be friends, too.
bool may_ask_more(game& all, std::string_view character) {
    // Open requests of his own take up places, those of others to him don't. With 45 friends and 5
    // requests without an answer he stands at 50 and can't ask again until one is gone.
    return bots::is_one(character) ||
           all.kept.row("SELECT count(*) AS count FROM friends WHERE asking = ?1 OR (accepted = 1 AND asked = ?1)",
                        {character})["count"]
                   .whole() < MOST_FRIENDS;
}

// A text that LIKE finds as it stands.
std::string plain_pattern(std::string_view text) {
    // The backslash is escaped as well, since the query names it as its escape sign. "a_b" becomes
    // "a\_b%", which finds names that begin with a_b and not those with any other sign in the
    // middle.
    std::string pattern;
    for (const char c : text) {
        if (c == '%' || c == '_' || c == '\\')
            pattern += '\\';
        pattern += c;
    }
    return pattern + "%";
}

// Trimming comes before the length is measured, so spaces around the text can't make up the two
// characters. The search covers the searcher's own world, leaves him out, and returns the first
// matches by name.
const char* search(social_turn& now) {
    const std::string wanted = text::lower(text::trim(now.text));
    if (text::length(wanted) < 2 || text::length(wanted) > 64)
        return "invalid_search";
    Value results = Value::list();
    for (const Value& row : now.all.kept
                                .rows("SELECT id FROM characters WHERE world = ? AND id <> ? AND "
                                      "name_key LIKE ? ESCAPE '\\' ORDER BY name_key LIMIT ?",
                                      {now.who.world, now.who.id, plain_pattern(wanted), MOST_FOUND})
                                .items()) {
        Value found = social::card(now.all, row["id"].view());
        // Strangers get no friend_state at all. "pending" stands for a request in either
        // direction; who asked is told by the snapshot's requests.
        if (const Value known = bond(now.all, now.who.id, row["id"].view()); !known.is_null())
            found.set("friend_state", known["accepted"].whole() ? "accepted" : "pending");
        results.add(found);
    }
    now.reply.set("results", results);
    return nullptr;
}

// Here the one who acts is the one who was asked, and the target is the one who asked. A request
// of his own fails the second check, so nobody can accept in the other's name.
const char* accept_friend(social_turn& now) {
    const Value asked = bond(now.all, now.who.id, now.target);
    if (asked["accepted"].whole())
        return "already_friends";
    if (asked["asking"] != now.target)
        return "invite_expired";
    // Both sides are counted again, for the numbers may have grown since the request. Somebody
    // with 49 friends may send a request and then accept another's: he has 50, and his own request
    // can't be accepted any more.
    if (is_full(now.all, now.who.id) || is_full(now.all, now.target))
        return "friends_full";
    now.all.kept.change("UPDATE friends SET accepted = 1 WHERE asking = ? AND asked = ?", {now.target, now.who.id});
    constexpr const char* FRIENDS = " теперь у вас в друзьях.";
    social::notify(now.all, now.target, "friend", now.who.profile["display_name"].text() + FRIENDS, now.who.id);
    social::notify(now.all, now.who.id, "asked", now.all.people.section(now.target, "display_name").text() + FRIENDS,
                   now.target);
    return nullptr;
}

// The checks go from the other person to the row between them, and last to the asker's limit. When
// the other has already asked, this becomes an acceptance, so two crossing requests end in one
// friendship and not in two rows.
const char* friend_request(social_turn& now) {
    const character* other = now.all.people.by_id(now.target);
    if (!other || other->id == now.who.id || other->world != now.who.world)
        return "player_not_found";
    const Value known = bond(now.all, now.who.id, now.target);
    if (known["accepted"].whole())
        return "already_friends";
    // Both want it.
    if (known["asking"] == now.target)
        return accept_friend(now);
    // An open request of his own and a recent refusal give the same code, so the asker isn't told
    // which it was.
    if (!known.is_null() || invitations::was_refused(now.all, now.who.id, now.target, "friend"))
        return "invite_pending";
    if (!may_ask_more(now.all, now.who.id))
        return "friends_full";
    now.all.kept.change("INSERT INTO friends (asking, asked) VALUES (?, ?)", {now.who.id, now.target});
    std::string invitation = now.who.profile["display_name"].text() + " предлагает дружбу.";
    // Only those whom the server plays say why: nobody shall be shown a stranger's words.
    if (bots::is_one(now.who.id) && !now.text.empty())
        invitation += " «" + now.text + "»";
    social::notify(now.all, now.target, "friend_invite", invitation, now.who.id);
    // Friendship has no row among the invitations while it is open, so the other's id also serves
    // as the id of the question.
    invitations::confirm(now.all, now.who, now.target, now.target);
    return nullptr;
}

// This one command ends a friendship, withdraws an own request and turns down another's. With no
// row between the two it changes nothing and still succeeds.
const char* remove_friend(social_turn& now) {
    const Value known = bond(now.all, now.who.id, now.target);
    // Only turning down a request leaves a refusal, and it is stored in the direction of the one
    // who asked. He is held back for a day, while whoever refused may still ask him. It must be
    // decided before the row is deleted, but from the row read above.
    if (known["asking"] == now.target && !known["accepted"].whole())
        invitations::refuse(now.all, now.target, now.who.id, "friend", REFUSED);
    now.all.kept.change("DELETE FROM friends WHERE (asking = ?1 AND asked = ?2) OR (asking = ?2 AND asked = ?1)",
                        {now.who.id, now.target});
    return nullptr;
}

}

void social::add_friends(game& all, const character& who, Value& snapshot) {
    Value friends = Value::list(), requests = Value::list();
    for (const Value& row :
         all.kept.rows("SELECT asking, asked, accepted FROM friends WHERE asking = ?1 OR asked = ?1", {who.id})
             .items()) {
        // The row holds both ids, so the other person is whichever side isn't the reader. The same
        // flag tells the client whether a request waits for his answer or for the other's.
        const bool is_incoming = row["asked"] == who.id;
        const Value other = card(all, (is_incoming ? row["asking"] : row["asked"]).view());
        if (row["accepted"].whole())
            friends.add(other);
        else
            requests.add(Value::record({{"id", other["id"]}, {"name", other["name"]}, {"incoming", is_incoming}}));
    }
    snapshot.set("friends", friends);
    snapshot.set("requests", requests);
}

SocialCommands friend_actions() {
    // Each row names the codes that its handler can return. Those of friend_request include what
    // accept_friend passes on; "invite_expired" can't come that way, because the other's request
    // was just found.
    static const SocialCommand TABLE[] = {
        {"search", search, {"invalid_search"}, SocialCommand::Repeated::asks_anew},
        {"friend_request", friend_request, {"player_not_found", "already_friends", "invite_pending", "friends_full"}},
        {"accept_friend", accept_friend, {"already_friends", "invite_expired", "friends_full"}},
        {"remove_friend", remove_friend, {}},
    };
    return TABLE;
}
