#include "Systems/Retro/Windows/ground_bag_view.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Networking/auth_service.h"

void ground_bag_view::assemble() {
    if (social)
        social->response.connect(this, [this](const Value& answer) {
            auto* session = social ? social->above<auth_service>() : nullptr;
            if (session && answer["action"].view() == "bag_take" && answer["profile"].is_record())
                session->accept_profile(answer["profile"]);
        });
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
    for (const std::string& instance : instances)
        if (social)
            social->act("bag_take", bag_id, instance);
}

std::string ground_bag_view::time_text(int64_t seconds) const {
    return worded("Пакет исчезнет через %d с", seconds);
}
