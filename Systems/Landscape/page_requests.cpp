#include "Systems/Landscape/page_requests.h"

#include <algorithm>

#include "Platform/Core/clock.h"

namespace {

constexpr double PATIENCE = 20;

}

int page_requests::begin(device_page* page, std::string action, Kind kind) {
    _open.push_back({++_last, std::move(action), kind, page, page == nullptr, Clock::now()});
    if (page) {
        page->asked = _last;
        page->set_busy(true);
    }
    return _last;
}

page_requests::Request page_requests::end(int number) {
    const auto found = std::ranges::find(_open, number, &Request::number);
    if (number == 0 || found == _open.end())
        return {};
    Request over = std::move(*found);
    _open.erase(found);
    const bool others =
        std::ranges::any_of(_open, [&](const Request& one) { return one.page.get() == over.page.get(); });
    if (over.page && !others)
        over.page->set_busy(false);
    return over;
}

bool page_requests::world_busy() const {
    return std::ranges::any_of(
        _open, [](const Request& one) { return one.kind < Kind::inventory && !one.action.starts_with("cordon_"); });
}

bool page_requests::inventory_busy() const {
    return std::ranges::any_of(_open, [](const Request& one) { return one.kind >= Kind::inventory; });
}

std::vector<int> page_requests::lost(bool session_idle) const {
    std::vector<int> numbers;
    for (const Request& one : _open)
        if (session_idle && Clock::now() - one.since > PATIENCE)
            numbers.push_back(one.number);
    return numbers;
}
