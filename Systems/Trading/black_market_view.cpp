#include "Systems/Trading/black_market_view.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Data/Models/black_market_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/flow.h"
#include "Platform/Interface/grid.h"
#include "Platform/Scene/timer.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/currency_display.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/market_frame.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

namespace {

struct Shelf {
    const char* id;
    const char* caption;
};
constexpr Shelf SHELVES[] = {{"all", "ВСЁ"},         {"kits", "СНАРЯЖЕНИЕ"}, {"fleet", "ТЕХНИКА"},
                             {"values", "ЦЕННОСТИ"}, {"services", "УСЛУГИ"}, {"gang", "ЛОГОВО"},
                             {"premium", "PREMIUM"}};

constexpr double SMUGGLER = 0.36, NARROWEST = 240, WIDEST = 560;
constexpr Size CARD{216, 222};
constexpr double GAP = 12;
// Seconds from a purchase, and from its answer, until another offer opens.
constexpr double REST = 0.7;
constexpr double LIFTED = 1.12, LIFT_TIME = 0.12;

// After these the purchase is over; all else may have reached the server.
constexpr std::string_view FINAL[] = {"inventory_full", "insufficient_zps", "market_busy",     "currency_limit",
                                      "market_changed", "gang_look_boss",   "gang_look_owned", "gang_not_member",
                                      "market_level",   "market_owned",     "pet_owned"};

struct Refusal {
    std::string_view code;
    const char* caption;
};
constexpr Refusal REFUSALS[] = {{"pet_owned", "УЖЕ ЕСТЬ"},
                                {"market_owned", "УЖЕ ЕСТЬ"},
                                {"gang_not_member", "СНАЧАЛА НУЖНА БАНДА"},
                                {"gang_look_owned", "УЖЕ ЕСТЬ У БАНДЫ"},
                                {"gang_look_boss", "ПОКУПАЕТ БОСС БАНДЫ"}};

// By character.
std::map<std::string, Value>& unsettled() {
    static std::map<std::string, Value> purchases;
    return purchases;
}

int tier_of(const Value& offer) {
    return static_cast<int>(offer["tier"].whole());
}

std::string price_of(const Value& offer) {
    return worded("%d ЗПС", offer["price"].whole());
}

Style framed(int tier, float darkness) {
    auto frame = black_market_art::frame(tier);
    const Colour colour = black_market_art::rarity_color(tier);
    frame->set_background(std::make_shared<FlatStyle>(Box{.fill = rgb(0x14191a, darkness),
                                                          .border = colour.with_alpha(0.5f),
                                                          .border_width = 1,
                                                          .radius = 10,
                                                          .shadow = colour.with_alpha(0.22f),
                                                          .shadow_size = 6}));
    return frame;
}

void add_plank(Control& parent, const Value& offer) {
    auto* plank = parent.add<Control>();
    plank->set_least(0, 40);
    plank->add<Art>(black_market_art::price_plank(), Art::Fit::whole)->fill_parent();
    auto* price = plank->add(label(price_of(offer), 24, GOLD));
    price->set_align(Align::center);
    price->fill_parent();
}

}

void black_market_view::assemble() {
    _purchase.pending = unsettled()[profile["id"].text()];
    auto* row = add<Row>();
    row->set_gap(8);
    _add_smuggler(*row);
    _add_shelves(*row);
    _question = add<detail_dialog>();
    _question->set_name("BlackMarketQuestion");
    _question->cancel->set_text("ОТМЕНА");
    primary(*_question->ok);
    _question->panel->set_style(plaque(24));
    _frame = _question->panel->add<Drawing>();
    _frame->fill_parent();
    _question->confirmed.connect(this, &black_market_view::_buy);
    every(1, [this] { _show(); });
    const std::string wanted = std::exchange(first_shelf, {});
    const bool known = std::ranges::any_of(SHELVES, [&](const Shelf& shelf) { return wanted == shelf.id; });
    _open_shelf(known ? wanted : "all");
    _hear_receipt();
    _show();
}

