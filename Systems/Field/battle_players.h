// battle_players.h
// Those who fight in the same battle or duel. The profile tells of them with every answer, so that they are shown where
// they are, and with their health.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "Platform/Scene/node.h"
#include "Systems/Field/remote_motion.h"
#include "Systems/Field/remote_player.h"

class canvas;

class battle_players : public Node {
public:
    explicit battle_players(::canvas& host) : _host(host) {}

    // With every profile.
    void update_players(const Value& players, std::string_view self);
    // Whether the list of people is theirs alone: `map_players` then leaves it be. Elsewhere they take their places
    // among all others.
    static bool is_battle(const ::canvas& host);
    // Whether he is one of them.
    static bool is_partner(const ::canvas& host, const Value& id);

protected:
    void assemble() override { set_updating(true); }
    void update(double seconds) override;

private:
    struct Partner {
        RemotePlayer shown;
        remote_motion motion;
    };

    void _take(Partner& partner, const Value& player);

    ::canvas& _host;
    std::map<std::string, Partner, std::less<>> _partners;
};
