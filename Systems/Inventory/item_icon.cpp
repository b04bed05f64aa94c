#include "Systems/Inventory/item_icon.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Files/packaged.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/range.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

// From the edge to whatever stands inside.
constexpr double INSET = 3;

// The old sheet of items: sixteen cells, not quite alike.
Picture atlas_cell(int64_t index) {
    constexpr double ACROSS[] = {0, 314, 627, 941, 1254}, DOWN[] = {0, 329, 629, 942, 1254};
    constexpr std::string_view SHEET = "Data/Art/Items/item_atlas.png";
    if (index < 0 || index >= 16 || !Picture::exists(SHEET))
        return {};
    const double left = ACROSS[index % 4], top = DOWN[index / 4];
    return Picture::load(SHEET).part({left, top, ACROSS[index % 4 + 1] - left, DOWN[index / 4 + 1] - top});
}

// The part of a sheet that an item names as its own: one of eight cells, or left, top, width and height.
Picture own_part(const Picture& sheet, const Value& definition) {
    if (definition["atlas_cell"].is_whole()) {
        const int64_t cell = definition["atlas_cell"].whole();
        const Size size{sheet.size().x / 4, sheet.size().y / 2};
        return cell < 0 || cell >= 8
                   ? Picture()
                   : sheet.part(
                         {{size.x * static_cast<double>(cell % 4), size.y * static_cast<double>(cell / 4)}, size});
    }
    const Value& region = definition["icon_region"];
    if (region.size() != 4)
        return sheet;
    return sheet.part({region[0].real(), region[1].real(), region[2].real(), region[3].real()});
}

// How the item's picture is drawn.
Material surface_of(const Picture& picture, bool destroyed) {
    if (destroyed)
        return Material("destroyed_item");
    const bool has_squares = picture.path().starts_with("Data/Art/Retro/") && !picture.is_part();
    return has_squares ? even_pixels() : Material();
}

// A bar in segments, lit from above, as all meters are.
class segments : public StyleBox {
public:
    explicit segments(const Colour& colour) : _colour(colour) {}

    void draw(Canvas& canvas, const Rect& area) override {
        constexpr double LENGTH = 8;
        canvas.rect(area, _colour);
        canvas.rect({area.place(), {area.width, 1}}, _colour.lightened(0.25f));
        for (double at = LENGTH - 1; at < area.width; at += LENGTH)
            canvas.rect({area.x + at, area.y, 1, area.height}, _colour.darkened(0.45f));
    }

private:
    const Colour _colour;
};

const Style& condition_fill(double condition) {
    static const Style good = std::make_shared<segments>(rgb(0x78bd79)),
                       worn = std::make_shared<segments>(rgb(0xdebd66)),
                       bad = std::make_shared<segments>(rgb(0xdf7069));
    return condition > 50 ? good : condition > 20 ? worn : bad;
}

Held<Label> corner_label(const char* name) {
    auto label = FieldTheme::label("", 13);
    label->set_name(name);
    label->set_align(Align::right);
    label->override("outline_size", 2.0);
    label->anchor({{0, 0, 1, 0}, {0, 0, -INSET, 0}});
    return label;
}

}

Picture item_icon::texture_for(const Value& definition) {
    const std::string own = packaged::path("Data/Art/Retro/icons/", definition["id"].text(), ".png");
    if (Picture::exists(own))
        return Picture::load(own);
    const std::string path = definition["icon_path"].text();
    if (!path.empty() && Picture::exists(path))
        return own_part(Picture::load(path), definition);
    return definition["icon_index"].is_whole() ? atlas_cell(definition["icon_index"].whole()) : Picture();
}

