// phone_contacts.h
// Those whom the player may speak to: his friends, or who is near.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class ShownList;
class idle_view;
class landscape_phone;

class phone_contacts : public Column {
public:
    explicit phone_contacts(landscape_phone& phone);
    void refresh();

private:
    landscape_phone& _phone;
    bool _shows_friends = true;
    soft_button *_friends, *_nearby;
    ShownList* _list;
    // What the list stands in, or why there is none.
    Control* _somebody;
    idle_view* _nobody;
};
