#include "Systems/Character/landscape_encyclopedia.h"

#include <algorithm>

#include "Data/Models/field_record.h"
#include "Platform/Core/text.h"
#include "Platform/Scene/tween.h"
#include "Systems/Character/encyclopedia_article.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double SLIDE = 0.28;

const Value& entry_of(const std::string& key) {
    return field_record::catalog()["entries"][key];
}

}

void landscape_encyclopedia::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    whole->add<view_heading>("ЭНЦИКЛОПЕДИЯ СЕКТОРА", "institute");
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);
    Column* frame = concept_layout::panel(*row, 0.22);
    static_cast<Control*>(frame->parent())->set_least(330, 0);
    Scroll* chapters = concept_layout::hinted_scroll(*frame);
    chapters->set_name("ArchiveNavigation");
    _navigation = chapters->add<Column>();
    _navigation->set_gap(safe_layout::phone() ? 8 : 4);
    _reading = row->add<Control>();
    _reading->set_name("ArchivePage");
    _reading->set_clips(true);
    _reading->set_stretch(0.78, 1);
    _show_chapters();
    open(_selected);
}

void landscape_encyclopedia::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_navigation && changed("field_record") && field_record::known_entries(profile) != _known)
        _show_chapters();
}

void landscape_encyclopedia::_show_chapters() {
    _known = field_record::known_entries(profile);
    _navigation->clear();
    for (const Entry& category : field_record::catalog()["categories"].entries()) {
        std::vector<Value> keys;
        for (const Value& key : _known.items())
            if (entry_of(key.text())["category"] == category.key)
                keys.push_back(key);
        _add_chapter(category.key.text(), category.value.text(), std::move(keys));
    }
}

void landscape_encyclopedia::_add_chapter(const std::string& id, const std::string& title, std::vector<Value> keys) {
    const bool unfolded = id == _chapter;
    auto* heading = concept_layout::button(
        *_navigation, (unfolded ? "▾ " : "▸ ") + title + " · " + std::to_string(keys.size()), [this, id, unfolded] {
            _chapter = unfolded ? "" : id;
            _show_chapters();
        });
    heading->override("most_width", 0.0);
    heading->set_wrapped(true);
    heading->set_least(0, 52);
    if (!unfolded)
        return;
    std::ranges::stable_sort(keys, [](const Value& a, const Value& b) {
        return text::natural_order(entry_of(a.text())["name"].view(), entry_of(b.text())["name"].view()) < 0;
    });
    for (const Value& key : keys) {
        const Value entry = entry_of(key.text());
        auto* button = _navigation->add<soft_button>();
        button->set_name("Entry_" + text::replace(key.view(), ":", "_"));
        button->override("most_width", 0.0);
        button->set_least(0, 82);
        FieldTheme::list_row(*button, key.view() == _selected, 5);
        auto* row = button->add<Row>();
        auto* picture = row->add(even_art(encyclopedia_article::picture(entry)));
        picture->set_name("ArchiveEntryArt");
        picture->set_least(62, 62);
        picture->set_fill(Fill::center, Fill::center);
        concept_layout::text(*row, entry["name"].text(), 19)->set_most_lines(3);
        button->pressed.connect(this, [this, key = key.text()] { open(key); });
    }
}

void landscape_encyclopedia::open(const std::string& key) {
    const std::string article = field_record::article_key(key);
    if (!_known.contains(article))
        return;
    const bool turns = static_cast<bool>(_article);
    if (turns)
        _article->free_later();
    auto* opened = _reading->add<encyclopedia_article>(profile, entry_of(article));
    opened->fill_parent();
    _article = opened;
    if (turns)
        opened->tween().slide(
            _reading->size().x, 0.0, SLIDE,
            [opened](double x) {
                opened->set_shift({x, 0});
            },
            Curve::cubic_out);
    if (std::exchange(_selected, article) != article)
        _show_chapters();
}
