// Signed patches, from the channel to the next start.
#include <gtest/gtest.h>

#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/encoding.h"
#include "Platform/Files/packaged.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/surface.h"
#include "Systems/Updates/client_patches.h"
#include "Systems/Updates/update_dialog.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/Systems/eyes.h"
#include "Tests/own_phone.h"
#include "Tests/user_folder.h"

namespace {

constexpr const char* NEWS = "Data/Texts/news.txt";

const std::string& key() {
    static const std::string made = new_private_key();
    return made;
}

struct Pack {
    std::string bytes;
    std::string name() const { return sha256(bytes) + ".zip"; }
    std::string path() const { return client_patches::pack_path(Value::record({{"sha256", sha256(bytes)}})); }
};

Pack pack(const std::string& news, const char* name = NEWS) {
    write_archive("made.zip", {{name, news}});
    return {user_files::read("made.zip").value()};
}

Value level_of(const std::vector<Pack>& packs) {
    Value patches = Value::list();
    for (const Pack& each : packs)
        patches.add(Value::record(
            {{"sequence", patches.size() + 1}, {"sha256", sha256(each.bytes)}, {"bytes", each.bytes.size()}}));
    return Value::record({{"schema", 1},
                          {"base_code", 36},
                          {"sequence", packs.size()},
                          {"version", "Уровень " + std::to_string(packs.size())},
                          {"patches", patches}});
}

std::string envelope(const Value& level, const std::string& signer = key()) {
    const std::string payload = json::write(level);
    return json::write(
        Value::record({{"payload", to_base64(payload)}, {"signature", to_base64(sign(payload, signer))}}));
}

class patches : public testing::Test {
protected:
    patches() { start(); }
    ~patches() override {
        packaged::set_root("");
        user_files::remove_tree("updates");
        client_patches::start();
    }

    // The program begins; its package holds the public key.
    bool start() {
        packaged::set_root("");
        write_archive("package.zip",
                      {{std::string(client_patches::PUBLIC_KEY), public_half(key())}, {NEWS, "package"}});
        packaged::lay_over("package.zip");
        return client_patches::start();
    }
    // All packs lie there, and the level is taken up.
    bool install(const std::vector<Pack>& packs) {
        for (const Pack& each : packs)
            user_files::write(each.path(), each.bytes);
        return client_patches::install(envelope(level_of(packs)));
    }

    UserFolder folder;
};

}

TEST_F(patches, only_a_sound_level_from_the_right_hand_is_read) {
    const Pack one = pack("one"), two = pack("two");
    const Value sound = level_of({one, two});
    EXPECT_EQ(client_patches::decode(envelope(sound)), sound);
    EXPECT_TRUE(client_patches::decode(envelope(sound, new_private_key())).empty());
    EXPECT_TRUE(client_patches::decode(envelope(sound), "").empty());
    EXPECT_TRUE(client_patches::decode("").empty());

    struct Case {
        std::vector<Step> path;
        Value value;
    };
    const Case cases[] = {
        {{"schema"}, 2},
        {{"base_code"}, 35},
        {{"sequence"}, 3},
        {{"sequence"}, 2.5},
        {{"version"}, std::string(81, 'x')},
        {{"patches", 1, "sequence"}, 3},
        {{"patches", 0, "sha256"}, std::string(64, 'A')},
        {{"patches", 0, "sha256"}, "../../game"},
        {{"patches", 0, "bytes"}, 0},
        {{"patches", 0, "bytes"}, (256 << 20) + 1},
    };
    for (const Case& c : cases) {
        Value wrong = sound;
        wrong.set(Path(c.path), c.value);
        EXPECT_TRUE(client_patches::decode(envelope(wrong)).empty()) << json::write(wrong);
    }
}

