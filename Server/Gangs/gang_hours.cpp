#include "Server/Gangs/gang_hours.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <string>

#include "Data/Models/gang_model.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Gangs/gang_tasks.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/bots.h"

namespace {

using gang_record::HOUR, gang_record::DAY;

// More than a year at once passes only where a clock had stood still: nobody waits until decades are worked out.
constexpr double LONGEST = 365 * DAY;

// All gangs of a world while time passes for them.
class passing {
public:
    passing(game& all, std::string_view world) : _all(all), _world(world), _lands(all.gangs.lands(world)) {
        for (const std::string& id : all.gangs.in(world))
            _gangs[id] = all.gangs.find(id);
        if (!_lands.has("hour"))
            _lands.set("hour", std::floor(all.now() / HOUR));
        if (const double since = all.now() - LONGEST; _next_hour() < since)
            _leap(since);
    }

    // What happens at the same moment has an order.
    void go_on(double now) {
        for (double at = _next(); at <= now; at = _next()) {
            _now = at;
            _turn_flags();
            if (at >= _next_hour())
                _pass_hour();
            for (auto& [id, gang] : _gangs)
                if (_tax_due(gang) <= at)
                    _collect_tax(gang);
        }
        _write();
        _all.gangs.rest_until(_world, _next());
    }

private:
    double _next_hour() const { return (_lands["hour"].real() + 1) * HOUR; }
    static double _tax_due(const Value& gang) {
        const bool is_any = gang["tax"]["period"].whole() > 0;
        return is_any ? gang["tax"]["next_at"].real() : std::numeric_limits<double>::infinity();
    }
    double _next() const {
        double next = _next_hour();
        for (const auto& [id, gang] : _gangs)
            next = std::min(next, _tax_due(gang));
        for (const Entry& flag : _lands["flags"].entries())
            next = std::min(next, flags::next_change(flag.value, flag.value["at"].real()));
        return next;
    }

    void _leap(double moment) {
        _lands.set("hour", std::floor(moment / HOUR));
        for (const Entry& flag : _lands["flags"].entries())
            if (flag.value["at"].real() < moment)
                _lands.set({"flags", flag.name()}, flags::at(flag.value, moment));
        for (auto& [id, gang] : _gangs)
            if (_tax_due(gang) < moment)
                gang.set({"tax", "next_at"}, moment);
    }

    // --- Flags

    void _turn_flags() {
        for (const Entry& row : _lands["flags"].entries()) {
            if (flags::next_change(row.value, row.value["at"].real()) > _now)
                continue;
            Value flag = flags::at(row.value, _now);
            if (const std::string winner = flags::winner(flag); _gangs.contains(winner))
                _hand_over(row.name(), flag, winner);
            else if (!winner.empty())
                flags::forget(flag, winner);
            for (const Entry& one : flag["there"].entries())
                if (one.value["until"].real() <= _now)
                    flag.remove({"there", one.name()});
            _lands.set({"flags", row.name()}, flag);
        }
    }

    void _hand_over(std::string_view territory, Value& flag, const std::string& winner) {
        const std::string name = gang_model::territory(territory)["name"].text(), loser = flag["owner"].text();
        const std::string by = _gangs[winner]["name"].text();
        if (const auto held = _gangs.find(loser); held != _gangs.end()) {
            gang_record::note(held->second, name + " теперь под чужим знаменем: «" + by + "».", _now);
            gangs::tell(_all, held->second, "gang_alert", name + ": знамя сорвала банда «" + by + "».");
        }
        gang_record::note(_gangs[winner], name + " — наше знамя. Доход каждый час, тишина по возможности.", _now);
        gangs::tell(_all, _gangs[winner], "gang", name + ": теперь здесь ваше знамя.");
        flags::hand_over(flag, winner, _now);
    }

    // --- Hours and days

    void _pass_hour() {
        _lands.set("hour", _lands["hour"].real() + 1);
        for (const Entry& flag : _lands["flags"].entries()) {
            const auto held = _gangs.find(flag.value["owner"].view());
            // Nobody works while others pull at the flag.
            const std::string_view state = flags::state(flag.value, _now);
            if (held != _gangs.end() && state != "attack" && state != "contested")
                _bring_in(held->second, gang_model::territory(flag.name())["income"]);
        }
        for (auto& [id, gang] : _gangs) {
            bot_gangs::work(gang, _now);
            if (gang_record::day_of(_now) != gang["day"].whole())
                _begin_day(gang);
        }
    }

    void _bring_in(Value& gang, const Value& income) {
        for (const Entry& part : income.entries()) {
            const int64_t amount = part.value.whole();
            if (part.name() == "money")
                gang_record::earn(gang, amount);
            else if (part.name() == "xp")
                gang_record::learn(gang, amount, _now);
            else
                gang.set({"stock", part.name()},
                         std::max(gang["stock"][part.name()].whole(),
                                  std::min(gang_record::capacity(gang), gang["stock"][part.name()].whole() + amount)));
        }
        gang_tasks::count(gang, "held", 1, _now);
    }

    void _begin_day(Value& gang) {
        gang.set("day", gang_record::day_of(_now));
        gang.set("tasks", Value::record());
        gang.set("left", Value::record());
        for (size_t i = 0; i < gang["members"].size(); i++) {
            gang.set({"members", i, "taken"}, Value::record({{"money", 0}, {"items", 0}}));
            gang.set({"members", i, "share"}, 0.0);
        }
        bot_gangs::bring(gang, _now);
    }

    // --- Tax

    // What a member hasn't got becomes his debt, and is taken as soon as he has it.
    void _collect_tax(Value& gang) {
        const Value tax = gang["tax"];
        const int64_t before = gang["treasury"].whole();
        bool is_short = false;
        for (size_t i = 0; i < gang["members"].size(); i++) {
            const Value member = gang["members"][i];
            gang.set({"members", i, "debt"}, member["debt"].whole() + tax["amounts"][member["rank"].view()].whole());
            if (bots::is_one(member["id"].view())) {
                const int64_t purse = member["purse"].whole();
                gang.set({"members", i, "purse"}, purse - gang_record::pay_debt(gang, i, purse));
                is_short |= gang["members"][i]["debt"].whole() > 0;
            } else if (character* who = _all.people.by_id(member["id"].view())) {
                Value profile = who->profile;
                gangs::pay_debt(gang, who->id, profile);
                _all.people.put(*who, profile);
            }
        }
        gang.set({"tax", "next_at"}, tax["next_at"].real() + tax["period"].real() * DAY);
        if (const int64_t paid = gang["treasury"].whole() - before; paid > 0)
            gang_record::note(gang, "Собран налог: " + gang_model::money(paid) + ".", _now);
        bot_gangs::remark(gang, is_short ? "unfair" : "fair");
    }

    void _write() {
        for (const auto& [id, gang] : _gangs)
            if (!same(gang, _all.gangs.find(id)))
                _all.gangs.put(gang);
        if (_lands != _all.gangs.lands(_world))
            _all.gangs.put_lands(_world, _lands);
    }

    game& _all;
    const std::string _world;
    Value _lands;
    std::map<std::string, Value, std::less<>> _gangs;
    double _now = 0;
};

}

void gang_hours::go_on(game& all, std::string_view world) {
    if (all.now() >= all.gangs.rests_until(world))
        passing(all, world).go_on(all.now());
}
