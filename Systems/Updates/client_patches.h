// client_patches.h
// Signed patches of the packaged data: new pictures, sounds and texts without a new build.
//
// A level is an envelope with its signature and a list of packs (ZIP archives by their digest), each laid over those
// before. Only what the packaged public key vouches for is ever read. As with content packs, a new level takes effect
// at the next start, and stays once it has let somebody into the world.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace client_patches {

// What the program itself can do; packs are made for one such number.
constexpr int64_t BASE_CODE = 36;
// The folder in the player's own data.
constexpr std::string_view STORE = "updates/base36";
constexpr std::string_view PUBLIC_KEY = "Data/Updates/public.pem";
constexpr int64_t MAX_ENVELOPE = 262144;

// Lays the installed level over the packaged files, or the one before where it has failed. Called once, as soon as the
// player's folder is known: what is read earlier comes from the package. False when the program must be started again.
bool start();
// What the player should hear about a level that was taken back; only once.
std::string take_notice();

// The last level that was taken back, or 0: it is offered again only to whoever asks for it.
int64_t refused();

// Of the level in use; 0 and empty when there is none.
int64_t sequence();
const std::string& version();

// The level in an envelope, or an empty record when anything about it is wrong.
Value decode(std::string_view envelope);
Value decode(std::string_view envelope, std::string_view public_pem);
// Where a pack lies once it is whole.
std::string pack_path(const Value& pack);
// Whether that file is the pack and may be laid over the game. Takes long for big ones; any thread may ask.
bool valid_pack(const Value& pack, const std::string& path);
bool allowed_path(std::string_view entry);

// Makes a newer level, whose packs all lie in the store, the one for the next start.
bool install(const std::string& envelope);

// The running start is good: the level in use stays.
void confirm();
// Whether the running start counts against the level in use: see `game_data::doubt`.
void doubt(bool whether);
// See `game_data::give_up`.
bool give_up();

}
