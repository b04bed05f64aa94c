#include "Systems/Retro/Figures/figure_composer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Systems/Retro/Figures/wardrobe.h"

namespace {

using wear_layers::LookParts;

// Around the body's own cell: above and beside it, and further out for weapons.
constexpr int PAD = 28, HELD_PAD = 48, SIDE = PAD + HELD_PAD;
// Of a body's height: what is drawn anew below the neck from the side.
constexpr double FACE_DROP = 0.07;
// Rows and pixels of what is left over where boots begin.
constexpr int SLIVER = 3, BRIDGE = 4, SPECK = 4;
// What takes its colour from the wearer, by its alpha.
constexpr uint8_t ACCENT_MARK = 251, FACE_MARK = 252, HAND_MARK = 253, CLOTH_MARK = 254;
// Whatever a table says, nothing grows or shrinks more than this.
constexpr double MOST_SCALE = 4;
const Colour PLAIN_CLOTH{0.3f, 0.32f, 0.25f};

int whole(const Value& number) {
    return static_cast<int>(std::clamp<int64_t>(number.whole(), -(1 << 16), 1 << 16));
}

Area to_area(const Value& rect) {
    return {whole(rect[0]), whole(rect[1]), whole(rect[2]), whole(rect[3])};
}

Area common(const Area& a, const Area& b) {
    const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x, std::min(a.y + a.height, b.y + b.height) - y};
}

Point rounded(Point at) {
    return {std::round(at.x), std::round(at.y)};
}

bool is_opaque(Pixel own) {
    return own.a > 127;
}

// Empty when it leaves its picture: a content pack may say anything.
Image cut(const Value& texture, const Area& part) {
    if (texture.view().empty())
        return {};
    const auto whole = wardrobe::get(texture.text());
    return part.empty() || common(part, whole->area()) != part ? Image() : whole->part(part);
}

// Hard pixels keep the marks in their alpha.
void lay(Image& canvas, const Image& from, const Area& part, int x, int y) {
    for (int row = 0; row < part.height; row++)
        for (int column = 0; column < part.width; column++) {
            const Pixel own = from.at(part.x + column, part.y + row);
            if (own.a >= ACCENT_MARK)
                canvas.set(x + column, y + row, own);
            else if (own.a > 0)
                canvas.blend(from, {part.x + column, part.y + row, 1, 1}, x + column, y + row);
        }
}

double body(const CellJoints& j) {
    return std::max(1, j.h - j.neck);
}

double body(const Value& frame) {
    return std::max(1, whole(frame[3]) - whole(frame[5]));
}

double scaled(double share) {
    return std::clamp(share, 1 / MOST_SCALE, MOST_SCALE);
}

int ankle(const CellJoints& j, const Value& table) {
    return j.h - static_cast<int>(std::lround((j.h - j.neck) * table["feet_share"].real(0.17)));
}

using Feet = std::vector<CellJoints::Foot>;

Feet to_feet(const Value& list) {
    Feet all;
    for (const Value& foot : list.items())
        all.push_back({whole(foot[0]), whole(foot[1]), whole(foot[2])});
    return all;
}

void mirror(Feet& feet, int width) {
    for (CellJoints::Foot& foot : feet)
        foot = {width - foot.x1, width - foot.x0, foot.y};
    std::ranges::reverse(feet);
}

CellJoints::Foot around(const Feet& feet) {
    CellJoints::Foot all = feet.front();
    for (const CellJoints::Foot& foot : feet)
        all = {std::min(all.x0, foot.x0), std::max(all.x1, foot.x1), std::max(all.y, foot.y)};
    return all;
}

void mirror(SpriteCell& cell) {
    CellJoints& j = cell.j;
    cell.image = cell.image.mirrored();
    j.hx = j.w - 1 - j.hx;
    j.hipx = j.w - 1 - j.hipx;
    std::tie(j.hx0, j.hx1) = std::pair(j.w - j.hx1, j.w - j.hx0);
    if (j.rx >= 0)
        j.rx = j.w - 1 - j.rx;
    mirror(j.feet, j.w);
    cell.flipped = true;
}

