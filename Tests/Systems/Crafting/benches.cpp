// The work bench's page against the server: what it says of a job is what the job then takes, and how often it
// succeeds.
#include <algorithm>
#include <cmath>

#include "Data/Models/bench_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/confirm_window.h"
#include "Systems/Crafting/bench_stock.h"
#include "Systems/Crafting/landscape_bench.h"
#include "Systems/Crafting/landscape_craft.h"
#include "Systems/UI/soft_controls.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/craftsman.h"

namespace {

enum class Tools { good, poor, none };

// Everything that the bench may be asked for, and such tools.
Value equipped(const std::string& profession, int64_t level, Tools tools) {
    Value profile = craftsman::make(profession, level);
    for (const Value& item : item_catalog::all_items().items()) {
        const std::string id = item["id"].text();
        const int64_t tier = item["tool"]["tier"].whole();
        const bool fits = item["tool"]["profession"].view() == profession &&
                          (tools == Tools::good || (tools == Tools::poor && tier == 1));
        if (fits || item.has("shard") || item.has("cell") || bench_model::upgradable(profession, item))
            craftsman::give(profile, id);
    }
    // One stone of each facet count.
    for (int64_t facets = 2; facets <= bench_model::rules(profession)["max_facets"].whole(); facets++) {
        craftsman::give(profile, "cell_ruby_" + std::to_string(1 + facets % 3));
        profile.set({"inventory", profile["inventory"].size() - 1, "facets"}, facets);
    }
    for (const Value& recipe : profession_model::recipes_of(profession).items()) {
        const Value variants = recipe["variants"].empty() ? Value::list({recipe}) : recipe["variants"];
        for (const Value& variant : variants.items())
            for (const Entry& material : variant["ingredients"].entries())
                craftsman::give(profile, std::string(material.name()), material.value.whole());
    }
    for (const char* material : {"cloth", "polished_glass", "wiring", "microchip", "gun_parts", "metal_plate",
                                 "leather", "chemicals", "insulating_tape"})
        craftsman::give(profile, material, 10);
    return profile;
}

// As the page would ask, had it let the player.
Value wish(const Value& profile, const std::string& profession, const bench_stock::Tab& tab,
           const std::string& chosen) {
    const Value plan = bench_model::plan(profile, profession, tab.mode, chosen);
    Value payload = Value::record({{"request", "0123456789abcdef"}, {"profession", profession}});
    payload.set(std::string_view(tab.mode) == "make" ? "recipe" : "instance_id", chosen);
    for (const Entry& tool : bench_model::tools(profile, profession, plan).entries())
        payload.set("tool_" + std::string(tool.name()), tool.value["instance_id"]);
    return payload;
}

class benches : public Screened {
protected:
    benches() { root().set_theme(FieldTheme::create()); }

    landscape_bench* open(const std::string& profession) {
        auto made = make<landscape_bench>(profession);
        made->profile = craftsman::make(profession, 1);
        landscape_bench* page = root().add(std::move(made));
        page->fill_parent();
        page->action_requested.connect(page, [this](const std::string&, const Value& payload) { asked = payload; });
        pass();
        return page;
    }

    // Every thing and recipe of a profession in turn.
    void try_all(landscape_bench* page, int64_t level, Tools tools) {
        const std::string& profession = page->profession();
        const Value profile = equipped(profession, level, tools);
        page->update_profile(profile);
        for (const bench_stock::Tab* tab : bench_stock::tabs(profession)) {
            page->find<Button>(std::string("Stock_") + tab->id)->click();
            for (const Value& entry : bench_stock::entries(profile, profession, *tab).items()) {
                const std::string id = entry["instance_id"].text(), chosen = entry["recipe"].text(id);
                SCOPED_TRACE(profession + " " + entry["definition_id"].text() + " " + chosen);
                page->find<Button>("Cell_" + id)->click();
                auto* button = page->find<Button>("BenchWork");
                const bool possible = button->enabled();
                asked = {};
                button->click();
                ASSERT_EQ(possible, !asked.is_null());
                const Value answer = craftsman::carry_out(profile, tab->action,
                                                          possible ? asked : wish(profile, profession, *tab, chosen));
                ASSERT_EQ(possible, answer.is_record()) << answer.text();
                if (possible)
                    compare(profile, profession, *tab, chosen, answer);
                (possible ? done : refused)++;
                page->request_ended(tab->action, 0, &NO);
            }
        }
    }

    // What left the bag is what the plan said.
    static void compare(const Value& before, const std::string& profession, const bench_stock::Tab& tab,
                        const std::string& chosen, const Value& after) {
        const Value plan = bench_model::plan(before, profession, tab.mode, chosen);
        const Value& result = after["workshop"]["last_bench"];
        const bool ok = result["ok"].boolean(), pays = ok || (plan["mode"] != "make" && plan["mode"] != "cut");
        for (const Entry& material : plan["materials"].entries()) {
            const std::string_view id = material.name();
            const int64_t made =
                ok && plan["mode"] == "make" && plan["product"].view() == id ? plan["count"].whole() : 0;
            EXPECT_EQ(workshop_model::count(before, id) - workshop_model::count(after, id),
                      (pays ? material.value.whole() : 0) - made)
                << id;
        }
        EXPECT_EQ(after["dust"].whole() - before["dust"].whole(), result["dust"].whole() - plan["cost"].whole());
        for (const Entry& tool : bench_model::tools(before, profession, plan).entries()) {
            const double wear = result["wear"][tool.name()].real();
            const Value used = rows::find(after["inventory"], "instance_id", tool.value["instance_id"]);
            EXPECT_GT(wear, 0);
            EXPECT_NEAR(used["condition"].real(), tool.value["condition"].real(100) - wear, 0.001) << tool.name();
        }
    }

