/*
 * Picks the version on each call, but reads the list of changes only once, at the first.
 */
#include "Systems/Menu/release.h"

#include "Data/Models/game_data.h"
#include "Systems/Updates/client_patches.h"

const std::string& release::version() {
    static const std::string newest = game_data::parsed("changelog.json")["releases"][0]["version"].text();
    return client_patches::sequence() > 0 ? client_patches::version() : newest;
}
