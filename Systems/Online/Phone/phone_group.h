// phone_group.h
// The player's group in the phone: who is in it, how everybody feels, where they are.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class ShownList;
class landscape_phone;

class phone_group : public Column {
public:
    explicit phone_group(landscape_phone& phone);
    void refresh();

private:
    landscape_phone& _phone;
    Value _group;
    bool _live = false;
    soft_label* _title;
    Control *_alone, *_together;
    ShownList* _members;
    soft_label* _regions;
    soft_button* _leave;
};
