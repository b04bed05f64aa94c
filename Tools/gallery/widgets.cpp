// Frames, stamps, counters, the black market's pictures, and the game's dialogs.
#include "Data/Models/game_data.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/flow.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/coming_soon_stamp.h"
#include "Systems/UI/currency_display.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/field_backdrop.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/level_badge.h"
#include "Systems/UI/market_frame.h"
#include "Systems/UI/music_toggle.h"
#include "Systems/UI/npc_greeting.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/quantity_dialog.h"
#include "Systems/UI/quoted.h"
#include "Systems/UI/temporarily_unavailable.h"
#include "Tools/gallery/page.h"

using namespace FieldTheme;

namespace {

constexpr const char* PORTRAIT = "Data/Art/Merchants/beken.png";

Button* add_tile(Control& parent, const char* icon, const char* caption) {
    auto* tile = parent.add<soft_button>();
    tile->set_least(150, 130);
    auto* column = tile->add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_gap(4);
    column->add(texture(icon, {64, 64}))->set_stretch(0, 1);
    column->add(label(caption))->set_align(Align::center);
    return tile;
}

}

void show_frames(Column& page) {
    auto* tiles = row_of(*section(page, "Плитки: обычная, «Скоро», выключена сервером, недоступна, снова доступна"));
    add_tile(*tiles, "mail", "Почта");
    auto* soon = add_tile(*tiles, "auction", "Рынок");
    soon->set_own_tint({0.55f, 0.55f, 0.55f});
    soon->add<coming_soon_stamp>();
    add_tile(*tiles, "chat", "Чат")->add<temporarily_unavailable>();
    inactive_visual::dim(*add_tile(*tiles, "craft", "Ремесло"), true);
    auto* back = add_tile(*tiles, "map", "Карта");
    inactive_visual::dim(*back, true);
    inactive_visual::dim(*back, false);
    tiles->add<music_toggle>();

    auto* pictures = row_of(*section(page, "Рамы и приветствие"));
    for (const Size size : {Size{110, 146}, Size{210, 280}, Size{300, 400}}) {
        auto* portrait = pictures->add<Art>(Picture::load(PORTRAIT), Art::Fit::cover);
        portrait->set_fill(Fill::start, Fill::start);
        portrait->set_least(size);
        npc_portrait_preview::attach(*portrait, "Бекен");
        if (size.y == 400)
            portrait->add<npc_greeting>("beken");
    }
    auto* plate = pictures->add<Panel>();
    plate->set_least(300, 200);
    art_frame::attach(*plate);
    section(page, "Фон заставки")->add<field_backdrop>()->set_least(600, 200);
}

void show_counters(Column& page) {
    auto* money = page.add<Flow>();
    money->set_gaps(24, 24);
    const auto add = [money](Currency currency, int cells, int64_t value, Size size) {
        auto* display = money->add<currency_display>(currency, cells);
        display->set_value(value);
        display->set_least(size);
    };
    add(Currency::rubles, 8, 125'430, {320, 48});
    add(Currency::zps, 8, 990, {320, 48});
    add(Currency::tokens, 8, 0, {320, 48});
    add(Currency::rubles, 8, 123'456'789, {320, 48});
    add(Currency::rubles, 8, 125'430, {150, 38});
    add(Currency::zps, 6, 4'815, {113, 38});
    add(Currency::tokens, 6, 62, {113, 38});
    for (const Size size : {Size{90, 50}, Size{200, 140}}) {
        auto* badges = section(page, size.x < 100 ? "Уровни" : "Крупно")->add<Flow>();
        for (const int level : {1, 10, 11, 25, 38, 44, 57, 66, 73, 88, 100, 250})
            badges->add<level_badge>(level)->set_least(size);
    }
}

void show_market(Column& page) {
    const auto add = [](Flow& flow, Picture picture) {
        auto* art = flow.add<Art>(std::move(picture));
        art->set_material(even_pixels());
        art->set_least(110, 110);
    };
    auto* goods = section(page, "Товары")->add<Flow>();
    for (const Value& offer : game_data::parsed("black_market.json")["offers"].items())
        add(*goods, black_market_art::product(offer["art"].view()));
    auto* icons = section(page, "Значки")->add<Flow>();
    for (const char* key : {"ruble", "zps", "black_market", "wallet", "map", "premium", "kit0", "kit1", "kit2"})
        add(*icons, black_market_art::icon(key));
    auto* frames = row_of(*section(page, "Рамы по редкости, ценник"));
    for (const int tier : {0, 1, 2, 3}) {
        auto frame = black_market_art::frame(tier);
        frame->set_background(header_material(16));
        auto* panel = frames->add<Panel>();
        panel->set_style(frame);
        panel->set_least(220, 240);
        panel->add(label(worded("Редкость %d", tier), 22, black_market_art::rarity_color(tier)))
            ->set_align(Align::center);
    }
    auto* plank = frames->add<Art>(black_market_art::price_plank());
    plank->set_least(260, 100);
    auto* price = plank->add(label("1 250 ЗПС", 22, GOLD));
    price->set_align(Align::center);
    price->fill_parent();
}

void show_dialog(Column& page) {
    auto* dialog = page.add<detail_dialog>();
    concept_layout::text(*dialog->body,
                         quoted("Автомат «Дедов»") + " пропадёт. Цена разбора: 1 набор инструментов (есть 3).");
    concept_layout::text(*dialog->body, "Детали:", 20, GOLD);
    for (const char* part :
         {"Оружейные детали ×2–3", "Пружинная сталь ×1", "Металлическая пластина ×4", "Изолента ×1", "Гвозди ×6"})
        concept_layout::text(*dialog->body, part);
    dialog->ok->set_text("Удерживайте: разобрать");
    add_opener(page, "Разобрать", [dialog] { dialog->popup("Разбор", 470, 620); });
}

void show_chooser(Column& page) {
    auto* dialog = page.add<detail_dialog>();
    for (const char* name : {"Костёр", "Колодец у сельсовета", "Рюкзак погибшего", "Бекен", "Дверь"})
        concept_layout::button(*dialog->body, name, [] {});
    add_opener(page, "Осмотреться", [dialog] { dialog->popup("С чем взаимодействовать?"); });
}

void show_quantity(Column& page) {
    add_opener(page, "Купить патроны", [&page] {
        auto dialog = make<quantity_dialog>();
        dialog->item = Value::record({{"definition_id", "ammo_rifle"}, {"quantity", 120}});
        dialog->heading = "Покупка на рынке";
        dialog->explanation = "Продавец: Мокрый. Лот снимут через 3 часа.";
        dialog->confirm_text = "Купить";
        dialog->unit_price = 150;
        page.add(std::move(dialog));
    });
}

void show_portrait(Column& page) {
    auto* portrait = page.add<Art>(Picture::load(PORTRAIT));
    portrait->set_least(220, 260);
    portrait->set_fill(Fill::start, Fill::start);
    npc_portrait_preview::attach(*portrait, "Бекен, скупщик из Раздолья");
    if (gallery_poses())
        portrait->defer([portrait] { portrait->child<Button>("InspectNpcPortrait")->click(); });
}
