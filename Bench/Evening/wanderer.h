// wanderer.h
// One character and his evenings: he follows tasks, hunts in between, sells, and buys what makes him stronger.
// A player made up for measuring, not one of the people whom the game itself sends about.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "Bench/Evening/fight.h"
#include "Bench/Evening/ways.h"
#include "Data/Models/item_sources.h"
#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

// What he looks back on.
struct Memories {
    struct Moment {
        double at;
        int64_t level;
        double rubles;
        size_t tasks;
    };
    std::vector<Moment> hours;
    std::vector<double> tasks;
    // At which he had something to do for somebody.
    std::set<int64_t> busy_levels;
    std::map<int64_t, double> levels;
    std::map<std::string, double> earned;
    std::map<std::string, double> spent;
    // What he was given and found, as merchants pay a stranger for it, and the time that it took.
    struct Way {
        double rubles = 0;
        double seconds = 0;
        double hourly() const { return seconds > 0 ? rubles / seconds * 3600 : 0; }
    };
    // Below level 10, below 20, and later.
    struct Stretch {
        Way tasks, hunting;
    };
    std::array<Stretch, 3> stretches;
    // Of the first three hours.
    double waited_early = 0;
    double cartridges_share = 0;
    struct Boss {
        int64_t level;
        double seconds;
        double cartridges;
    };
    std::map<std::string, Boss> bosses;
    std::vector<double> deaths;
    // What his coats lost all in all, in percent; and how many things wore to pieces before he had them mended.
    double coat_worn = 0;
    int ruined = 0;
    std::vector<std::string> diary;
};

class Wanderer {
public:
    explicit Wanderer(uint64_t seed);

    // Until he has reached the level and done all tasks, or given up.
    void play(int64_t level);
    const Memories& memories() const { return _memories; }

private:
    struct Patrol {
        std::string map;
        std::string site;
        std::string enemy;
        Spot spot;
        double returns = 0;
    };
    // Something to do, and the seconds until it is done, as he guesses.
    struct Plan {
        double seconds;
        std::function<void()> act;
    };
    using Plans = std::vector<Plan>;

    void _note(const std::string& line);
    void _pass(double seconds);
    void _look_back(double before);
    void _eat_and_drink();
    void _rest();

    // --- Ways
    bool _open(const std::string& map) const;
    double _away(const Spot& spot) const;
    void _go(const Spot& spot);
    // Goes there; false when he ended elsewhere.
    bool _reaches(const Spot& spot);

    // --- Fights
    const Value& _enemy(const std::string& id) const;
    Forecast _forecast(const std::string& enemy) const;
    double _heals(std::string_view medicine) const;
    bool _worth(const std::string& enemy) const;
    bool _dares(const std::string& enemy) const;
    void _fight(Patrol& patrol);
    void _won(const Patrol& patrol, const Value& enemy);
    void _die(const std::string& by);
    void _learn(int64_t xp);
    // Whoever stands at a site.
    bool _dares_guards(std::string_view site) const;
    bool _beats_guards(std::string_view site);
    void _hunt();
    void _go_shopping();

    // --- Things and money
    double _has(std::string_view item) const;
    void _take(const std::string& item, double count);
    void _take_all(const Value& things);
    void _find(const std::string& item, double count);
    double _kept(const std::string& item) const;
    bool _wanted(const std::string& item) const;
    void _search(const std::string& site);
    void _trade();
    void _sell(const std::string& merchant);
    void _shop(const std::string& merchant);
    void _buy_meals(const std::string& merchant, std::string_view need, double least, double wanted);
    double _for_boss(const Arm& arm) const;
    bool _buy(const std::string& merchant, const std::string& item, const std::string& why);
    double _gain(const Value& item) const;
    void _wear(const std::string& item);
    // What he wears loses condition by so many hits and kilometres, his gun by shots.
    void _wear_out(double hits, double kilometres, double shots);
    double _worst_condition() const;
    void _mend();
    void _seek_mender();

    // --- Tasks
    void _plan_tasks(Plans& plans);
    double _overdue(const Value& quest) const;
    void _accept(const std::string& quest);
    void _plan_stage(Plans& plans, const Value& quest, const Value& stage);
    std::optional<Plan> _plan_visit(const std::string& place);
    std::optional<Plan> _plan_attack(std::string_view enemy, std::string_view site);
    std::optional<Plan> _plan_repair(const std::string& tower);
    std::optional<Plan> _plan_find(const Value& stage, const std::string& item, double missing);
    std::optional<Plan> _plan_item(const std::string& item, double count, int depth = 0);
    std::optional<Plan> _plan_source(const ItemSource& source, double count, int depth);
    std::optional<Plan> _plan_purchase(const ItemSource& source, double count);
    std::optional<Plan> _plan_work(const ItemSource& source, double count, int depth);
    void _report(const Value& quest, const Value& stage);

    Random _random;
    Memories _memories;
    Value _profile;
    double _now = 0;
    Spot _at;
    double _health = 0;
    double _hunger = 80;
    double _thirst = 80;
    double _rubles = 0;
    // All that he ever found or was paid, in rubles.
    double _income = 0;
    int64_t _xp = 0;
    std::map<std::string, double, std::less<>> _bag;
    std::vector<Arm> _arms;
    // With each arm; they hold until he learns or changes something.
    mutable std::map<std::string, std::vector<Forecast>> _forecasts;
    std::vector<Patrol> _patrols;
    // Containers, and when he thinks they are full again.
    std::map<std::string, double> _searched;
    std::map<std::string, double> _bought_at;
    std::set<std::string> _towers;
    std::map<std::string, double> _visits;
    std::set<std::string> _bosses;
};
