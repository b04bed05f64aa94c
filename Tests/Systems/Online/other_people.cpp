// What the server says of others becomes windows and notices, each once, over a line that loses and repeats.
#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/number_field.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/online_dot.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Data/Models/whole_profile.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/Systems/eyes.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

class other_people : public Screened {
protected:
    other_people() {
        root().set_theme(FieldTheme::create());
        gangs = root().add<gang_service>();
        social = root().add<social_service>();
        peer.answers = {answer()};
        social->start(peer.address(), "token");
        auto made = make<landscape_screen>();
        made->initial_tab = "statistics";
        made->profile = whole_profile();
        made->profile.set({"adventure", "encounter"}, Value());
        made->social_service = social;
        screen = root().add(std::move(made));
        screen->fill_parent();
        settle();
    }
    // Whatever the snapshot holds beside the time.
    static std::function<void(const HttpReply&)> answer(const std::string& more = "") {
        static int revision = 0;
        return ToldServer::say(worded(R"({"social_revision":"%d","social":{"server_time":1000%s}})", ++revision, more));
    }
    void settle() {
        ASSERT_TRUE(peer.until([this] { return !social->busy(); }));
    }
    void hear(const std::function<void(const HttpReply&)>& said) {
        peer.answers = {said};
        social->refresh();
        settle();
        pass();
    }
    std::string told() const { return read_texts(*screen->notifications); }
    // How often that notice comes within the next half minute.
    int count(std::string_view text) {
        int seen = 0;
        bool was_there = false;
        for (int i = 0; i < 300; i++) {
            pass(0.1);
            settle();
            const bool there = told().find(text) != std::string::npos;
            seen += there && !was_there;
            was_there = there;
        }
        return seen;
    }
    std::vector<std::string> heard(std::string_view action, std::string_view key = "request_id") const {
        std::vector<std::string> told;
        for (const HttpCall& call : peer.heard)
            if (const auto command = json::read(call.body); command && (*command)["action"].view() == action)
                told.push_back((*command)[key].text());
        return told;
    }
    std::vector<std::string> texts(std::string_view action) const { return heard(action, "text"); }

    UserFolder folder;
    ToldServer peer;
    gang_service* gangs = nullptr;
    social_service* social;
    landscape_screen* screen = nullptr;
};

constexpr const char* INVITED =
    R"(,"requests":[{"id":"9","incoming":true}],"events":[{"id":7,"kind":"friend_invite","text":"Лис предлагает дружбу.","target":"9"}])";

}

TEST_F(other_people, ask_once_and_are_answered_once) {
    hear(answer(INVITED));
    hear(answer(INVITED));
    pass(0.5);
    ASSERT_NE(told().find("Лис предлагает дружбу."), std::string::npos);
    Button* accept = nullptr;
    const std::function<void(Node&)> look = [&](Node& node) {
        if (auto* button = dynamic_cast<Button*>(&node); button && button->text() == "Принять")
            accept = button;
        for (Node* child : node.children())
            look(*child);
    };
    look(*screen->notifications);
    ASSERT_TRUE(accept);
    // The first answer gets lost.
    peer.answers = {ToldServer::cut, answer(INVITED)};
    accept->click();
    accept->click();
    EXPECT_EQ(count("Подтверждение не получено"), 1);
    const std::vector<std::string> ids = heard("accept_friend");
    ASSERT_EQ(ids.size(), 2u);
    EXPECT_EQ(ids[0], ids[1]) << "not another one";
}

// "No" to what has been accepted elsewhere would end the friendship.
TEST_F(other_people, take_back_what_is_over) {
    hear(answer(INVITED));
    pass(0.5);
    gangs->pretend(Value::record({{"level", 3}}));
    for (int i = 0; i < 5; i++)
        pass(0.1);
    ASSERT_NE(told().find("Лис предлагает дружбу."), std::string::npos);
    hear(answer());
    for (int i = 0; i < 5; i++)
        pass(0.1);
    EXPECT_EQ(told().find("Лис предлагает дружбу."), std::string::npos);
}

