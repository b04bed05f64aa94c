// played_field.h
// The field page of somebody who plays it: a session beside a game server, and between them what the play screen does.
// Time flies: a frame is a sixtieth of a second, however long it takes.
#pragma once
#include "Platform/Interface/surface.h"
#include "Systems/Field/view.h"
#include "Tests/Systems/Networking/played_session.h"

class PlayedField : public PlayedSession {
protected:
    // With a window of that size; keys and a mouse, or fingers.
    explicit PlayedField(Size window = {1600, 900}, bool keys = true);
    ~PlayedField() override;

    // Registers and opens the page.
    void begin(const std::string& name);
    // Frames for so many seconds, or until it holds; false when it doesn't for a minute.
    void play_on(double seconds);
    bool play_until(const std::function<bool()>& holds);
    void hold(int key, bool down = true);
    void press_mouse(bool down, Point place = {800, 450});

    // Changes the character as developers do; null takes a key away.
    void arrange(std::initializer_list<std::pair<Value, Value>> changes);
    const Value& field() const { return page->profile["travel"]["cordon"]; }
    // All that was walked is counted, and nothing is under way.
    bool settled();

    ::view* page = nullptr;
    std::string who;

private:
    void _frame();
    void _connect();

    int _asked = 0;
    std::vector<std::string> _arguments;
};
