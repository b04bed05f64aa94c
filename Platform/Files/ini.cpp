#include "Platform/Files/ini.h"

#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/user_files.h"

namespace {

bool is_plain(std::string_view name) {
    for (const char c : name)
        if (!isalnum(static_cast<unsigned char>(c)) && c != '_' && c != '-' && c != '.' && c != '/')
            return false;
    return !name.empty();
}

std::string written(std::string_view name) {
    return is_plain(name) ? std::string(name) : json::write(name);
}

// A name as `written` gives it, blanks around it allowed.
std::optional<std::string> read_name(std::string_view name) {
    name = text::trim(name);
    if (is_plain(name))
        return std::string(name);
    const auto quoted = json::read(name);
    return quoted && quoted->is_text() ? std::optional(quoted->text()) : std::nullopt;
}

// Where the name before "=" ends: a quoted one may hold a "=" itself.
size_t end_of_name(std::string_view line) {
    bool quoted = false;
    for (size_t i = 0; i < line.size(); i++) {
        if (line[i] == '\\')
            i++;
        else if (line[i] == '"')
            quoted = !quoted;
        else if (line[i] == '=' && !quoted)
            return i;
    }
    return line.npos;
}

struct Parsed {
    Value sections = Value::record();
    bool whole = true;
};

// Lines that make no sense are left out.
Parsed parse(std::string_view content) {
    Parsed parsed;
    std::optional<std::string> section;
    for (std::string_view line : text::split(content, "\n")) {
        line = text::trim(line);
        if (line.empty() || line.front() == ';' || line.front() == '#')
            continue;
        if (line.front() == '[') {
            section = line.back() == ']' ? read_name(line.substr(1, line.size() - 2)) : std::nullopt;
            if (section && !parsed.sections.has(*section))
                parsed.sections.set(*section, Value::record());
            parsed.whole = parsed.whole && section;
            continue;
        }
        const size_t end = end_of_name(line);
        const auto key = end == line.npos ? std::nullopt : read_name(line.substr(0, end));
        const auto value = key ? json::read(line.substr(end + 1)) : std::nullopt;
        if (section && value)
            parsed.sections.set({*section, *key}, *value);
        else
            parsed.whole = false;
    }
    return parsed;
}

}

std::optional<Ini> Ini::read(std::string_view text) {
    Parsed parsed = parse(text);
    if (!parsed.whole)
        return {};
    Ini ini;
    ini._sections = std::move(parsed.sections);
    return ini;
}

Ini Ini::open(std::string_view path) {
    Ini ini;
    ini._path = path;
    const auto content = user_files::read(path);
    if (!content)
        return ini;
    Parsed parsed = parse(*content);
    ini._sections = std::move(parsed.sections);
    ini._damaged = !parsed.whole;
    return ini;
}

Value Ini::get(std::string_view section, std::string_view key, const Value& otherwise) const {
    return has(section, key) ? _sections[section][key] : otherwise;
}

bool Ini::has(std::string_view section, std::string_view key) const {
    return _sections[section].has(key);
}

void Ini::set(std::string_view section, std::string_view key, Value value) {
    _sections.set({section, key}, std::move(value));
}

void Ini::erase(std::string_view section) {
    _sections.remove(section);
}

void Ini::erase(std::string_view section, std::string_view key) {
    _sections.remove({section, key});
}

std::string Ini::text() const {
    std::string text;
    for (const Entry& section : _sections.entries()) {
        text += (text.empty() ? "[" : "\n[") + written(section.name()) + "]\n";
        for (const Entry& entry : section.value.entries())
            text += written(entry.name()) + " = " + json::write(entry.value) + "\n";
    }
    return text;
}

bool Ini::save() {
    if (_path.empty() || (_damaged && !user_files::put_aside(_path)))
        return false;
    _damaged = false;
    return user_files::write(_path, text());
}
