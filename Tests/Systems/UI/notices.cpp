// What the game tells the player by itself, on the test's clock.
#include "Data/Models/world_clock.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/button.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Quests/quest_tracker.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/hover_hint.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/picture_adjust.h"
#include "Systems/UI/ping_counter.h"
#include "Systems/UI/premium_info.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

// Each test gets a tree with the field theme and a single toast node. Time moves when a test
// passes frames, so it can say to a fraction of a second what is on screen.
class notices : public Screened {
protected:
    notices() {
        root().set_theme(FieldTheme::create());
        toasts = root().add<event_toasts>();
    }
    void wait(double seconds) {
        // Time goes by in frames of at most 0.05 seconds: 0.12 seconds are passed as 0.05, 0.05
        // and 0.02. Without the 1e-9, a rounding remainder could cost one more, nearly empty
        // frame.
        for (double end = Clock::now() + seconds; Clock::now() < end - 1e-9;)
            pass(std::min(0.05, end - Clock::now()));
    }
    std::string shown() { return read_texts(*toasts); }
    // Everything that appears until nothing is left, one after another.
    std::vector<std::string> all_shown() {
        std::vector<std::string> all;
        // Any text on screen sets the count back, so the loop ends after about 2.5 seconds of
        // silence. That has to stay longer than the pause of about one second between two toasts,
        // or the list would break off after the first.
        for (double quiet = 0; quiet < 2.5; quiet += 0.1) {
            pass(0.1);
            const std::string now = shown();
            // A toast stays for many of these steps, so the same text is taken once until another
            // one follows it.
            if (!now.empty() && (all.empty() || now != all.back()))
                all.push_back(now);
            if (!now.empty())
                quiet = 0;
        }
        return all;
    }

    event_toasts* toasts;
};

