// hall.h
// What goes on in the arena just now: who looks for a fight, who was matched, who fights, how it ended. It lives as
// long as the server: if that ends, none of it has ever been.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Server/Arena/duels.h"
#include "Server/Arena/gathering.h"

struct arena_hall {
    struct Search {
        std::string who;
        std::string mode;
        double since = 0;
    };
    struct Match {
        std::string id;
        std::string mode;
        std::array<std::string, 2> players;
        // The second of them, where the server plays him, and when he says yes.
        std::optional<duels::Fighter> rival;
        double rival_agrees_at = 0;
        std::array<double, 2> since = {};
        Value cards = Value::list();
        std::set<std::string> ready = {};
        double expires = 0;
    };
    struct Result {
        Value row;
        double at = 0;
    };

    std::vector<std::unique_ptr<duels::Duel>> fights;
    std::vector<Search> searches;
    std::vector<Match> matches;
    std::vector<gathering> gatherings;
    // By character.
    std::map<std::string, Result, std::less<>> results;
    std::map<std::string, double, std::less<>> paused_until;
    double matched_at = 0;
    double gathered_at = 0;

    static arena_hall& of(game& all);
};
