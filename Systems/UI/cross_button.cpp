#include "Systems/UI/cross_button.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/ui_theme.h"

cross_button::cross_button(std::string name, std::string hint) {
    set_name(std::move(name));
    set_tooltip(std::move(hint));
}

void cross_button::draw(Canvas& canvas) {
    soft_button::draw(canvas);
    const double side = std::min(size().x, size().y), stroke = std::max(2.0, std::round(0.075 * side));
    const Point middle = size() / 2, arm{0.2 * side, 0.2 * side};
    const auto strike = [&](Point way, const Colour& colour) {
        canvas.line(middle - arm + way, middle + arm + way, colour, stroke);
        canvas.line(middle + Point{-arm.x, arm.y} + way, middle + Point{arm.x, -arm.y} + way, colour, stroke);
    };
    strike({0, 2}, rgb(0, 0.55f));
    strike({}, chrome_palette::color(FieldTheme::GOLD).with_alpha(enabled() ? 1 : 0.5f));
}
