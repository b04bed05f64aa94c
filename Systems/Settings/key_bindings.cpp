#include "Systems/Settings/key_bindings.h"

#include <algorithm>

#include "Platform/Device/keys.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/ini.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr std::string_view SECTION = "keyboard";
constexpr std::string_view KEY = "bindings";

struct Button {
    int code;
    const char* caption;
};
// The wheel can't be bound.
constexpr Button BUTTONS[] = {{-LEFT_BUTTON, "ЛКМ"},
                              {-RIGHT_BUTTON, "ПКМ"},
                              {-MIDDLE_BUTTON, "СКМ"},
                              {-EXTRA_BUTTON_1, "Мышь 4"},
                              {-EXTRA_BUTTON_2, "Мышь 5"}};

bool holds(const Value& bindings, int64_t code) {
    return std::ranges::any_of(key_bindings::ACTIONS,
                               [&](const key_bindings::Action& action) { return bindings[action.id].whole() == code; });
}

}

const std::array<key_bindings::Action, 19> key_bindings::ACTIONS = {{
    {"up", "Вперёд", 'W'},
    {"left", "Влево", 'A'},
    {"down", "Назад", 'S'},
    {"right", "Вправо", 'D'},
    {"fire", "Огонь / бросок", -LEFT_BUTTON},
    {"primary_weapon", "Основное оружие", '1'},
    {"secondary_weapon", "Запасное оружие", '2'},
    {"melee", "Ближнее оружие", '3'},
    {"grenade", "Граната", '4'},
    {"medicine", "Аптечка", 'V'},
    {"map", "Карта", 'M'},
    {"interact", "Действие / обыск", 'E'},
    {"run", "Бег (удерживать)", keys::SHIFT},
    {"character", "Персонаж", keys::TAB},
    {"reload", "Перезарядка", 'R'},
    {"ride", "Сесть на транспорт / слезть", 'F'},
    {"aim", "Прицеливание (удерживать)", -RIGHT_BUTTON},
    {"fire_mode", "Режим огня", 'B'},
    {"device", "Фонарь / ПНВ", 'L'},
}};

bool key_bindings::enabled() {
#ifdef PC_CONTROLS
    return true;
#else
    return system_services::has_argument("pc-controls");
#endif
}

Value key_bindings::defaults() {
    Value bindings = Value::record();
    for (const Action& action : ACTIONS)
        bindings.set(action.id, action.code);
    return bindings;
}

Value key_bindings::read() {
    const Value stored = runtime_settings::setting(KEY, {}, SECTION);
    if (!stored.is_record() || stored.empty() || stored.size() > ACTIONS.size())
        return defaults();
    Value bindings = Value::record();
    for (const Action& action : ACTIONS) {
        const Value& code = stored[action.id];
        if (code.is_null())
            continue;
        if (!code.is_whole() || !valid(code.whole()) || holds(bindings, code.whole()))
            return defaults();
        bindings.set(action.id, code.whole());
    }
    for (const Action& action : ACTIONS) {
        if (!bindings[action.id].is_null())
            continue;
        if (holds(bindings, action.code))
            return defaults();
        bindings.set(action.id, action.code);
    }
    return bindings;
}

bool key_bindings::save(const Value& bindings) {
    return runtime_settings::save_section(SECTION, Value::record({{KEY, bindings}}));
}

void key_bindings::assign(Value& bindings, std::string_view action, int code) {
    const bool known = std::ranges::any_of(ACTIONS, [action](const Action& one) { return one.id == action; });
    if (!known || !valid(code))
        return;
    const int64_t before = bindings[action].whole();
    for (const Action& other : ACTIONS)
        if (other.id != action && bindings[other.id].whole() == code)
            bindings.set(other.id, before);
    bindings.set(action, code);
}

bool key_bindings::valid(int64_t code) {
    if (code <= 0)
        return std::ranges::any_of(BUTTONS, [code](const Button& button) { return button.code == code; });
    return code != keys::ESCAPE && code <= INT32_MAX && !keys::name(static_cast<int>(code)).empty();
}

std::string key_bindings::caption(int code) {
    if (code >= 0)
        return keys::name(code);
    for (const Button& button : BUTTONS)
        if (button.code == code)
            return button.caption;
    return "Мышь " + std::to_string(-code);
}

int key_bindings::event_code(const Event& event) {
    if (event.kind == Event::Kind::key_down || event.kind == Event::Kind::key_up)
        return event.key ? event.key : event.symbol;
    const bool button = event.kind == Event::Kind::press || event.kind == Event::Kind::release;
    return button && event.finger == MOUSE ? -event.button : 0;
}
