// The twenty ranks, and who stands at the top just now.
#include "Data/Models/arena_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/Arena/arena_tab.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;
using namespace arena_layout;

namespace {

constexpr Colour WARM = rgb(0x7a5520, 0.4f);
constexpr double RANKS = 1.9, LADDER = 1;
constexpr double EMBLEM = 96, SMALL = 32, PLATE = 190, EDGE = 4;

class rank_plate : public Panel {
public:
    explicit rank_plate(const Value& rank) : _id(rank["id"].whole()) {
        set_stretch(1);
        _glow = add<Shade>(WARM, false);
        _glow->set_pointer(Pointer::ignores);
        _glow->fill_parent(EDGE);
        auto* column = add<Column>();
        column->set_gap(0);
        _emblem = arena_layout::picture(*column, arena_model::emblem(_id), EMBLEM);
        _emblem->set_fill(Fill::center, Fill::center);
        _name = concept_layout::text(*column, rank["name"].text(), 22);
        const std::string from = _id == 1 ? "старт" : std::to_string(rank["from"].whole());
        concept_layout::text(*column, worded("%d · %s", _id, from), 18, MUTED)->set_align(Align::center);
        _name->set_align(Align::center);
        // On a phone the longest of them is too wide for larger letters: so none has them.
        _name->set_fitting({.maximum = safe_layout::phone() ? 16 : 22, .minimum = 16, .words = true});
    }

    void light(int64_t own) {
        set_style(box(PANEL, own == _id ? BRIGHT : BORDER, 4, 8));
        _glow->set_visible(own == _id);
        _emblem->set_own_tint(_id > own ? Colour(0.62f, 0.62f, 0.62f) : Colour());
        community_layout::tint(*_name, own == _id ? BRIGHT : TEXT);
    }

private:
    const int64_t _id;
    Shade* _glow;
    Art* _emblem;
    soft_label* _name;
};

class fighter_row : public Row {
public:
    fighter_row() {
        _place = add(label("", 22, MUTED));
        _place->set_least(PLACE, 0);
        _place->set_align(Align::right);
        _emblem = arena_layout::picture(*this, "", SMALL);
        _name = add(label("", 22));
        _name->set_most_lines(1);
        _name->set_stretch(1);
        _rating = add(label("", 22));
    }

    void show(const Value& row) {
        _place->set_text(worded("%d.", row["place"].whole()));
        _emblem->set_picture(community_layout::load(arena_model::emblem(row["rank"].whole(1))));
        _name->set_text(row["name"].text());
        _name->set_tooltip(row["name"].text());
        community_layout::tint(*_name, row["me"].boolean() ? BRIGHT : TEXT);
        _rating->set_text(std::to_string(row["rating"].whole()));
    }

private:
    static constexpr double PLACE = 34;

    soft_label *_place, *_name, *_rating;
    Art* _emblem;
};

class ranks_page : public arena_tab {
public:
    using arena_tab::arena_tab;

    void refresh() override {
        const int64_t own = screen.record()["rank"].whole(1);
        if (own == _own)
            return;
        _own = own;
        for (rank_plate* plate : _plates)
            plate->light(own);
        if (own <= std::ssize(_plates))
            _scroll->show(_plates[own - 1]);
    }
    void ask() override { screen.act("arena_ladder"); }

protected:
    void assemble() override {
        _scroll = concept_layout::hinted_scroll(*concept_layout::panel(*this, RANKS));
        auto* grid = _scroll->add<Grid>();
        grid->set_column_width(PLATE, 2, 4);
        grid->set_even(true);
        grid->set_gaps(8, 8);
        for (const Value& rank : arena_model::ranks().items())
            _plates.push_back(grid->add<rank_plate>(rank));
        Column* column = concept_layout::panel(*this, LADDER);
        community_layout::heading(*column, "ЛУЧШИЕ БОЙЦЫ", "", safe_layout::phone() ? 24 : 28);
        _nobody = concept_layout::text(*column, "Пока никто не сыграл рейтинговый бой.", 22, MUTED);
        _ladder = concept_layout::hinted_scroll(*column)->add<ShownList>();
        _ladder->set_gaps(0, 6);
        if (screen.service)
            screen.service->response.connect(this, [this](const Value& answer) {
                if (answer["arena_ladder"].is_list())
                    _show(answer["arena_ladder"]);
            });
    }

private:
    void _show(const Value& ladder) {
        _nobody->set_visible(ladder.empty());
        _ladder->show(
            ladder, [](const Value& row) { return std::to_string(row["place"].whole()); },
            [](const Value&) { return make<fighter_row>(); },
            [](fighter_row& shown, const Value& row) { shown.show(row); });
    }

    int64_t _own = 0;
    Scroll* _scroll = nullptr;
    std::vector<rank_plate*> _plates;
    soft_label* _nobody = nullptr;
    ShownList* _ladder = nullptr;
};

}

Held<arena_tab> arena_tabs::ranks(landscape_arena& screen) {
    return make<ranks_page>(screen);
}
