#include "Systems/Crafting/teacher_view.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Crafting/profession_sign.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/pixel_art.h"

using namespace FieldTheme;

namespace {

constexpr int NUMBER = 22;
constexpr Size WINDOW{950, 650};
constexpr double SIGN = 72, PICTURE = 48, PRICE = 170;

}

teacher_view::teacher_view(std::string npc, const std::string& name, Value teaches, const Value& its_profile)
    : page_window(NUMBER, WINDOW, "ОБУЧЕНИЕ · " + text::upper(name)),
      _npc(std::move(npc)),
      _teaches(std::move(teaches)) {
    set_name("TeacherView");
    profile = its_profile;
    _list = concept_layout::hinted_scroll(*body)->add<Column>();
    _show();
}

void teacher_view::_show() {
    _offers.clear();
    _list->clear();
    for (const Value& profession : _teaches.items())
        _add_card(profession.text());
}

soft_button* teacher_view::_add_offer(Control& parent, std::string caption, bool possible, const char* action,
                                      Value payload) {
    payload.set("npc", _npc);
    auto* button = concept_layout::button(parent, std::move(caption), [this, action, payload] {
        if (busy())
            return;
        say("");
        action_requested.emit(action, payload);
    });
    button->set_name("Offer_" + payload["recipe"].text(payload["profession"].text()));
    button->set_wrapped(true);
    _offers.emplace_back(button, possible);
    button->set_enabled(possible && !busy());
    if (possible)
        primary(*button);
    return button;
}

void teacher_view::_add_card(const std::string& profession) {
    const Value& definition = profession_model::definition(profession);
    const Value row = profession_model::active(profile, profession), &ranks = profession_model::data()["ranks"];
    const Value payload = Value::record({{"profession", profession}});
    const int64_t rubles = profile["rubles"].whole(), level = row["level"].whole(1);

    auto* plate = _list->add<Panel>();
    plate->set_style(header_material(12));
    auto* column = plate->add<Column>();
    column->set_gap(8);
    auto* head = column->add<Row>();
    head->add(profession_sign(profession, SIGN));
    auto* texts = head->add<Column>();
    texts->set_gap(2);
    texts->set_stretch(1);
    concept_layout::text(*texts, text::upper(definition["name"].text(profession)), 30, GOLD);
    if (row.empty()) {
        concept_layout::text(*texts, definition["description"].text(), 24);
        const int64_t price = ranks[0]["price"].whole();
        const bool free = profession_model::can_learn_more(profile);
        _add_offer(*column, free ? worded("ИЗУЧИТЬ · %d ₽", price) : "ИЗУЧЕНЫ ДВЕ ПРОФЕССИИ",
                   free && rubles >= price, "profession_learn", payload);
        return;
    }
    const int64_t cap = profession_model::cap(row);
    concept_layout::text(*texts, worded("%s · ур. %d / %d", profession_model::rank(row)["name"].text(), level, cap),
                         24);
    if (const Value& next = ranks[std::clamp<int64_t>(row["rank"].whole(), 0, std::ssize(ranks)) + 1]; !next.empty()) {
        const bool ready = level >= cap && profile["level"].whole(1) >= next["player_level"].whole();
        std::string caption = worded("РАНГ «%s» · %d ₽", next["name"].text(), next["price"].whole());
        if (!ready)
            caption += worded(" · нужен ур. %d профессии и %d персонажа", cap, next["player_level"].whole());
        _add_offer(*column, caption, ready && rubles >= next["price"].whole(), "profession_rank", payload);
    }
    for (const Value& recipe : profession_model::recipes_of(profession).items())
        if (!recipe["default"].boolean() && !row["recipes"].contains(recipe["id"]))
            _add_recipe(*column, row, recipe);
}

void teacher_view::_add_recipe(Control& parent, const Value& row, const Value& recipe) {
    const int64_t level = recipe["level"].whole(), price = recipe["price"].whole();
    const bool grown = row["level"].whole(1) >= level;
    const Value& product = item_catalog::peek(recipe["product"].text(recipe["variants"][0]["product"].text()));
    const std::string name = recipe["name"].text(product["name"].text(recipe["id"].text()));
    auto* line = parent.add<Row>();
    auto* picture = line->add(even_art(item_icon::texture_for(product)));
    picture->set_least(PICTURE, PICTURE);
    auto* title = concept_layout::text(*line, worded("%s · ур. %d", name, level), 24, MUTED);
    if (grown)
        title->override("font_color", profession_model::color(row, level));
    auto* button = _add_offer(*line, worded("%d ₽", price), grown && profile["rubles"].whole() >= price,
                              "recipe_learn", Value::record({{"recipe", recipe["id"]}}));
    button->set_least(PRICE, 46);
}

void teacher_view::update_profile(const Value& newer) {
    const Value before = profile;
    page_window::update_profile(newer);
    if (!same(before["professions"], newer["professions"]) || before["rubles"] != newer["rubles"] ||
        before["level"] != newer["level"])
        _show();
}

void teacher_view::set_busy(bool now_busy) {
    page_window::set_busy(now_busy);
    for (const auto& [button, possible] : _offers)
        button->set_enabled(possible && !now_busy);
}

void teacher_view::request_ended(const std::string& action, const request_failure* refusal) {
    page_window::request_ended(action, refusal);
    if (!refusal && action == "profession_learn")
        say("Станок — в рюкзаке: место ему в убежище. Пока вы ученик, учитель пускает и за свой: заговорите с ним "
            "снова.",
            GOLD);
}
