// The frame as a whole: its things, finishes, lamps and calls.
#include "Platform/Space/scene.h"

#include <algorithm>

#include "Platform/Space/finish_state.h"
#include "Platform/Space/skins.h"

using namespace space_parts;

// Runs before anything is collected or added for a frame. The finished batches in _solid and
// _veils aren't cleared, only their counts go to zero, so that _batch can use the memory of their
// indices again. The environment is kept as a pointer and must outlive the frame's use of it.
void Scene::begin(const Eye& eye, const Environment& environment) {
    // Scenes begun on one thread share this counter, so what _known found out about a finish for
    // one frame isn't taken for that of another.
    thread_local uint64_t numbers = 0;
    _number = ++numbers;
    _eye = eye;
    _environment = &environment;
    _sun = _to_sun = {};
    _lamps.clear();
    _shown.clear();
    _growths.clear();
    _sprites.clear();
    _kinds.clear();
    _standing.clear();
    _near.clear();
    _lamp_lists.clear();
    _rows.clear();
    _frames.clear();
    _corners.clear();
    _reals.clear();
    _own_shaders.clear();
    _solid_count = _veil_count = 0;
    _has_trial = false;
}

void Scene::collect(const Node& node, const Transform3& to_world) {
    for (Node* child : node.children()) {
        // A hidden child takes all that hangs below it along.
        if (!child->visible() || child->switched_off())
            continue;
        auto* thing = dynamic_cast<Thing*>(child);
        if (!thing) {
            // What isn't a thing brings no transform, so its children stand in the same space as
            // itself.
            collect(*child, to_world);
            continue;
        }
        const Transform3 own = to_world * thing->transform();
        // A reach of zero or less sets no limit. Beyond it the children are left out too, even one
        // that stands nearer to the eye.
        if (thing->reach > 0 && (Triple(own.origin) - _eye.place).length() > thing->reach)
            continue;
        thing->show(*this, own);
        collect(*thing, own);
    }
}

void Scene::finish() {
    for (const Shown& shown : _shown)
        _pick(shown);
    std::sort(_near.begin(), _near.end(), [](const Near& a, const Near& b) { return a.distance < b.distance; });
    _put_up_screen();
    for (const Near& near : _near)
        _add(near);
    for (const Growth& growth : _growths)
        _pick(growth);
    for (const auto& [sprite, frame] : _sprites)
        _pick(*sprite, frame);
    // Only the first _solid_count batches belong to this frame; those behind are leftovers.
    // Sorting moves batches, so it has to wait until all are filled.
    std::sort(_solid.begin(), _solid.begin() + static_cast<std::ptrdiff_t>(_solid_count),
              [](const Batch& a, const Batch& b) {
                  const auto rank = [](const Batch& batch) {
                      const Shading& shading = batch.kind.shading;
                      // Grounds have shaders of their own and cost most: they fill what the rest leaves.
                      return std::tuple(shading.own && !shading.cut, shading.cut, shading.by_corner, batch.distance);
                  };
                  return rank(a) < rank(b);
              });
    // The negative distance puts far before near: of 10 and 40, the 40 comes first. Priority
    // outweighs distance, and equal ones keep the order in which they were added.
    std::stable_sort(_veils.begin(), _veils.begin() + static_cast<std::ptrdiff_t>(_veil_count),
                     [](const Batch& a, const Batch& b) {
                         return std::tuple(a.kind.over_all, a.kind.priority, -a.distance) <
                                std::tuple(b.kind.over_all, b.kind.priority, -b.distance);
                     });
    // Compares neighbours only, so it needs the sorted order.
    _join_veils();
    // Either no corner has an entry here or each one has.
    if (!_reals.empty())
        _reals.resize(_corners.size());
}

// Alike ones that follow each other from far to near take one call: marks on a wall, puffs of smoke.
void Scene::_join_veils() {
    // Without this the count would become 1 and bring back a batch of an earlier frame.
    if (_veil_count == 0)
        return;
    size_t last = 0;
    for (size_t i = 1; i < _veil_count; i++) {
        // Closes the gaps in place: of A A B A the second A goes into the first and B moves up,
        // but the last A stays by itself, as B must be drawn between. That leaves three.
        if (_veils[i].joins(_veils[last])) {
            std::vector<uint32_t>& indices = _veils[last].indices;
            indices.insert(indices.end(), _veils[i].indices.begin(), _veils[i].indices.end());
        } else if (++last != i) {
            // Swapped rather than overwritten, so the used-up batch keeps its memory for later.
            std::swap(_veils[last], _veils[i]);
        }
    }
    _veil_count = last + 1;
}

