// pet_view.h
// The kennel: companions to buy, and who of one's own comes along.
#pragma once
#include "Systems/UI/page_window.h"

class ShownList;
class detail_dialog;

class pet_view : public page_window {
public:
    // Whose kennel it is.
    pet_view(const std::string& npc, const Value& profile);

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, const request_failure* refusal) override;

private:
    void _show();
    void _choose(const std::string& pet);
    void _confirm_purchase(const std::string& pet);

    const std::string _npc;
    ShownList* _pets;
    soft_button* _rest;
    detail_dialog* _question;
    // The purchase that the open question is about.
    Value _offer;
};
