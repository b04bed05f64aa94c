#include "Server/Worlds/content.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/user_files.h"

namespace {

constexpr std::string_view CHANNEL = "channel.json";
// What clients may fetch, below the same address as in the server's folder.
constexpr std::string_view PACKS = "/content/", PATCHES = "/android/base36/";

// Each a name and its content.
using Files = std::vector<std::pair<std::string, std::string>>;

int64_t newest_version(const std::string& folder) {
    int64_t newest = 0;
    for (const std::string& name : user_files::list(folder))
        if (name.ends_with('/'))
            newest = std::max<int64_t>(newest, std::atoll(name.c_str()));
    return newest;
}

// None when one of them makes no sense: no client takes such a pack, and none could play without that file.
Files read_definitions(const std::string& folder) {
    Files files;
    for (const std::string& name : user_files::list(folder)) {
        if (!name.ends_with(".json"))
            continue;
        files.emplace_back(name, user_files::read(folder + name).value_or(""));
        if (const Value read = json::read(files.back().second).value_or(Value()); !read.is_record() || read.empty()) {
            tell_once("This file can't be read as definitions: " + folder + name);
            return {};
        }
    }
    if (files.empty())
        tell_once("No definitions are published there: " + folder);
    return files;
}

Value digests(const Files& files) {
    Value digests = Value::record();
    for (const auto& [name, content] : files)
        digests.set(name, sha256(content));
    return digests;
}

// The archive stands under a name of its own until its digest is known.
Value pack(const std::string& folder, int64_t version, const Files& files, const std::string& title) {
    const std::string fresh = folder + "new.zip";
    if (!user_files::make_folder(folder) || !write_archive(fresh, files))
        return {};
    const std::string digest = sha256_of_file(fresh);
    user_files::rename(fresh, folder + digest + ".zip");
    return Value::record({{"version", version},
                          {"client", game_data::bundled()["client"]},
                          {"size", user_files::size(folder + digest + ".zip")},
                          {"title", title.empty() ? "Обновление мира" : title},
                          {"sha256", digest},
                          {"files", digests(files)}});
}

}

std::string content::words(const std::string& file) {
    constexpr size_t MOST = 200;
    std::u32string read = text::characters(text::trim(user_files::read(file).value_or("")));
    if (std::ranges::any_of(read, [](char32_t c) { return c == U'\0' || c == U'\uFFFD'; })) {
        tell_once("Players see nothing of this file until it is saved as UTF-8: " + file);
        return {};
    }
    // Signs of some editors, at the beginning and at each line's end.
    std::erase_if(read, [](char32_t c) { return c == U'\uFEFF' || c == U'\r'; });
    std::ranges::replace_if(read, text::is_blank, U' ');
    return text::from_characters(std::u32string_view(read).substr(0, MOST));
}

Value content::publish(const std::string& data) {
    const std::string source = data + "/published/", packs = data + std::string(PACKS),
                      channel = packs + std::string(CHANNEL);
    const Value offered = json::read(user_files::read(channel).value_or("")).value_or(Value());
    const int64_t newest = newest_version(source);
    if (newest == 0 && offered.is_null())
        return {};
    const std::string folder = source + std::to_string(newest) + "/";
    // Players go back to what their game came with by a pack that lies over nothing.
    const Files files = newest > 0 ? read_definitions(folder) : Files{{"nothing.json", R"({"changes": 0})"}};
    if (files.empty() || digests(files) == offered["files"])
        return offered;
    const int64_t version = std::max(newest, offered["version"].whole() + 1);
    const Value fresh = pack(packs, version, files, words(folder + "title.txt"));
    if (!game_data::valid_channel(fresh)) {
        tell_once("The published definitions make no sound pack: " + folder);
        return offered;
    }
    user_files::write(channel, json::write(fresh));
    return fresh;
}

void content::adopt(const std::string& data) {
    const Value channel = publish(data);
    const int64_t published = channel["version"].whole(), packaged = game_data::bundled()["version"].whole();
    if (!channel.is_null() && published <= packaged)
        tell(worded("The published definitions change nothing: %d isn't above %d, the version that the game comes with",
                    published, packaged));
    // One that is offered no more may lie there from an earlier start.
    if (channel.is_null())
        return game_data::leave_packs_alone();
    if (game_data::install(data + std::string(PACKS) + channel["sha256"].text() + ".zip", channel) !=
        game_data::Installed::success)
        tell("The published definitions can't be put in place: " + data);
    game_data::confirm();
}

std::string content::file(const game& all, std::string_view path) {
    for (const std::string_view folder : {PACKS, PATCHES}) {
        if (!path.starts_with(folder))
            continue;
        const std::string_view name = path.substr(folder.size());
        const bool is_pack = name.ends_with(".zip") && text::is_hex(name.substr(0, name.size() - 4), 64);
        if (name == CHANNEL || is_pack)
            return all.settings.data + std::string(folder) + std::string(name);
    }
    return {};
}

bool content::is_outdated(const game& all, const call& request) {
    return !all.published.is_null() && request.content >= 0 && request.content < all.published["version"].whole() &&
           request.client >= all.published["client"].whole();
}
