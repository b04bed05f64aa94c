// sounding.h
// The audio service in a window without a display. Time is held, and what is heard is written down.
#pragma once
#include "Platform/Core/json.h"
#include "Platform/Sound/speakers.h"
#include "Systems/Audio/game_audio.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

class Sounding : public Screened {
protected:
    Sounding() {
        speakers::record(&heard);
        audio = root().add<game_audio>();
        audio->sound_played.connect(audio, [this](const std::string& key) { played.push_back(key); });
    }
    ~Sounding() override { speakers::record(nullptr); }

    void pass_seconds(double seconds) {
        for (double left = seconds; left > 1e-6; left -= 1.0 / 60)
            pass(std::min(left, 1.0 / 60));
    }
    // The keys that were played since the last question, with digits at their end left out.
    std::string told() {
        std::string all;
        for (const std::string& key : std::exchange(played, {}))
            all += (all.empty() ? "" : " ") + key.substr(0, key.find_last_not_of("0123456789") + 1);
        return all;
    }

    UserFolder folder;
    std::vector<float> heard;
    game_audio* audio = nullptr;
    std::vector<std::string> played;
};
