#include "Systems/Landscape/coming_page.h"

#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/UI/coming_soon_stamp.h"
#include "Systems/UI/pixel_art.h"

Column* coming_page::fill(device_page& page, const char* app, std::string title) {
    auto* column = page.add<Column>();
    column->set_align(Fill::center);
    auto* picture = column->add(even_art(VovezevOS::icon(app)));
    picture->set_least(192, 192);
    picture->set_fill(Fill::center, Fill::start);
    picture->add<coming_soon_stamp>();
    concept_layout::text(*column, std::move(title), 45, FieldTheme::GOLD)->set_align(Align::center);
    return column;
}
