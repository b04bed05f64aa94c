// score.h
// What a crowd has seen: how long each kind of answer took, and what went wrong.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/clock.h"
#include "Platform/Core/value.h"

struct Score {
    // In seconds.
    std::map<std::string, std::vector<double>> times;
    std::map<std::string, int> faults;
    // Steps of fighters whom nobody hunted.
    int peaceful = 0;
    // Duels that somebody has won, as each of the two has seen it.
    int won = 0;
    // While a killed server starts again, nobody answers.
    double troubled_until = 0;
    // What a pest does meanwhile, as long as there is one: then answers are told apart by that.
    std::string beside;

    void took(const std::string& what, double seconds) { times[beside.empty() ? what : beside].push_back(seconds); }

    void fault(const std::string& what) {
        if (Clock::now() > troubled_until)
            faults[what]++;
    }

    Value to_value() const {
        Value all = Value::record(
            {{"times", Value::record()}, {"faults", Value::record()}, {"peaceful", peaceful}, {"won", won}});
        for (const auto& [name, each] : times)
            all.set({"times", name}, Value::list(std::vector<Value>(each.begin(), each.end())));
        for (const auto& [what, often] : faults)
            all.set({"faults", what}, often);
        return all;
    }
    // What others have seen.
    void add(const Value& other) {
        for (const Entry& kind : other["times"].entries())
            for (const Value& time : kind.value.items())
                times[kind.key.text()].push_back(time.real());
        for (const Entry& fault : other["faults"].entries())
            faults[fault.key.text()] += static_cast<int>(fault.value.whole());
        peaceful += static_cast<int>(other["peaceful"].whole());
        won += static_cast<int>(other["won"].whole());
        if (other.is_null())
            faults["a part of the crowd was lost"]++;
    }
};
