// What the game's own theme makes: boxes, buttons, texts, icons, cards and the pieces of the pixel kit.
#include "Platform/Interface/flow.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/range.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/achievement_frame.h"
#include "Systems/UI/market_frame.h"
#include "Systems/UI/notification_paper.h"
#include "Systems/UI/parchment_style.h"
#include "Systems/UI/pet_find_style.h"
#include "Systems/UI/reward_material.h"
#include "Systems/UI/ui_theme.h"
#include "Tools/gallery/page.h"
#include "Tools/gallery/posed_button.h"

using namespace FieldTheme;

namespace {

Flow* flow_of(Control& parent) {
    auto* flow = parent.add<Flow>();
    flow->set_gaps(14, 14);
    return flow;
}

void add_box(Control& parent, std::string caption, Style style, Size size = {190, 84}) {
    auto* column = parent.add<Column>();
    column->set_gap(4);
    auto* panel = column->add<Panel>();
    panel->set_style(std::move(style));
    panel->set_least(size);
    column->add(label(std::move(caption), 16, MUTED));
}

void add_meter(Control& parent, const Colour& colour, double value) {
    auto* meter = parent.add<Progress>();
    meter->set_least(170, 22);
    meter->override("fill", box(colour, rgb(0, 0), 1, 0));
    meter->set_value(value);
}

template <class Dress>
void add_states(Control& page, const char* caption, Dress dress) {
    auto* row = row_of(*section(page, caption));
    const auto add = [&](const char* state) {
        auto* button = row->add<PosedButton>(state);
        dress(*button);
        return button;
    };
    add("Обычная");
    add("Под курсором")->hovered();
    add("Нажата")->pressed_down();
    add("Недоступна")->set_enabled(false);
}

}

void show_boxes(Column& page) {
    auto* plates = flow_of(*section(page, "Плиты"));
    add_box(*plates, "plaque", plaque());
    add_box(*plates, "header_material", header_material());
    add_box(*plates, "выбранная", box(ACCENT, GOLD));
    add_box(*plates, "красная", box(rgb(0x4a2018), BORDER));
    add_box(*plates, "зелёная", box(rgb(0x14301a), BORDER));
    add_box(*plates, "только край", box(rgb(0, 0), GOLD));
    add_box(*plates, "button_material", button_material(PANEL));

    auto* fields = flow_of(*section(page, "Углублённые, круглая, ячейки"));
    add_box(*fields, "поле", box(rgb(0x111410), BORDER, 4, 0));
    add_box(*fields, "низкое поле", box(rgb(0x111410), BORDER, 4, 0), {190, 34});
    add_box(*fields, "фишка", box(rgb(0x2a2c24), GOLD, 12, 8), {90, 34});
    add_box(*fields, "пустая", slot_material(), {84, 84});
    add_box(*fields, "занятая", slot_material(4, true), {84, 84});
    auto chosen = slot_material(4, true);
    steel_look look = chosen->look();
    look.fill = ACCENT;
    chosen->set_look(look);
    add_box(*fields, "выбрана", chosen, {84, 84});
    add_box(*fields, "дорожка", meter_track(rgb(0x20241c)), {190, 24});

    auto* meters = flow_of(*section(page, "Полосы"));
    for (const unsigned colour : {0xa03028u, 0x4070a0u, 0x91b66cu, 0x6a4a2au, 0xd0ad69u, 0xc08050u})
        add_meter(*meters, rgb(colour), 0.7);
    add_meter(*meters, GREEN, 0.03);
    add_meter(*meters, GREEN, 1);
}

void show_looks(Column& page) {
    add_states(page, "Как в теме", [](Button&) {});
    add_states(page, "primary: главная", [](Button& button) { primary(button); });
    add_states(page, "selection: не выбрана", [](Button& button) { selection(button, false, 10); });
    add_states(page, "selection: выбрана", [](Button& button) { selection(button, true, 10); });
    add_states(page, "list_row: строка списка", [](Button& button) { list_row(button, false, 10); });
    add_states(page, "list_row: выбранная строка", [](Button& button) { list_row(button, true, 10); });
    add_states(page, "button_box: своя заливка", [](Button& button) { button_box(button, rgb(0x4a2018), GOLD); });
    add_states(page, "Вкладка", [](Button& button) { button.set_kind("Tab"); });
    auto* slots = row_of(*section(page, "slot_button: пустая, занятая, выбранная; поиск питомца"));
    for (const bool occupied : {false, true}) {
        auto* slot = slots->add<Button>();
        slot->set_least(84, 84);
        slot_button(*slot, occupied);
    }
    auto* slot = slots->add<Button>();
    slot->set_least(84, 84);
    slot_button(*slot, true);
    selection(*slot, true, 4);
    auto* pet = slots->add<Button>("Найти питомца");
    for (const char* state : {"normal", "hover", "pressed", "disabled"})
        pet->override(state, std::make_shared<pet_find_style>(PANEL));
    pet->set_least(220, 60);
}

