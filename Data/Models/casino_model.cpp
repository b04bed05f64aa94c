#include "Data/Models/casino_model.h"

#include <algorithm>
#include <array>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace {

constexpr int CELLS = 25;
constexpr size_t MOST_FRAMES = 11;
// The last symbol of the board never wins.
constexpr int64_t LAST_SYMBOL = 5;

bool is_bet(const Value& bet) {
    return bet.is_whole() &&
           (casino_model::rules()["bets"].contains(bet) || casino_model::rules()["legacy_bets"].contains(bet));
}

bool is_bonus(const Value& bonus) {
    static constexpr std::array<int64_t, 7> PRIZES = {0, 10, 20, 50, 100, 500, 1000};
    return bonus.is_whole() && std::find(PRIZES.begin(), PRIZES.end(), bonus.whole()) != PRIZES.end();
}

// Every cell of a win shows its symbol, and counts for one win only.
bool valid_win(const Value& win, const Value& grid, std::array<bool, CELLS>& used) {
    const Value& symbol = win["symbol"];
    const Value& cells = win["cells"];
    if (win.size() != 2 || !symbol.is_whole(0, LAST_SYMBOL - 1) || !cells.is_list() || cells.size() < 5)
        return false;
    for (const Value& cell : cells.items()) {
        if (!cell.is_whole(0, CELLS - 1) || used[cell.whole()] || grid[cell.whole()] != symbol)
            return false;
        used[cell.whole()] = true;
    }
    return true;
}

bool valid_frame(const Value& frame, int64_t index) {
    const Value& grid = frame["grid"];
    const int64_t factor = std::min<int64_t>(index + 1, 5);
    if (frame.size() != 4 || !frame["factor"].is_whole(factor, factor) ||
        !frame["units"].is_whole(0, casino_model::MOST_UNITS) || !frame["wins"].is_list() || !grid.is_list() ||
        grid.size() != CELLS)
        return false;
    for (const Value& symbol : grid.items())
        if (!symbol.is_whole(0, LAST_SYMBOL))
            return false;
    std::array<bool, CELLS> used = {};
    for (const Value& win : frame["wins"].items())
        if (!valid_win(win, grid, used))
            return false;
    return true;
}

bool valid_frames(const Value& frames, int64_t normal_units) {
    if (!frames.is_list() || frames.empty() || frames.size() > MOST_FRAMES)
        return false;
    int64_t index = 0;
    int64_t units = 0;
    for (const Value& frame : frames.items()) {
        if (!valid_frame(frame, index++))
            return false;
        units += frame["units"].whole();
    }
    const Value& last = frames[frames.size() - 1];
    return last["wins"].empty() && last["units"].whole() == 0 && units == normal_units;
}

bool valid_receipt(const Value& receipt, const Value& state) {
    if (!receipt.is_record() || receipt.size() != 8 || !text::is_hex(receipt["nonce"].view(), 32))
        return false;
    if (!receipt["revision"].is_whole() || receipt["revision"] != state["revision"] || state["revision"].whole() == 0)
        return false;
    const Value& units = receipt["normal_units"];
    if (!is_bet(receipt["bet"]) || !units.is_whole(0, casino_model::MOST_UNITS) || !is_bonus(receipt["bonus"]))
        return false;
    const int64_t win = receipt["bet"].whole() * (units.whole() + 100 * receipt["bonus"].whole()) / 100;
    if (!receipt["win"].is_whole(win, win))
        return false;
    const Value& created_at = receipt["created_at"];
    if (!checks::is_time(created_at) ||
        created_at.real() + casino_model::rules()["cooldown"].real() != state["next_spin_at"].real())
        return false;
    return valid_frames(receipt["frames"], units.whole());
}

}

const Value& casino_model::rules() {
    static const Value& parsed = game_data::parsed("casino.json");
    return parsed;
}

Value casino_model::state(const Value& profile) {
    static const Value untouched = Value::record({{"revision", 0}, {"next_spin_at", 0}, {"last", nullptr}});
    return checks::given(profile, "casino", untouched);
}

bool casino_model::available(const Value& profile, std::string_view npc) {
    return unavailable_reason(profile, npc).empty();
}

std::string casino_model::unavailable_reason(const Value& profile, std::string_view npc) {
    const int64_t needed = rules()["level"].whole();
    const int64_t level = profile["level"].whole(1);
    if (level < needed)
        return worded("Игра в «Фортовом» доступна с %d уровня.\nВаш уровень: %d.", needed, level);
    if (profile["health"].real() <= 0 || adventure_model::locked(profile))
        return "Сначала завершите встречу и вернитесь в казино.";
    if (!profile["travel"]["journey"].is_null())
        return "Сначала завершите перемещение к казино.";
    if (rules()["provider"].view() != npc || !campaign_model::near(profile, npc))
        return "Подойдите к Матвею Возазо в казино «Фортовый» в Аврорске.";
    return {};
}

bool casino_model::valid(const Value& profile) {
    if (!profile.has("casino"))
        return true;
    const Value& casino = profile["casino"];
    const Value& revision = casino["revision"];
    if (!casino.is_record() || casino.size() != 3 || !checks::is_revision(revision) ||
        !checks::is_time(casino["next_spin_at"]) || !casino.has("last"))
        return false;
    if (casino["last"].is_null())
        return revision.whole() == 0;
    return valid_receipt(casino["last"], casino);
}
