/*
 * Builds the popup in which a player marks things from `inventory` and sets how many of each to
 * offer. The marks live in `selected`, a record of quantities by `instance_id`; the rows are drawn
 * from it, so a choice outlasts a change of category. A press on a row goes through _choose(), an
 * edited number goes straight into `selected`, and _confirm() turns the record into the list that
 * `confirmed` carries. Both values must be filled in before assemble() runs, because the filter
 * and the first rows are built from them there.
 */
#include "Systems/Online/Trade/trade_picker.h"

#include <algorithm>
#include <vector>

#include "Data/Models/item_catalog.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/number_field.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/online_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

// In front of the trade itself.
constexpr int NUMBER = 28;
constexpr Size WANTED{1080, 760};
using social_limits::TRADED_STACKS;
constexpr Size ICON{44, 50};
constexpr double FIELD = 170, FIELD_ON_PHONE = 220;
constexpr double HEIGHT = 84, HEIGHT_ON_PHONE = 66;

struct Category {
    std::string_view id;
    const char* title;
};
constexpr Category CATEGORIES[] = {
    {"weapons", "Оружие"},      {"ammo", "Патроны"},       {"armor", "Броня"},      {"clothing", "Одежда"},
    {"clothes", "Одежда"},      {"food", "Еда"},           {"drinks", "Напитки"},   {"junk", "Материалы"},
    {"medicine", "Медицина"},   {"medical", "Медицина"},   {"trophies", "Трофеи"},  {"equipment", "Снаряжение"},
    {"transport", "Транспорт"}, {"devices", "Устройства"}, {"boosters", "Бустеры"}, {"fuel", "Топливо"},
    {"other", "Прочее"},
};

// A definition without a category falls under "other", so its thing can still be filtered.
std::string category_of(const Value& item) {
    return item_catalog::definition_of(item)["category"].text("other");
}

// An id missing from CATEGORIES is shown as it stands, so a category new to the definitions still
// gets a readable entry in the filter.
std::string title_of(const std::string& category) {
    const auto* found = std::ranges::find(CATEGORIES, category, &Category::id);
    return found == std::end(CATEGORIES) ? category : found->title;
}

// A thing to press, and beside it how many.
class choice_row : public Row {
public:
    // The row starts with the whole stack: for 30 rounds the field runs from 1 to 30 and shows 30.
    // Without a quantity the stack counts as 1, and the field is then disabled, as there is
    // nothing to set.
    explicit choice_row(const Value& item) : most(item["quantity"].whole(1)) {
        set_gap(10);
        thing = add<soft_button>();
        thing->set_name("Offer_" + item["instance_id"].text());
        thing->override("most_width", 0.0);
        thing->set_stretch(1);
        thing->set_least(0, safe_layout::phone() ? HEIGHT_ON_PHONE : HEIGHT);
        auto* row = thing->add<Row>();
        // The mark, the icon and the name lie inside the button; they let the pointer through so
        // that a press on them reaches it.
        row->set_pointer(Pointer::ignores);
        _mark = row->add(FieldTheme::label("", 24, FieldTheme::GOLD));
        _mark->set_fill(Fill::start, Fill::center);
        Control* icon = row->add(concept_layout::icon(item, ICON));
        icon->set_fill(Fill::start, Fill::center);
        online_layout::plain(*icon);
        const std::string state = online_layout::state(item);
        auto* name = concept_layout::text(
            *row, item_catalog::definition_of(item)["name"].text("Предмет") + (state.empty() ? "" : "\n" + state), 20);
        name->set_fill(Fill::whole, Fill::center);
        name->set_most_lines(2);
        auto number = make<NumberField>(1, most);
        number->set_step_width(online_layout::step_width());
        count = add(std::move(number));
        count->set_name("Count_" + item["instance_id"].text());
        count->set_fill(Fill::end, Fill::center);
        count->set_least(safe_layout::phone() ? FIELD_ON_PHONE : FIELD, 0);
        count->set_value(most);
        count->set_enabled(most > 1);
    }

    // Draws the mark and stores nothing; callers pass what `selected` says, so a choice that was
    // refused stays "○".
    void show(bool chosen) {
        FieldTheme::selection(*thing, chosen);
        _mark->set_text(chosen ? "✓" : "○");
    }

    const int64_t most;
    soft_button* thing;
    NumberField* count;

private:
    soft_label* _mark;
};

}

trade_picker::trade_picker() : Popup(NUMBER) {
    set_name("TradePicker");
    set_shade(rgb(0, 0.6f));
}

