#include "Data/Models/loot_rows.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"

namespace {

std::string_view without(std::string_view text, std::string_view prefix) {
    return text.starts_with(prefix) ? text.substr(prefix.size()) : text;
}

bool is_source(std::string_view source) {
    return source == "pet" || source == "quest";
}

}

std::string loot_rows::key(const Value& row) {
    std::string key;
    if (const std::string_view source = row["source"].view(); is_source(source))
        key = std::string(source) + ":";
    key += row["id"].view();
    if (row.has("condition"))
        key += "@" + fixed(row["condition"].real(), 3);
    return key;
}

std::string loot_rows::definition_id(std::string_view key) {
    key = without(without(key, "pet:"), "quest:");
    return std::string(key.substr(0, key.find('@')));
}

bool loot_rows::valid_source(const Value& row) {
    if (row.has("source") && !is_source(row["source"].view()))
        return false;
    return !row.has("condition") || (row["condition"].is_number(0, 100) && row["count"].is_whole(1, 1) &&
                                     item_catalog::durable(row["id"].view()));
}

bool loot_rows::valid(const Value& row) {
    return row["id"].is_text() && !item_catalog::peek(row["id"].view()).empty() && valid_source(row) &&
           row["count"].is_whole(1, MOST_OF_ONE);
}
