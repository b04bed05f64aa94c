// All sounds that the game ships with are clean, equally loud, and no copies of each other.
#include <gtest/gtest.h>

#include "Tools/Sounds/sound_check.h"

TEST(sounds, are_sound) {
    EXPECT_GT(sound_check::all().size(), 200u);
    std::string faults;
    for (const std::string& fault : sound_check::faults())
        faults += fault + "\n";
    EXPECT_EQ(faults, "");
    // New things come before their sounds do: they are silent till then.
    for (const std::string& key : sound_check::missing())
        std::printf("%s: nobody makes it\n", key.c_str());
}