// The order matters: _show() uses `_list`, `_nothing` and `_count`, so it is called last, when all
// three exist.
void trade_picker::assemble() {
    Column* column = online_layout::window(*this, WANTED);
    auto* head = column->add<Row>();
    auto* texts = head->add<Column>();
    texts->set_gap(0);
    texts->set_stretch(1);
    texts->add(FieldTheme::label("ПРЕДМЕТЫ ДЛЯ ОБМЕНА", 30, FieldTheme::GOLD))->set_most_lines(1);
    concept_layout::text(*texts, "Персональные и квестовые предметы передать нельзя.", 18, FieldTheme::MUTED);
    _add_filter(*head);

    auto* listed = concept_layout::hinted_scroll(*column)->add<Column>();
    _list = listed->add<ShownList>();
    _list->set_gaps(0, 8);
    _nothing = concept_layout::text(*listed, "Нет доступных предметов в этой категории.", 20, FieldTheme::MUTED);

    auto* foot = column->add<Row>();
    _count = concept_layout::text(*foot, "", 18);
    _count->set_fill(Fill::whole, Fill::center);
    const auto answer = [&](const char* name, const char* caption) {
        auto* button = foot->add<soft_button>(caption);
        button->set_name(name);
        online_layout::action(*button, safe_layout::phone() ? 200 : 240);
        return button;
    };
    auto* yes = answer("PickerConfirm", "ПОДТВЕРДИТЬ");
    FieldTheme::primary(*yes);
    yes->pressed.connect(this, &trade_picker::_confirm);
    answer("PickerCancel", "ОТМЕНА")->pressed.connect(this, [this] { dismiss(); });
    _show();
}

// The entries of the drop-down and `ids` run in parallel, with "" at 0 for no filter. Things of
// the categories food, ammo, food give "", "food", "ammo": the order of first appearance, without
// duplicates. Choosing entry 2 then means "ammo".
void trade_picker::_add_filter(Control& parent) {
    std::vector<std::string> ids = {""};
    for (const Value& item : inventory.items())
        if (const std::string id = category_of(item); std::ranges::find(ids, id) == ids.end())
            ids.push_back(id);
    auto* filter = parent.add<DropDown>();
    filter->set_name("PickerFilter");
    filter->set_fill(Fill::end, Fill::center);
    for (const std::string& id : ids)
        filter->add_entry(id.empty() ? "Все категории" : title_of(id));
    filter->select(0);
    // Connected after select(0), so that setting the first entry can't run _show() while `_list`
    // is still null. `ids` is captured by copy because the handler outlives this method.
    filter->changed.connect(this, [this, ids](int chosen) {
        _category = ids[static_cast<size_t>(chosen)];
        _show();
    });
}

// Filters the inventory and hands the result to the list together with a key, a function that
// makes a row and one that refreshes its mark. A new row for a thing already chosen takes over the
// stored quantity, so the number survives a visit to another category.
void trade_picker::_show() {
    Value shown = Value::list();
    for (const Value& item : inventory.items())
        if (_category.empty() || category_of(item) == _category)
            shown.add(item);
    _nothing->set_visible(shown.empty());
    _list->show(
        shown, [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto row = make<choice_row>(item);
            const std::string id = item["instance_id"].text();
            if (selected.has(id))
                row->count->set_value(selected[id].whole());
            // The number is read from the field at the press, not when the row was made. The mark
            // is then taken from `selected` again, since _choose() may have refused at the limit.
            row->thing->pressed.connect(this, [this, id, its = &*row] {
                _choose(id, !selected.has(id), its->count->value());
                its->show(selected.has(id));
            });
            // A number changed on a row that isn't chosen is not stored; it stays in the field
            // until a press on the row picks it up.
            row->count->value_changed.connect(this, [this, id](int64_t count) {
                if (selected.has(id))
                    selected.set(id, count);
            });
            return row;
        },
        [this](choice_row& row, const Value& item) { row.show(selected.has(item["instance_id"].view())); });
    _show_count();
}

// At the limit a further choice is ignored, while taking one away still works. Were TRADED_STACKS
// 10, the tenth stack would pass at size 9, and the eleventh would meet size 10 and change
// nothing.
void trade_picker::_choose(const std::string& instance, bool on, int64_t quantity) {
    if (!on)
        selected.remove(instance);
    else if (selected.size() < TRADED_STACKS)
        selected.set(instance, quantity);
    _show_count();
}

void trade_picker::_show_count() {
    _count->set_text(worded("Выбрано: %d / %d стаков · количество справа", selected.size(), TRADED_STACKS));
}

void trade_picker::_confirm() {
    // What is typed counts, whether or not the field was left.
    for (const Value& item : inventory.items())
        if (Control* row = _list->row(item["instance_id"].text()))
            static_cast<choice_row*>(row)->count->commit();
    // Committing a field can change `selected` through value_changed, so the result is put
    // together after that loop.
    Value stacks = Value::list();
    // Goes through `selected` and not through the rows, so things chosen under another category
    // are included. With nothing chosen an empty list is emitted, which still counts as a
    // confirmation.
    for (const Entry& one : selected.entries())
        stacks.add(Value::record({{"instance_id", one.name()}, {"quantity", one.value}}));
    confirmed.emit(stacks);
}
