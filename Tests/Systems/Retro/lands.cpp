/*
 * Checks that flags and signs over the lands change with the news of who owns them. The service is
 * fed made-up answers, the lands node turns them into sprites and signs among its children, and
 * the test searches those. While the lands exist, the service's hud_open is set, and it ends with
 * them.
 */
#include "Systems/Retro/View/retro_lands.h"

#include <gtest/gtest.h>

#include "Data/Models/gang_model.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/sign.h"
#include "Platform/Space/sprite.h"

TEST(retro_lands, flags_follow_whoever_holds_them) {
    Tree tree;
    auto* service = tree.root().add<gang_service>();
    auto* lands = tree.root().add<retro_lands>();
    EXPECT_TRUE(service->hud_open);
    const Value& territory = gang_model::rules()["territories"][0];
    const std::string name = territory["name"].text();
    const auto told = [&](Value owner) {
        const Value row = Value::record({{"id", territory["id"]}, {"owner_view", std::move(owner)}});
        // Some know lands that this game doesn't.
        const Value other = Value::record({{"id", "moon"}, {"owner_view", Value::record({{"name", "Яма"}})}});
        // The unknown land comes first, so it must be skipped without losing the real one behind
        // it.
        service->pretend(Value::record({{"territories", Value::list({other, row})}}));
    };
    // A flag is known by its tint alone, so an owner without that colour counts as 0.
    const auto flags = [&](const Colour& colour) {
        return std::ranges::count_if(lands->children(), [&](Node* child) {
            const auto* flag = dynamic_cast<const Sprite*>(child);
            return flag && flag->tint == colour;
        });
    };
    const auto says = [&](const std::string& text) {
        return std::ranges::any_of(lands->children(), [&](Node* child) {
            const auto* sign = dynamic_cast<const Sign*>(child);
            return sign && sign->text == text;
        });
    };
    told(Value::record({{"name", "Яма"}, {"color", 2}}));
    EXPECT_EQ(flags(gang_model::color(2)), 1);
    EXPECT_TRUE(says(name + "\nЯма"));
    // An empty owner takes the flag away and leaves the sign with the land's name alone.
    told(Value::record());
    EXPECT_EQ(flags(gang_model::color(2)), 0);
    EXPECT_TRUE(says(name));
    lands->free_later();
    // The lands are freed with this frame, so hud_open is read after it.
    tree.frame();
    EXPECT_FALSE(service->hud_open);
}
