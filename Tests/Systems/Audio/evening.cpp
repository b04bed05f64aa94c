// An evening in the sector as it is heard: a village by day, a fight, a grenade near by, a cellar, the radio in a shop,
// and the night. With PICTURES=DIR in the environment its picture and the sound itself lie there.
#include <cstdlib>
#include <cstring>

#include "Platform/Core/format.h"
#include "Platform/Files/user_files.h"
#include "Tests/Systems/Audio/sounding.h"
#include "Tools/Sounds/wave.h"

namespace {

// Within the day and the night of the world's clock.
constexpr double DAY = 1000;
constexpr double NIGHT = 4500;

std::string with_head(const std::vector<float>& samples) {
    const auto word = [](uint32_t number, size_t size) {
        return std::string(reinterpret_cast<const char*>(&number), size);
    };
    const auto length = static_cast<uint32_t>(2 * samples.size());
    std::string file = "RIFF" + word(36 + length, 4) + "WAVEfmt " + word(16, 4) + word(1, 2) + word(2, 2) +
                       word(48000, 4) + word(192000, 4) + word(4, 2) + word(16, 2) + "data" + word(length, 4);
    for (const float sample : samples)
        file += word(static_cast<uint16_t>(static_cast<int16_t>(sample * 32767)), 2);
    return file;
}

class evening : public Sounding {
protected:
    double now() const { return static_cast<double>(heard.size()) / 2 / 48000; }
    void be(const char* map, const char* room, double time) {
        audio->observe(Value::record(
            {{"health", 100},
             {"travel",
              Value::record({{"map_id", map}, {"updated_at", time}, {"cordon", Value::record({{"room", room}})}})}}));
    }
    void walk(const char* surface, double seconds) {
        for (double left = seconds; left > 0; left -= 0.5) {
            audio->play(worded("step_%s_%d", surface, static_cast<int>(left * 2) % 5), -17);
            pass_seconds(0.5);
        }
    }

    // Decibels between two pitches, the mean over some time.
    double level(double from, double to, double low, double high) const {
        constexpr size_t BANDS = 32;
        const Wave wave{48000, 2, heard};
        double sum = 0;
        int count = 0;
        for (double at = from; at < to; at += 0.05) {
            const std::vector<float> bands = wave.bands(at, BANDS);
            for (size_t band = 0; band < BANDS; band++)
                if (const double pitch = 60 * std::pow(16000 / 60.0, (band + 0.5) / BANDS);
                    pitch > low && pitch < high) {
                    sum += bands[band];
                    count++;
                }
        }
        return sum / count;
    }
    // How far a moment stands out of another, in the band where it does most.
    double stands_out(double moment, double from) const {
        double most = 0;
        for (double pitch = 80; pitch < 12000; pitch *= 1.5)
            most = std::max(
                most, level(moment, moment + 0.2, pitch, pitch * 1.5) - level(from, from + 0.5, pitch, pitch * 1.5));
        return most;
    }
    double side(double from, double to) const {
        double left = 0, right = 0;
        for (auto i = static_cast<size_t>(from * 48000); i < static_cast<size_t>(to * 48000); i++) {
            left += heard[2 * i] * heard[2 * i];
            right += heard[2 * i + 1] * heard[2 * i + 1];
        }
        return 10 * std::log10(right / left);
    }
};

TEST_F(evening, sounds_as_it_should) {
    const Value gun = Value::record({{"item_id", "ak12_vympel"}});
    be("razdolye", "yard", DAY);
    pass_seconds(4);
    const double walking = now();
    walk("gravel", 4);

    const double growl = now();
    audio->play_spatial("dog_growl_0", {-300, 0}, -18);
    pass_seconds(2);
    const double right_shot = now();
    audio->field_shot(gun, "open", {500, 0});
    pass_seconds(1.5);
    audio->face({0, 1});
    const double left_shot = now();
    audio->field_shot(gun, "open", {500, 0});
    pass_seconds(1.5);
    const double burst = now();
    for (int i = 0; i < 3; i++) {
        audio->field_shot(gun, "open");
        pass_seconds(0.12);
    }
    pass_seconds(2);
    const double shotgun = now();
    audio->field_shot(Value::record({{"item_id", "toz"}}), "open");
    pass_seconds(2);
    const double before = now();
    walk("gravel", 2);

    const double blast = now();
    audio->field_explosion("explosion", "open", {60, 0});
    audio->concussion(3);
    walk("gravel", 7);

    be("razdolye", "underground_cellar", DAY);
    pass_seconds(3);
    audio->field_shot(gun, "basement");
    pass_seconds(3);

    be("razdolye", "yard", DAY);
    audio->enter_npc("beken");
    pass_seconds(3);
    const double radio = now();
    pass_seconds(8);
    audio->leave_npc();
    be("razdolye", "yard", NIGHT);
    pass_seconds(8);

    if (const char* folder = std::getenv("PICTURES")) {
        user_files::write(std::string(folder) + "/evening.png", Wave{48000, 2, heard}.picture(1600, 400).png());
        user_files::write(std::string(folder) + "/evening.wav", with_head(heard));
    }
    EXPECT_GT(stands_out(walking, walking - 1), 6);
    EXPECT_GT(stands_out(growl + 0.2, growl - 4.5), 6);
    EXPECT_GT(side(right_shot, right_shot + 0.2), 3);
    EXPECT_LT(side(left_shot, left_shot + 0.2), -3);
    // Above the bass, which a phone doesn't have.
    EXPECT_GT(level(shotgun, shotgun + 0.1, 450, 4000), level(burst, burst + 0.1, 450, 4000) - 3);
    // Muffled for two seconds, and open again after three.
    const double open = level(before, before + 2, 6000, 14000);
    EXPECT_LT(level(blast + 1, blast + 2, 6000, 14000), open - 12);
    EXPECT_GT(level(blast + 3.1, blast + 5, 6000, 14000), open - 5);
    // A small loudspeaker has neither bass nor treble.
    EXPECT_LT(level(radio, radio + 6, 6000, 14000), level(radio, radio + 6, 500, 2000) - 20);
    EXPECT_LT(std::abs(*std::ranges::max_element(heard, {}, [](float sample) { return std::abs(sample); })), 1);
}

}
