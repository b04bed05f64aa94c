// What the player reads when the server refuses a command in the world.
#include <unordered_map>
#include <unordered_set>

#include "Data/Models/adventure_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Systems/Networking/error_messages.h"

namespace {

using Messages = std::unordered_map<std::string_view, const char*>;

// The same wherever they come from.
const Messages WORLD = {
    {"boss_ready_pending", "Группа уже подтверждает готовность. Дождитесь ответа участников."},
    {"boss_ready_required", "Вход к боссу начинает командир группы. Дождитесь запроса готовности."},
    {"boss_ready_location", "Всем участникам группы нужно находиться в области этого босса на мировой карте."},
    {"boss_unavailable", "Этот босс сейчас недоступен. Попробуйте позже."},
    {"leader_only", "Начать общий вход к боссу может только командир группы."},
    {"player_offline", "Участник группы не в сети."},
    {"player_busy", "Участник группы занят. Дождитесь завершения его действия."},
    {"medicine_cooldown", "Лекарству нужно время."},
    {"medicine_missing", "Выберите лекарство в экипировке."},
    {"weapon_switching", "Оружие ещё не готово."},
    {"device_not_equipped", "Сначала экипируйте прибор."},
    {"device_changed", "Состояние прибора изменилось. Проверьте заряд."},
    {"battery_empty", "Батарейка разряжена. Замените её."},
    {"battery_full", "Батарейка уже полностью заряжена."},
    {"battery_missing", "В рюкзаке нет запасной батарейки."},
    {"cordon_too_far", "Подойдите поближе."},
    {"knife_required", "Чтобы разделать тушу, нужен нож или топор в рюкзаке."},
    {"cordon_exit_required", "Сначала выйдите из здания."},
    {"boss_claimed", "Босс ещё не возродился или бой уже завершается."},
    {"boss_recovering", "Закрепление снято. Дайте боссу вернуться к патрулю."},
    {"coop_too_far", "Подойдите ближе к товарищу в той же локации."},
    {"cordon_enemy_close", "Оторвитесь от врага, затем отступайте через выход."},
    {"cordon_resync", "Сверяем положение."},
    {"admin_edit", "Администратор редактирует ваш профиль. Подождите завершения."},
    {"trade_active", "Сначала завершите или отмените обмен."},
    {"duel_active", "Сначала завершите дуэль."},
    {"corpse_gone", "Крест уже пуст или его хозяин вернулся."},
    {"corpse_item_gone", "Этой вещи на кресте уже нет."},
    {"pvp_respawn_wait", "После гибели от игрока возродиться можно только через минуту."},
    {"shelter_locked", "Убежище ещё не ваше: цепочка заданий у Прораба Кузьмича в Аврорске, с 25 уровня."},
    {"shelter_in_fight", "В бою в убежище не уйти."},
    {"shelter_in_pvp", "Вы в бою с игроками: подождите, прежде чем уходить в убежище."},
    {"shelter_refused_here", "Отсюда в убежище не добраться: не с Хищных земель и не из аномалии."},
    {"shelter_riding", "Сначала выйдите из машины."},
    {"shelter_leave_first", "Сначала выйдите из убежища через дверь."},
    {"shelter_already_here", "Вы уже дома."},
    {"shelter_not_here", "Сначала отправьтесь в убежище."},
    {"shelter_countdown", "Сначала отправьтесь в убежище."},
    {"shelter_place_taken", "Здесь уже стоит не хуже."},
    {"shelter_wrong_place", "Этому здесь не место."},
    {"shelter_workbench_required", "Сначала разместите верстак убежища."},
    {"shelter_level_required", "Сначала улучшите дом."},
    {"shelter_level_max", "Лучше уже некуда."},
    {"shelter_piece_owned", "Этот предмет уже у вас в рюкзаке: разместите его."},
    {"shelter_place_early", "Ещё немного, предмет только ставится."},
    {"shelter_no_job", "Размещение прервалось: начните заново."},
    {"shelter_dresser_required", "Сначала поставьте комод."},
    {"shelter_stash_full", "В комоде нет места: улучшите его."},
    {"shelter_not_storable", "Эту вещь в комод не положить: сначала снимите её, мебель и станки хранить нельзя."},
    {"shelter_changed", "Содержимое комода изменилось. Откройте его снова."},
    {"shelter_not_painting", "Это не картина."},
    {"shelter_pet_bed_required", "Сначала поставьте лежанку."},
    {"pet_not_owned", "Такого питомца у вас нет."},
    {"shelter_repair_required", "Сначала поставьте ремонтный верстак."},
    {"shelter_repair_limit", "В этот час бесплатный ремонт исчерпан."},
    {"bench_required", "Работа по профессии идёт только за станком: в убежище, а на ранге «Ученик» и у учителя."},
    {"bench_level_required", "Станок слишком простой для этой работы: улучшите его на верстаке убежища."},
    {"gang_green_zone_required", "Из Хищных земель уходят только из зелёной зоны: добегите до неё."},
    {"gang_under_fire", "Вы в бою с игроками: подождите две минуты."},
    {"gang_not_member", "Вы не в банде."},
    {"gang_already_here", "Вы уже здесь."},
    {"gang_not_here", "Вы уже здесь."},
    {"bank_unavailable", "Банк доступен только рядом с банкиром, вне боя и перехода."},
    {"bank_changed", "Опись уже изменилась. Проверьте схрон и повторите действие."},
    {"bank_level", "Расширения схрона открываются по порядку."},
    {"bank_locked", "Сначала откройте первый уровень схрона."},
    {"bank_full", "В схроне нет свободных ячеек. Расширьте его или заберите часть вещей."},
    {"bank_equipped", "Сначала снимите вещь с персонажа. Транспорт остаётся на стоянке."},
};

const Messages TRAVEL = {
    {"transport_required", "Сначала экипируйте транспорт."},
    {"fuel_empty", "Нет топлива или транспорта. Заправьте машину либо снимите её в экипировке, чтобы идти пешком."},
    {"booster_cooldown", "Дождитесь окончания тахикардии перед новым уколом."},
    {"booster_missing", "В инвентаре нет этого бустера."},
    {"booster_world_only", "Трамплин можно использовать только на карте мира."},
    {"test_travel_forbidden", "Тестовое перемещение недоступно для этого аккаунта."},
    {"boost_in_progress", "Дождитесь прибытия или остановите перемещение."},
    {"exhausted", "Выносливость закончилась. Отдохните перед дорогой."},
    {"already_there", "Вы уже находитесь в этой точке."},
    {"location_unavailable", "Завершите путь и подойдите к границе локации."},
    {"anomaly_gone", "Выброс стих: этой аномалии больше нет."},
    {"anomaly_too_far", "Подойдите к самой аномалии на карте."},
    {"detector_required", "Наденьте детектор осколков в слот прибора."},
    {"shard_hidden", "Осколок ещё не найден: подойдите ближе по радару."},
    {"capture_inactive", "Захват уже завершён."},
    {"fishing_unavailable", "Здесь не рыбачат: подойдите к месту рыбалки у воды."},
    {"fishing_gear_missing", "Нужны удочка и наживка в рюкзаке."},
    {"fishing_inactive", "Снасть уже смотана."},
    {"profession_required", "Рыбачить может только рыбак: профессию дают учителя в столицах."},
    {"location_level_required", "Слишком опасно: локация может быть выше вас не больше чем на 4 уровня."},
    {"access_denied", "ДОСТУП ЗАПРЕЩЁН. Гермодверь открывается только кодом."},
    {"code_cooldown", "Замок перезагружается. Подождите и введите код снова."},
    {"ferry_required", "Сюда и отсюда можно добраться только на лодке."},
    {"guide_not_visited", "Путеводитель возит только туда, где вы уже бывали."},
    {"testers_only", "Это тестовый сервер: вход только для тестеров."},
    {"guide_unknown", "Туда путеводитель не ездит."},
    {"door_sealed", "Врата ядра запечатаны изнутри. Их откроет отряд — до пяти бойцов."},
    {"quest_required", "Сюда ещё рано: сначала закончите задание Михаила «Комната 94»."},
    {"not_enough_money", "Недостаточно рублей."},
    {"invalid_target", "Выберите точку внутри карты."},
    {"route_rest_unavailable", "Для отдыха в пути нужны еда, вода и свободное место в рюкзаке."},
    {"insufficient_funds", "Не хватает рублей для этого действия."},
    {"inventory_full", "Недостаточно свободного веса в рюкзаке."},
};

const Messages INVENTORY = {
    {"medicine_cooldown", "Лекарству нужно время — перерыв между применениями 30 секунд."},
    {"fuel_amount", "Проверьте запас бензина и свободное место в баке."},
    {"transport_busy", "Сначала остановитесь и завершите встречу."},
    {"too_many_bags", "Здесь лежит слишком много пакетов."},
    {"protected_item", "Ключи от сюжетного транспорта нельзя уничтожить."},
    {"transport_required", "Сначала наденьте транспорт, который хотите перекрасить."},
    {"character_slot_owned", "Второй персонаж уже открыт: переключение в профиле."},
    {"invalid_quantity", "Количество изменилось. Выберите предмет заново."},
    {"backpack_full", "Освободите место перед снятием или заменой рюкзака."},
    {"quest_item", "Этот предмет нужен для задания."},
    {"personal_item", "Персональный предмет нельзя продать или передать."},
    {"item_not_owned", "Предмет больше не находится в инвентаре."},
    {"incompatible_slot", "Предмет не подходит для этого слота."},
    {"item_not_equipped", "Этот предмет сейчас не надет в выбранном слоте."},
    {"item_destroyed", "Уничтожено. Сначала восстановите вещь у мастера ремонта."},
    {"already_full", "Вы уже сыты или напились. Дождитесь снижения запаса до 95%."},
    {"nothing_gained", "Сейчас это ничего не даст: вещь осталась у вас."},
    {"not_consumable", "Этот предмет нельзя употребить."},
    {"level_required", "Уровень персонажа недостаточен для этого предмета."},
    {"invalid_action", "Не удалось выполнить действие с предметом."},
    {"invalid_slot", "Не удалось выполнить действие с предметом."},
    {"invalid_profile", "Не удалось выполнить действие с предметом."},
};

const Messages RENAME = {
    {"name_taken", "Этот никнейм уже занят другим игроком."},
    {"rename_card_required", "Сменить имя можно только карточкой смены ника с чёрного рынка."},
    {"invalid_name_length", "Имя должно содержать от 3 до 24 символов."},
    {"invalid_name_characters", "Допустимы буквы, цифры, пробел, дефис и подчёркивание."},
};

// Refusals that the rules of encounters and of the workshop put into words.
const std::unordered_set<std::string_view> OF_ADVENTURE = {"boss_full", "boss_damage_required", "feature_unavailable"};
const std::unordered_set<std::string_view> OF_WORKSHOP = {"recipe_known", "recipe_unknown", "camp_world_only",
                                                          "camp_too_close", "not_available"};

const char* find(const Messages& messages, std::string_view code) {
    const auto found = messages.find(code);
    return found == messages.end() ? nullptr : found->second;
}

// Empty for a code that belongs to one kind of command.
std::string shared(std::string_view code) {
    if (code == "gang_lands_level")
        return worded("В Хищные земли проводник берёт с %d уровня.", gang_model::rules()["hq"]["lands_level"].whole());
    if (OF_ADVENTURE.contains(code))
        return adventure_model::error_message(code);
    const char* message = find(WORLD, code);
    return message ? message : "";
}

}

std::string error_messages::travel(std::string_view code) {
    if (std::string message = shared(code); !message.empty())
        return message;
    if (code == "encounter_active")
        return adventure_model::error_message(code);
    const char* message = find(TRAVEL, code);
    // In the field things are used, too.
    if (!message)
        message = find(INVENTORY, code);
    return message ? message : "Не удалось выполнить действие на карте. Повторите попытку.";
}

std::string error_messages::adventure(std::string_view code) {
    const std::string message = shared(code);
    return message.empty() ? adventure_model::error_message(code) : message;
}

std::string error_messages::workshop(std::string_view code) {
    if (code == "inventory_full")
        return travel(code);
    const std::string message = shared(code);
    return message.empty() ? workshop_model::error_message(code) : message;
}

std::string error_messages::inventory(std::string_view code) {
    if (OF_WORKSHOP.contains(code))
        return workshop_model::error_message(code);
    if (code == "encounter_active")
        return adventure_model::error_message(code);
    const char* message = find(INVENTORY, code);
    return message ? message : "Сервер не смог выполнить действие. Повторите попытку.";
}

std::string error_messages::rename(std::string_view code) {
    const char* message = find(RENAME, code);
    return message ? message : "Сервер не смог сохранить имя. Повторите попытку.";
}
