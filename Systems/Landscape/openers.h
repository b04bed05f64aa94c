// openers.h
// What the character stands at in the field and wants opened: people, camps, the furniture of his house. Each is
// checked first as far as this side can know; a refusal comes as a toast.
#pragma once
#include <string>

#include "Systems/Landscape/device_page.h"

class landscape_merchant;
class landscape_quests;
class landscape_screen;

class openers {
public:
    explicit openers(landscape_screen& host) : _host(host) {}

    void open_npc(const std::string& npc);
    void open_merchant(const std::string& merchant);
    // Somebody who talks to those behind his barrier only.
    void open_parley(const std::string& npc);
    void open_camp(device_page& field, const std::string& camp);
    void open_shelter_place(device_page& field, const std::string& slot);

private:
    // The region where he can be talked to from here; null when he is too far away.
    Value _region_of(const std::string& npc) const;
    void _talk_note(std::string text) const;
    // His quests; null when the device stays as it is.
    landscape_quests* _open_quests(const std::string& npc, std::function<void()> back);
    void _open_merchant_quests(const std::string& merchant);
    void _pin_merchant_tabs(landscape_quests& page, const std::string& merchant);

    landscape_screen& _host;
};
