#include "Tools/Definitions/forms.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "Data/Models/area_progress.h"
#include "Data/Models/points.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/contents.h"
#include "Tools/Definitions/known_ids.h"

namespace {

using Strings = std::vector<std::string>;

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

// How many letters must be changed, left out or put in to make one word of the other.
size_t difference(std::string_view one, std::string_view other) {
    std::vector<size_t> row(other.size() + 1);
    for (size_t i = 0; i < row.size(); i++)
        row[i] = i;
    for (size_t i = 1; i <= one.size(); i++) {
        size_t corner = std::exchange(row[0], i);
        for (size_t j = 1; j < row.size(); j++) {
            const size_t changed = corner + (one[i - 1] != other[j - 1]);
            corner = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, changed}));
        }
    }
    return row.back();
}

// What was probably meant, as a question; empty when nothing is like the word.
std::string meant(std::string_view word, const Strings& known) {
    const auto away = [&](const std::string& other) { return difference(word, other); };
    const auto nearest = std::ranges::min_element(known, {}, away);
    return nearest != known.end() && away(*nearest) <= 1 + word.size() / 5 ? "; is \"" + *nearest + "\" meant?" : "";
}

struct Place {
    std::vector<std::string_view> steps;
    std::string_view wanted;
};

// A line of the form that goes on below the value one stands at.
struct Trail {
    const Place* place;
    size_t at;

    std::string_view step() const { return at < place->steps.size() ? place->steps[at] : std::string_view(); }
    // Steps that may miss are steps all the same.
    Trail onward() const {
        Trail next = {place, at + 1};
        return next.step() == "?" ? next.onward() : next;
    }
};
using Trails = std::vector<Trail>;

bool is_each(std::string_view step) {
    return step == "*" || step.starts_with("{");
}

// What one file has to say, through all forms that it is read by.
struct Report {
    std::string file;
    Faults& faults;
    // Many rows may hold the same strange key: it is told once.
    std::set<std::string> strangers = {};
};

class Reader {
public:
    // The form may be that of a part of the file, which begins at the path.
    Reader(const forms::Form& form, Report& report, std::string path = {})
        : _form(form), _path(std::move(path)), _report(report), _places(places()) {}