void show_labels(Column& page) {
    auto* sizes = section(page, "Размеры: 24, 30, 45, 60");
    for (const int points : {16, 22, 40, 60})
        sizes->add(label("Зона никого не ждёт, № 7 · 1 250 ₽", points));
    auto* colours = row_of(*section(page, "Цвета и тень"));
    colours->add(label("Обычный", 22));
    colours->add(label("Второй план", 22, MUTED));
    colours->add(label("Золото", 22, GOLD));
    colours->add(label("Зелёный", 22, GREEN));
    colours->add(label("Без тени", 22))->set_shadow_strength(0);
    auto* title = colours->add(label("Заголовок", 22));
    title->override("font", TITLE_FONT);
    section(page, "Раздел")->add(section_heading("mail", "Письма с большой земли"));

    auto* tiles = row_of(*section(page, "fit_caption: от крупного к мелкому, по словам, слишком узко"));
    const auto add_tile = [tiles](const char* text, double width, bool words) {
        auto* tile = tiles->add<Panel>();
        tile->set_least(width, 92);
        auto* caption = tile->add(label(text));
        caption->set_align(Align::center);
        fit_caption(*caption, 45, 9, words);
    };
    add_tile("Карта", 210, false);
    add_tile("Репутация", 160, false);
    add_tile("Боевой пропуск", 160, false);
    add_tile("Боевой пропуск", 160, true);
    add_tile("Энциклопедия", 100, true);

    section(page, "На холсте")
        ->add<Drawing>([](Canvas& canvas, Size) {
            draw_text(canvas, BODY_FONT, {0, 34}, "Угроза рядом", Align::left, 0, 22, GOLD);
            draw_outlined(canvas, BODY_FONT, {220, 34}, "Обведено", 22);
            canvas.text(PIXEL_FONT, 15, {400, 34}, "0123456789 ₽ ПИКСЕЛЬ", TEXT);
            canvas.text(PIXEL_FONT, 30, {640, 34}, "0123456789", GOLD);
        })
        ->set_least(0, 44);
    page.add(label(release_label(), 16, MUTED));
}

void show_icons(Column& page) {
    for (const double side : {34.0, 64.0}) {
        auto* icons = flow_of(*section(page, side < 40 ? "34 × 34" : "64 × 64"));
        // clang-format off
        for (const char* id :
             {"character", "stats", "map", "quests", "craft", "phone", "chat", "auction", "mail", "menu", "encyclopedia",
              "settings", "statistics", "inventory", "walk", "reputation", "battle_pass", "achievements", "head", "face",
              "chest", "legs", "feet", "hands", "armor", "backpack", "primary_weapon", "secondary_weapon", "melee",
              "grenade", "device_1", "transport", "pet", "health", "stamina", "hunger", "thirst", "radiation",
              "trade_buy", "trade_sell", "ruble", "zps", "black_market", "premium", "night_vision", "edit_name", "lock",
              "search", "eye_open", "eye_closed", "craft_cancel", "quest_abandon", "overloaded"})
            icons->add(texture(id, {side, side}));
        // clang-format on
    }
}

void show_cards(Column& page) {
    auto* papers = flow_of(*section(page, "Бумага"));
    add_box(*papers, "parchment_style", std::make_shared<parchment_style>(), {260, 150});
    add_box(*papers, "notification_paper", std::make_shared<notification_paper>(), {260, 110});
    auto kit = std::make_shared<notification_paper>();
    kit->use_kit(kit_style::style("notification_plate"));
    add_box(*papers, "notification_paper с деталью", kit, {300, 84});

    auto* rewards = flow_of(*section(page, "reward_material"));
    add_box(*rewards, "обычная", std::make_shared<reward_material>(), {150, 120});
    add_box(*rewards, "доступна",
            std::make_shared<reward_material>(reward_look{.rarity = rgb(0x76b7df), .available = true}), {150, 120});
    add_box(*rewards, "получена", std::make_shared<reward_material>(reward_look{.claimed = true}), {150, 120});
    add_box(*rewards, "премиум", std::make_shared<reward_material>(reward_look{.premium = true}), {150, 120});

    auto* achievements = flow_of(*section(page, "achievement_frame"));
    add_box(*achievements, "не получено", std::make_shared<achievement_frame>(1, false), {150, 130});
    for (const int tier : {1, 2, 3, 4})
        add_box(*achievements, worded("ступень %d", tier), std::make_shared<achievement_frame>(tier, true), {150, 130});
    auto* frames = flow_of(*section(page, "market_frame"));
    for (const int tier : {0, 1, 2, 3}) {
        auto frame = black_market_art::frame(tier);
        frame->set_background(header_material(16));
        add_box(*frames, worded("редкость %d", tier), frame, {150, 130});
    }
}

void show_kit(Column& page) {
    auto* pieces = flow_of(page);
    // clang-format off
    for (const char* piece :
         {"panel_window", "panel_plain", "panel_inset", "panel_header", "panel_row", "tooltip", "button_normal", "button_hover", "button_pressed",
          "button_selected", "button_disabled", "button_primary_normal", "button_primary_hover",
          "button_primary_pressed", "button_primary_disabled", "tab_normal", "tab_hover", "tab_selected", "tab_disabled",
          "slot_empty", "slot_occupied", "slot_hover", "slot_selected", "slot_disabled", "selection_frame",
          "list_row_normal", "list_row_hover", "list_row_selected", "progress_track", "chip_counter", "scroll_track",
          "scroll_grabber_normal", "scroll_grabber_hover", "scroll_grabber_pressed", "keycap", "lineedit_normal",
          "lineedit_focus", "notification_plate", "badge_level", "dialog_portrait_frame"})
        add_box(*pieces, piece, kit_box(piece), {210, 64});
    // clang-format on
}
