// gathering.h
// Those who have come together for a great boss so far.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

struct gathering {
    std::string id;
    std::string world;
    std::string boss;
    // Players and people whom the server plays, and since when each of them looks for company.
    std::vector<std::string> people;
    std::map<std::string, double, std::less<>> since;
    // When the server's next one comes.
    double next_at = 0;
    // All are there and are asked, until then; 0 before that.
    double expires = 0;
    std::set<std::string, std::less<>> ready;
};