    void read(const Value& value) {
        Trails trails;
        for (const Place& place : _places) {
            trails.push_back({&place, 0});
            if (known(place))
                follow(value, place, 0, _path);
            else
                add(std::string(place.steps.back()), "its form wants an unknown \"" + std::string(place.wanted) + "\"");
        }
        look_for_strangers(value, trails, _path);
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
                        .wanted = gap == std::string_view::npos ? "" : text::trim(content.substr(gap))};
            for (const std::string_view step : text::split(text::trim(content.substr(0, gap)), " "))
                place.steps.push_back(step);
            above.emplace_back(indent, place.steps);
            found.push_back(place);
        }
        return found;
    }

    static bool known(const Place& place) {
        const std::string_view word = place.wanted.substr(0, place.wanted.find(' '));
        return word.empty() || TESTS.contains(word) || known_ids::is_kind(word) || forms::part(word);
    }

    void follow(const Value& value, const Place& place, size_t at, const std::string& path) {
        if (at == place.steps.size())
            return expect(value, place.wanted, path);
        const std::string_view step = place.steps[at];
        if (step == "?")
            return follow(value, place, at + 1, path);
        if (is_each(step))
            return follow_all(value, place, at, path);
        if (const Value* next = below(value, step))
            return follow(*next, place, at + 1, join(path, step));
        const bool may_miss = at + 1 < place.steps.size() && place.steps[at + 1] == "?";
        if (!may_miss && _missing.insert(join(path, step)).second)
            add(join(path, step), "is missing");
    }

    // By its key, in a list by its place; null when there is none.
    static const Value* below(const Value& value, std::string_view step) {
        if (!value.is_list())
            return value.has(step) ? &value[step] : nullptr;
        const double index = number(step, ENDLESS);
        return index < static_cast<double>(value.size()) ? &value[static_cast<size_t>(index)] : nullptr;
    }

    void follow_all(const Value& value, const Place& place, size_t at, const std::string& path) {
        const std::string_view step = place.steps[at];
        const std::string_view kind = step == "*" ? "" : step.substr(1, step.size() - 2);
        for (const Entry& entry : value.entries()) {
            const std::string here = join(path, entry.name());
            if (!kind.empty() && !fits(Value(entry.name()), kind) && _missing.insert(here).second)
                add(here, "there is no " + std::string(kind) + " of this id" + remedy(entry.name(), kind));
            follow(entry.value, place, at + 1, here);
        }
        size_t index = 0;
        for (const Value& row : value.items())
            follow(row, place, at + 1, join(path, name_of(row, index++)));
    }

    void expect(const Value& value, std::string_view wanted, const std::string& path) {
        constexpr std::string_view OR_EMPTY = " or empty";
        if (wanted.ends_with(OR_EMPTY)) {
            if (value == Value(""))
                return;
            wanted.remove_suffix(OR_EMPTY.size());
        }
        // Other lines tell what lies below.
        if (wanted.empty()) {
            if (!value.is_record() && !value.is_list())
                add(path, json_like(value) + " is no record");
        } else if (const forms::Form* part = forms::part(wanted)) {
            Reader(*part, _report, path).read(value);
        } else if (!fits(value, wanted)) {
            add(path, json_like(value) + " is no " + std::string(wanted) + remedy(value.view(), wanted));
        }
    }

    static bool fits(const Value& value, std::string_view wanted) {
        const size_t blank = wanted.find(' ');
        const std::string_view word = wanted.substr(0, blank);
        const Range limits = blank == std::string_view::npos ? Range() : range(wanted.substr(blank + 1));
        if (const auto test = TESTS.find(word); test != TESTS.end())
            return test->second(value, limits);
        return value.is_text() && known_ids::holds(word, value.view());
    }

    // For an id that nobody knows: which one is like it, and where a new one is written.
    static std::string remedy(std::string_view id, std::string_view kind) {
        if (!known_ids::is_kind(kind))
            return "";
        return meant(id, known_ids::all(kind)) + " (a new one: " + known_ids::home(kind, id) + ")";
    }

    // --- Keys that no line of the form names. What nobody reads does nothing, and whoever wrote it never learns why.

    void look_for_strangers(const Value& value, const Trails& trails, const std::string& path) {
        // What may be anything is left alone, and a part has a form of its own.
        for (const Trail& trail : trails)
            if (trail.step().empty() && (trail.place->wanted == "any" || forms::part(trail.place->wanted)))
                return;
        for (const Entry& entry : value.entries())
            if (const Trails next = beyond(trails, entry.name()); !next.empty())
                look_for_strangers(entry.value, next, join(path, entry.name()));
            else if (is_new(trails, entry.name()))
                add(join(path, entry.name()), stranger(entry, trails));
        size_t index = 0;
        for (const Value& row : value.items()) {
            const std::string here = join(path, name_of(row, index++));
            if (const Trails next = beyond(trails, {}); !next.empty())
                look_for_strangers(row, next, here);
            else if (row.is_record() && is_new(trails, "*"))
                add(here, "nobody knows of rows here: write \"" + above(trails) + " *\" into " + home());
        }
    }

    bool is_new(const Trails& trails, std::string_view key) {
        return _report.strangers.insert(std::string(_form.file) + "/" + above(trails) + "/" + std::string(key)).second;
    }

    // The lines that lead to a key, or, without one, to the rows of a list.
    static Trails beyond(const Trails& trails, std::string_view key) {
        Trails next;
        for (const Trail& trail : trails)
            if (is_each(trail.step()) || (!key.empty() && trail.step() == key))
                next.push_back(trail.onward());
        return next;
    }

    // Where one stands, as the form writes it.
    static std::string above(const Trails& trails) {
        std::string steps;
        for (size_t i = 0; !trails.empty() && i < trails[0].at; i++)
            if (trails[0].place->steps[i] != "?")
                steps += (steps.empty() ? "" : " ") + std::string(trails[0].place->steps[i]);
        return steps;
    }

    std::string stranger(const Entry& entry, const Trails& trails) const {
        Strings keys;
        for (const Trail& trail : trails)
            if (!trail.step().empty())
                keys.emplace_back(trail.step());
        const std::string name(entry.name()), place = above(trails);
        return "nobody knows this key" + meant(name, keys) + " (a new one: write \"" + name + " ?  " +
               likely_form(entry.value) + "\" " + (place.empty() ? "" : "below \"" + place + "\" ") + "into " + home() +
               ")";
    }

    std::string home() const {
        return "the form of " + std::string(_form.file) + " in Tools/Definitions" +
               std::string(_form.source.substr(_form.source.rfind('/')));
    }

    static std::string likely_form(const Value& value) {
        return value.is_boolean()  ? "flag"
               : value.is_whole()  ? "whole 0.."
               : value.is_number() ? "number 0.."
               : value.is_text()   ? "text"
               : value.is_list()   ? "list"
                                   : "record";
    }

    static std::string json_like(const Value& value) {
        if (value.is_text())
            return "\"" + std::string(text::first(value.view(), 60)) + "\"";
        if (value.is_number())
            return value.is_whole() ? std::to_string(value.whole()) : std::to_string(value.real());
        return value.is_list() ? "a list of " + std::to_string(value.size()) : value.is_record() ? "a record" : "this";
    }

    static std::string name_of(const Value& row, size_t index) {
        const std::string id = row["id"].text();
        return id.empty() ? std::to_string(index) : id;
    }

    static std::string join(const std::string& path, std::string_view step) {
        return path.empty() ? std::string(step) : path + "/" + std::string(step);
    }

    void add(const std::string& path, const std::string& what) { _report.faults.push_back({_report.file, path, what}); }

    const forms::Form& _form;
    std::string _path;
    Report& _report;
    std::vector<Place> _places;
    // Several lines lie below a missing record; it is told once.
    std::set<std::string> _missing;
};

}

void forms::check(const Form& form, Faults& faults) {
    const Value file = contents(form.file);
    if (file.empty()) {
        faults.push_back({std::string(form.file), "", "is missing or no JSON record"});
        return;
    }
    Report report = {std::string(form.file), faults};
    Reader(form, report).read(file);
}
