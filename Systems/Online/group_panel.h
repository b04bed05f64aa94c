// group_panel.h
// The player's group on his character's page: who is in it, how he feels and how far away he is. Unseen without a
// group.
#pragma once
#include "Platform/Interface/series.h"
#include "Platform/Interface/shown_list.h"

class social_service;
class soft_label;

class group_panel : public Column {
public:
    explicit group_panel(social_service& service);

protected:
    void assemble() override;

private:
    void _refresh();

    social_service& _service;
    soft_label* _title = nullptr;
    ShownList* _tiles = nullptr;
    Value _group;
};