// Marked pixels take a colour, lighter and darker as they were drawn.
void take_colour(Image& piece, uint8_t mark, const std::optional<Colour>& colour_of, double most, double strength) {
    double sum = 0;
    int count = 0;
    const int size = piece.width() * piece.height();
    for (int i = 0; i < size; i++)
        if (piece.pixels()[i].a == mark) {
            sum += static_cast<double>(colour(piece.pixels()[i]).luminance());
            count++;
        }
    const double light = std::max(0.02, sum / std::max(1, count));
    for (int i = 0; i < size; i++) {
        Pixel& own = piece.pixels()[i];
        if (own.a != mark)
            continue;
        if (colour_of) {
            const double bright = static_cast<double>(colour(own).luminance()) / light;
            const auto shade = static_cast<float>(std::clamp(bright, 0.0, most) * strength);
            own = pixel({std::min(1.0f, colour_of->r * shade), std::min(1.0f, colour_of->g * shade),
                         std::min(1.0f, colour_of->b * shade), 1});
        }
        own.a = 255;
    }
}

}

// Drawn bodies -------------------------------------------------------------------------------------------------------

SpriteCell figure_composer::cell(const std::string& key, bool action, int row, int column, int wanted) {
    const Value& source = _source(key);
    const Value& own_action = source["action"];
    const bool acts = action && own_action["upright"].size() == 4;
    const int view = !action ? column : column % 2 == 0 ? 0 : 2, walk_row = action ? 0 : row;
    const Value &frame = acts ? own_action["upright"][column] : source["walk"][walk_row][view],
                &standing = source["walk"][0][view];
    const auto joint = [&frame](int index) { return whole(frame[index]); };
    SpriteCell made;
    made.key = key;
    made.facing = whole(acts ? own_action["frame_facing"][0][column] : source["facing"][view]);
    made.j = {.w = joint(2),
              .h = joint(3),
              .top = joint(4),
              .neck = joint(5),
              .hip = joint(6),
              .hx = joint(7),
              .hipx = joint(8),
              .hx0 = joint(9),
              .hx1 = joint(10),
              .feet = to_feet(acts ? own_action["feet"][column] : source["feet"][walk_row][view])};
    const int across = made.j.hipx - whole(standing[8]), down = made.j.neck - whole(standing[5]);
    if (!source["hands"].is_null() && !acts) {
        made.j.hand_ox = across;
        made.j.hand_oy = down;
    }
    if (const Value& hand = source["rifle"][view]; hand.size() >= 2) {
        made.j.rx = whole(hand[0]) + across;
        made.j.ry = whole(hand[1]) + down;
    }
    made.image = cut(acts ? own_action["texture"] : source["texture"], to_area(frame));
    if (wanted != 0 && made.facing != 0 && made.facing != wanted) {
        mirror(made);
        made.facing = wanted;
    }
    return made;
}

void figure_composer::paste(Image& canvas, const Image& from, Area part, Point spot, Point to, double scale) {
    part = common(part, from.area());
    if (part.empty())
        return;
    const bool resized = std::abs(scale - 1) > 0.03;
    if (!resized)
        scale = 1;
    const Point corner = rounded(to + (Point(part.x, part.y) - spot) * scale);
    const int x = static_cast<int>(corner.x), y = static_cast<int>(corner.y);
    if (!resized)
        return lay(canvas, from, part, x, y);
    const auto side = [scale](int own) { return std::max(1, static_cast<int>(std::lround(own * scale))); };
    const Image other = from.part(part).resized_hard(side(part.width), side(part.height));
    lay(canvas, other, other.area(), x, y);
}

int figure_composer::_bare_facing(int view) const {
    return whole(_source(_table["base"].view())["facing"][view]);
}

double figure_composer::_scale(const CellJoints& wearer, int view) const {
    return scaled(body(wearer) / body(_bare(view)));
}

// Things over the body -----------------------------------------------------------------------------------------------

void figure_composer::_overlay(Image& canvas, const char* part, const std::string& item, int view,
                               const SpriteCell& torso, Point anchor, bool on_hips, bool masked) const {
    const Value& drawn = _table["overlays"][part];
    const Value& piece = drawn["items"][item][view];
    if (item.empty() || piece["rect"].is_null())
        return;
    Image image = cut(drawn["texture"], to_area(piece["rect"]));
    if (image.empty())
        return;
    // Hats show a face that a mask hides.
    for (int i = 0; i < image.width() * image.height(); i++)
        if (Pixel& own = image.pixels()[i]; own.a == FACE_MARK)
            own.a = masked ? 0 : 255;
    const Value& bare = _bare(view);
    Point own = {static_cast<double>(whole(bare[on_hips ? 8 : 7]) - whole(piece["at"][0])),
                 static_cast<double>(whole(bare[5]) - whole(piece["at"][1]))};
    if (const int facing = _bare_facing(view); torso.facing != 0 && facing != 0 && torso.facing != facing) {
        image = image.mirrored();
        own.x = image.width() - 1 - own.x;
    }
    paste(canvas, image, image.area(), own, anchor, _scale(torso.j, view));
}

