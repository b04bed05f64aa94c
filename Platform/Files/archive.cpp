#include "Platform/Files/archive.h"

#include <zip.h>

#include <algorithm>
#include <map>
#include <mutex>

#include "Platform/Files/user_files.h"

struct Archive::State {
    zip_t* zip = nullptr;
    std::vector<std::string> names;
    std::map<std::string, zip_uint64_t, std::less<>> places;
    // libzip serves one reader at a time.
    std::mutex reading;

    ~State() {
        if (zip)
            zip_discard(zip);
    }
};

Archive::Archive(std::unique_ptr<State> state) : _state(std::move(state)) {}
Archive::Archive(Archive&&) noexcept = default;
Archive& Archive::operator=(Archive&&) noexcept = default;
Archive::~Archive() = default;

std::optional<Archive> Archive::open(std::string_view path) {
    auto state = std::make_unique<State>();
    int error = 0;
    state->zip = zip_open(user_files::place(path).c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &error);
    if (!state->zip)
        return {};
    const zip_int64_t count = zip_get_num_entries(state->zip, 0);
    for (zip_int64_t i = 0; i < count; i++) {
        const char* name = zip_get_name(state->zip, static_cast<zip_uint64_t>(i), ZIP_FL_ENC_GUESS);
        if (!name)
            return {};
        state->names.push_back(name);
        state->places.emplace(name, i);
    }
    return Archive(std::move(state));
}

const std::vector<std::string>& Archive::names() const {
    return _state->names;
}

bool Archive::has(std::string_view name) const {
    return _state->places.contains(name);
}

std::optional<std::string> Archive::read(std::string_view name, size_t most) const {
    const auto place = _state->places.find(name);
    if (place == _state->places.end() || name.ends_with('/'))
        return {};
    const std::lock_guard lock(_state->reading);
    zip_file_t* entry = zip_fopen_index(_state->zip, place->second, 0);
    if (!entry)
        return {};

    std::string bytes;
    zip_int64_t got = 0;
    do {
        // One byte more than allowed shows that there is more.
        const size_t before = bytes.size();
        bytes.resize(std::min(before + (64 << 10), most + 1));
        got = zip_fread(entry, bytes.data() + before, bytes.size() - before);
        bytes.resize(before + static_cast<size_t>(std::max<zip_int64_t>(got, 0)));
    } while (got > 0 && bytes.size() <= most);
    zip_fclose(entry);
    if (got < 0 || bytes.size() > most)
        return {};
    return bytes;
}

bool write_archive(std::string_view path, const std::vector<std::pair<std::string, std::string>>& files) {
    zip_t* zip = zip_open(user_files::place(path).c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!zip)
        return false;
    for (const auto& [name, content] : files) {
        zip_source_t* source = zip_source_buffer(zip, content.data(), content.size(), 0);
        if (zip_file_add(zip, name.c_str(), source, ZIP_FL_ENC_UTF_8) < 0)
            zip_source_free(source);
    }
    const bool all = zip_get_num_entries(zip, 0) == static_cast<zip_int64_t>(files.size());
    if (all && zip_close(zip) == 0)
        return true;
    zip_discard(zip);
    return false;
}
