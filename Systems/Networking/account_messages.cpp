// What the player reads when a refusal concerns the account or the way into a world.
#include <unordered_map>

#include "Systems/Networking/error_messages.h"

namespace {

using Messages = std::unordered_map<std::string_view, const char*>;

// Codes sent by mail, and the second character.
const Messages CODES = {
    {"character_busy",
     "Персонажа можно сменить только вне боя, пути, дуэли, обмена и группы, не в штабе банды и не в Хищных землях."},
    {"no_second_character", "Второй персонаж ещё не открыт: ключ продаётся на чёрном рынке."},
    {"code_wrong", "Неверный код. Проверьте письмо и введите 6 цифр."},
    {"code_expired", "Срок кода истёк. Запросите новый код."},
    {"code_attempts", "Слишком много неверных попыток. Запросите новый код."},
    {"code_invalid", "Этот код уже недействителен. Запросите новый."},
    {"code_cooldown", "Новый код можно запросить через минуту."},
    {"too_many_codes", "Слишком много запросов кода. Попробуйте через час."},
    {"code_locked",
     "Слишком много неверных кодов за сутки. Действие заблокировано на 24 часа, на почту отправлено письмо."},
    {"mail_unavailable", "Отправка писем на сервере сейчас недоступна."},
};

// Keys and texts point at string literals and own nothing, so an entry built at run time would
// have to outlive the table. The reset pages read from here too, since _read_registration words
// the refusals of both stages.
const Messages REGISTRATION = {
    {"invalid_email", "Проверьте адрес почты."},
    {"invalid_username", "Логин: 3–24 буквы, цифры, дефис или подчёркивание."},
    {"invalid_password", "Пароль: от 8 до 128 символов."},
    {"username_taken", "Этот логин уже занят."},
    {"name_taken", "Этот никнейм уже занят."},
    {"email_taken", "Эта почта уже зарегистрирована."},
    {"too_many_attempts", "Слишком много попыток. Подождите минуту."},
    {"consent_required", "Нужно согласие на обработку персональных данных и подтверждение, что вам есть 18 лет."},
    {"invalid_registration", "Обновите игру и повторите регистрацию."},
    {"invalid_payload", "Проверьте введённые данные."},
};

// Some codes stand in REGISTRATION as well, worded for another page: invalid_password speaks of a
// new password here and of a first one there. Change the wording in both when the rule behind a
// code changes. A key written twice inside one table still compiles, but just one of its two texts
// survives.
const Messages ACCOUNT = {
    {"invalid_current_password", "Неверный текущий пароль."},
    {"invalid_email", "Укажите корректную почту."},
    {"email_taken", "Эта почта уже используется."},
    {"invalid_password", "Новый пароль должен содержать от 8 до 128 символов."},
    {"nickname_mismatch", "Введите текущий ник своего персонажа."},
    {"invalid_promocode", "Проверьте промокод: от 3 до 40 букв, цифр, дефис или подчёркивание."},
    {"promocode_missing", "Такой промокод не найден."},
    {"promocode_disabled", "Промокод отключён."},
    {"promocode_expired", "Срок действия промокода истёк."},
    {"promocode_limit", "Лимит активаций промокода исчерпан."},
    {"reward_queue_full", "Сначала заберите ожидающие предметы, затем активируйте промокод."},
    {"currency_limit", "Недостаточно места для валюты. Освободите место и повторите активацию."},
    {"trade_active", "Завершите обмен перед активацией промокода."},
    {"battle_active", "Завершите совместный бой или дуэль перед активацией."},
    {"too_many_attempts", "Слишком много попыток. Подождите минуту."},
    {"request_conflict", "Запрос уже изменился. Откройте профиль снова."},
    {"admin_edit", "Профиль сейчас редактирует администратор."},
    {"pvp_locked",
     "Выключить PVP можно не раньше чем через 5 минут после включения и через 2 минуты после последнего боя с "
     "игроком."},
    {"pvp_dead", "Режим нельзя сменить, пока персонаж мёртв."},
    {"pvp_busy", "Завершите обмен или дуэль, чтобы сменить режим."},
};

// Looked up without CODES. For content_update_required and client_outdated the text goes along
// with a signal of its own from _read_servers, so those two codes are spelled there as well and
// must be renamed together.
const Messages SERVERS = {
    {"server_full", "На сервере заняты все 500 мест. Попробуйте позже."},
    {"maintenance", "Сервер на обслуживании."},
    {"unknown_server", "Этот сервер недоступен."},
    {"content_update_required", "Вышло обновление игры, оно сейчас загрузится."},
    {"client_outdated", "Вышла новая версия игры. Обновите клиент."},
};

// CODES is asked first, so a code put in both tables would show the shared text and hide the
// page's own. With "code_wrong" the first table answers; "username_taken" misses it and is found
// in REGISTRATION.
std::string choose(std::string_view code, const Messages& own, const char* otherwise) {
    for (const Messages* messages : {&CODES, &own})
        if (const auto found = messages->find(code); found != messages->end())
            return found->second;
    // Reached by an unknown code as well as by a missing one. A new server code therefore reads as
    // a lost connection until it gets an entry.
    return otherwise;
}

}

// Serves registration, resent codes and password resets alike.
std::string error_messages::registration(std::string_view code) {
    return choose(code, REGISTRATION, "Нет ответа от сервера. Проверьте адрес и подключение к Wi-Fi.");
}

// An unknown code asks the player to check the connection and repeat the request.
std::string error_messages::account(std::string_view code) {
    return choose(code, ACCOUNT, "Нет ответа от сервера. Проверьте соединение и повторите запрос.");
}

// The shared codes aren't consulted, so one of them would get the general text here.
std::string error_messages::servers(std::string_view code) {
    const auto found = SERVERS.find(code);
    return found != SERVERS.end() ? found->second : "Не удалось получить ответ сервера. Повторите попытку.";
}
