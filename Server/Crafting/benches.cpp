// Work at the bench: stones are cut and faceted, things made and improved, with tools that wear and a chance to fail.
#include <algorithm>
#include <cmath>

#include "Data/Models/bench_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Crafting/mastery.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

constexpr const char* GEMCUTTER = "gemcutter";
// So many requests are remembered: one that arrives again does nothing.
constexpr size_t REMEMBERED = 8;

const std::initializer_list<std::string_view> REFUSALS = {"invalid_payload",
                                                          "item_not_owned",
                                                          "bench_required",
                                                          "bench_level_required",
                                                          "recipe_unknown",
                                                          "profession_required",
                                                          "profession_level_required",
                                                          "materials_missing",
                                                          "item_broken",
                                                          "not_available"};

// What one job hands to its carry_out function. The result comes with ok already decided, and the
// function adds what it did; the plan was drawn up before anything was paid.
struct Job {
    turn& now;
    std::string profession;
    // The thing or recipe that the player named.
    std::string chosen;
    Value plan;
    Value tools;
    Value result = {};

    void pay_materials() const {
        for (const Entry& material : plan["materials"].entries())
            backpack::pay(now.profile, material.name(), material.value.whole());
        if (const int64_t cost = plan["cost"].whole(); cost > 0)
            now.profile.set("dust", std::max<int64_t>(0, now.profile["dust"].whole() - cost));
    }
    void make(int64_t count) const {
        const std::string product = plan["product"].text();
        const auto made = static_cast<double>(count);
        backpack::deliver_made(now.profile, product, count);
        deeds::report(now.profile, {deed::Kind::crafted, product, made}, now.now);
        deeds::report(now.profile, {deed::Kind::received, product, made}, now.now);
    }
    // One more on the thing itself: a facet, a step.
    int64_t raise(const std::string& mark, int64_t from) const {
        // from is the count that the plan read before payment. The thing is looked up by its id
        // and goes back with the mark one higher, and the new count is returned for the result.
        Value item = backpack::find(now.profile, chosen);
        item.set(mark, from + 1);
        backpack::replace(now.profile, item);
        return from + 1;
    }
};

// A failed cut leaves the stone and the dust as they were; only the wear and practice that work
// adds afterwards remain.
void cut_stone(Job& job) {
    if (!job.result["ok"].boolean())
        return;
    const int64_t dust = Random::free().whole(job.plan["dust"][0].whole(), job.plan["dust"][1].whole());
    backpack::take(job.now.profile, job.chosen, 1);
    job.make(1);
    job.now.profile.set("dust", std::min(checks::MOST_MONEY, job.now.profile["dust"].whole() + dust));
    job.result.set("dust", dust);
    job.result.set("facets", 1);
}

// Payment comes before the outcome is looked at, so a failed facet costs its materials and dust
// too. The count then stays at what it was.
void facet_stone(Job& job) {
    const int64_t before = job.plan["facets"].whole();
    job.pay_materials();
    job.result.set("facets", job.result["ok"].boolean() ? job.raise("facets", before) : before);
}

// Unlike a facet, a failed making costs no materials. The count is in the result either way.
void make_things(Job& job) {
    job.result.set("count", job.plan["count"]);
    if (!job.result["ok"].boolean())
        return;
    job.pay_materials();
    job.make(job.plan["count"].whole());
}

// The rules of the profession name the field that counts the steps, upgrade if they name none.
// Materials are gone even when it fails.
void improve(Job& job) {
    const std::string field = bench_model::rules(job.profession)["upgrade"]["field"].text("upgrade");
    const int64_t before = job.plan["step"].whole();
    job.pay_materials();
    job.result.set("step", job.result["ok"].boolean() ? job.raise(field, before) : before);
}

// What each tool lost, by kind.
Value wear_tools(Value& profile, const Value& tools, double times) {
    Value lost = Value::record();
    for (const auto& [kind, tool] : tools.entries()) {
        // The tool may have been used up as material.
        Value now = backpack::find(profile, tool["instance_id"].view());
        if (now.is_null())
            continue;
        // Rounded to hundredths: a rate of 1.5 at times 0.25 is 0.375 and wears 0.38. A tool
        // without a condition counts as 100, and none falls below 0.
        const double wear = std::round(item_catalog::wear_rate(now["definition_id"].view()) * times * 100) / 100;
        now.set("condition", std::max(0.0, now["condition"].real(100) - wear));
        backpack::replace(profile, now);
        lost.set(kind.view(), wear);
    }
    return lost;
}

