#include <gtest/gtest.h>

#include "Data/Models/adventure_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Files/ini.h"
#include "Platform/Files/user_files.h"
#include "Systems/Networking/client_identity.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/Networking/error_messages.h"
#include "Systems/Networking/field_timing.h"
#include "Tests/user_folder.h"

using namespace connection_settings;

namespace {

Value with(const char* keys) {
    Value configuration = Value::record({{"mode", "http"}, {"base_url", "https://play.example.org/"}});
    configuration.merge(*json::read(keys));
    return configuration;
}

}

TEST(connection_settings, takes_only_addresses_that_are_allowed) {
    constexpr const char* HOME = R"({"allow_insecure_localhost":true})";
    constexpr const char* LAN = R"({"allow_lan_http":true})";
    constexpr const char* PORT = R"({"allow_lan_http":true,"test_server_port":9000})";
    constexpr const char* LOCKED = R"({"locked_server":true,"allow_lan_http":true})";
    struct Case {
        const char* typed;
        const char* configuration;
        const char* normal;
        bool valid;
    };
    const Case cases[] = {
        {" 192.168.0.7/ ", LAN, "http://192.168.0.7:8080", true},
        {"192.168.0.7", HOME, "http://192.168.0.7:8080", false},
        {"127.0.0.1:81", HOME, "http://127.0.0.1:81", true},
        {"127.0.0.1", LAN, "http://127.0.0.1:8080", true},
        {"172.31.0.1", LAN, "http://172.31.0.1:8080", true},
        {"172.32.0.1", LAN, "http://172.32.0.1:8080", false},
        {"10.0.0.256", LAN, "http://10.0.0.256:8080", false},
        {"10.0.1", LAN, "http://10.0.1:8080", false},
        {"http://10.0.0.1", LAN, "http://10.0.0.1", false},
        {"http://10.0.0.1:99999", LAN, "http://10.0.0.1:99999", false},
        {"10.0.0.1", PORT, "http://10.0.0.1:9000", true},
        {"10.0.0.1:8080", PORT, "http://10.0.0.1:8080", false},
        {"https://a.example", PORT, "https://a.example", false},
        {"https://a.example/", HOME, "https://a.example", true},
        {"https://a.example/path", HOME, "https://a.example/path", false},
        {"https://me@a.example", HOME, "https://me@a.example", false},
        {"https://[::1]:8080", HOME, "https://[::1]:8080", false},
        {"https://", HOME, "http://https:/", false},
        {"https://play.example.org", LOCKED, "https://play.example.org", true},
        {"https://a.example", LOCKED, "https://a.example", false},
    };
    for (const Case& c : cases) {
        const Value configuration = with(c.configuration);
        EXPECT_EQ(normalize_server(c.typed, configuration), c.normal) << c.typed;
        EXPECT_EQ(valid_server(normalize_server(c.typed, configuration), configuration), c.valid)
            << c.typed << c.configuration;
    }
}

