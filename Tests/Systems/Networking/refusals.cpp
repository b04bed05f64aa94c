#include <gtest/gtest.h>

#include <set>

#include "Data/Models/merchant_model.h"
#include "Server/Social/social.h"
#include "Server/areas.h"
#include "Systems/Networking/error_messages.h"

// Whatever the server may refuse with, the player reads a reason, not just that something failed.
TEST(refusals, have_texts_of_their_own) {
    // For commands that the real client never sends.
    const std::set<std::string_view> mute = {"invalid_payload", "not_available", "slow_down"};
    const auto check = [&](std::string_view action, std::initializer_list<std::string_view> refusals, auto message) {
        for (const std::string_view code : refusals) {
            EXPECT_TRUE(mute.contains(code) || message(code) != message("?")) << action << ": " << code;
        }
    };
    const std::pair<std::string_view, std::string (*)(std::string_view)> stages[] = {
        {"travel", error_messages::travel},       {"adventure", error_messages::adventure},
        {"workshop", error_messages::workshop},   {"inventory", error_messages::inventory},
        {"trade", merchant_model::error_message},
    };
    for (const auto& [stage, message] : stages)
        for (const Area& area : AREAS)
            if (area.stage == stage)
                for (const Command& command : area.commands())
                    check(command.action, command.refusals, message);
    for (const auto commands : {friend_actions, message_actions})
        for (const SocialCommand& command : commands())
            check(command.action, command.refusals, error_messages::social);
}
