#include "Systems/Online/Arena/arena_gear_view.h"

#include <algorithm>

#include "Data/Models/arena_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/Arena/arena_price.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Figures/retro_portrait.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr double SETS = 1, SHOWCASE = 1.75;
constexpr double EMBLEM = 64, EMBLEM_ON_PHONE = 40, ICON = 64, TILE = 360;
constexpr Size WELL{190, 250}, WELL_ON_PHONE{130, 180}, GLINTS{130, 200};
constexpr int SPARKS = 22;
// In this order one dresses.
constexpr std::string_view SLOT_ORDER[] = {"primary_weapon", "head", "face", "chest", "armor", "hands", "legs", "feet"};

Colour accent_of(const Value& set) {
    return Colour::from_hex(set["accent"].text());
}

std::ptrdiff_t place_of(const Value& piece) {
    const std::string slot = item_catalog::peek(piece[0].view())["slots"][0].text();
    const auto* found = std::ranges::find(SLOT_ORDER, std::string_view(slot));
    return found == std::end(SLOT_ORDER) ? -1 : found - SLOT_ORDER;
}

class set_row : public soft_button {
public:
    explicit set_row(const Value& set) : _set(set) {
        set_name("ArenaSet_" + set["id"].text());
        override("most_width", 0.0);
        set_stretch(1);
        auto* row = add<Row>();
        row->set_pointer(Pointer::ignores);
        _emblem =
            arena_layout::picture(*row, arena_model::emblem_of(set), safe_layout::phone() ? EMBLEM_ON_PHONE : EMBLEM);
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        _name = texts->add(label(set["name"].text(), 26));
        _name->set_most_lines(1);
        _line = concept_layout::text(*texts, "", 20);
    }

    void show(const Value& profile, bool chosen, bool open) {
        list_row(*this, chosen);
        const int64_t owned = arena_model::owned_count(profile, _set);
        const auto pieces = static_cast<int64_t>(_set["pieces"].size());
        _emblem->set_own_tint(open ? Colour() : Colour(0.55f, 0.55f, 0.55f));
        community_layout::tint(*_name, open ? accent_of(_set) : MUTED);
        _line->set_text(worded("ур. %d%s · %d/%d", _set["level"].whole(),
                               _set["rank"].whole() > 0 ? " · «Легенда»" : "", owned, pieces));
        community_layout::tint(*_line, owned == pieces ? GREEN : MUTED);
    }

private:
    const Value _set;
    Art* _emblem;
    soft_label *_name, *_line;
};

class piece_tile : public Panel {
public:
    piece_tile(const Value& piece, std::function<void()> buy) : _id(piece[0].text()), _price(piece[1].whole()) {
        set_stretch(1);
        set_style(box(PANEL, BORDER, 4, 8));
        auto* row = add<Row>();
        auto* icon = row->add(concept_layout::icon(item_catalog::make_instance(_id, "showcase_" + _id), {ICON, ICON}));
        icon->set_fill(Fill::start, Fill::center);
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        const Value& kind = item_catalog::peek(_id);
        concept_layout::text(*texts, kind["name"].text(_id), 20);
        std::string worth;
        for (const auto& [key, title] : {std::pair("resilience", "Стойкость "), std::pair("power", "Натиск ")})
            if (const double value = kind["pvp"][key].real(); value > 0)
                worth += (worth.empty() ? "" : " · ") + (title + arena_model::percent(value));
        concept_layout::text(*texts, worth, 18, GREEN);
        _buy = row->add<arena_price>(_price, std::move(buy));
        _buy->set_name("ArenaBuy_" + _id);
    }

    void show(const Value& profile, int64_t tokens, bool open) {
        const bool owned = arena_model::owns(profile, _id);
        _buy->show(!owned && open && tokens >= _price, owned);
    }

private:
    const std::string _id;
    const int64_t _price;
    arena_price* _buy;
};

}

arena_gear_view::arena_gear_view() {
    set_name("ArenaGear");
    set_gap(8);
    set_stretch(1, 1);
}

