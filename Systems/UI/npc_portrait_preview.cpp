#include "Systems/UI/npc_portrait_preview.h"

#include "Platform/Scene/tree.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_frame.h"

npc_portrait_preview::npc_portrait_preview(const Picture& picture, std::string title) : Popup(30) {
    join_group(GROUP);
    set_shade(rgb(0, 0.88f));
    auto* panel = add<safe_frame>(Size{1050, safe_frame::ALL}, 18)->add<Panel>();
    panel->set_style(FieldTheme::plaque(12));
    floating_panel::attach(*panel);
    auto* column = panel->add<Column>();
    concept_layout::text(*column, std::move(title), 28, FieldTheme::GOLD)->set_align(Align::center);
    auto* portrait = column->add<Art>(picture);
    portrait->set_name("FullNpcPortrait");
    portrait->set_material(even_pixels());
    portrait->set_stretch(0, 1);
    art_frame::attach(*portrait);
    auto* close = concept_layout::button(*column, "ЗАКРЫТЬ ×", [this] { dismiss(); });
    concept_layout::compact(*close, 260, 70);
}

void npc_portrait_preview::attach(Art& portrait, std::string title, const std::string& path) {
    portrait.set_material(even_pixels());
    art_frame::attach(portrait);
    auto* button = portrait.add<soft_button>();
    button->set_name("InspectNpcPortrait");
    // Of no kind that has a look.
    button->set_kind("");
    button->set_tooltip("Рассмотреть портрет");
    button->fill_parent();
    button->pressed.connect(button, [&portrait, title = std::move(title), path] {
        if (!tree().first<npc_portrait_preview>(GROUP))
            portrait.add<npc_portrait_preview>(path.empty() ? full_texture(portrait.shown()) : Picture::load(path),
                                               title);
    });
}
