#include "Systems/Field/control_editor.h"

#include <array>

#include "Platform/Interface/art.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/control_layout.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Field/quick_bar.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 30;
constexpr double INSET = 12;
constexpr std::string_view RELOAD = "reload";
constexpr Colour WARM{1.35f, 1.15f, 0.75f};
constexpr int NOBODY = -2;
// Keys take the place of these.
constexpr std::array<std::string_view, 5> FINGERS_ONLY = {"stick", "fire", "interaction", "reload", "run"};
// These are only read, so that none of them is as high as a phone's buttons.
constexpr std::array<std::string_view, 5> READ = {"vitals", "experience", "fps", "ping", "effects"};

bool is_offered(std::string_view key) {
    return !key_bindings::enabled() || std::ranges::find(FINGERS_ONLY, key) == FINGERS_ONLY.end();
}

int index_of(std::string_view key) {
    return static_cast<int>(std::ranges::find(control_layout::KEYS, key, &control_layout::Movable::key) -
                            control_layout::KEYS.begin());
}

}

// The controls over a picture of the field. Whoever lays a finger on one moves it.
class control_editor::stage : public Control {
public:
    Signal<std::string> taken;
    // In shares of the stage.
    Signal<Point> dragged;

    stage() {
        set_name("ControlPreview");
        set_least(0, 140);
        set_stretch(0, 1);
        set_clips(true);
        auto* field = add<Art>(Picture::load("Data/Art/Retro/loading/razdolye.png"), Art::Fit::cover);
        field->set_hard(true);
        field->set_tint({0.42f, 0.42f, 0.42f});
        field->fill_parent();
        _hud = add<field_hud>();
        _hud->fill_parent();
        for (size_t i = 0; i < _previews.size(); i++) {
            const auto& [key, name] = control_layout::KEYS[i];
            Held<soft_button> made =
                key == RELOAD ? Held<soft_button>(make<reload_button>()) : make<soft_button>(std::string(name));
            const auto place = field_hud::place_of(key);
            soft_button* one = place ? _hud->hang(*place, std::move(made)) : add(std::move(made));
            one->set_name(std::string(key));
            one->set_pointer(Pointer::ignores);
            one->set_wrapped(true);
            one->override("font_size", 18.0);
            if (std::ranges::find(READ, key) != READ.end())
                one->override("least_height", 0.0);
            one->set_visible(is_offered(key));
            _previews[i] = one;
        }
    }

    void show(const Value& layout, std::string_view selected) {
        _layout = layout;
        for (size_t i = 0; i < _previews.size(); i++) {
            const std::string_view key = control_layout::KEYS[i].key;
            _previews[i]->set_opacity(layout[key]["opacity"].real(1));
            if (key == RELOAD)
                _previews[i]->set_tint(key == selected ? WARM : Colour());
            else
                FieldTheme::selection(*_previews[i], key == selected, 2);
        }
        _hud->preview(layout);
        relayout();
    }

protected:
    // Those of the field stand as they do in play; the counters belong to all screens.
    void arrange() override {
        Control::arrange();
        for (size_t i = 0; i < _previews.size(); i++)
            if (_previews[i]->visible() && _previews[i]->parent() == this)
                place(*_previews[i], control_layout::rect(control_layout::KEYS[i].key, size(), _layout));
    }

    bool press(const Touch& touch) override {
        if (_finger != NOBODY)
            return false;
        // What lies on top is meant.
        for (size_t i = _previews.size(); i-- > 0;)
            if (_previews[i]->visible() && _previews[i]->area().holds(touch.place)) {
                _finger = touch.finger;
                _grip = touch.place - _previews[i]->area().center();
                taken.emit(std::string(control_layout::KEYS[i].key));
                return true;
            }
        return false;
    }
    void drag(const Touch& touch) override {
        if (touch.finger != _finger)
            return;
        const Point middle = touch.place - _grip;
        dragged.emit({std::clamp(middle.x / size().x, 0.0, 1.0), std::clamp(middle.y / size().y, 0.0, 1.0)});
    }
    void release(const Touch& touch) override { cancel(touch); }
    void cancel(const Touch& touch) override {
        if (touch.finger == _finger)
            _finger = NOBODY;
    }

private:
    field_hud* _hud = nullptr;
    std::array<soft_button*, control_layout::KEYS.size()> _previews{};
    Value _layout;
    int _finger = NOBODY;
    // From the middle of what is held to the finger.
    Point _grip;
};

