#include "Data/Models/ambient_life.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"

const Value& ambient_life::data() {
    static const Value& parsed = game_data::parsed("ambient_life.json");
    return parsed;
}

Value ambient_life::outfit(std::string_view id) {
    Value worn = Value::record();
    for (const Entry& piece : data()["outfits"][id].entries())
        worn.set(piece.name(), Value::record({{"definition_id", piece.value}}));
    return worn;
}

Value ambient_life::quality(int level) {
    return Value::record({{"bubbles", data()["quality"]["bubbles"][std::clamp(level, 0, 2)].boolean()}});
}

Value ambient_life::exchanges(const Value& camp) {
    Value all = Value::list();
    for (const Value& pool : camp["chatter"].items())
        for (const Value& exchange : data()["chatter"][pool.view()].items())
            all.add(exchange);
    return all;
}

Value ambient_life::line_at(const Value& camp, double time, const Value& pool) {
    const Value talk = pool.empty() ? exchanges(camp) : pool;
    const int64_t seats = static_cast<int64_t>(camp["seats"].size());
    const Value& timing = data()["timing"];
    const double slot_seconds = timing["slot_seconds"].real(), line_seconds = timing["line_seconds"].real();
    if (talk.empty() || seats == 0 || !(slot_seconds > 0) || !(line_seconds > 0))
        return {};
    // Every camp talks in slots of its own, shifted by its share of one.
    const int64_t seed = text_hash(camp["id"].view());
    const double shifted = time + static_cast<double>(seed % 1000) / 1000 * slot_seconds;
    const double slot = std::floor(shifted / slot_seconds), inside = shifted - slot * slot_seconds;
    const Value lines = talk[modulo(cut(slot) * 7919 + seed, static_cast<int64_t>(talk.size()))]["lines"];
    const int64_t index = cut(inside / line_seconds);
    const double age = inside - static_cast<double>(index) * line_seconds;
    if (index >= static_cast<int64_t>(lines.size()) || age > line_seconds - timing["gap_seconds"].real())
        return {};
    const Value& line = lines[index];
    return Value::record({{"seat", modulo(line["seat"].whole(index), seats)}, {"text", line["text"]}});
}