void figure_composer::_backpack(Image& canvas, const SpriteCell& torso, int view) const {
    if (_parts.back.empty())
        return;
    const Value& pack = _table["pack"];
    const Image image = cut(pack["texture"], to_area(pack["frames"][view]));
    paste(canvas, image, image.area(), {image.width() / 2.0, 0},
          {SIDE + torso.j.hx + pack["dx"][view].real(), PAD + torso.j.neck + pack["dy"].real()},
          scaled(pack["scale"].real() * torso.j.h));
}

Colour figure_composer::_cloth(const std::string& torso) {
    if (_cloth_colour)
        return *_cloth_colour;
    const SpriteCell standing = cell(torso, false, 0, 0);
    Colour sum{0, 0, 0};
    int count = 0;
    for (int y = standing.j.neck + 2; y < standing.j.hip; y += 2)
        for (int x = 0; x < standing.j.w; x += 2) {
            const Pixel own = standing.image.at(x, y);
            const Colour seen = colour(own);
            if (!is_opaque(own) || seen.luminance() <= 0.08f)
                continue;
            sum = {sum.r + seen.r, sum.g + seen.g, sum.b + seen.b};
            count++;
        }
    const float share = 1 / static_cast<float>(std::max(1, count));
    _cloth_colour = count == 0 ? PLAIN_CLOTH : sum * Colour{share, share, share};
    return *_cloth_colour;
}

void figure_composer::_dress(Image& piece, const std::string& torso, bool own_hands) {
    take_colour(piece, CLOTH_MARK, _cloth(torso), 1.6, 1);
    const Value& glove = _table["gloves"][_parts.gloves];
    const Value& bytes = glove.size() == 3 || !own_hands ? glove : _table["skin"];
    std::optional<Colour> hands;
    if (bytes.size() == 3) {
        const auto byte = [&bytes](int index) { return static_cast<uint8_t>(std::clamp(whole(bytes[index]), 0, 255)); };
        hands = colour({byte(0), byte(1), byte(2), 255});
    }
    take_colour(piece, HAND_MARK, hands, 1.5, 0.85);
}

// Weapons ------------------------------------------------------------------------------------------------------------

void figure_composer::_held(Image& canvas, const SpriteCell& torso, int view, int moment) {
    const Value& held = _table["held"];
    const Value& pieces = held["classes"][_parts.weapon];
    // Arms swing in a blow and sink in a wound, where that was drawn.
    const Value& piece = pieces[moment >= 0 && pieces.size() >= 9 ? 5 + moment : view];
    if (piece["rect"].is_null())
        return;
    Image image = cut(held["texture"], to_area(piece["rect"]));
    if (image.empty())
        return;
    if (!_parts.item.empty())
        _take_icon(image);
    _dress(image, torso.key, false);
    const Value &bare = _bare(view), &grip = held["rifle"][view];
    const double scale = _scale(torso.j, view);
    const CellJoints& j = torso.j;
    const Point hold = {grip[0].real(), grip[1].real()};
    Point target = {j.rx + 0.0, j.ry + 0.0};
    if (j.rx < 0)
        target = {j.hipx + (hold.x - bare[8].real()) * scale * (torso.flipped ? -1 : 1),
                  j.neck + (hold.y - bare[5].real()) * scale};
    Point own = hold - Point(whole(piece["at"][0]), whole(piece["at"][1]));
    if (torso.flipped) {
        image = image.mirrored();
        own.x = image.width() - 1 - own.x;
    }
    const Point corner{SIDE, PAD};
    if (view >= 3)
        target.x += _behind(torso, piece, view, target - own * (std::abs(scale - 1) > 0.03 ? scale : 1), scale);
    paste(canvas, image, image.area(), own, corner + target, scale);
}

