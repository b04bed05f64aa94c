#include "Systems/Online/arena_layout.h"

#include "Systems/UI/pixel_art.h"

Picture arena_layout::load(const std::string& path) {
    return Picture::exists(path) ? Picture::load(path) : Picture();
}

Art* arena_layout::picture(Control& parent, const std::string& path, double side) {
    Art* art = parent.add(even_art(load(path)));
    art->set_needs_room(false);
    art->set_least(side, side);
    art->set_fill(Fill::center, Fill::center);
    return art;
}