    const request_failure NO{"Нет."};
    Value asked;
    int done = 0;
    int refused = 0;
};

}

TEST_F(benches, do_what_the_page_says) {
    for (const char* profession : profession_model::ORDER) {
        landscape_bench* page = open(profession);
        for (const int64_t level : {1, 30, 100})
            for (const Tools tools : {Tools::good, Tools::poor, Tools::none})
                try_all(page, level, tools);
        page->free_later();
    }
    EXPECT_GT(done, 300);
    EXPECT_GT(refused, 300);
}

TEST_F(benches, succeed_as_often_as_they_promise) {
    struct Case {
        const char* profession;
        const char* action;
        const char* mode;
        const char* chosen;
        int64_t level;
    };
    const Case cases[] = {
        {"weaponsmith", "bench_upgrade", "upgrade", "mosin", 1},
        {"gemcutter", "bench_cut", "cut", "shard_ruby_2", 20},
        {"sapper", "bench_make", "make", "sapper_rgd", 60},
    };
    constexpr int TIMES = 10000;
    for (const Case& c : cases) {
        Value profile = equipped(c.profession, c.level, Tools::good);
        const Value item = rows::find(profile["inventory"], "definition_id", c.chosen);
        const std::string chosen = item["instance_id"].text(c.chosen);
        const Value plan = bench_model::plan(profile, c.profession, c.mode, chosen);
        const Value tools = bench_model::tools(profile, c.profession, plan);
        const double promised = bench_model::chance(profile, c.profession, plan, tools);
        const auto tabs = bench_stock::tabs(c.profession);
        const auto* tab =
            *std::ranges::find(tabs, std::string_view(c.mode), [](const bench_stock::Tab* its) { return its->mode; });
        const Value payload = wish(profile, c.profession, *tab, chosen);
        // A full bag would only take time.
        Value needed = Value::list();
        for (const Value& thing : profile["inventory"].items())
            if (thing == item || plan["materials"].has(thing["definition_id"].view()) ||
                std::ranges::any_of(tools.entries(), [&](const Entry& tool) { return tool.value == thing; }))
                needed.add(thing);
        profile.set("inventory", needed);
        int successes = 0;
        for (int i = 0; i < TIMES; i++)
            successes += craftsman::carry_out(profile, c.action, payload)["workshop"]["last_bench"]["ok"].boolean();
        // Five times the usual scatter.
        EXPECT_NEAR(static_cast<double>(successes) / TIMES, promised, 5 * std::sqrt(promised * (1 - promised) / TIMES))
            << c.chosen;
    }
}

// The answer to the second press of a bad line, and one that comes while the page is away.
TEST_F(benches, play_each_result_once) {
    Value profile = equipped("weaponsmith", 30, Tools::good);
    auto made = make<landscape_bench>("weaponsmith");
    made->profile = profile;
    landscape_bench* page = root().add(std::move(made));
    page->fill_parent();
    Value asked;
    int requests = 0;
    page->action_requested.connect(page, [&](const std::string&, const Value& payload) {
        asked = payload;
        requests++;
    });
    pass();
    const Value rifle = rows::find(profile["inventory"], "definition_id", "mosin");
    page->find<Button>("Stock_upgrade")->click();
    page->find<Button>("Cell_" + rifle["instance_id"].text())->click();
    auto* work = page->find<Button>("BenchWork");
    work->click();
    work->click();
    EXPECT_EQ(requests, 1);

    const Value once = craftsman::carry_out(profile, "bench_upgrade", asked);
    const Value twice = craftsman::carry_out(once, "bench_upgrade", asked);
    EXPECT_EQ(once, twice);
    page->set_switched_off(true);
    pass(5);
    page->set_switched_off(false);
    page->update_profile(once);
    EXPECT_FALSE(work->enabled());
    for (int i = 0; i < 60; i++)
        pass(0.1);
    EXPECT_TRUE(work->enabled());
}

class recipes_page : public Screened {};

// Whoever makes a bandage of the cloth that somebody waits for means to.
TEST_F(recipes_page, nothing_that_a_task_waits_for_is_used_up_unasked) {
    Value profile = craftsman::make("tailor", 5);
    craftsman::give(profile, "cloth", 6);
    profile.set({"campaign", "quests", "by_clothes"}, *json::read(R"({"stage": 0, "accepted_at": 1})"));
    auto made = make<landscape_craft>();
    made->profile = profile;
    int begun = 0;
    made->action_requested.connect(made.get(), [&](const std::string&, const Value&) { begun++; });
    landscape_craft* page = root().add(std::move(made));
    page->fill_parent();
    pass();
    page->find<Button>("Craft_bandage")->click();
    pass();
    EXPECT_EQ(begun, 0);
    auto* question = page->find<ConfirmWindow>("CraftQuestion");
    ASSERT_TRUE(question);
    question->confirmed.emit();
    EXPECT_EQ(begun, 1);
    // There is enough for both.
    craftsman::give(profile, "cloth", 6);
    page->update_profile(profile);
    page->find<Button>("Craft_bandage")->click();
    EXPECT_EQ(begun, 2);
}
