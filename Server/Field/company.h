// company.h
// The other people in the room where a character's command runs: those of his group, who hunt with him, and those whom
// he may hurt.
//
// A command writes one profile, its own. What it does to others are rows of "news" in their runs: they come in when the
// command stands, and are felt as soon as the other one is asked for, before anything else happens to him.
//
// Whoever hunts together shares the enemies of whoever was there first. Each has all of them in his own run and, before
// he does anything, takes over what the others have made of them; what fell meanwhile fell for him, too, and leaves him
// loot and experience of his own. So each gets all of it once, whatever happens to lines and servers. Whoever was in
// the fight has his share as long as the bodies lie there, also when he was without a line or has just fallen himself.
//
// Under a flag all of a gang meet the same guards, also those who came without a group.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Server/Field/moment.h"
#include "Server/Frame/game.h"

class company {
public:
    company(game& all, const character& who) : _all(all), _who(who) {}
    // In a duel there is nobody but the other one, and nothing of what they do to each other is ever stored.
    company(game& all, const character& who, character& foe) : _all(all), _who(who), _foe(&foe) {}

    // His own client hasn't asked: he only goes on because of others.
    bool is_absent = false;

    // Those of his group who are in the same room, and live there.
    const std::vector<character*>& fellows(const field_run& run);
    static const std::vector<character*>& fellows(const field_moment& moment);
    // Those whom he may hurt where he is.
    std::vector<character*> foes(const Value& profile);

    // Where his client showed somebody when he shot: there he is met, however late the shot comes in.
    std::vector<Point> seen(const character& other, const field_moment& moment) const;

    // What the other one will hear of.
    void tell(const std::string& other, Value news) { _news.emplace_back(other, std::move(news)); }
    // What has to be stored only if the command stands.
    void afterwards(std::function<void(game& all)> then) { _then.push_back(std::move(then)); }
    // The other fighters as the client shows them; null while nothing goes on between them.
    Value shown(const field_moment& moment);
    // The command stands: all that was told comes in, and the rest is stored.
    void deliver();

    // Takes over what the others have made of the enemies.
    void share(field_moment& moment);
    // He leaves the room: whoever stays goes on from where he leaves the enemies.
    void part(field_run& run);
    // The last of a band has fallen, and some of his people, who fell just before, have been carried off.
    void share_with_the_fallen(const field_moment& moment, const enemy& one);
    // Up to when everybody's way is known. Who has nothing from somebody for long goes on without him.
    double known_until(const field_run& run, double now);

private:
    void _await_boss(field_moment& moment);
    void _share_guards(field_moment& moment);

    game& _all;
    const character& _who;
    character* _foe = nullptr;
    std::vector<std::pair<std::string, Value>> _news;
    std::vector<std::function<void(game& all)>> _then;
    // Of his group, and those of them in the room that he was last asked about.
    std::vector<std::string> _group;
    std::vector<character*> _fellows;
    std::string _where = "?";
};
