// mixer.h
// Where all voices come together: buses add what they get, run their effects and hand it on. The sound device takes the
// result in its own thread; so the main thread gives orders, which are carried out before the next samples.
#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "Platform/Sound/effect.h"
#include "Platform/Sound/voice.h"

namespace sound_parts {

// The mixer's side of a bus.
struct Strip {
    struct Slot {
        std::unique_ptr<Effect> effect;
        bool on = true;
        // How much of it is heard: glides when it is switched.
        float share = 1;
    };
    Block sum;
    // One that was made before this one; the master bus, 0, goes to the device.
    size_t send = 0;
    float goal = 1;
    float gain = 1;
    std::vector<Slot> effects;
    // Blocks since it got anything; once its echoes have died it sleeps.
    int idle = 0;
    bool asleep = true;
};

class Mixer {
public:
    static Mixer& the();

    // --- The main thread's side.
    void order(std::function<void()> order);
    void add(std::shared_ptr<Voice> voice);
    // Lets go of what is done.
    void tidy();

    // --- Whoever takes the sound: left and right in turns, from -1 to 1.
    void mix(float* into, size_t frames);
    // Time goes on unheard.
    void skip(double seconds);

    // --- For orders.
    std::vector<std::unique_ptr<Strip>> strips;

private:
    Mixer();
    void _take_orders();
    void _mix_block();
    void _run(Strip& strip);

    std::mutex _mixing;
    std::mutex _ordering;
    std::vector<std::function<void()>> _orders;
    // Their captures are destroyed by the main thread, too.
    std::vector<std::function<void()>> _carried_out;
    std::vector<std::shared_ptr<Voice>> _ended;
    std::vector<std::shared_ptr<Voice>> _voices;
    // What the last block left over.
    Block _out;
    size_t _taken = BLOCK;
};

}
