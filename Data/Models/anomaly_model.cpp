#include "Data/Models/anomaly_model.h"

#include <numeric>
#include <utility>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

// One of the staggered anomalies that a sector has of each kind.
struct Slot {
    int64_t sector = 0;
    int64_t kind = 0;
    int64_t number = 0;
};

// The order in which a slot goes through its sites during one epoch.
std::vector<int64_t> order(const Slot& slot, int64_t epoch, int64_t count) {
    std::vector<int64_t> sites(static_cast<size_t>(count));
    std::iota(sites.begin(), sites.end(), 0);
    for (int64_t i = count - 1; i > 0; i--)
        std::swap(sites[i], sites[anomaly_model::mix({slot.sector, slot.kind, slot.number, epoch, i}) % (i + 1)]);
    return sites;
}

int64_t pick(const Slot& slot, int64_t cycle, int64_t count) {
    const int64_t place = modulo(cycle, count), epoch = (cycle - place) / count;
    std::vector<int64_t> sites = order(slot, epoch, count);
    // No site serves twice in a row where two epochs meet.
    if (count > 1 && place < 2 && sites[0] == order(slot, epoch - 1, count).back())
        std::swap(sites[0], sites[1]);
    return sites[place];
}

// The slot's anomaly at that time; null while it is closed or has no site.
Value instance(const Slot& slot, double now) {
    const Value& rules = anomaly_model::rules();
    const std::string_view sector = anomaly_model::SECTORS[slot.sector], kind = anomaly_model::KINDS[slot.kind];
    const int64_t length = rules["cycle_seconds"].whole(), slots = rules["slots_per_kind"].whole();
    const Value& sites = rules["sites"][sector][kind];
    const int64_t count = (static_cast<int64_t>(sites.size()) - slot.number + slots - 1) / slots;
    if (length <= 0 || count <= 0)
        return {};
    const int64_t offset = slot.number * length / slots;
    const int64_t cycle = cut(std::floor((now - offset) / length));
    const double start = static_cast<double>(offset) + static_cast<double>(cycle) * static_cast<double>(length);
    const double open = rules["active_seconds"].real();
    if (now - start >= open)
        return {};
    const Value& site = sites[slot.number + slots * pick(slot, cycle, count)];
    return Value::record({{"id", worded("%s:%s:%d:%d", sector, kind, slot.number, cycle)},
                          {"sector", sector},
                          {"kind", kind},
                          {"position", Value::list({site[0].real(), site[1].real()})},
                          {"level", site[2].whole()},
                          {"starts_at", start},
                          {"expires_at", start + open},
                          {"room", worded("anomaly_%s_%s", kind, sector)}});
}

Value schedule(double now) {
    Value open = Value::list();
    const int64_t slots = anomaly_model::rules()["slots_per_kind"].whole();
    for (int64_t sector = 0; sector < std::ssize(anomaly_model::SECTORS); sector++)
        for (int64_t kind = 0; kind < std::ssize(anomaly_model::KINDS); kind++)
            for (int64_t number = 0; number < slots; number++)
                if (Value found = instance({sector, kind, number}, now); !found.is_null())
                    open.add(std::move(found));
    return open;
}

}

const Value& anomaly_model::rules() {
    static const Value& parsed = game_data::parsed("anomalies.json");
    return parsed;
}

uint32_t anomaly_model::mix(std::span<const int64_t> values) {
    uint32_t hash = 0x811C9DC5;
    for (const int64_t value : values)
        hash = (hash ^ static_cast<uint32_t>(value)) * 0x01000193;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
    hash = (hash ^ hash >> 12) * 0x297A2D39;
    return hash ^ hash >> 15;
}

const Value& anomaly_model::active(double now) {
    static Value open;
    static int64_t second = -1;
    static int edition = -1;
    if (cut(now) != second || game_data::edition() != edition) {
        open = schedule(now);
        second = cut(now);
        edition = game_data::edition();
    }
    return open;
}

Value anomaly_model::state(const Value& profile) {
    return profile["anomaly"].is_record() ? profile["anomaly"] : Value::record();
}

bool anomaly_model::inside(const Value& profile) {
    const Value& travel = profile["travel"];
    const Value& own = profile["anomaly"];
    return own["inside"].boolean() && travel["map_id"].view() == "world" &&
           travel["cordon"]["room"].view() == own["room"].view();
}

std::string anomaly_model::kind_of(const Value& profile) {
    const auto parts = text::split(profile["anomaly"]["id"].view(), ":");
    return parts.size() == 4 ? std::string(parts[1]) : std::string();
}

double anomaly_model::marker(const Value& capture, double elapsed) {
    const double place = std::fmod(capture["phase"].real() + capture["speed"].real() * std::max(0.0, elapsed), 2);
    const double swing = place < 0 ? place + 2 : place;
    return swing <= 1 ? swing : 2 - swing;
}

Value anomaly_model::detector(const Value& profile) {
    const Value& device = profile["equipment"]["device_1"];
    return device.is_record() ? item_catalog::definition_of(device)["detector"] : Value();
}
