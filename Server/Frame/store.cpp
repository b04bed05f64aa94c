/*
 * One SQLite connection is opened, brought up to the wanted step, and then read and changed
 * through prepared statements that are kept. The first change opens a transaction that lasts until
 * `commit`; a part inside it is a savepoint that can be undone alone. A statement that fails in
 * `rows` only sets `_failed`, and `end_part` or `commit` later turns that into a rollback and
 * false. `settle` and `keep_copy` open connections of their own and leave this state alone.
 */
#include "Server/Frame/store.h"

#include <sqlite3.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include "Platform/Core/log.h"
#include "Platform/Files/user_files.h"

namespace {

// Of the file's name.
constexpr const char* COPY = ".copy";
// `open` compares the trouble with this text to decide whether to point to the copy.
constexpr const char* DAMAGED = "it is damaged";

// Each entry was added once and is never altered: a file of any age is brought up by what it lacks.
constexpr const char* STEPS[] = {
    R"(
    CREATE TABLE accounts (
        id INTEGER PRIMARY KEY AUTOINCREMENT, username TEXT, username_key TEXT UNIQUE, email TEXT,
        email_key TEXT UNIQUE, email_verified REAL DEFAULT 0, password TEXT, created_at REAL, rules TEXT DEFAULT '',
        blocked TEXT DEFAULT '', delete_at REAL DEFAULT 0);
    CREATE TABLE sessions (
        token TEXT PRIMARY KEY, account INTEGER REFERENCES accounts ON DELETE CASCADE, created_at REAL,
        world TEXT DEFAULT '') WITHOUT ROWID;
    CREATE INDEX sessions_of ON sessions (account);
    CREATE TABLE codes (
        request TEXT PRIMARY KEY, purpose TEXT, account INTEGER REFERENCES accounts ON DELETE CASCADE, email TEXT,
        code TEXT, given TEXT, sent_at REAL, wrong INTEGER DEFAULT 0, used INTEGER DEFAULT 0) WITHOUT ROWID;
    CREATE INDEX codes_to ON codes (email, sent_at);
    CREATE TABLE attempts (username TEXT, at REAL);
    CREATE TABLE characters (
        id TEXT PRIMARY KEY, account INTEGER REFERENCES accounts ON DELETE CASCADE, world TEXT, name_key TEXT,
        played_at REAL, state TEXT DEFAULT '{}', UNIQUE (world, name_key)) WITHOUT ROWID;
    CREATE INDEX characters_of ON characters (account, world, played_at);
    CREATE TABLE sections (
        character TEXT REFERENCES characters ON DELETE CASCADE, name TEXT, value TEXT, UNIQUE (character, name));
    CREATE TABLE seats (
        world TEXT, account INTEGER REFERENCES accounts ON DELETE CASCADE, token TEXT,
        PRIMARY KEY (world, account)) WITHOUT ROWID;
    CREATE TABLE queue (
        number INTEGER PRIMARY KEY AUTOINCREMENT, world TEXT, account INTEGER REFERENCES accounts ON DELETE CASCADE,
        UNIQUE (world, account));
    CREATE TABLE requests (
        account INTEGER REFERENCES accounts ON DELETE CASCADE, id TEXT, command TEXT, outcome TEXT, at REAL,
        PRIMARY KEY (account, id)) WITHOUT ROWID;
    )",
    R"(
    ALTER TABLE characters ADD COLUMN reset_at REAL DEFAULT 0;
    CREATE TABLE promocodes (account INTEGER REFERENCES accounts ON DELETE CASCADE, code TEXT, at REAL,
        PRIMARY KEY (account, code)) WITHOUT ROWID;
    CREATE TABLE tickets (
        id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER REFERENCES accounts ON DELETE CASCADE, kind TEXT,
        status TEXT DEFAULT 'open', subject TEXT, updated REAL);
    CREATE INDEX tickets_of ON tickets (account, updated);
    CREATE TABLE ticket_messages (
        id INTEGER PRIMARY KEY AUTOINCREMENT, ticket INTEGER REFERENCES tickets ON DELETE CASCADE, sender TEXT, at REAL,
        body TEXT);
    CREATE INDEX messages_in ON ticket_messages (ticket, id);
    CREATE TABLE friends (
        asking TEXT REFERENCES characters ON DELETE CASCADE, asked TEXT REFERENCES characters ON DELETE CASCADE,
        accepted INTEGER DEFAULT 0, PRIMARY KEY (asking, asked)) WITHOUT ROWID;
    CREATE INDEX friends_of ON friends (asked);
    CREATE TABLE messages (
        id INTEGER PRIMARY KEY AUTOINCREMENT, sender TEXT REFERENCES characters ON DELETE CASCADE,
        receiver TEXT REFERENCES characters ON DELETE CASCADE, text TEXT, at REAL, seen INTEGER DEFAULT 0);
    CREATE INDEX messages_to ON messages (receiver, seen);
    CREATE INDEX messages_from ON messages (sender, receiver);
    CREATE TABLE chat (id INTEGER PRIMARY KEY AUTOINCREMENT, world TEXT, character TEXT, name TEXT, text TEXT, at REAL);
    CREATE INDEX chat_in ON chat (world, id);
    CREATE TABLE events (
        id INTEGER PRIMARY KEY AUTOINCREMENT, character TEXT REFERENCES characters ON DELETE CASCADE, kind TEXT, text TEXT,
        target TEXT, at REAL);
    CREATE INDEX events_for ON events (character, id);
    )",
    R"(
    ALTER TABLE codes ADD COLUMN email_key TEXT;
    DROP INDEX codes_to;
    CREATE INDEX codes_to ON codes (email_key, sent_at);
    )",
    R"(
    CREATE TABLE fields (character TEXT PRIMARY KEY REFERENCES characters ON DELETE CASCADE, run TEXT) WITHOUT ROWID;
    )",
    R"(
    INSERT INTO sections (character, name, value)
        SELECT character, 'travel/explored', json_extract(value, '$.explored') FROM sections
        WHERE name = 'travel' AND json_type(value, '$.explored') = 'array';
    UPDATE sections SET value = json_remove(value, '$.explored') WHERE name = 'travel';
    INSERT INTO sections (character, name, value)
        SELECT character, 'adventure/areas', json_extract(value, '$.areas') FROM sections
        WHERE name = 'adventure' AND json_type(value, '$.areas') = 'object';
    INSERT INTO sections (character, name, value)
        SELECT character, 'adventure/container_areas', json_extract(value, '$.container_areas') FROM sections
        WHERE name = 'adventure' AND json_type(value, '$.container_areas') = 'object';
    UPDATE sections SET value = json_remove(value, '$.areas', '$.container_areas') WHERE name = 'adventure';
    )",
    R"(
    CREATE TABLE bags (id TEXT PRIMARY KEY, world TEXT, map TEXT, room TEXT, x REAL, y REAL, until REAL, items TEXT)
        WITHOUT ROWID;
    CREATE INDEX bags_in ON bags (world, map, room);
    )",
    // Rows as long as these are written in one piece only by a table of the usual kind.
    R"(
    ALTER TABLE fields RENAME TO old_fields;
    CREATE TABLE fields (character TEXT UNIQUE REFERENCES characters ON DELETE CASCADE, run TEXT);
    INSERT INTO fields SELECT character, run FROM old_fields;
    DROP TABLE old_fields;
    )",
    R"(
    CREATE TABLE invitations (
        id INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT, asking TEXT REFERENCES characters ON DELETE CASCADE,
        asked TEXT REFERENCES characters ON DELETE CASCADE, about TEXT DEFAULT '', until REAL);
    CREATE INDEX invitations_to ON invitations (asked);
    CREATE INDEX invitations_from ON invitations (asking);
    CREATE TABLE comrades (
        number INTEGER PRIMARY KEY AUTOINCREMENT, team INTEGER,
        character TEXT UNIQUE REFERENCES characters ON DELETE CASCADE);
    CREATE INDEX comrades_in ON comrades (team, number);
    CREATE TABLE letters (
        id INTEGER PRIMARY KEY AUTOINCREMENT, character TEXT REFERENCES characters ON DELETE CASCADE, subject TEXT,
        body TEXT, item TEXT, at REAL, seen INTEGER DEFAULT 0, claimed INTEGER DEFAULT 0);
    CREATE INDEX letters_to ON letters (character, id);
    CREATE INDEX letters_unread ON letters (character) WHERE seen = 0;
    CREATE TABLE intentions (
        id INTEGER PRIMARY KEY AUTOINCREMENT, due REAL, character TEXT REFERENCES characters ON DELETE CASCADE,
        action TEXT, target TEXT, text TEXT);
    CREATE INDEX intentions_due ON intentions (due);
    )",
    R"(
    CREATE TABLE gangs (id TEXT PRIMARY KEY, record TEXT);
    CREATE TABLE gang_lands (world TEXT PRIMARY KEY, flags TEXT);
    )",
    R"(
    CREATE TABLE trades (
        id INTEGER PRIMARY KEY AUTOINCREMENT, one TEXT UNIQUE REFERENCES characters ON DELETE CASCADE,
        other TEXT UNIQUE REFERENCES characters ON DELETE CASCADE, revision INTEGER DEFAULT 0, deadline REAL DEFAULT 0,
        changed_at REAL, ones TEXT, others TEXT);
    )",
    R"(
    CREATE TABLE crosses (
        id TEXT PRIMARY KEY, killer TEXT, victim TEXT REFERENCES characters ON DELETE CASCADE, items TEXT, worn TEXT);
    CREATE INDEX crosses_of ON crosses (victim);
    )",
    R"(
    CREATE TABLE lots (
        id INTEGER PRIMARY KEY AUTOINCREMENT, world TEXT, seller TEXT REFERENCES characters ON DELETE CASCADE,
        category TEXT, item TEXT, unit_price INTEGER, listed_at REAL, expires REAL, wanted_at REAL);
    CREATE INDEX lots_in ON lots (world, id);
    CREATE INDEX lots_listed ON lots (world, category, id);
    CREATE INDEX lots_of ON lots (seller);
    CREATE INDEX lots_until ON lots (expires);
    CREATE INDEX lots_wanted ON lots (wanted_at) WHERE wanted_at > 0;
    )",
    "ALTER TABLE invitations ADD COLUMN declined INTEGER DEFAULT 0;",
    "DROP INDEX messages_to; CREATE INDEX messages_to ON messages (receiver, sender, seen);",
    "ALTER TABLE letters ADD COLUMN sender TEXT;",
    // Without a sender they come from the market, and not all of the older ones did.
    R"(
    UPDATE letters SET sender = 'Почта Сектора' WHERE sender IS NULL AND subject NOT LIKE 'Чёрный рынок%'
        AND subject NOT IN ('Покупка на рынке', 'Возврат с рынка', 'Лот снят с продажи', 'Продажа на рынке');
    )",
};

