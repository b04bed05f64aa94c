/*
 * Builds one workshop row and keeps it in step with the profile and the running job. The
 * constructor lays out icon, facts and cost once. Afterwards `show_materials` settles whether the
 * player can afford the recipe, and `show_job` uses that answer to switch the button, and swaps
 * the facts for the progress veil. The row starts no work itself: it emits `pressed`, and the same
 * button stands for beginning and cancelling. `filled_icon` stays outside the unnamed namespace
 * because the header declares a class of that name.
 */
#include "Systems/Crafting/craft_row.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Systems/Crafting/craft_process.h"
#include "Systems/Crafting/running_job.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/cost_line.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

// While the thing is made, its ground fills between the shadow and the glow.
class filled_icon : public item_icon {
public:
    explicit filled_icon(const Value& definition) : item_icon(definition) {}

    void fill(double progress) {
        // `show_job` calls this in each frame, so an unchanged share must not cost a redraw.
        if (progress == _progress)
            return;
        _progress = progress;
        _fill.set("progress", progress);
        redraw();
    }

protected:
    void draw(Canvas& canvas) override {
        // One shadow serves all these icons, while `_fill` belongs to its icon, since the progress
        // differs.
        static const Material shadow("item_ground_shadow");
        for (const Material* layer : {&shadow, static_cast<const Material*>(&_fill)}) {
            const Canvas::Scope scope(canvas);
            canvas.set_material(*layer);
            canvas.rect(middle(), layer == &shadow ? rgb(0) : Colour());
        }
        // Last, so that the base class draws over both layers.
        item_icon::draw(canvas);
    }

private:
    double _progress = 0;
    Material _fill = Material("craft_fill");
};

namespace {

constexpr Size PICTURE{130, 160};
constexpr double PROCESS = 112, BUTTON = 72, SIDE = 210;
// A phone shows little more than one row at once: there it is low, and the button stands above what the work takes.
constexpr Size PICTURE_ON_PHONE{100, 110};
constexpr double PROCESS_ON_PHONE = 76;
constexpr Colour READY = rgb(0x94af83);

Colour rarity_of(const Value& definition) {
    // A thing without a rarity counts as common; `TEXT` is the fallback colour.
    return Colour::from_hex(item_catalog::rarity(definition["rarity"].text("common"))["color"].text(), TEXT);
}

std::string facts(const Value& recipe) {
    const std::string time =
        worded("Время: %d сек. · Ур. %d", recipe["seconds"].whole(), recipe["required_level"].whole(1));
    const int64_t experience = recipe["first_craft_xp"].whole();
    // Without experience for the first piece the second line is left out.
    return experience == 0 ? time : time + worded("\nПервое изготовление: %d опыта", experience);
}

}

craft_row::craft_row(const Value& recipe) : _recipe(recipe) {
    const std::string id = recipe["id"].text();
    const Value& definition = item_catalog::peek(recipe["item_id"].view());
    set_name("Recipe_" + id);
    set_style(header_material(12));
    auto* row = add<Row>();
    row->set_gap(14);
    _icon = row->add<filled_icon>(definition);
    const bool phone = safe_layout::phone();
    _icon->set_least(phone ? PICTURE_ON_PHONE : PICTURE);
    _icon->set_fill(Fill::start, Fill::center);

    auto* middle = row->add<Column>();
    middle->set_gap(6);
    middle->set_stretch(1);
    auto* head = middle->add<Row>();
    auto* name = head->add(label(definition["name"].text(id), 30, rarity_of(definition)));
    name->set_wrapped(true);
    name->set_stretch(1);
    auto* process = middle->add<Margin>();
    process->set_least(0, phone ? PROCESS_ON_PHONE : PROCESS);
    process->set_stretch(1, 1);
    // Both lie in the same `Margin`, one over the other; `show_job` decides which is seen.
    _facts = process->add(_make_facts());
    _veil = process->add(_make_veil());
    // On a phone the button shares the line with the name and shrinks to a question mark;
    // elsewhere it stands below the facts.
    Control& foot = phone ? static_cast<Control&>(*head) : *middle;
    auto* about = concept_layout::button(foot, phone ? "?" : "О ПРЕДМЕТЕ", [this] { asked.emit(); });
    about->set_tooltip("О предмете");
    about->set_fill(Fill::start, phone ? Fill::start : Fill::end);

    auto* side = row->add<Column>();
    side->set_gap(8);
    side->set_least(SIDE, 0);
    _cost = side->add<cost_line>(cost_line::WORKSHOP);
    _cost->set_stretch(1, 1);
    // Place 0 puts it above the cost, place 1 below.
    _button = side->insert(phone ? 0 : 1, make<soft_button>());
    _button->set_name("Craft_" + id);
    _button->set_least(BUTTON, BUTTON);
    _button->set_fill(Fill::end, Fill::end);
    _button->pressed.connect(this, [this] { pressed.emit(); });
}

