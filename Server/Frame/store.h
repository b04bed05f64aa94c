// store.h
// What the server remembers: one SQLite file. All changes since the last commit are one: they stand together or not
// at all, and survive the server being killed.
#pragma once
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>

#include "Platform/Core/value.h"

struct sqlite3;
struct sqlite3_stmt;

// Only a text that stands in the code: nothing from outside can become part of a statement.
class Statement {
public:
    template <size_t Size>
    consteval Statement(const char (&text)[Size]) : _text(text) {}
    const char* text() const { return _text; }

private:
    const char* _text;
};

class store {
public:
    store() = default;
    store(const store&) = delete;
    store& operator=(const store&) = delete;
    ~store();

    // Makes the file and its tables when there are none, and brings an older one up. What hinders that is told, and
    // takes nothing from the file. `version` is for tests: a world as an earlier program left it.
    bool open(const std::string& file, int64_t version = NEWEST);

    // Rows as records by the names of their columns.
    Value rows(Statement statement, std::initializer_list<Value> given = {});
    // The first of them, or null.
    Value row(Statement statement, std::initializer_list<Value> given = {});
    void change(Statement statement, std::initializer_list<Value> given = {});
    // Whether another program has written something since this was last asked.
    bool has_changed_outside();
    // The number that the last inserted row got.
    int64_t last_number() const;

    // What one command changes is a part of the next commit, and can be undone alone.
    void begin_part();
    // False when the part is undone: it isn't wanted, or could not be written.
    bool end_part(bool wanted);
    // False when anything since the last commit could not be written: then all of it is undone.
    bool commit();
    // Brings what was committed from the journal into the file itself. Any thread may do it, beside all other work.
    // True when the journal is so long that it should begin anew: after a kill it is read from its beginning.
    static bool settle(const std::string& file);
    // Keeps a copy beside the file for when a disk spoils it, made anew once a day: whoever has his account erased is
    // soon gone there, too. Any thread may do it.
    static void keep_copy(const std::string& file);
    // Brings over the little that has come since, which lets the journal begin anew. Between two commits.
    void begin_journal();

private:
    static constexpr int64_t NEWEST = INT64_MAX;

    // Empty when all is well.
    std::string _trouble(int64_t version);
    bool _upgrade(int64_t version);
    sqlite3_stmt* _prepared(const char* statement, std::initializer_list<Value> given);
    // False when it fails; what has begun then stands as it stood.
    bool _run(const char* text);
    void _begin();
    void _roll_back();

    sqlite3* _file = nullptr;
    std::map<const char*, sqlite3_stmt*> _statements;
    bool _changing = false;
    // Whether the present part follows others.
    bool _follows = false;
    bool _failed = false;
    // As others have left the file, and whether that was asked since the present changes began.
    int64_t _version = 0;
    bool _knows_outside = false;
};
