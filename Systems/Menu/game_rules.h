// game_rules.h
// Documents to read over the whole window: the rules that a player must accept before the worlds are shown, and, to
// read only, the same rules, the news, the regions and the consent of the registration.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Column;
class Scroll;

class game_rules : public Popup {
public:
    // `text`, `version` and perhaps three `documents` with `title` and `text`; without these the text is all there is.
    explicit game_rules(Value document, bool read_only = false, int layer = 0);

    const Value& document() const { return _document; }

    // Once, until `retry`.
    Signal<> accepted;
    // By "Выйти" or "Назад"; its owner frees the view.
    Signal<> declined;
    // The acceptance didn't reach the server.
    void retry(std::string message = "Не удалось сохранить подтверждение. Повторите попытку.");

    // What one of the three buttons opens. An old server sends one text, with the parts that begin at "5." and "9.".
    static std::string section(const Value& document, size_t index);

protected:
    void assemble() override;
    // Escape leaves a document, then what can only be read, and decides nothing else.
    void close() override;

private:
    void _build_header(Column& page);
    void _build_overview(Control& parent);
    void _build_reader(Control& parent);
    void _build_answer(Column& page);
    // One text, with nothing to go back to.
    bool _is_plain() const;
    void _open_document(size_t index);
    void _close_document();
    void _check();
    void _accept();
    // Chooses what there is room for.
    void _lay_out();

    const Value _document;
    const bool _read_only;
    bool _sent = false;

    Control* _room = nullptr;
    Control* _header = nullptr;
    Art* _wordmark = nullptr;
    Control* _divider = nullptr;
    soft_label* _subtitle = nullptr;
    soft_label* _heading = nullptr;
    Control* _overview = nullptr;
    Column* _explanations = nullptr;
    soft_button* _documents[3] = {};
    Column* _reader = nullptr;
    Scroll* _reader_scroll = nullptr;
    soft_label* _reader_text = nullptr;
    CheckBox* _agreement = nullptr;
    soft_button* _accept_button = nullptr;
    soft_label* _note = nullptr;
};