// Finishes -----------------------------------------------------------------------------------------------------------

namespace {

Kind kind_of(const FinishLook& look, int texture) {
    Kind kind;
    kind.shading.lit = look.lit;
    kind.shading.fogged = look.fogged;
    kind.shading.cut = look.cover == Cover::cut;
    // One that doesn't glow yet may do so later: sorting a large mesh anew takes time.
    kind.shading.glows = look.glow_energy > 0 || look.glow_picture || !(look.glow == Colour());
    kind.shading.own = !look.shader.empty();
    kind.texture = texture;
    kind.cover = look.cover;
    kind.both_sides = look.both_sides;
    kind.over_all = look.over_all;
    kind.fine = look.fine;
    kind.priority = look.priority;
    return kind;
}

}

// What a finish is, found out once a frame.
Finish::State& Scene::_known(const Finish& finish) {
    static const Finish none{FinishLook()};
    Finish::State& state = finish ? *finish.state() : *none.state();
    // The row number below holds for one frame only, since begin empties the rows.
    if (state.frame == _number)
        return state;
    state.frame = _number;
    const FinishLook& look = state.look;
    const Skins::Spot picture = Skins::all().spot(look.picture),
                      glow = Skins::all().spot(look.glow_picture, picture.texture);
    state.kind = kind_of(look, picture.texture);
    state.kind.drawn = static_cast<bool>(finish);
    if (state.kind.shading.own) {
        // The address of the state serves as the identity that own_shader looks for.
        state.kind.own = &state;
        _own_shaders.push_back(finish);
    }
    Row row;
    const Colour shining = look.glow.light(look.glow_energy);
    row.tint = {look.tint.r, look.tint.g, look.tint.b, look.tint.a};
    row.layers = {static_cast<float>(picture.layer), static_cast<float>(glow.layer), static_cast<float>(look.repeat.x),
                  static_cast<float>(look.repeat.y)};
    row.glow = {shining.r, shining.g, shining.b, 0};
    state.row = static_cast<int>(_rows.size());
    _rows.push_back(row);
    return state;
}

const Finish* Scene::own_shader(const void* identity) const {
    for (const Finish& finish : _own_shaders)
        if (finish.state() == identity)
            return &finish;
    return nullptr;
}

// Light --------------------------------------------------------------------------------------------------------------

void Scene::add_sun(const Sun& sun, const Transform3& to_world) {
    const Colour light = sun.colour.light(sun.energy);
    _sun = {light.r, light.g, light.b};
    // The transform's z axis points towards the sun. A second sun replaces the first.
    _to_sun = Triple(to_world.z.direction());
}

// At night a land has many, and few of them shine on what is seen.
void Scene::add_lamp(const Lamp& lamp) {
    if (_eye.sees({lamp.place, {lamp.range, lamp.range, lamp.range}}))
        _lamps.push_back(lamp);
}

// Falls evenly from 1 at the lamp to 0 at its range: 3 away with a range of 12 gives 0.75. Farther
// out it is negative, so callers test for <= 0.
float Lamp::share_at(const Block& block) const {
    const float share = 1 - block.distance(place) / range;
    if (share <= 0 || !is_cone())
        return share;
    const Triple to_block = block.middle - place;
    const float size = block.half.length(), ahead = to_block.dot(way);
    // Rounding can push the difference just below zero, which would make the root NaN.
    const float aside = std::sqrt(std::max(to_block.dot(to_block) - ahead * ahead, 0.0f));
    // Here edge is the cosine of the cone's half angle, and the block counts as a ball around its
    // middle. With edge 0.8, ahead 10 and aside 10, the middle lies 8 - 6 = 2 outside the cone: a
    // ball of size 3 is lit, one of size 1 isn't.
    return aside * edge - ahead * std::sqrt(1 - edge * edge) < size ? share : 0;
}

// No torch and no small lamp shines there, whose edge one would see.
bool Scene::_in_soft_light(const Block& block) const {
    constexpr float WIDE = 12;
    return std::ranges::all_of(
        _lamps, [&](const Lamp& lamp) { return (!lamp.is_cone() && lamp.range >= WIDE) || lamp.share_at(block) <= 0; });
}

