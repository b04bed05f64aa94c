#include "Tools/Definitions/forms.h"

#include <charconv>
#include <limits>
#include <map>
#include <set>

#include "Data/Models/area_progress.h"
#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/known_ids.h"

namespace {

constexpr double ENDLESS = std::numeric_limits<double>::infinity();

struct Range {
    double least = -ENDLESS;
    double most = ENDLESS;
    bool above_zero = false;
};

double number(std::string_view digits, double otherwise) {
    double value = otherwise;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

// "a..b", where either end may be missing, or ">0".
Range range(std::string_view words) {
    if (words == ">0")
        return {.least = 0, .above_zero = true};
    const size_t dots = words.find("..");
    if (dots == std::string_view::npos)
        return {};
    return {number(words.substr(0, dots), -ENDLESS), number(words.substr(dots + 2), ENDLESS)};
}

bool within(const Range& range, double value) {
    return value >= range.least && value <= range.most && !(range.above_zero && value <= 0);
}

bool is_points(const Value& value) {
    for (const Value& point : value.items())
        if (!is_point(point, -1, 40000))
            return false;
    return value.is_list();
}

bool is_rect(const Value& value) {
    return value.is_list() && value.size() == 4 && value[0].is_number() && value[1].is_number() &&
           value[2].is_number(0, 40000) && value[3].is_number(0, 40000);
}

bool is_picture(const Value& value) {
    const std::string_view path = value.view();
    return path.starts_with("Data/Art/") && path.ends_with(".png") && !text::holds(path, "..");
}

using Test = bool (*)(const Value& value, const Range& range);

const std::map<std::string_view, Test> TESTS = {
    {"any", [](const Value&, const Range&) { return true; }},
    {"flag", [](const Value& value, const Range&) { return value.is_boolean(); }},
    {"record", [](const Value& value, const Range&) { return value.is_record(); }},
    {"list", [](const Value& value, const Range& r) { return value.is_list() && within(r, double(value.size())); }},
    {"text", [](const Value& value,
                const Range& r) { return !value.view().empty() && within(r, double(text::length(value.view()))); }},
    {"whole", [](const Value& value, const Range& r) { return value.is_whole() && within(r, value.real()); }},
    {"number", [](const Value& value, const Range& r) { return value.is_number() && within(r, value.real()); }},
    {"colour", [](const Value& value, const Range&) { return text::is_hex(value.view(), 6); }},
    {"picture", [](const Value& value, const Range&) { return is_picture(value); }},
    {"point", [](const Value& value, const Range&) { return is_point(value, -1, 40000); }},
    {"points", [](const Value& value, const Range&) { return is_points(value); }},
    {"rect", [](const Value& value, const Range&) { return is_rect(value); }},
    {"site", [](const Value& value, const Range&) { return !area_progress::definition(value.view()).empty(); }},
};

struct Place {
    std::vector<std::string_view> steps;
    std::string_view wanted;
};

class Reader {
public:
    Reader(const forms::Form& form, Faults& faults) : _form(form), _faults(faults) {}

    void read(const Value& file) {
        for (const Place& place : places())
            if (known(place))
                follow(file, place, 0, "");
            else
                add(std::string(place.steps.back()), "its form wants an unknown \"" + std::string(place.wanted) + "\"");
    }

private:
    // The lines of the table, each with the steps of the lines that it lies below.
    std::vector<Place> places() const {
        std::vector<Place> found;
        std::vector<std::pair<size_t, std::vector<std::string_view>>> above;
        for (const std::string_view line : text::split(_form.table, "\n")) {
            const std::string_view content = text::trim(line);
            if (content.empty())
                continue;
            const size_t indent = line.find_first_not_of(' ');
            while (!above.empty() && above.back().first >= indent)
                above.pop_back();
            // Two blanks part the place from what stands there.
            const size_t gap = content.find("  ");
            Place place{.steps = above.empty() ? std::vector<std::string_view>() : above.back().second,
                        .wanted = gap == std::string_view::npos ? "any" : text::trim(content.substr(gap))};
            for (const std::string_view step : text::split(text::trim(content.substr(0, gap)), " "))
                place.steps.push_back(step);
            above.emplace_back(indent, place.steps);
            found.push_back(place);
        }
        return found;
    }

    static bool known(const Place& place) {
        const std::string_view word = place.wanted.substr(0, place.wanted.find(' '));
        return TESTS.contains(word) || known_ids::is_kind(word);
    }

    void follow(const Value& value, const Place& place, size_t at, const std::string& path) {
        if (at == place.steps.size())
            return expect(value, place.wanted, path);
        const std::string_view step = place.steps[at];
        if (step == "?")
            return follow(value, place, at + 1, path);
        if (step == "*" || step.starts_with("{"))
            return follow_all(value, place, at, path);
        if (value.has(step))
            return follow(value[step], place, at + 1, join(path, step));
        const bool may_miss = at + 1 < place.steps.size() && place.steps[at + 1] == "?";
        if (!may_miss && _missing.insert(join(path, step)).second)
            add(join(path, step), "is missing");
    }

    void follow_all(const Value& value, const Place& place, size_t at, const std::string& path) {
        const std::string_view step = place.steps[at];
        const std::string_view kind = step == "*" ? "" : step.substr(1, step.size() - 2);
        for (const Entry& entry : value.entries()) {
            const std::string here = join(path, entry.name());
            if (!kind.empty() && !fits(Value(entry.name()), kind))
                add(here, "there is no " + std::string(kind) + " of this id");
            follow(entry.value, place, at + 1, here);
        }
        size_t index = 0;
        for (const Value& row : value.items()) {
            const std::string id = row["id"].text();
            follow(row, place, at + 1, join(path, id.empty() ? std::to_string(index) : id));
            index++;
        }
    }

    void expect(const Value& value, std::string_view wanted, const std::string& path) {
        constexpr std::string_view OR_EMPTY = " or empty";
        if (wanted.ends_with(OR_EMPTY)) {
            if (value == Value(""))
                return;
            wanted.remove_suffix(OR_EMPTY.size());
        }
        if (!fits(value, wanted))
            add(path, json_like(value) + " is no " + std::string(wanted));
    }

    bool fits(const Value& value, std::string_view wanted) {
        const size_t blank = wanted.find(' ');
        const std::string_view word = wanted.substr(0, blank);
        const Range limits = blank == std::string_view::npos ? Range() : range(wanted.substr(blank + 1));
        if (const auto test = TESTS.find(word); test != TESTS.end())
            return test->second(value, limits);
        return value.is_text() && known_ids::holds(word, value.view());
    }

    static std::string json_like(const Value& value) {
        if (value.is_text())
            return "\"" + std::string(text::first(value.view(), 60)) + "\"";
        if (value.is_number())
            return value.is_whole() ? std::to_string(value.whole()) : std::to_string(value.real());
        return value.is_list() ? "a list of " + std::to_string(value.size()) : value.is_record() ? "a record" : "this";
    }

    static std::string join(const std::string& path, std::string_view step) {
        return path.empty() ? std::string(step) : path + "/" + std::string(step);
    }

    void add(const std::string& path, const std::string& what) { _faults.push_back({_form.file, path, what}); }

    const forms::Form& _form;
    Faults& _faults;
    // Several lines lie below a missing record; it is told once.
    std::set<std::string> _missing;
};

}

void forms::check(const Form& form, Faults& faults) {
    const Value& file = game_data::parsed(form.file);
    if (file.empty()) {
        faults.push_back({form.file, "", "is missing or no JSON record"});
        return;
    }
    Reader(form, faults).read(file);
}
