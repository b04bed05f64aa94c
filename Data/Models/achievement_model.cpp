/*
 * Works out how far a profile has come on an achievement card and where the card's picture lies in
 * the atlas. The cards come from achievements.json and are looked up by id through cards().
 * progress() looks for the card's metric among the figures that values() gathers from the profile,
 * unless the card is already earned.
 */
#include "Data/Models/achievement_model.h"

#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/rows.h"

namespace {

constexpr int PICTURES_IN_A_ROW = 4;
// `art_rows` are measured on a picture of this height.
constexpr double MEASURED_HEIGHT = 1536;

const Value& cards() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(achievement_model::data()["cards"]); });
    return prepared.get();
}

// An award is a card's id with the time it was earned; an unknown id or a time of 0 or less makes
// the whole record invalid.
bool valid_award(const Entry& award) {
    return cards().has(award.name()) && checks::is_time(award.value) && award.value.real() > 0;
}

}

const Value& achievement_model::data() {
    static const Value& parsed = game_data::parsed("achievements.json");
    return parsed;
}

const Value& achievement_model::card(std::string_view id) {
    return cards()[id];
}

bool achievement_model::earned(const Value& profile, std::string_view id) {
    return profile["achievements"]["earned"].has(id);
}

Value achievement_model::values(const Value& profile) {
    const Value& repaired = profile["radio"]["repaired"];
    Value values = Value::record();
    // Merged first, so that a counter of the same name gives way to the figure set below.
    values.merge(profile["field_record"]["counters"]);
    values.set("water", profile["workshop"]["water_delivered"].whole());
    values.set("cooked", profile["workshop"]["cooked_delivered"].whole());
    values.set("quests", std::ranges::count_if(profile["campaign"]["quests"].entries(),
                                               [](const Entry& quest) { return quest.value["done"].boolean(); }));
    values.set("radio", repaired.size());
    values.set("radio_siberia", std::ranges::count_if(repaired.items(), [](const Value& tower) {
                   return radio_model::sector(tower.view()) == "siberia";
               }));
    return values;
}

double achievement_model::progress(const Value& profile, const Value& card) {
    const double required = card["required"].real();
    // An earned card stays full even if its figure is lower now.
    if (earned(profile, card["id"].view()))
        return required;
    return std::min(values(profile)[card["metric"].view()].real(), required);
}

bool achievement_model::valid(const Value& profile) {
    if (!profile.has("achievements"))
        return true;
    const Value& record = profile["achievements"];
    return record["revision"] == 1 && record["earned"].is_record() &&
           std::ranges::all_of(record["earned"].entries(), valid_award);
}

achievement_model::Art achievement_model::art(const Value& card) {
    const int64_t cell = card["art_cell"].whole();
    const Value& edges = data()["art_rows"];
    // Cell 6 is row 1, column 2, so its region starts at 0.5 and is 0.25 wide. A row's lower edge
    // is the next entry of `art_rows`, which therefore needs one entry more than there are rows.
    const int64_t row = cell / PICTURES_IN_A_ROW;
    const double top = edges[row].real() / MEASURED_HEIGHT;
    const double bottom = edges[row + 1].real() / MEASURED_HEIGHT;
    constexpr double WIDTH = 1.0 / PICTURES_IN_A_ROW;
    return {data()["atlas"].text(), {static_cast<double>(cell % PICTURES_IN_A_ROW) * WIDTH, top, WIDTH, bottom - top}};
}
