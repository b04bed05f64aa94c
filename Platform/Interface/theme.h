// theme.h
// How controls look, as a table: kind of control and item give a colour, number, font, picture or style box.
//
// A control looks first at what was set on itself, then in the themes of the controls above it, nearest first; in each
// of them under its own kind, then under the kinds that this one is based on.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "Platform/Interface/style_box.h"

using ThemeItem = std::variant<Colour, double, Font, Picture, Style>;

class Theme {
public:
    void set(std::string_view kind, std::string_view item, ThemeItem value);
    // Null where nothing stands; other kinds aren't asked.
    const ThemeItem* find(std::string_view kind, std::string_view item) const;
    // Kinds without a base are based on "", which holds for every control.
    void base(std::string_view kind, std::string_view on);
    std::string_view base_of(std::string_view kind) const;
    // For making one theme out of another: the function may change the value.
    void each(const std::function<void(std::string_view kind, std::string_view item, ThemeItem& value)>& change);

private:
    using Items = std::map<std::string, ThemeItem, std::less<>>;
    std::map<std::string, Items, std::less<>> _kinds;
    std::map<std::string, std::string, std::less<>> _bases;
};