control_editor::control_editor() : Popup(NUMBER) {
    set_name("ControlEditor");
    set_shade(rgb(0, 0.92f));
}

void control_editor::assemble() {
    _layout = control_layout::read();
    auto* panel = add<Panel>();
    panel->set_style(FieldTheme::plaque(12));
    panel->fill_parent(INSET);
    auto* rows = panel->add<Column>();
    rows->set_gap(8);
    _status = rows->add(FieldTheme::label("Перетащите элементы. Настройки сохраняются на этом устройстве.", 20));
    _status->set_wrapped(true);
    _stage = rows->add<stage>();
    _stage->taken.connect(this, &control_editor::_select);
    _stage->dragged.connect(this, [this](Point center) { _change("center", Value::list({center.x, center.y})); });

    _list = rows->add<DropDown>();
    _list->set_least(0, 48);
    for (const auto& [key, name] : control_layout::KEYS)
        if (is_offered(key))
            _list->add_entry(std::string(name), index_of(key));
    _list->changed.connect(this, [this](int) {
        _select(std::string(control_layout::KEYS[static_cast<size_t>(_list->selected_id())].key));
    });
    auto* sliders = rows->add<Row>();
    const auto slider = [&](const char* title, const char* member, double least, double most) {
        auto* column = sliders->add<Column>();
        column->set_gap(2);
        column->set_stretch(1);
        column->add(FieldTheme::label(title, 18));
        auto* made = column->add<Slider>();
        made->set_name(member);
        // The buttons below take all that a finger misses by a little.
        made->set_least(0, 52);
        made->set_range(least, most);
        made->set_step(0.05);
        made->changed.connect(this, [this, member](double value) { _change(member, value); });
        return made;
    };
    _size = slider("Размер", "scale", control_layout::LEAST_SCALE, control_layout::MOST_SCALE);
    _opacity = slider("Непрозрачность", "opacity", control_layout::LEAST_OPACITY, 1);

    auto* answers = rows->add<Row>();
    const auto answer = [&](const char* name, const char* text, std::function<void()> press) {
        auto* button = answers->add<soft_button>(text);
        button->set_name(name);
        button->set_least(0, 52);
        button->set_stretch(1);
        button->pressed.connect(this, std::move(press));
        return button;
    };
    answer("Reset", "Сбросить", [this] {
        _layout = Value::record();
        _select(selected);
    });
    answer("Cancel", "Отмена", [this] { dismiss(); });
    FieldTheme::primary(*answer("Save", "Сохранить", [this] { _save(); }));
    _select(is_offered(selected) ? selected : "quickbar");
}

void control_editor::_select(const std::string& key) {
    selected = key;
    int entry = 0;
    for (int i = 0; i < index_of(key); i++)
        entry += is_offered(control_layout::KEYS[static_cast<size_t>(i)].key);
    _list->select(entry);
    _size->set_value(_layout[key]["scale"].real(1));
    _opacity->set_value(_layout[key]["opacity"].real(1));
    _stage->show(_layout, selected);
}

void control_editor::_change(const char* member, Value value) {
    _layout.set({selected, member}, std::move(value));
    _stage->show(_layout, selected);
}

void control_editor::_save() {
    if (!control_layout::save(_layout))
        return _status->set_text("Не удалось сохранить настройки устройства.");
    tree().for_group<control_layout::Listener>(control_layout::LISTENERS,
                                               [](control_layout::Listener& one) { one.apply_control_layout(); });
    free_later();
}
