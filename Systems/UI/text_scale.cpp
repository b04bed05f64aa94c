#include "Systems/UI/text_scale.h"

#include "Platform/Interface/surface.h"
#include "Platform/Interface/text_look.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int WHOLE = 100;

// In percent.
struct Scales {
    int general = WHOLE;
    int description = WHOLE;
    int quest = WHOLE;
};
Scales scales;

Scales read() {
    const auto scale = [](std::string_view key) { return static_cast<int>(runtime_settings::setting(key).whole()); };
    return {scale("text_scale"), scale("description_text_scale"), scale("quest_text_scale")};
}

int scale_of(const Control* control) {
    for (const Node* node = control; node; node = node->parent()) {
        const Value& category = node->mark(text_scale::CATEGORY);
        if (category == "description")
            return scales.description;
        if (category == "quest")
            return scales.quest;
    }
    return WHOLE;
}

std::vector<Letters> larger(const Control& control, const Letters& asked) {
    const double factor = text_scale::factor(&control);
    if (factor <= 1)
        return {};
    const int size = static_cast<int>(asked.size);
    if (size != asked.size || FieldTheme::font_size(size) != size)
        return {{asked.font, asked.size * factor}};
    const int next = text_scale::tier(size, factor);
    if (next == size)
        return {};
    const bool usual = asked.font == FieldTheme::tier_font(size);
    return {{usual ? FieldTheme::tier_font(next) : asked.font, static_cast<double>(next)}};
}

}

void text_scale::install() {
    offer_larger_letters(larger);
    refresh_preferences();
}

void text_scale::refresh_preferences() {
    scales = read();
    if (WindowSurface* root = WindowSurface::current())
        root->restyle_all();
}

Value text_scale::values() {
    return Value::record({{"text_scale", scales.general},
                          {"description_text_scale", scales.description},
                          {"quest_text_scale", scales.quest}});
}

double text_scale::factor(const Control* control) {
    if (control && control->mark(CATEGORY) == "fixed")
        return 1;
    const bool categories = scales.description > WHOLE || scales.quest > WHOLE;
    return std::max(scales.general, categories ? scale_of(control) : WHOLE) / static_cast<double>(WHOLE);
}

int text_scale::tier(int base, double scale) {
    // A phone has no room for larger headings, and they are read well enough.
    const bool large = FieldTheme::font_size(base) > FieldTheme::TIERS.front() && safe_layout::phone();
    return FieldTheme::shifted_size(base, scale > 1 && !large ? 1 : 0);
}

int text_scale::points(int base) {
    return tier(base, factor());
}