void black_market_view::_add_smuggler(Control& parent) {
    auto* zone = parent.add<Control>();
    zone->set_clips(true);
    resized.connect(zone, [this, zone] { zone->set_least(std::clamp(SMUGGLER * size().x, NARROWEST, WIDEST), 0); });
    zone->add<large_picture>("Data/Art/BlackMarket/smuggler_pixel.png")->fill_parent();
    zone->add<Drawing>([](Canvas& canvas, Size size) {
            constexpr double TOP = 150, BOTTOM = 250;
            const Colour dark = rgb(0x0b0d0c, 0.9f), clear = rgb(0x0b0d0c, 0);
            canvas.gradient({0, 0, size.x, TOP}, dark, dark, clear, clear);
            canvas.gradient({0, size.y - BOTTOM, size.x, BOTTOM}, clear, clear, dark, dark);
        })
        ->fill_parent();
    auto* words = zone->add<Column>();
    words->set_gap(0);
    words->anchor({{0, 0, 1, 0}, {18, 8, -18, 130}});
    words->add(label("ЧЁРНЫЙ РЫНОК", 45, GOLD));
    concept_layout::text(*words, "«Выбирай. Здесь лишних вопросов не задают».", 24);

    auto* purse = zone->add<Column>();
    purse->set_gap(2);
    // As high as its lines, from below.
    purse->set_fill(Fill::whole, Fill::end);
    purse->anchor({{0, 1, 1, 1}, {18, -12, -18, -12}});
    auto* plates = purse->add<Row>();
    plates->add(texture("zps", {40, 40}));
    _purse = plates->add<currency_display>(Currency::zps);
    _purse->set_least(190, 44);
    auto* terms = concept_layout::text(
        *purse, "1 ЗПС = 1 ₽ · пополнение через администратора", 18);
    _premium = concept_layout::text(*purse, "", 18, MUTED);
    // Larger ones would hide his face on a phone.
    for (Control* line : {terms, _premium})
        line->set_mark(text_scale::CATEGORY, safe_layout::phone() ? "fixed" : "");
}

void black_market_view::_add_shelves(Control& parent) {
    Column* column = concept_layout::panel(parent);
    auto* tabs = column->add<Flow>();
    tabs->set_gaps(8, 8);
    for (const Shelf& shelf : SHELVES) {
        auto* tab = concept_layout::button(*tabs, shelf.caption, [this, id = shelf.id] { _open_shelf(id); });
        if (!safe_layout::phone())
            tab->set_least(std::min(150.0, 32 + 9 * static_cast<double>(text::length(shelf.caption))), 46);
        _tabs.emplace_back(shelf.id, tab);
    }
    _line = concept_layout::text(*column, "Состав и описание — по нажатию на товар.", 20, MUTED);
    status = _line;
    _catalogue = concept_layout::hinted_scroll(*column);
    auto* grid = _catalogue->add<Grid>();
    grid->set_column_width(CARD.x);
    grid->set_even(true);
    grid->set_gaps(GAP, GAP);
    Value offers = black_market_model::data()["offers"];
    offers.sort([](const Value& a, const Value& b) {
        const auto rank = [](const Value& offer) {
            return std::pair(offer["premium"].boolean(), offer["price"].whole());
        };
        return rank(a) < rank(b);
    });
    for (const Value& offer : offers.items())
        _add_card(*grid, offer);
}

void black_market_view::_add_card(Control& parent, const Value& offer) {
    auto* card = parent.add<soft_button>();
    card->set_name("Offer_" + offer["id"].text());
    card->set_least(0, CARD.y);
    const int tier = tier_of(offer);
    const Style calm = framed(tier, 0.72f), pointed = framed(tier, 0.9f);
    for (const char* state : {"normal", "disabled"})
        card->override(state, calm);
    for (const char* state : {"hover", "pressed", "hover_pressed"})
        card->override(state, pointed);
    card->pressed.connect(this, [this, offer] { _ask(offer); });

    auto* column = card->add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_gap(2);
    auto* product = column->add(even_art(black_market_art::product(offer["art"].view())));
    product->set_stretch(1, 1);
    const bool premium = offer["premium"].boolean();
    std::string name = offer["name"].text();
    if (premium)
        name = text::replace(name, " · ", "\n");
    if (offer.has("rubles"))
        name += worded(" · %d ₽", offer["rubles"].whole());
    auto* title = concept_layout::text(*column, name, premium ? 30 : 20, premium ? GOLD : TEXT);
    title->set_align(Align::center);
    title->set_most_lines(2);
    add_plank(*column, offer);
    card->hover_changed.connect(product, [product](bool over) {
        const double scale = over ? LIFTED : 1;
        const float light = over ? 1.2f : 1;
        product->tween()
            .to(product, Control::SCALE, Point{scale, scale}, LIFT_TIME, Curve::back_out)
            .with()
            .to(product, Control::TINT, Colour{light, light, light}, LIFT_TIME);
    });
    _cards.push_back({offer, card});
}