TEST_F(patches, replace_data_and_nothing_that_judges_them) {
    struct Case {
        const char* name;
        bool allowed;
    };
    const Case cases[] = {
        {"Data/Art/Menu/title.png", true},
        {"Systems/Menu/bootstrap", true},
        {"Systems/Menu/boot.cpp", false},
        {"Data/Updates/public.pem", false},
        {"Systems/Updates/x", false},
        {"Data/Config/network.cfg", false},
        {"/Data/x", false},
        {"Data/../x", false},
        {"Data\\x", false},
        {"Data/c:x", false},
        {"play", false},
        {"", false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(client_patches::allowed_path(c.name), c.allowed) << c.name;
    EXPECT_FALSE(install({pack("mine", "Data/Updates/public.pem")}));
}

TEST_F(patches, a_level_stays_once_it_has_let_somebody_in) {
    const Pack one = pack("one"), two = pack("two");
    ASSERT_TRUE(install({one}));
    EXPECT_EQ(packaged::text(NEWS), "package");
    start();
    EXPECT_EQ(packaged::text(NEWS), "one");
    EXPECT_EQ(client_patches::version(), "Уровень 1");
    client_patches::confirm();
    EXPECT_FALSE(install({one})) << "not newer";

    // Whoever only looks at the login takes nothing back; whoever never sees it does.
    ASSERT_TRUE(install({one, two}));
    for (int i = 0; i < 4; i++) {
        start();
        client_patches::doubt(false);
    }
    for (const char* expected : {"two", "two", "one", "one", "one"}) {
        start();
        EXPECT_EQ(packaged::text(NEWS), expected);
    }
    EXPECT_EQ(client_patches::refused(), 2);
}

TEST_F(patches, the_next_level_is_not_blamed_for_the_last) {
    const Pack one = pack("one"), two = pack("two");
    ASSERT_TRUE(install({one}));
    start();
    start();
    // While the first still stands in doubt.
    ASSERT_TRUE(install({one, two}));
    start();
    EXPECT_EQ(packaged::text(NEWS), "two");
    EXPECT_EQ(client_patches::take_notice(), "");
}

TEST_F(patches, the_way_back_is_never_lost) {
    const Pack one = pack("one"), two = pack("two");
    ASSERT_TRUE(install({one}));
    start();
    client_patches::confirm();
    // Two games bring the same level.
    ASSERT_TRUE(install({one, two}));
    ASSERT_TRUE(install({one, two}));
    start();
    EXPECT_EQ(packaged::text(NEWS), "two");
    // The start has failed: the next is good. It is killed between the two steps of going back.
    EXPECT_TRUE(client_patches::give_up());
    const std::string pending = *user_files::read("updates/base36/boot.pending");
    for (int i = 0; i < 2; i++) {
        start();
        EXPECT_EQ(packaged::text(NEWS), "one");
        EXPECT_FALSE(client_patches::give_up()) << "confirmed";
        user_files::write("updates/base36/boot.pending", pending);
    }
}

TEST_F(patches, a_touched_pack_is_never_read) {
    const Pack one = pack("one"), two = pack("two");
    ASSERT_TRUE(install({one}));
    start();
    client_patches::confirm();
    ASSERT_TRUE(install({one, two}));
    user_files::write(two.path(), pack("evil").bytes);
    start();
    EXPECT_EQ(packaged::text(NEWS), "one");
    EXPECT_NE(client_patches::take_notice(), "");
    user_files::write(one.path(), pack("evil").bytes);
    start();
    EXPECT_EQ(packaged::text(NEWS), "package");
}

// The window ---------------------------------------------------------------------------------------------------------

namespace {

class patch_window : public patches {
protected:
    using Answer = std::function<void(const HttpReply&)>;

    void begin() {
        result.clear();
        window = tree.root().add<update_dialog>(server.address());
        tree.root().run(
            [](patch_window* test) -> Task<> { test->result = co_await test->window->run() ? "updated" : "as before"; },
            this);
    }
    Button* button(std::string_view caption) {
        auto* found = window->find<Button>(caption);
        return found && found->visible_in_tree() ? found : nullptr;
    }
    // Presses it as soon as it is there; pauses between attempts pass quickly.
    void press(const char* caption) {
        ASSERT_TRUE(server.until([&] {
            Clock::move(0.01);
            return !result.empty() || (button(caption) && button(caption)->enabled());
        })) << caption;
        ASSERT_EQ(result, "") << caption;
        button(caption)->click();
    }
    bool over() {
        return server.until([&] {
            Clock::move(0.01);
            return !result.empty();
        });
    }
    static Answer offer(const std::vector<Pack>& packs) { return ToldServer::say(envelope(level_of(packs))); }
    // Breaks off when a part of the file is through.
    static Answer broken(const Pack& each) {
        return [each](const HttpReply& reply) {
            user_files::write("broken", each.bytes);
            reply.send_file("broken");
            OpenFile file;
            file.open("broken", OpenFile::Start::keep);
            file.cut(1);
        };
    }
    static Answer whole(const Pack& each) {
        return [each](const HttpReply& reply) {
            user_files::write("whole", each.bytes);
            reply.send_file("whole");
        };
    }

    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    ToldServer server;
    update_dialog* window = nullptr;
    std::string result;
};

}

TEST_F(patch_window, a_new_level_is_fetched_where_it_broke_off_and_seen_after_the_next_start) {
    const Pack large = pack(random_hex(1 << 20));
    server.answers = {offer({large}), broken(large), whole(large)};
    begin();
    press("СКАЧАТЬ ОБНОВЛЕНИЕ");
    ASSERT_TRUE(over());
    EXPECT_EQ(result, "updated");
    EXPECT_TRUE(system_services::quitting());
    ASSERT_EQ(server.heard.size(), 3u);
    EXPECT_EQ(header_value(server.heard[2].headers, "Range"), "bytes=262144-");
    start();
    EXPECT_EQ(client_patches::sequence(), 1);
}

TEST_F(patch_window, whatever_the_server_does_the_player_gets_in_and_nothing_false_is_read) {
    const Pack good = pack("good"), other = pack("evil"), longer{good.bytes + "x"};
    const Pack forbidden = pack("mine", "Data/Updates/public.pem"), no_archive{"no archive at all"};
    struct Case {
        const char* what;
        std::vector<Answer> answers;
        // Whether there is something to fetch.
        bool offered;
    };
    const Case cases[] = {
        {"no server", {ToldServer::cut}, false},
        {"nothing there", {ToldServer::say("", 404)}, false},
        {"no sense", {ToldServer::say("<html>")}, false},
        {"another key", {ToldServer::say(envelope(level_of({good}), new_private_key()))}, false},
        {"the pack is gone", {offer({good}), ToldServer::say("", 404)}, true},
        {"another pack", {offer({good}), ToldServer::say(other.bytes)}, true},
        {"cut", {offer({good}), ToldServer::say(good.bytes.substr(9))}, true},
        {"too long", {offer({good}), ToldServer::say(longer.bytes)}, true},
        {"a forbidden name", {offer({forbidden}), ToldServer::say(forbidden.bytes)}, true},
        {"no archive", {offer({no_archive}), ToldServer::say(no_archive.bytes)}, true},
        {"breaks off again and again", {offer({good}), ToldServer::cut}, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        server.answers = c.answers;
        begin();
        if (c.offered)
            press("СКАЧАТЬ ОБНОВЛЕНИЕ");
        press("ВОЙТИ");
        ASSERT_TRUE(over());
        EXPECT_EQ(result, "as before");
        start();
        EXPECT_EQ(packaged::text(NEWS), "package");
    }
}

TEST_F(patch_window, closing_the_game_there_blames_nothing) {
    const Pack one = pack("one"), two = pack("two");
    ASSERT_TRUE(install({one}));
    for (int i = 0; i < 4; i++) {
        start();
        EXPECT_EQ(packaged::text(NEWS), "one");
        server.answers = {offer({one, two})};
        window = tree.root().add<update_dialog>(server.address());
        window->Node::run([](update_dialog* asking) -> Task<> { co_await asking->run(); }, window);
        ASSERT_TRUE(server.until([&] { return button("СКАЧАТЬ ОБНОВЛЕНИЕ") != nullptr; }));
        window->free_later();
        tree.frame();
    }
}

TEST_F(patch_window, a_false_range_begins_the_pack_anew) {
    const Pack good = pack("good");
    const auto lie = [&](const char* range) {
        return [range, &good](const HttpReply& reply) { reply.send(206, good.bytes.substr(5), {range}); };
    };
    const std::string size = std::to_string(good.bytes.size());
    const std::string elsewhere = "Content-Range: bytes 4-" + size + "/" + size;
    for (const Answer& answer : {Answer(lie(elsewhere.c_str())), Answer(lie("Content-Range: bytes 5-9/10")),
                                 ToldServer::say("", 416), ToldServer::say(good.bytes)}) {
        user_files::remove_tree("updates");
        user_files::write(good.path() + ".part", good.bytes.substr(0, 5));
        server.answers = {offer({good}), answer, ToldServer::say(good.bytes)};
        begin();
        press("СКАЧАТЬ ОБНОВЛЕНИЕ");
        ASSERT_TRUE(over());
        EXPECT_EQ(result, "updated");
    }
}

TEST_F(patch_window, a_pause_keeps_what_is_there) {
    const Pack good = pack("good");
    const auto silence = [](const HttpReply& reply) {
        static std::vector<HttpReply> kept;
        kept.push_back(reply);
    };
    const auto tells = [&](std::string_view words) {
        bool found = false;
        eyes::each_seen(*window, [&](Control& seen) { found |= text::holds(eyes::caption_of(seen), words); });
        return found;
    };
    server.answers = {offer({good}), silence};
    begin();
    press("СКАЧАТЬ ОБНОВЛЕНИЕ");
    press("ПРИОСТАНОВИТЬ");
    press("ПОВТОРИТЬ");
    ASSERT_TRUE(server.until([&] { return button("ПРИОСТАНОВИТЬ") && server.heard.size() == 3; }));
    EXPECT_TRUE(tells("Уровень 1"));
    EXPECT_FALSE(tells("приостановлена"));
    press("ПРИОСТАНОВИТЬ");
    server.answers = {ToldServer::say(good.bytes)};
    press("ПОВТОРИТЬ");
    ASSERT_TRUE(over());
    EXPECT_EQ(result, "updated");
}

TEST_F(patch_window, a_phone_that_fails_to_begin_anew_is_asked_again) {
    char name[] = "game", *arguments[] = {name};
    system_services::start(1, arguments);
    OwnPhone device;
    const Pack good = pack("good");
    server.answers = {offer({good}), ToldServer::say(good.bytes)};
    begin();
    press("СКАЧАТЬ ОБНОВЛЕНИЕ");
    for (size_t asked = 1; asked <= 3; asked++) {
        press("ПЕРЕЗАПУСТИТЬ");
        EXPECT_TRUE(server.until([&] { return device.asked.size() >= asked; })) << asked;
    }
}

TEST_F(patch_window, a_level_that_cannot_start_here_is_offered_only_to_whoever_asks) {
    const Pack bad = pack("bad");
    ASSERT_TRUE(install({bad}));
    for (int i = 0; i < 3; i++)
        start();
    server.answers = {offer({bad})};
    begin();
    press("ПОВТОРИТЬ");
    press("СКАЧАТЬ ОБНОВЛЕНИЕ");
    ASSERT_TRUE(over());
    EXPECT_EQ(result, "updated");

    for (int i = 0; i < 3; i++)
        start();
    begin();
    press("ВОЙТИ");
    ASSERT_TRUE(over());
    start();
    begin();
    ASSERT_TRUE(over());
    EXPECT_EQ(result, "as before");
    EXPECT_FALSE(window->visible());
}
