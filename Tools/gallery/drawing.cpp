// What the canvas draws, and what lies over or under it.
#include <array>

#include "Platform/Core/number.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/layer.h"
#include "Platform/Interface/panel.h"
#include "Tools/gallery/page.h"

namespace {

constexpr Colour BRASS = rgb(0xc29a45), STEEL = rgb(0x6f8796), RUST = rgb(0xa6553a), MOSS = rgb(0x6f8a4c);

// A square of its own for each drawing, with a name below.
void sketch(Grid& grid, const char* name, std::function<void(Canvas&, Size)> paint) {
    auto* whole = grid.add<Column>();
    whole->set_gap(4);
    auto* panel = whole->add<Panel>();
    auto* drawing = panel->add<Drawing>(std::move(paint));
    drawing->set_least(0, 150);
    note(*whole, name);
}

Grid* sketches(Column& page, int columns) {
    auto* grid = page.add<Grid>(columns);
    grid->set_even(true);
    return grid;
}

std::vector<Point> star(Point center, double radius) {
    std::vector<Point> points;
    for (int i = 0; i < 10; i++)
        points.push_back(center + Point{0, -radius * (i % 2 ? 0.45 : 1)}.turned(i * TAU / 10));
    return points;
}

}

void show_shapes(Column& page) {
    auto* grid = sketches(page, 4);
    sketch(*grid, "Линии от 1 до 9", [](Canvas& canvas, Size size) {
        for (int i = 0; i < 5; i++)
            canvas.line({10, 15 + i * 28.0}, {size.x - 10, 5 + i * 30.0}, STEEL, 1 + i * 2);
    });
    sketch(*grid, "Ломаная с острыми углами", [](Canvas& canvas, Size size) {
        const std::array zigzag = {Point{10, 130}, Point{size.x * 0.3, 20}, Point{size.x * 0.45, 120},
                                   Point{size.x * 0.7, 30}, Point{size.x - 10, 130}};
        canvas.lines(zigzag, BRASS, 5);
    });
    sketch(*grid, "Круг, кольцо, дуга", [](Canvas& canvas, Size size) {
        canvas.disc({size.x * 0.2, 75}, 40, RUST);
        canvas.ring({size.x * 0.5, 75}, 40, STEEL, 4);
        canvas.arc({size.x * 0.8, 75}, 40, -PI / 2, PI, BRASS, 8);
    });
    sketch(*grid, "Прямоугольники и рамки", [](Canvas& canvas, Size size) {
        canvas.rect({10, 10, size.x / 2 - 20, 130}, MOSS);
        canvas.outline({size.x / 2, 10, size.x / 2 - 10, 130}, BRASS, 1);
        canvas.outline({size.x / 2 + 12, 22, size.x / 2 - 34, 106}, BRASS, 4);
    });
    sketch(*grid, "Цвет в каждом углу", [](Canvas& canvas, Size size) {
        canvas.gradient({{}, size}, BRASS, STEEL, RUST.with_alpha(0), MOSS);
    });
    sketch(*grid, "Вогнутые многоугольники", [](Canvas& canvas, Size size) {
        canvas.polygon(star({size.x * 0.3, 75}, 62), BRASS);
        const std::vector<Point> points = star({size.x * 0.75, 75}, 62);
        std::vector<Colour> colours;
        for (size_t i = 0; i < points.size(); i++)
            colours.push_back(i % 2 ? RUST : STEEL);
        canvas.polygon(points, colours);
    });
    sketch(*grid, "Сдвиг, поворот, размер", [](Canvas& canvas, Size size) {
        canvas.shift(size / 2);
        for (int i = 0; i < 6; i++) {
            const Canvas::Scope scope(canvas);
            canvas.turn(i * TAU / 6);
            canvas.scale(1 + i * 0.08, 1);
            canvas.rect({25, -8, 45, 16}, MOSS.mixed(BRASS, static_cast<float>(i) / 5));
        }
    });
    sketch(*grid, "Обрезка, одна в другой", [](Canvas& canvas, Size size) {
        canvas.clip({20, 20, size.x - 40, 110});
        canvas.rect({{}, size}, rgb(0x343941));
        canvas.clip({size.x / 2 - 60, 0, 200, 90});
        canvas.disc({size.x / 2, 75}, 60, RUST);
    });
    sketch(*grid, "Текст, повёрнутый", [](Canvas& canvas, Size size) {
        canvas.shift({size.x / 2, size.y / 2 + 10});
        canvas.turn(-22 * PI / 180);
        canvas.text(gallery_font("CondensedHeading"), 30, {-100, 0}, "СКОРО",
                    {.colour = BRASS, .align = Align::center, .width = 200, .outline = 2});
    });
    sketch(*grid, "Сотни квадратов", [](Canvas& canvas, Size size) {
        for (int i = 0; i < 900; i++)
            canvas.rect({i % 45 * size.x / 45, i / 45 * 7.5, 3, 3}, STEEL.mixed(RUST, static_cast<float>(i % 7) / 6));
    });
}

