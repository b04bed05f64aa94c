// Words in every dress.
#include <array>

#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/rich_text.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/text_table.h"
#include "Tools/gallery/page.h"

namespace {

constexpr const char* STORY =
    "Путник, стой! Дальше только болото, туман и те, кто не послушал. Если всё-таки пойдёшь, держись вешек и не "
    "верь огням: ни один из них не горит для тебя.";

// A text in a frame that shows how much room it has.
Panel* framed(Control& parent) {
    // Equal stretch gives the frames in a row equal shares, so the texts can be compared.
    auto* panel = parent.add<Panel>();
    panel->set_stretch(1);
    return panel;
}

}

void show_texts(Column& page) {
    auto* wrapped = row_of(*section(page, "По словам; не больше двух строк; одна строка"));
    // 0 sets no limit to the lines. Only the last case, 1, also turns wrapping off.
    for (const int lines : {0, 2, 1}) {
        auto* label = framed(*wrapped)->add<Label>(STORY);
        label->set_wrapped(lines != 1);
        label->set_most_lines(lines);
    }
    auto* aligned = row_of(*section(page, "Выравнивание"));
    int index = 0;
    for (const Align across : {Align::left, Align::center, Align::right}) {
        auto* label = framed(*aligned)->add<Label>("Нож охотничий\n850 ₽");
        // The text has two lines, and the height of 90 leaves room around them; without spare
        // height the vertical placing couldn't be seen.
        label->set_least(0, 90);
        // index grows after use, so left goes with Fill value 1, center with 2 and right with 3.
        // Three labels show both directions at once, but this leans on the numeric order of Fill.
        label->set_align(across, static_cast<Fill>(1 + index++));
    }
    auto* dressed = row_of(*section(page, "Обводка, тень, цвет, прозрачность"));
    // Gives each label the same size of 30 and returns it, so that each line below adds only the
    // one thing it shows.
    const auto styled = [dressed](const char* text) {
        auto* label = dressed->add<Label>(text);
        label->override("font_size", 30.0);
        return label;
    };
    auto* outlined = styled("Обводка");
    outlined->override("outline_size", 3.0);
    auto* shadowed = styled("Тень");
    shadowed->override("shadow_color", rgb(0, 0.7f));
    shadowed->override("shadow_x", 2.0);
    shadowed->override("shadow_y", 2.0);
    styled("Золото")->override("font_color", rgb(0xd0ad69));
    styled("Полупрозрачный")->set_opacity(0.4);
    // Parts above 1 brighten: red and green are multiplied by 1.5 and 1.4, while blue is lowered
    // to 0.7.
    styled("Ярче белого")->set_tint({1.5f, 1.4f, 0.7f, 1});

    auto* coloured = section(page, "Цвета внутри текста; текст игрока разметкой не становится");
    coloured->add<RichText>(
        "Награда: [color=#d0ad69]1 250 ₽[/color], [color=#91b66c]+15 к репутации вольных[/color] "
        "и "
        "место у костра. Осталось [color=#c8553d]меньше часа[/color]: потом караван уйдёт.");
    auto* spoken = coloured->add<RichText>();
    // Pieces carry their colour beside the text, so brackets typed by a player stay letters. The
    // string given to the RichText above is read for markup instead. Empty braces leave the second
    // piece without a colour of its own.
    spoken->set_pieces({{"Волк:  ", rgb(0xd0ad69)}, {"[color=#ff0000]а так можно?[/color] Нет, так нельзя.", {}}});
}

void show_fonts(Column& page) {
    struct Face {
        const char* name;
        std::array<double, 4> sizes;
    };
    // Pixel fonts are sharp at whole multiples of their own size.
    constexpr std::array TIERS = {24.0, 30.0, 45.0, 60.0};
    // Four sizes for each face fill the four columns of the grid below, so each face gets one row.
    // The pixel faces have their own sizes: multiples of 15 for the first and of 10 for the
    // compact one.
    constexpr Face FACES[] = {{"TverdynCaption", TIERS},
                              {"OswaldBody", TIERS},
                              {"CondensedHeading", TIERS},
                              {"TverdynPixel", {15, 30, 45, 60}},
                              {"TverdynPixelCompact", {20, 30, 40, 60}}};
    auto* sizes = section(page, "Четыре размера")->add<Grid>(4);
    sizes->set_gaps(24, 4);
    for (const Face& face : FACES)
        for (const double size : face.sizes) {
            // The larger the letters, the shorter the sample, to keep the columns narrow: 30 shows
            // the phrase, 45 the time and 60 only the number.
            auto* label = sizes->add<Label>(size < 40 ? "Съешь ещё этих булок" : size < 50 ? "Выброс: 12:40" : "№ 5");
            label->override("font", gallery_font(face.name));
            label->override("font_size", size);
        }
    auto* signs =
        section(page, "Знаки: чего нет в шрифте, берётся из запасного")
            ->add<Label>(
                "→ ← ↑ ↓ ★ ☆ ✓ ✕ ● ○ ◆ ▂ ▄ ▆ █ ₽ № × − — – … « » ‹ › · ＋ ⌖ ⌫ ▾ ▸ ↻ ─ "
                "°");
    signs->override("font_size", 30.0);
    auto* small = row_of(*section(page, "Мелко: 12, 15, 18, 20"));
    for (const double size : {12.0, 15.0, 18.0, 20.0})
        small->add<Label>("Пропускная способность")->override("font_size", size);
    auto* cases = section(page, "Буквы");
    // ё is written in its place after е, because in Unicode it lies outside the run from а to я.
    // The line below shows whether upper() handles it too.
    const std::string letters = "абвгдеёжзийклмнопрстуфхцчшщъыьэюя";
    cases->add<Label>(letters + "  0123456789");
    cases->add<Label>(text::upper(letters));
}

void show_chat(Column& page) {
    note(page, "Мышь выделяет, Ctrl+C копирует. Три столбца: последний занимает остальное.");
    struct Said {
        const char* who;
        const char* what;
        unsigned colour;
    };
    constexpr Said SAID[] = {
        {"Волк", "Кто на заставу? Караван через десять минут.", 0xd0ad69},
        {"Тихая", "Я. Только патроны заберу из схрона.", 0x94b6c1},
        {"Старый Механик",
         "Меняю дрель на ременную передачу, можно с доплатой. Пишите письмом, в чате не отвечаю, "
         "потому что руки в масле, а телефон один.",
         0xa5ba78},
        {"Волк", "Механик, дрель твоя ещё в том году сгорела :)", 0xd0ad69},
        {"Сурок", "[color=#ff0000]ВНИМАНИЕ[/color] продаю нож", 0xcda079},
        {"Тихая", "Выброс через двадцать минут, не засиживайтесь.", 0x94b6c1},
    };
    auto* frame = page.add<Panel>();
    auto* scroll = frame->add<Scroll>();
    // A fixed least height, so that the table has a window to scroll in.
    scroll->set_least(0, 460);
    auto* table = scroll->add<TextTable>();
    std::vector<TextTable::Row> rows;
    // Six sayings go round three times to make 18 rows, with times from 12:10 to 12:27.
    for (int i = 0; i < 18; i++) {
        const Said& said = SAID[i % 6];
        rows.push_back({{worded("12:%02d", 10 + i), rgb(0x8f8d82)},
                        {std::string(said.who) + ":", rgb(said.colour)},
                        {said.what, rgb(0xd6d2c4)}});
    }
    table->set_rows(std::move(rows));
    // A selection needs a mouse, so in poses the whole table is selected by itself, deferred until
    // the page is built.
    if (gallery_poses())
        table->defer([table] { table->select_all(); });
}
