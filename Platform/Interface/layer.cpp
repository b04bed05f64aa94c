#include "Platform/Interface/layer.h"

#include "Platform/Interface/surface.h"

Layer::Layer(int number) : _number(number) {
    join_group(Surface::LAYERS);
}

void Layer::set_filter(Material filter) {
    _filter = std::move(filter);
    redraw();
}
