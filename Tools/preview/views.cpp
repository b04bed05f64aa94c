/*
 * Each row of a table of scenes is turned into a finished picture on disk. take_views lays a row
 * over its list's shared values and hands it to photograph, which either takes one picture or
 * calls itself for four quarters. One Photographer serves the whole run: it keeps its view, camera
 * and last built place, so neighbouring rows with the same map, room and gang skip the building.
 * For each picture it places the camera and figures, sets the light, lets frames pass and reads
 * the image. The colours are corrected afterwards on the finished pixels.
 */
#include "Tools/preview/views.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_outdoors.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_precipitation.h"
#include "Systems/Retro/Preview/retro_preview.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tools/Art/few_colours.h"

namespace {

constexpr const char* TABLE = "Tools/preview/views.json";
constexpr double RADIANS = PI / 180;

struct Hour {
    std::string_view name;
    // Since the sun rose.
    double seconds;
};
// The order matters: time_of falls back on the third entry, noon, for a name that isn't here.
constexpr Hour HOURS[] = {{"dawn", 95},     {"morning", 420}, {"noon", 1500}, {"evening", 2860},
                          {"sunset", 3330}, {"dusk", 3592},   {"night", 4500}};

// A day on which nothing is discharged at any of these hours, and the moment after a discharge began.
double time_of(std::string_view hour) {
    const double cycle = world_clock::rules()["cycle_seconds"].real(5400);
    // Counted in waves instead of days: thirteen whole waves and 20 seconds. How dark it is then
    // follows from where that moment falls in the day.
    if (hour == "discharge")
        return 13 * RetroSkies::wave_seconds() + 20;
    const auto* known = std::ranges::find(HOURS, hour, &Hour::name);
    // With a cycle of 5400 seconds, noon is 40 * 5400 + 1500 = 217500. Whole cycles are added, so
    // the hour within the day stays the same.
    return 40 * cycle + (known == std::end(HOURS) ? HOURS[2] : *known).seconds;
}

// What is darkest becomes black, what is brightest white. Pale pictures get a little more colour, garish ones less.
void develop(Image& picture, double bright) {
    constexpr double DARKEST = 0.03, BRIGHTEST = 0.985, WHITE = 0.94;
    const size_t count = static_cast<size_t>(picture.width()) * static_cast<size_t>(picture.height());
    const auto light = [](const Pixel& p) { return (0.299f * p.r + 0.587f * p.g + 0.114f * p.b) / 255; };
    std::vector<float> all(count);
    std::transform(picture.pixels(), picture.pixels() + count, all.begin(), light);
    // Gives the light below which that part of the pixels lies, without a full sort. It reorders
    // the list, which does no harm, as only the values count. There must be at least one pixel, or
    // size() - 1 wraps round; photograph turns back a picture of no width first.
    const auto share = [&all](double part) {
        const auto at = all.begin() + static_cast<ptrdiff_t>(part * static_cast<double>(all.size() - 1));
        std::nth_element(all.begin(), at, all.end());
        return *at;
    };
    // These limits keep high at least 0.38 above low, so the division below can't meet zero and a
    // dark picture isn't stretched into daylight.
    const double low = std::min<double>(share(DARKEST), 0.12), high = std::max<double>(share(BRIGHTEST), 0.5);
    // From low 0.05 and high 0.85 the factor is 0.92 / 0.8 = 1.15, and light 0.85 lands on 0.94.
    // From 0.12 and 0.5 it would be 2.42; held at 1.8, the brightest reach only about 0.70.
    const double factor = std::min((WHITE - 0.02) / (high - low), 1.8);
    double garish = 0;
    for (const Pixel* p = picture.pixels(); p != picture.pixels() + count; ++p)
        garish += (std::max({p->r, p->g, p->b}) - std::min({p->r, p->g, p->b})) / 255.0 / static_cast<double>(count);
    // The mean gap between a pixel's strongest and weakest channel decides: up to 0.2 colours grow
    // by 12 percent, from 0.5 on they keep 45 percent.
    const double colourful = mix(1.12, 0.45, smoothstep(0.2, 0.5, garish));
    for (Pixel* p = picture.pixels(); p != picture.pixels() + count; ++p) {
        const double grey = light(*p);
        const auto channel = [&](uint8_t own) {
            // Moves the channel away from the pixel's own grey or towards it. `bright` multiplies
            // after the clamp, so it must lie between 0 and 1 for the result to fit a byte.
            const double coloured = grey + (own / 255.0 - grey) * colourful;
            return static_cast<uint8_t>(
                std::lround(255 * bright * std::clamp(0.02 + (coloured - low) * factor, 0.0, 1.0)));
        };
        *p = {channel(p->r), channel(p->g), channel(p->b), 255};
    }
}

// A discharge is as bright as it should be, and greener than a picture bears.
void calm(Image& picture) {
    // The share of grey: in a pixel of luminance 0.6, a channel at 1.0 comes down to 0.86. Light
    // isn't stretched as in develop, which would lift a dark sky.
    constexpr float GREY = 0.35f;
    const int count = picture.width() * picture.height();
    for (Pixel* p = picture.pixels(); p != picture.pixels() + count; ++p) {
        const Colour own = colour(*p);
        const float light = own.luminance();
        *p = pixel(own.mixed({light, light, light}, GREY));
        p->a = 255;
    }
}

// Holds plain pointers to nodes it adds to the tree, so the tree must outlive it. It changes the
// shared clock as it works.
class Photographer {
public:
    explicit Photographer(Tree& tree) : _tree(tree) {
        _view = _tree.root().add<SpaceView>();
        _camera = _view->world().add<Camera>();
        _view->set_camera(_camera);
        _falling = _view->world().add<RetroPrecipitation>(_camera);
    }

