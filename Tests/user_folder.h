// user_folder.h
// For tests: an empty folder for the player's files, gone with the test. Declare one first thing.
#pragma once
#include <filesystem>
#include <string>

#include "Platform/Core/random.h"
#include "Platform/Files/user_files.h"

class UserFolder {
public:
    UserFolder() {
        user_files::set_folder(std::filesystem::temp_directory_path() / ("player-" + random_hex(8)));
        user_files::make_folder("");
    }
    ~UserFolder() {
        user_files::remove_tree("");
        user_files::set_folder(_before);
    }
    UserFolder(const UserFolder&) = delete;
    UserFolder& operator=(const UserFolder&) = delete;

private:
    std::string _before = user_files::folder();
};
