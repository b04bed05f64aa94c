// The market's page shows what belongs to the present wish, and asks for no more money than the player was told.
#include "Systems/Online/Trade/landscape_auction.h"

#include "Platform/Core/format.h"
#include "Platform/Interface/number_field.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

class auction : public Screened {
protected:
    auction() {
        root().set_theme(FieldTheme::create());
        social = root().add<social_service>();
        peer.answers = {market(0, FISH, true)};
        social->start(peer.address(), "token");
        auto made = make<landscape_auction>();
        made->service = social;
        page = root().add(std::move(made));
        page->fill_parent();
        settle();
    }
    static std::function<void(const HttpReply&)> market(int offset, const char* lots, bool more = false,
                                                        const char* others = "") {
        return ToldServer::say(worded(
            R"({"social_revision":"m","social":{"server_time":1000},"market":{"offset":%d,"category":"","mine":false,
                "listings":[%s],"more":%s,"balance":120,"slots_used":1,"slots_limit":10,"self":"1","server_time":1000,
                "inventory":[{"instance_id":"s","definition_id":"fish_okun","quantity":12}%s]}})",
            offset, std::string(lots), std::string(more ? "true" : "false"), std::string(others)));
    }
    void settle() {
        ASSERT_TRUE(peer.until([this] { return !social->busy(); }));
        pass();
    }
    void press(const char* name) {
        auto* button = root().find<Button>(name);
        ASSERT_TRUE(button && button->visible_in_tree()) << name;
        EXPECT_TRUE(button->enabled()) << name;
        button->click();
        pass();
    }
    void press_caption(const char* caption) {
        Button* button = find_button(root(), caption);
        ASSERT_TRUE(button) << caption;
        button->click();
        pass();
    }
    // The text of the latest action of that name.
    Value sent(std::string_view action) const {
        Value text;
        for (const HttpCall& call : peer.heard)
            if (const auto command = json::read(call.body); command && (*command)["action"].view() == action)
                text = read_json((*command)["text"].text("{}"));
        return text;
    }
    std::string seen() const { return read_texts(*page); }
    bool shows(const char* text) const { return seen().find(text) != std::string::npos; }

    static constexpr const char* FISH =
        R"({"id":"5","item":{"definition_id":"fish_pike","quantity":3},"seller":"2","name":"Лис","price":120,
            "unit_price":40,"expires":180000},
           {"id":"6","item":{"definition_id":"thing_of_tomorrow"},"seller":"2","name":"Лис","price":1,"unit_price":1,
            "expires":1000})";
    UserFolder folder;
    ToldServer peer;
    social_service* social;
    landscape_auction* page = nullptr;
};

}

TEST_F(auction, buys_what_was_seen_for_the_price_that_was_told) {
    EXPECT_TRUE(shows("ЛОТЫ 1 — 2"));
    EXPECT_TRUE(shows("2 д. 2 ч."));
    press("AuctionMain");
    EXPECT_NE(read_texts(root()).find("Итого: 40 ₽"), std::string::npos);
    peer.answers = {market(0, FISH)};
    press("ConfirmQuantity");
    settle();
    EXPECT_EQ(sent("auction_buy"), read_json(R"({"quantity":1,"expected_unit_price":40,"expected_total":40})"));
    EXPECT_TRUE(shows("Готово. Проверьте лоты и почту."));
    // This game doesn't know it: a profile that holds it couldn't be read any more.
    press("Lot_6");
    EXPECT_FALSE(page->find<Button>("AuctionMain")->enabled());
    EXPECT_EQ(page->find<Label>("MarketItemName")->text(), "Предмет");
}

TEST_F(auction, shows_only_what_is_asked_for_now) {
    // The answer for the second page comes when the player is already on the third, from which the last lot has gone.
    peer.answers = {market(30, FISH, true), market(60, ""), market(30, FISH)};
    press_caption("→");
    press_caption("→");
    ASSERT_TRUE(peer.until([&] { return shows("ЛОТЫ 31 — 32"); }));
    EXPECT_EQ(sent("auction_list")["offset"], 30);
    EXPECT_FALSE(shows("В этой категории пока нет лотов."));

    // What brings nothing new changes nothing on the page.
    int layouts = 0;
    tree->layout.connect(page, [&layouts] { layouts++; });
    peer.answers = {market(30, FISH)};
    press_caption("Обновить");
    settle();
    EXPECT_EQ(layouts, 0);
}

TEST_F(auction, sells_for_what_stands_in_the_form) {
    press("AuctionTabSale");
    auto* price = page->find<NumberField>("Цена за штуку, ₽");
    auto* count = page->find<NumberField>("Штук");
    count->set_value(5);
    price->take_focus();
    price->set_text("3");
    price->changed.emit("3");
    EXPECT_TRUE(shows("3 ₽/шт. × 5 = 15 ₽ · 15 дн.\nСейчас спишется 2 ₽"));
    EXPECT_EQ(page->find<Button>("AuctionSell")->text(), "РАЗМЕСТИТЬ · 2 ₽");
    press("AuctionSell");
    EXPECT_NE(read_texts(root()).find("Сейчас спишется комиссия 2 ₽."), std::string::npos);
    peer.answers = {market(0, FISH)};
    press_caption("Подтвердить");
    settle();
    EXPECT_EQ(sent("auction_sell"),
              read_json(R"({"instance_id":"s","quantity":5,"price":15,"unit_price":3,"days":15})"));

    price->set_text("9999999999");
    price->changed.emit("9999999999");
    EXPECT_TRUE(shows("199999999 ₽/шт. × 5"));
    EXPECT_TRUE(shows("Недостаточно рублей для размещения."));
    EXPECT_FALSE(page->find<Button>("AuctionSell")->enabled());
    press_caption("Оружие");
    EXPECT_TRUE(shows("Нет доступных для продажи вещей."));
}
