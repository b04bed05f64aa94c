// How things find their place.
#include "Platform/Interface/art.h"
#include "Platform/Interface/aspect.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/flow.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/scaled.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/shown_list.h"
#include "Tools/gallery/page.h"

namespace {

// A named block that shows which room it was given.
Panel* block(Control& parent, std::string text, double width = 0, double height = 0) {
    auto* panel = parent.add<Panel>();
    panel->set_least(width, height);
    auto* label = panel->add<Label>(std::move(text));
    label->set_align(Align::center);
    label->override("font_size", 20.0);
    return panel;
}

}

void show_containers(Column& page) {
    auto* shares = row_of(*section(page, "Строка: 1 : 2 : 1, последний столько, сколько нужно"));
    for (const int ratio : {1, 2, 1, 0})
        block(*shares, ratio ? worded("%d", ratio) : std::string("по содержимому"))->set_stretch(ratio);

    auto* fills = row_of(*section(page, "В своём месте: целиком, в начале, посередине, в конце"));
    for (const Fill fill : {Fill::whole, Fill::start, Fill::center, Fill::end}) {
        auto* slot = fills->add<Panel>();
        slot->set_stretch(1);
        slot->set_least(0, 90);
        block(*slot, "здесь", 0, 30)->set_fill(fill, fill);
    }

    auto* halves = row_of(page);
    auto* grid = section(*halves, "Сетка: столбцы по ширине", 1)->add<Grid>();
    grid->set_column_width(150);
    for (int i = 1; i <= 7; i++)
        block(*grid, worded("№ %d", i));
    auto* flow = section(*halves, "Друг за другом, с переносом", 1)->add<Flow>();
    for (const char* word : {"вода", "бинты", "патроны 5,45", "соль", "консервы", "фильтр к противогазу", "спички"})
        block(*flow, word);

    auto* shapes = row_of(*section(page, "Форма 16 : 9 и 1 : 1; значок на углу"));
    for (const double ratio : {16.0 / 9, 1.0}) {
        auto* aspect = shapes->add<Aspect>(ratio);
        aspect->set_least(ratio * 150, 0);
        auto* inner = block(*aspect, ratio > 1 ? "16 : 9" : "1 : 1");
        auto* badge = inner->add<Shade>(rgb(0xc8553d), false);
        badge->anchor({{1, 0, 1, 0}, {-24, -6, 6, 24}});
    }
}

void show_scrolling(Column& page) {
    note(page, "Колесо крутит внутренний список до конца, а дальше страницу вокруг него.");
    auto* halves = row_of(page);
    auto* outer = halves->add<Scroll>();
    outer->set_stretch(1);
    outer->set_least(0, 560);
    auto* list = outer->add<Column>();
    for (int i = 1; i <= 12; i++) {
        if (i != 2) {
            block(*list, worded("Строка %d", i), 0, 60);
            continue;
        }
        auto* frame = list->add<Panel>();
        auto* inner = frame->add<Scroll>();
        inner->set_least(0, 200);
        auto* rows = inner->add<Column>();
        for (int k = 1; k <= 9; k++)
            block(*rows, worded("Внутри: %d", k));
        if (gallery_poses())
            inner->to_end();
    }
    auto* wide = halves->add<Scroll>();
    wide->set_stretch(1);
    wide->set_bars(Scroll::Bar::always, Scroll::Bar::always);
    auto* map = wide->add<Grid>(8);
    for (int i = 0; i < 64; i++)
        block(*map, worded("%d-%d", i / 8 + 1, i % 8 + 1), 130, 90);
    if (gallery_poses())
        wide->show(map->children()[36] ? static_cast<Control*>(map->children()[36]) : nullptr);
}

void show_scaling(Column& page) {
    note(page, "Увеличено раскладкой: буквы остаются резкими, мышь попадает куда надо.");
    auto* sizes = row_of(page);
    for (const double factor : {0.7, 1.0, 1.4}) {
        auto* scaled = sizes->add<Scaled>(factor);
        scaled->set_fill(Fill::whole, Fill::start);
        auto* panel = scaled->add<Panel>();
        auto* column = panel->add<Column>();
        column->add<Label>(worded("× %.1f", factor))->set_kind("Heading");
        column->add<CheckBox>("Бег")->set_on(true);
        column->add<Slider>()->set_value(0.6);
        column->add<Button>("Готово");
    }
    note(page, "Движение: сдвиг, размер, поворот, прозрачность; место остаётся прежним.");
    auto* moved = row_of(page);
    moved->set_gap(30);
    const auto tile = [moved](const char* text) {
        auto* panel = block(*moved, text, 0, 110);
        panel->set_stretch(1);
        return panel;
    };
    tile("как есть");
    tile("сдвинут")->set_shift({0, 20});
    tile("уменьшен")->set_scale({0.7, 0.7});
    tile("повёрнут")->set_turn(-0.2);
    tile("прозрачен")->set_opacity(0.35);
    auto* grey = tile("без цвета");
    grey->set_saturation(0);
}

void show_rows(Column& page) {
    note(page, "Строка живёт, пока жив её ключ: при любой перестановке она остаётся той же.");
    auto* buttons = row_of(page);
    auto* scroll = page.add<Scroll>();
    scroll->set_stretch(0, 1);
    scroll->set_least(0, 560);
    auto* rows = scroll->add<ShownList>();
    rows->set_gaps(0, 6);
    const auto show = [rows](const Value& bag) {
        rows->show(
            bag, [](const Value& item) { return item["id"].text(); },
            [](const Value& item) {
                auto row = make<Button>(item["name"].text());
                row->set_align(Align::left);
                row->set_icon(item["id"].text() == "water" ? flask_picture() : medkit_picture(), 28);
                return row;
            },
            [](Button& row, const Value& item) {
                row.set_text(worded("%s × %d", item["name"].text(), item["count"].whole()));
            });
    };
    auto bag = std::make_shared<Value>(Value::list());
    struct Item {
        const char* id;
        const char* name;
        int count;
    };
    for (const Item& item : {Item{"bandage", "Бинт", 4},
                             {"water", "Чистая вода", 2},
                             {"medkit", "Полевая аптечка", 1},
                             {"salt", "Соль", 12},
                             {"filter", "Фильтр к противогазу", 3}})
        bag->add(Value::record({{"id", item.id}, {"name", item.name}, {"count", item.count}}));
    show(*bag);
    const auto button = [&](const char* caption, std::function<Value(const Value&)> change) {
        buttons->add<Button>(caption)->pressed.connect(rows, [bag, show, change] {
            *bag = change(*bag);
            show(*bag);
        });
    };
    button("Первый в конец", [](const Value& old) {
        Value fresh = Value::list();
        for (size_t i = 1; i <= old.size(); i++)
            fresh.add(old[i % old.size()]);
        return fresh;
    });
    button("Потратить по одному", [](const Value& old) {
        Value fresh = Value::list();
        for (const Value& item : old.items()) {
            Value less = item;
            less.set("count", item["count"].whole() - 1);
            if (item["count"].whole() > 1)
                fresh.add(less);
        }
        return fresh;
    });
}