// NULL and blobs both come back as an empty value. A boolean comes back as the whole number 0 or
// 1, since `bind` stores it so.
Value column(sqlite3_stmt* statement, int index) {
    switch (sqlite3_column_type(statement, index)) {
        case SQLITE_INTEGER:
            return sqlite3_column_int64(statement, index);
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, index);
        case SQLITE_TEXT:
            return std::string_view(reinterpret_cast<const char*>(sqlite3_column_text(statement, index)),
                                    static_cast<size_t>(sqlite3_column_bytes(statement, index)));
        default:
            return {};
    }
}

// Places count from 1. A list or a record is bound as NULL, so it has to be made a text first, as
// `once` does with its outcome.
void bind(sqlite3_stmt* statement, int index, const Value& value) {
    switch (value.kind()) {
        case Value::Kind::boolean:
            sqlite3_bind_int64(statement, index, value.boolean());
            break;
        case Value::Kind::whole:
            sqlite3_bind_int64(statement, index, value.whole());
            break;
        case Value::Kind::real:
            sqlite3_bind_double(statement, index, value.real());
            break;
        case Value::Kind::text:
            // Bound for one run, which the caller's value outlives.
            sqlite3_bind_text(statement, index, value.view().data(), static_cast<int>(value.view().size()),
                              SQLITE_STATIC);
            break;
        default:
            sqlite3_bind_null(statement, index);
    }
}

}

