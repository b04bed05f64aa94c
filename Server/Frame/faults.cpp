#include "Server/Frame/faults.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr std::string_view KINDS[] = {"refuse", "drop", "lose", "silence", "delay", "repeat", "hide"};

bool fits(const Value& rule, const call& request) {
    const std::string_view on = rule["on"].view();
    return request.path.starts_with(on) || request.body["action"].view() == on;
}

}

bool faults::set(const Value& rules) {
    const auto is_known = [](const Value& rule) {
        return std::ranges::find(KINDS, rule["do"].view()) != std::end(KINDS);
    };
    if (!rules.is_list() || !std::ranges::all_of(rules.items(), is_known))
        return false;
    _rules = rules;
    return true;
}

Value faults::next(const call& request) {
    for (size_t i = 0; i < _rules.size(); i++) {
        const Value rule = _rules[i];
        if (!fits(rule, request))
            continue;
        if (rule["after"].whole() > 0) {
            _rules.set({i, "after"}, rule["after"].whole() - 1);
            continue;
        }
        if (rule.has("times") && rule["times"].whole() <= 1)
            _rules.remove(i);
        else if (rule.has("times"))
            _rules.set({i, "times"}, rule["times"].whole() - 1);
        return rule;
    }
    return {};
}
