// The row of furniture in the recess behind a room.
#include <algorithm>
#include <map>

#include "Systems/Retro/Rooms/retro_furnishing.h"

namespace {

// A piece of the back wall's row, and how wide it is.
struct Pick {
    // Both fields feed span() in wall_row: the width is metres along the wall, and it shrinks
    // where a free stretch ends sooner.
    std::string_view kind;
    double width;
};
// A piece is drawn from here anew at each place, so one listed twice comes twice as often: shelves
// are two of the five entries for "home", 40 % of the draws. No list may be empty, since the index
// runs up to its size less one, and "home" must stay, because unknown styles fall back on it.
const std::map<std::string_view, std::vector<Pick>> WALL_PIECES = {
    {"home", {{"cabinet", 1.3}, {"shelves", 1.8}, {"table", 1.4}, {"crate", 0.9}, {"shelves", 1.2}}},
    {"office", {{"cabinet", 1.2}, {"shelves", 2}, {"cabinet", 1.2}, {"table", 1.6}}},
    {"clinic", {{"cabinet", 1.2}, {"shelves", 1.8}, {"table", 1.3}, {"cabinet", 0.9}}},
    {"shop", {{"shelves", 2.2}, {"shelves", 1.8}, {"crate", 1}}},
    {"workshop", {{"shelves", 2.2}, {"table", 2}, {"crate", 1.1}, {"cabinet", 1}}},
    {"barracks", {{"cabinet", 0.9}, {"cabinet", 0.9}, {"crate", 1}, {"table", 1.4}}},
};
// Where there are limits, each of these at most once.
const std::map<std::string_view, std::vector<Pick>> WALL_QUEUES = {
    {"classroom", {{"cabinet", 1.2}, {"cabinet", 1.2}}},
    {"office", {{"cabinet", 1.2}, {"cabinet", 1.2}, {"shelves", 1.6}, {"table", 1.4}}},
    {"home", {{"cabinet", 1.2}, {"shelves", 1.4}, {"crate", 0.9}, {"sofa", 2}, {"table", 1.3}}},
};

// A stretch of the back wall along x, in metres.
struct Span {
    double from, to;

    // Strictly more than zero, so spans that merely touch don't meet: 0 to 1 and 1 to 2 are apart.
    bool meets(const Span& other) const { return std::min(to, other.to) - std::max(from, other.from) > 0; }
};

// Walks from west to east and keeps what lies between the taken spans, which may overlap and come
// in any order. Of 0 to 10, with 2 to 4 and 3 to 5 taken, there remain 0 to 2 and 5 to 10.
std::vector<Span> free_spans(const Span& whole, std::vector<Span> taken) {
    constexpr double LEAST = 0.05;
    std::ranges::sort(taken, {}, &Span::from);
    std::vector<Span> all;
    const auto add = [&](double from, double to) {
        if (to - from > LEAST)
            all.push_back({from, to});
    };
    double at = whole.from;
    for (const Span& one : taken) {
        // A span that begins beyond the wall's end is cut to it here, and one that begins before
        // `at` gives a negative length, which add() drops.
        add(at, std::min(one.from, whole.to));
        // The larger of both, for a short span may lie within a longer one: after 2 to 6, a span
        // of 3 to 4 must not bring the start back to 4.
        at = std::max(at, one.to);
    }
    add(at, whole.to);
    return all;
}

bool is_tall(std::string_view kind) {
    return kind == "cabinet" || kind == "shelves" || kind == "stove";
}

// Metres of the back wall that nothing may take.
std::vector<Span> taken_spans(const RetroFurnishing& furnishing, const std::vector<Point>& doors) {
    // A door counts if it is less than BY_DOOR from the room's northern edge, and then clears
    // DOOR_FREE to either side: one at x = 5 takes 3.6 to 6.4.
    constexpr double BESIDE = 0.12, BY_DOOR = 1.6, DOOR_FREE = 1.4, KEEPER = 0.75, BOARD = 3;
    const Rect &bounds = furnishing.room.bounds, &shell = furnishing.room.shell;
    std::vector<Span> taken;
    for (const RetroFurnishing::Against& piece : furnishing.against)
        if (piece.ground.y <= bounds.y + 0.05)
            taken.push_back({piece.ground.x - BESIDE, piece.ground.right() + BESIDE});
    for (const Point door : doors)
        if (door.y - bounds.y < BY_DOOR)
            taken.push_back({door.x - DOOR_FREE, door.x + DOOR_FREE});
    // Nothing hides whoever stands there.
    for (const RetroFurnishing::Keeper& keeper : furnishing.keepers)
        if (keeper.facing.y > 0.5)
            taken.push_back({keeper.at.x - KEEPER, keeper.at.x + KEEPER});
    // The middle three metres of a classroom's back wall stay bare.
    if (furnishing.classroom())
        taken.push_back({shell.center().x - BOARD / 2, shell.center().x + BOARD / 2});
    return taken;
}

// Where nothing tall may stand: before the windows of that wall, and in the corners, for those of the others.
std::vector<Span> window_spans(const Rect& shell, double half) {
    // One window for each full BAY of wall, spread evenly: 10 m give two, with their middles at
    // 2.5 and 7.5 m. A wall shorter than BAY has none, and the loop that divides by the count
    // doesn't run.
    constexpr double BAY = 3.4, CORNER = 1.3;
    std::vector<Span> bays = {{shell.x, shell.x + CORNER}, {shell.right() - CORNER, shell.right()}};
    const int count = static_cast<int>(shell.width / BAY);
    for (int i = 0; i < count; i++) {
        const double middle = shell.x + (i + 0.5) * shell.width / count;
        bays.push_back({middle - half, middle + half});
    }
    return bays;
}

}

