// ini.h
// Files of `[section]` and `key = value` lines: settings and small records.
//
// Every value reads back with its type; lists and records too. Comments begin with ";" or "#". Who changes a key of a
// shared file opens it afresh, sets the key and saves at once:
//
//     Ini settings = Ini::open("settings.cfg");
//     settings.set("game", "text_scale", 110);
//     settings.save();
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

class Ini {
public:
    Ini() = default;
    // From a text, of a packaged file for example. Nothing when a line makes no sense.
    static std::optional<Ini> read(std::string_view text);
    // A file of the player's. A missing one opens empty, a damaged one with what can be read of it: the first save
    // then puts the old file aside.
    static Ini open(std::string_view path);

    Value get(std::string_view section, std::string_view key, const Value& otherwise = {}) const;
    bool has(std::string_view section, std::string_view key) const;
    // All keys of a section as a record; the whole file is a record of such records.
    Value section(std::string_view section) const { return _sections[section]; }
    const Value& sections() const { return _sections; }

    void set(std::string_view section, std::string_view key, Value value);
    void erase(std::string_view section);
    void erase(std::string_view section, std::string_view key);

    std::string text() const;
    // To where it was opened from. False when it wasn't written; the old file is whole then.
    bool save();

private:
    Value _sections = Value::record();
    std::string _path;
    bool _damaged = false;
};
