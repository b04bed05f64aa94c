// publish_patch <folder> <label> [--data=DIR]
// Gives players changed data without a new build: packs what lies in the folder (Data/Art/…, as in the project), signs
// it as the next patch level, and lays it into the game server's folder, from where the server offers it.
//
// The first call makes the key that signs. It belongs to its owner alone; the public half goes into the game's package.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/encoding.h"
#include "Platform/Files/user_files.h"
#include "Systems/Updates/client_patches.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* KEY = "signing/private.pem";
constexpr const char* PUBLIC_HALF = "signing/public.pem";

int refuse(const std::string& error) {
    std::fprintf(stderr, "%s\n", error.c_str());
    return 1;
}

// Made when there is none; empty when it can't be read or written.
std::string private_key() {
    if (user_files::exists(KEY))
        return user_files::read(KEY).value_or("");
    const std::string key = new_private_key();
    if (!user_files::write(KEY, key) || !user_files::write(PUBLIC_HALF, public_half(key)))
        return {};
    std::printf(
        "Создан ключ подписи: %s\nНикому его не передавайте. Открытую половину положите в игру:\n"
        "    install -D -m 644 %s %s\n",
        user_files::place(KEY).c_str(), user_files::place(PUBLIC_HALF).c_str(),
        std::string(client_patches::PUBLIC_KEY).c_str());
    return key;
}

using Files = std::vector<std::pair<std::string, std::string>>;

// Empty, with the reason, when something there may not go into a patch.
Files read_folder(const fs::path& folder, std::string& error) {
    Files files;
    std::error_code failure;
    for (fs::recursive_directory_iterator each(folder, failure), end; !failure && each != end;
         each.increment(failure)) {
        if (!each->is_regular_file(failure))
            continue;
        const std::string name = each->path().lexically_relative(folder).generic_string();
        const auto content = user_files::read(fs::absolute(each->path()).string());
        if (!client_patches::allowed_path(name) || !content) {
            error = "Этот файл нельзя обновить: " + name;
            return {};
        }
        files.emplace_back(name, *content);
    }
    if (failure) {
        error = "Не все папки можно прочесть: " + folder.string();
        return {};
    }
    std::ranges::sort(files);
    if (files.empty())
        error = "Здесь нет файлов для обновления: " + folder.string();
    return files;
}

std::string envelope(const Value& level, const std::string& key) {
    const std::string payload = json::write(level);
    return json::write(Value::record({{"payload", to_base64(payload)}, {"signature", to_base64(sign(payload, key))}}));
}

// The packs of all levels so far, and this one.
Value next_level(const Value& before, const std::string& label, const std::string& pack) {
    Value packs = before["patches"].is_list() ? before["patches"] : Value::list();
    const auto number = static_cast<int64_t>(packs.size()) + 1;
    packs.add(
        Value::record({{"sequence", number}, {"sha256", sha256_of_file(pack)}, {"bytes", user_files::size(pack)}}));
    return Value::record({{"schema", 1},
                          {"base_code", client_patches::BASE_CODE},
                          {"sequence", number},
                          {"version", label},
                          {"patches", packs}});
}

int publish(const std::string& folder, const std::string& label, const std::string& data) {
    std::string error;
    const Files files = read_folder(folder, error);
    if (files.empty())
        return refuse(error);
    const std::string key = private_key(), open_key = public_half(key);
    if (open_key.empty())
        return refuse("Ключ подписи не читается: " + user_files::place(KEY));
    const std::string offered = data + worded("/android/base%d/", client_patches::BASE_CODE);
    const std::string channel = offered + "channel.json", fresh = offered + "new.zip";
    const Value before = client_patches::decode(user_files::read(channel).value_or(""), open_key);
    if (user_files::exists(channel) && before.empty())
        return refuse("Прежние обновления подписаны другим ключом: " + channel);

    user_files::make_folder(offered);
    if (!write_archive(fresh, files))
        return refuse("Не удалось записать " + fresh);
    const Value level = next_level(before, label, fresh);
    const Value& pack = level["patches"][static_cast<int64_t>(level["patches"].size()) - 1];
    const std::string signed_level = envelope(level, key);
    // By the rules that players' games judge it by.
    if (client_patches::decode(signed_level, open_key).empty() || !client_patches::valid_pack(pack, fresh)) {
        user_files::remove(fresh);
        return refuse("Обновление слишком велико, или его название длиннее 80 знаков.");
    }
    if (!user_files::rename(fresh, offered + pack["sha256"].text() + ".zip") ||
        !user_files::write(channel, signed_level))
        return refuse("Не удалось записать " + channel);
    // Whatever program serves it may run as another user.
    std::error_code failure;
    fs::permissions(channel, fs::perms::group_read | fs::perms::others_read, fs::perm_options::add, failure);
    std::printf("Опубликовано обновление %d, «%s»: файлов %zu, %.1f КБ\n", static_cast<int>(level["sequence"].whole()),
                label.c_str(), files.size(), static_cast<double>(pack["bytes"].whole()) / 1024);
    return 0;
}

}

int main(int count, char** arguments) {
    constexpr std::string_view DATA = "--data=";
    const bool has_data = count == 4 && std::string_view(arguments[3]).starts_with(DATA);
    if (count != 3 && !has_data)
        return refuse("publish_patch <папка> <название> [--data=ПАПКА СЕРВЕРА]");
    const std::string data = has_data ? fs::absolute(std::string_view(arguments[3]).substr(DATA.size())).string()
                                      : user_files::place("server");
    return publish(arguments[1], arguments[2], data);
}
