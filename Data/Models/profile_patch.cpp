#include "Data/Models/profile_patch.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "Data/Models/checks.h"

namespace {

constexpr size_t MOST_STEPS = 24;

// A path of the patch as steps into `record`; nothing when it doesn't lead to a place that can be written.
// The steps point into `path`.
std::optional<std::vector<Step>> steps_into(const Value& record, const Value& path, bool may_enter_lists) {
    if (!path.is_list() || path.empty() || path.size() > MOST_STEPS)
        return {};
    std::vector<Step> steps;
    const Value* place = &record;
    for (const Value& step : path.items()) {
        if (place->is_record() && step.is_text() && !step.view().empty()) {
            steps.emplace_back(step.view());
            place = &(*place)[step.view()];
        } else if (may_enter_lists && place->is_list() && step.is_whole() && step.real() >= 0 &&
                   step.real() < static_cast<double>(place->size())) {
            steps.emplace_back(step.whole());
            place = &(*place)[step.whole()];
        } else {
            return {};
        }
    }
    return steps;
}

// Whether two paths lead to keys of the same record.
bool are_neighbours(const Value& one, const Value& other) {
    return one.is_list() && other.is_list() && !one.empty() && one.size() == other.size() &&
           std::equal(one.items().begin(), one.items().end() - 1, other.items().begin());
}

// Takes keys out of one record, which the first path leads into: many at once, since each alone moves all that follow.
bool remove(Value& record, std::span<const Value> paths, bool may_enter_lists) {
    const auto steps = steps_into(record, paths[0], may_enter_lists);
    // Lists keep their length: an item of theirs can't be taken out.
    if (!steps || steps->back().is_index())
        return false;
    if (paths.size() == 1)
        return record.remove(Path(*steps));
    const Path way(std::span<const Step>(*steps).first(steps->size() - 1));
    std::unordered_set<std::string_view> names;
    for (const Value& path : paths)
        if (!names.insert(path[path.size() - 1].view()).second)
            return false;
    Value kept = Value::record();
    const Value parent = record.at(way);
    for (const Entry& entry : parent.entries())
        if (!names.contains(entry.name()))
            kept.set(entry.name(), entry.value);
    // Each was there, once.
    if (names.contains("") || kept.size() + paths.size() != parent.size())
        return false;
    if (!way.steps().empty())
        return record.set(way, kept);
    record = kept;
    return true;
}

bool change(Value& record, const Value& entry, bool may_enter_lists) {
    if (!entry.is_list() || entry.size() != 2)
        return false;
    const auto steps = steps_into(record, entry[0], may_enter_lists);
    return steps && record.set(Path(*steps), entry[1]);
}

// Collects what differs between two records.
class Differences {
public:
    explicit Differences(bool may_enter_lists) : _may_enter_lists(may_enter_lists) {}

    void compare(const Value& before, const Value& after) {
        if (same(before, after))
            return;
        if (can_enter_records(before, after))
            compare_entries(before, after);
        else if (can_enter_lists(before, after))
            compare_items(before, after);
        else if (before != after)
            changed.push_back(change_to(after));
    }

    std::vector<Value> changed;
    std::vector<Value> removed;

private:
    Value place() const { return Value::list(std::span<const Value>(_path)); }
    Value change_to(const Value& after) const { return Value::list({place(), after}); }

    // A path can't name an empty key: such a record goes whole.
    bool can_enter_records(const Value& before, const Value& after) const {
        return _path.size() < MOST_STEPS && before.is_record() && after.is_record() && !after.has("");
    }

    // Lists of plain values are short: they go whole too.
    bool can_enter_lists(const Value& before, const Value& after) const {
        return _may_enter_lists && _path.size() < MOST_STEPS && before.is_list() && after.is_list() &&
               before.size() == after.size() &&
               std::ranges::any_of(after.items(), [](const Value& item) { return !item.empty(); });
    }

