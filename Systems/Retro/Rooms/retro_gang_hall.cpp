/*
 * Builds the hall of a gang's headquarters: its shell, the furniture for the room's solids,
 * fittings, lamps and light. build_place() makes the builder and waits for _build(), which runs
 * the steps in order and pauses between them to let frames pass. The steps share one mesh batch
 * and one collection of lamps, and give the kit a solid for what blocks the way. _shine() has to
 * be the last step, as it commits the batch and lights it. The look read in the constructor
 * decides the pictures, the skin and the colours throughout.
 */
#include "Systems/Retro/Rooms/retro_gang_hall.h"

#include <algorithm>
#include <map>

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_gang_kit.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Rooms/retro_furniture.h"
#include "Systems/Retro/Rooms/retro_interior.h"

namespace {

constexpr std::string_view PARTS[] = {"wall", "wall2", "floor", "roof", "door"};

// What stands on the floor, by what the room calls it; how high it blocks the way, and what it is made of.
struct Form {
    // `kind` is the room's word and `model` the one retro_gang_kit is asked for; the height and
    // the material go to the kit's solid.
    std::string_view kind, model;
    double height;
    std::string_view made_of;
};
// A kind that isn't listed is left to retro_furniture in _piece.
constexpr Form FORMS[] = {{"wall", "hq_pillar", 8.5, "concrete"}, {"partition", "hq_partition", 3, "wood"},
                          {"counter", "hq_bar", 1.14, "wood"},    {"sofa", "hq_sofa", 0.92, "wood"},
                          {"table", "hq_billiard", 0.88, "wood"}, {"cards", "hq_cards", 0.8, "wood"},
                          {"shelves", "hq_shelves", 3.2, "wood"}, {"jukebox", "hq_jukebox", 1.75, "wood"},
                          {"safe", "hq_safe", 1.5, "metal"},      {"barrels", "hq_barrel", 1, "wood"},
                          {"crate", "hq_crates", 1.7, "wood"}};

constexpr double RUNNER = 4.8, PIECE = 6;

}

bool retro_gang_hall::applies(std::string_view map, std::string_view room) {
    return map == gang_model::rules()["hq"]["map"].view() && room == "hall";
}

// The parts are read after the size is checked, so a missing or incomplete list gives the other
// colour.
Colour retro_gang_hall::_colour(const Value& three, const Colour& otherwise) {
    const auto part = [&](size_t i) { return static_cast<float>(three[i].real()); };
    return three.size() == 3 ? Colour{part(0), part(1), part(2)} : otherwise;
}

// The builder lives in this coroutine's frame, so awaiting _build() here keeps it alive until the
// hall is done. The kit is held by reference and must live as long.
Task<> retro_gang_hall::build_place(RetroKit& kit) {
    retro_gang_hall hall(kit);
    co_await hall._build();
}

// _id is read from _look, so the class has to declare _look first: members are initialised in the
// order of their declaration, not of this list.
retro_gang_hall::retro_gang_hall(RetroKit& kit)
    : RetroBuilder(kit),
      _look(gang_model::hall_look(kit.place.gang["look"].view())),
      _id(_look["id"].text()),
      _shell(kit.place.rect(kit.place.room["bounds"])) {
    if (!_id.empty())
        _skin = RetroAssets::cutout(RetroAssets::model_picture_path("hq_kit_" + _id), {0.3f, 0.25f, 0.2f});
}

Finish retro_gang_hall::_surface(std::string_view part) const {
    return RetroAssets::surface("sets/gang_hq_" + _named(part));
}

// Shines by itself. Equal ones are the same.
Finish retro_gang_hall::_glowing(const Colour& colour) {
    // Kept until the program ends, under the colour's three parts as text. Alpha isn't in the key,
    // so colours that differ in it alone share a finish.
    static std::map<std::string, Finish> known;
    Finish& finish = known[worded("%f %f %f", colour.r, colour.g, colour.b)];
    if (!finish)
        finish = Finish({.tint = colour, .lit = false});
    return finish;
}

// Each look has pictures of its own.
std::string retro_gang_hall::_named(std::string_view picture) const {
    // For the id "red", "wall" becomes "red_wall"; with an empty id the name stays as it is.
    return (_id.empty() ? "" : _id + "_") + std::string(picture);
}

