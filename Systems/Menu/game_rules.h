// game_rules.h
// Documents to read over the whole window: the rules that a player must accept before the worlds are shown, and, to read
// only, the same rules, the news, the regions and the consent of the registration.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class game_rules : public Control {
public:
    // `text`, `version` and perhaps three `documents` with `title` and `text`.
    explicit game_rules(Value document, bool read_only = false);

    const Value& document() const { return _document; }

    // Once, until `retry`.
    Signal<> accepted;
    // By "Выйти" or "Назад".
    Signal<> declined;
    // The acceptance didn't reach the server.
    void retry(std::string message = "Не удалось сохранить подтверждение. Повторите попытку.");

private:
    const Value _document;
    const bool _read_only;
};
