// Everybody in his clothes, put together as the game does it: no gap at neck, hips and ankles, nothing that floats.
#include "Data/Models/game_data.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/packaged.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/flow.h"
#include "Systems/Retro/Figures/figure_composer.h"
#include "Systems/Retro/Figures/retro_appearance.h"
#include "Tools/gallery/page.h"

namespace {

// Slots in which something is worn that one sees, and those of weapons.
constexpr const char* WORN[] = {"head", "face",  "chest",    "armor",    "legs",
                                "feet", "hands", "backpack", "device_1", "night_vision"};
constexpr const char* HELD[] = {"primary_weapon", "secondary_weapon", "melee", "grenade"};

std::vector<std::string> that_fit(std::string_view slot) {
    std::vector<std::string> all;
    for (const Value& item : game_data::parsed("items.json")["items"].items())
        if (item["slots"].contains(slot))
            all.push_back(item["id"].text());
    return all;
}

// Two window pixels for each of his; all stand on one line.
void stand(Control& row, const Picture& seen) {
    auto* figure = row.add<Art>(seen);
    figure->set_hard(true);
    figure->set_least(seen.size().x * 2, seen.size().y * 2);
    figure->set_fill(Fill::center, Fill::end);
}

void stand(Control& row, const RetroSheet& sheet, int line, int column) {
    stand(row, sheet.picture.part(sheet.cell(line, column)));
}

// Standing and in two steps: many are soon made this way.
RetroSheet walking(const Value& worn) {
    figure_composer::Sheet made = figure_composer(wear_layers::table(), wear_layers::parts(worn)).walk();
    return {.picture = Picture(std::move(made.picture)), .form = std::move(made.form)};
}

Control& line_of(Column& page, std::string caption) {
    auto* flow = section(page, std::move(caption))->add<Flow>();
    flow->set_gaps(10, 10);
    return *flow;
}

// Each put together, and beside him the same one as the art tool draws him in one piece.
void show_whole(Column& page) {
    const Value recipes = json::read(packaged::text("Tools/Art/Recipes/wardrobe.json")).value_or(Value());
    Control& row = line_of(page, "Одеты — и нарисованы целиком");
    for (const Value& table : recipes.items())
        if (table["brush"].view() == "wear whole")
            for (const auto& [name, person] : table["rows"].entries()) {
                const RetroSheet dressed = walking(person["worn"]);
                const Image whole = Image::load("Tools/gallery/" + std::string(name.view()) + ".png");
                const int wide = whole.width() / 5;
                for (int view = 0; view < 5; view++) {
                    stand(row, dressed, 0, view);
                    const Image own = whole.part({view * wide, 0, wide, whole.height()});
                    stand(row, Picture(own.part(own.drawn())));
                }
            }
}

// From before to behind, two steps from the side, a blow, a wound and the fall.
void show_moves(Column& page, std::string caption, const Value& worn) {
    const RetroActor::Look look = retro_appearance::look(worn);
    Control& row = line_of(page, std::move(caption));
    for (int view = 0; view < 5; view++)
        stand(row, look.walk, 0, view);
    for (int step = 1; step <= 2; step++)
        for (const int view : {0, 1, 2, 3})
            stand(row, look.walk, step, view);
    const RetroSheet acts = look.action();
    for (int column = 0; column < 5; column++)
        stand(row, acts, 0, column);
    for (int column = 0; column < 3; column++)
        stand(row, acts, 1, column);
}

void show_things(Column& page, const char* slot) {
    Control& row = line_of(page, slot);
    for (const std::string& id : that_fit(slot)) {
        Value worn = Value::record({{"chest", "field_jacket"}, {"legs", "work_trousers"}, {"feet", "kirza_boots"}});
        worn.set(slot, id);
        const RetroSheet sheet = walking(worn);
        for (const int view : {0, 1, 2, 3, 4})
            stand(row, sheet, 0, view);
    }
}

// From every side, then a blow and a wound.
void show_weapons(Column& page, const char* slot) {
    Control& row = line_of(page, slot);
    for (const std::string& id : that_fit(slot)) {
        const RetroActor::Look look = retro_appearance::look(
            Value::record({{"chest", "field_jacket"}, {"legs", "work_trousers"}, {slot, id}}), id);
        for (int view = 0; view < 5; view++)
            stand(row, look.walk, 0, view);
        const RetroSheet acts = look.action();
        for (int column = 0; column < 4; column++)
            stand(row, acts, 0, column);
    }
}

void show_crowd(Column& page, int count) {
    Random random(38);
    Control& row = line_of(page, "Кто что нашёл");
    for (int i = 0; i < count; i++) {
        Value worn = Value::record();
        for (const char* slot : WORN)
            if (const auto all = that_fit(slot); random.chance(0.6))
                worn.set(slot, all[static_cast<size_t>(random.whole(0, static_cast<int64_t>(all.size()) - 1))]);
        const auto held = that_fit(HELD[random.whole(0, 3)]);
        worn.set("melee", held[static_cast<size_t>(random.whole(0, static_cast<int64_t>(held.size()) - 1))]);
        stand(row, walking(worn), static_cast<int>(random.whole(0, 2)), i % 5);
    }
}

}

void show_wardrobe(Column& page) {
    Control& others = line_of(page, "Кого встречают");
    const Value people = json::read(packaged::text("Data/Server/people.json")).value_or(Value());
    for (const Value& person : people["people"].items())
        stand(others, walking(person["wears"]), 0, 0);
    const Value& outfits = game_data::parsed("ambient_life.json")["outfits"];
    for (const auto& [name, worn] : outfits.entries())
        show_moves(page, std::string(name.view()), worn);
    show_crowd(page, 40);
    show_whole(page);
    for (const char* slot : WORN)
        show_things(page, slot);
    for (const char* slot : HELD)
        show_weapons(page, slot);
}
