#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "Data/Models/command_stages.h"
#include "Data/Models/merchant_model.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Social/social.h"
#include "Server/areas.h"
#include "Systems/Networking/error_messages.h"

// Whatever the server may refuse with, the player reads a reason, not just that something failed.
TEST(refusals, have_texts_of_their_own) {
    // For commands that the real client never sends, and what the server itself got wrong.
    const std::set<std::string_view> mute = {"invalid_payload", "not_available", "slow_down", "invalid_profile"};
    const auto check = [&](std::string_view action, std::initializer_list<std::string_view> refusals, auto message) {
        for (const std::string_view code : refusals) {
            EXPECT_TRUE(mute.contains(code) || message(code) != message("?"))
                << action << " refuses with " << code << ", which has no text";
        }
    };
    const std::pair<std::string_view, std::string (*)(std::string_view)> stages[] = {
        {"travel", error_messages::travel},       {"adventure", error_messages::adventure},
        {"workshop", error_messages::workshop},   {"inventory", error_messages::inventory},
        {"trade", merchant_model::error_message},
    };
    for (const auto area : AREAS)
        for (const Command& command : area()) {
            const auto* stage = std::ranges::find(stages, command_stages::of(command.action),
                                                  [](const auto& row) { return row.first; });
            ASSERT_NE(stage, std::end(stages)) << command.action << " is missing in command_stages.cpp";
            check(command.action, command.refusals, stage->second);
            if (command.leads_away)
                check(command.action, {"trade_active"}, stage->second);
        }
    for (const auto commands : SOCIAL_AREAS)
        for (const SocialCommand& command : commands())
            // Nobody reads anything in the middle of a duel.
            if (command.action != "duel_input")
                check(command.action, command.refusals, error_messages::social);
    for (const auto actions : GANG_AREAS)
        for (const GangAction& action : actions())
            check(action.name, action.refusals, error_messages::gang);
}
