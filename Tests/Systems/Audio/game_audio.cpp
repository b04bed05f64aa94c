#include "Systems/Audio/game_audio.h"

#include "Systems/Menu/runtime_settings.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

namespace {

class audio : public Screened {
protected:
    UserFolder folder;
};

TEST_F(audio, muted_music_comes_back_as_loud_as_it_was) {
    game_audio* audio = root().add<game_audio>();
    EXPECT_EQ(game_audio::current(), audio);
    std::vector<double> heard;
    audio->volume_changed.connect(audio, [&heard](const std::string&, double value) { heard.push_back(value); });
    audio->set_volume("Music", 70);
    audio->toggle_music();
    EXPECT_TRUE(audio->music_muted());
    audio->toggle_music();
    audio->set_volume("No such bus", 10);
    EXPECT_EQ(heard, (std::vector<double>{70, 0, 70}));
    EXPECT_EQ(runtime_settings::setting("music_volume"), 70);
}

}
