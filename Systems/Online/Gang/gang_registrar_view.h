// gang_registrar_view.h
// Founding a gang: its name, colour and emblem, and what it costs. The window goes as soon as the player is in one.
#pragma once
#include <string>
#include <vector>

#include "Systems/UI/page_window.h"

class gang_service;
class pixel_art;

class gang_registrar_view : public page_window {
public:
    explicit gang_registrar_view(std::string npc);

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _add_colours(Control& parent);
    void _add_emblems(Control& parent);
    void _listen();
    void _choose();
    void _show();
    void _found();
    std::string _typed() const;

    const std::string _npc;
    std::string _said;
    int64_t _colour = 0, _emblem = 0;
    gang_service* _service = nullptr;
    soft_line_edit* _name = nullptr;
    std::vector<soft_button*> _colours, _emblems;
    pixel_art* _sign = nullptr;
    soft_label* _preview = nullptr;
    soft_button* _go = nullptr;
};
