#include "Systems/Settings/key_editor.h"

#include "Platform/Core/clock.h"
#include "Platform/Device/keys.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/control_layout.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Settings/key_bindings.h"

namespace {

constexpr Size WANTED{650, 760};
// Seconds: whoever chooses by a double click doesn't mean the mouse.
constexpr double DOUBLE_CLICK = 0.4;

}

key_editor::key_editor() : _working(key_bindings::read()) {
    set_name("KeyEditor");
    _hint = concept_layout::text(*body,
                                 "Выберите действие и нажмите клавишу. При совпадении назначения меняются местами. Esc "
                                 "отменяет выбор.",
                                 15, FieldTheme::MUTED);
    for (const key_bindings::Action& action : key_bindings::ACTIONS) {
        auto* row = body->add<Row>();
        concept_layout::text(*row, action.caption, 20);
        auto* key = row->add<soft_button>();
        key->set_name(action.id);
        key->set_least(160, 48);
        key->pressed.connect(this, [this, id = action.id] { _wait_for(id); });
        _buttons.push_back(key);
    }
    auto* reset = body->add(button("По умолчанию"));
    reset->set_name("ResetBindings");
    reset->pressed.connect(this, [this] {
        _working = key_bindings::defaults();
        _wait_for("");
    });
    ok->set_text("Сохранить");
    ok->pressed.only(this, [this] { _save(); });
    _refresh();
    popup("УПРАВЛЕНИЕ", WANTED.y, WANTED.x);
}

void key_editor::_wait_for(std::string action) {
    _waiting = std::move(action);
    _since = Clock::now();
    _refresh();
}

void key_editor::_refresh() {
    for (size_t i = 0; i < _buttons.size(); i++) {
        const key_bindings::Action& action = key_bindings::ACTIONS[i];
        const bool waits = _waiting == action.id;
        _buttons[i]->set_text(waits ? "Нажмите…"
                                    : key_bindings::caption(static_cast<int>(_working[action.id].whole())));
        FieldTheme::selection(*_buttons[i], waits);
    }
}

// The click that chose the action is over: the next one, wherever it falls, is bound.
bool key_editor::hear_first(const Event& event) {
    const bool pressed = event.kind == Event::Kind::key_down || event.kind == Event::Kind::press;
    if (_waiting.empty() || !pressed || event.repeated)
        return detail_dialog::hear_first(event);
    if (event.kind == Event::Kind::press && Clock::now() < _since + DOUBLE_CLICK)
        return true;
    const int code = key_bindings::event_code(event);
    if (code != keys::ESCAPE && !key_bindings::valid(code))
        return false;
    if (code != keys::ESCAPE)
        key_bindings::assign(_working, _waiting, code);
    _wait_for("");
    return true;
}

void key_editor::_save() {
    _wait_for("");
    if (!key_bindings::save(_working)) {
        _hint->set_text("Не удалось сохранить настройки.");
        return;
    }
    tree().for_group<control_layout::Listener>(control_layout::LISTENERS,
                                               [](control_layout::Listener& one) { one.apply_key_bindings(); });
    free_later();
}