// The two profiles differ in many places at once, and each difference has its toast. Amounts are
// differences too: three stews pending before and one after give ×2, and water_delivered going
// from 1 to 3 gives two bottles. The sixth branch makes winter_near ready to hand in.
TEST_F(notices, tell_all_that_a_profile_brings_in_its_order) {
    const Value before = read_json(R"({
        "level": 4, "achievements": {"earned": {"kills_1": 5}},
        "field_record": {"entries": ["enemy:wild_dog"]}, "radio": {"repaired": []},
        "campaign": {"quests": {"winter_near": {"stage": 0}, "ash_mail": {"stage": 1}}},
        "inventory": [{"definition_id": "branches", "quantity": 5}],
        "workshop": {"pending": [{"id": "stew", "count": 3}, {"id": "matches", "count": 1}], "learned": ["a"], "camps": [],
                     "water_delivered": 1, "cooked_delivered": 0, "job": {"phase": "working"}},
        "world_event_seq": 7, "item_event_seq": 3, "adventure": {"quest_state": "active"},
        "travel": {"discovered_regions": ["razdolye"]}})");
    // Some changes bring no toast: the matches leave the pending list without turning up in the
    // inventory, history:origin isn't listed among the new items, and world event 7 was already
    // counted by the old world_event_seq.
    const Value after = read_json(R"({
        "level": 5, "achievements": {"earned": {"kills_1": 5, "kills_2": 6, "criticals_1": 6}},
        "field_record": {"entries": ["enemy:wild_dog", "history:origin", "item:stew", "item:bandage"]}, "radio": {"repaired": ["tower_topi"]},
        "campaign": {"quests": {"winter_near": {"stage": 0}, "ash_mail": {"stage": 1, "done": true}}},
        "inventory": [{"definition_id": "branches", "quantity": 6}, {"definition_id": "stew", "quantity": 2}],
        "workshop": {"pending": [{"id": "stew", "count": 1}], "learned": ["a", "b"], "camps": [{"id": "c"}],
                     "water_delivered": 3, "cooked_delivered": 2, "boiled_total": 1, "job": {"phase": "ready"}},
        "world_event_seq": 8, "item_event_seq": 4, "world_events": [{"seq": 7, "boss_name": "Старый"}, {"seq": 8, "boss_name": "Комбайн «Колос»", "player_name": "[color=red]"}],
        "item_events": [{"seq": 4, "slot": "feet", "definition_id": "galoshes"}], "adventure": {"quest_state": "ready"},
        "travel": {"discovered_regions": ["razdolye", "kolos", "tower_topi", "topi"]}})");
    toasts->observe(before, after);
    // The player's name keeps its square brackets as plain text, and the quotation marks within
    // the boss's name become the inner kind, because the sentence puts its own around them.
    // criticals_1 is told before kills_2, although the JSON has them the other way round.
    const std::vector<std::string> expected = {
        "НОВЫЙ УРОВЕНЬ\n",
        "ДОСТИЖЕНИЕ ПОЛУЧЕНО\nПрямо в лампочку\nНанесите 25 критических ударов.\n25 / 25\n",
        "ДОСТИЖЕНИЕ ПОЛУЧЕНО\nСанитар Сектора\nПобедите 100 врагов.\n100 / 100\n",
        "+\nНайден новый предмет\nБанка тушёнки · Запись добавлена!\nСтерильный бинт · Запись добавлена!\n",
        "⌖\nВышка восстановлена · 1 / 4\nГеопозиционирование работает. Область открыта на карте.\n",
        "✓\nЗадание «Зима близко»\n✓ Сухие ветки · 6/6\nМожно сдать\n",
        "✓\nЗадание «Пепельная почта» выполнено\nНаграда получена.\n",
        "✓\nВыдано из ожидающих наград\nБанка тушёнки ×2\nВ рюкзаке освободилось место.\n",
        "+\nСхема изучена\nНовый рецепт появился в разделе крафта.\n",
        "⌖\nЛагерь разбит\nНа карте появилась точка лагеря. Войдите в его круг, чтобы разжечь костёр.\n",
        "✓\nДобавлено в инвентарь\nБутылка чистой воды ×2\n",
        "✓\nЕда готова\nГотовая еда ×2 добавлена в рюкзак.\n",
        "✓\nВода прокипячена\nЧистая вода готова · ёмкостей: 1. При полном рюкзаке она ожидает свободного места.\n",
        "✓\nКрафт завершён\nГотовый предмет ждёт свободного места.\n",
        "★\nМировой босс повержен\nМировой босс «Комбайн „Колос“» был убит игроком «[color=red]».\n",
        "!\nБотинки уничтожены\nГалоши · сохранено в рюкзаке для ремонта\n",
        "✓\nРюкзак Бекена\nВыполнено\n",
        "!\nОбнаружен мировой босс\nПоле «Колоса»\n",
        "⌖\nВышка «Топи»\nРегион открыт\n",
        "⌖\nБолота «Топи»\nРегион открыт\n",
    };
    EXPECT_EQ(all_shown(), expected);

    // Neither the same again, nor what a newcomer has, is news.
    toasts->observe(after, after);
    // An empty profile before means that there is nothing to compare with. In the next pair
    // kills_2 is new, but the level and kills_1 are gone from the later profile, and nothing is
    // told there either.
    toasts->observe({}, after);
    toasts->observe(before, read_json(R"({"achievements": {"earned": {"kills_2": 6}}})"));
    EXPECT_EQ(all_shown(), std::vector<std::string>());

    // A full backpack.
    toasts->observe(read_json(R"({"campaign": {"quests": {"ash_mail": {"stage": 1}}}})"),
                    read_json(R"({"campaign": {"quests": {"ash_mail": {"stage": 1, "done": true}}},
                        "workshop": {"pending": [{"id": "stew", "count": 1}]}})"));
    // The stew that is pending afterwards is what adds the second sentence; the same quest had the
    // first one alone in the long list above.
    EXPECT_EQ(all_shown(),
              (std::vector<std::string>{
                  "✓\nЗадание «Пепельная почта» выполнено\nНаграда получена. Что не поместилось, ждёт места в "
                  "рюкзаке.\n"}));
}