    // Null where there is no such place.
    std::optional<Image> take(const Value& row, Size size) {
        if (!_go(row["map"].text(), row["room"].text("yard"), row["gang"]))
            return std::nullopt;
        _view->put({{}, size});
        const Value &eye = row["eye"], &target = row["at"];
        const Point corner = _place->rect(_place->room["bounds"]).place();
        const Point at = corner + Point{eye[0].real(), eye[1].real()};
        // Looking north, `ahead` is (0, -1) and `right` becomes (1, 0), east. Both have length 1,
        // so the distances in `who` stay metres.
        const Point ahead = (corner + Point{target[0].real(), target[1].real()} - at).direction(),
                    right{-ahead.y, ahead.x};
        _camera->place = raised(at, eye[2].real(1.6));
        _camera->turn = {row["tilt"].real() * RADIANS, turn_to_look(ahead), 0};
        _camera->angle = row["lens"].real(46) * RADIANS;
        // Remembered so that they can be removed after the picture; the place may serve the next
        // row too. A figure that can't be made is left out, and the picture is still taken.
        std::vector<RetroActor*> figures;
        for (const Value& one : row["who"].items())
            if (RetroActor* figure = _figure(one[0].view())) {
                figure->place = raised(at + ahead * one[1].real() + right * one[2].real());
                figure->facing = ahead.turned(one[3].real() * RADIANS);
                figures.push_back(figure);
            }
        // Comes after the figures, because indoors it also tints actors that are children of the
        // place.
        _light(row);
        _pass(2);
        // Signs get their letters while they are drawn for the first time.
        _view->render();
        _pass(0.1);
        Image taken = _view->image();
        for (RetroActor* figure : figures)
            figure->free_later();
        return taken;
    }

private:
    // "enemy/wolf" asks for the enemy "wolf". A person's key is passed on whole, slash or not.
    RetroActor* _figure(std::string_view key) {
        RetroPopulation& population = *_place->population;
        const std::string_view name = key.substr(key.find('/') + 1);
        return key.starts_with("pet/")     ? population.make_pet(name)
               : key.starts_with("enemy/") ? population.make_enemy(name)
                                           : population.make_person(key);
    }

    // Moves the clock by fixed steps, whatever time the frames really take. A remainder shorter
    // than a step still gets a full one.
    void _pass(double seconds) {
        constexpr double FRAME = 1.0 / 30;
        for (double left = seconds; left > 0; left -= FRAME) {
            Clock::move(FRAME);
            _tree.frame();
        }
    }

