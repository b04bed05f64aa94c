#include <gtest/gtest.h>

#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Systems/Retro/Preview/retro_preview.h"
#include "Tests/patience.h"
#include "Tests/user_folder.h"

namespace {

// Takes the tour of one map into a folder; gives the program's exit code.
int tour(const std::string& folder, const std::string& map = "razdolye") {
    std::vector<std::string> words = {"preview", "--map=" + map, "--shots=" + folder};
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    system_services::start(static_cast<int>(arguments.size()), arguments.data());
    Clock::hold();
    {
        Tree tree(make<WindowSurface>(Window::unseen({160, 90})));
        tree.root().add<retro_preview>()->fill_parent();
        // The light of rooms is worked out beside the frames: that takes real time.
        for (const Patience patience(120); !system_services::quitting() && !patience.over(); Patience::rest(0.0005)) {
            Clock::move(1.0 / 30);
            tree.frame();
        }
        EXPECT_TRUE(system_services::quitting());
    }
    Clock::let_go();
    const int code = system_services::finish();
    system_services::start(1, arguments.data());
    return code;
}

}

TEST(retro_preview, a_tour_saves_its_pictures_or_says_that_it_cant) {
    const UserFolder folder;
    EXPECT_EQ(tour(user_files::place("shots")), 0);
    EXPECT_TRUE(user_files::exists("shots/razdolye__yard_spawn.png"));
    EXPECT_TRUE(user_files::exists("shots/razdolye__shop.png"));
    // A file stands where the folder should.
    user_files::write("taken", "");
    EXPECT_EQ(tour(user_files::place("taken")), 1);
    EXPECT_EQ(tour(user_files::place("shots"), "atlantis"), 1);
}
