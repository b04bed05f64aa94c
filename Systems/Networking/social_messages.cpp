// What the player reads when the server refuses something between players, or in a gang.
#include <unordered_map>

#include "Data/Models/arena_model.h"
#include "Systems/Networking/error_messages.h"

namespace {

using Messages = std::unordered_map<std::string_view, const char*>;

const Messages SOCIAL = {
    {"mail_inventory_full", "Недостаточно свободного веса для получения вложений. Письма и предметы сохранены."},
    {"personal_item", "Персональный предмет нельзя продать или передать."},
    {"currency_limit", "Достигнут предел валюты на счёте. Вложения сохранены в письме."},
    {"bag_far", "Подойдите ближе к пакету."},
    {"bag_gone", "Пакет уже исчез."},
    {"bag_item_gone", "Эту вещь уже забрали."},
    {"inventory_full", "В рюкзаке не хватает места."},
    {"too_many_bags", "Здесь лежит слишком много пакетов."},
    {"boss_ready_location", "Всем участникам группы нужно находиться в области этого босса на мировой карте."},
    {"stale_command", "Запрос уже изменился или завершился. Обновляем состояние."},
    {"boss_ready_pending", "Группа уже подтверждает готовность. Дождитесь ответа участников."},
    {"boss_ready_required", "Вход к боссу начинает командир группы. Дождитесь запроса готовности."},
    {"boss_unavailable", "Этот босс сейчас недоступен. Попробуйте позже."},
    {"boss_claimed", "Босс ещё не возродился или бой завершается."},
    {"boss_full", "В бою недостаточно мест для всей группы."},
    {"location_level_required", "Слишком опасно: локация может быть выше участника не больше чем на 4 уровня."},
    {"location_unavailable", "Всем участникам нужно подойти к границе локации."},
    {"cordon_too_far", "Всем участникам нужно подойти к входу."},
    {"auction_missing", "Этот лот уже куплен, снят или истёк."},
    {"auction_self", "Нельзя купить свой лот."},
    {"auction_owner", "Этот лот принадлежит другому игроку."},
    {"auction_amount", "Укажите целую цену за штуку и срок 15 или 30 дней."},
    {"auction_full", "Лимит рынка: 10 слотов, с PREMIUM — 30."},
    {"auction_condition", "На рынок допускаются вещи с состоянием от 25%."},
    {"auction_fee", "Недостаточно рублей для комиссии размещения (10%)."},
    {"auction_quantity", "Количество в лоте изменилось. Обновите рынок."},
    {"auction_changed", "Цена изменилась. Выберите лот заново."},
    {"auction_legacy", "Этот прежний лот продаётся только целиком."},
    {"auction_balance", "Счёт продавца достиг предельной суммы."},
    {"mail_missing", "Письмо не найдено."},
    {"invalid_message", "Введите от 1 до 400 символов без управляющих знаков."},
    {"chat_cooldown", "Подождите 3 секунды между сообщениями."},
    {"coop_too_far", "Подойдите ближе к товарищу в той же локации."},
    {"coop_unavailable", "К этому бою уже нельзя присоединиться."},
    {"coop_finished", "Бой товарища уже закончился."},
    {"trade_locked", "Обратный отсчёт уже начался. Можно только отменить сделку."},
    {"trade_changed", "Предложение изменилось. Проверьте его заново."},
    {"trade_item_unavailable", "Предмет уже недоступен для обмена."},
    {"trade_inventory_full", "Недостаточно места в рюкзаке."},
    {"trade_too_far", "Для обмена нужно находиться рядом в одной локации."},
    {"trade_amount", "Сумма: от 0 до 999999 рублей."},
    {"not_enough_money", "Недостаточно рублей."},
    {"trade_slots", "В одном предложении не больше 10 стаков."},
    {"trade_empty", "Добавьте предметы или рубли."},
    {"trade_missing", "Обмен уже завершён."},
    {"trade_active", "Сначала завершите обмен."},
    {"friends_only", "Сначала подтвердите дружбу."},
    {"invite_pending", "Приглашение уже отправлено."},
    {"already_friends", "Вы уже друзья."},
    {"player_offline", "Игрок не в сети."},
    {"player_not_visible", "Игрок находится вне зоны видимости."},
    {"player_busy", "Игрок сейчас занят. Повторите приглашение позже."},
    {"player_in_fight", "Игрок сейчас в бою."},
    {"player_searching", "Игрок сейчас обыскивает."},
    {"player_at_well", "Игрок набирает воду."},
    {"player_crafting", "Игрок занят работой."},
    {"player_trading", "Игрок уже в обмене."},
    {"player_in_duel", "Игрок уже в дуэли."},
    {"player_travelling", "Игрок в пути по карте мира."},
    {"player_dead", "Игрок погиб и ещё не встал."},
    {"duel_active", "Сначала завершите дуэль."},
    {"duel_too_far", "Для дуэли подойдите ближе к игроку в той же локации."},
    {"weapon_unavailable", "Оружие недоступно."},
    {"duel_missing", "Дуэль уже завершилась."},
    {"too_many_invites", "Дождитесь ответа на предыдущие приглашения."},
    {"not_your_turn", "Сейчас ход соперника."},
    {"stale_turn", "Ход уже изменился."},
    {"invalid_weapon", "Выберите оружие для атаки."},
    {"duel_not_found", "Дуэль уже завершена."},
    {"already_in_group", "Игрок уже состоит в группе."},
    {"player_not_in_group", "Игрок больше не состоит в вашей группе."},
    {"group_full", "В группе уже пять игроков."},
    {"leader_only", "Управлять группой может только её командир."},
    {"invite_expired", "Приглашение больше не действует."},
    {"friends_full", "Список друзей заполнен (50)."},
    {"invalid_search", "Введите хотя бы два символа."},
    {"too_many_requests", "Слишком много действий. Подождите минуту."},
    {"player_not_found", "Игрок не найден."},
    {"server_full", "Сейчас у вас нет места на сервере."},
};

const Messages GANG = {
    {"gang_registrar_far", "Банды записывает Регистратор: подойдите к нему."},
    {"gang_level_required", "Нужен более высокий уровень."},
    {"insufficient_funds", "Не хватает рублей."},
    {"gang_name_invalid", "Название: от 3 до 24 букв и цифр."},
    {"gang_name_taken", "Такая банда уже есть."},
    {"gang_already_member", "Вы уже в банде."},
    {"gang_not_member", "Вы не в банде."},
    {"gang_no_right", "Ваш ранг этого не позволяет."},
    {"gang_rank_too_high", "Этот ранг вам не подчиняется."},
    {"gang_full", "В банде нет свободных мест: поднимите её уровень."},
    {"gang_target_in_gang", "Этот игрок уже в банде."},
    {"player_not_found", "Игрок с таким ником не найден."},
    {"self_action", "Это вы сами."},
    {"gang_invite_expired", "Приглашение устарело."},
    {"gang_boss_must_transfer", "Сначала передайте банду другому игроку."},
    {"gang_not_empty", "Распустить можно только пустую банду: заберите вещи и деньги из общага."},
    {"gang_treasurer_far", "Это делается у Бухгалтера в штабе."},
    {"gang_treasury_short", "В общаге не хватает денег."},
    {"gang_limit_reached", "Дневной предел вашего ранга исчерпан."},
    {"gang_item_refused", "Эту вещь нельзя положить в общаг: снимите её или она личная."},
    {"gang_cell_full", "Ячейка заполнена, 50 мест."},
    {"gang_item_gone", "Эту вещь уже забрали."},
    {"inventory_full", "Рюкзак не вместит."},
    {"gang_cells_all_open", "Все ячейки уже открыты."},
    {"gang_cell_name", "Название ячейки: до 16 букв и цифр."},
    {"gang_stock_short", "На складе не хватает."},
    {"gang_warehouse_top", "Склад уже на высшем уровне."},
    {"gang_not_your_territory", "Это не ваша территория."},
    {"gang_not_your_member", "Этот игрок не в вашей банде."},
    {"invalid_message", "Сообщение пустое или слишком длинное."},
    {"too_many_requests", "Слишком часто, подождите немного."},
    {"request_conflict", "Обновите окно и повторите."},
    {"currency_limit", "Предел денег на счёте."},
    {"gang_look_boss", "Вид логова меняет только Босс."},
    {"gang_look_not_owned", "Этого вида у банды ещё нет: он продаётся на Чёрном рынке."},
    {"gang_look_wait", "Вид логова можно менять раз в 12 часов."},
    {"admin_edit", "Администратор сейчас меняет персонажа."},
    {"trade_active", "Сначала завершите обмен."},
    {"duel_active", "Сначала завершите дуэль."},
};

}

std::string error_messages::social(std::string_view code) {
    if (const auto found = SOCIAL.find(code); found != SOCIAL.end())
        return found->second;
    const std::string message = arena_model::message(code);
    return message.empty() ? "Не удалось выполнить действие." : message;
}

std::string error_messages::gang(std::string_view code) {
    const auto found = GANG.find(code);
    return found != GANG.end() ? found->second : "Сервер отклонил действие.";
}
