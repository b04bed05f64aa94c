#include "Server/Frame/revisions.h"

#include <algorithm>

#include "Data/Models/profile_patch.h"
#include "Platform/Core/random.h"

namespace {

// A client that lost an answer holds the one before.
constexpr size_t MOST_GIVEN = 4;

// Never the same twice: a revision of an earlier run means nothing now.
std::string next_revision() {
    static const std::string run = random_hex(4);
    static int64_t number = 0;
    return run + "-" + std::to_string(++number);
}

}

void revisions::give(Value record) {
    if (!_given.empty() && _given.back().record == record)
        return;
    _given.push_back({next_revision(), std::move(record)});
    if (_given.size() > MOST_GIVEN)
        _given.pop_front();
}

Value revisions::shown(const std::string& name, std::string_view held) const {
    const Given& present = _given.back();
    const auto known = std::ranges::find(_given, held, &Given::revision);
    Value shown = Value::record({{name + "_revision", present.revision}});
    if (known == _given.end())
        shown.set(name, present.record);
    else
        shown.set(name + "_patch", profile_patch::difference(known->record, present.record, held));
    return shown;
}