void arena_gear_view::assemble() {
    _sets = concept_layout::hinted_scroll(*concept_layout::panel(*this, SETS))->add<ShownList>();
    _sets->set_gaps(0, 6);
    auto* showcase = concept_layout::hinted_scroll(*concept_layout::panel(*this, SHOWCASE))->add<Column>();
    showcase->set_gap(10);
    auto* head = showcase->add<Row>();
    auto* well = head->add<Panel>();
    well->set_style(slot_material(4, true));
    well->set_least(safe_layout::phone() ? WELL_ON_PHONE : WELL);
    well->set_fill(Fill::start, Fill::start);
    _well = well;
    _figure = well->add<retro_portrait>();
    _figure->fill_parent({6, 6, 6, 6});
    auto* texts = head->add<Column>();
    texts->set_gap(4);
    texts->set_stretch(1);
    _name = concept_layout::text(*texts, "", 36);
    _needs = concept_layout::text(*texts, "", 22);
    _worth = concept_layout::text(*texts, "", 22, GREEN);
    _pieces = showcase->add<ShownList>();
    _pieces->set_column_width(TILE, 1, 2);
    _pieces->set_even(true);
    _pieces->set_gaps(8, 8);
    concept_layout::text(*showcase,
                         "Стойкость гасит урон игроков, Натиск усиливает ваш урон по игрокам. Против монстров набор "
                         "чуть слабее обычной экипировки своего уровня. Вещи привязаны к персонажу.",
                         18, MUTED);
}

void arena_gear_view::show(const Value& profile, int64_t tokens, int64_t peak) {
    _profile = profile;
    _tokens = tokens;
    _peak = peak;
    if (_chosen.empty()) {
        // The best that he can have, or what he will have first.
        _chosen = arena_model::gear()[0]["id"].text();
        for (const Value& set : arena_model::gear().items())
            if (_is_open(set))
                _chosen = set["id"].text();
    }
    _show_sets();
    _show_chosen();
}

bool arena_gear_view::_is_open(const Value& set) const {
    return !arena_model::refuses(set, _profile["level"].whole(1), _peak);
}

void arena_gear_view::_show_sets() {
    _sets->show(
        arena_model::gear(), [](const Value& set) { return set["id"].text(); },
        [this](const Value& set) {
            auto row = make<set_row>(set);
            row->pressed.connect(this, [this, id = set["id"].text()] {
                _chosen = id;
                _show_sets();
                _show_chosen();
                _pieces->above<Scroll>()->set_offset({});
            });
            return row;
        },
        [this](set_row& row, const Value& set) { row.show(_profile, set["id"].view() == _chosen, _is_open(set)); });
}

void arena_gear_view::_show_chosen() {
    const Value set = arena_model::gear_set(_chosen);
    const bool open = _is_open(set);
    const int64_t rank = set["rank"].whole();
    _name->set_text(set["name"].text());
    community_layout::tint(*_name, accent_of(set));
    _needs->set_text(worded("С %d уровня", set["level"].whole()) +
                     (rank > 0 ? worded(" · звание «%s»", arena_model::rank(rank)["name"].text()) : ""));
    community_layout::tint(*_needs, open ? TEXT : arena_layout::RED);
    const arena_model::Pvp worth = arena_model::set_pvp(set);
    _worth->set_text(worded("Весь набор против игроков: Стойкость %s, Натиск %s",
                            arena_model::percent(worth.resilience), arena_model::percent(worth.power)));
    if (_worn != _chosen)
        _show_worn(set);
    std::vector<Value> pieces;
    for (const Value& piece : set["pieces"].items())
        pieces.push_back(piece);
    std::ranges::stable_sort(pieces, {}, place_of);
    Value sorted = Value::list();
    for (const Value& piece : pieces)
        sorted.add(piece);
    _pieces->show(
        sorted, [](const Value& piece) { return piece[0].text(); },
        [this](const Value& piece) {
            return make<piece_tile>(piece, [this, piece] {
                buy_requested.emit(piece[0].text(), item_catalog::peek(piece[0].view())["name"].text(piece[0].text()),
                                   piece[1].whole());
            });
        },
        [this, open](piece_tile& tile, const Value&) { tile.show(_profile, _tokens, open); });
}

void arena_gear_view::_show_worn(const Value& set) {
    _worn = _chosen;
    Value equipment = Value::record();
    for (const Value& piece : set["pieces"].items())
        for (const Value& slot : item_catalog::peek(piece[0].view())["slots"].items())
            equipment.set(slot.view(), item_catalog::make_instance(piece[0].view(), "showcase_" + piece[0].text()));
    _figure->configure(equipment);
    const Colour accent = accent_of(set);
    _figure->set_material(pvp_fx::glow_material(accent, pvp_fx::drawn_accent(set["pieces"][0][0].view())));
    if (_sparks)
        _sparks->free_later();
    Sparks* sparks = _well->add(pvp_fx::sparks(accent, SPARKS));
    sparks->anchor({{0.5, 0.5, 0.5, 0.5}, {-GLINTS.x / 2, -GLINTS.y / 2, GLINTS.x / 2, GLINTS.y / 2}});
    _sparks = sparks;
}