    // Nearly always nothing has come or gone: then nothing need be looked for.
    static bool have_same_keys(const Value& before, const Value& after) {
        return std::ranges::equal(before.entries(), after.entries(), [](const Entry& one, const Entry& other) {
            return same(one.key, other.key) || one.name() == other.name();
        });
    }

    void compare_entries(const Value& before, const Value& after) {
        if (have_same_keys(before, after)) {
            const auto* older = before.entries().begin();
            for (const Entry& entry : after.entries()) {
                // Most of it stands as it stood.
                const Value& was = (older++)->value;
                if (same(was, entry.value))
                    continue;
                _path.push_back(entry.key);
                compare(was, entry.value);
                _path.pop_back();
            }
            return;
        }
        if (before.has(""))
            return changed.push_back(change_to(after));
        for (const Entry& entry : before.entries()) {
            if (after.has(entry.name()))
                continue;
            _path.push_back(entry.key);
            removed.push_back(place());
            _path.pop_back();
        }
        for (const Entry& entry : after.entries()) {
            _path.push_back(entry.key);
            if (before.has(entry.name()))
                compare(before[entry.name()], entry.value);
            else
                changed.push_back(change_to(entry.value));
            _path.pop_back();
        }
    }

    // Whether most of what a record tells is new. One who walks and shoots has much that is new in `field` alone.
    static bool is_another(const Value& before, const Value& after) {
        const auto fresh = std::ranges::count_if(
            after.entries(), [&](const Entry& entry) { return before[entry.name()] != entry.value; });
        return 2 * static_cast<size_t>(fresh) > after.size();
    }

    void compare_items(const Value& before, const Value& after) {
        for (size_t i = 0; i < after.size(); i++) {
            if (same(before[i], after[i]))
                continue;
            _path.push_back(i);
            const size_t changes = changed.size(), removals = removed.size();
            compare(before[i], after[i]);
            // Where another row has taken its place, the whole of it is shorter than key after key.
            const size_t keys = changed.size() - changes + removed.size() - removals;
            if (2 * keys > after[i].size() && is_another(before[i], after[i])) {
                changed.resize(changes);
                removed.resize(removals);
                changed.push_back(change_to(after[i]));
            }
            _path.pop_back();
        }
    }

    bool _may_enter_lists;
    std::vector<Value> _path;
};

}

Value profile_patch::apply(const Value& current, std::string_view revision, const Value& patch, Value* changed) {
    const Value format = checks::given(patch, "format", 1);
    const Value& changes = patch["changed"];
    const Value& removals = patch["removed"];
    if (revision.empty() || patch["base"] != revision || !changes.is_list() || !removals.is_list() ||
        !format.is_whole(1, 2) || !current.is_record())
        return Value::record();

    const bool may_enter_lists = format.whole() == 2;
    const auto note = [&](const Value& path) {
        if (changed)
            changed->set(path[0].view(), true);
    };
    Value result = current;
    const auto removed = removals.items();
    for (auto first = removed.begin(), next = first; first != removed.end(); first = next) {
        next = std::find_if_not(first, removed.end(), [&](const Value& path) { return are_neighbours(*first, path); });
        // A path that leads nowhere has no neighbours, not even itself.
        next = std::max(next, first + 1);
        if (!remove(result, {first, next}, may_enter_lists))
            return Value::record();
        std::for_each(first, next, note);
    }
    for (const Value& entry : changes.items()) {
        if (!change(result, entry, may_enter_lists))
            return Value::record();
        note(entry[0]);
    }
    return result;
}

Value profile_patch::difference(const Value& before, const Value& after, std::string_view revision, int format) {
    Differences differences(format == 2);
    differences.compare(before, after);
    return Value::record({
        {"base", revision},
        {"format", format},
        {"changed", Value::list(std::move(differences.changed))},
        {"removed", Value::list(std::move(differences.removed))},
    });
}
