// Whatever tells whose hall this is and who works in it: boards on chains, the gang's name, its colours on the walls.
#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_gang_kit.h"
#include "Systems/Retro/Rooms/retro_gang_hall.h"

namespace {

constexpr std::string_view DECOR = "Data/Art/Retro/decor/", TREASURER = "gang_treasurer", GANG = "gang_";
constexpr Colour DIMMED{0.62f, 0.62f, 0.68f}, WITHOUT_GANG{0.75f, 0.2f, 0.15f};
constexpr Colour FALLBACK{0.2f, 0.15f, 0.1f};

std::string decor(std::string_view name) {
    return std::string(DECOR) + std::string(name) + ".png";
}

// Heavy and narrow: even a long name is read from the door.
const Font& letters() {
    static const Font font = Font::load("Data/Font/CondensedHeading.ttf", {.smooth = false});
    return font;
}

Colour own_colour(const Value& gang) {
    return gang.empty() ? WITHOUT_GANG : gang_model::color(gang["color"].whole());
}

// On one line, or on two where its letters grow larger that way.
std::string broken(std::string_view text, Size room) {
    const Font& font = letters();
    constexpr double SIZE = 60;
    const auto scale = [&](std::string_view first, std::string_view second) {
        const double lines = second.empty() ? 1 : 2;
        return std::min(room.x / std::max(font.width(first, SIZE), font.width(second, SIZE)),
                        room.y / (lines * font.line_height(SIZE)));
    };
    std::string best(text);
    double largest = scale(text, {});
    for (size_t at = text.find(' '); at != std::string_view::npos; at = text.find(' ', at + 1))
        if (const double own = scale(text.substr(0, at), text.substr(at + 1)); own > largest) {
            largest = own;
            best = text;
            best[at] = '\n';
        }
    return best;
}

}

void retro_gang_hall::_picture(const std::string& path, const Spot& spot, Size size, const Colour& tint, bool lit) {
    if (!Picture::exists(path))
        return;
    Finish finish = RetroAssets::cutout(path, FALLBACK, tint);
    if (lit) {
        finish = finish.copy();
        FinishLook look = finish.look();
        look.lit = false;
        finish.set_look(std::move(look));
    }
    const Point at = spot.at.ground(), half = _along(spot.n) * (size.x / 2);
    _batch.panel(finish, at - half, at + half, spot.at.y - size.y / 2, spot.at.y + size.y / 2);
}

// A board on two chains; one that is lit glows by itself.
void retro_gang_hall::_hang(const std::string& picture, const Spot& spot, Size size, bool lit, double up_to) {
    constexpr double THICK = 0.16, LINK = 0.4, CHAINS = 0.296;
    Finish skin = RetroAssets::cutout(decor(picture), FALLBACK, lit ? RetroAssets::WHITE : DIMMED);
    if (lit) {
        skin = skin.copy();
        FinishLook look = skin.look();
        look.lit = false;
        skin.set_look(std::move(look));
    }
    const Point at = spot.at.ground(), along = _along(spot.n);
    const Size board = spot.n.x == 0 ? Size{size.x, THICK} : Size{THICK, size.x};
    retro_gang_kit::put(_batch, "hq_sign", {at - board / 2, board},
                        {.toward = at + spot.n, .stretch = size.y, .bottom = spot.at.y, .skin = skin});
    const Finish chain = RetroAssets::cutout(decor("gang_chain" + (_id.empty() ? "" : "_" + _id)), FALLBACK);
    for (const double side : {-CHAINS, CHAINS})
        for (double low = spot.at.y + size.y * 0.99; low < up_to; low += 1)
            retro_gang_kit::put(_batch, "hq_chain", {at + along * (side * size.x) - Size{LINK, LINK} / 2, {LINK, LINK}},
                                {.bottom = low, .skin = chain});
}

void retro_gang_hall::_letters(std::string_view text, const Spot& spot, const Colour& colour, Size room) {
    SignLook look{.font = letters(),
                  .size = 60,
                  .pixel = 1,
                  .colour = colour * Colour{1.5f, 1.5f, 1.5f},
                  .outline = 6,
                  .outline_colour = {0.06f, 0.03f, 0.02f},
                  .both_sides = false,
                  .shader = "retro_sign"};
    auto* sign = _place.add<Sign>(broken(text, room), look, spot.at + raised(spot.n * 0.03));
    const Size size = sign->size();
    sign->look.pixel = std::min(room.x / size.x, room.y / size.y);
    sign->turn.y = turn_to_face(spot.n);
}

