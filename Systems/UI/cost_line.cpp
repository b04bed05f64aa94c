#include "Systems/UI/cost_line.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/series.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/UI/chrome_palette.h"

const cost_line::Form cost_line::WORKSHOP = {
    .write = [](const std::string& name, int64_t have,
                int64_t need) { return worded("%s\n%d / %d", name, have, need); },
    .enough = rgb(0x94af83),
    .missing = rgb(0xc27476),
};
const cost_line::Form cost_line::RECIPE = {
    .write = [](const std::string& name, int64_t have, int64_t need) { return worded("%s %d/%d", name, have, need); },
    .enough = rgb(0x94af83),
    .missing = rgb(0xc27476),
    .together = true,
};
const cost_line::Form cost_line::BENCH = {
    .write = [](const std::string& name, int64_t have, int64_t need) { return worded("%s: %d/%d", name, have, need); },
    .enough = FieldTheme::TEXT,
    .missing = rgb(0xe08a6c),
    .picture = 36,
};
const cost_line::Form cost_line::HOUSE = {
    .write = [](const std::string& name, int64_t have, int64_t need) { return worded("%s %d/%d", name, have, need); },
    .enough = rgb(0xb9f5c4),
    .missing = rgb(0xf0a08a),
    .picture = 36,
    .with_dresser = true,
};

cost_line::cost_line(const Form& form) : _form(form) {
    set_pointer(Pointer::passes);
    set_gaps(16, 6);
}

void cost_line::show(const Value& profile, const Value& cost, int64_t rubles) {
    const size_t parts = _form.together ? 1 : cost.size() + (rubles > 0);
    if (cost != _cost || parts != _texts.size()) {
        _cost = cost;
        _make_parts(rubles > 0);
    }
    _enough = true;
    size_t part = 0;
    std::string all;
    for (const Entry& material : cost.entries()) {
        const std::string id(material.name());
        const int64_t need = material.value.whole();
        const int64_t have =
            _form.with_dresser ? shelter_model::count_material(profile, id) : workshop_model::count(profile, id);
        const std::string text = _form.write(item_catalog::peek(id)["name"].text(id), have, need);
        _enough &= have >= need;
        if (_form.together)
            all += (all.empty() ? "" : " · ") + text;
        else
            _tell(part++, text, have >= need);
    }
    if (_form.together)
        return _tell(0, all, _enough);
    if (rubles <= 0)
        return;
    const bool rich = profile["rubles"].whole() >= rubles;
    _enough &= rich;
    _tell(part, worded("%d ₽", rubles), rich);
}

void cost_line::_make_parts(bool money) {
    clear();
    _texts.clear();
    const auto add_text = [this](Control& to) {
        _texts.push_back(to.add(FieldTheme::label("", _form.points)));
        return _texts.back();
    };
    if (_form.together)
        return add_text(*this)->set_wrapped(true);
    for (const Entry& material : _cost.entries()) {
        if (_form.picture == 0) {
            add_text(*this);
            continue;
        }
        const Value& definition = item_catalog::peek(material.name());
        auto* pair = add<Row>();
        pair->set_gap(6);
        pair->set_tooltip(definition["name"].text());
        auto* art = pair->add<Art>(item_icon::texture_for(definition));
        art->set_least(_form.picture, _form.picture);
        art->set_hard(true);
        add_text(*pair);
    }
    if (money)
        add_text(*this);
}

void cost_line::_tell(size_t part, const std::string& text, bool enough) {
    _texts[part]->set_text(text);
    _texts[part]->override("font_color", chrome_palette::color(enough ? _form.enough : _form.missing));
}