// The statements go first, because sqlite3_close refuses while one is left. A change that wasn't
// committed is rolled back by the closing.
store::~store() {
    for (const auto& [text, statement] : _statements)
        sqlite3_finalize(statement);
    sqlite3_close(_file);
}

bool store::open(const std::string& file, int64_t version) {
    // One thread alone uses this connection.
    constexpr int HOW = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    const bool is_there = sqlite3_open_v2(file.c_str(), &_file, HOW, nullptr) == SQLITE_OK;
    // SQLite gives a handle even when opening fails, and the reason is read from it.
    const std::string trouble = is_there ? _trouble(version) : sqlite3_errmsg(_file);
    if (trouble.empty())
        return true;
    const bool helps_copy = trouble == DAMAGED && user_files::exists(file + COPY);
    // The journal files have to go with the damaged file: left behind, they would be taken for
    // those of the copy.
    tell("The world can't be opened: " + file + ": " + trouble +
         (helps_copy ? ". A copy, a day older at most, may take its place: " + file + COPY + "; remove " + file +
                           "-wal and " + file + "-shm then"
                     : ""));
    return false;
}

// Gives an empty text when the file can be used. The order matters: the version is read before the
// journal mode may write to the file, the settings come before the upgrade because foreign_keys
// can't be switched inside a transaction, and the check comes before the upgrade so that no tables
// are altered in a damaged file.
std::string store::_trouble(int64_t version) {
    constexpr const char* HABITS[] = {
        // A commit outlives the process; only a power cut could lose the last ones.
        "PRAGMA journal_mode = WAL",
        "PRAGMA synchronous = NORMAL",
        "PRAGMA foreign_keys = ON",
        // What is played now is held in memory; and `settle` does the rest, unless it can't keep up.
        "PRAGMA cache_size = -65536",
        "PRAGMA wal_autocheckpoint = 150000",
    };
    // Milliseconds to wait for a lock of another connection before a statement fails as busy.
    sqlite3_busy_timeout(_file, 2000);
    // Reads the connection's latest error, so it has to be called right after the call that
    // failed.
    const auto reason = [this] {
        const int code = sqlite3_errcode(_file);
        return code == SQLITE_CORRUPT || code == SQLITE_NOTADB ? DAMAGED : sqlite3_errmsg(_file);
    };
    // Gives the first column of the answer, or an empty text when the question fails. For the
    // version that counts as 0, and an unreadable file is then caught by the settings or the
    // check.
    const auto ask = [this](const char* question) {
        std::string found;
        const auto keep = [](void* to, int, char** row, char**) {
            *static_cast<std::string*>(to) = row[0];
            return 0;
        };
        return sqlite3_exec(_file, question, keep, &found, nullptr) == SQLITE_OK ? found : "";
    };
    // Before anything is written: this program doesn't know what stands where in it.
    if (std::atoll(ask("PRAGMA user_version").c_str()) > std::ssize(STEPS))
        return "a newer server has written it";
    if (!std::ranges::all_of(HABITS, [this](const char* habit) { return _run(habit); }))
        return reason();
    if (ask("PRAGMA quick_check(1)") != "ok")
        return DAMAGED;
    return _upgrade(version) ? "" : reason();
}

