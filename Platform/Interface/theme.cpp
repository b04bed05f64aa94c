#include "Platform/Interface/theme.h"

void Theme::set(std::string_view kind, std::string_view item, ThemeItem value) {
    auto found = _kinds.find(kind);
    if (found == _kinds.end())
        found = _kinds.emplace(kind, Items()).first;
    found->second.insert_or_assign(std::string(item), std::move(value));
}

const ThemeItem* Theme::find(std::string_view kind, std::string_view item) const {
    const auto items = _kinds.find(kind);
    if (items == _kinds.end())
        return nullptr;
    const auto found = items->second.find(item);
    return found == items->second.end() ? nullptr : &found->second;
}

void Theme::base(std::string_view kind, std::string_view on) {
    _bases.insert_or_assign(std::string(kind), std::string(on));
}

std::string_view Theme::base_of(std::string_view kind) const {
    const auto found = _bases.find(kind);
    return found == _bases.end() ? std::string_view() : std::string_view(found->second);
}

void Theme::each(const std::function<void(std::string_view, std::string_view, ThemeItem&)>& change) {
    for (auto& [kind, items] : _kinds)
        for (auto& [item, value] : items)
            change(kind, item, value);
}
