/*
 * Builds the parts that gang pages share: a field for amounts, a plate for lists, and helpers for
 * pictures, progress and scrolled lists. The field strips all but digits in accepted(), and its
 * limit of ten digits keeps what amount() reads well within 64 bits. Emblems take their colour
 * from ink(), the same lightened banner colour that words can use.
 */
#include "Systems/Online/Gang/gang_layout.h"

#include <charconv>

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double GAP = 8;
// Of an amount: as many as all the money that one can have.
constexpr int MOST_DIGITS = 10;

}

amount_field::amount_field(std::string placeholder) : soft_line_edit(std::move(placeholder)) {
    set_keyboard(KeyboardKind::number);
    set_most(MOST_DIGITS);
}

// Empty text leaves the result at 0, because from_chars doesn't touch it when there is no number.
int64_t amount_field::amount() const {
    int64_t read = 0;
    std::from_chars(text().data(), text().data() + text().size(), read);
    return read;
}

// Text that already means this number is left as typed: "007" stays for 7. An empty field is
// filled even for 0, which amount() can't tell from empty.
void amount_field::set_amount(int64_t amount) {
    if (text().empty() || amount != this->amount())
        set_text(std::to_string(amount));
}

std::string amount_field::accepted(std::string text) const {
    std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
    return text;
}

gang_card::gang_card() {
    // Words stand clear of the rivets.
    set_style(std::make_shared<steel_style>(
        steel_look{.fill = FieldTheme::PANEL, .border = FieldTheme::BORDER, .flat_edges = true},
        Sides{28, 12, 28, 12}));
    set_stretch(1);
}

Colour gang_layout::ink(const Value& color) {
    return gang_model::color(color.whole()).lightened(0.3f);
}

pixel_art* gang_layout::picture(Control& parent, const std::string& path, double side) {
    auto* art = parent.add<pixel_art>(community_layout::load(path));
    art->set_least(side, side);
    art->set_fill(Fill::start, Fill::center);
    return art;
}

void gang_layout::show_emblem(pixel_art& art, const Value& emblem, const Value& color) {
    art.set_picture(community_layout::load(worded(gang_model::EMBLEMS, emblem.whole())));
    art.set_own_tint(ink(color));
}

// The range is at least 1 wide. A `most` of 0 means the top: with `least` 0 the range is 0 to 1
// and the bar is full.
void gang_layout::show_progress(Progress& bar, int64_t value, int64_t most, int64_t least) {
    // At the top there is no next step.
    const auto from = static_cast<double>(least), to = static_cast<double>(std::max(most, least + 1));
    bar.set_range(from, to);
    bar.set_value(most == 0 ? to : static_cast<double>(value));
}

gang_layout::Listing gang_layout::listing(Control& parent) {
    const bool phone = safe_layout::phone();
    const auto column = [](Control& where) {
        auto* made = where.add<Column>();
        made->set_gap(GAP);
        return made;
    };
    // Columns stand in the order they are added, so the head must be made before the scroll on a
    // wide screen, and inside it, before the list, on a phone.
    Column* head = phone ? nullptr : column(parent);
    Scroll* scroll = concept_layout::hinted_scroll(parent);
    Column* all = column(*scroll);
    if (phone)
        head = column(*all);
    Column* list = column(*all);
    return {scroll, head, list, column(phone ? *all : parent)};
}
