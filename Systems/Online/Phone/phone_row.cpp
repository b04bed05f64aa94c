/*
 * Lays out a list entry as a button with a portrait beside three lines of text. The constructor
 * makes the controls, show() fills the face and the name, and the caller writes `first` and
 * `second` itself.
 */
#include "Systems/Online/Phone/phone_row.h"

#include "Systems/Online/community_portrait.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double FACE = 88, FACE_ON_PHONE = 72;

}

phone_row::phone_row() {
    override("most_width", 0.0);
    auto* row = add<Row>();
    row->set_gap(12);
    // The press is meant for the whole button, not for the row lying over it.
    row->set_pointer(Pointer::ignores);
    const double face = safe_layout::phone() ? FACE_ON_PHONE : FACE;
    _face = row->add<community_portrait>();
    _face->set_least(face, face);
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_align(Fill::center);
    texts->set_stretch(1);
    _name = texts->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    first = texts->add(FieldTheme::label("", 18));
    second = texts->add(FieldTheme::label("", 18, FieldTheme::MUTED));
    for (soft_label* text : {_name, first, second})
        text->set_most_lines(1);
}

void phone_row::show(const std::string& name, const Value& equipment, bool chosen, const std::string& more) {
    FieldTheme::list_row(*this, chosen);
    // `more` is joined without a separator, so it brings its own; the portrait gets the bare name.
    _name->set_text(name + more);
    _face->show(equipment, name);
}