Task<> retro_gang_hall::_build() {
    _place.progress.emit("Пол, стены и потолок", 0.2);
    _place.ambient_sound = _look["sound"].text("amb_underground.wav");
    _place.inner_shell = _shell;
    _place.inner_height = HEIGHT;
    // The names are built just as in _surface, so that the pictures read here are those the shell
    // asks for next.
    for (const std::string_view part : PARTS)
        co_await _kit.read(RetroAssets::texture_path("sets/gang_hq_" + _named(part)));
    _add_shell();
    _kit.bounds->add_walls(_shell, HEIGHT);
    co_await _kit.frame();

    _place.progress.emit("Мебель и предметы", 0.45);
    // Solids and labels go by the same index, so labels() has to give one for each solid, in the
    // same order.
    const Value solids = _place.room["solids"], objects = _place.room["objects"];
    const std::vector<std::string> kinds = _kit.interior->labels();
    for (size_t i = 0; i < kinds.size(); i++) {
        co_await _kit.slice();
        // A solid that is some keeper's cover becomes his counter, whatever its label says. If
        // several keepers name the same one, the last of them counts.
        const Value* keeper = nullptr;
        for (const Value& object : objects.items())
            if (object["kind"].view() == "npc" && object["cover"] == solids[i])
                keeper = &object;
        if (keeper)
            _counter(_place.rect(solids[i]), *keeper);
        else
            _piece(_place.rect(solids[i]), kinds[i]);
    }
    _fit_out();
    co_await _kit.frame();

    _place.progress.emit("Свет", 0.65);
    for (const Value& object : objects.items())
        if (object["kind"].view() == "npc") {
            _name_keeper(object);
            co_await _kit.slice();
        }
    _name_gang();
    _banners();
    co_await _kit.slice();
    _decorate();
    co_await _kit.slice();
    co_await _shine();
}

void retro_gang_hall::_add_shell() {
    constexpr double FLOOR_TILE = 4, ROOF_TILE = 6;
    _batch.flat(_surface("floor"), _shell, 0, FLOOR_TILE);
    _batch.flat(_surface("roof"), _shell, HEIGHT, ROOF_TILE, false);
    for (const Side side : SIDES) {
        // Seen from within.
        const WallFace wall = retro_facade::face_of(_shell, side);
        // Pictures are stretched or squeezed to end at the corner: five along a wall of 30 m are 6
        // m wide each.
        const double wide = wall.length() / _pictures_along(wall.length());
        _batch.wall(_surface(side == Side::north ? "wall2" : "wall"), wall.right, wall.left, 0, HEIGHT, {wide, HEIGHT});
    }
    constexpr double GATE = 4.4;
    // Three centimetres in from the southern wall, so that the gate and the wall don't share a
    // plane. Its ends go from east to west, for it is seen from the north.
    const Point foot{_shell.center().x, _shell.bottom() - 0.03};
    _batch.panel(_surface("door"), foot + Point{GATE / 2, 0}, foot - Point{GATE / 2, 0}, 0, GATE);
}

// Furniture ----------------------------------------------------------------------------------------------------------

void retro_gang_hall::_piece(const Rect& ground, std::string_view kind) {
    if (kind == "stand")
        return _add_stand(ground);
    const auto* form = std::ranges::find(FORMS, kind, &Form::kind);
    // Shelves stand along the northern wall, and whoever sits down looks at the screen where there is one.
    const Point way = ground.center() - _shell.center(), side{way.x < 0 ? 1.0 : -1.0, 0};
    // `side` points from the piece towards the middle of the hall. A sofa in the western half has
    // {1, 0}, so taking it away turns the sofa to the western wall; without a covered wall it
    // looks at the middle, like the rest.
    const Point toward = kind == "shelves"                      ? ground.center() + Point{0, 4}
                         : kind == "sofa" && _covers_wall(side) ? ground.center() - side
                                                                : _shell.center();
    // The test against the end has to come first, as `form` points to nothing there. If put()
    // gives no model, the piece is built from boxes below.
    if (form != std::end(FORMS) &&
        retro_gang_kit::put(_batch, form->model, ground, {.toward = toward, .skin = _skin})) {
        // Kept for later steps, and just for pillars whose model was put.
        if (kind == "wall")
            _pillars.push_back(ground);
        return _kit.solid(ground, form->height, form->made_of);
    }
    // USUAL has no list for "post", so a label that tells nothing takes the first usual piece of a
    // home, a bed.
    const retro_furniture::Piece made =
        retro_furniture::build(_batch, ground, retro_furniture::kind(kind, "post", 0), "post", HEIGHT);
    _kit.solid(ground, made.height, "wood");
}

// The first look shows what it has there; others set up something of their own.
void retro_gang_hall::_add_stand(const Rect& ground) {
    constexpr std::string_view SHOWN[] = {"hq_jukebox", "hq_safe", "hq_barrel", "hq_crates"};
    constexpr double BLOCKS = 2;
    // The count of stands so far picks the model, so the push has to come after it: the first
    // stand gets the jukebox, the fifth the jukebox again.
    if (_id.empty())
        retro_gang_kit::put(_batch, SHOWN[_stands.size() % std::size(SHOWN)], ground, {.toward = _shell.center()});
    _stands.push_back(ground);
    _kit.solid(ground, BLOCKS, "wood");
}

