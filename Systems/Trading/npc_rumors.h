// npc_rumors.h
// What somebody tells when asked for news, one line after the other. Where he stopped, he goes on next time.
#pragma once
#include "Systems/UI/page_window.h"

class npc_rumors : public page_window {
public:
    static constexpr std::string_view GROUP = "npc_rumor_dialogs";

    npc_rumors(std::string npc, const std::string& name, const Value& profile);

    // All that he knows, in the order of telling: first of this place, last of others.
    static Value lines(std::string_view npc, std::string_view map);

protected:
    void enter() override;

private:
    void _tell();

    std::string _npc;
    Value _lines;
    soft_label* _words;
};
