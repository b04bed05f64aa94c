#include "Data/Models/workshop_model.h"

#include <unordered_map>

#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"

namespace {

const std::unordered_map<std::string_view, const char*> MESSAGES = {
    {"well_unavailable", "Подойдите к колодцу и снова удерживайте кнопку."},
    {"container_missing", "Выберите пустую бутылку или флягу."},
    {"cookware_missing", "Установите котелок, кастрюлю или сковороду в слот посуды."},
    {"cookware_busy", "Сначала дождитесь готовки или заберите воду из очереди."},
    {"craft_cancelled", "Крафт уже отменён или завершён."},
    {"craft_incomplete", "Изготовление ещё идёт."},
    {"recipe_known", "Эта схема уже изучена."},
    {"recipe_unknown", "Сначала изучите схему этого рецепта."},
    {"craft_busy", "Дождитесь завершения текущего крафта."},
    {"materials_missing", "В инвентаре недостаточно ресурсов."},
    {"camp_world_only", "Лагерь ставят на дороге между поселениями: отойдите от ворот шагов на пятьдесят."},
    {"camp_too_close", "Рядом уже стоит ваш лагерь."},
    {"camp_missing", "Лагерь уже исчез."},
    {"camp_too_far", "Подойдите к кругу лагеря и остановитесь."},
    {"fuel_missing", "Сначала добавьте ветки в слот топлива."},
    {"slot_full", "В слоте уже достаточно припасов."},
    {"food_mixed", "На огне уже другое мясо. Сначала заберите его."},
    {"encounter_active", "Сначала завершите бой и заберите добычу."},
    {"item_not_owned", "Предмета больше нет в инвентаре."},
    {"profession_known", "Эта профессия уже изучена."},
    {"profession_limit", "Можно владеть только двумя профессиями. Сначала откажитесь от одной."},
    {"profession_unknown", "Такой профессии нет."},
    {"profession_required", "Сначала изучите нужную профессию у учителя."},
    {"profession_level_required", "Уровень профессии пока недостаточен."},
    {"rank_level_required", "Для нового ранга нужен более высокий уровень профессии."},
    {"rank_max", "Это высший ранг профессии."},
    {"talent_points", "Нет свободных очков таланта."},
    {"talent_max", "Талант уже изучен полностью."},
    {"talent_unknown", "Такого таланта нет."},
    {"teacher_too_far", "Подойдите к учителю."},
    {"teacher_unavailable", "Этот учитель не обучает выбранной профессии."},
    {"sockets_full", "Все ячейки предмета заняты."},
    {"not_a_cell", "Это не ячейка."},
    {"not_a_kit", "Это не ремкомплект."},
    {"kit_too_weak", "Ремкомплект слабее редкости вещи."},
    {"not_repairable", "Эту вещь нельзя починить."},
    {"already_repaired", "Вещь уже в полном порядке."},
    {"not_dismantlable", "Эту вещь нельзя разобрать."},
    {"item_equipped", "Сначала снимите вещь."},
    {"item_broken", "Вещь разрушена."},
    {"not_enough_money", "Недостаточно рублей."},
    {"level_required", "Уровень персонажа недостаточен."},
    {"personal_item", "Это личная вещь другого игрока."},
    {"tools_required", "Нужен набор инструментов (техник разбирает без него)."},
    {"cells_inside", "Сначала извлеките ячейки у сборщика."},
    {"nothing_to_salvage", "Из этой вещи нечего извлечь: деталей не будет."},
};

const Value& recipes() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(workshop_model::data()["recipes"]); });
    return prepared.get();
}

}

const Value& workshop_model::data() {
    static const Value& parsed = game_data::parsed("crafting.json");
    return parsed;
}

const Value& workshop_model::recipe(std::string_view id) {
    return recipes()[id];
}

bool workshop_model::known(const Value& profile, std::string_view recipe_id) {
    const Value& its = recipe(recipe_id);
    return !its.empty() && (its["default"].boolean() || profile["workshop"]["learned"].contains(recipe_id));
}

int64_t workshop_model::count(const Value& profile, std::string_view item_id) {
    return rows::owned(profile["inventory"], item_id);
}

Value workshop_model::camp(const Value& profile, std::string_view camp_id) {
    return rows::find(profile["workshop"]["camps"], "id", camp_id);
}

bool workshop_model::near_world(const Value& profile, const Value& camp) {
    const Value& travel = profile["travel"];
    const double distance = to_point(travel["position"]).distance(to_point(camp["position"]));
    return travel["map_id"].view() == "world" && travel["journey"].is_null() &&
           distance <= data()["camp"]["radius"].real();
}

bool workshop_model::near(const Value& profile, const Value& camp) {
    return near_world(profile, camp) && geometry::camp_id(profile) == camp["id"].view() &&
           geometry::near_object(profile, [](const Value& object) { return object["kind"].view() == "campfire"; });
}

std::string workshop_model::error_message(std::string_view code) {
    const auto found = MESSAGES.find(code);
    return found == MESSAGES.end() ? "Сейчас это действие недоступно." : found->second;
}
