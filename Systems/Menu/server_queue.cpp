#include "Systems/Menu/server_queue.h"

#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Interface/series.h"
#include "Systems/Menu/admission_canvas.h"
#include "Systems/Menu/admission_style.h"

using namespace admission_style;

namespace {

constexpr const char* NOTE = "Не закрывайте игру: когда подойдёт ваша очередь, вход произойдёт сам.";

soft_label* add_line(Control& plate, std::string text, int points, const Colour& colour, const char* name = "") {
    auto* line = plate.add(label(std::move(text), points, colour));
    line->set_name(name);
    line->set_align(Align::center);
    line->set_wrapped(true);
    return line;
}

}

server_queue::server_queue() : Popup(0) {
    constexpr double WIDTH = 760, BUTTON_WIDTH = 360;
    set_name("ServerQueue");
    set_shade(rgb(0, 0.72f));
    auto* room = add<admission_canvas>()->add<Margin>(Sides{16, 8, 16, 8});
    auto* plate = room->add<Panel>();
    plate->set_name("QueuePlate");
    plate->set_style(metal("panel", false, {32, 20, 32, 22}));
    plate->set_wanted_width(WIDTH);
    plate->set_fill(Fill::center, Fill::center);

    auto* column = plate->add<Column>();
    column->set_gap(8);
    add_line(*column, "ОЧЕРЕДЬ НА ВХОД", 40, TEXT);
    _world = add_line(*column, "", BODY, MUTED);
    _place = add_line(*column, "—", safe_layout::phone() ? 64 : 96, BRASS, "QueuePlace");
    _total = add_line(*column, "", BODY, TEXT, "QueueTotal");
    _seats = add_line(*column, "", BODY, MUTED);
    _wait = add_line(*column, "", BODY, MUTED, "QueueWait");
    _note = add_line(*column, NOTE, BODY, MUTED);
    auto* leave = column->add(admission_style::button("ВЫЙТИ ИЗ ОЧЕРЕДИ"));
    leave->set_name("LeaveQueue");
    leave->set_wanted_width(BUTTON_WIDTH);
    leave->set_fill(Fill::center, Fill::whole);
    leave->pressed.connect(this, [this] { leave_requested.emit(); });
}

void server_queue::show_state(std::string world, const Value& state) {
    const int64_t place = state["position"].whole();
    _world->set_text(std::move(world));
    _place->set_text(worded("%d", place));
    _total->set_text(worded("ваше место в очереди из %d", std::max(place, state["total"].whole())));
    _seats->set_text(worded("В мире сейчас %d из %d", state["online"].whole(), state["capacity"].whole()));
    _wait->set_text(caption(state["wait_seconds"]));
    _note->set_text(NOTE);
}

void server_queue::show_offline() {
    _note->set_text("Нет связи с сервером. Место в очереди держится недолго, повторяем…");
}

std::string server_queue::caption(const Value& wait) {
    constexpr int TWO_HOURS = 120;
    if (!wait.is_number())
        return "Считаем время ожидания…";
    const double minutes = std::ceil(wait.real() / 60);
    if (minutes <= 1)
        return "Ждать примерно: меньше минуты";
    if (minutes < TWO_HOURS)
        return worded("Ждать примерно: %d мин", minutes);
    return worded("Ждать примерно: %d ч", std::ceil(minutes / 60));
}
