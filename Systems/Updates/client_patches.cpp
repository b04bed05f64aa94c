/*
 * Keeps signed levels of content packs in a store and lays the active one over the packaged game.
 * install() makes a level active for the next launch and keeps the one before; start() checks it,
 * counts the launch against it and lays its packs; confirm() ends the counting once the game
 * stands. A level that fails too often, is damaged or can't be laid gives way to the one before.
 * start() must run first, because it fills the variables below that the other calls rely on.
 */
#include "Systems/Updates/client_patches.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/encoding.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"

namespace {

constexpr int64_t MAX_PACK = 256 << 20;
constexpr size_t MAX_PACKS = 256;
// Written as int64_t because 2 << 30 doesn't fit a 32-bit int. It is a limit of its own: 256 packs
// of the greatest size would come to 64 GiB.
constexpr int64_t MAX_TOTAL = int64_t{2} << 30;
constexpr size_t LONGEST_VERSION = 80;
// A level that was started this often and never stood is taken back, as content packs are.
constexpr int64_t MOST_STARTS = 2;

constexpr const char* FAILED = "Предыдущее обновление не запустилось. Восстановлена рабочая версия.";
constexpr const char* DAMAGED = "Повреждённое обновление отключено. Игровые данные сохранены на сервере.";

// The level in use; an empty record when there is none.
Value current = Value::record();
std::string current_version;
std::string notice;
// How many starts counted against it before this one.
int64_t starts_before = 0;
// The count that the pending file holds, so write_starts() can skip a write that changes nothing.
int64_t starts_written = 0;
// True while no level is in use, which makes confirm(), doubt() and give_up() leave the store
// alone.
bool confirmed = true;

std::string in_store(std::string_view name) {
    return std::string(client_patches::STORE) + '/' + std::string(name);
}

const std::string ACTIVE = in_store("active.json");
const std::string PREVIOUS = in_store("previous.json");
// The number of the level that stood last; start() takes any level up to that number as confirmed.
const std::string CONFIRMED = in_store("confirmed.txt");
const std::string REFUSED = in_store("refused.txt");
// The number of an unconfirmed level, and how many starts count against it.
const std::string PENDING = in_store("boot.pending");

// A missing file reads as empty text, which decode() turns into an empty record and number_in()
// into 0.
std::string text_of(const std::string& file) {
    return user_files::read(file).value_or("");
}

// Reads the leading digits only. Empty text, text without a number and a number too large all give
// 0.
int64_t number_in(std::string_view text) {
    int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Stores of programs that this one has taken the place of.
void remove_older_stores() {
    constexpr std::string_view BASE = "base";
    for (const std::string& folder : user_files::list("updates")) {
        if (!folder.starts_with(BASE) || !folder.ends_with('/'))
            continue;
        // Cuts "base" and the closing slash away: "base12/" has 7 characters, and 7 - 4 - 1 leaves
        // the 2 of "12".
        const std::string_view number = std::string_view(folder).substr(BASE.size(), folder.size() - BASE.size() - 1);
        const bool is_number = !number.empty() && number.find_first_not_of("0123456789") == number.npos;
        // At most nine digits are compared, far from any overflow. Stores of this program's own
        // code or a higher one stay.
        if (is_number && number.size() < 10 && number_in(number) < client_patches::BASE_CODE)
            user_files::remove_tree("updates/" + folder.substr(0, folder.size() - 1));
    }
}

// In one step, which needs no room on the disk.
void restore_previous() {
    // The file is moved, not copied, so there is one step back only: a second call finds no
    // previous level, removes the active one and leaves the bare package.
    if (user_files::exists(PREVIOUS))
        user_files::rename(PREVIOUS, ACTIVE);
    else
        user_files::remove(ACTIVE);
}

// The level can't be used here. Whoever was interrupted in this has the one before already.
void take_back(int64_t level) {
    user_files::write(REFUSED, std::to_string(level));
    // Say level 5 is taken back to 4 and the game is cut off before the pending file goes. The
    // next start comes here again for 5, finds 4 active and leaves it. That is why the pending
    // file is removed last.
    if (client_patches::decode(text_of(ACTIVE))["sequence"].whole() == level)
        restore_previous();
    user_files::remove(PENDING);
}

// True for a level without packs, and so for an empty record too; callers must tell that case
// apart themselves.
bool packs_valid(const Value& level) {
    return std::ranges::all_of(level["patches"].items(), [](const Value& pack) {
        return client_patches::valid_pack(pack, client_patches::pack_path(pack));
    });
}

bool valid_entry(const Value& pack, int64_t number) {
    // The digest becomes a file name in pack_path(), so only 64 hex digits may pass. The number
    // must match the pack's place in the list.
    return pack["sequence"].is_whole(number, number) && pack["sha256"].is_text() &&
           text::is_hex(pack["sha256"].view(), 64) && pack["bytes"].is_whole(1, MAX_PACK);
}

bool valid_level(const Value& level) {
    const Value& patches = level["patches"];
    if (!level["schema"].is_whole(1, 1) ||
        !level["base_code"].is_whole(client_patches::BASE_CODE, client_patches::BASE_CODE) ||
        !level["version"].is_text() || text::length(level["version"].view()) > LONGEST_VERSION || !patches.is_list() ||
        patches.size() > MAX_PACKS)
        return false;
    const auto count = static_cast<int64_t>(patches.size());
    int64_t total = 0;
    for (int64_t i = 0; i < count; i++) {
        if (!valid_entry(patches[i], i + 1))
            return false;
        // Can't overflow, as valid_entry() has bounded each size and the count of packs is bounded
        // above.
        total += patches[i]["bytes"].whole();
    }
    // The number of a level is the count of its packs, so level 3 lists the packs 1, 2 and 3. A
    // list without packs gives 0, which start() treats as no level.
    return level["sequence"].is_whole(count, count) && total <= MAX_TOTAL;
}

// The installed level if it is whole; else the one before, if that is.
Value whole_level() {
    const std::string active = text_of(ACTIVE);
    // Having no level is the plain state of the game, not damage, so no notice is set.
    if (active.empty())
        return Value::record();
    Value level = client_patches::decode(active);
    if (!level.empty() && packs_valid(level))
        return level;
    restore_previous();
    // The count was held against the level that has just gone.
    user_files::remove(PENDING);
    notice = DAMAGED;
    level = client_patches::decode(text_of(ACTIVE));
    // The level before is checked in the same way; if it fails too, the game runs from the package
    // alone.
    return packs_valid(level) ? level : Value::record();
}

void write_starts(int64_t starts) {
    if (starts == starts_written)
        return;
    starts_written = starts;
    // Takes the number from the level in use, so start() must set that before it calls this.
    user_files::write(PENDING,
                      json::write(Value::record({{"sequence", client_patches::sequence()}, {"starts", starts}})));
}

}

bool client_patches::start() {
    current = Value::record();
    current_version.clear();
    notice.clear();
    starts_before = starts_written = 0;
    user_files::make_folder(STORE);
    remove_older_stores();

    Value pending = json::read(text_of(PENDING)).value_or(Value());
    // Looked at before the level is read, so one that failed too often isn't laid again. The first
    // start writes 1, the second 2, and the third finds 2 and takes the level back.
    if (pending["starts"].whole() >= MOST_STARTS) {
        take_back(pending["sequence"].whole());
        notice = FAILED;
        pending = {};
    }
    const Value level = whole_level();
    const int64_t number = level["sequence"].whole();
    if (number == 0)
        return true;
    current = level;
    current_version = level["version"].text();
    confirmed = number <= number_in(text_of(CONFIRMED));
    if (!confirmed) {
        // A count left by another level doesn't weigh on this one.
        starts_before = starts_written = pending["sequence"].whole() == number ? pending["starts"].whole() : 0;
        // Written before any pack is laid, so a crash during that counts as well.
        write_starts(starts_before + 1);
    }
    for (const Value& pack : level["patches"].items()) {
        if (packaged::lay_over(pack_path(pack)))
            continue;
        // Some packs may lie over the game already, so the level before must wait for the next start.
        take_back(number);
        return false;
    }
    return true;
}

std::string client_patches::take_notice() {
    // Hands the message over and clears it, so it is shown once.
    return std::exchange(notice, {});
}

int64_t client_patches::refused() {
    return number_in(text_of(REFUSED));
}

int64_t client_patches::sequence() {
    return current["sequence"].whole();
}

const std::string& client_patches::version() {
    return current_version;
}

Value client_patches::decode(std::string_view envelope) {
    return decode(envelope, packaged::text(PUBLIC_KEY));
}

// Any failure gives an empty record, whose sequence reads as 0, so callers need no error path of
// their own. The signature covers the decoded payload bytes exactly as they came, and only after
// it holds are they read as JSON.
Value client_patches::decode(std::string_view envelope, std::string_view public_pem) {
    const Value nothing = Value::record();
    if (envelope.empty() || envelope.size() > MAX_ENVELOPE)
        return nothing;
    const Value read = json::read(envelope).value_or(Value());
    if (!read["payload"].is_text() || !read["signature"].is_text())
        return nothing;
    const auto payload = from_base64(read["payload"].view()), signature = from_base64(read["signature"].view());
    if (!payload || !signature || !is_signed(*payload, *signature, public_pem))
        return nothing;
    const Value level = json::read(*payload).value_or(Value());
    return valid_level(level) ? level : nothing;
}

// Named by content, so levels that list the same pack share one file.
std::string client_patches::pack_path(const Value& pack) {
    return in_store(pack["sha256"].text() + ".zip");
}

bool client_patches::valid_pack(const Value& pack, const std::string& path) {
    // The size is compared first, which spares hashing a file that was cut short.
    if (user_files::size(path) != pack["bytes"].whole() || sha256_of_file(path) != pack["sha256"].view())
        return false;
    const auto archive = Archive::open(path);
    // One entry with a path that isn't allowed refuses the whole pack.
    return archive && !archive->names().empty() && std::ranges::all_of(archive->names(), allowed_path);
}

bool client_patches::allowed_path(std::string_view entry) {
    // Entries must be plain relative paths with forward slashes: "Data/Art/a.png" passes,
    // "Data/../a" and "C:/a" don't.
    if (entry.starts_with('/') || text::holds(entry, "..") || entry.find_first_of("\\:") != entry.npos)
        return false;
    // What judges patches, what stands before them, and where they are found, comes from the package.
    for (const std::string_view kept :
         {"Systems/Updates/", "Data/Updates/", "Systems/Menu/boot.", "Data/Config/network.cfg"})
        if (entry.starts_with(kept))
            return false;
    return entry.starts_with("Data/") || entry.starts_with("Systems/");
}

bool client_patches::install(const std::string& envelope) {
    const Value level = decode(envelope);
    // The packs must lie in the store before this is called, and the level must be newer than the
    // one in use.
    if (level["sequence"].whole() <= sequence() || !packs_valid(level))
        return false;
    // Read from the disk, since the file may have changed after start().
    const std::string before = text_of(ACTIVE);
    // Another game in this folder has brought it already.
    if (decode(before)["sequence"].whole() >= level["sequence"].whole())
        return true;
    // The way back is laid before the new level becomes active, so a failure here leaves the old
    // one in use. Without an active level an old previous file must go, or a later restore would
    // bring it back.
    if (before.empty() ? !user_files::remove(PREVIOUS) : !user_files::write(PREVIOUS, before))
        return false;
    if (!user_files::write(ACTIVE, envelope))
        return false;
    // It tells of the level that ends here, and would be held against the new one.
    user_files::remove(PENDING);
    // Nothing changes in the running game: sequence() still gives the old number until the next
    // start().
    return true;
}

void client_patches::confirm() {
    // If the write fails, the level stays unconfirmed and a later call can try again.
    if (confirmed || !user_files::write(CONFIRMED, std::to_string(sequence())))
        return;
    confirmed = true;
    user_files::remove(PENDING);
}

void client_patches::doubt(bool whether) {
    // Sets the count from starts_before instead of adding to it, so repeated calls don't pile up:
    // with 1 start before, true writes 2 and false writes 1.
    if (!confirmed)
        write_starts(starts_before + whether);
}

bool client_patches::give_up() {
    // Fills the count at once, so the next start() takes the level back without another try. A
    // confirmed level is left alone, and the result is then false.
    if (!confirmed)
        write_starts(MOST_STARTS);
    return !confirmed;
}
