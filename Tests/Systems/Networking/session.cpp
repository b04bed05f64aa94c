#include "Tests/Systems/Networking/played_session.h"

using session = PlayedSession;
using Told = std::vector<std::string>;

TEST_F(session, leads_from_registration_into_a_world_and_out) {
    auth->register_account("volk@example.org", "Волк_07", LocalGame::PASSWORD, true, true);
    answered();
    auth->remember_login = true;
    log_in(" Волк_07 ");
    EXPECT_EQ(auth->profile()["display_name"].text(), "Волк_07");
    EXPECT_TRUE(auth->request_servers("oparino"));
    EXPECT_FALSE(auth->request_servers());
    answered();
    EXPECT_EQ(told(), Told({"login_succeeded", "server_entered"}));
}
