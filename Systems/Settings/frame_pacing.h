// frame_pacing.h
// Keeps the frames a second at the player's limit. On phones it also asks the system to run the screen at that rate,
// and leaves the pace to the screen where both agree.
#pragma once
#include "Platform/Scene/node.h"

class frame_pacing : public Node {
public:
    frame_pacing(int limit, bool vsync);
    // There is one; a further call changes it.
    static void install(int limit, bool vsync);
    // What the drawing is held to; 0 leaves it to the screen.
    static int cap(int limit, bool vsync, bool phone, double screen_rate);

protected:
    void assemble() override;

private:
    void _configure(int limit, bool vsync);
    void _match();
    void _ask();

    int _limit;
    bool _vsync;
};