// From behind, a weapon shows as much beside a thick jacket as beside the bare body: how far it moves for that.
double figure_composer::_behind(const SpriteCell& torso, const Value& piece, int view, Point corner, double scale) {
    const double by = std::abs(scale - 1) > 0.03 ? scale : 1;
    const SpriteCell bare = cell("unarmed/" + _table["base"].text(), false, 0, view);
    const Area rect = to_area(piece["rect"]);
    const int at_x = whole(piece["at"][0]), at_y = whole(piece["at"][1]);
    const int high = static_cast<int>(std::lround(rect.height * by)), row = static_cast<int>(std::round(corner.y));
    const Area seen = bare.image.part(common({0, at_y, bare.image.width(), rect.height}, bare.image.area())).drawn();
    const Area worn = torso.image.part(common({0, row, torso.image.width(), high}, torso.image.area())).drawn();
    if (seen.empty() || worn.empty())
        return 0;
    const double left = std::round(corner.x);
    if (at_x + rect.width / 2.0 < seen.x + seen.width / 2)
        return worn.x + (at_x - seen.x) * by - left;
    return worn.x + worn.width + (at_x + rect.width - seen.x - seen.width) * by - rect.width * by - left;
}

bool figure_composer::_own_hands(Image& canvas, const SpriteCell& torso, int view) {
    const Value& piece = _source(torso.key)["hands"][view];
    if (piece["rect"].is_null())
        return false;
    Image image = cut(_source(torso.key)["texture"], to_area(piece["rect"]));
    _dress(image, torso.key, true);
    int x = whole(piece["at"][0]) + torso.j.hand_ox;
    const int y = whole(piece["at"][1]) + torso.j.hand_oy;
    if (torso.flipped) {
        image = image.mirrored();
        x = torso.j.w - x - image.width();
    }
    lay(canvas, image, image.area(), SIDE + x, PAD + y);
    return true;
}

// Whoever knows an axe from his bag knows it in a hand, too: icons lie with their handle at the lower left.
void figure_composer::_take_icon(Image& piece) const {
    const std::string path = packaged::path("Data/Art/Retro/icons/", _parts.item, ".png");
    if (path.empty())
        return;
    const auto icon = wardrobe::get(path);
    std::vector<Point> weapon;
    Point hand;
    int hands = 0;
    for (int y = 0; y < piece.height(); y++)
        for (int x = 0; x < piece.width(); x++) {
            const uint8_t mark = piece.at(x, y).a;
            if (mark == 255)
                weapon.push_back(Point(x, y));
            if (mark == HAND_MARK) {
                hand += Point(x, y);
                hands++;
            }
        }
    if (hands == 0 || weapon.size() < 4)
        return;
    hand = hand / hands;
    const auto away = [hand](Point at) { return at.distance(hand); };
    const Point grip = *std::ranges::min_element(weapon, {}, away), tip = *std::ranges::max_element(weapon, {}, away);
    Point low, high;
    double lowest = -1e9, highest = -1e9;
    for (int y = 0; y < icon->height(); y++)
        for (int x = 0; x < icon->width(); x++) {
            if (!is_opaque(icon->at(x, y)))
                continue;
            if (y - x > lowest) {
                lowest = y - x;
                low = Point(x, y);
            }
            if (x - y > highest) {
                highest = x - y;
                high = Point(x, y);
            }
        }
    const Point reach = tip - grip, axis = high - low;
    if (reach.length() < 3 || axis.length() < 3)
        return;
    const double size = reach.length() / axis.length();
    const double turn = std::atan2(reach.y, reach.x) - std::atan2(axis.y, axis.x);
    for (const Point& at : weapon)
        piece.set(static_cast<int>(at.x), static_cast<int>(at.y), {});
    for (int y = 0; y < piece.height(); y++)
        for (int x = 0; x < piece.width(); x++) {
            if (const uint8_t mark = piece.at(x, y).a; mark == HAND_MARK || mark == CLOTH_MARK)
                continue;
            const Point of = rounded(low + (Point(x, y) - grip).turned(-turn) / size);
            Pixel own = icon->at(static_cast<int>(of.x), static_cast<int>(of.y));
            if (!is_opaque(own))
                continue;
            own.a = 255;
            piece.set(x, y, own);
        }
}

// Feet ---------------------------------------------------------------------------------------------------------------

