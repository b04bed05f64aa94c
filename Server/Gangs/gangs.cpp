#include "Server/Gangs/gangs.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Server/Frame/once.h"

namespace {

Value territories() {
    Value free = Value::list();
    for (const Value& territory : gang_model::rules()["territories"].items())
        free.add(Value::record({{"id", territory["id"]},
                                {"owner", ""},
                                {"owner_view", Value::record()},
                                {"state", "free"},
                                {"shield_until", 0.0},
                                {"fortified_until", 0.0},
                                {"attack", 0},
                                {"hold", 100}}));
    return free;
}

Value snapshot(game& all) {
    return Value::record(
        {{"gang", {}}, {"invites", Value::list()}, {"territories", territories()}, {"server_time", all.now()}});
}

// Nobody has a gang yet, so that an invitation to one can only be old.
answer decline(game&, const call&) {
    return {};
}

struct Action {
    std::string_view name;
    answer (*run)(game& all, const call& request);
};
constexpr Action ACTIONS[] = {
    {"gang_decline", decline},
};

answer run(game& all, const call& request) {
    const auto* action = std::ranges::find(ACTIONS, request.body["action"].view(), &Action::name);
    return action == std::end(ACTIONS) ? refusal("gang_not_member") : action->run(all, request);
}

}

answer gangs::show(game& all, const call&) {
    return {200, snapshot(all)};
}

answer gangs::act(game& all, const call& request) {
    answer given = once(all, request, run);
    if (given.status == 200)
        given.body.merge(snapshot(all));
    return given;
}
