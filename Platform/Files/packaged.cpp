#include "Platform/Files/packaged.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>

#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/archive.h"

namespace fs = std::filesystem;

namespace {

constexpr size_t LARGEST_FILE = 256 << 20;

struct Layers {
    // The latest is asked first.
    std::vector<Archive> archives;
    std::vector<fs::path> folders;
};

fs::path program_folder() {
    std::error_code error;
    const fs::path program = fs::read_symlink("/proc/self/exe", error);
    return error ? fs::current_path(error) : program.parent_path();
}

std::vector<fs::path> found_folders() {
    std::vector<fs::path> made;
    std::error_code error;
    for (fs::path folder = program_folder();; folder = folder.parent_path()) {
        if (made.empty() && fs::is_directory(folder / "assets" / "Data", error))
            made.push_back(folder / "assets");
        if (fs::is_directory(folder / "Data", error)) {
            made.insert(made.begin(), folder);
            return made;
        }
        if (folder == folder.parent_path()) {
            tell_once("The game's folder Data was not found, neither beside the program nor above it.");
            return made;
        }
    }
}

Layers& layers() {
    static Layers all{{}, found_folders()};
    return all;
}

bool stays_inside(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find_first_of("\\:") != path.npos)
        return false;
    const auto steps = text::split(path, "/");
    return std::find(steps.begin(), steps.end(), "..") == steps.end();
}

std::optional<std::string> read_whole(const fs::path& place) {
    std::error_code error;
    if (!fs::is_regular_file(place, error))
        return {};
    const auto size = fs::file_size(place, error);
    std::ifstream file(place, std::ios::binary);
    if (error || !file)
        return {};
    // In one go: a stream that grows takes twenty times as long.
    std::string content(size, '\0');
    file.read(content.data(), static_cast<std::streamsize>(size));
    if (file.gcount() != static_cast<std::streamsize>(size))
        return {};
    return content;
}

}

std::optional<std::string> packaged::read(std::string_view path) {
    if (!stays_inside(path))
        return {};
    const auto& archives = layers().archives;
    for (auto archive = archives.rbegin(); archive != archives.rend(); ++archive)
        if (archive->has(path))
            return archive->read(path, LARGEST_FILE);
    for (const fs::path& folder : layers().folders)
        if (auto content = read_whole(folder / path))
            return content;
    return {};
}

std::string packaged::text(std::string_view path) {
    return read(path).value_or("");
}

bool packaged::exists(std::string_view path) {
    if (!stays_inside(path))
        return false;
    std::error_code error;
    return std::ranges::any_of(layers().archives, [&](const Archive& archive) { return archive.has(path); }) ||
           std::ranges::any_of(layers().folders,
                               [&](const fs::path& folder) { return fs::is_regular_file(folder / path, error); });
}

std::vector<std::string> packaged::list(std::string_view folder) {
    if (!stays_inside(folder))
        return {};
    std::string start(folder);
    if (!start.ends_with('/'))
        start += '/';

    std::set<std::string> names;
    for (const Archive& archive : layers().archives)
        for (const std::string& name : archive.names())
            if (name.size() > start.size() && name.starts_with(start))
                names.insert(name.substr(start.size(), name.find('/', start.size()) + 1 - start.size()));
    std::error_code error;
    for (const fs::path& layer : layers().folders)
        for (const auto& entry : fs::directory_iterator(layer / start, error))
            names.insert(entry.path().filename().string() + (entry.is_directory(error) ? "/" : ""));
    return {names.begin(), names.end()};
}

std::string packaged::path(std::string_view before, std::string_view id, std::string_view after) {
    if (!text::is_plain_id(id))
        return {};
    return std::string(before).append(id).append(after);
}

bool packaged::lay_over(const std::string& archive) {
    auto opened = Archive::open(archive);
    if (!opened)
        return false;
    layers().archives.push_back(std::move(*opened));
    return true;
}

void packaged::set_root(const std::string& root, const std::string& made) {
    layers() = {{}, root.empty() ? found_folders() : std::vector<fs::path>{root}};
    if (!made.empty())
        layers().folders.push_back(made);
}