// Each step stands whole, with its number, or not at all.
bool store::_upgrade(int64_t version) {
    // `user_version` is the number of steps done: at 3, STEPS[3] runs next and 4 is written with
    // it. The place in the list is thus the step's number, and a new step belongs at the end. No
    // step may hold a BEGIN or COMMIT of its own, as each runs inside the transaction opened here.
    const int64_t newest = std::min<int64_t>(version, std::ssize(STEPS));
    for (int64_t step = row("PRAGMA user_version")["user_version"].whole(); step < newest; step++) {
        const std::string number = "PRAGMA user_version = " + std::to_string(step + 1);
        if (!_run("BEGIN IMMEDIATE") || !_run(STEPS[step]) || !_run(number.c_str()) || !_run("COMMIT"))
            return false;
    }
    return true;
}

// Reads the whole result before it returns. After a failure the caller gets the rows found so far,
// perhaps none, and only `_failed` tells that something is missing.
Value store::rows(Statement text, std::initializer_list<Value> given) {
    sqlite3_stmt* statement = _prepared(text.text(), given);
    Value found = Value::list();
    int result = SQLITE_DONE;
    while (statement && (result = sqlite3_step(statement)) == SQLITE_ROW) {
        Value row = Value::record();
        // The column's name becomes the key, which is why an expression is given one in the query,
        // as in `count(*) AS count`.
        for (int i = 0; i < sqlite3_column_count(statement); i++)
            row.set(sqlite3_column_name(statement, i), column(statement, i));
        found.add(std::move(row));
    }
    if (!statement || result != SQLITE_DONE) {
        tell(std::string("The store can't be read: ") + sqlite3_errmsg(_file));
        _failed = true;
    }
    // Ends the read. A statement left halfway would hold on to its view of the file and keep the
    // journal from starting over. For null this does nothing.
    sqlite3_reset(statement);
    return found;
}

