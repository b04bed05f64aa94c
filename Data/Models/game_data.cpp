#include "Data/Models/game_data.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "Data/Models/checks.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"

namespace {

constexpr std::string_view VERSION_FILE = "content_version.json";
constexpr std::string_view ACTIVE_FILE = "content/active.json";
constexpr std::string_view REFUSED_FILE = "content/refused.json";
constexpr int64_t MOST_VERSION = 2147483647;
// What the files of a pack may hold, unpacked.
constexpr size_t MOST_IN_FILE = 64 << 20;
constexpr size_t MOST_IN_PACK = 256 << 20;
// A pack that was started this often and never confirmed is given up.
constexpr int64_t MOST_STARTS = 2;

// --- The pack that lies over the packaged definitions

Value packaged_version;
std::string origin;
// The record of the pack in use; null when there is none.
Value active_pack;
// How many starts counted against it before this one.
int64_t starts_before = 0;
bool overlay_loaded = false;

std::string folder_of(int64_t version) {
    return worded("content/%d", version);
}

Value record_in(const std::optional<std::string>& content) {
    const std::optional<Value> record = content ? json::read(*content) : std::nullopt;
    return record && record->is_record() ? *record : Value::record();
}

bool save(std::string_view file, const Value& record) {
    return user_files::write(file, json::write(record));
}

// Clears the store of all packs but these.
void remove_folders(std::initializer_list<int64_t> but) {
    for (const std::string& name : user_files::list(game_data::STORE)) {
        const std::string folder = std::string(game_data::STORE) + '/' + name;
        const auto is_kept = [&](int64_t version) { return folder == folder_of(version) + '/'; };
        if (name.ends_with('/') && std::ranges::none_of(but, is_kept))
            user_files::remove_tree(folder);
    }
}

void forget_pack() {
    user_files::remove(ACTIVE_FILE);
    remove_folders({});
}

// Names that can't lead out of the pack's folder, each with its digest.
bool valid_files(const Value& files) {
    if (!files.is_record() || files.empty())
        return false;
    return std::ranges::all_of(files.entries(), [](const Entry& file) {
        const std::string_view name = file.name();
        return name.ends_with(".json") && text::is_plain_id(name.substr(0, name.size() - 5)) && name != VERSION_FILE &&
               file.value.is_text() && text::is_hex(file.value.view(), 64);
    });
}

bool usable(const Value& pack) {
    return valid_files(pack["files"]) && pack["version"].is_whole(1, MOST_VERSION) &&
           pack["version"].whole() > game_data::bundled()["version"].whole() &&
           pack["client"].whole() <= game_data::client();
}

bool files_unchanged(const Value& pack) {
    const std::string folder = folder_of(pack["version"].whole());
    return std::ranges::all_of(pack["files"].entries(), [&](const Entry& file) {
        return sha256_of_file(folder + '/' + std::string(file.name())) == file.value.view();
    });
}

void load_overlay() {
    if (overlay_loaded)
        return;
    overlay_loaded = true;
    if (!user_files::exists(ACTIVE_FILE))
        return;
    Value pack = record_in(user_files::read(ACTIVE_FILE));
    if (pack["origin"].text() != origin)
        return;
    if (!usable(pack))
        return forget_pack();
    const bool confirmed = pack["confirmed"].boolean();
    const int64_t starts = pack["starts"].whole();
    if (!confirmed && starts >= MOST_STARTS) {
        save(REFUSED_FILE, Value::record({{"version", pack["version"].whole()}, {"origin", origin}}));
        return forget_pack();
    }
    if (!files_unchanged(pack))
        return forget_pack();
    starts_before = starts;
    if (!confirmed) {
        pack.set("starts", starts + 1);
        save(ACTIVE_FILE, pack);
    }
    active_pack = pack;
    remove_folders({pack["version"].whole()});
}

// Into the record of the pack in use; false when nothing counts against it.
bool write_starts(int64_t starts) {
    if (active_pack.is_null() || active_pack["confirmed"].boolean())
        return false;
    if (active_pack["starts"].whole() != starts) {
        active_pack.set("starts", starts);
        save(ACTIVE_FILE, active_pack);
    }
    return true;
}

// Unpacks what the channel promises into a folder of the store.
game_data::Installed unpack(const std::string& archive_path, const Value& files, const std::string& folder) {
    using enum game_data::Installed;
    const std::optional<Archive> archive = Archive::open(archive_path);
    if (!archive)
        return corrupt;
    if (!user_files::remove_tree(folder) || !user_files::make_folder(folder))
        return cannot_write;
    size_t room = MOST_IN_PACK;
    for (const Entry& file : files.entries()) {
        const std::optional<std::string> content = archive->read(file.name(), std::min(room, MOST_IN_FILE));
        if (!content || sha256(*content) != file.value.view())
            return corrupt;
        const std::optional<Value> parsed = json::read(*content);
        if (!parsed || !parsed->is_record())
            return corrupt;
        if (!user_files::write(folder + '/' + std::string(file.name()), *content))
            return cannot_write;
        room -= content->size();
    }
    return success;
}

// --- Parsed definitions

struct Definitions {
    Value now;
    // What the file holds, while a test replaces it.
    std::optional<Value> set_aside;
};

// References into it are kept everywhere: nothing is ever taken out.
std::map<std::string, Definitions, std::less<>> all_definitions;
int current_edition = 1;

Value read_definitions(std::string_view file_name) {
    const std::string source = std::string(game_data::DEFINITIONS) + std::string(file_name);
    const std::optional<Value> read = json::read(game_data::text(source));
    if (read && read->is_record())
        return *read;
    tell_once("Definitions missing or damaged: " + source);
    return Value::record();
}

Definitions& definitions_of(std::string_view file_name) {
    const auto found = all_definitions.find(file_name);
    if (found != all_definitions.end())
        return found->second;
    return all_definitions.emplace(file_name, Definitions{read_definitions(file_name), {}}).first->second;
}

}

