// inspect_view.h
// Another player, looked over: what he wears, piece by piece.
#pragma once
#include "Systems/UI/page_window.h"

class inspect_view : public page_window {
public:
    // What the server tells of him, formed like a profile.
    explicit inspect_view(const Value& person);
};