// Without a row this asks an empty list for its first item; `once` counts on null then to know a
// new command.
Value store::row(Statement statement, std::initializer_list<Value> given) {
    return rows(statement, given)[0];
}

// Only the first change after a commit or rollback opens a transaction; later ones join it, and
// they stand or fall together.
void store::change(Statement statement, std::initializer_list<Value> given) {
    if (!std::exchange(_changing, true))
        _begin();
    rows(statement, given);
}

// IMMEDIATE takes the write lock now, so a clash with another writer shows here and not in the
// middle of the changes. If it fails, `_failed` is set and `commit` gives false.
void store::_begin() {
    rows("BEGIN IMMEDIATE");
    _knows_outside = false;
}

bool store::has_changed_outside() {
    // From the first change here until the commit nobody else can write.
    if (_changing && std::exchange(_knows_outside, true))
        return false;
    // SQLite alters this number when another connection has committed, not for commits of this
    // one. The new number is kept at once, so a change is reported a single time: from 5 to 6
    // gives true, and the next call, still at 6, false.
    const int64_t version = row("PRAGMA data_version")["data_version"].whole();
    return std::exchange(_version, version) != version;
}

// To be asked right after the insert, since the next one replaces it. Inserts into tables WITHOUT
// ROWID, such as `requests`, leave it as it was.
int64_t store::last_number() const {
    return sqlite3_last_insert_rowid(_file);
}

// `_follows` remembers whether changes were already waiting. If so, a savepoint parts them from
// what comes now; if not, the part is the whole transaction so far. There is one such flag, so a
// part has to end before the next begins.
void store::begin_part() {
    _follows = std::exchange(_changing, true);
    if (_follows)
        rows("SAVEPOINT part");
    else
        _begin();
}

bool store::end_part(bool wanted) {
    const bool stands = wanted && !_failed;
    // Nothing came before this part, so undoing it means rolling back everything. If it stands,
    // the transaction stays open for `commit`.
    if (!_follows) {
        if (!stands)
            _roll_back();
        return stands;
    }
    // Cleared before the statements below: the failure of an undone part shouldn't sink the
    // changes made before it, while a failure of these statements still reaches `commit`.
    _failed = false;
    if (!stands)
        rows("ROLLBACK TO part");
    // Needed after ROLLBACK TO as well, which undoes the changes but leaves the savepoint open.
    rows("RELEASE part");
    return stands;
}

bool store::commit() {
    if (_changing && !_failed)
        rows("COMMIT");
    // Asked again because COMMIT itself may have failed. A failed read counts too, even when
    // nothing was changed.
    if (_failed) {
        _roll_back();
        return false;
    }
    _changing = false;
    return true;
}

