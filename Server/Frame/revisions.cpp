/*
 * Up to four states of a record are kept with their revisions, the newest at the back. A client
 * whose revision is still among them gets a patch, any other the whole record. `give` has to come
 * before `shown`, which takes the newest state without asking whether there is one.
 */
#include "Server/Frame/revisions.h"

#include <algorithm>
#include <utility>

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
    // An unchanged record keeps its revision; otherwise equal states would push older ones out
    // that clients still hold.
    if (!_given.empty() && _given.back().record == record)
        return;
    _given.push_back({next_revision(), std::move(record)});
    if (_given.size() > MOST_GIVEN)
        _given.pop_front();
}

shown_record revisions::shown(std::string name, std::string_view held) const {
    const Given& present = _given.back();
    const auto known = std::ranges::find(_given, held, &Given::revision);
    if (known == _given.end())
        return {std::move(name), present.revision, present.record, {}, {}};
    return {std::move(name), present.revision, present.record, known->revision, known->record};
}

void shown_record::lay_into(Value& body) const {
    body.set(name + "_revision", revision);
    if (held_revision.empty())
        body.set(name, record);
    else
        body.set(name + "_patch", profile_patch::difference(held, record, held_revision));
}
