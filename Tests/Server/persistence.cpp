/*
 * Puts the server's stored data through a killed process, uncommitted work, a full disk, a damaged
 * file and files of other versions, then reads back what is left. The tests on `store` close it at
 * the end of a scope and open the same file again, so that the second store sees only what reached
 * the disk. The others go through requests to a game and restart it between two readings of one
 * profile. In both kinds the state before the break is noted first and compared afterwards.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Server/Frame/store.h"
#include "Tests/game_process.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

TEST(persistence, no_answer_is_lost_when_the_server_is_killed) {
    // Lends its folder only; the processes keep their data in a subfolder of their own. Declared
    // before them, it also outlives them.
    const LocalGame owner_of_the_folder;
    const std::vector<std::string> arguments = {"--data=" + owner_of_the_folder.folder + "/apart", "--without-codes",
                                                "--testing"};
    std::string address, token;
    // Address and token are captured by reference: the address is new in each life, while the
    // token of the first life serves all four, so the login has to outlast the kills as well.
    const auto ask = [&](std::string_view path, const Value& body = {}) {
        return LocalGame::ask_at(
                   address, [] {}, path, body, token)
            .body;
    };
    // The last quantity that the server has confirmed; whatever the next life shows must equal it.
    int64_t answered = 400;
    for (int life = 0; life < 4; life++) {
        GameProcess game(arguments);
        address = game.address;
        ASSERT_NE(address, "");
        if (life == 0) {
            ask("/v1/auth/register", Value::record({{"email", "a@example.org"},
                                                    {"username", "Феникс"},
                                                    {"password", "12345678"},
                                                    {"consent", "1"},
                                                    {"adult", true}}));
            token =
                ask("/v1/auth/login", Value::record({{"username", "Феникс"}, {"password", "12345678"}}))["access_token"]
                    .text();
            ask("/v1/servers", Value::record({{"server_id", "oparino"}}));
            ask("/test", Value::record({{"player", "Феникс"}, {"give", Value::record({{"ammo_rifle", answered}})}}));
        }
        // The seat, too, was an answer.
        const Value profile = ask("/v1/me?poll=1")["profile"];
        // One instance id is used for all discards of this life. The amount travels as text in
        // "slot_id", so each discard takes one round.
        Value stack = rows::find(profile["inventory"], "definition_id", "ammo_rifle");
        EXPECT_EQ(stack["quantity"].whole(), answered);
        // Killed right after an answer has come.
        for (int i = 0; i < 20; i++) {
            const Value after =
                ask("/v1/inventory/action",
                    Value::record({{"action", "discard"}, {"slot_id", "1"}, {"instance_id", stack["instance_id"]}}));
            answered = rows::find(after["profile"]["inventory"], "definition_id", "ammo_rifle")["quantity"].whole();
        }
        // The first three lives end in the destructor at the end of the loop body; only the last
        // is asked to finish, and must leave with code 0.
        if (life == 3) {
            EXPECT_EQ(game.finish(), 0);
        }
    }
    // Four lives of twenty discards leave 320: none may be lost and none carried out twice.
    EXPECT_EQ(answered, 400 - 4 * 20);
}

// What several players do at once is written together; what fails or isn't wanted takes nobody else's with it.
TEST(persistence, one_command_can_be_undone_among_others) {
    const UserFolder folder;
    const std::string file = user_files::place("world.sqlite");
    {
        store kept;
        ASSERT_TRUE(kept.open(file));
        // Runs one insert as a part of its own and returns what end_part says: true if the part
        // stays, false if it was undone.
        const auto part = [&kept](const char* name, bool wanted) {
            kept.begin_part();
            kept.change("INSERT INTO attempts (username, at) VALUES (?, 1)", {name});
            return kept.end_part(wanted);
        };
        EXPECT_FALSE(part("first, undone", false));
        EXPECT_TRUE(part("second", true));
        EXPECT_FALSE(part("third, undone", false));
        EXPECT_TRUE(part("fourth", true));
        // One commit writes what remains of the four parts together; the part that follows gets no
        // commit, and the end of the scope drops it.
        ASSERT_TRUE(kept.commit());
        // The server is killed before this is written.
        part("fifth", true);
    }
    store kept;
    ASSERT_TRUE(kept.open(file));
    const Value names = kept.rows("SELECT username FROM attempts ORDER BY rowid");
    EXPECT_EQ(json::write(names), R"([{"username":"second"},{"username":"fourth"}])");
}

// The disk is full at each moment of an upgrade in turn. With room again nothing is missing.
TEST(persistence, an_upgrade_stands_whole_or_not_at_all) {
    const UserFolder folder;
    const std::string old = user_files::place("old.sqlite"), file = user_files::place("world.sqlite");
    {
        store kept;
        // The second argument stops the file at an early version, so that opening it later without
        // one has an upgrade to do.
        ASSERT_TRUE(kept.open(old, 1));
        kept.change("INSERT INTO characters (id, world, name_key) VALUES ('a', 'oparino', 'путник')");
        kept.change(
            "INSERT INTO sections (character, name, value) VALUES ('a', 'travel', '{\"explored\":[1,2],\"at\":3}')");
        ASSERT_TRUE(kept.commit());
    }
    // By default this signal ends the process when a file grows past its limit. Ignored, it lets
    // the write fail with an error that the store can report.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    bool had_room = false;
    int failures = 0;
    // Each round allows 8192 bytes more per file than the last, so the upgrade breaks off a little
    // later each time, until it fits.
    for (rlim_t room = 0; !had_room; room += 8192) {
        // A journal left by the round before belongs to another state of the file and must not be
        // applied to the fresh copy.
        user_files::remove_tree("world.sqlite-wal");
        // Copied before the limit is set, for the limit holds for every file this process writes.
        std::filesystem::copy_file(old, file, std::filesystem::copy_options::overwrite_existing);
        // Only the soft limit is lowered; the hard one stays, or the process might not be allowed
        // to raise it again.
        const rlimit full = {room, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        // The temporary store is closed within this statement, so closing too has to cope with the
        // lack of room.
        had_room = store().open(file);
        setrlimit(RLIMIT_FSIZE, &usual);
        failures += !had_room;

        store kept;
        // Whether the attempt failed or went through, opening with room must lead to the same
        // rows: "explored" moved out of "travel" into a section of its own.
        ASSERT_TRUE(kept.open(file));
        EXPECT_EQ(json::write(kept.rows("SELECT name, value FROM sections ORDER BY name")),
                  R"([{"name":"travel","value":"{\"at\":3}"},{"name":"travel/explored","value":"[1,2]"}])");
        for (const Statement table : {Statement("SELECT * FROM promocodes"), Statement("SELECT * FROM fields"),
                                      Statement("SELECT * FROM letters"), Statement("SELECT * FROM lots")})
            kept.rows(table);
        ASSERT_TRUE(kept.commit()) << room;
    }
    // Eleven failures mean that even 81920 bytes were too few, so the upgrade was broken off at
    // many different sizes.
    EXPECT_GT(failures, 10);
}

TEST(persistence, old_letters_keep_their_senders) {
    const UserFolder folder;
    const std::string file = user_files::place("world.sqlite");
    {
        store kept;
        ASSERT_TRUE(kept.open(file, 14));
        // Neither letter has a sender yet. The upgrade has to tell them apart by subject: the
        // first gets one, the second stays null.
        kept.change("INSERT INTO letters (subject) VALUES ('Вас зовут в банду'), ('Продажа на рынке')");
        ASSERT_TRUE(kept.commit());
    }
    store kept;
    ASSERT_TRUE(kept.open(file));
    EXPECT_EQ(json::write(kept.rows("SELECT sender FROM letters")), R"([{"sender":"Почта Сектора"},{"sender":null}])");
}

TEST(persistence, a_spoilt_world_has_a_copy) {
    const UserFolder folder;
    const std::string file = user_files::place("world.sqlite");
    {
        store kept;
        ASSERT_TRUE(kept.open(file));
        kept.change("INSERT INTO attempts (username, at) VALUES ('путник', 1)");
        ASSERT_TRUE(kept.commit());
        store::keep_copy(file);
    }
    std::string content = *user_files::read(file);
    // Overwrites bytes 8192 to 12287 and keeps the length. With SQLite's default page of 4096
    // bytes that is the third page, so the header at the start stays readable.
    content.replace(8192, 4096, 4096, 'x');
    user_files::write(file, content);
    EXPECT_FALSE(store().open(file));
    store copy;
    ASSERT_TRUE(copy.open(file + ".copy"));
    EXPECT_EQ(copy.row("SELECT username FROM attempts")["username"], "путник");
    // One that was made while the clock was years ahead is made anew.
    const auto age = [place = file + ".copy"] {
        return std::filesystem::file_time_type::clock::now() - std::filesystem::last_write_time(place);
    };
    std::filesystem::last_write_time(file + ".copy",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(90000));
    // The spoilt world has to go first, so that the next opening makes a new one to copy.
    user_files::remove(file);
    ASSERT_TRUE(store().open(file));
    store::keep_copy(file);
    // A copy left as it was would be about 90000 hours below zero; the second allows for small
    // differences between clock and file times.
    EXPECT_GT(age() + std::chrono::seconds(1), age().zero());
}

TEST(persistence, a_world_of_a_newer_server_is_left_alone) {
    const UserFolder folder;
    const std::string file = user_files::place("world.sqlite");
    {
        store kept;
        ASSERT_TRUE(kept.open(file));
        kept.rows("PRAGMA user_version = 99");
    }
    // Read after the store is closed. All bytes are compared, so the refusal may not change even a
    // header.
    const std::string before = *user_files::read(file);
    EXPECT_FALSE(store().open(file));
    EXPECT_EQ(*user_files::read(file), before);
}

// After a kill the journal is read from its beginning, while all players wait.
TEST(persistence, the_journal_stays_short) {
    const UserFolder folder;
    const std::string file = user_files::place("world.sqlite");
    store kept;
    ASSERT_TRUE(kept.open(file));
    // Each call commits a hundred rows of 100000 bytes one by one, some ten megabytes for the
    // journal.
    const auto play = [&kept] {
        for (int i = 0; i < 100; i++) {
            kept.change("INSERT INTO attempts (username, at) VALUES (?, 1)", {std::string(100000, 'a')});
            kept.commit();
        }
    };
    play();
    const int64_t length = user_files::size(file + "-wal");
    for (int i = 0; i < 3; i++) {
        // The journal's content is settled into the file before the journal is begun again; `kept`
        // stays open all the while.
        ASSERT_TRUE(store::settle(file));
        kept.begin_journal();
        play();
    }
    // Four rounds in a row would make it about four times as long; half as much again is the most
    // allowed. The count below shows that no row was paid for this.
    EXPECT_LT(user_files::size(file + "-wal"), length * 3 / 2);
    EXPECT_EQ(kept.row("SELECT count(*) AS count FROM attempts")["count"].whole(), 400);
}

// The clock may be wrong and then be set right, back by hours. Characters must not stand still until it has caught up.
TEST(persistence, time_goes_on_from_where_it_stood) {
    LocalGame game;
    const std::string token = game.play("Часовщик");
    const auto time = [&] { return game.ask("/v1/me", {}, token).body["profile"]["travel"]["updated_at"].real(); };
    // Puts the game's time two hours ahead. After the restart, twenty seconds must read as
    // `before` plus twenty, not as a jump back.
    game.server->arrange(Value::record({{"skip", 7200}}));
    const double before = time();
    game.start_again();
    Clock::move(20);
    EXPECT_NEAR(time(), before + 20, 0.1);
}

// The first answer shows a room, and the first step goes round whoever stands in it.
TEST(persistence, the_room_is_as_full_as_it_was) {
    LocalGame game;
    const std::string token = game.play("Сторож");
    game.server->arrange(read_json(R"({"player": "Сторож", "set": [
        [["location"], "burned_ozerki"], [["travel", "map_id"], "burned_ozerki"],
        [["travel", "cordon"], {"room": "yard", "point": [1500, 2440], "seq": 0}]]})"));
    const auto population = [](const LocalGame::Reply& given) {
        return given.body["profile"]["travel"]["cordon"]["population"];
    };
    const Value before = population(game.ask("/v1/me", {}, token));
    // Without this, two empty rooms would pass for equal.
    EXPECT_FALSE(before.empty());
    game.start_again();
    // Asks for the seat first, not for the profile: the very first answer must already hold the
    // same population.
    EXPECT_EQ(population(game.ask("/v1/servers", Value::record({{"server_id", "oparino"}}), token)), before);
}

// Places are built on: where a character was stored, a house may stand by now.
TEST(persistence, nobody_comes_back_inside_a_wall) {
    LocalGame game;
    const std::string token = game.play("Мурованный");
    const auto stands = [&] { return game.ask("/v1/me", {}, token).body["profile"]["travel"]; };
    const Value before = stands();
    const std::string map = before["map_id"].text(), room = before["cordon"]["room"].text();
    const Value wall = geometry::room_data(room, map)["solids"][0];
    // A solid is a corner and two lengths, so its middle is corner plus half of each: from 100
    // with a length of 40 comes 120.
    const Value inside = Value::list({wall[0].real() + wall[2].real() / 2, wall[1].real() + wall[3].real() / 2});
    game.server->arrange(
        Value::record({{"player", "Мурованный"},
                       {"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), inside})})}}));
    // The running server leaves him in the wall, so it's the restart that has to move him.
    ASSERT_EQ(stands()["cordon"]["point"], inside);
    game.start_again();
    const Value point = stands()["cordon"]["point"];
    EXPECT_NE(point, inside);
    EXPECT_TRUE(geometry::clear({point[0].real(), point[1].real()}, room, map));
}
