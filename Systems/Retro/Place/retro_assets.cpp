/*
 * Finds pictures, models, finishes and sounds by name and keeps all but the sounds on shelves, so
 * that a second request loads nothing. Names of pictures are first turned into those of the
 * season, and the result is the key. Each request marks the thing with the present place, and
 * begin_place() clears out what none of the latest places has used. It therefore has to be called
 * before a place asks for its things. The season, the places and the shelves are shared by the
 * whole program.
 */
#include "Systems/Retro/Place/retro_assets.h"

#include <algorithm>
#include <deque>
#include <map>

#include "Platform/Files/packaged.h"

namespace {

constexpr std::string_view WINTER = "_winter";
constexpr size_t PLACES_KEPT = 3;
// Searched in this order; a file found in an earlier folder hides one of the same name further on.
constexpr std::string_view SOUND_FOLDERS[] = {"Data/Audio/SFX/", "Data/Audio/Soundscape/",
                                              "Data/Audio/CombatReactions/", "Data/Audio/Anomaly/"};

std::string present_season = "autumn";
std::string present_place;
std::deque<std::string> places_kept;

// Things by their key, each with the place that asked for it last.
template <class Kind>
class Shelf {
public:
    // Makes the thing only when the key is new. An empty result is kept as well, so a missing file
    // is not looked for at each request.
    template <class Make>
    Kind get(const std::string& key, Make make) {
        auto found = _things.find(key);
        if (found == _things.end())
            found = _things.emplace(key, Held{make(), {}}).first;
        // Marked on a hit too: a thing that several places share stays as long as the latest of
        // them is kept.
        found->second.reader = present_place;
        return found->second.thing;
    }
    void forget() {
        std::erase_if(_things, [](const auto& entry) {
            return std::ranges::find(places_kept, entry.second.reader) == places_kept.end();
        });
    }

private:
    struct Held {
        Kind thing;
        std::string reader;
    };
    std::map<std::string, Held, std::less<>> _things;
};

Shelf<Picture> pictures;
Shelf<Mesh> models;
Shelf<Finish> finishes;

std::string model_path(std::string_view name) {
    return "Data/Art/Retro/models/" + std::string(name) + ".obj";
}

// Of a path with an ending, or of the bare name of a texture.
std::string in_season(std::string_view asked) {
    // Holds answers for winter only, including those where no variant exists, and spares the
    // search for the file.
    static std::map<std::string, std::string, std::less<>> known;
    // A name already turned passes unchanged, so surface() may resolve a name and let texture() do
    // it again.
    if (present_season != "winter" || asked.find(WINTER) != std::string_view::npos)
        return std::string(asked);
    if (const auto found = known.find(asked); found != known.end())
        return found->second;
    const size_t dot = asked.rfind('.');
    const bool is_path = dot != std::string_view::npos;
    std::string variant(asked);
    // The ending stays last: "a/tree.png" becomes "a/tree_winter.png", and a bare "asphalt"
    // becomes "asphalt_winter".
    variant.insert(is_path ? dot : asked.size(), WINTER);
    const bool exists = Picture::exists(is_path ? variant : RetroAssets::texture_path(variant));
    return known.emplace(asked, exists ? variant : std::string(asked)).first->second;
}

// The leading letter keeps a surface and a cutout of the same name and tint apart on their common
// shelf.
std::string tinted_key(std::string_view kind, std::string_view name, const Colour& tint) {
    return std::string(kind) + std::string(name) + ":" + tint.hex();
}

}

std::string RetroAssets::texture_path(std::string_view name) {
    return "Data/Art/Retro/textures/" + std::string(name) + ".png";
}

std::string RetroAssets::sprite_path(std::string_view name) {
    return "Data/Art/Retro/sprites/" + std::string(name) + ".png";
}

std::string RetroAssets::model_picture_path(std::string_view name) {
    return "Data/Art/Retro/models/" + std::string(name) + ".png";
}

const std::string& RetroAssets::season() {
    return present_season;
}

// Counts for later requests only. The shelves need no clearing, as winter variants have keys of
// their own.
void RetroAssets::set_season(std::string_view season) {
    present_season = season;
}

Picture RetroAssets::texture(std::string_view path) {
    const std::string wanted = in_season(path);
    return pictures.get(wanted, [&] { return Picture::exists(wanted) ? Picture::load(wanted) : Picture(); });
}

Picture RetroAssets::sprite(std::string_view name) {
    return texture(sprite_path(name));
}

Mesh RetroAssets::model(std::string_view name) {
    const std::string path = model_path(name);
    return models.get(path, [&] { return packaged::exists(path) ? Mesh::load(path) : Mesh(); });
}

std::string RetroAssets::sound(std::string_view file) {
    for (const std::string_view folder : SOUND_FOLDERS)
        if (std::string path = std::string(folder) + std::string(file); packaged::exists(path))
            return path;
    return {};
}

Finish RetroAssets::surface(std::string_view name, const Colour& tint, const Colour& otherwise) {
    const std::string wanted = in_season(name);
    return finishes.get(tinted_key("s:", wanted, tint), [&] {
        const Picture picture = texture(texture_path(wanted));
        // Without a picture the substitute colour is still multiplied by the tint; cutout() uses
        // its substitute as it is.
        Finish made({.picture = picture, .tint = picture ? tint : otherwise * tint});
        if (wanted.find(ROOF) != std::string::npos)
            made.set_mark(ROOF, true);
        return made;
    });
}

Finish RetroAssets::cutout(std::string_view path, const Colour& otherwise, const Colour& tint) {
    const std::string wanted = in_season(path);
    return finishes.get(tinted_key("c:", wanted, tint), [&] {
        const Picture picture = texture(wanted);
        return picture ? Finish({.picture = picture, .tint = tint, .cover = Cover::cut}) : Finish({.tint = otherwise});
    });
}

Finish RetroAssets::billboard(std::string_view path, const Colour& tint) {
    // The finish on the shelf is shared, so the changes are made on a copy. Each call returns a
    // new one.
    Finish own = cutout(path, {0.25f, 0.2f, 0.15f}, tint).copy();
    FinishLook look = own.look();
    look.facing = Facing::upright;
    look.lit = false;
    own.set_look(std::move(look));
    return own;
}

Finish RetroAssets::color(const Colour& colour) {
    return finishes.get("k:" + colour.hex(), [&] { return Finish({.tint = colour}); });
}

void RetroAssets::begin_place(std::string_view place) {
    present_place = place;
    // A place entered again moves to the end instead of being listed twice. After A, B, C a return
    // to A gives B, C, A; D then pushes out B.
    std::erase(places_kept, present_place);
    places_kept.push_back(present_place);
    if (places_kept.size() <= PLACES_KEPT)
        return;
    while (places_kept.size() > PLACES_KEPT)
        places_kept.pop_front();
    finishes.forget();
    models.forget();
    pictures.forget();
}
