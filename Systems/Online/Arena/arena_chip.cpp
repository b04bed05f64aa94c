#include "Systems/Online/Arena/arena_chip.h"

#include "Data/Models/arena_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scaled.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/UI/cross_button.h"
#include "Systems/UI/middle_plate.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 12;
constexpr double FROM_TOP = 60, ON_PHONE = 1.4, APP = 36, CROSS = 40;

}

arena_chip::arena_chip() : Layer(NUMBER) {
    set_name("ArenaSearchChip");
    set_pointer(Pointer::ignores);
    set_updating(true);
}

Value arena_chip::section(const Value& snapshot) {
    for (const char* part : {"finder", "arena"})
        if (const Value& queue = snapshot[part]["queue"]; !queue.empty())
            return Value::record({{"finder", part == std::string_view("finder")}, {"queue", queue}});
    return {};
}

void arena_chip::assemble() {
    auto* scaled = add<Scaled>(safe_layout::phone() ? ON_PHONE : 1);
    scaled->set_pointer(Pointer::ignores);
    scaled->fill_parent({0, safe_layout::rect().y + FROM_TOP, 0, 0});
    auto* column = scaled->add<Column>();
    column->set_pointer(Pointer::ignores);
    auto* plate = column->add<middle_plate>();
    plate->set_name("ArenaChip");
    plate->set_pointer(Pointer::ignores);
    plate->set_style(FieldTheme::plaque(6));
    plate->set_fill(Fill::center, Fill::start);
    _plate = plate;
    auto* row = plate->add<Row>();
    row->set_pointer(Pointer::ignores);
    row->set_gap(8);
    _app = arena_layout::picture(*row, "", APP);
    _text = row->add(FieldTheme::label("", 21, arena_layout::BRIGHT));
    _text->set_name("ArenaChipText");
    auto* cross = row->add<cross_button>("ArenaChipCancel", "Отменить поиск");
    cross->set_least(CROSS, CROSS);
    cross->set_fill(Fill::center, Fill::center);
    cross->pressed.connect(this,
                           [this] { service->act(_search["finder"].boolean() ? "finder_leave" : "arena_leave"); });
}

void arena_chip::show(const Value& section) {
    _search = section;
    const Value& queue = section["queue"];
    _since = Clock::now() - queue["server_time"].real() + queue["since"].real();
    _app->set_picture(Picture::load(section["finder"].boolean() ? "Data/Art/Retro/ui/os/app_finder.png"
                                                                : "Data/Art/Retro/ui/os/app_arena.png"));
    update(0);
}

void arena_chip::update(double) {
    // The pages of both say it themselves.
    _plate->set_visible(screen->field_active());
    const Value& queue = _search["queue"];
    const std::string waited = arena_model::clock(Clock::now() - _since),
                      mode = arena_model::mode_title(queue["mode"].view());
    _text->set_text(_search["finder"].boolean()
                        ? worded("Группа %d/%d · %s", queue["waiting"].whole(1), queue["need"].whole(5), waited)
                        : (mode.empty() ? "Поиск" : mode) + " · " + waited);
}
