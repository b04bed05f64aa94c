// npc_greeting.h
// What somebody says to a fresh visitor, for three seconds over the bottom of his portrait. The time counts only while
// the player sees the words.
#pragma once
#include <string_view>

#include "Platform/Interface/panel.h"

class Label;

class npc_greeting : public Margin {
public:
    explicit npc_greeting(std::string_view npc_id);

    // Empty for those without words of their own.
    static std::string_view line(std::string_view npc_id);
    // It has been read, and is gone.
    Signal<> expired;

protected:
    void enter() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    Label* _message;
    double _shown = 0;
};
