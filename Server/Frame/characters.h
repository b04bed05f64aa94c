// characters.h
// The characters of all players: their profiles, and what each client already holds of them.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "Platform/Core/value.h"
#include "Server/Field/run.h"
#include "Server/Field/sights.h"
#include "Server/Frame/revisions.h"
#include "Server/Frame/store.h"

struct character {
    std::string id;
    // 0 for those whom the server plays.
    int64_t account = 0;
    std::string world;
    // Always sound: the client's own check has passed it.
    Value profile;
    // What the client needn't know, by area.
    Value state = Value::record();
    // Of the field, where things happen all the time.
    field_run run;
    // Of the profile.
    revisions given;
    // Of what the player sees of others.
    revisions social;
    // Where he sees them.
    sights sees;
    // The other fighters, as answers show them: laid into the profile that leaves, and never kept.
    Value fighters;
    // Up to which event the client has been told, and until when it wants the chat.
    int64_t events_seen = 0;
    double reads_chat_until = 0;
    // When it was last told everything about others.
    double told_at = 0;
    double used_at = 0;
    // Somebody whom the server plays goes on only then.
    double stays_until = 0;
    // So many he had killed when friends last looked, and when that was news.
    int64_t kills_seen = -1;
    double won_at = 0;
    // Up to when the steps that it has sent reach.
    double walked_until = 0;
    // How others see the character, and the profile that it was made of.
    struct {
        Value of;
        Value row;
    } look;
};

// One of several people whom an action changes.
struct changed_character {
    character& who;
    Value profile;
};

class characters {
public:
    explicit characters(store& kept) : _kept(kept) {}

    // What all players are told just now: a record with its `text`, or null.
    Value notice;

    // The one that the account plays in a world; nothing before its first visit.
    const std::string& played(int64_t account, std::string_view world);
    character* find(int64_t account, std::string_view world);
    character* by_id(std::string_view id);
    // The other one of the account in the same world; null when there is only one.
    character* second(const character& who);
    // One section of anybody's profile.
    Value section(std::string_view id, std::string_view name);
    // When the character will begin anew; 0 for never.
    double reset_at(const character& who);
    // Up to when anybody's time has passed.
    double latest();
    // All that were asked for lately.
    template <class Function>
    void each(Function function) {
        for (auto& [id, who] : _present)
            function(who);
    }

    // The account plays the one of its characters in a world with the latest `played_at`. Account 0 is the server's
    // own, and `change` makes a newcomer one of its people. Null, and nobody is there, when the client would refuse
    // him.
    character* make(int64_t account, std::string_view world, std::string_view name, double now, double played_at,
                    const std::string& id = {}, const std::function<void(Value& profile)>& change = nullptr);
    bool is_name_taken(std::string_view world, std::string_view name);
    // The name itself, or with a number where it has a namesake.
    std::string free_name(std::string_view world, std::string_view name);

    // The profile as it is by now.
    static Value present(character& who, double now);
    // Takes over a changed profile. False, and nothing changed, when the client would refuse it.
    bool put(character& who, Value profile);
    // The run goes along only when the profile is taken over.
    bool put(character& who, Value profile, field_run&& run);
    // For an action that changes several people, whether they play just now or are away: takes over all profiles, or
    // none when the client of any would refuse his.
    //
    //     character* seller = people.by_id(lot["seller"].view());
    //     Value buyers = characters::present(now.who, time), sellers = seller->profile;
    //     ... refuse, or change both ...
    //     if (!people.put_all({{now.who, buyers}, {*seller, sellers}}))
    //         return "invalid_profile";
    //     letters::send(...);
    //
    // Time passes only for whoever acts: nobody shall starve because his goods sell well. Whatever else belongs to the
    // action (a letter, a lot, a gang's vault) is changed after it, when nothing can refuse any more: a social action
    // that refuses leaves standing what it has stored before. Things change hands by `backpack::hand_out` and
    // `backpack::put`. The others learn of it by `social::notify`: "trade_result" and "auction_sale" make their clients
    // fetch the profile.
    bool put_all(std::vector<changed_character> changed);
    // Something happened to somebody who wasn't asked: he will feel it when he is.
    void tell(character& who, Value news);
    void put_state(character& who, std::string_view area, Value state);
    // Round the common place where a room lets people in, ever further out: friends who wake up or begin together see
    // each other.
    void stand_apart(Value& profile, std::string_view world) const;
    // From now on the account plays this one in its world.
    void play(const character& who, double now);

    // Everything is read from the store again.
    void forget();
    void forget_idle(double before);
    void forget_account(int64_t account);

private:
    character* _read(const Value& row);
    // `changed` names the sections that differ.
    void _take_over(character& who, Value profile, const Value& changed);
    void _write_run(const character& who);
    void _write(std::string_view character, std::string_view section, const Value& value);
    void _remove(std::string_view character, std::string_view section);

    store& _kept;
    std::unordered_map<std::string, character> _present;
    // The id of the one that an account plays in a world.
    std::map<std::pair<int64_t, std::string>, std::string> _played;
};
