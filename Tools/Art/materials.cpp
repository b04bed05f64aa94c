/*
 * Finds, reads and keeps the files that brushes ask for. `known` is shared by every `Materials` in
 * the program and guarded by `guard`, which the public methods take and the helpers expect to be
 * held; each `Materials` adds only its own list of what was read. Entries are never removed and
 * their text is set once, so references to them stay good after the lock is gone.
 */
#include "Tools/Art/materials.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/digest.h"

namespace fs = std::filesystem;

namespace {

struct Material {
    std::string file;
    std::string text;
    std::string stamp;
    std::optional<Value> value;
};

std::vector<std::string> folders;
std::mutex guard;
std::map<std::string, Material, std::less<>> known;

Material& material(std::string_view path) {
    const auto [found, is_new] = known.try_emplace(std::string(path));
    Material& own = found->second;
    // An entry without a file comes from an earlier search that failed; it is searched for again.
    if (!is_new && !own.file.empty())
        return own;
    for (const std::string& folder : folders) {
        const fs::path file = fs::path(folder) / path;
        if (!fs::is_regular_file(file))
            continue;
        std::ostringstream content;
        content << std::ifstream(file, std::ios::binary).rdbuf();
        own.file = file.string();
        own.text = std::move(content).str();
        return own;
    }
    throw Fault(worded("%s is missing", path));
}

// Parsed at the first request only; `path` serves just the message.
const Value& value(Material& own, std::string_view path) {
    if (!own.value)
        own.value = json::read(own.text);
    if (!own.value)
        throw Fault(worded("%s is no sound JSON", path));
    return *own.value;
}

// "a/b" gives `own["a"]["b"]`.
Value below(Value own, std::string_view names) {
    for (const std::string_view name : text::split(names, "/"))
        own = own[name];
    return own;
}

std::string digest(std::string_view content) {
    return sha256(content).substr(0, 16);
}

}

void Materials::set_folders(std::vector<std::string> list) {
    folders = std::move(list);
}

std::string Materials::stamp(const std::string& path) {
    const std::lock_guard lock(guard);
    try {
        // A part is digested as JSON written anew, so neither spacing nor changes elsewhere in the
        // table count.
        if (const size_t mark = path.find('#'); mark != path.npos)
            return digest(json::write(below(value(material(path.substr(0, mark)), path), path.substr(mark + 1))));
        Material& own = material(path);
        if (own.stamp.empty())
            own.stamp = digest(own.text);
        return own.stamp;
    } catch (const Fault&) {
        return {};
    }
}

std::string Materials::place(const std::string& path) {
    const std::lock_guard lock(guard);
    const auto found = known.find(path.substr(0, path.find('#')));
    return found == known.end() ? "" : found->second.file;
}

const std::string& Materials::text(std::string_view path) {
    const std::lock_guard lock(guard);
    const Material& own = material(path);
    // Noted only once it was found; a missing file throws before this.
    _read.insert(std::string(path));
    return own.text;
}

const Value& Materials::json(std::string_view path) {
    const std::lock_guard lock(guard);
    const Value& own = value(material(path), path);
    _read.insert(std::string(path));
    return own;
}

Value Materials::part(std::string_view path, std::string_view names) {
    const std::lock_guard lock(guard);
    const Value own = below(value(material(path), path), names);
    _read.insert(worded("%s#%s", path, names));
    return own;
}
