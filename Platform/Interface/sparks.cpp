/*
 * Runs a fixed set of sparks that begin again whenever their life ends, so none are added or
 * removed after `assemble`. `_move` ages and moves them and calls `_begin` for those whose turn
 * has come; `draw` places each by its start and the way it has gone.
 */
#include "Platform/Interface/sparks.h"

#include "Platform/Canvas/canvas.h"

namespace {

constexpr double STEP = 1.0 / 30;

}

Sparks::Sparks(SparkLook its_look) : look(std::move(its_look)) {
    set_pointer(Pointer::ignores);
    set_updating(true);
}

// As if they had been there for a while.
void Sparks::assemble() {
    // Spreads the beginnings evenly: 4 sparks with a life of 1 start at -0.125, -0.375, -0.625 and
    // -0.875.
    for (int i = 0; i < look.count; i++)
        _sparks.emplace_back().age = -look.life * (i + 0.5) / look.count;
    for (double left = look.life; left > 0; left -= STEP)
        _move(STEP);
}

void Sparks::_begin(Spark& spark) {
    const Point way = look.way.direction().turned(_random.real(-look.spread, look.spread));
    // Everything but the age starts afresh, `gone` included, which also drops what a waiting spark
    // had gathered.
    spark = {.from = {_random.real(), _random.real()},
             .speed = way * _random.real(look.slowest, look.fastest),
             .size = _random.real(look.smallest, look.largest),
             .age = spark.age,
             .alive = true};
}

void Sparks::_move(double seconds) {
    for (Spark& spark : _sparks) {
        const bool waited = spark.age < 0;
        spark.age += seconds;
        const bool ended = spark.age >= look.life;
        if (ended) {
            spark.alive = false;
            // Keeps the overshoot, so 1.02 of a life of 1 goes on at 0.02 and the sparks stay
            // spread out. Ages run on while nothing flows, too.
            spark.age = std::fmod(spark.age, look.life);
        }
        if ((ended || (waited && spark.age >= 0)) && flowing)
            _begin(spark);
        spark.speed += look.pull * seconds;
        spark.gone += spark.speed * seconds;
    }
}

void Sparks::update(double seconds) {
    if (!visible_in_tree())
        return;
    _move(seconds);
    redraw();
}

void Sparks::draw(Canvas& canvas) {
    for (const Spark& spark : _sparks) {
        if (!spark.alive)
            continue;
        const Point at = Point{spark.from.x * size().x, spark.from.y * size().y} + spark.gone;
        const double side = std::round(spark.size);
        canvas.rect({std::floor(at.x), std::floor(at.y), side, side}, colour_at(look.colours, spark.age / look.life));
    }
}