// Each sees what he can do about a great boss, and no press counts for a request that has just taken another's place.
TEST_F(other_people, get_ready_for_a_great_boss_together) {
    const auto request = [](const char* id, bool he_is_ready, bool other_is_ready, const char* leader) {
        return answer(
            worded(R"(,"boss_ready":{"id":"%s","name":"Врата ядра","self":"1","leader":"%s","server_time":1000,
            "expires":1040,"members":[{"id":"1","name":"Волк","ready":%s},{"id":"2","name":"Лис","ready":%s}]})",
                   std::string(id), std::string(leader), std::string(he_is_ready ? "true" : "false"),
                   std::string(other_is_ready ? "true" : "false")));
    };
    struct Case {
        bool he_is_ready, other_is_ready;
        const char *leader, *caption, *sends;
    };
    const Case cases[] = {{false, true, "1", "ГОТОВ", "boss_ready_accept"},
                          {true, false, "1", "ВЫ ГОТОВЫ", nullptr},
                          {true, true, "2", "ВЫ ГОТОВЫ", nullptr},
                          {true, true, "1", "ВОЙТИ", "boss_ready_enter"}};
    Button* button = nullptr;
    for (const Case& c : cases) {
        hear(request("a", c.he_is_ready, c.other_is_ready, c.leader));
        button = screen->find<Button>("BossReadyAccept");
        ASSERT_TRUE(button);
        EXPECT_EQ(button->text(), c.caption);
        EXPECT_EQ(button->enabled(), c.sends != nullptr) << c.caption;
        button->click();
        settle();
        EXPECT_EQ(heard(c.sends ? c.sends : "boss_ready_decline").size(), c.sends ? 1u : 0u) << c.caption;
    }
    button->went_down.emit();
    hear(request("b", true, true, "1"));
    button->click();
    settle();
    EXPECT_EQ(heard("boss_ready_enter").size(), 1u);
    hear(answer());
    EXPECT_FALSE(screen->find<Button>("BossReadyAccept"));
}

TEST_F(other_people, are_heard_when_they_write) {
    const auto with_unread = [](int count, const char* last) {
        return answer(
            worded(R"(,"conversations":[{"id":"9","name":"Лис","unread":%d,"last":"%s"}])", count, std::string(last)));
    };
    hear(with_unread(1, "Ты где?"));
    EXPECT_EQ(count("Ты где?"), 0) << "the badge tells what came before";
    hear(with_unread(2, "Я у колодца."));
    EXPECT_EQ(count("Я у колодца."), 1);
}

TEST_F(other_people, are_out_of_reach_without_a_connection) {
    auto* guard = screen->find<Control>("ConnectionGuard");
    ASSERT_TRUE(guard && !guard->visible());
    peer.answers = {ToldServer::cut};
    social->act("accept_friend", "9");
    settle();
    // A minute in which the action goes out again and again.
    EXPECT_EQ(count("Подтверждение не получено") + count("Подтверждение не получено"), 1);
    EXPECT_GT(heard("accept_friend").size(), 20u);
    EXPECT_TRUE(guard->visible());
    Event back;
    back.kind = Event::Kind::back;
    root().window().post(back);
    pass();
    EXPECT_TRUE(guard->visible());
    hear(answer());
    EXPECT_FALSE(guard->visible());
}

TEST_F(other_people, see_the_end_of_a_character_together_with_its_player) {
    hear(answer(R"(,"account":{"reset_at":1090,"admin_edit":false})"));
    const auto* countdown = screen->find<Label>("ResetCountdown");
    ASSERT_TRUE(countdown);
    EXPECT_EQ(countdown->text(), "Сброс персонажа через 01:30");
    pass(90);
    pass();
    EXPECT_EQ(countdown->text(), "Персонаж сбрасывается…");
    hear(answer(R"(,"account":{"reset_at":0,"admin_edit":true})"));
    EXPECT_FALSE(screen->find<Control>("ResetBanner")->visible());
    hear(answer(R"(,"account":{"reset_at":0,"admin_edit":false})"));
    EXPECT_FALSE(screen->find<Control>("AccountBanner"));
}

