// gang_vault_view.h
// The gang's common purse and things, at its accountant: cells with names beside the backpack, in the window of the
// bank. It asks for everything through the gang's channel.
#pragma once
#include "Systems/Trading/bank_view.h"

class ShownList;
class gang_service;

class gang_vault_view : public bank_view {
public:
    gang_vault_view();

protected:
    void assemble() override;
    void enter() override;
    void leave() override;

    std::string store_title() const override { return "ОБЩАГ"; }
    int64_t purse() const override { return _gang["treasury"].whole(); }
    void add_more() override;
    // What he may still take today.
    std::string store_hint() const override;
    std::string pane_title() const override;
    // Its tabs are called cells.
    const char* places() const override { return "мест"; }
    const char* tab_caption() const override { return "ЯЧЕЙКА"; }
    const char* closed() const override { return "Общаг открыт только тем, кто в банде."; }
    Value tiers() const override { return {}; }
    Value state() const override;
    int64_t cells() const override;
    bool open_here() const override { return true; }
    const char* put_action() const override { return "gang_item_in"; }
    const char* take_action() const override { return "gang_item_out"; }
    void show() override;

private:
    void _follow();
    void _end(const request_failure* refusal);
    bool _may(std::string_view permission) const;
    // How many rubles his rank may still take out.
    int64_t _left_today() const;
    void _show_tabs();
    void _press_tab(int64_t cell);
    void _ask_for_money(bool out);
    void _ask_for_cell(int64_t cell, int64_t price);
    void _ask_for_name();
    void _ask_in_field(const char* title);

    gang_service* _service = nullptr;
    Value _gang;
    // That is shown, from 1.
    int64_t _cell = 1;
    ShownList* _tabs = nullptr;
};
