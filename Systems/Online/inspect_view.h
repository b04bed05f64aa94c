// inspect_view.h
// Another player, looked over: what he wears, piece by piece.
#pragma once
#include "Systems/UI/page_window.h"

class gang_service;

class inspect_view : public page_window {
public:
    // What the server tells of him, formed like a profile; and who looks.
    explicit inspect_view(const Value& person, const Value& own = {});

protected:
    void assemble() override;

private:
    // To the gang of whoever looks.
    void _invite();
    void _show_call(const char* caption, bool possible);

    const std::string _name;
    gang_service* _gangs = nullptr;
    soft_button* _call = nullptr;
    // The server hasn't answered yet.
    bool _calling = false;
};