TEST_F(other_people, are_shown_as_there_only_while_they_are) {
    screen->select_tab("phone");
    dynamic_cast<landscape_phone*>(screen->page())->navigate("friends");
    hear(answer(R"(,"requests":[{"id":"4","name":"Ёж","incoming":true}],
        "friends":[{"id":"2","name":"Лис","online":true},{"id":"3","name":"Барсук","online":false}])"));
    pass();
    std::vector<std::string> lamps;
    eyes::each_seen(*screen->page(), [&](Control& control) {
        if (dynamic_cast<const online_dot*>(&control))
            lamps.push_back(control.tooltip());
    });
    EXPECT_EQ(lamps, (std::vector<std::string>{"В сети", "Не в сети"}));
}

TEST_F(other_people, write_to_each_other_without_losing_a_word) {
    constexpr const char* UNREAD = R"(,"self":{"id":"1"},"conversations":[{"id":"9","name":"Лис","unread":1}])";
    const auto with_thread = [](const char* messages) {
        return ToldServer::say(worded(R"({"social_revision":"t","social":{"server_time":1000,"self":{"id":"1"}},
            "thread":{"peer":{"id":"9"},"messages":[%s]}})",
                                      std::string(messages)));
    };
    constexpr const char* HELLO = R"({"sender":"9","at":84600,"text":"Ты где?"})";
    constexpr const char* BOTH =
        R"({"sender":"9","at":84600,"text":"Ты где?"},{"sender":"1","at":84660,"text":"Иду."})";
    screen->select_tab("phone");
    auto* phone = dynamic_cast<landscape_phone*>(screen->page());
    settle();
    peer.answers = {with_thread("")};
    phone->open_thread(read_json(R"({"id":"9","name":"Лис"})"));
    settle();
    pass();
    auto* draft = phone->find<TextEntry>("MessageDraft");
    ASSERT_TRUE(draft);
    draft->take_focus();
    draft->set_text("Иду.");

    // A look-up tells that something came; it is read at once.
    peer.answers = {answer(UNREAD), with_thread(HELLO)};
    social->refresh();
    ASSERT_TRUE(peer.until([&] { return read_texts(*phone).find("Ты где?") != std::string::npos; }));
    EXPECT_NE(read_texts(*phone).find("Лис · 23:30"), std::string::npos);
    EXPECT_TRUE(draft->has_focus());
    EXPECT_EQ(draft->text(), "Иду.");

    // The answer to something else may show the next letter first.
    const size_t read = heard("read").size();
    peer.answers = {answer(UNREAD), answer(UNREAD), with_thread(HELLO)};
    social->act("invite_group", "9");
    settle();
    social->refresh();
    ASSERT_TRUE(peer.until([&] { return heard("read").size() > read && !social->busy(); }));

    const auto post = [&] {
        const size_t before = heard("read").size();
        draft->submitted.emit(draft->text());
        return [this, before] { return heard("read").size() > before && !social->busy(); };
    };
    peer.answers = {answer(), with_thread(BOTH)};
    ASSERT_TRUE(peer.until(post()));
    EXPECT_EQ(draft->text(), "");
    draft->set_text(" А ты?");
    const auto answered = post();
    draft->set_text("А ты где?");
    ASSERT_TRUE(peer.until(answered));
    EXPECT_EQ(draft->text(), "А ты где?") << "he wrote on";
    EXPECT_EQ(texts("send"), (std::vector<std::string>{"Иду.", " А ты?"})) << "as he wrote it";
}

