#include "Systems/Settings/landscape_menu.h"

#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/flow.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/late_settings.h"
#include "Systems/UI/safe_layout.h"

namespace {

struct Page {
    const char* id;
    const char* caption;
};
constexpr Page PAGES[] = {
    {"game", "ИГРА"}, {"graphics", "ГРАФИКА"}, {"sound", "ЗВУК"}, {"alerts", "УВЕДОМЛЕНИЯ"}, {"account", "АККАУНТ"}};

constexpr double TAB = 170, BUTTON = 420, SLIDER = 640;

}

landscape_menu::landscape_menu() {
    set_name("SystemMenu");
    runtime_settings::hear(this, runtime_settings::About::window, &landscape_menu::refresh_window_preferences);
}

void landscape_menu::assemble() {
    _late = add<late_settings>();
    auto* page = add<Column>();
    page->set_gap(8);
    auto* heading = page->add<view_heading>("ПОЛЕВОЙ ТЕРМИНАЛ", "checkpoint");
    if (safe_layout::phone())
        heading->set_low();
    auto* plate = page->add<Panel>();
    plate->set_stretch(1, 1);
    plate->set_style(FieldTheme::plaque(14));
    auto* whole = plate->add<Column>();
    auto* tabs = whole->add<Flow>();
    tabs->set_name("SettingsTabs");
    tabs->set_gaps(8, 8);
    auto* pages = concept_layout::hinted_scroll(*whole)->add<Column>();
    pages->set_name("SettingsPages");
    for (const Page& page : PAGES) {
        auto* button = tabs->add<soft_button>(page.caption);
        button->set_name(std::string("Tab_") + page.id);
        button->set_least(TAB, 52);
        button->pressed.connect(this, [this, id = page.id] { show_page(id); });
        auto* column = pages->add<Column>();
        column->set_name(std::string("Page_") + page.id);
        column->set_visible(false);
        _tabs[page.id] = {button, column};
    }
    struct Filling {
        const char* id;
        void (landscape_menu::*fill)();
    };
    const Filling fillings[] = {{"game", &landscape_menu::_fill_game},
                                {"graphics", &landscape_menu::_fill_graphics},
                                {"sound", &landscape_menu::_fill_sound},
                                {"alerts", &landscape_menu::_fill_alerts},
                                {"account", &landscape_menu::_fill_account}};
    for (const Filling& one : fillings) {
        _page = _tabs[one.id].column;
        (this->*one.fill)();
    }
    show_page(runtime_settings::setting("settings_tab").text());
}

void landscape_menu::show_page(std::string id) {
    if (!_tabs.contains(id))
        id = PAGES[0].id;
    if (id == _shown)
        return;
    _shown = id;
    _tabs[id].column->above<Scroll>()->set_offset({});
    for (const auto& [one, tab] : _tabs) {
        tab.column->set_visible(one == id);
        FieldTheme::selection(*tab.button, one == id);
    }
    if (runtime_settings::setting("settings_tab").text() != id)
        runtime_settings::save_setting("settings_tab", id);
}

void landscape_menu::refresh_window_preferences() {
    if (_fullscreen)
        _fullscreen->set_on(runtime_settings::fullscreen());
}

// Pieces -------------------------------------------------------------------------------------------------------------

void landscape_menu::_heading(std::string text) {
    _page->add(FieldTheme::spacer(6));
    _page->add(FieldTheme::label(std::move(text), 30, FieldTheme::GOLD));
}

soft_label* landscape_menu::_caption(std::string text) {
    auto* row = _page->add<Row>();
    row->set_gap(24);
    _line = row;
    auto* caption = concept_layout::text(*row, std::move(text), 20);
    caption->set_fill(Fill::whole, Fill::center);
    return caption;
}

template <class Kind>
Kind* landscape_menu::_beside_caption(const char* name, double width) {
    Control* line = std::exchange(_line, nullptr);
    Kind* control = (line ? line : _page)->add<Kind>();
    control->set_name(name);
    control->set_least(width, 48);
    control->set_fill(line ? Fill::whole : Fill::start, Fill::whole);
    return control;
}

void landscape_menu::_hint(std::string text) {
    concept_layout::text(*_page, std::move(text), 14, FieldTheme::MUTED);
}

soft_check_button* landscape_menu::_toggle(const char* name, std::string text, bool on,
                                           std::function<void(bool)> change) {
    auto* toggle = _page->add<soft_check_button>(std::move(text));
    toggle->set_name(name);
    toggle->set_wrapped(true);
    toggle->set_align(Align::left);
    toggle->set_least(0, 56);
    toggle->set_on(on);
    toggle->toggled.connect(this, std::move(change));
    return toggle;
}

Slider* landscape_menu::_slider(const char* name, double from, double to, double step, double value, Told change) {
    auto* slider = _beside_caption<Slider>(name, SLIDER);
    slider->set_range(from, to);
    slider->set_step(step);
    slider->set_value(value);
    slider->changed.connect(this, std::move(change));
    return slider;
}

DropDown* landscape_menu::_choice(const char* name, const std::vector<std::string>& entries, int selected,
                                  std::function<void(int)> change) {
    auto* choice = _beside_caption<DropDown>(name, SLIDER);
    for (const std::string& entry : entries)
        choice->add_entry(entry);
    choice->select(selected);
    choice->changed.connect(this, std::move(change));
    return choice;
}

soft_button* landscape_menu::_button(const char* name, std::string text, std::function<void()> press) {
    auto* button = concept_layout::button(*_page, std::move(text), std::move(press));
    button->set_name(name);
    button->set_least(BUTTON, 56);
    button->set_fill(Fill::start, Fill::whole);
    return button;
}

void landscape_menu::_factor(const char* key, const char* title, runtime_settings::Bounds bounds) {
    constexpr double STEP = 0.05;
    const auto words = [title](double now) {
        return worded("%s · %d %%", title, static_cast<int>(std::lround(now * 100)));
    };
    const double value = runtime_settings::setting(key).real();
    soft_label* caption = _caption(words(value));
    _slider(key, bounds.least, bounds.most, STEP, value, [this, key, caption, words](double now) {
        caption->set_text(words(now));
        _late->change(key, now);
    });
}