void black_market_view::_open_shelf(const std::string& shelf) {
    constexpr double STEP = 0.018, APPEARS = 0.14;
    for (const auto& [id, tab] : _tabs)
        selection(*tab, id == shelf);
    _catalogue->set_offset({});
    int shown = 0;
    for (const Card& card : _cards) {
        const bool here = shelf == "all" || card.offer["shelf"].view() == shelf;
        card.button->set_visible(here);
        if (!here)
            continue;
        card.button->set_opacity(0);
        card.button->tween().wait(STEP * shown++).to(card.button, Control::OPACITY, 1.0, APPEARS);
    }
}

// --- The question

void black_market_view::_ask(const Value& offer) {
    // Whoever has bought may still be tapping where the button was: below it lies another offer, with a button in the
    // same place. Who presses once a second has looked.
    constexpr double TAPS_ON = 0.7;
    const bool checks = _purchase.pending["offer"] == offer["id"];
    if (const double now = Clock::now(); !checks && now < _rests_until) {
        _rests_until = std::max(_rests_until, now + TAPS_ON);
        return;
    }
    _selected = offer;
    _frame->set_paint([frame = black_market_art::frame(tier_of(offer))](Canvas& canvas, Size size) {
        frame->draw(canvas, {{}, size});
    });
    _question->body->clear();
    _fill_question(offer);
    _show_answer();
    const bool long_one = offer["premium"].boolean() || offer.has("items");
    _question->popup(offer["name"].text(), long_one ? 720 : 630, 940);
}

void black_market_view::_fill_question(const Value& offer) {
    const Value& items = offer["items"];
    const bool premium = offer["premium"].boolean(), is_set = items.size() > 1;
    auto* row = _question->body->add<Row>();
    row->set_gap(24);
    auto* left = row->add<Column>();
    left->set_stretch(1);
    auto* product = left->add(even_art(black_market_art::product(offer["art"].view())));
    product->set_least(0, 270);
    add_plank(*left, offer);
    concept_layout::text(*left, "Личный запас контрабандиста", 20, MUTED)->set_align(Align::center);

    auto* right = row->add<Column>();
    right->set_stretch(1.3);
    const auto say = [right](const std::string& words, int points = 24, const Colour& colour = TEXT) {
        if (!words.empty())
            concept_layout::text(*right, words, points, colour);
    };
    say(premium ? "ПРОПУСК В ПРИВИЛЕГИИ" : "ИЗ ЗАКРЫТОГО ЗАПАСА", 24, black_market_art::rarity_color(tier_of(offer)));
    if (offer.has("pet"))
        say("Питомец сразу появится в окне питомцев. Только на Чёрном рынке.");
    say(offer["description"].text());
    if (premium)
        say(premium_model::description(offer["days"].whole(30)));
    if (is_set)
        say("ВНУТРИ НАБОРА", 24, GOLD);
    if (!items.empty())
        say("Если в рюкзаке нет места, весь набор придёт на почту.");
    if (is_set)
        for (const Value& item : items.items()) {
            const Value definition = item_catalog::definition(item[0].view());
            auto* line = right->add<Row>();
            line->add<item_icon>(definition)->set_least(40, 40);
            const std::string level =
                definition["slots"].empty() ? "" : worded(" · ур. %d", definition["required_level"].whole(1));
            concept_layout::text(*line, worded("%s ×%d%s", definition["name"].text(), item[1].whole(1), level), 22);
        }
}