void RetroFurnishing::wall_row(RetroMeshBatch& batch, const std::vector<Point>& doors, bool has_stove,
                               std::string_view lived_set) {
    constexpr double LEAST = 0.8, FROM_ENDS = 0.04, STEP = 0.4;
    const Rect& shell = room.shell;
    const bool lesson = classroom(), limited = lesson || _is_limited();
    // Pupils need the light, and in a small house of logs a wardrobe would take it from two windows.
    const std::vector<Span> bays = window_spans(shell, lesson || lived_set == "residential_izba" ? 1.65 : 0.8);
    // The draws are keyed by map and room, so a room keeps its row from one visit to the next.
    // Another draw added in the loop below would shift those after it.
    Random random = RetroKit::draws(_place.map_id + "/" + _place.room_id + "/wall");
    const auto known = WALL_PIECES.find(room.style);
    const std::vector<Pick>& picks = known == WALL_PIECES.end() ? WALL_PIECES.at("home") : known->second;
    std::vector<Pick> queue;
    // A limited room works through a fixed queue instead of drawing freely. at() throws for a
    // style without a queue, so a style needs one before _is_limited() may hold for it.
    if (limited)
        for (const Pick& pick : WALL_QUEUES.at(lesson ? "classroom" : std::string_view(room.style)))
            if (lesson || _may_hold(pick.kind)) {
                queue.push_back(pick);
                kinds[std::string(pick.kind)]++;
            }
    bool stove = lived_set != "residential_flat" && room.style == "home" && !has_stove;

    // The free spans are worked out once, before the first piece stands. What _stand_at_wall adds
    // to `against` meanwhile doesn't change them; `at` alone keeps the new pieces apart.
    for (const Span& free : free_spans({shell.x + FROM_ENDS, shell.right() - FROM_ENDS}, taken_spans(*this, doors)))
        for (double at = free.from; free.to - at >= LEAST;) {
            Pick pick = picks[static_cast<size_t>(random.whole(0, static_cast<int64_t>(picks.size()) - 1))];
            // Both lambdas see the current `at`, so the same pick may hide a window here and not a
            // step further on.
            const auto span = [&](double width) { return Span{at, at + std::min(width, free.to - at)}; };
            const auto hides_window = [&](const Pick& one) {
                return is_tall(one.kind) &&
                       std::ranges::any_of(bays, [&](const Span& bay) { return bay.meets(span(one.width)); });
            };
            // The stove goes before whatever was drawn, at the first place with 1.5 m left, and
            // clearing the flag keeps it to one.
            if (stove && free.to - at >= 1.5) {
                pick = {"stove", 1.5};
                stove = false;
                kinds["stove"]++;
            } else if (limited) {
                // Leaves this free span, not the row: a stove that is still waiting may find its
                // 1.5 m in the next one.
                if (queue.empty())
                    break;
                pick = queue.front();
                // The front piece slides along in steps until it clears the windows. If the span
                // ends first, it is still in the queue and tries the next span.
                if (hides_window(pick)) {
                    at += STEP;
                    continue;
                }
                queue.erase(queue.begin());
            } else if (hides_window(pick)) {
                // Low pieces may stand before a window, so one of them takes the place of the tall
                // one.
                pick = random.chance(0.6) ? Pick{"table", 1.4} : Pick{"crate", 1};
            }
            const Span its = span(pick.width);
            _stand_at_wall(batch, pick.kind, its.from, its.to);
            at = its.to + random.real(0.2, 1.1);
        }
}

// Fills the recess between the shell's northern edge and the room's, less 2 cm at the front and
// the back, so the recess must be deeper than 4 cm.
void RetroFurnishing::_stand_at_wall(RetroMeshBatch& batch, std::string_view kind, double from, double to) {
    const Rect& shell = room.shell;
    const Rect ground{from, shell.y + 0.02, to - from, room.bounds.y - shell.y - 0.04};
    retro_furniture::Piece piece = _build(batch, ground, std::string(kind), "south");
    piece.wall = true;
    // The fire is west of the middle because stove() has its door at 0.2 to 0.5 of the width, with
    // the middle at 0.35. For a stove 1.5 m wide that is 0.225 m off centre.
    if (kind == "stove" && room.inhabited)
        fires.push_back(raised({ground.center().x - 0.15 * ground.width, ground.bottom() + 0.25}, 0.6));
    furniture.push_back(piece);
    against.push_back({ground, piece.height});
}
