#include "Systems/Menu/release.h"

#include <utility>

#include "Data/Models/game_data.h"

namespace {

std::string& present() {
    static std::string version = game_data::parsed("changelog.json")["releases"][0]["version"].text();
    return version;
}

}

const std::string& release::version() {
    return present();
}

void release::set_version(std::string version) {
    present() = std::move(version);
}
