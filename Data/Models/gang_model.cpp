#include "Data/Models/gang_model.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"

namespace {

Value row(std::string_view table, std::string_view id) {
    return rows::find(gang_model::rules()[table], "id", id);
}

// The item at the index, or the nearest end of the list.
Value nearest(const Value& list, int64_t index) {
    const int64_t last = static_cast<int64_t>(list.size()) - 1;
    return last < 0 ? Value() : list[std::clamp<int64_t>(index, 0, last)];
}

bool within(const Value& place, double radius, Point point) {
    return to_point(place).distance(point) <= radius;
}

std::string income_part(const Entry& part) {
    const int64_t amount = part.value.whole();
    if (part.name() == "money")
        return worded("%d ₽", amount);
    if (part.name() == "xp")
        return worded("%d опыта", amount);
    const Value resource = gang_model::resource(part.name());
    if (resource.empty())
        return worded("%d %s", amount, part.name());
    return worded("%d %s %s", amount, resource["unit"].view(), text::lower(resource["name"].view()));
}

}

const Value& gang_model::rules() {
    static const Value& parsed = game_data::parsed("gangs.json");
    return parsed;
}

Value gang_model::membership(const Value& profile) {
    const Value& gang = profile["gang"];
    return gang.is_record() ? gang : Value::record();
}

Value gang_model::hall_look(std::string_view id) {
    const Value look = row("hall_looks", id);
    return look.empty() ? rules()["hall_looks"][0] : look;
}

std::string gang_model::rank_name(std::string_view id) {
    return row("ranks", id)["name"].text(id);
}

std::vector<std::string> gang_model::rank_ids() {
    std::vector<std::string> ids;
    for (const Value& rank : rules()["ranks"].items())
        ids.push_back(rank["id"].text());
    return ids;
}

Colour gang_model::color(int64_t index) {
    return Colour::from_hex(nearest(rules()["colors"], index).text());
}

Value gang_model::level_row(int64_t level) {
    return nearest(rules()["levels"], std::max<int64_t>(level, 1) - 1);
}

Value gang_model::territory(std::string_view id) {
    return row("territories", id);
}

Value gang_model::resource(std::string_view id) {
    return row("resources", id);
}

std::string gang_model::picture(std::string_view path) {
    return packaged::exists(path) ? std::string(path) : std::string();
}

int64_t gang_model::npc_level(std::string_view npc) {
    return rules()["hq"]["npcs"][npc].whole();
}

bool gang_model::npc_open(const Value& profile, std::string_view npc) {
    const int64_t level = npc_level(npc);
    return level == 0 || membership(profile)["level"].whole() >= level;
}

Value gang_model::green_at(std::string_view map_id, std::string_view room, Point point) {
    if (map_id != rules()["hq"]["lands"].view() || room != "yard")
        return {};
    for (const Value& zone : rules()["hq"]["green_zones"].items())
        if (within(zone["point"], zone["radius"].real(), point))
            return zone;
    return {};
}

Value gang_model::territory_at(Point point) {
    const double radius = rules()["capture"]["radius"].real();
    for (const Value& territory : rules()["territories"].items())
        if (within(territory["point"], radius, point))
            return territory;
    return {};
}

Value gang_model::guarded_from(std::string_view map_id, Point home) {
    return map_id == rules()["hq"]["lands"].view() ? territory_at(home) : Value();
}

std::string gang_model::income_text(const Value& territory) {
    std::vector<std::string> parts;
    for (const Entry& part : territory["income"].entries())
        parts.push_back(income_part(part));
    return text::join(parts, ", ") + " в час";
}

std::string gang_model::money(int64_t value) {
    return grouped(value) + " ₽";
}

std::string gang_model::left_text(double seconds) {
    const int64_t left = std::max<int64_t>(0, cut(seconds));
    if (left >= 172800)
        return worded("%d дн.", left / 86400);
    if (left >= 3600)
        return worded("%d ч %d мин", left / 3600, left % 3600 / 60);
    if (left >= 60)
        return worded("%d мин", left / 60);
    return worded("%d с", left);
}