// A passive checkpoint carries pages from the journal into the file without waiting for readers or
// writers. `pages` is the journal's whole length, with what has been carried over already, so 2000
// gives false and 2001 true. If the file can't be opened it stays 0, which also gives false.
bool store::settle(const std::string& file) {
    // Pages. Shorter ones are read in a blink.
    constexpr int LONG_JOURNAL = 2000;
    sqlite3* own = nullptr;
    int pages = 0;
    // Who has read nothing yet knows of no journal.
    if (sqlite3_open(file.c_str(), &own) == SQLITE_OK &&
        sqlite3_exec(own, "SELECT count(*) FROM sqlite_schema", nullptr, nullptr, nullptr) == SQLITE_OK)
        sqlite3_wal_checkpoint_v2(own, nullptr, SQLITE_CHECKPOINT_PASSIVE, &pages, nullptr);
    sqlite3_close(own);
    return pages > LONG_JOURNAL;
}

// The new copy is made under another name and renamed only when it is whole, so a failure leaves
// the old copy in place. A copy 23 hours old is left alone, one of 25 hours is replaced. Without
// any copy, `error` is set and one is made.
void store::keep_copy(const std::string& file) {
    constexpr auto LASTS = std::chrono::hours(24);
    const std::string copy = file + COPY, made = copy + ".tmp";
    std::error_code error;
    const auto age = std::filesystem::file_time_type::clock::now() - std::filesystem::last_write_time(copy, error);
    // One from the future was made while the clock was wrong.
    if (!error && age >= age.zero() && age < LASTS)
        return;
    // VACUUM INTO refuses a file that already has something in it, such as a remainder of a broken
    // attempt.
    user_files::remove(made);
    sqlite3* own = nullptr;
    sqlite3_stmt* statement = nullptr;
    // Opened without SQLITE_OPEN_CREATE, so that a missing file is an error and not copied as an
    // empty one.
    bool is_whole = sqlite3_open_v2(file.c_str(), &own, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK &&
                    sqlite3_prepare_v2(own, "VACUUM INTO ?", -1, &statement, nullptr) == SQLITE_OK;
    if (is_whole) {
        // Has to live until the step is done, since `bind` hands over a pointer to its text.
        const Value place = made;
        bind(statement, 1, place);
        is_whole = sqlite3_step(statement) == SQLITE_DONE;
    }
    sqlite3_finalize(statement);
    sqlite3_close(own);
    is_whole ? user_files::rename(made, copy) : user_files::remove(made);
}

// Carries over what is left in the journal. Once all of it is in the file and nobody reads from
// the journal, the next write begins it anew instead of lengthening it. This belongs between a
// commit and the next change: with a write transaction open here, SQLite refuses the checkpoint.
void store::begin_journal() {
    sqlite3_wal_checkpoint_v2(_file, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
}

// Uses `_run`, which doesn't set `_failed`: after some errors SQLite has already rolled back by
// itself, and ROLLBACK then fails with nothing left to undo.
void store::_roll_back() {
    if (std::exchange(_changing, false))
        _run("ROLLBACK");
    _failed = false;
}

// A text is compiled at its first use and kept until the store closes; one that failed stays null
// and is tried again. Resetting doesn't clear what was bound, so a call has to give a value for
// each parameter, or the one of an earlier call would be used.
sqlite3_stmt* store::_prepared(const char* text, std::initializer_list<Value> given) {
    sqlite3_stmt*& statement = _statements[text];
    if (!statement && sqlite3_prepare_v3(_file, text, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        return nullptr;
    int index = 1;
    for (const Value& value : given)
        bind(statement, index++, value);
    return statement;
}

// Runs every statement in the text, which the longer STEPS need: a prepared statement holds just
// the first. Failure is only returned, so the caller has to look at it.
bool store::_run(const char* text) {
    return sqlite3_exec(_file, text, nullptr, nullptr, nullptr) == SQLITE_OK;
}
