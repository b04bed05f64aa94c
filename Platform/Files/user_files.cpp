#include "Platform/Files/user_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <utility>

#include "Platform/Core/log.h"

namespace fs = std::filesystem;

namespace {

fs::path system_folder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/')
        return fs::path(data) / "tverdyn";
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : ".") / ".local" / "share" / "tverdyn";
}

fs::path& base() {
    static fs::path folder = system_folder();
    return folder;
}

fs::path full(std::string_view path) {
    return path.empty() ? base() : base() / path;
}

bool can_be_replaced(const fs::path& place) {
    std::error_code error;
    return !fs::exists(place, error) || (fs::is_regular_file(place, error) && access(place.c_str(), R_OK) == 0);
}

// Through the system's own calls: the bytes must be on the disk before the old file goes.
bool write_through(const fs::path& place, std::string_view content) {
    const int file = open(place.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0)
        return false;
    bool good = true;
    while (good && !content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        good = written > 0;
        if (good)
            content.remove_prefix(static_cast<size_t>(written));
    }
    good = good && fsync(file) == 0;
    return close(file) == 0 && good;
}

}

std::string user_files::folder() {
    return base().string();
}

void user_files::set_folder(const std::string& folder) {
    base() = fs::absolute(folder);
}

std::string user_files::place(std::string_view path) {
    return full(path).string();
}

std::optional<std::string> user_files::read(std::string_view path) {
    const int64_t bytes = size(path);
    if (bytes < 0)
        return {};
    std::ifstream file(full(path), std::ios::binary);
    std::string content(static_cast<size_t>(bytes), '\0');
    if (!file || !file.read(content.data(), bytes))
        return {};
    return content;
}

bool user_files::exists(std::string_view path) {
    std::error_code error;
    return fs::exists(full(path), error);
}

int64_t user_files::size(std::string_view path) {
    std::error_code error;
    const fs::path place = full(path);
    if (!fs::is_regular_file(place, error))
        return -1;
    const auto bytes = fs::file_size(place, error);
    return error ? -1 : static_cast<int64_t>(bytes);
}

std::vector<std::string> user_files::list(std::string_view folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(full(folder), error))
        names.push_back(entry.path().filename().string() + (entry.is_directory(error) ? "/" : ""));
    std::ranges::sort(names);
    return names;
}

bool user_files::write(std::string_view path, std::string_view content) {
    const fs::path place = full(path);
    const fs::path beside = place.string() + ".tmp";
    std::error_code error;
    fs::create_directories(place.parent_path(), error);
    if (write_through(beside, content) && (can_be_replaced(place) || put_aside(path))) {
        fs::rename(beside, place, error);
        if (!error)
            return true;
    }
    fs::remove(beside, error);
    return false;
}

bool user_files::put_aside(std::string_view path) {
    const fs::path place = full(path);
    std::error_code error;
    for (int number = 1;; number++) {
        const fs::path aside = place.string() + ".bad-" + std::to_string(number);
        if (fs::exists(aside, error))
            continue;
        fs::rename(place, aside, error);
        if (!error)
            tell("Unreadable, put aside: " + aside.string());
        return !error;
    }
}

bool user_files::make_folder(std::string_view path) {
    std::error_code error;
    fs::create_directories(full(path), error);
    return fs::is_directory(full(path), error);
}

bool user_files::rename(std::string_view from, std::string_view to) {
    std::error_code error;
    fs::rename(full(from), full(to), error);
    return !error;
}

bool user_files::remove(std::string_view path) {
    std::error_code error;
    fs::remove(full(path), error);
    return !error;
}

bool user_files::remove_tree(std::string_view path) {
    std::error_code error;
    fs::remove_all(full(path), error);
    return !error;
}

int64_t user_files::free_space(std::string_view folder) {
    std::error_code error;
    const fs::space_info space = fs::space(full(folder), error);
    return error ? 0 : static_cast<int64_t>(space.available);
}

struct OpenFile::State {
    std::FILE* file = nullptr;
    fs::path place;
    bool good = true;
    bool wrote = false;

    // C files need a move between reading and writing.
    void turn_to(bool writing) {
        if (writing != wrote)
            std::fseek(file, 0, SEEK_CUR);
        wrote = writing;
    }
    ~State() {
        if (file)
            std::fclose(file);
    }
};

OpenFile::OpenFile() = default;
OpenFile::OpenFile(OpenFile&& other) noexcept = default;
OpenFile& OpenFile::operator=(OpenFile&& other) noexcept = default;
OpenFile::~OpenFile() = default;

bool OpenFile::open(std::string_view path, Start start) {
    close();
    auto state = std::make_unique<State>();
    state->place = full(path);
    std::error_code error;
    fs::create_directories(state->place.parent_path(), error);
    const bool keep = start == Start::keep && fs::exists(state->place, error);
    state->file = std::fopen(state->place.c_str(), keep ? "r+b" : "w+b");
    if (!state->file)
        return false;
    _state = std::move(state);
    return true;
}

bool OpenFile::is_open() const {
    return _state != nullptr;
}

int64_t OpenFile::size() const {
    if (!_state || std::fflush(_state->file) != 0)
        return -1;
    std::error_code error;
    const auto bytes = fs::file_size(_state->place, error);
    return error ? -1 : static_cast<int64_t>(bytes);
}

bool OpenFile::seek(int64_t place) {
    return _state && fseeko(_state->file, place, SEEK_SET) == 0;
}

std::string OpenFile::read(size_t most) {
    if (!_state)
        return {};
    _state->turn_to(false);
    std::string bytes(most, '\0');
    bytes.resize(std::fread(bytes.data(), 1, most, _state->file));
    return bytes;
}

bool OpenFile::write(std::string_view bytes) {
    if (!_state)
        return false;
    _state->turn_to(true);
    const bool written = std::fwrite(bytes.data(), 1, bytes.size(), _state->file) == bytes.size();
    _state->good = _state->good && written;
    return written;
}

bool OpenFile::cut(int64_t size) {
    if (!_state || std::fflush(_state->file) != 0)
        return false;
    return ftruncate(fileno(_state->file), size) == 0;
}

bool OpenFile::close() {
    if (!_state)
        return true;
    const bool closed = std::fclose(std::exchange(_state->file, nullptr)) == 0;
    const bool good = _state->good && closed;
    _state.reset();
    return good;
}
