#include "Systems/Retro/Windows/ground_bag_view.h"

#include "Data/Models/item_state.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Networking/auth_service.h"

void ground_bag_view::assemble() {
    if (social) {
        social->response.connect(this, [this](const Value& answer) {
            auto* session = social ? social->above<auth_service>() : nullptr;
            if (session && answer["action"].view() == "bag_take" && answer["profile"].is_record()) {
                session->accept_profile(answer["profile"]);
                _take_next();
            }
        });
        social->failed.connect(this, &ground_bag_view::_hear_refusal);
    }
    find_window::assemble();
}

bool ground_bag_view::refresh(const Value& newer) {
    profile = newer;
    return show();
}

Value ground_bag_view::entry() const {
    const Value bags = social ? social->snapshot()["ground_bags"] : Value();
    for (const Value& bag : bags.items())
        if (bag["id"].text() == bag_id)
            return bag;
    return {};
}

// The server's count is taken when something was taken or came; in between the device's clock goes on.
void ground_bag_view::changed(const Value& entry) {
    _until = Clock::now() + entry["seconds"].real();
}

double ground_bag_view::seconds_left(const Value&) const {
    return _until - Clock::now();
}

void ground_bag_view::take(const std::vector<std::string>& instances) {
    // What he has asked for before still holds.
    for (const std::string& instance : instances)
        if (std::ranges::count(_wanted, instance) == 0)
            _wanted.push_back(instance);
    _take_next();
}

void ground_bag_view::_take_next() {
    const Value items = entry()["items"];
    std::erase_if(_wanted, [&items](const std::string& instance) {
        return rows::find(items, "instance_id", instance).is_null();
    });
    if (_wanted.empty())
        return;
    social->act("bag_take", bag_id, _wanted.front());
    _wanted.pop_front();
}

void ground_bag_view::_hear_refusal(const request_failure& refusal) {
    // What was lost is sent again.
    if (social->failing()["action"] != "bag_take" || refusal.kind == request_failure::Kind::lost)
        return;
    if (refusal.code != "inventory_full" && refusal.code != "bag_item_gone")
        return _wanted.clear();
    // Others may still lie there, and fit. That the backpack is full is told once, not for each thing.
    const Value items = entry()["items"];
    std::erase_if(_wanted, [&](const std::string& instance) {
        const Value item = rows::find(items, "instance_id", instance);
        return !item_state::can_add(profile, item["definition_id"].view(), item["quantity"].whole(1));
    });
    _take_next();
}

std::string ground_bag_view::time_text(int64_t seconds) const {
    return worded("Пакет исчезнет через %d с", seconds);
}