Held<Column> craft_row::_make_facts() {
    auto column = make<Column>();
    column->set_gap(4);
    const Value& definition = item_catalog::peek(_recipe["item_id"].view());
    auto* description = concept_layout::text(*column, definition["description"].text(), 20, MUTED);
    description->set_most_lines(safe_layout::phone() ? 1 : 2);
    // The shown text is held to one or two lines; the tooltip has the whole.
    description->set_tooltip(definition["description"].text());
    concept_layout::text(*column, facts(_recipe), 20);
    return column;
}

Held<craft_process> craft_row::_make_veil() {
    auto veil = make<craft_process>();
    // Hidden until `show_job` finds this recipe's job active.
    veil->set_visible(false);
    auto* column = veil->add<Column>();
    column->set_gap(0);
    column->set_align(Fill::center);
    _phase = column->add(label("", 20, MUTED));
    _phase->set_align(Align::center);
    _timer = column->add(label("", 45, GOLD));
    _timer->set_align(Align::center);
    return veil;
}

void craft_row::show_materials(const Value& profile) {
    _cost->show(profile, _recipe["ingredients"]);
    // Kept for `show_job`. It starts as false, so the button can't begin work before the materials
    // were shown once.
    _enough = _cost->enough() && profile["level"].whole(1) >= _recipe["required_level"].whole(1);
}

void craft_row::show_job(const running_job& job, double progress, bool busy) {
    const bool own = job.record()["recipe"] == _recipe["id"], working = job.working();
    const bool cancel = own && job.cancellable();
    const std::string name = item_catalog::peek(_recipe["item_id"].view())["name"].text();
    // The hint differs between the two uses of the button, so it also tells whether the icon has
    // to change. Both are set at that change and not in each frame.
    if (const std::string hint = (cancel ? "Отменить: " : "Создать: ") + name; hint != _button->tooltip()) {
        _button->set_tooltip(hint);
        _button->set_icon(icon(cancel ? "craft_cancel" : "craft"), 40);
    }
    // Cancelling asks for no materials; beginning needs them, and that no job is being worked at.
    // While another recipe's job runs, `cancel` is false and `working` true, so the button is off.
    _button->set_enabled(!busy && (cancel || (!working && _enough)));
    // Finished work keeps the veil until `ready_until`, so the player can see that it is done.
    const bool active = own && (working || job.now() < job.record()["ready_until"].real());
    _veil->set_visible(active);
    _facts->set_opacity(active ? 0 : 1);
    _icon->fill(active ? progress : 0);
    if (!active)
        return;
    _veil->set_progress(progress);
    _veil->set_working(working);
    _phase->set_text(working ? "СБОРКА" : "ЗАВЕРШЕНО");
    _timer->set_text(working ? worded("00:%02d", job.seconds_left()) : "ГОТОВО");
    _timer->override("font_color", working ? GOLD : READY);
}