TEST_F(notices, toasts_wait_for_each_other_and_invitations_come_first) {
    // "Да" adds 1 and "Нет" adds 10, so the final 10 means one "Нет" and no "Да".
    int answers = 0;
    toasts->push("Первый", "", "✓");
    toasts->push("Второй", std::string(1000, 'a'), "✓");
    // Both invitations overtake "Второй", which was pushed before them, but not "Первый", which is
    // in view first. Between themselves the one pushed last is shown first.
    toasts->push_actions("Поздний", "", {{"Да", [&] { answers++; }}, {"Нет", [&] { answers += 10; }}});
    toasts->push_actions("Ранний", "", {});
    // So long nothing, then so long that toast.
    const auto expect = [&](const char* heading, double pause, double seconds) {
        // Measures the gap before a toast and then its time in view. The limits of 5 and 20
        // seconds end the loops if a toast fails to come or to go. Both times are found in steps
        // of 0.05, hence the tolerance of 0.11, a little over two steps.
        const double before = Clock::now();
        while (shown().empty() && Clock::now() < before + 5)
            wait(0.05);
        EXPECT_TRUE(text::holds(shown(), heading)) << shown();
        const double begin = Clock::now();
        while (!shown().empty() && Clock::now() < begin + 20) {
            wait(0.05);
            // "Нет" is tried first in every step. Once it is answered, no further click may count,
            // and the toast is still expected to last as long as one without buttons.
            for (const char* answer : {"Нет", "Да"})
                if (const Button* button = find_button(*toasts, answer); button && button->visible_in_tree())
                    click(button->window_area().center());
        }
        EXPECT_NEAR(begin - before, pause, 0.11) << heading;
        EXPECT_NEAR(Clock::now() - begin, seconds, 0.11) << heading;
    };
    // Added to the reading time: a short toast is expected for 5.59 seconds in all, and the one
    // with a thousand letters for 14.59.
    constexpr double MOTION = 0.34 + 0.25;
    expect("Первый", 0, 5 + MOTION);
    expect("Ранний", 1, 5 + MOTION);
    expect("Поздний", 1, 5 + MOTION);
    expect("Второй", 1, 14 + MOTION);
    EXPECT_EQ(answers, 10);
}

TEST_F(notices, warn_before_all_else_or_not_at_all) {
    toasts->push("Первый", "", "✓");
    toasts->push("Второй", "", "✓");
    // The warning passes "Второй" in the queue but lets "Первый" finish. After three seconds it is
    // still waiting, so the second warning under the same heading takes its place and the dog is
    // never mentioned.
    toasts->push_at_once("Группа", "Слева собака.", "!");
    wait(3);
    toasts->push_at_once("Группа", "Сзади кабан.", "!");
    EXPECT_EQ(all_shown(), (std::vector<std::string>{"✓\nПервый\n\n", "!\nГруппа\nСзади кабан.\n", "✓\nВторой\n\n"}));
}

TEST_F(notices, leave_out_what_a_quest_wanted_before_it_was_finished) {
    const auto with = [](const char* quest, int branches) {
        // QUEST and COUNT are placeholders filled in as text, so the quest has to be passed as
        // JSON.
        return read_json(text::replace(text::replace(R"({"campaign": {"quests": {"winter_near": QUEST}},
                              "inventory": [{"definition_id": "branches", "quantity": COUNT}]})",
                                                     "QUEST", quest),
                                       "COUNT", std::to_string(branches)));
    };
    // The quest wants six branches, so going from five to six makes it ready to hand in.
    const Value taken = with(R"({"stage": 0})", 5), ready = with(R"({"stage": 0})", 6);
    toasts->push("Первый", "", "✓");
    toasts->observe(taken, ready);
    // The toast about the branches is still behind "Первый" when the quest is finished. It would
    // be out of date by its turn, so it is dropped and the completion alone remains.
    toasts->observe(ready, with(R"({"stage": 0, "done": true})", 1));
    EXPECT_EQ(all_shown(),
              (std::vector<std::string>{"✓\nПервый\n\n", "✓\nЗадание «Зима близко» выполнено\nНаграда получена.\n"}));
}