    bool _go(const std::string& map, const std::string& room, const Value& gang) {
        if (_place && _place->map_id == map && _place->room_id == room && _place->gang == gang)
            return true;
        // Asked before the old place is given up, so a refused row leaves that one in use.
        if (!RetroField::covers(map, room))
            return false;
        if (_place)
            _place->free_later();
        _tree.frame();
        _place = _view->world().add<RetroPlace>();
        _place->setup(RetroField::scenes(), map, room);
        _place->gang = gang;
        const Running<> building = _place->build();
        // The clock stands still while the place is built; only frames run, with a short sleep
        // that leaves time to other threads.
        while (building.running()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            _tree.frame();
        }
        _view->set_environment(_place->environment);
        return true;
    }

    void _light(const Value& row) {
        const double now = time_of(row["hour"].text("noon"));
        const std::string kind = row["weather"].text("clear");
        const WeatherState weather{.kind = kind, .strength = kind == "clear" ? 0.0 : 1.0, .now = now};
        retro_preview::light(*_place, *_falling, world_clock::darkness(now), weather);
        // Before bright walls the film would show people as grey statues.
        if (!_place->outdoor)
            for (Node* child : _place->children())
                if (auto* figure = dynamic_cast<RetroActor*>(child))
                    figure->tint = figure->tint * Colour{1.2f, 1.13f, 1.06f};
        _place->outdoors->set_discharge(RetroSkies::discharge(now));
        _place->environment->lively_sky = true;
    }

    Tree& _tree;
    SpaceView* _view = nullptr;
    Camera* _camera = nullptr;
    RetroPrecipitation* _falling = nullptr;
    RetroPlace* _place = nullptr;
};

// As its row has it; nothing where it can't be taken.
std::optional<Image> photograph(Photographer& photographer, const Value& row, Area size) {
    const Value& four = row["four"];
    if (four.size() != 4) {
        std::optional<Image> taken =
            photographer.take(row, {static_cast<double>(size.width), static_cast<double>(size.height)});
        if (!taken || taken->width() == 0)
            return std::nullopt;
        if (row["hour"].view() == "discharge")
            calm(*taken);
        else
            develop(*taken, row["bright"].real(1));
        return taken;
    }
    // At 400 by 300 each quarter is 199 by 149, and the second column begins at 201. An odd size
    // leaves a strip of the background at the edge.
    constexpr int GAP = 2;
    Image all(size.width, size.height, {16, 14, 12, 255});
    const Area part{0, 0, (size.width - GAP) / 2, (size.height - GAP) / 2};
    for (int i = 0; i < 4; i++) {
        // "four" goes before the merge, or the call below would split the same row without end.
        // What a quarter doesn't name it takes from the row.
        Value own = row;
        own.remove("four");
        own.merge(four[i]);
        const std::optional<Image> taken = photograph(photographer, own, part);
        if (!taken)
            return std::nullopt;
        // Quarters 0 and 1 fill the first line, 2 and 3 the second. Each was developed by itself,
        // so their brightness is balanced separately.
        all.copy(*taken, i % 2 * (part.width + GAP), i / 2 * (part.height + GAP));
    }
    return all;
}

}

// Stops at the first failure; pictures written before it remain. When no row matches, nothing is
// written and the answer is true.
bool take_views(Tree& tree, const std::string& folder, std::string_view which) {
    const Value lists = json::read(packaged::text(TABLE)).value_or(Value());
    const std::string root = std::filesystem::absolute(folder).string();
    Photographer photographer(tree);
    for (const Value& list : lists.items())
        for (const auto& [name, own] : list["rows"].entries()) {
            const std::string path = text::replace(list["to"].text(), "%s", name.view());
            if (!which.empty() && !text::holds(which, path) && !text::holds(which, name.view()))
                continue;
            // The list gives the defaults, such as size and lens, and the row's own values are
            // laid over them.
            Value row = list;
            row.merge(own);
            const Area size{0, 0, static_cast<int>(row["size"][0].whole()), static_cast<int>(row["size"][1].whole())};
            const std::optional<Image> taken = photograph(photographer, row, size);
            if (!taken) {
                tell("no view " + path);
                return false;
            }
            if (!user_files::write(root + "/" + path, few_colours(*taken, 160))) {
                tell("can't write " + path);
                return false;
            }
        }
    return true;
}