const Value& game_data::parsed(std::string_view file_name) {
    return definitions_of(file_name).now;
}

bool game_data::are_whole() {
    std::vector<std::string> files = packaged::list(DEFINITIONS);
    // The signposts for their writers lie among them.
    std::erase_if(files, [](const std::string& file) { return !file.ends_with(".json"); });
    return !files.empty() && std::ranges::none_of(files, [](const std::string& file) { return parsed(file).empty(); });
}

std::string game_data::path(std::string_view source) {
    load_overlay();
    if (!source.starts_with(DEFINITIONS))
        return std::string(source);
    const std::string_view name = source.substr(source.rfind('/') + 1);
    if (!active_pack["files"].has(name))
        return std::string(source);
    return user_files::place(folder_of(active_pack["version"].whole()) + '/' + std::string(name));
}

std::string game_data::text(std::string_view source) {
    const std::string found = path(source);
    return found == source ? packaged::text(source) : user_files::read(found).value_or("");
}

Value game_data::bundled() {
    if (packaged_version.is_null()) {
        const Value read = record_in(packaged::read(std::string(DEFINITIONS) + std::string(VERSION_FILE)));
        packaged_version = Value::record({{"version", read["version"].whole()}, {"client", read["client"].whole()}});
    }
    return packaged_version;
}

void game_data::leave_packs_alone() {
    overlay_loaded = true;
    active_pack = {};
}

int64_t game_data::version() {
    load_overlay();
    return (active_pack.is_null() ? bundled() : active_pack)["version"].whole();
}

int64_t game_data::client() {
    return bundled()["client"].whole();
}

int64_t game_data::refused() {
    const Value record = record_in(user_files::read(REFUSED_FILE));
    return record["origin"].text() == origin ? record["version"].whole() : 0;
}

void game_data::confirm() {
    load_overlay();
    if (active_pack.is_null() || active_pack["confirmed"].boolean())
        return;
    active_pack.set("confirmed", true);
    save(ACTIVE_FILE, active_pack);
}

void game_data::doubt(bool whether) {
    load_overlay();
    write_starts(starts_before + whether);
}

bool game_data::give_up() {
    load_overlay();
    return write_starts(MOST_STARTS);
}

void game_data::set_origin(std::string_view address) {
    origin = address;
}

bool game_data::is_origin(std::string_view address) {
    return address == origin;
}

bool game_data::valid_channel(const Value& channel) {
    return channel["version"].is_whole(1, MOST_VERSION) && channel["client"].is_whole(0, MOST_VERSION) &&
           channel["size"].is_whole(1, MAX_PACK) && channel["title"].is_text() && channel["sha256"].is_text() &&
           text::is_hex(channel["sha256"].view(), 64) && valid_files(channel["files"]);
}

bool game_data::offered(const Value& channel) {
    return valid_channel(channel) && channel["version"].whole() > version() && channel["client"].whole() <= client() &&
           channel["version"].whole() != refused();
}

game_data::Installed game_data::install(const std::string& archive, const Value& channel) {
    if (!valid_channel(channel) || user_files::size(archive) != channel["size"].whole() ||
        sha256_of_file(archive) != channel["sha256"].view())
        return Installed::corrupt;

    const std::string folder = folder_of(channel["version"].whole());
    const std::string staging = folder + ".new";
    Installed result = unpack(archive, channel["files"], staging);
    if (result == Installed::success && !(user_files::remove_tree(folder) && user_files::rename(staging, folder)))
        result = Installed::cannot_write;
    if (result != Installed::success) {
        user_files::remove_tree(staging);
        return result;
    }

    const Value record = Value::record({
        {"version", channel["version"].whole()},
        {"origin", origin},
        {"client", channel["client"].whole()},
        {"files", channel["files"]},
        {"confirmed", false},
        {"starts", 0},
    });
    if (!save(ACTIVE_FILE, record))
        return Installed::cannot_write;
    // What is in use now may still be read until the program starts anew.
    remove_folders({channel["version"].whole(), active_pack["version"].whole()});
    return Installed::success;
}

void game_data::replace(std::string_view file_name, Value definitions) {
    Definitions& file = definitions_of(file_name);
    if (!file.set_aside)
        file.set_aside = file.now;
    file.now = std::move(definitions);
    current_edition++;
}

void game_data::restore() {
    for (auto& [name, file] : all_definitions) {
        if (file.set_aside)
            file.now = *std::exchange(file.set_aside, std::nullopt);
    }
    current_edition++;
}

void game_data::restart() {
    active_pack = {};
    overlay_loaded = false;
    packaged_version = {};
    restore();
    // What stayed the same keeps its place, and with it all that refers into it.
    for (auto& [name, file] : all_definitions)
        if (Value again = read_definitions(name); again != file.now)
            file.now = std::move(again);
}

int game_data::edition() {
    return current_edition;
}