void show_pictures(Column& page) {
    auto* fits = section(page, "Как картинка лежит в месте 2 : 1")->add<Grid>(5);
    fits->set_even(true);
    struct Way {
        Art::Fit fit;
        const char* name;
    };
    for (const Way& way : {Way{Art::Fit::whole, "целиком"},
                           {Art::Fit::cover, "обрезана"},
                           {Art::Fit::stretch, "растянута"},
                           {Art::Fit::tile, "повторяется"},
                           {Art::Fit::own_size, "своего размера"}}) {
        auto* whole = fits->add<Column>();
        auto* art = whole->add<Panel>()->add<Art>(medkit_picture(), way.fit);
        art->set_least(0, 110);
        art->set_hard(true);
        note(*whole, way.name);
    }
    auto* dyes = section(page, "Резко, мягко, зеркально; цвет, ярче исходного, без цвета")->add<Grid>(6);
    dyes->set_even(true);
    for (int i = 0; i < 6; i++) {
        auto* art = dyes->add<Art>(flask_picture());
        art->set_least(0, 150);
        art->set_hard(i != 1);
        art->set_mirrored(i == 2);
        if (i == 3)
            art->set_tint(rgb(0xff8060));
        if (i == 4)
            art->set_tint({1.8f, 1.8f, 1.4f, 1});
        if (i == 5)
            art->set_saturation(0);
    }
    auto* frames = row_of(*section(page, "Рамка из картинки: углы остаются собой; края растянуты или повторяются"));
    for (const bool tiled : {false, true}) {
        auto* panel = frames->add<Panel>();
        panel->set_stretch(1);
        panel->set_least(0, 130);
        panel->set_style(std::make_shared<PictureStyle>(
            medkit_picture(), Nine{.margins = {3, 5, 3, 4}, .scale = 4, .tiled_across = tiled, .tiled_down = tiled},
            Sides(24), Look{.hard = true}));
    }
}

void show_blending(Column& page) {
    auto* grid = sketches(page, 3);
    struct Way {
        Blend blend;
        const char* name;
    };
    for (const Way& way :
         {Way{Blend::normal, "Обычно"}, {Blend::add, "Свет складывается"}, {Blend::multiply, "Умножение"}})
        sketch(*grid, way.name, [way](Canvas& canvas, Size size) {
            canvas.gradient({{}, size}, rgb(0x20262b), rgb(0x6f8796), rgb(0x6f8796), rgb(0x20262b));
            canvas.text(gallery_font("CondensedHeading"), 45, {10, 95}, "Твердын", rgb(0xd6d2c4));
            canvas.set_blend(way.blend);
            canvas.picture(glow_picture(), {size.x / 2 - 90, -15, 180, 180});
        });
    note(page, "Ребёнок, нарисованный раньше родителя, и обрезанный им");
    auto* panel = page.add<Panel>();
    panel->set_least(0, 170);
    panel->set_style(
        std::make_shared<FlatStyle>(Box{.fill = rgb(0x23252a, 0.6f), .border = BRASS, .border_width = 1}, 12));
    panel->set_clips(true);
    auto* sun = panel->add<Art>(glow_picture(), Art::Fit::stretch);
    sun->set_behind(true);
    sun->put({-60, -60, 260, 260});
    auto* words = panel->add<Label>("Свет за стеклом: он под фоном панели и не выходит за её край");
    words->set_align(Align::center);
}