// Over his counter, toward whoever comes to him.
void retro_gang_hall::_name_keeper(const Value& keeper) {
    constexpr Size SIZE{6, 2.25}, TAG{2.4, 0.9};
    constexpr double LOW = 3.5, OVER_VAULT = 5.75, FROM_WALL = 1.3, TAG_BELOW = 0.92, LETTERS_BELOW = 0.45;
    const Rect cover = _place.rect(keeper["cover"]);
    const Point way = _place.m(keeper["point"]).ground() - cover.center();
    const Point n =
        std::abs(way.y) >= std::abs(way.x) ? Point{0, way.y < 0 ? -1.0 : 1.0} : Point{way.x < 0 ? -1.0 : 1.0, 0};
    Point at = cover.center() + Point{n.x * cover.width, n.y * cover.height} / 2;
    const std::string_view npc = keeper["npc"].view();
    const bool at_vault = npc == TREASURER;
    if (at_vault)
        at.y = _shell.y + FROM_WALL;
    const double low = at_vault ? OVER_VAULT : LOW;
    const bool open = gang_model::npc_open(Value::record({{"gang", _place.gang}}), npc);
    const std::string name(npc.starts_with(GANG) ? npc.substr(GANG.size()) : npc);
    _hang("gang_sign_" + _named(name), {raised(at, low), n}, SIZE, open, HEIGHT);
    if (open)
        return;
    _hang("gang_sign_" + _named("blank"), {raised(at + n * 0.02, low - TAG_BELOW), n}, TAG, false, low);
    _letters(worded("УР. %d", gang_model::npc_level(npc)), {raised(at + n * 0.12, low - LETTERS_BELOW), n},
             {0.95f, 0.72f, 0.4f}, {1.8, 0.5});
}

// Across the runner: the first thing that one sees.
void retro_gang_hall::_name_gang() {
    constexpr double Z = 28.5, LOW = 4.9, MIDDLE = 6.4, FACE = 0.1, EMBLEM = 1.7;
    constexpr Size SIZE{12, 3.375}, LETTERS{7.8, 2.3};
    const Value& gang = _place.gang;
    if (gang.empty())
        return;
    const Point at{_shell.center().x, Z};
    _hang("gang_sign_" + _named("blank"), {raised(at, LOW), {0, 1}}, SIZE, true, HEIGHT);
    const Colour colour = own_colour(gang).mixed({}, 0.12f);
    const std::string emblem = worded(gang_model::EMBLEMS, gang["emblem"].whole());
    for (const Point n : {Point{0, 1}, {0, -1}}) {
        _letters(text::upper(gang["name"].view()), {raised(at + n * FACE, MIDDLE), n}, colour, LETTERS);
        for (const double side : {-1.0, 1.0})
            _picture(emblem, {raised(at + n * FACE + _along(n) * (side * 4.8), MIDDLE), n}, {EMBLEM, EMBLEM}, {}, true);
    }
}

void retro_gang_hall::_banners() {
    constexpr Size CLOTH{3.2, 5.2}, EMBLEM{2.1, 2.1};
    constexpr double MIDDLE = 5.4, HIGHER = 0.5, OFF = 0.06;
    const Point c = _shell.center();
    const Spot spots[] = {{{c.x - 9, MIDDLE, _shell.y}, {0, 1}},
                          {{c.x + 9, MIDDLE, _shell.y}, {0, 1}},
                          {{_shell.x, MIDDLE, c.y}, {1, 0}},
                          {{_shell.right(), MIDDLE, c.y}, {-1, 0}},
                          {{c.x - 8, MIDDLE, _shell.bottom()}, {0, -1}},
                          {{c.x + 8, MIDDLE, _shell.bottom()}, {0, -1}}};
    const std::string emblem = worded(gang_model::EMBLEMS, _place.gang["emblem"].whole());
    for (const Spot& spot : spots) {
        if (_covers_wall(spot.n))
            continue;
        const Point3 out = raised(spot.n);
        _picture(decor("gang_banner"), {spot.at + out * OFF, spot.n}, CLOTH, own_colour(_place.gang));
        _picture(emblem, {spot.at + out * (OFF + 0.04) + Point3{0, HIGHER, 0}, spot.n}, EMBLEM);
    }
}
