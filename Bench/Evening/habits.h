// habits.h
// How somebody plays whom nobody watches: all that the rules leave open.
#pragma once

namespace habits {

// Field units a second, walking and running by turns; streets aren't straight.
constexpr double SPEED = 195;
constexpr double DETOUR = 1.3;

// Seconds.
constexpr double DOOR = 4;
constexpr double SEARCH = 13;
constexpr double TALK = 40;
// In a place that he sees for the first time.
constexpr double LOOKS_AROUND = 90;
constexpr double TRADE = 30;
constexpr double WELL = 10;
constexpr double ROAST = 15;
constexpr double FISH = 45;
constexpr double ANOMALY = 240;
constexpr double FERRY = 20;
// To a place beside the roads, there and back.
constexpr double ASIDE = 60;

constexpr double SHOTS_HIT = 0.6;
constexpr double BLOWS_HIT = 0.85;
// Of those at somebody as large as a house.
constexpr double BOSS_SHOTS_HIT = 0.95;
// An enemy strikes so often, and half of that lands; what a boss is about to do can be seen.
constexpr double ENEMY_STRIKES = 1.7;
constexpr double ENEMY_HITS = 0.5;
constexpr double BOSS_STRIKES = 4;
constexpr double BOSS_HITS = 0.08;
// Until those with teeth have come near.
constexpr double HEAD_START = 2.5;

// Shares of full health: he uses the blade for what would cost less than the first; below the second he bandages
// himself, and without bandages waits until the third; he begins no fight that would cost more than the last.
constexpr double SCRATCH = 0.06;
constexpr double WAITS = 0.55;
constexpr double RESTED = 0.8;
constexpr double DARES = 0.6;
// Rubles for a point of health, when he chooses what to fight with.
constexpr double HEALTH_PRICE = 3;

// He passes by whoever would have to be killed more often than this for a level.
constexpr int KILLS_WORTH = 120;

// What he likes to carry, and the share of his money that a better thing may cost.
constexpr double CARTRIDGE_SECONDS = 90;
constexpr int BANDAGES_CARRIED = 6;
constexpr double SPENDS = 0.8;
// How much better it must be.
constexpr double BETTER = 1.12;

// Shares of a thing's condition: he has everything mended when he comes by, and goes there for the second.
constexpr double SHABBY = 70;
constexpr double RAGGED = 25;

// The way to a reward seems shorter, and rubles are worth the time that they took.
constexpr double REWARD_CALLS = 0.7;
constexpr double RUBLES_A_SECOND = 4;
// For each level above a task's he walks so many seconds farther to get it done.
constexpr double OVERDUE = 25;
// A container fills anew, as far as he remembers.
constexpr double REFILLS = 1800;
constexpr double GIVES_UP = 40 * 3600;

}