// What the button of the question says, and whether it can be pressed.
void black_market_view::_show_answer() {
    if (_selected.is_null())
        return;
    const bool pending = !_purchase.pending.is_null(), his = _purchase.pending["offer"] == _selected["id"];
    const char* refusal = black_market_model::purchase_refusal(profile, _selected);
    const std::string_view code = refusal ? refusal : "";
    std::string caption = worded("КУПИТЬ · %s", price_of(_selected));
    if (_purchase.waiting)
        caption = "СЧИТАЕМ ПЛАСТИНЫ…";
    else if (pending)
        caption = "ПРОВЕРИТЬ ПОКУПКУ";
    else if (code == "market_level")
        caption = worded("С %d УРОВНЯ", _selected["level"].whole());
    else if (const auto* found = std::ranges::find(REFUSALS, code, &Refusal::code); found != std::end(REFUSALS))
        caption = found->caption;
    _question->ok->set_text(caption);
    const bool travels = !profile["travel"]["journey"].is_null();
    _question->ok->set_enabled(!busy() && !_purchase.waiting && !travels && (pending ? his : !refusal));
}

// --- Purchases

void black_market_view::_buy() {
    if (_purchase.waiting || (!_purchase.pending.is_null() && _purchase.pending["offer"] != _selected["id"]))
        return;
    _rests_until = Clock::now() + REST;
    const Value sent = _purchase.send(Value::record({{"offer", _selected["id"]}}), black_market_model::state(profile));
    _keep();
    _say("Контрабандист пересчитывает пластины…");
    _show();
    action_requested.emit("black_market_buy", sent);
}

void black_market_view::_keep() {
    unsettled()[profile["id"].text()] = _purchase.pending;
}

void black_market_view::_hear_receipt() {
    const Value state = black_market_model::state(profile);
    if (_purchase.answered(state)) {
        const Value receipt = state["last"];
        _say(receipt["delivery"].view() == "mail" ? "Набор отправлен на почту. Освободите место и заберите вложение."
                                                  : "Сделка состоялась. Покупка ваша.");
        _purchase.settle();
        _question->set_visible(false);
        _rests_until = Clock::now() + REST;
        _celebrate(black_market_model::offer(receipt["offer"].view()));
    } else if (_purchase.outdated(state)) {
        _say("Пластины пересчитаны. Выберите товар заново.");
        _purchase.settle();
    }
    _keep();
}

void black_market_view::_celebrate(const Value& offer) {
    if (game_audio* audio = game_audio::current())
        audio->play("loot", 0);
    const auto flash = [](Control* control, double fades) {
        control->tween()
            .to(control, Control::TINT, Colour{1.8f, 1.8f, 1.8f}, 0.1)
            .to(control, Control::TINT, Colour{1, 1, 1}, fades);
    };
    flash(_purse, 0.4);
    const auto card = std::ranges::find(_cards, offer["id"], [](const Card& one) { return one.offer["id"]; });
    if (card == _cards.end())
        return;
    flash(card->button, 0.45);
    auto* stamp = card->button->add(label("КУПЛЕНО", 45, GOLD));
    stamp->set_align(Align::center);
    stamp->fill_parent();
    stamp->set_turn(-8 * M_PI / 180);
    stamp->set_scale({1.8, 1.8});
    stamp->tween()
        .to(stamp, Control::SCALE, Point{1, 1}, 0.14, Curve::back_out)
        .wait(0.8)
        .to(stamp, Control::OPACITY, 0.0, 0.3)
        .call([stamp] { stamp->free_later(); });
}

void black_market_view::_say(const std::string& words) {
    _line->set_text(words);
}

void black_market_view::_show() {
    _purse->set_value(profile["zps"].whole());
    _premium->set_text(premium_model::remaining(profile, server_time(profile)) +
                       "\nЛюбой срок — одинаковые преимущества.");
    _show_answer();
}

void black_market_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (!_question)
        return;
    _hear_receipt();
    _show();
}

void black_market_view::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    if (_question)
        _show();
}

// How an open purchase stands must stay to be read.
void black_market_view::show_error(const std::string& message) {
    if (_purchase.pending.is_null())
        device_page::show_error(message);
}

void black_market_view::request_ended(const std::string&, int, const request_failure* refusal) {
    _purchase.waiting = false;
    if (refusal) {
        if (std::ranges::find(FINAL, refusal->code) != std::end(FINAL))
            _purchase.settle();
        const bool open = !_purchase.pending.is_null();
        _say(refusal->message + (open ? " Откройте тот же товар, чтобы проверить покупку." : ""));
    }
    _keep();
    _show();
}