void retro_gang_hall::_counter(const Rect& ground, const Value& keeper) {
    constexpr double HIGH = 1.14;
    // The bar is turned towards the keeper's point.
    const Point before = _place.m(keeper["point"]).ground();
    retro_gang_kit::put(_batch, "hq_bar", ground, {.toward = before, .skin = _skin});
    _kit.solid(ground, HIGH, "wood");
    // He stands on a step, with a lamp before him: the counter is a high one.
    constexpr double STEP = 0.25;
    const RetroPopulation::Stand stand = _place.population->stand_of(keeper);
    const Point foot = stand.place.ground();
    // The keeper is lifted by the height of the step and keeps his facing. The step below him is
    // 0.9 m square, so the two heights must change together.
    _place.population->stand_at(keeper["id"].view(), {raised(foot, STEP), stand.facing});
    _batch.box(Rect(foot, {}).grown(0.45), 0, STEP, RetroMeshBatch::sides(_surface("door"), {2, 2}));
    _batch.flat(_surface("floor"), Rect(foot, {}).grown(0.45), STEP, 4);
    _light.add_lamp(raised(ground.center(), 3), 2.5);
}

// What belongs to every hall and blocks no way.
void retro_gang_hall::_fit_out() {
    const double middle = _shell.center().x, top = _shell.y, south = _shell.bottom();
    const auto put = [&](std::string_view model, const Rect& ground) {
        retro_gang_kit::put(_batch, model, ground, {.skin = _skin});
    };
    put("hq_vault", {middle - 2.8, top + 0.02, 5.6, 0.34});
    _picture("Data/Art/Retro/decor/gang_vault.png", {{middle, 3.05, top + 0.3}, {0, 1}}, {4.4, 4.4});
    // Pieces follow one another without a gap, and the last ends more than a metre before the
    // southern wall. In a hall 40 m deep they start at 10, 16, 22 and 28 m, and the runner ends at
    // 34.
    for (double from = top + 10; from < south - 7; from += PIECE)
        put("hq_rug", {middle - RUNNER / 2, from, RUNNER, PIECE});
    put("hq_rug", {_shell.x + 9, _shell.center().y - 4, 12, 12});
    put("hq_rug", {_shell.right() - 21, _shell.center().y + 2, 12, 8});
    // Before the vault stands the brightest lamp, so that one sees from the door where the way leads.
    constexpr double BEFORE_VAULT = 11, CHANDELIER = 17;
    _light.add_lamp({middle, 4.5, top + 3}, BEFORE_VAULT, false);
    // Four lamps stand 12 m to either side of the middle, so they need a hall wider than 24 m.
    for (const Point at : {Point{middle - 12, top + 12},
                           {middle + 12, top + 12},
                           {middle - 12, south - 10},
                           {middle + 12, south - 10},
                           _shell.center()}) {
        // _chandelier adds what one sees, and the lamp after it adds the light. It hangs 0.2 m
        // above the middle of the glowing ball; keep both in step when changing either height.
        _chandelier(at);
        _light.add_lamp(raised(at, HEIGHT - 1.6), CHANDELIER, false);
    }
}

void retro_gang_hall::_chandelier(Point at) {
    constexpr double SIDE = 2.6, LOW = HEIGHT - 2.1;
    retro_gang_kit::put(_batch, "hq_chandelier", {at - Size{SIDE, SIDE} / 2, {SIDE, SIDE}},
                        {.bottom = LOW, .skin = _skin});
    // A look without a list for its glow gets the model alone.
    if (!_look["glow"].is_list())
        return;
    // Flattened to 0.6 of its height, the ball reaches from the chandelier's lower edge to 0.6 m
    // above it.
    _batch.mesh(_glowing(_colour(_look["glow"])), shapes::sphere(0.5, 8, 4),
                Transform3::shift(raised(at, LOW + 0.3)) * Transform3::scale({1, 0.6, 1}));
}

// Light --------------------------------------------------------------------------------------------------------------

Task<> retro_gang_hall::_shine() {
    // Lamps are a part of the walls' light; what isn't a part of the hall's mesh has only this.
    constexpr double AROUND = 0.25, FOG = 0.006;
    _place.environment = RetroInterior::environment(false);
    _place.environment->ambient = _colour(_look["ambient"]);
    // Without a value in the look this is 0.72 * 0.25 = 0.18.
    _place.environment->ambient_energy = _look["ambient_energy"].real(0.72) * AROUND;
    _place.environment->fog_density = FOG;
    const auto energy = static_cast<float>(_look["lamp_energy"].real(1));
    // The strength is multiplied into the colour, and tubes without a colour of their own take
    // over the result, strength included.
    const Colour lamps = _colour(_look["lamps"][0]) * Colour{energy, energy, energy};
    // Black stands for no light: a look that names no daylight or sun gets none of it.
    _place.lighting->set_room_colours({_colour(_look["daylight"], {0, 0, 0}), lamps,
                                       _colour(_look["tubes"][0]["colour"], lamps), _colour(_look["sun"], {0, 0, 0})});
    // Commits the batch, so whatever belongs to the hall's mesh must be in it by now, and the
    // room's colours must be set before the lamps shine.
    _kit.mesh(co_await _light.shine(_batch.commit("hall"), *_place.lighting));
    // These finishes aren't lit with the hall's mesh, so each takes the light's tint at its own
    // place.
    for (auto& [finish, at] : _turning)
        finish.set_tint(_place.lighting->figure_tint(at));
}