TEST_F(other_people, send_letters_that_are_read_taken_and_thrown_away) {
    const auto page_of = [](int offset, const char* letters, bool more) {
        return ToldServer::say(worded(R"({"social_revision":"m","social":{"server_time":1000},
            "mail":{"offset":%d,"more":%s,"letters":[%s]}})",
                                      offset, std::string(more ? "true" : "false"), std::string(letters)));
    };
    const auto done = [](const char* more) {
        return ToldServer::say(worded(R"({"social_revision":"m","social":{"server_time":1000}%s})", std::string(more)));
    };
    constexpr const char* PARCEL =
        R"({"id":"5","subject":"Посылка","body":"Лови.","seen":true,"at":900,"claimed":false,
            "item":{"definition_id":"stew","quantity":2}})";
    const auto shows = [&](const char* text) {
        return peer.until(
            [&] { return !social->busy() && read_texts(*screen->page()).find(text) != std::string::npos; });
    };
    peer.answers = {page_of(0, R"({"id":"9","subject":"Привет","body":"…","seen":true,"at":950,"item":null},
                                  {"id":"8","subject":"Новости","body":"…","seen":false,"at":940,"item":null})",
                            true),
                    page_of(30, PARCEL, false)};
    screen->select_tab("mail");
    ASSERT_TRUE(shows("Привет"));
    const auto press = [this](const char* caption) {
        const std::function<bool(Node&)> look = [&](Node& node) {
            auto* button = dynamic_cast<Button*>(&node);
            if (button && (button->text() == caption || button->name() == caption)) {
                EXPECT_TRUE(button->enabled()) << caption;
                button->click();
                return true;
            }
            return std::ranges::any_of(node.children(), [&](Node* child) { return look(*child); });
        };
        EXPECT_TRUE(look(*screen->page())) << caption;
    };
    const auto listed = [this](const char* letter) {
        const auto* row = screen->page()->find<Button>(letter);
        return row && row->visible_in_tree();
    };
    press("НЕПРОЧИТАННЫЕ");
    EXPECT_TRUE(listed("Letter_8") && !listed("Letter_9"));
    press("ВСЕ");
    EXPECT_TRUE(listed("Letter_8") && listed("Letter_9"));
    press("→");
    ASSERT_TRUE(shows("Посылка"));
    press("Letter_5");
    EXPECT_NE(read_texts(*screen->page()).find("От: Рынок Сектора"), std::string::npos);

    // There was no room for it; then there is.
    peer.answers = {ToldServer::say(R"({"error":"mail_inventory_full"})", 409), answer()};
    press("MailClaim");
    ASSERT_TRUE(shows("Недостаточно свободного веса"));
    peer.answers = {done(R"(,"inventory_changed":true)"), page_of(30, PARCEL, false)};
    press("MailClaim");
    ASSERT_TRUE(shows("Вложение получено. Все предметы теперь в инвентаре."));

    // The page that it stood on is gone with it.
    peer.answers = {done(R"(,"mail_deleted":1,"attachments_claimed":0)"), page_of(30, "", false),
                    page_of(0, R"({"id":"9","subject":"Привет","body":"…","seen":true,"at":950,"item":null})", false)};
    press("УДАЛИТЬ ВЫБРАННОЕ");
    ASSERT_TRUE(shows("Привет"));
    EXPECT_EQ(read_texts(*screen->page()).find("Входящих писем пока нет."), std::string::npos);
}

TEST_F(other_people, trade_only_what_both_have_looked_at) {
    const auto trade = [](int revision, const char* phase, const char* theirs, const char* mine = "") {
        return answer(worded(
            R"(,"trade":{"id":"5","self":"1","players":["2","1"],"phase":"%s","revision":%d,"ready":{"1":false,"2":true},
            "offers":{"1":{"rubles":20,"items":[%s],"display_items":[%s]},"2":{"rubles":0,"items":[],"display_items":[%s]}},
            "actors":{"1":{"name":"Волк"},"2":{"name":"Лис"}},"balance":900,"server_time":1000,"deadline":1004,
            "inventory":[{"instance_id":"b","definition_id":"bread","quantity":4}]})",
            std::string(phase), revision, std::string(mine), std::string(mine), std::string(theirs)));
    };
    hear(trade(3, "offer", R"({"instance_id":"r","definition_id":"sks"})"));
    auto* confirm = screen->find<Button>("TradeConfirm");
    ASSERT_TRUE(confirm && confirm->enabled());
    // Nobody agrees to what would make his profile unreadable.
    hear(trade(4, "offer", R"({"instance_id":"r","definition_id":"of_tomorrow"})"));
    pass(1.1);
    settle();
    EXPECT_FALSE(confirm->enabled());
    // The rifle is taken back at the last moment.
    hear(trade(5, "offer", ""));
    EXPECT_FALSE(confirm->enabled());
    pass(1.1);
    settle();
    EXPECT_TRUE(confirm->enabled());
    confirm->click();
    settle();
    ASSERT_EQ(texts("trade_confirm"), std::vector<std::string>{R"({"revision":5})"});

    screen->find<Button>("TradeAdd")->click();
    pass();
    screen->find<Button>("Offer_b")->click();
    screen->find<NumberField>("Count_b")->set_text("3");
    screen->find<Button>("PickerConfirm")->click();
    settle();
    EXPECT_EQ(texts("trade_offer"),
              std::vector<std::string>{R"({"revision":5,"items":[{"instance_id":"b","quantity":3}],"rubles":20})"});
    pass();
    EXPECT_FALSE(screen->find<Control>("TradePicker"));
    // The bread comes back, and the money stays.
    hear(trade(6, "offer", "", R"({"instance_id":"b","definition_id":"bread","quantity":3})"));
    find_button(*screen->find("TradeView"), "×")->click();
    settle();
    EXPECT_EQ(texts("trade_offer").back(), R"({"revision":6,"items":[],"rubles":20})");

    screen->find<Button>("TradeAdd")->click();
    pass();
    hear(trade(7, "countdown", ""));
    pass();
    EXPECT_FALSE(screen->find<Control>("TradePicker"));
    EXPECT_TRUE(screen->find<Control>("TradeCountdown")->visible());
    Event back;
    back.kind = Event::Kind::back;
    root().window().post(back);
    pass();
    settle();
    EXPECT_EQ(heard("trade_cancel").size(), 1u);
    EXPECT_TRUE(screen->find<Control>("TradeView")) << "until the server has ended it";
    hear(answer());
    pass();
    EXPECT_FALSE(screen->find<Control>("TradeView"));
}