std::optional<figure_composer::FeetPiece> figure_composer::_feet_piece(int view) const {
    const Value& drawn = _table["overlays"]["feet"];
    const Value& piece = drawn["items"][_parts.boots.empty() ? "_barefoot" : _parts.boots][view];
    FeetPiece made = {cut(drawn["texture"], to_area(piece["rect"])), to_feet(piece["feet"])};
    if (made.image.empty() || made.boxes.empty())
        return {};
    return made;
}

// Shreds of trousers above the boots.
void figure_composer::drop_slivers(Image& image, int ankle) {
    const int probe = ankle - SLIVER - 1;
    if (probe < 0)
        return;
    for (int y = ankle - SLIVER; y < std::min(ankle, image.height()); y++)
        for (int x = 0; x < image.width(); x++) {
            bool hangs = false;
            for (int near = x - 2; near <= x + 2; near++)
                hangs |= is_opaque(image.at(near, probe));
            if (!hangs && is_opaque(image.at(x, y)))
                image.set(x, y, {});
        }
}

Area figure_composer::_lay_feet(Image& canvas, FeetPiece piece, const SpriteCell& lower, const SpriteCell& torso,
                                Point from, Point to, double scale, int view) const {
    const Feet& targets = lower.j.feet;
    if (targets.empty())
        return {};
    if (const int facing = _bare_facing(view); lower.facing != 0 && facing != 0 && lower.facing != facing) {
        piece.image = piece.image.mirrored();
        mirror(piece.boxes, piece.image.width());
    }
    double size = _scale(torso.j, view);
    const CellJoints::Foot all = around(piece.boxes);
    Feet boxes(targets.size(), all);
    if (piece.boxes.size() == targets.size()) {
        boxes = piece.boxes;
    } else if (targets.size() == 1) {
        // Legs that stand together are one wide foot.
        const double wide = (targets[0].x1 - targets[0].x0) * scale / std::max(0.01, size);
        const CellJoints::Foot best = *std::ranges::min_element(
            piece.boxes, {}, [wide](const CellJoints::Foot& box) { return std::abs(box.x1 - box.x0 - wide); });
        if (wide <= 1.6 * (best.x1 - best.x0))
            boxes[0] = best;
    }
    const bool resized = std::abs(size - 1) > 0.03;
    size = resized ? size : 1;
    Area laid;
    for (size_t i = 0; i < targets.size(); i++) {
        const CellJoints::Foot &target = targets[i], &box = boxes[i];
        const Area strip = common({box.x0, 0, box.x1 - box.x0, piece.image.height()}, piece.image.area());
        if (strip.empty())
            continue;
        Image boot = piece.image.part(strip);
        const auto side = [size](int own) { return std::max(1, static_cast<int>(std::lround(own * size))); };
        if (resized)
            boot = boot.resized_hard(side(boot.width()), side(boot.height()));
        const Point sole = to + (Point((target.x0 + target.x1) / 2.0, target.y) - from) * scale;
        const Point corner = rounded(sole + (Point(strip.x, 0) - Point((box.x0 + box.x1) / 2.0, box.y)) * size);
        const Area own = {static_cast<int>(corner.x), static_cast<int>(corner.y), boot.width(), boot.height()};
        bridge(canvas, boot, own.x, own.y);
        lay(canvas, boot, boot.area(), own.x, own.y);
        const int x = std::min(laid.x, own.x), y = std::min(laid.y, own.y);
        laid = laid.empty() ? own
                            : Area{x, y, std::max(laid.x + laid.width, own.x + own.width) - x,
                                   std::max(laid.y + laid.height, own.y + own.height) - y};
    }
    return laid;
}

// Narrow gaps between trousers and shafts.
void figure_composer::bridge(Image& canvas, const Image& boot, int left, int top) {
    std::vector<int> tops(static_cast<size_t>(boot.width()), boot.height());
    for (int x = 0; x < boot.width(); x++)
        for (int y = boot.height() - 1; y >= 0; y--)
            if (is_opaque(boot.at(x, y)))
                tops[static_cast<size_t>(x)] = y;
    const int shaft = tops.empty() ? 0 : *std::ranges::min_element(tops);
    for (int x = 0; x < boot.width(); x++) {
        const int own = tops[static_cast<size_t>(x)], at_x = left + x, at_y = top + own;
        if (own == boot.height() || own > shaft + 2 || at_x < 0 || at_x >= canvas.width() || at_y < 1 ||
            at_y >= canvas.height() || is_opaque(canvas.at(at_x, at_y - 1)))
            continue;
        for (int up = 2; up <= BRIDGE + 1 && at_y - up >= 0; up++) {
            if (!is_opaque(canvas.at(at_x, at_y - up)))
                continue;
            Pixel filled = boot.at(x, own);
            filled.a = 255;
            for (int between = 1; between < up; between++)
                canvas.set(at_x, at_y - between, filled);
            break;
        }
    }
}

