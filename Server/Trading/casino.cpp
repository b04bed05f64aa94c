#include "Server/Trading/casino.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "Data/Models/casino_model.h"
#include "Data/Models/checks.h"
#include "Server/Trading/receipts.h"
#include "Server/areas.h"

namespace {

constexpr int SIDE = 5, CELLS = SIDE * SIDE;
constexpr int SYMBOLS = 5, KEY = 5;
constexpr int LEAST_GROUP = 5;
constexpr int CASCADES = 10, HIGHEST_FACTOR = 5;
constexpr int MOST_TRIES = 100;
// For groups of 5, 6 … 12 and more, in hundredths of the bet.
constexpr int64_t PAID[] = {100, 150, 200, 300, 500, 1000, 2000, 5000};
constexpr double BONUS_CHANCE = 1.0 / 1000;
struct Prize {
    int64_t factor;
    double share;
};
constexpr Prize PRIZES[] = {{10, 0.9}, {20, 0.085}, {50, 0.013}, {100, 0.0018}, {500, 0.0001}, {1000, 0.0001}};

constexpr int GONE = -1;
using Board = std::array<int, CELLS>;
using Group = std::vector<int>;

// The cells that join this one side by side and show the same; they are marked as seen.
Group group_at(const Board& board, int start, std::array<bool, CELLS>& seen) {
    Group group = {start};
    seen[start] = true;
    for (size_t i = 0; i < group.size(); i++) {
        const int cell = group[i], column = cell % SIDE;
        const auto visit = [&](bool inside, int next) {
            if (inside && !seen[next] && board[next] == board[start]) {
                seen[next] = true;
                group.push_back(next);
            }
        };
        visit(column > 0, cell - 1);
        visit(column < SIDE - 1, cell + 1);
        visit(cell >= SIDE, cell - SIDE);
        visit(cell < CELLS - SIDE, cell + SIDE);
    }
    return group;
}

std::vector<Group> groups_of(const Board& board) {
    std::vector<Group> groups;
    std::array<bool, CELLS> seen = {};
    for (int cell = 0; cell < CELLS; cell++)
        if (!seen[cell] && board[cell] != KEY)
            if (Group group = group_at(board, cell, seen); group.size() >= LEAST_GROUP)
                groups.push_back(std::move(group));
    return groups;
}

void fill(Board& board, Random& luck) {
    for (int& symbol : board)
        if (symbol == GONE)
            symbol = static_cast<int>(luck.whole(0, SYMBOLS - 1));
}

// What stands above a gap falls into it; new ones come from the top.
void fall(Board& board) {
    for (int column = 0; column < SIDE; column++) {
        int floor = SIDE - 1;
        for (int row = SIDE - 1; row >= 0; row--)
            if (const int symbol = board[row * SIDE + column]; symbol != GONE) {
                board[row * SIDE + column] = GONE;
                board[floor-- * SIDE + column] = symbol;
            }
    }
}

Value frame_of(const Board& board, const std::vector<Group>& groups, int64_t factor, int64_t units) {
    Value grid = Value::list(), wins = Value::list();
    for (const int symbol : board)
        grid.add(symbol);
    for (const Group& group : groups) {
        Value cells = Value::list();
        for (const int cell : group)
            cells.add(cell);
        wins.add(Value::record({{"symbol", board[group.front()]}, {"cells", cells}}));
    }
    return Value::record({{"grid", grid}, {"wins", wins}, {"factor", factor}, {"units", units}});
}

int64_t draw_bonus(Random& luck) {
    double draw = luck.real();
    for (const Prize& prize : PRIZES)
        if ((draw -= prize.share) < 0)
            return prize.factor;
    return PRIZES[0].factor;
}

// They lie on the first board, where they join nothing.
void place_keys(Board& board, Random& luck) {
    for (int left = 3; left > 0;)
        if (int& symbol = board[luck.whole(0, CELLS - 1)]; symbol != KEY) {
            symbol = KEY;
            left--;
        }
}

Refusal bet(turn& now, Value& state, Value& receipt) {
    const Value& rules = casino_model::rules();
    const Value& staked = now.payload["bet"];
    const int64_t dust = now.profile["dust"].whole();
    if (!casino_model::available(now.profile, now.payload["npc_id"].view()) || !staked.is_whole() ||
        !rules["bets"].contains(staked) || staked.whole() > dust)
        return "casino_unavailable";
    if (now.now < state["next_spin_at"].real())
        return "casino_wait";
    Random luck = Random::free();
    receipt.merge(casino::spin(luck));
    const int64_t units = receipt["normal_units"].whole() + 100 * receipt["bonus"].whole();
    const int64_t win = staked.whole() * units / 100, left = dust - staked.whole();
    if (win > checks::MOST_MONEY - left)
        return "currency_limit";
    now.profile.set("dust", left + win);
    // In whole seconds the pause adds up exactly.
    const double at = std::floor(now.now);
    receipt.set("bet", staked.whole());
    receipt.set("win", win);
    receipt.set("created_at", at);
    state.set("next_spin_at", at + rules["cooldown"].real());
    return nullptr;
}

Refusal play(turn& now) {
    const Value untouched = Value::record({{"revision", 0}, {"next_spin_at", 0}, {"last", nullptr}});
    return receipts::once(now, "casino", untouched, "casino_changed", bet);
}

}

Value casino::spin(Random& luck) {
    Board board;
    board.fill(GONE);
    fill(board, luck);
    const int64_t bonus = luck.chance(BONUS_CHANCE) ? draw_bonus(luck) : 0;
    if (bonus > 0)
        place_keys(board, luck);
    Value frames = Value::list();
    int64_t sum = 0;
    for (int cascade = 0;; cascade++) {
        const int64_t factor = std::min(cascade + 1, HIGHEST_FACTOR);
        std::vector<Group> groups = groups_of(board);
        int64_t units = 0;
        for (const Group& group : groups)
            units += factor * PAID[std::min(group.size() - LEAST_GROUP, std::size(PAID) - 1)];
        units = std::min(units, casino_model::MOST_UNITS - sum);
        sum += units;
        frames.add(frame_of(board, groups, factor, units));
        if (groups.empty())
            break;
        for (const Group& group : groups)
            for (const int cell : group)
                board[cell] = GONE;
        fall(board);
        Board fallen = board;
        fill(board, luck);
        // The last board pays nothing, whatever has to lie on it for that.
        for (int tries = 0; cascade + 1 == CASCADES && !groups_of(board).empty(); tries++) {
            if (tries == MOST_TRIES)
                fallen.fill(GONE);
            board = fallen;
            fill(board, luck);
        }
    }
    return Value::record({{"frames", frames}, {"normal_units", sum}, {"bonus", bonus}});
}

Commands casino_commands() {
    static const Command TABLE[] = {
        {"casino_spin", play, {"casino_changed", "casino_unavailable", "casino_wait", "currency_limit"}},
    };
    return TABLE;
}