// Its notice puts everything off; what it interrupted begins anew.
TEST_F(notices, a_new_level_waits_for_nobody) {
    const auto level = [](int level) { return Value::record({{"level", level}}); };
    toasts->push("Первый", "", "✓");
    toasts->push("Второй", "", "✓");
    // "Первый" is now four seconds into its five.
    wait(4);
    toasts->observe(level(4), level(5));
    wait(0.3);
    EXPECT_EQ(shown(), "НОВЫЙ УРОВЕНЬ\n");
    wait(2);
    // Level 6 comes 2.3 seconds into the notice for level 5. The text is still there 3.4 seconds
    // later and gone after another 0.9. "Первый" follows directly, so the two levels don't queue
    // up two notices.
    toasts->observe(level(5), level(6));
    wait(3.4);
    EXPECT_EQ(shown(), "НОВЫЙ УРОВЕНЬ\n");
    wait(0.9);
    EXPECT_EQ(shown(), "");
    wait(0.4);
    EXPECT_EQ(shown(), "✓\nПервый\n\n");
    // "Первый" had four seconds before the interruption and still gets its full time again; with
    // the one second left to it, it would be gone by now.
    wait(5.3);
    EXPECT_EQ(shown(), "✓\nПервый\n\n");
    wait(1.5);
    EXPECT_EQ(shown(), "✓\nВторой\n\n");
}

TEST_F(notices, a_finger_on_a_long_text_holds_the_time) {
    std::string text;
    // The text has to be long, because a short toast lets touches through, as the end of this test
    // shows.
    for (int i = 0; i < 60; i++)
        text += "Тишина в эфире. ";
    // Fills the whole root, so a press that the toast doesn't take for itself is counted here.
    auto* beneath = root().add<Button>();
    beneath->fill_parent();
    int presses = 0;
    beneath->pressed.connect(beneath, [&] { presses++; });
    toasts->push("Связь сектора", text, "!");
    wait(1);
    const Point place = static_cast<Control*>(toasts->children()[0])->window_area().center();
    // The hold has to end both when the finger is lifted and when the system takes the touch away.
    for (const Event::Kind end : {Event::Kind::release, Event::Kind::cancel}) {
        event(Event::Kind::press, place, 1);
        // Longer than even a long toast lasts by itself, so it is the finger that keeps it in
        // view.
        wait(20);
        EXPECT_TRUE(shown().starts_with("!\nСвязь"));
        event(end, place, 1);
        wait(6);
        EXPECT_TRUE(shown().starts_with("!\nСвязь"));
    }
    EXPECT_EQ(presses, 0);
    // Nine seconds after the last touch the toast is gone, while after six it was still there:
    // letting go leaves some time to read on, but not without end.
    wait(3);
    EXPECT_EQ(shown(), "");
    // A short one is only in sight.
    toasts->push("Связь сектора", "Есть.", "!");
    wait(1);
    // The height is read again, since a short toast has its centre elsewhere. The press goes
    // through it to the button beneath.
    click({place.x, static_cast<Control*>(toasts->children()[0])->window_area().center().y});
    EXPECT_EQ(presses, 1);
}