// Loose pixels around the boots that hang on nothing.
void figure_composer::drop_specks(Image& canvas, int top, Area area) {
    const int first = std::max(area.y, top - 1);
    area = common({area.x, first, area.width, area.y + area.height - first}, canvas.area());
    if (area.width < 3 || area.height < 2)
        return;
    std::vector<char> visited(static_cast<size_t>(area.width) * static_cast<size_t>(area.height), 0);
    const auto solid = [&](int x, int y) { return is_opaque(canvas.at(area.x + x, area.y + y)); };
    const auto seen = [&](int x, int y) -> char& { return visited[static_cast<size_t>(y * area.width + x)]; };
    struct Spot {
        int x, y;
    };
    std::vector<Spot> dropped;
    for (int y = 1; y < area.height; y++)
        for (int x = 0; x < area.width; x++) {
            if (seen(x, y) || !solid(x, y))
                continue;
            std::vector<Spot> group = {{x, y}};
            seen(x, y) = 1;
            bool held = false;
            for (size_t next = 0; next < group.size(); next++) {
                const Spot at = group[next];
                held |= at.x == 0 || at.x == area.width - 1;
                for (int down = -1; down <= 1; down++)
                    for (int across = -1; across <= 1; across++) {
                        const Spot near = {at.x + across, at.y + down};
                        if (near.x < 0 || near.x >= area.width || near.y >= area.height || !solid(near.x, near.y))
                            continue;
                        if (near.y == 0) {
                            held = true;
                        } else if (!seen(near.x, near.y)) {
                            seen(near.x, near.y) = 1;
                            group.push_back(near);
                        }
                    }
            }
            if (!held && group.size() <= SPECK)
                dropped.insert(dropped.end(), group.begin(), group.end());
        }
    for (const Spot& at : dropped)
        canvas.set(area.x + at.x, area.y + at.y, {});
}

// A person -----------------------------------------------------------------------------------------------------------

Image figure_composer::_compose(SpriteCell torso, SpriteCell legs, SpriteCell head, int view, int moment) {
    const CellJoints& t = torso.j;
    Image canvas(t.w + 2 * SIDE, t.h + PAD);
    const Point corner{SIDE, PAD};
    const bool from_behind = view >= 3, bare_hands = _parts.weapon == "fists";
    if (from_behind && !(bare_hands && !_source(torso.key)["hands"][view]["rect"].is_null()))
        _held(canvas, torso, view, moment);

    const bool other_legs = legs.key != torso.key;
    SpriteCell& lower = other_legs ? legs : torso;
    const std::optional<FeetPiece> feet = _feet_piece(view);
    const int cut_at = ankle(lower.j, _table);
    if (feet) {
        lower.image.clear({0, cut_at, lower.image.width(), lower.image.height() - cut_at});
        drop_slivers(lower.image, cut_at);
    }
    const Point from = other_legs ? Point(legs.j.hipx, legs.j.hip) : Point(),
                to = other_legs ? corner + Point(t.hipx, t.hip) : corner;
    const double scale = other_legs ? scaled(body(t) / body(legs.j)) : 1;
    if (other_legs) {
        paste(canvas, legs.image, {0, legs.j.hip, legs.j.w, legs.j.h - legs.j.hip}, from, to, scale);
        paste(canvas, torso.image, {0, t.neck, t.w, t.hip + 3 - t.neck}, {}, corner);
    } else {
        paste(canvas, torso.image, {0, t.neck, t.w, t.h - t.neck}, {}, corner);
    }
    if (feet) {
        const Area laid = _lay_feet(canvas, *feet, lower, torso, from, to, scale, view);
        constexpr int MORE = SPECK + 2;
        const int top = static_cast<int>(std::floor(to.y + (cut_at - from.y - SLIVER - 3) * scale));
        if (!laid.empty())
            drop_specks(canvas, std::max(1, top),
                        {laid.x - MORE, laid.y - MORE, laid.width + 2 * MORE, laid.height + 2 * MORE});
    }

    const Point hips = corner + Point(t.hipx, t.neck), neck = corner + Point(t.hx, t.neck);
    _overlay(canvas, "vest", _parts.vest, view, torso, hips, true);
    const bool has_hands = bare_hands && _own_hands(canvas, torso, view);
    _backpack(canvas, torso, view);
    _overlay(canvas, "back", _parts.pack, view, torso, neck);
    _overlay(canvas, "device", _parts.device, view, torso, hips, true);
    _head(canvas, torso, head, view);
    _overlay(canvas, "face", _parts.face, view, torso, neck);
    _overlay(canvas, "head", _parts.hat, view, torso, neck, false, !_parts.face.empty());
    _overlay(canvas, "nv", _parts.nv, view, torso, neck);
    if (!from_behind && !has_hands)
        _held(canvas, torso, view, moment);

    // The hips are its middle: so nobody jumps when he turns.
    const Area drawn = canvas.drawn();
    if (drawn.empty())
        return canvas;
    const int middle = SIDE + t.hipx, half = std::max({1, middle - drawn.x, drawn.x + drawn.width - middle});
    Image trimmed(2 * half, drawn.height);
    trimmed.copy(canvas, drawn, drawn.x - middle + half, 0);
    return trimmed;
}