// The things that the player named, as far as they serve.
Value named_tools(const turn& now, std::string_view profession, const Value& plan) {
    Value tools = Value::record();
    for (const Entry& need : plan["tools"].entries()) {
        // The payload names a tool under tool_ and the kind needed. One that doesn't fit is left
        // out here without a refusal; the objections in work get to see the shorter list.
        const Value item = backpack::find(now.profile, now.payload["tool_" + std::string(need.name())].view());
        if (bench_model::fits(item, profession, need.name(), need.value.whole()))
            tools.set(need.name(), item);
    }
    return tools;
}

// The frame of all four commands: checks, then the draw, then carry_out, wear and practice, then
// the result for the client. Nothing is paid before the last refusal, so a refused job costs
// nothing. nullptr means that the job was carried out, well or badly, or had been before.
Refusal work(turn& now, const char* mode, const std::string& profession, const std::string& chosen,
             void (*carry_out)(Job&)) {
    const Value request = now.payload["request"], before = now.profile["workshop"]["bench_requests"];
    if (!text::is_hex(request.view(), 16))
        return "invalid_payload";
    if (before.contains(request))
        return nullptr;
    const Value plan = bench_model::plan(now.profile, profession, mode, chosen);
    if (plan.empty())
        return "item_not_owned";
    const Value tools = named_tools(now, profession, plan);
    if (const auto objections = bench_model::objections(now.profile, profession, plan, tools); !objections.empty())
        return objections.front().refusal;

    // Drawn after every check and before payment, while the materials and tools are still as the
    // plan saw them.
    const bool ok = Random::free().chance(bench_model::chance(now.profile, profession, plan, tools));
    const Value& failed = profession_model::data()["failed"];
    const int64_t last = now.profile["workshop"]["last_bench"]["id"].whole();
    Job job{now,
            profession,
            chosen,
            plan,
            tools,
            Value::record(
                {{"id", last + 1}, {"request", request}, {"ok", ok}, {"kind", mode}, {"product", plan["product"]}})};
    carry_out(job);
    // Wear comes after carry_out and looks each tool up again, so a tool that was just improved
    // keeps its new step.
    job.result.set("wear", wear_tools(now.profile, tools, ok ? 1 : failed["wear"].real(1)));
    job.result.set("xp",
                   mastery::practise(now.profile, profession, plan["level"].whole(), ok ? 1 : failed["xp"].real()));
    now.profile.set({"workshop", "last_bench"}, job.result);

    Value requests = Value::list({request});
    // The newest stands first. Behind it at most seven of the old ones are kept, i from 0 to 6,
    // which makes eight; the oldest drops out.
    for (size_t i = 0; i + 1 < REMEMBERED && i < before.size(); i++)
        requests.add(before[i]);
    now.profile.set({"workshop", "bench_requests"}, requests);
    return nullptr;
}

Refusal cut(turn& now) {
    return work(now, "cut", GEMCUTTER, now.payload["instance_id"].text(), cut_stone);
}

Refusal facet(turn& now) {
    return work(now, "facet", GEMCUTTER, now.payload["instance_id"].text(), facet_stone);
}

// The client names only the recipe; the profession is that of the recipe's first row.
Refusal make(turn& now) {
    const std::string recipe = now.payload["recipe"].text();
    return work(now, "make", profession_model::recipe_of(recipe)[0]["profession"].text(), recipe, make_things);
}

// Here the profession comes from the client, and with it the rules by which improve picks its
// field.
Refusal upgrade(turn& now) {
    return work(now, "upgrade", now.payload["profession"].text(), now.payload["instance_id"].text(), improve);
}

}

Commands bench_commands() {
    static const Command TABLE[] = {
        {"bench_cut", cut, REFUSALS},
        {"bench_facet", facet, REFUSALS},
        {"bench_make", make, REFUSALS},
        {"bench_upgrade", upgrade, REFUSALS},
    };
    return TABLE;
}
