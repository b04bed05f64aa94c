#include "Systems/Crafting/landscape_professions.h"

#include <algorithm>
#include <utility>

#include "Data/Models/profession_model.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Systems/Crafting/landscape_bench.h"
#include "Systems/Crafting/landscape_craft.h"
#include "Systems/Crafting/profession_page.h"
#include "Systems/Crafting/profession_sign.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr std::string_view CAMP = "camp", ALL = "all";
constexpr double SIGN = 96, CARD = 420;
constexpr const char* BEGINNER =
    "Работа по профессии идёт только за станком: своим в убежище, а на ранге «Ученик» и у учителя в столице. Можно "
    "изучить две профессии. Учитель берёт плату и учит у себя в столице; отказ от профессии забывает её уровень, "
    "таланты и рецепты, вещи остаются.";
constexpr const char* ACCOMPLISHED =
    "Изучены две профессии. Чтобы взять другую, откажитесь от одной из них на её вкладке.";

std::vector<std::string> tabs_of(const Value& profile) {
    std::vector<std::string> tabs;
    for (const char* profession : profession_model::ORDER)
        if (!profession_model::active(profile, profession).empty() &&
            shelter_model::bench_here(profile, profession) > 0)
            tabs.emplace_back(profession);
    tabs.emplace_back(CAMP);
    tabs.emplace_back(ALL);
    return tabs;
}

std::string caption(const std::string& tab) {
    return text::upper(tab == CAMP  ? "Походное ремесло"
                       : tab == ALL ? "Все профессии"
                                    : profession_model::definition(tab)["name"].text(tab));
}

std::string teachers(std::string_view profession) {
    std::string all;
    for (const Value& teacher : profession_model::teachers(profession).items())
        all += (all.empty() ? "" : ", ") + worded("%s (%s)", teacher["name"].text(), teacher["place"].text());
    return "Учителя: " + all;
}

}

void landscape_professions::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    auto* heading = whole->add<Row>();
    heading->set_gap(24);
    _heading = heading;
    // On a phone the tabs need all the room.
    if (!safe_layout::phone())
        heading->add<Margin>(Sides{16, 0, 0, 0})->add(label("ПРОФЕССИИ", 45, GOLD));
    auto* tabs = heading->add<Row>();
    tabs->set_gap(8);
    tabs->set_stretch(1);
    tabs->set_fill(Fill::whole, Fill::center);
    _tabs = tabs;
    _content = whole->add<Margin>();
    _content->set_stretch(1, 1);
    _show();
}

void landscape_professions::_show() {
    const std::vector<std::string> tabs = tabs_of(profile);
    if (std::ranges::find(tabs, tab) == tabs.end())
        tab = tabs.front();
    if (_bench_open != tab)
        _bench_open.clear();
    if (tabs != _shown_tabs || tab != _shown_tab)
        _show_tabs(tabs);
    device_page* wanted = _wanted_page();
    for (Node* node : _content->children()) {
        const bool seen = node == wanted || (!wanted && node == _overview);
        node->set_visible(seen);
        node->set_switched_off(!seen);
    }
    // On a phone the bench needs all the room; its own button leads back.
    _heading->set_visible(_bench_open.empty() || !safe_layout::phone());
    if (wanted)
        wanted->update_profile(profile);
}

void landscape_professions::_show_tabs(const std::vector<std::string>& tabs) {
    _shown_tabs = tabs;
    _shown_tab = tab;
    _tabs->clear();
    for (const std::string& id : tabs) {
        auto* button = concept_layout::button(*_tabs, caption(id), [this, id] {
            tab = id;
            _show();
        });
        button->set_name("Tab_" + id);
        button->set_stretch(1);
        button->override("most_width", 0.0);
        selection(*button, id == tab);
    }
}

template <class Page>
Page* landscape_professions::_listen(Page* page) {
    page->action_requested.connect(this, [this, page](const std::string& action, const Value& payload) {
        _asking = page;
        action_requested.emit(action, payload);
    });
    return page;
}

// Null for the overview, which is no page.
device_page* landscape_professions::_wanted_page() {
    const auto made = [this](auto page) {
        page->profile = profile;
        return _listen(_content->add(std::move(page)));
    };
    if (tab == ALL) {
        _add_overview();
        return nullptr;
    }
    if (tab == CAMP) {
        if (!_camp) {
            auto page = make<landscape_craft>();
            page->heading_visible = false;
            _camp = made(std::move(page));
        }
        return _camp;
    }
    if (!_bench_open.empty()) {
        if (_bench && _bench->profession() != tab)
            std::exchange(_bench, nullptr)->free_later();
        if (!_bench) {
            _bench = made(make<landscape_bench>(tab));
            _bench->closed.connect(this, [this] {
                _bench_open.clear();
                _show();
            });
        }
        return _bench;
    }
    if (_profession && _profession->profession() != tab)
        std::exchange(_profession, nullptr)->free_later();
    if (!_profession) {
        _profession = made(make<profession_page>(tab));
        _profession->bench_requested.connect(this, [this] {
            _bench_open = tab;
            _show();
        });
    }
    return _profession;
}

void landscape_professions::_add_overview() {
    if (_overview)
        _overview->free_later();
    auto* plate = concept_layout::panel(*_content);
    _overview = static_cast<Control*>(plate->parent());
    auto* column = concept_layout::hinted_scroll(*plate)->add<Column>();
    concept_layout::text(*column, profession_model::can_learn_more(profile) ? BEGINNER : ACCOMPLISHED, 24);
    auto* cards = column->add<Grid>();
    cards->set_column_width(CARD, 2, 3);
    cards->set_even(true);
    cards->set_gaps(8, 8);
    for (const char* id : profession_model::ORDER) {
        const Value& definition = profession_model::definition(id);
        const bool own = !profession_model::active(profile, id).empty();
        auto* card = cards->add<Panel>();
        card->set_stretch(1);
        card->set_style(header_material(12));
        auto* row = card->add<Row>();
        row->add(profession_sign(id, SIGN))->set_fill(Fill::start, Fill::start);
        auto* texts = row->add<Column>();
        texts->set_gap(4);
        texts->set_stretch(1);
        concept_layout::text(*texts, definition["name"].text(id) + (own ? " · изучена" : ""), 30, own ? GREEN : GOLD);
        concept_layout::text(*texts, definition["description"].text(), 20);
        concept_layout::text(*texts, teachers(id), 20, MUTED);
    }
}

void landscape_professions::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (!_content)
        return;
    // The overview only tells what was learnt.
    if (tab != ALL || changed("professions") || tabs_of(profile) != _shown_tabs)
        _show();
}

void landscape_professions::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    for (device_page* page : std::initializer_list<device_page*>{_camp, _profession, _bench})
        if (page)
            page->set_busy(now_busy);
}

void landscape_professions::request_ended(const std::string& action, int number, const request_failure* refusal) {
    if (_asking)
        _asking->request_ended(action, number, refusal);
}