TEST_F(notices, the_field_makes_room_for_the_corner) {
    // Writes down the corner's lower edge at each call, so the test can check both the values and
    // how often listeners are called.
    struct Title : Node, notification_layout::Listener {
        // Listeners are found through this group; a node that only derives from Listener wouldn't
        // be told.
        Title() { join_group(notification_layout::LISTENERS); }
        void notification_corner_changed() override { heard.push_back(notification_layout::corner_bottom()); }
        std::vector<double> heard;
    };
    auto* title = root().add<Title>();
    auto* field = root().add<field_hud>();
    field->fill_parent();
    field->hang<Control>(field_hud::TITLE);
    auto* quests = field->hang<quest_tracker>(field_hud::QUESTS);
    quests->set_visible(true);
    wait(0.1);
    const double usual = quests->window_area().y;
    toasts->push("Первый", "", "✓");
    wait(1);
    // While the toast is in view the quests have to start below it, and once it is gone they
    // return to exactly the height they had.
    EXPECT_GT(quests->window_area().y, notification_layout::corner_bottom());
    wait(7);
    EXPECT_EQ(quests->window_area().y, usual);
    // One call when the toast takes the corner and one when it leaves, where -1 stands for an
    // empty corner. Calls in every frame would make the list longer.
    ASSERT_EQ(title->heard.size(), 2u);
    EXPECT_GT(title->heard[0], 60);
    EXPECT_EQ(title->heard[1], -1);
    // A window at that edge keeps its heading and its buttons.
    toasts->push("Второй", "", "✓");
    wait(1);
    // A window covers the left 400 units, and the toast in view has to move beside it.
    notification_layout::cover_left("bag", 400);
    wait(0.1);
    EXPECT_GT(static_cast<Control*>(toasts->children()[0])->window_area().x, 400);
    // The width is registered by name and not with a node of this tree, so it is taken back here
    // lest it push aside the toasts of later tests.
    notification_layout::cover_left("bag", 0);
}

TEST_F(notices, hints_open_beside_a_resting_mouse) {
    auto* hints = root().add<hover_hint>();
    const auto rest = [&](Point place, double seconds) {
        event(Event::Kind::move, place);
        wait(seconds);
        return read_texts(*hints);
    };
    auto* page = root().add<Panel>();
    page->fill_parent();
    page->set_tooltip(" Волчья балка ");
    // The hint needs more than 0.45 seconds of rest. The five units to the next place don't start
    // the count again, so after 0.6 seconds in all it is open, with the blanks around its text
    // trimmed.
    EXPECT_EQ(rest({200, 200}, 0.45), "");
    EXPECT_EQ(rest({205, 200}, 0.15), "Волчья балка\n");
    // An open hint survives a move within the same control.
    EXPECT_EQ(rest({300, 200}, 0.1), "Волчья балка\n");
    // A press closes the hint and keeps it closed, however long the mouse then rests with the
    // button down.
    event(Event::Kind::press, {300, 200});
    wait(1);
    EXPECT_EQ(read_texts(*hints), "");
    event(Event::Kind::release, {300, 200});
    EXPECT_EQ(rest({300, 200}, 0.4), "");
    // Six units are too much for a resting mouse: the count starts again, so 0.4 and 0.4 seconds
    // don't add up to a hint, while five units above did no harm.
    EXPECT_EQ(rest({306, 200}, 0.4), "");

    // Whole, whatever its length and wherever the mouse is.
    std::string text;
    for (int i = 0; i < 30; i++)
        text += "Осторожно, волки. ";
    page->set_tooltip(text);
    // The mouse stands two units from each corner of the 1600 by 900 window, so the hint has to
    // open towards a different side each time. It keeps four units from the edges, stays clear of
    // the mouse and wraps its long text below a width of 560.
    for (const Point place : {Point{2, 2}, {1598, 2}, {2, 898}, {1598, 898}}) {
        rest(place, 0.7);
        const Rect area = static_cast<Control*>(hints->children()[0])->window_area();
        EXPECT_TRUE(root().inside().grown(-4).holds(area)) << place.x << " " << place.y;
        EXPECT_FALSE(area.holds(place));
        EXPECT_LT(area.width, 560);
    }
}

