// credits_dialog.h
// Who made the game, and the licences of what it is built on.
#pragma once
#include "Systems/UI/detail_dialog.h"

class credits_dialog : public detail_dialog {
public:
    credits_dialog();

protected:
    void close() override { free_later(); }

private:
    void _heading(const std::string& text);
    void _line(const std::string& text);
    // A title that opens a long text. The text is written when it is first wanted.
    void _folded(const std::string& title, std::function<std::string()> text);
};
