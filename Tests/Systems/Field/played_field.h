// played_field.h
// For tests of the field: somebody who has just entered a world and stands in its street. He plays the whole game, so
// that its page is answered by the play screen and the shell, as it is for players.
#pragma once
#include "Platform/Interface/surface.h"
#include "Systems/Field/view.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"

class PlayedField : public testing::Test, public Gamer {
protected:
    // With keys and a mouse, or with fingers.
    explicit PlayedField(bool keys = true);

    // Registers and goes into the village.
    void begin(const std::string& name);
    void play_on(double seconds) { wait(seconds); }
    bool play_until(const std::function<bool()>& holds) { return until(holds); }

    const Value& field() const { return page->profile["travel"]["cordon"]; }
    // All that was walked is counted, and nothing is under way.
    bool settled();

    auth_service* auth = nullptr;
};
