// characters.h
// The characters of all players: their profiles, and what each client already holds of them.
#pragma once
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "Platform/Core/value.h"
#include "Server/Frame/store.h"

struct character {
    std::string id;
    int64_t account = 0;
    std::string world;
    // Always sound: the client's own check has passed it.
    Value profile;
    // What the client needn't know, by area.
    Value state = Value::record();

    struct Given {
        std::string revision;
        Value profile;
    };
    // The last few profiles, the present one at the end.
    std::deque<Given> given;
    double used_at = 0;
};

class characters {
public:
    explicit characters(store& kept);

    // The one that the account plays in a world; null before its first visit.
    character* find(int64_t account, std::string_view world);
    character& make(int64_t account, std::string_view world, std::string_view name, double now);
    bool is_name_taken(std::string_view world, std::string_view name);

    // The profile as it is by now.
    static Value present(character& who, double now);
    // Takes over a changed profile. False, and nothing changed, when the client would refuse it.
    bool put(character& who, Value profile);
    void put_state(character& who, std::string_view area, Value state);

    // {"profile"} or, against a revision that the client holds, {"profile_patch"}; with the new revision.
    static Value shown(const character& who, std::string_view revision);

    // Everything is read from the store again.
    void forget() { _present.clear(); }
    void forget_idle(double before);

private:
    character* _read(const Value& row);
    void _give(character& who);

    store& _kept;
    std::unordered_map<std::string, character> _present;
    // Revisions of an earlier run mean nothing now.
    const std::string _run;
    int64_t _revision = 0;
};
