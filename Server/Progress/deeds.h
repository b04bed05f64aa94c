// deeds.h
// Whatever a character does is reported here, by every command and by the passing of time: quests, counters, the pass,
// achievements and articles follow from it, so that nobody else has to think of them.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

struct deed {
    enum class Kind {
        walked,     // `count` kilometres on foot
        drove,      // kilometres on a vehicle of his own
        was_taken,  // kilometres with a driver or a boat
        arrived,    // in the region `of`, for the quests that send him there
        searched,   // a place
        talked,     // with the NPC `of`, for the first time
        received,   // things `of`, whatever way they came
        regained,   // things `of` that somebody had dropped
        earned,     // rubles from merchants
        met,        // enemies: a fight began
        killed,     // an enemy of the kind `of`, at the site "map/region"
        helped,     // others to kill one that he had killed before: that counts for quests alone
        beat_boss,  // the boss `of`
        hit,        // points of damage dealt
        critical,   // hits among them
        hurt,       // points of damage taken
        blocked,    // points of damage kept off
        fell,       // and woke up in the hospital
        cooked,     // portions
        filled,     // vessels with water
        crafted,    // things, by hand or at a bench
        fished,     // a fish `of`
        captured,   // a shard `of`
        repaired,   // a radio tower
        finished,   // a quest
        won,        // a fight in the arena
    };
    Kind kind;
    std::string_view of = {};
    double count = 1;
    std::string_view site = {};
};

namespace deeds {

// Writes into the profile all that follows from a deed done at `now`, in seconds since 1970.
void report(Value& profile, const deed& done, double now);
// Experience, and the levels that it brings.
void earn_experience(Value& profile, int64_t points);

}