TEST_F(other_people, are_told_whether_one_comes_until_they_know) {
    const auto match = [](const char* id, const char* ready) {
        return answer(worded(R"(,"arena":{"match":{"id":"%s","mode":"duel","self":"1","ready":[%s],"expires":1020,
            "server_time":1000,"cards":[{"id":"1","name":"Лис"},{"id":"2","name":"Щ"}]}})",
                             std::string(id), std::string(ready)));
    };
    hear(match("5", ""));
    auto* accept = screen->find<Button>("ArenaAccept");
    ASSERT_TRUE(accept);
    // The server refuses, and nothing has changed: he can say it again.
    peer.answers = {ToldServer::say(R"({"error":"server_busy"})", 409)};
    accept->click();
    EXPECT_FALSE(accept->enabled());
    settle();
    pass();
    EXPECT_TRUE(accept->enabled());
    EXPECT_EQ(accept->text(), "ПРИНЯТЬ");
    // A finger that came down on one match says nothing to the next.
    accept->went_down.emit();
    hear(match("6", ""));
    accept->pressed.emit();
    settle();
    EXPECT_EQ(heard("arena_accept").size(), 1u);
    hear(match("6", R"("1")"));
    EXPECT_EQ(accept->text(), "ГОТОВ");
    hear(answer());
    EXPECT_FALSE(screen->find<Control>("ArenaConfirm"));
}

TEST_F(other_people, are_beaten_once_a_fight) {
    struct Case {
        const char* result;
        // What the window says, and what it doesn't.
        const char* told;
        const char* silent;
    };
    const Case cases[] = {
        {R"("id":"1","won":true,"tokens":7,"opponent":"Лис","reason":"surrender")", "Соперник: Лис · Сдался", "Вы"},
        {R"("id":"2","opponent":"Лис","reason":"left","counted":false,"penalty":true)", "поиск закрыт", "не засчитан"},
        {R"("id":"3","opponent":"Лис","counted":false)", "не засчитан", "Рейтинг"},
        {R"("id":"4","draw":true,"counted":false,"mode":"ranked")", "НИЧЬЯ", "не засчитан"},
        {R"("id":"5","mode":"ranked","rating":1100,"change":-20,"rank":3,"rank_before":4)", "(-20)", "+"},
    };
    for (const Case& one : cases) {
        const auto result = answer(worded(R"(,"arena":{"result":{%s}})", std::string(one.result)));
        hear(result);
        auto* window = screen->find<Control>("ArenaResult");
        ASSERT_TRUE(window) << one.result;
        screen->notifications->push("Барахолка", "Продан рюкзак.", "✓");
        for (int i = 0; i < 20; i++)
            pass(0.1);
        EXPECT_EQ(told(), "") << "Beneath the result nobody sees it";
        const std::string said = read_texts(*window);
        EXPECT_NE(said.find(one.told), std::string::npos) << said;
        EXPECT_EQ(said.find(one.silent), std::string::npos) << said;
        window->find<Button>("ArenaResultClose")->click();
        hear(result);
        EXPECT_FALSE(screen->find<Control>("ArenaResult")) << "he has read it";
        for (int i = 0; i < 20; i++)
            pass(0.1);
        EXPECT_NE(told(), "");
        for (int i = 0; i < 100; i++)
            pass(0.1);
    }
}