// Gives the index of a lamp list, or -1 where no lamp matters.
int Scene::_lamps_at(const Block& block, const Kind& kind) {
    if (!kind.shading.lit || _lamps.empty())
        return -1;
    struct Strong {
        float strength;
        int16_t lamp;
    };
    // The spare place takes the weakest when a full list gets one more; the capped count then
    // drops it.
    std::array<Strong, MOST_LAMPS + 1> strongest;
    size_t count = 0;
    for (size_t i = 0; i < _lamps.size(); i++) {
        const Lamp& lamp = _lamps[i];
        const float share = lamp.share_at(block);
        if (share <= 0)
            continue;
        const float strength = share * std::max({lamp.colour.x, lamp.colour.y, lamp.colour.z});
        size_t place = count;
        for (; place > 0 && strongest[place - 1].strength < strength; place--)
            strongest[place] = strongest[place - 1];
        strongest[place] = {strength, static_cast<int16_t>(i)};
        count = std::min(count + 1, static_cast<size_t>(MOST_LAMPS));
    }
    if (count == 0)
        return -1;
    LampList list;
    list.count = static_cast<int>(count);
    for (size_t i = 0; i < count; i++) {
        list.lamps[i] = strongest[i].lamp;
        list.cones |= _lamps[static_cast<size_t>(strongest[i].lamp)].is_cone();
    }
    // The union in _joined needs both lists in rising order, so the order by strength ends here.
    std::sort(list.lamps.begin(), list.lamps.begin() + list.count);
    if (!kind.shading.by_corner)
        list.pixels = _eye.pixels(block);
    return _joined(list);
}

// Each list makes calls of its own, each lamp too many costs time in every pixel: the list takes in the other where
// that costs least.
int Scene::_joined(const LampList& list) {
    // Pixels that one more lamp can light in the time of a call.
    constexpr float CALL = 35000;
    LampList* best = nullptr;
    std::array<int16_t, 2 * MOST_LAMPS> all, chosen;
    int most = 0;
    // Joining has to cost less than a call of its own.
    float least = CALL;
    for (LampList& known : _lamp_lists) {
        const auto end = std::set_union(known.lamps.begin(), known.lamps.begin() + known.count, list.lamps.begin(),
                                        list.lamps.begin() + list.count, all.begin());
        const auto count = static_cast<int>(end - all.begin());
        // Lamps 1, 2 on 10000 pixels and lamps 2, 3 on 20000 make three lamps, one more for each:
        // 10000 + 20000 = 30000, below CALL, so they join. Equal lists cost nothing.
        const float cost = static_cast<float>(count - known.count) * known.pixels +
                           static_cast<float>(count - list.count) * list.pixels;
        if (count > MOST_LAMPS || cost >= least)
            continue;
        least = cost;
        best = &known;
        most = count;
        // The next round overwrites the union, so the best one is kept aside.
        chosen = all;
    }
    if (!best) {
        _lamp_lists.push_back(list);
        return static_cast<int>(_lamp_lists.size()) - 1;
    }
    // The list grows in place, so indices handed out before stay right and their blocks merely get
    // more lamps.
    best->count = most;
    best->cones |= list.cones;
    best->pixels += list.pixels;
    std::copy_n(chosen.begin(), best->count, best->lamps.begin());
    return static_cast<int>(best - _lamp_lists.data());
}

// Calls --------------------------------------------------------------------------------------------------------------

Batch& Scene::_batch(const Batch& like) {
    const bool veils = like.kind.veils();
    std::vector<Batch>& all = veils ? _veils : _solid;
    size_t& count = veils ? _veil_count : _solid_count;
    // What others shine through keeps its place in the order. For the rest it is mostly the last one again.
    if (!veils && _last < count && all[_last].joins(like))
        return all[_last];
    // For veils the loop starts at its end and finds nothing; _join_veils joins them once they are
    // sorted.
    for (size_t i = veils ? count : 0; i < count; i++)
        if (all[i].joins(like))
            return all[_last = i];
    if (count == all.size())
        all.emplace_back();
    Batch& batch = all[count++];
    // Copying the other batch would lose this one's index memory, so it is taken out first and put
    // back empty. The caller fills in the indices.
    std::vector<uint32_t> indices = std::move(batch.indices);
    indices.clear();
    batch = like;
    batch.indices = std::move(indices);
    return batch;
}
