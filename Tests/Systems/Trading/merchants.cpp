// The merchant's page against the server: what it says of a deal is what the deal then does.
#include "Systems/Trading/landscape_merchant.h"

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/reputation_model.h"
#include "Platform/Core/format.h"
#include "Systems/Trading/black_market_view.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/detail_dialog.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/local_game.h"
#include "Tests/standing.h"

namespace {

constexpr const char* NAME = "Купец";

class merchants : public Screened {
protected:
    merchants() { root().set_theme(FieldTheme::create()); }

    // Somebody with a little of all that this merchant takes, whom he trusts that much.
    Value customer(LocalGame& game, const Value& merchant, int64_t rank) {
        const std::string id = merchant["id"].text();
        Value set = standing_before(id), give = Value::record();
        const auto add = [&set](const Value& path, const Value& value) { set.add(Value::list({path, value})); };
        add(Value::list({"rubles"}), 20000);
        add(Value::list({"level"}), 12);
        const Value trust = Value::record(
            {{"met", true}, {"trade_points", reputation_model::rules()["levels"][rank]["points"]}, {"met_at", 1}});
        add(Value::list({"reputation"}), Value::record({{"schema", 1}, {"npcs", Value::record({{id, trust}})}}));
        for (const Value& offer : merchant["offers"].items())
            if (offer["can_sell"].boolean())
                give.set(offer["definition_id"].text(), 1);
        const Value made =
            game.server->arrange(Value::record({{"player", NAME}, {"anew", true}, {"set", set}, {"give", give}}));
        EXPECT_TRUE(made.has("profile")) << id << " " << made["error"].text();
        return made["profile"];
    }
};

}

TEST_F(merchants, do_what_the_page_says) {
    LocalGame game;
    const std::string token = game.play(NAME);
    const int64_t ranks = reputation_model::rules()["levels"].size();
    int64_t rank = 0;
    int deals = 0, refusals = 0, seen = 0;
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items()) {
        const std::string id = merchant["id"].text();
        if (standing_before(id).is_null())
            continue;
        Value profile = customer(game, merchant, rank++ % ranks);
        auto made = make<landscape_merchant>();
        made->merchant_id = id;
        made->profile = profile;
        landscape_merchant* page = root().add(std::move(made));
        page->fill_parent();
        pass();
        for (const char* mode : {"buy", "sell"}) {
            page->set_mode(mode);
            std::vector<std::string> tiles;
            for (Node* tile : (*page->find("MerchantGoodsScroll")->children().begin())->children())
                tiles.push_back(tile->name());
            EXPECT_FALSE(tiles.empty()) << id << " " << mode;
            for (const std::string& tile : tiles) {
                // All follow the same rules: every second one will do.
                if (seen++ % 2 != 0)
                    continue;
                page->find<Button>(tile)->click();
                const auto* deal = page->find<Button>("TradeAction");
                const std::string said = deal->text(), totals = read_texts(*page->find("MerchantTotals"));
                const Value wish = Value::record(
                    {{"merchant_id", id}, {"item_id", tile.substr(sizeof("TradeRow_") - 1)}, {"quantity", 1}});
                const LocalGame::Reply reply = game.command(token, "trade", mode, wish);
                EXPECT_EQ(deal->enabled(), reply.status == 200) << id << " " << tile << reply.body["error"].text();
                if (reply.status != 200) {
                    refusals++;
                    continue;
                }
                const int64_t change = reply.body["profile"]["rubles"].whole() - profile["rubles"].whole();
                EXPECT_TRUE(said.ends_with(" " + market_presentation::money(std::abs(change)))) << said << change;
                profile = reply.body["profile"];
                EXPECT_NE(totals.find("\n" + market_presentation::money(profile["rubles"].whole())), std::string::npos)
                    << totals;
                page->update_profile(profile);
                deals++;
            }
        }
        page->free_later();
        pass();
    }
    EXPECT_GT(deals, 300);
    EXPECT_GT(refusals, 20);
}

TEST_F(merchants, take_what_one_wears_only_once_it_is_chosen) {
    LocalGame game;
    game.play(NAME);
    const Value merchant = merchant_model::definition("beken");
    Value profile = customer(game, merchant, 0);
    const Value worn = item_catalog::make_instance("galoshes", "worn");
    profile.set("inventory", Value::list({worn}));
    profile.set("equipment", Value::record({{"feet", worn}}));
    auto made = make<landscape_merchant>();
    made->merchant_id = "beken";
    made->profile = profile;
    made->set_mode("sell");
    int sales = 0;
    made->action_requested.connect(&root(), [&sales](auto&&...) { sales++; });
    landscape_merchant* page = root().add(std::move(made));
    page->fill_parent();
    pass();
    auto* deal = page->find<Button>("TradeAction");
    EXPECT_FALSE(deal->enabled());
    page->find<Button>("TradeRow_worn")->click();
    ASSERT_TRUE(deal->enabled());
    deal->click();
    EXPECT_EQ(sales, 1);
}

// After a sale another thing stands where the button still is.
TEST_F(merchants, sell_nothing_to_whoever_taps_twice) {
    LocalGame game;
    game.play(NAME);
    Value profile = customer(game, merchant_model::definition("beken"), 0);
    const Value jacket = item_catalog::make_instance("field_jacket", "jacket"),
                bread = item_catalog::make_instance("bread", "loaf");
    profile.set("inventory", Value::list({bread, jacket}));
    auto made = make<landscape_merchant>();
    made->merchant_id = "beken";
    made->profile = profile;
    made->set_mode("sell");
    landscape_merchant* page = root().add(std::move(made));
    page->fill_parent();
    pass();
    page->find<Button>("TradeRow_jacket")->click();
    auto* deal = page->find<Button>("TradeAction");
    ASSERT_TRUE(deal->enabled());
    profile.set("inventory", Value::list({bread}));
    page->update_profile(profile);
    pass(0.9);
    EXPECT_FALSE(deal->enabled());
    pass(0.6);
    EXPECT_TRUE(deal->enabled());
}

// After a purchase another offer lies where the button was, and its button in the same place.
TEST_F(merchants, of_the_black_market_sell_one_thing_to_whoever_taps_on) {
    LocalGame game;
    game.play(NAME);
    Value profile = customer(game, merchant_model::definition("beken"), 0);
    profile.set("zps", 5000);
    auto made = make<black_market_view>();
    made->profile = profile;
    int sales = 0;
    made->action_requested.connect(made.get(), [&sales](const std::string&, const Value&) { sales++; });
    black_market_view* page = root().add(std::move(made));
    page->fill_parent();
    pass(1);
    const auto* question = page->find<detail_dialog>("BlackMarketQuestion");
    page->find<Button>("Offer_kit_road")->click();
    ASSERT_TRUE(question->visible());
    question->ok->click();
    EXPECT_EQ(sales, 1);
    for (int i = 0; i < 6; i++) {
        pass(0.5);
        page->find<Button>("Offer_kit_digger")->click();
        EXPECT_FALSE(question->visible());
    }
    pass(0.9);
    page->find<Button>("Offer_kit_digger")->click();
    EXPECT_TRUE(question->visible());
}