void figure_composer::_head(Image& canvas, const SpriteCell& torso, const SpriteCell& head, int view) const {
    const CellJoints &t = torso.j, &h = head.j;
    const Point corner{SIDE, PAD};
    if (head.key == torso.key)
        return paste(canvas, torso.image, {0, 0, t.w, t.neck}, {}, corner);
    const double scale = scaled(body(t) / body(h));
    const Point anchor = corner + Point(t.hx, t.neck), own = Point(h.hx, h.neck);
    if (view == 2) {
        // The chin reaches below the neck: what the jacket shows there gives way.
        const int drop = static_cast<int>(std::lround(t.h * FACE_DROP));
        const bool ahead = torso.facing >= 0;
        canvas.clear({SIDE + (ahead ? t.hx - 2 : t.hx0 - 9), PAD + t.neck,
                      std::max(0, ahead ? t.hx1 - t.hx + 11 : t.hx - t.hx0 + 11), drop});
        const int left = ahead ? h.hx - 2 : h.hx0 - 9, right = ahead ? h.hx1 + 9 : h.hx + 2;
        paste(canvas, head.image, {left, h.neck, right - left, static_cast<int>(std::ceil(drop / scale)) + 1}, own,
              anchor, scale);
    }
    paste(canvas, head.image, {h.hx0 - 2, 0, h.hx1 - h.hx0 + 4, h.neck + 2}, own, anchor, scale);
}

// Sheets -------------------------------------------------------------------------------------------------------------

namespace {

// Whether somebody may glow in the colours of an arena's set: then his sheet says where.
bool may_glow(const LookParts& own) {
    const auto all = {&own.torso, &own.legs, &own.hat, &own.face, &own.vest, &own.boots, &own.gloves};
    return std::ranges::any_of(all, [](const std::string* part) { return part->find("pvp_") != part->npos; });
}

// Cells in rows of five, each in the corner of its slot. Accents part from the rest here.
figure_composer::Sheet atlas(const std::vector<Image>& cells, bool glows) {
    constexpr int COLUMNS = 5;
    int wide = 1, tall = 1;
    for (const Image& cell : cells) {
        wide = std::max(wide, cell.width());
        tall = std::max(tall, cell.height());
    }
    const int rows = static_cast<int>(cells.size()) / COLUMNS;
    figure_composer::Sheet made = {Image(COLUMNS * wide, rows * tall)};
    Value frames = Value::list();
    for (int row = 0; row < rows; row++) {
        Value own = Value::list();
        for (int column = 0; column < COLUMNS; column++) {
            const Image& cell = cells[static_cast<size_t>(row * COLUMNS + column)];
            made.picture.copy(cell, column * wide, row * tall);
            own.add(Value::list({column * wide, row * tall, cell.width(), cell.height()}));
        }
        frames.add(std::move(own));
    }
    made.form = Value::record({{"frames", frames}, {"rows", rows}});
    const int size = made.picture.width() * made.picture.height();
    Pixel* all = made.picture.pixels();
    if (!glows)
        return made;
    made.accents = made.picture;
    for (int i = 0; i < size; i++) {
        Pixel& accent = made.accents.pixels()[i];
        if (all[i].a == ACCENT_MARK)
            accent.a = all[i].a = 255;
        else
            accent = {0, 0, 0, accent.a};
    }
    return made;
}

}