void show_styles(Column& page) {
    auto* grid = page.add<Grid>(4);
    grid->set_even(true);
    grid->set_gaps(30, 30);
    const auto box = [grid](const char* name, const Box& look) {
        auto* panel = grid->add<Panel>();
        panel->set_least(0, 130);
        panel->set_style(std::make_shared<FlatStyle>(look, 12));
        auto* label = panel->add<Label>(name);
        label->set_align(Align::center);
        label->set_wrapped(true);
    };
    const Colour plate = rgb(0x39434a), edge = rgb(0x8fa3ad);
    box("Край в 1", {.fill = plate, .border = edge, .border_width = 1});
    box("Круглые углы, край в 3", {.fill = plate, .border = edge, .border_width = 3, .radius = 18});
    box("Два угла из четырёх", {.fill = plate, .border = BRASS, .border_width = 2, .radius = {24, 0, 24, 0}});
    box("Толстый левый край", {.fill = plate, .border = BRASS, .border_width = {8, 1, 1, 1}});
    box("Тень вокруг", {.fill = plate, .shadow_size = 14});
    box("Тень сбоку", {.fill = plate, .border = edge, .border_width = 1, .shadow_size = 6, .shadow_offset = {8, 8}});
    box("Только край", {.fill = rgb(0, 0), .border = RUST, .border_width = 2, .radius = 6});
    box("Полупрозрачная",
        {.fill = rgb(0xc29a45, 0.25f), .border = rgb(0xc29a45, 0.5f), .border_width = 4, .radius = 10});
    box("Пилюля", {.fill = MOSS, .radius = 100});
    box("Свечение", {.fill = plate, .radius = 8, .shadow = rgb(0xffb040, 0.8f), .shadow_size = 24});
    for (const bool down : {false, true}) {
        auto* line = grid->add<Separator>(down);
        line->override("line", std::make_shared<LineStyle>(BRASS, 2, down));
        line->set_least(0, 130);
    }
}

void show_layers(Column& page) {
    auto* words = page.add<Label>(
        "Слой с фильтром перерисовывает всё, что лежит под ним: здесь он приглушает цвета и свет. Слой с номером выше "
        "фильтр не трогает, где бы тот ни стоял в дереве.");
    words->set_wrapped(true);
    auto* scene = row_of(page);
    for (const Picture& picture : {medkit_picture(), flask_picture(), glow_picture()}) {
        auto* art = scene->add<Panel>()->add<Art>(picture);
        art->set_least(240, 240);
        art->set_hard(picture.size().x < 100);
    }
    auto* above = page.add<Layer>(20);
    auto* panel = above->add<Panel>();
    panel->put({820, 560, 420, 0});
    panel->add<Label>("Слой 20: в полном цвете")->set_align(Align::center);
    auto* filter = page.add<Layer>(10);
    Material dim("picture_adjust");
    dim.set("saturation", 0.2);
    dim.set("brightness", 0.7);
    filter->set_filter(dim);
    auto* off = page.add<Button>("Фильтр");
    off->set_toggle(true);
    off->set_on(true);
    off->set_fill(Fill::start, Fill::whole);
    off->toggled.connect(filter, [filter](bool on) { filter->set_visible(on); });
}
