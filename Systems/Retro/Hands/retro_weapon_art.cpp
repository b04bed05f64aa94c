/*
 * Chooses the pictures for a held item and reads from their pixels where its parts lie. The choice
 * goes from the particular to the general: the item's own entry in the table first, its class
 * last, and a name counts only if its picture exists. The measuring works on alpha alone and
 * returns shares of the picture's sides, so the results hold at whatever size it is drawn. Nothing
 * is cached here but the table.
 */
#include "Systems/Retro/Hands/retro_weapon_art.h"

#include "Data/Models/combat_presentation.h"
#include "Data/Models/game_data.h"
#include "Data/Models/strike_model.h"
#include "Systems/Retro/Figures/retro_actor.h"

namespace {

struct Family {
    std::string_view family;
    std::string_view weapon_class;
};
// What an item is whose class the table doesn't tell.
constexpr Family FAMILIES[] = {{"pistol", "pistol"},   {"starter", "pistol"}, {"automatic", "rifle"},
                               {"longgun", "shotgun"}, {"melee", "blunt"},    {"grenade", "grenade"},
                               {"unarmed", "fists"}};
// "ak" is no class that the families give; ads_for puts it in place of rifle or lmg before it
// searches here.
constexpr std::string_view WITH_SIGHTS[] = {"pistol", "energy_pistol", "smg",    "rifle",
                                            "lmg",    "shotgun",       "energy", "ak"};

const Value& table() {
    static const Value& parsed = game_data::parsed("fp_weapons.json");
    return parsed;
}

// The item's own entry wins over its family. An unknown family gives an empty class.
std::string class_of(std::string_view item, std::string_view family) {
    const Value& own = table()["item_class"][item];
    if (own.is_text())
        return own.text();
    for (const Family& row : FAMILIES)
        if (row.family == family)
            return std::string(row.weapon_class);
    return {};
}

bool solid(const Image& picture, int x, int y) {
    return picture.at(x, y).a > 127;
}

// The first solid pixel of a row from there on; -1 for none.
int first_in_row(const Image& picture, int y, int from) {
    for (int x = from; x < picture.width(); x++)
        if (solid(picture, x, y))
            return x;
    return -1;
}

// Scans from the top, so the first hit is the leftmost pixel of the highest row that has one. A
// picture without solid pixels gets the same default as Shape.
Point find_muzzle(const Image& picture) {
    for (int y = 0; y < picture.height(); y++)
        if (const int x = first_in_row(picture, y, 0); x >= 0)
            return {static_cast<double>(x) / picture.width(), static_cast<double>(y) / picture.height()};
    return {0.3, 0};
}

// The leftmost edge near the muzzle is the barrel's end; the bore is its middle.
Point find_bore(const Image& picture, Point muzzle) {
    // Starts 14 % of the width left of the muzzle; solid pixels further left don't count as the
    // barrel.
    const int start = std::max(0, static_cast<int>((muzzle.x - 0.14) * picture.width()));
    int best = -1, first = 0, last = 0;
    for (int y = 0; y < picture.height() / 5; y++) {
        const int x = first_in_row(picture, y, start);
        if (x < 0)
            continue;
        // An edge more than one pixel further left starts a new barrel end; one within a pixel
        // only extends it. Rows 0 to 4 with edges at 40, 40, 37, 37, 38 give a best of 37 over
        // rows 2 to 4, so the bore lies at row 3.
        if (best < 0 || x < best - 1) {
            best = x;
            first = last = y;
        } else if (std::abs(x - best) <= 1) {
            best = std::min(best, x);
            last = y;
        }
    }
    return best < 0 ? muzzle
                    : Point{static_cast<double>(best) / picture.width(), (first + last) / 2.0 / picture.height()};
}

// From the wrist to the middle of what is held.
double find_lean(const Image& picture, double wrist) {
    Point sum;
    int count = 0;
    // Every fourth pixel both ways is enough for an average, at a sixteenth of the work.
    for (int y = 0; y < picture.height(); y += 4)
        for (int x = 0; x < picture.width(); x += 4)
            if (solid(picture, x, y)) {
                sum += Point{static_cast<double>(x), static_cast<double>(y)};
                count++;
            }
    if (count == 0)
        return 0;
    const Point way = sum / count - Point{wrist * picture.width(), static_cast<double>(picture.height())};
    // The picture's y grows downward, hence the minus: straight up is 0, and a way of 10 right and
    // 10 up is a lean of 45 degrees to the right.
    return std::atan2(way.x, -way.y);
}

}

