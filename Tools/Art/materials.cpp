#include "Tools/Art/materials.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"

namespace fs = std::filesystem;

namespace {

struct Material {
    std::string file;
    std::string text;
    std::optional<Value> value;
};

std::vector<std::string> folders;
std::mutex guard;
std::map<std::string, Material, std::less<>> known;

Material& material(std::string_view path) {
    const auto [found, is_new] = known.try_emplace(std::string(path));
    Material& own = found->second;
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
    throw Fault(format("%s is missing", path));
}

}

void Materials::set_folders(std::vector<std::string> list) {
    folders = std::move(list);
}

std::string Materials::stamp(const std::string& file) {
    std::error_code error;
    const auto size = fs::file_size(file, error);
    if (error)
        return {};
    return format("%d %d", static_cast<int64_t>(size),
                  static_cast<int64_t>(fs::last_write_time(file).time_since_epoch().count()));
}

const std::string& Materials::text(std::string_view path) {
    const std::lock_guard lock(guard);
    const Material& own = material(path);
    _read.insert(own.file);
    return own.text;
}

const Value& Materials::json(std::string_view path) {
    const std::lock_guard lock(guard);
    Material& own = material(path);
    _read.insert(own.file);
    if (!own.value)
        own.value = json::read(own.text);
    if (!own.value)
        throw Fault(format("%s is no sound JSON", path));
    return *own.value;
}