item_icon::item_icon(Value definition, Value item, bool show_damage_marker)
    : _definition(std::move(definition)),
      _durable(item_catalog::durable(_definition["id"].text())),
      _rarity(
          Colour::from_hex(item_catalog::rarity(_definition["rarity"].text("common"))["color"].text(), rgb(0x858b88))),
      _edge(FieldTheme::box(rgb(0, 0), _rarity.darkened(0.4f), 2, 0)) {
    set_pointer(Pointer::ignores);
    set_clips(true);
    _art = add<Art>(texture_for(_definition));
    _art->set_name("ItemArt");
    _art->fill_parent(INSET);
    if (show_damage_marker)
        _add_damage_marker();
    if (_durable)
        _add_condition_bar();
    if (_definition.has("servings_max") || _definition.has("water_capacity"))
        _servings = add(corner_label("WaterServings"));
    _count = add(corner_label("StackCount"));
    update_condition(item);
}

// What kinds of damage a weapon does, in the lower right corner.
void item_icon::_add_damage_marker() {
    constexpr double SIDE = 19, GAP = 2, BOTTOM = 11;
    const Value damage = item_catalog::damage_components(_definition["id"].text());
    if (damage.empty())
        return;
    auto* marker = add<Row>();
    marker->set_name("DamageMarker");
    marker->set_gap(GAP);
    const double width = (SIDE + GAP) * static_cast<double>(damage.size());
    marker->anchor({{1, 1, 1, 1}, {-width - INSET, -BOTTOM - SIDE, -INSET, -BOTTOM}});
    static const Style back = std::make_shared<FlatStyle>(
        Box{.fill = rgb(0x101510), .border = rgb(0x827e66), .border_width = 1, .radius = 3}, 1);
    for (const Value& component : damage.items()) {
        auto* panel = marker->add<Panel>();
        panel->set_style(back);
        panel->set_pointer(Pointer::ignores);
        panel->set_least(SIDE, SIDE);
        const std::string type = component["type"].text();
        panel->add<Art>(Picture::load(item_catalog::damage_type(type)["icon"].text()))->set_name(type);
    }
}

void item_icon::_add_condition_bar() {
    _condition = add<Progress>();
    _condition->set_name("ConditionBar");
    _condition->set_range(0, 100);
    _condition->anchor({{0, 1, 1, 1}, {INSET, -7, -INSET, -2}});
    static const Style groove =
        std::make_shared<FlatStyle>(Box{.fill = rgb(0x14171a), .border = rgb(0x0b0d0d), .border_width = 1}, 1);
    _condition->override("background", groove);
    auto* mark = add<Art>(Picture::load("Data/Art/UI/Steel/broken_bone35.png"));
    mark->set_name("DestroyedMark");
    mark->anchor({{0.28, 0.28, 0.72, 0.72}, {}});
    _destroyed_mark = mark;
}

bool item_icon::destroyed() const {
    return _durable && _item["condition"].real(100) <= 0;
}

void item_icon::update_condition(const Value& item) {
    _item = item;
    _art->set_material(surface_of(_art->shown(), destroyed()));
    if (_servings)
        _servings->set_text(worded("%d/5", _item["servings"].whole(_definition.has("servings_max") ? 5 : 0)));
    const int64_t quantity = _item["quantity"].whole(1);
    _count->set_text(quantity > 1 ? worded("×%d", quantity) : "");
    if (_condition) {
        const double condition = _item["condition"].real(100);
        _condition->set_value(condition);
        _condition->override("fill", condition_fill(condition));
        _destroyed_mark->set_visible(destroyed());
    }
    redraw();
}

Rect item_icon::middle() const {
    const double side = std::min(size().x, size().y);
    return {(size() - Size{side, side}) / 2, {side, side}};
}

void item_icon::draw(Canvas& canvas) {
    if (_definition.empty())
        return;
    static const Material soft("rarity_soft");
    static const Picture glow = Picture::load("Data/Art/UI/Masks/radial_glow.png");
    if (!destroyed()) {
        const Canvas::Scope scope(canvas);
        canvas.set_material(soft);
        canvas.picture(glow, middle(), {.tint = _rarity.with_alpha(0.82f)});
    }
    _edge->draw(canvas, inside());
}
