// game_data.h
// The one door to the definitions in `Data/Definitions`, and the keeper of the content pack that may lie over them.
//
// A model holds a definitions file by reference and derived tables in a `Prepared`:
//
//     const Value& rules() {
//         static const Value& parsed = game_data::parsed("bank.json");
//         return parsed;
//     }
//
// A pack that is installed takes effect at the next start.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace game_data {

constexpr std::string_view DEFINITIONS = "Data/Definitions/";
// The folder in the player's own data.
constexpr std::string_view STORE = "content";
// The largest archive of a pack, in bytes.
constexpr int64_t MAX_PACK = 64 << 20;

// A definitions file by its bare name, read and parsed once. The reference holds for the life of the process.
// A missing or damaged file gives an empty record and one line on standard error.
const Value& parsed(std::string_view file_name);

// Reads all of them, so that none is missed in the middle of the game. False when one can't be read.
bool are_whole();

// The content of a packaged file, or of the pack's file of the same name. Empty when it can't be read.
std::string text(std::string_view source);
// Where `text` reads from.
std::string path(std::string_view source);

// What the packaged content is: `version` and `client`, its compatibility number.
Value bundled();
int64_t version();
int64_t client();
// The last pack that was given up after two starts without `confirm`, or 0.
int64_t refused();
// The running start is good: the pack in use stays.
void confirm();
// Whether the running start counts against the pack in use. It does until the program stands, and again once it has
// kept somebody out of the world.
void doubt(bool whether);
// The running start has failed for certain: the next one does without the pack, unless it had been confirmed. False
// when there is none to blame.
bool give_up();

// For tools: the packaged files count, and the player's pack isn't touched. Call it before anything is read.
void leave_packs_alone();

bool valid_channel(const Value& channel);
// Where packs come from, as long as this program runs. One from elsewhere counts as none: its number says nothing here.
// Called before anything is read, or while none is in use.
void set_origin(std::string_view address);
bool is_origin(std::string_view address);
// Whether the server's pack is newer, fits this client and wasn't refused.
bool offered(const Value& channel);
enum class Installed { success, corrupt, cannot_write };
// Verifies the archive and puts it in place for the next start. A failure leaves everything as it was.
Installed install(const std::string& archive, const Value& channel);

// For tests: definitions of their own in place of a file's, until `restore`.
void replace(std::string_view file_name, Value definitions);
void restore();
// For tests: the pack and all files are read anew, as at the next start.
void restart();
// Rises with each of the three.
int edition();

// A table that a model makes from definitions: made on first use, and anew after a test replaced some.
//
//     const Index& index() {
//         static game_data::Prepared<Index> prepared(make_index);
//         return prepared.get();
//     }
template <class Made>
class Prepared {
public:
    explicit Prepared(Made (*make)()) : _make(make) {}

    const Made& get() {
        if (!_made || _edition != edition()) {
            _made = _make();
            _edition = edition();
        }
        return *_made;
    }

private:
    Made (*_make)();
    std::optional<Made> _made;
    int _edition = 0;
};

}
