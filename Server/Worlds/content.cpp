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

std::string folder_of(const std::string& data) {
    return data + "/published/";
}

int64_t newest_version(const std::string& folder) {
    int64_t newest = 0;
    for (const std::string& name : user_files::list(folder))
        if (name.ends_with('/'))
            newest = std::max<int64_t>(newest, std::atoll(name.c_str()));
    return newest;
}

// The archive stands under a name of its own until its digest is known.
Value pack(const std::string& folder, int64_t version) {
    const std::string source = folder + std::to_string(version) + "/", fresh = folder + "new.zip";
    std::vector<std::pair<std::string, std::string>> files;
    Value digests = Value::record();
    for (const std::string& name : user_files::list(source)) {
        if (!name.ends_with(".json"))
            continue;
        files.emplace_back(name, user_files::read(source + name).value_or(""));
        // No client takes a pack with such a file, and none could play without it.
        if (const Value read = json::read(files.back().second).value_or(Value()); !read.is_record() || read.empty()) {
            tell("This file can't be read as definitions: " + source + name);
            return {};
        }
        digests.set(name, sha256(files.back().second));
    }
    if (!write_archive(fresh, files))
        return {};
    const std::string digest = sha256_of_file(fresh);
    user_files::rename(fresh, folder + digest + ".zip");
    const std::string title = content::words(source + "title.txt");
    return Value::record({{"version", version},
                          {"client", game_data::bundled()["client"]},
                          {"size", user_files::size(folder + digest + ".zip")},
                          {"title", title.empty() ? "Обновление мира" : title},
                          {"sha256", digest},
                          {"files", digests}});
}

}

std::string content::words(const std::string& file) {
    return text::from_characters(text::characters(text::trim(user_files::read(file).value_or(""))));
}

Value content::publish(const std::string& data) {
    const std::string folder = folder_of(data);
    const int64_t version = newest_version(folder);
    const Value published = json::read(user_files::read(folder + std::string(CHANNEL)).value_or("")).value_or(Value());
    if (version <= published["version"].whole())
        return published;
    const Value channel = pack(folder, version);
    if (!game_data::valid_channel(channel)) {
        tell("The published definitions make no sound pack: " + folder + std::to_string(version));
        return published;
    }
    user_files::write(folder + std::string(CHANNEL), json::write(channel));
    return channel;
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
    if (game_data::install(folder_of(data) + channel["sha256"].text() + ".zip", channel) !=
        game_data::Installed::success)
        tell("The published definitions can't be put in place: " + data);
    game_data::confirm();
}

std::string content::file(const game& all, std::string_view path) {
    constexpr struct {
        std::string_view address, folder;
    } OFFERED[] = {{"/content/", "/published/"}, {"/android/base36/", "/android/base36/"}};
    for (const auto& [address, folder] : OFFERED) {
        if (!path.starts_with(address))
            continue;
        const std::string_view name = path.substr(address.size());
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
