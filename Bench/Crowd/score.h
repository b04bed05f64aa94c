// score.h
// What a crowd has seen: how long each kind of answer took, and what went wrong.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/clock.h"

struct Score {
    // In seconds.
    std::map<std::string, std::vector<double>> times;
    std::map<std::string, int> faults;
    // Steps of fighters whom nobody hunted.
    int peaceful = 0;
    // While a killed server starts again, nobody answers.
    double troubled_until = 0;

    void fault(const std::string& what) {
        if (Clock::now() > troubled_until)
            faults[what]++;
    }
};
