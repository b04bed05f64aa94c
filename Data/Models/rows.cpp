#include "Data/Models/rows.h"

#include <algorithm>
#include <string>

#include "Platform/Core/number.h"

namespace {

// No sum of such sums overflows, whatever stands in a damaged record.
constexpr double MOST = 1e15;

int64_t sum(const Value& rows, std::string_view id_key, std::string_view item_id, std::string_view count_key,
            int64_t otherwise) {
    double total = 0;
    for (const Value& row : rows.items())
        if (row[id_key].view() == item_id)
            total += static_cast<double>(row[count_key].whole(otherwise));
    return cut(std::clamp(total, 0.0, MOST));
}

}

Value rows::by_id(const Value& rows) {
    Value index = Value::record();
    for (const Value& row : rows.items()) {
        const std::string id = row["id"].text();
        if (!index.has(id))
            index.set(id, row);
    }
    return index;
}

Value rows::find(const Value& rows, std::string_view key, const Value& wanted) {
    for (const Value& row : rows.items())
        if (row[key] == wanted)
            return row;
    return {};
}

int64_t rows::owned(const Value& items, std::string_view item_id) {
    return sum(items, "definition_id", item_id, "quantity", 1);
}

int64_t rows::counted(const Value& loot, std::string_view item_id) {
    return sum(loot, "id", item_id, "count", 0);
}
