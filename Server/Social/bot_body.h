// bot_body.h
// What the people whom the server plays do with hands and feet once they are out in the field: they walk, aim, fire in
// bursts, bandage themselves, fall and are patched up. What for, others decide: `followers`, `robbers`.
//
// They live as players do, with a run of their own, but nothing of it is kept: whenever somebody near them is asked
// for, they have done by then what they would have.
#pragma once
#include <functional>
#include <string_view>

#include "Server/Field/company.h"
#include "Server/Frame/game.h"

class bot_body {
public:
    bot_body(game& all, character& who) : all(all), who(who) {}

    // Whether he is out just now, and not where his day would have him.
    static bool is_out(const character& who, double now);

    // What he remembers of this outing.
    const Value& remembers(std::string_view what) const;
    void remember(std::string_view what, Value value);

    // His time since he was last out, in small pieces, for as long as he stands. After a longer pause he begins anew,
    // in good health and with all that he needs.
    void live(double now, const std::function<void(double now, double seconds)>& beat);
    // True while he lies there, and then until the hospital lets him go. `falls` is called once.
    bool recovers(double now, double seconds, const std::function<void()>& falls);

    Point here() const;
    // How far his weapon reaches; 0 for whoever has none.
    double reach() const;
    void walk(Point goal, bool runs, double seconds, double faster = 1);
    // Out of a fight his wounds heal by themselves. True while he is at it; `begins` is called once.
    bool bandages(bool in_fight, double now, double seconds, const std::function<void()>& begins);
    // Keeps the weapon on that point, and fires when he may.
    void shoot(field_moment& moment, Point target, bool may);
    // Nothing to shoot at.
    void lower(field_moment& moment);

    game& all;
    character& who;

private:
    void _make_ready(double now);
    void _load(field_moment& moment);
};