TEST_F(notices, premium_time_runs_while_the_player_reads) {
    auto* name = root().add(FieldTheme::label("Волк"));
    // Near the right edge, so that a panel simply put at the name's left side could stick out of
    // the window.
    name->put({1500, 500, 80, 40});
    const Value profile = read_json(R"({"id": "wolf", "travel": {"updated_at": 1000}, "premium_until": 1061})");
    // Tells the clock that it is now 1000 for the server, which leaves 61 seconds until 1061. This
    // comes first because the panel counts against that clock.
    world_clock::observe(profile);
    auto* info = root().add<premium_info>(profile, name);
    wait(0.5);
    // The rest is rounded up: after half a second 60.5 are left and 61 are shown, after one and a
    // half 59.5 and 60.
    EXPECT_NE(read_texts(*info).find("Осталось 00 ч. 01 мин. 01 с."), std::string::npos);
    wait(1);
    EXPECT_NE(read_texts(*info).find("Осталось 00 ч. 01 мин. 00 с."), std::string::npos);
    // It takes the room that there is below the name, and a press beside it closes it.
    const Rect area = info->children()[0]->find<Control>("ClosePremiumInfo")->window_area();
    EXPECT_LE(area.bottom(), 900);
    EXPECT_LE(area.right(), 1600);
    click({100, 100});
    EXPECT_FALSE(root().find<Button>("ClosePremiumInfo"));
}

TEST_F(notices, the_counters_follow_the_settings) {
    const UserFolder folder;
    const auto count = [this](bool wanted) {
        runtime_settings::save_setting("show_fps", wanted);
        runtime_settings::apply();
        pass();
        // Thirty frames within half a second are 60 in a second, which is what the counter has to
        // say.
        for (int i = 0; i < 30; i++)
            pass(0.5 / 30);
        return read_texts(root());
    };
    EXPECT_EQ(count(false), "");
    EXPECT_EQ(count(true), "60 FPS\n");
    // Switching on what is already on must not add a second counter, which would show as a second
    // line.
    EXPECT_EQ(count(true), "60 FPS\n");
    EXPECT_EQ(count(false), "");
}

TEST(ping_counter, tells_how_well_the_server_answers) {
    struct Case {
        int milliseconds;
        int losses;
        ping_counter::State state;
    };
    // The worse of the two measures decides. 120 ms or one loss is slow, 250 ms or two losses are
    // bad, and a time of -1 means idle whatever the losses are.
    for (const Case& c : {Case{-1, 5, ping_counter::IDLE},
                          {119, 0, ping_counter::GOOD},
                          {120, 0, ping_counter::SLOW},
                          {5, 1, ping_counter::SLOW},
                          {249, 1, ping_counter::SLOW},
                          {250, 0, ping_counter::BAD},
                          {5, 2, ping_counter::BAD}})
        EXPECT_EQ(ping_counter::state(c.milliseconds, c.losses), c.state) << c.milliseconds << " " << c.losses;
}

TEST_F(notices, the_picture_follows_the_players_settings) {
    const UserFolder folder;
    root().add<Shade>(Colour{0.8f, 0.4f, 0.2f})->fill_parent();
    picture_adjust::install();
    // Installing again must not lay a second filter over the first, which would change the colours
    // below twice.
    picture_adjust::install();
    auto* filter = root().find<picture_adjust>("PictureAdjust");
    const auto pixel = [&](double brightness, double contrast, double saturation) {
        runtime_settings::save_setting("picture_brightness", brightness);
        runtime_settings::save_setting("picture_contrast", contrast);
        runtime_settings::save_setting("picture_saturation", saturation);
        pass();
        return root().image().at(800, 600);
    };
    // So close to the neutral 1 the filter hides itself, and the colour arrives as drawn: 0.8 ×
    // 255 = 204.
    EXPECT_EQ(pixel(1.0005, 1, 1), (Pixel{204, 102, 51, 255}));
    EXPECT_FALSE(filter->visible());
    // 0.8 0.4 0.2 × 1.1, drawn to 0.5 by 0.8, then to their luma by half.
    const Pixel worn = pixel(1.1, 0.8, 0.5);
    // Brightness and contrast make 0.804, 0.452 and 0.276. With the weights 0.299, 0.587 and 0.114
    // their luma is about 0.537, and halfway to it lie 0.671, 0.495 and 0.407, or about 171, 126
    // and 104.
    EXPECT_NEAR(worn.r, 170, 1);
    EXPECT_NEAR(worn.g, 126, 1);
    EXPECT_NEAR(worn.b, 103, 1);
}

}
