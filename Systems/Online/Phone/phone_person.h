// phone_person.h
// Somebody's public profile: how he looks, where he is, what he wears, and what one can do with him.
#pragma once
#include "Platform/Interface/grid.h"
#include "Platform/Interface/series.h"
#include "Systems/Online/Phone/landscape_phone.h"

class ShownList;
class community_portrait;

class phone_person : public Column {
public:
    explicit phone_person(landscape_phone& phone);
    void show(const PublicProfile& known);

protected:
    void fit(double width) override;

private:
    void _add_actions();
    void _show_gear(const Value& equipment);
    void _make_friends();

    landscape_phone& _phone;
    Value _person;
    bool _is_friend = false;
    double _friend_pressed = 0;

    community_portrait* _portrait;
    soft_label *_name, *_presence, *_facts;
    soft_label* _unseen;
    Grid* _meeting = nullptr;
    Row* _talking = nullptr;
    soft_button *_invite = nullptr, *_trade = nullptr, *_duel = nullptr, *_write = nullptr, *_friend = nullptr;
    soft_label* _gear_title;
    ShownList* _gear;
};