Image figure_composer::front() {
    const wardrobe::Open open;
    Image standing =
        _compose(cell(_parts.torso, false, 0, 0), cell(_parts.legs, false, 0, 0), cell(_parts.head, false, 0, 0), 0);
    for (int i = 0; i < standing.width() * standing.height(); i++)
        if (Pixel& own = standing.pixels()[i]; own.a == ACCENT_MARK)
            own.a = 255;
    return standing;
}

Image figure_composer::near_by(std::string_view name) const {
    const Value& all = _table["portraits"];
    const auto drawn = [&all](const std::string& thing) {
        return cut(all[thing]["texture"], to_area(all[thing]["rect"]));
    };
    const std::string called = text::lower(name);
    const bool is_woman = std::ranges::any_of(text::split(called, " "),
                                              [this](std::string_view word) { return _table["women"].contains(word); });
    const std::string kind = is_woman ? "woman_" : "man_";
    uint32_t faces = 0;
    while (all.has(kind + std::to_string(faces)))
        faces++;
    if (faces == 0)
        return {};
    const std::string head = kind + std::to_string(text_hash(name) % faces);
    Image made = drawn(_parts.hat.empty() ? head : head + "_hat");
    // Jackets are called by their sheets: "unarmed/field_jacket".
    const std::string jacket = _parts.torso.substr(_parts.torso.rfind('/') + 1);
    for (const std::string& worn : {jacket, _parts.vest, _parts.pack, _parts.face, _parts.hat, _parts.nv})
        if (const Image own = drawn(worn); !own.empty())
            made.blend(own, 0, 0);
    return made;
}

figure_composer::Sheet figure_composer::walk() {
    const wardrobe::Open open;
    std::vector<Image> cells;
    for (int row = 0; row < 3; row++)
        for (int view = 0; view < 5; view++)
            cells.push_back(_compose(cell(_parts.torso, false, row, view), cell(_parts.legs, false, row, view),
                                     cell(_parts.head, false, row, view), view));
    Sheet made = atlas(cells, may_glow(_parts));
    made.form.set("facing", _source(_parts.torso)["facing"]);
    return made;
}

figure_composer::Sheet figure_composer::action(bool head_of_set) {
    const wardrobe::Open open;
    const Value &torso = _source(_parts.torso), &legs = _source(_parts.legs);
    Value fall = !head_of_set && torso.has("fall_bare") ? torso["fall_bare"] : torso["fall"];
    Value frames = fall["frames"], ways = fall["facing"];
    if (frames.size() < 6) {
        // A body that holds a weapon may have its own; else all fall like the bare one.
        const auto armed = [this](const Value& own, const std::string& key) {
            return _source(own["armed"].text(key))["action"];
        };
        fall = armed(torso, _parts.torso);
        if (!fall.has("cells"))
            fall = armed(legs, _parts.legs);
        if (!fall.has("cells"))
            fall = _source(_table["base"].view())["fall"];
        frames = Value::list({fall["cells"][0][4]});
        ways = Value::list({fall["frame_facing"][0][4]});
        for (const Value& next : fall["cells"][1].items())
            frames.add(next);
        for (const Value& next : fall["frame_facing"][1].items())
            ways.add(next);
    }
    const Value own = torso["action"]["frame_facing"];
    Value upright = Value::list();
    std::vector<Image> cells;
    for (int column = 0; column < 4; column++) {
        const int wanted = own.is_null() ? column % 2 : whole(own[0][column]);
        upright.add(wanted);
        cells.push_back(_compose(cell(_parts.torso, true, 0, column, wanted),
                                 cell(_parts.legs, true, 0, column, wanted), cell(_parts.head, true, 0, column, wanted),
                                 column % 2 == 0 ? 0 : 2, column));
    }
    Value lying = Value::list();
    for (int i = 0; i < 6; i++) {
        cells.push_back(cut(fall["texture"], to_area(frames[i])));
        (i == 0 ? upright : lying).add(ways[i]);
    }
    Sheet made = atlas(cells, may_glow(_parts));
    made.form.set("frame_facing", Value::list({upright, lying}));
    return made;
}
