#include "Systems/Character/landscape_talents.h"

#include <algorithm>

#include "Data/Models/rows.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"
#include "Platform/Interface/grid.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

namespace {

struct Tree {
    const char* id;
    const char* name;
};
constexpr Tree TREES[] = {{"combat", "Боевая подготовка"}, {"survival", "Выживание"}};

Picture picture_of(const Value& node) {
    constexpr std::string_view SHEET = "Data/Art/Talents/hockey_perks_atlas.png";
    static const Value regions =
        json::read(packaged::text("Data/Art/Talents/atlas_regions.json")).value_or(Value())["regions"];
    if (const std::string own = node["art_path"].text(); !own.empty() && Picture::exists(own))
        return Picture::load(own);
    const Value& part = regions[node["art_cell"].whole(-1)];
    if (part.size() != 4 || !Picture::exists(SHEET))
        return {};
    return Picture::load(SHEET).part({part[0].real(), part[1].real(), part[2].real(), part[3].real()});
}

// As high as it is wide.
class square_card : public soft_button {
protected:
    double least_height(double width) override { return std::max(width, soft_button::least_height(width)); }
};

std::string stars(int64_t rank, int64_t ranks) {
    std::string line;
    for (int64_t i = 0; i < ranks; i++)
        line += i < rank ? "★" : "☆";
    return line;
}

std::string description(const Value& profile, const Value& node) {
    const int64_t rank = talent_model::rank(profile, node["id"].view()), ranks = node["ranks"].whole();
    std::string text = node["description"].text() + worded("\n\nСЕЙЧАС · РАНГ %d / %d\n", rank, ranks) +
                       talent_model::effect_text(node, rank);
    if (rank >= ranks)
        return text + "\n\nВсе ранги изучены.";
    return text + "\n\nСЛЕДУЮЩИЙ РАНГ\n" + talent_model::effect_text(node, rank + 1) +
           worded("\n\nНужно: уровень %d · 1 очко\nДоступно очков: %d", node["rank_levels"][rank].whole(),
                  talent_model::available(profile));
}

}

landscape_talents::landscape_talents() {
    set_name("LandscapeTalents");
}

void landscape_talents::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    auto* heading = whole->add<view_heading>("ШКОЛА ВЫЖИВШЕГО", "wood");
    _points = heading->tools->add(FieldTheme::label("", 22));
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);

    Column* left = concept_layout::panel(*row, 2.25);
    auto* tabs = left->add<Row>();
    for (const Tree& tree : TREES) {
        auto* tab = concept_layout::button(*tabs, tree.name, [this, &tree] { _show_tree(tree.id); });
        tab->set_least(250, 48);
        _tabs.push_back(tab);
    }
    _scroll = concept_layout::hinted_scroll(*left);
    _grid = _scroll->add<Grid>();
    _grid->set_column_width(228, 2, 4);
    _grid->set_even(true);
    _grid->set_gaps(10, 10);

    Column* right = concept_layout::panel(*row);
    static_cast<Control*>(right->parent())->set_least(380, 0);
    auto* details = concept_layout::hinted_scroll(*right)->add<Column>();
    // On a phone the picture leaves the room to what one pays for.
    const bool phone = safe_layout::phone();
    auto* head = details->add<Series>(!phone);
    _picture = head->add(even_art());
    _picture->set_least(phone ? Size{96, 96} : Size{0, 190});
    _name = concept_layout::text(*head, "", 28, FieldTheme::GOLD);
    _text = concept_layout::text(*details, "", 20);
    _learn = concept_layout::button(*right, "", [this] {
        if (!busy())
            action_requested.emit("talent_learn", Value::record({{"talent_id", _selected}}));
    });
    _learn->set_name("LearnTalent");
    concept_layout::compact(*_learn, 318, 52);
    FieldTheme::primary(*_learn);
    _show_tree(TREES[0].id);
}

void landscape_talents::_show_tree(const std::string& tree) {
    _tree = tree;
    _selected.clear();
    _cards.clear();
    _grid->clear();
    _scroll->set_offset({});
    for (size_t i = 0; i < _tabs.size(); i++)
        FieldTheme::selection(*_tabs[i], TREES[i].id == tree);
    for (const Value& node : talent_model::data()["nodes"].items())
        if (node["tree"].view() == tree)
            _add_card(node);
    _refresh();
}

void landscape_talents::_add_card(const Value& node) {
    const std::string id = node["id"].text();
    auto* card = _grid->add<square_card>();
    card->set_name("Talent_" + id);
    card->override("most_width", 0.0);
    card->set_stretch(1);
    card->pressed.connect(this, [this, id] {
        _selected = id;
        _text->above<Scroll>()->set_offset({});
        _refresh();
    });
    auto* column = card->add<Column>();
    column->set_gap(2);
    auto* art = column->add(even_art(picture_of(node)));
    art->set_least(0, 64);
    art->set_stretch(1, 1);
    const auto line = [column](std::string text, int points, const Colour& colour) {
        auto* made = concept_layout::text(*column, std::move(text), points, colour);
        made->set_align(Align::center);
        return made;
    };
    line(node["name"].text(), 20, FieldTheme::TEXT)->set_most_lines(2);
    soft_label* rank = line("", 20, FieldTheme::GOLD);
    _cards.push_back({node, card, art, rank, line("", 16, FieldTheme::MUTED)});
}

void landscape_talents::_refresh() {
    _points->set_text(
        worded("Очки талантов: %d  ·  Вложено: %d", talent_model::available(profile), talent_model::spent(profile)));
    for (const Card& card : _cards) {
        const std::string id = card.node["id"].text();
        const int64_t rank = talent_model::rank(profile, id), ranks = card.node["ranks"].whole();
        card.rank->set_text(stars(rank, ranks));
        card.gate->set_text(rank >= ranks ? "Изучено"
                                          : worded("Следующий ранг · ур. %d", card.node["rank_levels"][rank].whole()));
        const float light = rank > 0 || talent_model::can_learn(profile, card.node) ? 1 : 0.5f;
        card.art->set_own_tint({light, light, light});
        FieldTheme::selection(*card.button, id == _selected);
    }
    _show_selected();
}

void landscape_talents::_show_selected() {
    const Value node = rows::find(talent_model::data()["nodes"], "id", _selected);
    _picture->set_visible(!node.is_null());
    _learn->set_visible(!node.is_null());
    _name->set_text(node.is_null() ? "Выберите карточку таланта" : node["name"].text());
    _text->set_text(node.is_null() ? "" : description(profile, node));
    if (node.is_null())
        return;
    const int64_t rank = talent_model::rank(profile, _selected);
    _picture->set_picture(picture_of(node));
    _learn->set_text(busy()                          ? "Подтверждаем…"
                     : rank >= node["ranks"].whole() ? "Изучено полностью"
                                                     : worded("Изучить ранг %d · 1 очко", rank + 1));
    offer(*_learn, talent_model::can_learn(profile, node) && profile["adventure"]["encounter"].is_null());
}

void landscape_talents::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_learn && (changed("talents") || changed("level") || changed("adventure")))
        _refresh();
}

void landscape_talents::set_busy(bool busy) {
    device_page::set_busy(busy);
    if (_learn)
        _show_selected();
}
