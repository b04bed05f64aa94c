// Others who stand in the same street.
#include <set>

#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/pad.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Retro/Figures/retro_appearance.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tests/Systems/Field/played_field.h"
#include "Tests/read_json.h"

namespace {

class people : public PlayedField {
protected:
    const RemotePlayer* find(std::string_view name) const {
        const auto& all = page->canvas->remote_players;
        const auto known = std::ranges::find(all, name, &RemotePlayer::name);
        return known == all.end() ? nullptr : &*known;
    }
};

}

TEST_F(people, are_seen_where_they_go_and_gone_when_they_leave) {
    const std::string other = game.play("Сосед");
    begin("Свидетель");
    ASSERT_TRUE(play_until([&] { return find("Сосед"); }));
    const Point before = find("Сосед")->point;
    const Value steps = Value::list({Value::list({6, 1.0, false})});
    game.command(other, "travel", "cordon_move",
                 Value::record(
                     {{"seq", 1}, {"steps", steps}, {"fire", false}, {"facing", 6}, {"aim", 0.0}, {"running", false}}));
    ASSERT_TRUE(play_until([&] { return find("Сосед") && find("Сосед")->point.x > before.x + 100; }));
    // He goes through a door.
    const Value inside = read_json(R"({"player": "Сосед", "set": [[["travel", "cordon", "room"], "shop"],
                                                                 [["travel", "cordon", "point"], [340, 383]]]})");
    ASSERT_FALSE(game.server->arrange(inside).is_null());
    EXPECT_TRUE(play_until([&] { return !find("Сосед"); }));
}

TEST_F(people, are_seen_in_what_they_put_on_and_never_half_dressed) {
    const std::string other = game.play("Сосед");
    begin("Свидетель");
    const auto seen = [&] {
        const RemotePlayer* him = find("Сосед");
        const RetroActor* actor = him ? page->retro->person_actor(him->model) : nullptr;
        return actor ? actor->sprite_key : "";
    };
    ASSERT_TRUE(play_until([&] { return seen().starts_with("gear/"); }));
    const std::string before = seen();
    std::set<std::string> looks;
    watch = [&] { looks.insert(seen()); };
    ASSERT_EQ(game.command(other, "inventory", "unequip", Value::record({{"slot_id", "chest"}})).status, 200);
    ASSERT_TRUE(play_until([&] { return seen() != before; }));
    play_on(0.5);
    ASSERT_TRUE(find("Сосед"));
    const std::string undressed = seen();
    EXPECT_EQ(looks, (std::set{before, retro_appearance::key_of(find("Сосед")->equipment, find("Сосед")->weapon)}));

    // He draws an axe, dies with it and gets up again.
    const auto change = [&](const char* wishes) {
        Value all = read_json(wishes);
        all.set("player", "Сосед");
        return game.server->arrange(all)["profile"];
    };
    const Value axe = rows::find(change(R"({"give": {"fire_axe": 1}, "set": [[["level"], 30]]})")["inventory"],
                                 "definition_id", "fire_axe");
    game.command(other, "inventory", "equip",
                 Value::record({{"slot_id", "melee"}, {"instance_id", axe["instance_id"]}}));
    game.command(other, "travel", "cordon_weapon", Value::record({{"slot", "melee"}}));
    ASSERT_TRUE(play_until([&] { return seen().ends_with("|fire_axe"); }));
    const std::string armed = seen();
    for (const char* health : {R"({"set": [[["health"], 0]]})", R"({"set": [[["health"], 50]]})"}) {
        const double wanted = change(health)["health"].real();
        ASSERT_TRUE(play_until([&] { return find("Сосед") && find("Сосед")->health == wanted; }));
        play_on(1);
    }
    EXPECT_EQ(looks, (std::set{before, undressed, armed}));
}

TEST_F(people, are_spoken_to_when_one_looks_at_them) {
    const std::string other = game.play("Сосед");
    begin("Свидетель");
    ASSERT_TRUE(play_until([&] { return find("Сосед"); }));
    const Point here = page->canvas->point, there = here + Point{60, 0};
    const Value place = Value::list({Value::list({"travel", "cordon", "point"}), to_value(there)});
    ASSERT_FALSE(game.server->arrange(Value::record({{"player", "Сосед"}, {"set", Value::list({place})}})).is_null());
    ASSERT_TRUE(play_until([&] { return find("Сосед")->point.distance(there) < 5; }));
    watch = [&] { look_at(here - Point{60, 0}); };
    play_on(1);
    EXPECT_NE(page->interact->text(), "Сосед") << "behind his back";
    watch = [&] { look_at(there); };
    ASSERT_TRUE(play_until([&] { return page->interact->text() == "Сосед"; }));
    watch = [] {};
    tap("interact");
    ASSERT_TRUE(play_until([&] { return page->find<Control>("PlayerMenu"); }));
    picture("player_menu");
    const Point button = see("Добавить в друзья")->window_area().center();
    press("Добавить в друзья");
    root().window().post({.kind = Event::Kind::press, .place = button});
    play_on(0.03);
    EXPECT_FALSE(page->trigger->held) << "he only clicked twice";
    root().window().post({.kind = Event::Kind::release, .place = button});
    const auto asked = [&] { return game.ask("/v1/social?after=0", {}, other).body["social"]["requests"]; };
    EXPECT_TRUE(play_until([&] { return !asked().empty(); }));
    EXPECT_EQ(asked()[0]["name"].text(), "Свидетель");
    EXPECT_FALSE(page->find<Control>("PlayerMenu"));
}

TEST_F(people, leave_paper_bags_whose_things_go_to_who_takes_them) {
    const std::string other = game.play("Растеряха");
    const Value lost = game.server->arrange(
        Value::record({{"player", "Растеряха"}, {"give", Value::record({{"stew", 2}})}}))["profile"];
    const Value stew = rows::find(lost["inventory"], "definition_id", "stew");
    begin("Находчивый");
    const auto owned = [this] { return rows::owned(page->profile["inventory"], "stew"); };
    const int64_t before = owned();
    // Newcomers begin a few steps apart.
    game.server->arrange(Value::record(
        {{"player", "Растеряха"},
         {"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), field()["point"]})})}}));
    game.command(other, "inventory", "discard",
                 Value::record({{"instance_id", stew["instance_id"]}, {"slot_id", "2"}}));
    ASSERT_TRUE(play_until([this] { return !auth->social->snapshot()["ground_bags"].empty(); }));
    use("Пакет с вещами");
    picture("paper_bag");
    press("ЗАБРАТЬ ВСЁ");
    EXPECT_TRUE(play_until([&] { return owned() == before + 2; }));
    EXPECT_TRUE(play_until([&] { return !page->find<Control>("GroundBag"); }));
}
