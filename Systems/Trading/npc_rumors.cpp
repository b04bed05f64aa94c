#include "Systems/Trading/npc_rumors.h"

#include <map>

#include "Data/Models/game_data.h"
#include "Data/Models/merchant_model.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr int NUMBER = 24;
constexpr Size WINDOW{740, 430};
constexpr Size ANSWER{260, 64};
constexpr double SLIDE = 0.3;

int64_t given_for(std::string_view merchant, std::string_view item) {
    return merchant_model::offer(merchant, item)["sell_price"].whole();
}

// How many lines each has told since the program began.
std::map<std::string, size_t>& told() {
    static std::map<std::string, size_t> counts;
    return counts;
}

}

Value npc_rumors::lines(std::string_view npc, std::string_view map) {
    const Value& all = game_data::parsed("rumors.json");
    Value list = all["npcs"][npc].is_list() ? all["npcs"][npc] : all["general"];
    if (!list.is_list())
        list = Value::list();
    if (const Value& here = all["locations"][map]; here.is_text())
        list.insert(0, here);
    list.add(
        worded("Митяй в Опарино собирает чистую воду для патрулей. Сейчас даёт %d рублей за бутылку. Это его цена "
               "покупки у тебя — проверь список продажи, когда доберёшься.",
               given_for("mityay", "clean_water")));
    list.add(
        worded("Фома принимает бензин по %d рублей за литр: запускает генераторы и обкатывает моторы. Генерал "
               "Фугас даёт %d за литр для аэродромного резерва.",
               given_for("foma", "fuel_can_1"), given_for("fugas", "fuel_can_1")));
    for (const Entry& place : all["locations"].entries())
        if (place.name() != map)
            list.add(place.value);
    return list;
}

npc_rumors::npc_rumors(std::string npc, const std::string& name, const Value& its_profile)
    : page_window(NUMBER, WINDOW, name + " · СЛУХИ"),
      _npc(std::move(npc)),
      _lines(lines(_npc, its_profile["travel"]["map_id"].text("world"))) {
    set_name("NpcRumors");
    join_group(GROUP);
    closing->set_visible(false);
    auto* scroll = concept_layout::hinted_scroll(*body);
    scroll->set_least(0, 100);
    _words = concept_layout::text(*scroll, "", 26);
    auto* answers = body->add<Row>();
    answers->set_align(Fill::center);
    const auto answer = [answers](const char* caption, std::function<void()> press) {
        soft_button* button = concept_layout::button(*answers, caption, std::move(press));
        concept_layout::compact(*button, ANSWER.x, ANSWER.y);
        button->set_stretch(1);
        button->override("font_size", 28.0);
        return button;
    };
    FieldTheme::primary(*answer("Ещё слух", [this] { _tell(); }));
    answer("Вернуться", [this] { dismiss(); });
    _tell();
}

void npc_rumors::enter() {
    page_window::enter();
    auto* panel = find<Panel>("PageWindow");
    panel->set_shift({0, WINDOW.y * 2});
    tween().to(panel, Control::SHIFT, Point{}, SLIDE, Curve::cubic_out);
}

void npc_rumors::_tell() {
    size_t& count = told()[_npc];
    _words->set_text(worded("«%s»", _lines[count % _lines.size()].text()));
    count++;
}
