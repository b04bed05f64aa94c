#include "Systems/Landscape/device_header.h"

#include "Data/Models/geometry.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/server_time.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Interface/surface.h"
#include "Systems/Menu/release.h"
#include "Systems/UI/currency_display.h"
#include "Systems/UI/level_badge.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour PREMIUM = rgb(0xefc35f);
constexpr Colour CLOCK = rgb(0xf6e8c8);
constexpr double GAP = 10;
constexpr double SYMBOL = 28;
// So many digits have a place where there is little room.
constexpr int FEW_CELLS = 4;
constexpr double DIGIT = 15;
constexpr double SHORT_NAME = 60;

struct Money {
    const char* name;
    const char* symbol;
    const char* key;
    int cells;
};
// In the order of `Currency`.
constexpr Money MONEY[] = {
    {"CurrencyPlaque", "ruble", "rubles", 8}, {"ZpsPlaque", "zps", "zps", 6}, {"TokenPlaque", "", "tokens", 6}};

}

device_header::device_header() {
    set_name("ConceptHeader");
    set_least(0, 56);
    const auto material = FieldTheme::header_material(6);
    steel_look look = material->look();
    look.kit_shade = {0.46f, 0.46f, 0.44f};
    material->set_look(look);
    set_style(material);

    _row = add<Row>();
    _row->set_gap(GAP);
    _back = _row->add<soft_button>("НАЗАД");
    _back->set_name("VovezevBack");
    _back->set_least(112, 44);
    _back->set_fill(Fill::whole, Fill::center);
    _back->pressed.connect(this, [this] { back_pressed.emit(); });
    _app = _row->add(even_art());
    _app->set_name("VovezevAppIcon");
    _app->set_least(44, 44);
    _portrait = _row->add(FieldTheme::texture("character", {40, 40}));

    auto* identity = _row->add<Column>();
    identity->set_gap(-4);
    identity->set_align(Fill::center);
    identity->set_stretch(1);
    auto* first = identity->add<Row>();
    first->set_gap(8);
    // Pressed, it tells what premium time gives.
    auto* press = first->add<soft_button>();
    press->set_name("NicknamePremium");
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
        press->override(state, Style(std::make_shared<EmptyStyle>()));
    press->set_stretch(1);
    press->pressed.connect(this, [this] { name_pressed.emit(); });
    name = press->add(FieldTheme::label("", 23));
    name->override("font", FieldTheme::TITLE_FONT);
    name->set_most_lines(1);
    _premium = first->add(FieldTheme::label("PREMIUM", 14, PREMIUM));
    _where = identity->add(FieldTheme::label("", 15, FieldTheme::MUTED));
    _where->set_most_lines(1);

    for (const Currency currency : {Currency::zps, Currency::tokens, Currency::rubles})
        _add_counter(currency);

    auto* rank = _row->add<Row>();
    rank->set_name("PlayerRank");
    rank->set_gap(6);
    _rank = rank->add(FieldTheme::label("Ур.", 21, FieldTheme::GOLD));
    _level = rank->add<level_badge>();
    _level->set_name("HeaderLevelBadge");
    _level->set_least(90, 50);
    _clock = _row->add(FieldTheme::label("00:00", 30, CLOCK));
    _clock->set_name("VovezevClock");
    window_slot = _row->add<Row>();
    window_slot->set_name("WindowControls");
    window_slot->set_gap(8);
    // How wide digits must be to be read is known only once the whole device has its new size.
    WindowSurface::current()->window_resized.connect(this, [this] { defer([this] { relayout(); }); });
}

void device_header::_add_counter(Currency currency) {
    const Money& money = MONEY[static_cast<size_t>(currency)];
    auto* plaque = _row->add<Panel>();
    plaque->set_name(money.name);
    plaque->set_fill(Fill::whole, Fill::center);
    plaque->set_style(FieldTheme::button_material(FieldTheme::PANEL, FieldTheme::GOLD, 7, 3));
    auto* row = plaque->add<Row>();
    row->set_gap(6);
    if (*money.symbol)
        row->add(FieldTheme::texture(money.symbol, {SYMBOL, SYMBOL}));
    else
        row->add(even_art(Picture::load("Data/Art/Retro/ui/arena/token.png")))->set_least(SYMBOL, SYMBOL);
    auto* display = row->add<currency_display>(currency, money.cells);
    _counters.push_back({display, money.key, money.cells});
}

// So that name and place are read as a whole, whatever says least gives way: portrait and version, then places without
// a digit, the app's picture, at last the mark of premium time, which the name's gold tells, too. On nearly square
// glass there would be no name at all: clock and tokens go as well.
void device_header::fit(double width) {
    const auto set_cells = [this](bool few) {
        for (const Counter& counter : _counters) {
            const int cells = few ? std::min(counter.cells, FEW_CELLS) : counter.cells;
            const int places = std::max(cells, static_cast<int>(std::to_string(counter.display->value()).size()));
            counter.display->set_cells(cells);
            counter.display->set_least(std::max(places * DIGIT + 8, counter.display->legible_width(places)), 38);
        }
    };
    const bool premium = premium_model::active(_profile);
    for (int given = 0; given < 7; given++) {
        _portrait->set_visible(given < 1);
        _tells_version = given < 1;
        set_cells(given >= 2);
        _app->set_visible(_has_app && given < 3);
        _rank->set_visible(given < 2);
        _premium->set_visible(premium && given < 4);
        _clock->set_visible(given < 5);
        for (const Counter& counter : _counters)
            counter.display->above<Panel>()->set_visible(given < 6 || counter.key != std::string_view("tokens"));
        _write_place();
        const double left = width - _row->width_needed();
        if (left >= std::max(name->width_wanted(), _where->width_wanted()) + GAP || (given == 4 && left >= SHORT_NAME))
            break;
    }
}

void device_header::update_profile(const Value& profile) {
    const Value before = std::exchange(_profile, profile);
    const auto is_new = [&](std::string_view key) { return before.empty() || !same(before[key], profile[key]); };
    name->set_text(profile["display_name"].text());
    name->set_tooltip(profile["display_name"].text());
    for (const Counter& counter : _counters)
        if (is_new(counter.key)) {
            counter.display->set_value(profile[counter.key].whole());
            relayout();
        }
    _level->set_level(static_cast<int>(profile["level"].whole(1)));
    name->override("font_color", premium_model::active(profile) ? PREMIUM : FieldTheme::TEXT);
    if (is_new("travel") || is_new("workshop")) {
        const Value& map = travel_model::map_definition(profile["travel"]["map_id"].view());
        _place = geometry::camp_id(profile).empty() ? map["name"].text(profile["location"].text()) : "Лагерь";
        _write_place();
    }
}

void device_header::_write_place() {
    const std::string& version = release::version();
    _where->set_text(!_tells_version || version.empty() ? _place : version + " · " + _place);
}

void device_header::tick() {
    _clock->set_text(world_clock::caption(server_time(_profile)));
    // Its digits aren't equally wide, and what stands beside it shall not jump.
    _clock->set_least(_clock->width_needed(), 0);
}

void device_header::show_page(const Picture& icon, std::string title) {
    _back->set_tooltip(std::move(title));
    _has_app = icon.exists();
    _app->set_picture(icon);
    _app->set_visible(_has_app);
}
