#include "Data/Models/checks.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "Platform/Core/text.h"

Value checks::given(const Value& record, std::string_view key, Value otherwise) {
    return record.has(key) ? record[key] : std::move(otherwise);
}

int64_t checks::moderate(const Value& value, int64_t otherwise) {
    return std::clamp(value.whole(otherwise), -MOST_MONEY, MOST_MONEY);
}

bool checks::is_text(const Value& value, size_t least, size_t most) {
    if (!value.is_text())
        return false;
    const size_t length = text::length(value.view());
    return length >= least && length <= most;
}

bool checks::is_one_of(const Value& value, std::span<const std::string_view> known) {
    return value.is_text() && std::ranges::find(known, value.view()) != known.end();
}

bool checks::is_id(const Value& value) {
    return is_text(value, 1, LONGEST_ID);
}

bool checks::is_money(const Value& value) {
    return value.is_whole(0, MOST_MONEY);
}

bool checks::is_time(const Value& value) {
    return value.is_number(0, END_OF_TIME) && value.real() < END_OF_TIME;
}

bool checks::is_moment(const Value& value) {
    return value.is_number() && value.real() >= 0;
}

bool checks::is_revision(const Value& value) {
    return value.is_whole() && is_time(value);
}

bool checks::known_once(const Value& ids, const std::function<bool(std::string_view)>& known) {
    if (!ids.is_list())
        return false;
    std::unordered_set<std::string_view> seen;
    for (const Value& id : ids.items())
        if (!id.is_text() || !known(id.view()) || !seen.insert(id.view()).second)
            return false;
    return true;
}