// Tries the item's own name, then for blows the names that its melee view lists, in their order,
// and at last its class. A name without a sheet is passed over, not returned.
std::string retro_weapon_art::sprite_for(std::string_view item, std::string_view family) {
    if (item.empty())
        return {};
    const auto known = [](const Value& name) {
        const std::string key = "weapon/" + name.text();
        return name.is_text() && RetroActor::sheets().has(key) ? key : std::string();
    };
    std::string key = known(table()["items"][item]);
    if (key.empty() && kind_of(family) == Kind::melee) {
        const Value look = combat_presentation::melee_view(item);
        for (const Value& name : look["sprites"].items())
            if (key.empty())
                key = known(name);
    }
    return key.empty() ? known(table()["classes"][class_of(item, family)]) : key;
}

std::string retro_weapon_art::ads_for(std::string_view item, std::string_view family) {
    const auto known = [](std::string_view name) {
        const std::string path = "Data/Art/Retro/weapon/ads/ads_" + std::string(name) + ".png";
        return Picture::exists(path) ? path : std::string();
    };
    // A weapon that has a picture of its own may have its own sights, too.
    constexpr std::string_view HELD = "fp_";
    // An item drawn as "fp_x" looks for "ads_x.png" and falls through to its class when that
    // doesn't exist.
    if (const std::string_view own = table()["items"][item].view(); own.starts_with(HELD))
        if (std::string path = known(own.substr(HELD.size())); !path.empty())
            return path;
    std::string weapon_class = class_of(item, family);
    if ((weapon_class == "rifle" || weapon_class == "lmg") && table()["ak_items"].contains(item))
        weapon_class = "ak";
    const bool has_sights = std::ranges::find(WITH_SIGHTS, weapon_class) != std::end(WITH_SIGHTS);
    return has_sights ? known(weapon_class) : std::string();
}

retro_weapon_art::Kind retro_weapon_art::kind_of(std::string_view family) {
    // Whatever is neither a blow nor a grenade counts as a firearm, unknown families included.
    return strike_model::is_blow(family) ? Kind::melee : family == "grenade" ? Kind::grenade : Kind::firearm;
}

// The order matters: the bore is searched around the muzzle, and the lean starts from the middle
// of the cut. An empty picture keeps the defaults.
retro_weapon_art::Shape retro_weapon_art::measure(const Image& picture, Kind kind) {
    Shape shape;
    if (picture.empty())
        return shape;
    shape.muzzle = find_muzzle(picture);
    shape.bore = find_bore(picture, shape.muzzle);
    const int lowest = picture.height() - 1, rightmost = picture.width() - 1;
    if (const int first = first_in_row(picture, lowest, 0); first >= 0) {
        // Needs no lower bound, as the row is known to hold a solid pixel. With pixels 30 to 79
        // solid of 100, the cut runs from 0.3 to 0.8.
        int last = rightmost;
        while (!solid(picture, last, lowest))
            last--;
        shape.cut_from = static_cast<double>(first) / picture.width();
        shape.cut_to = (last + 1.0) / picture.width();
    }
    if (kind == Kind::melee)
        shape.lean = find_lean(picture, (shape.cut_from + shape.cut_to) / 2);
    // A found stock is below 1, which ends the loop at the topmost solid pixel of the right edge.
    for (int y = 0; kind == Kind::firearm && shape.stock > 1 && y < picture.height(); y++)
        if (solid(picture, rightmost, y))
            shape.stock = static_cast<double>(y) / picture.height();
    return shape;
}

retro_weapon_art::Span retro_weapon_art::span(const RetroSheet& sheet) {
    // Starts inside out, so that the first drawn cell sets both ends. The result covers the first
    // cell of all rows together and so stays the same while one steers.
    Span span{1, 0};
    for (int row = 0; row < sheet.rows(); row++) {
        const Image cell = sheet.picture.part(sheet.cell(row, 0)).image();
        const Area drawn = cell.drawn();
        if (drawn.empty())
            continue;
        span.from = std::min(span.from, static_cast<double>(drawn.x) / cell.width());
        span.to = std::max(span.to, static_cast<double>(drawn.x + drawn.width) / cell.width());
    }
    return span.to > span.from ? span : Span();
}