TEST(connection_settings, says_why_nobody_can_log_in) {
    const UserFolder folder;
    struct Case {
        Value configuration;
        const char* error;
        const char* server;
        double timeout;
    };
    const Case cases[] = {
        {{}, "Не удалось загрузить настройки соединения.", "", 12},
        {with(R"({"mode":"ftp"})"), "Неизвестный режим соединения.", "https://play.example.org", 12},
        {with(R"({"request_timeout_seconds":100})"), "", "http://127.0.0.1:1", 60},
        {with(R"({"request_timeout_seconds":1,"allow_insecure_localhost":false})"), "Введите адрес сервера на ПК.",
         "http://127.0.0.1:1", 3},
        {with(R"({"locked_server":true})"), "", "https://play.example.org", 12},
        {with(R"({"locked_server":true,"base_url":"http://127.0.0.1:1"})"),
         "Не удалось загрузить защищённое подключение. Обновите игру.", "http://127.0.0.1:1", 12},
    };
    remember("http://127.0.0.1:1");
    for (const Case& c : cases) {
        Value configuration = c.configuration;
        if (configuration.is_record() && !configuration.has("allow_insecure_localhost"))
            configuration.set("allow_insecure_localhost", true);
        const Connection connection = load(configuration);
        EXPECT_EQ(connection.error, c.error);
        EXPECT_EQ(connection.base_url, c.server) << c.error;
        EXPECT_EQ(connection.timeout, c.timeout);
    }
}

TEST(client_identity, is_kept_and_repaired) {
    const UserFolder folder;
    const std::string id = client_identity::install_id();
    EXPECT_EQ(client_identity::install_id(), id);
    Ini file = Ini::open("install.cfg");
    file.set("install", "id", id.substr(1));
    file.save();
    EXPECT_NE(client_identity::install_id(), id);
    EXPECT_EQ(client_identity::install_id().size(), 32u);

    // Where it can't be saved it holds for this run.
    EXPECT_TRUE(user_files::remove("install.cfg"));
    EXPECT_TRUE(user_files::make_folder("install.cfg.tmp/taken"));
    EXPECT_EQ(client_identity::install_id(), client_identity::install_id());

    EXPECT_TRUE(client_identity::remember("https://a.example", "secret-token"));
    EXPECT_EQ(client_identity::remembered_token("https://b.example"), "");
    EXPECT_EQ(client_identity::remembered_token("https://a.example"), "secret-token");
    EXPECT_EQ(user_files::read("remembered_session.cfg")->find("secret-token"), std::string::npos);
}

// The same code says different things to different requests.
TEST(error_messages, depend_on_who_asked) {
    using namespace error_messages;
    struct Case {
        std::string (*say)(std::string_view);
        const char* code;
        std::string message;
    };
    const Case cases[] = {
        {account, "code_cooldown", "Новый код можно запросить через минуту."},
        {travel, "code_cooldown", "Замок перезагружается. Подождите и введите код снова."},
        {account, "invalid_email", "Укажите корректную почту."},
        {registration, "invalid_email", "Проверьте адрес почты."},
        {travel, "medicine_cooldown", "Лекарству нужно время."},
        {inventory, "medicine_cooldown", "Лекарству нужно время — перерыв между применениями 30 секунд."},
        {travel, "encounter_active", adventure_model::error_message("encounter_active")},
        {workshop, "boss_full", adventure_model::error_message("boss_full")},
        {adventure, "inventory_full", adventure_model::error_message("inventory_full")},
        {travel, "inventory_full", "Недостаточно свободного веса в рюкзаке."},
        {travel, "", "Не удалось выполнить действие на карте. Повторите попытку."},
        {social, "", "Не удалось выполнить действие."},
        {gang, "request_conflict", "Обновите окно и повторите."},
    };
    for (const Case& c : cases)
        EXPECT_EQ(c.say(c.code), c.message) << c.code;
    EXPECT_FALSE(travel("gang_lands_level").find('%') != std::string::npos);
}

TEST(field_timing, measures_the_server_and_not_the_client) {
    Clock::hold();
    field_timing timing;
    const auto frames = [&](int count, double seconds) {
        for (int i = 0; i < count; i++) {
            Clock::move(seconds);
            timing.note_frame();
        }
    };
    frames(10, 0.05);
    EXPECT_EQ(timing.ping_ms(), -1);
    EXPECT_EQ(timing.heard_ms(), 1 << 30);
    timing.note_sent(true);
    frames(2, 0.05);
    timing.note_answer(true, true);
    EXPECT_EQ(timing.ping_ms(), 100);
    timing.note_sent(false);
    frames(1, 0.5);
    timing.note_answer(true, true);
    EXPECT_EQ(timing.ping_ms(), 100) << "the program itself stood still";
    timing.note_sent(false);
    frames(20, 0.05);
    EXPECT_EQ(timing.ping_ms(), 1000) << "still waiting";
    timing.note_answer(false, false);
    EXPECT_EQ(timing.ping_ms(), 1550);
    EXPECT_EQ(timing.losses(), 1);
    Clock::move(5.1);
    EXPECT_EQ(timing.ping_ms(), -1);
    Clock::move(55);
    EXPECT_EQ(timing.losses(), 0);
}
