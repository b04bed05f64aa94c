#include "Systems/Retro/Figures/retro_appearance.h"

#include <deque>
#include <memory>

#include "Platform/Scene/work.h"
#include "Systems/Retro/Figures/figure_composer.h"
#include "Systems/Retro/Figures/wear_layers.h"

namespace {

using wear_layers::LookParts;

// Looks that are kept for the next who wears the same.
constexpr size_t LOOK_CACHE = 12;

// The latest last.
std::deque<RetroActor::Look>& looks() {
    static std::deque<RetroActor::Look> all;
    return all;
}
int count = 0;

auto known(std::string_view key) {
    return std::ranges::find(looks(), key, &RetroActor::Look::key);
}

// A sheet as the graphics card wants it.
struct Printed {
    std::vector<Image> picture, accents;
    Value form;
};

Printed print(figure_composer::Sheet drawn) {
    return {with_smaller(std::move(drawn.picture)),
            drawn.accents.empty() ? std::vector<Image>() : with_smaller(std::move(drawn.accents)),
            std::move(drawn.form)};
}

RetroSheet to_sheet(Printed sheet) {
    return {.picture = Picture(std::move(sheet.picture)),
            .form = std::move(sheet.form),
            .accents = sheet.accents.empty() ? Picture() : Picture(std::move(sheet.accents))};
}

const RetroActor::Look& keep(RetroActor::Look look) {
    count++;
    looks().push_back(std::move(look));
    while (looks().size() > LOOK_CACHE)
        looks().pop_front();
    return looks().back();
}

struct Drawn {
    Printed walk, action;
};

Drawn draw(const Value& table, const LookParts& parts, bool head_of_set) {
    figure_composer composer(table, parts);
    return {print(composer.walk()), print(composer.action(head_of_set))};
}

}

std::string retro_appearance::key_of(const Value& equipment, std::string_view weapon) {
    return wear_layers::table().size() > 0 ? wear_layers::look_key(equipment, weapon)
                                           : wear_layers::sheet_for(equipment);
}

RetroActor::Look retro_appearance::look(const Value& equipment, std::string_view weapon) {
    const Value& table = wear_layers::table();
    if (table.size() == 0)
        return {};
    const std::string key = wear_layers::look_key(equipment, weapon);
    if (const auto found = known(key); found != looks().end()) {
        std::rotate(found, found + 1, looks().end());
        return looks().back();
    }
    const LookParts parts = wear_layers::parts(equipment, weapon);
    // Made once, for all who wear it.
    auto acting = std::make_shared<RetroSheet>();
    const auto action = [acting, table, parts] {
        if (!*acting)
            *acting = to_sheet(print(figure_composer(table, parts).action(wear_layers::drawn_head_worn(parts))));
        return *acting;
    };
    return keep({key, to_sheet(print(figure_composer(table, parts).walk())), action});
}

Task<RetroActor::Look> retro_appearance::prepare(Value equipment, std::string weapon) {
    const std::string key = key_of(equipment, weapon);
    if (wear_layers::table().size() == 0 || is_composed(key))
        co_return look(equipment, weapon);
    const LookParts parts = wear_layers::parts(equipment, weapon);
    Drawn drawn = co_await work(draw, wear_layers::table(), parts, wear_layers::drawn_head_worn(parts));
    const RetroSheet acting = to_sheet(std::move(drawn.action));
    co_return keep({key, to_sheet(std::move(drawn.walk)), [acting] { return acting; }});
}

bool retro_appearance::is_composed(std::string_view key) {
    return known(key) != looks().end();
}

int retro_appearance::composed() {
    return count;
}

Picture retro_appearance::look_front(const Value& equipment, std::string_view weapon) {
    const Value& table = wear_layers::table();
    if (table.size() == 0)
        return front(wear_layers::sheet_for(equipment));
    // One picture of many is soon made.
    return Picture(figure_composer(table, wear_layers::parts(equipment, weapon)).front());
}

Picture retro_appearance::look_near(const Value& equipment, std::string_view name) {
    // Of the figure's height: where nobody drew him from near by.
    constexpr double BUST = 0.55;
    const Value& table = wear_layers::table();
    if (table.size() > 0)
        if (Image drawn = figure_composer(table, wear_layers::parts(equipment)).near_by(name); !drawn.empty())
            return Picture(std::move(drawn));
    const Picture standing = look_front(equipment);
    const Size size = standing.size();
    return standing.part({0, 0, size.x, std::round(size.y * BUST)});
}

Picture retro_appearance::front(std::string_view key) {
    RetroSheet sheet = RetroActor::sheet(key);
    if (!sheet)
        sheet = RetroActor::sheet(std::string(key) + "_walk");
    return sheet ? sheet.picture.part(sheet.cell(0, 0)) : Picture();
}
