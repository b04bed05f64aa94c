// mail_paper.h
// The letter that is read: who wrote and when, the words on their paper, and what lies in it.
#pragma once
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class mail_paper : public Column {
public:
    mail_paper();

    // Null for none; `others` tells whether there is anything to choose.
    void show(const Value& letter, bool others);
    // After a refusal the parcel can be asked for again.
    void offer_parcel();
    Signal<> claimed;

private:
    soft_label* _write(Control& parent, const std::string& text, int points = 20);
    void _show_parcel(const Value& letter);
    void _show_sale(const Value& letter);

    // What is on the paper, but for whether it was read.
    Value _shown;
    soft_label *_caption, *_sender, *_date;
    Scroll* _scroll;
    Column* _content;
    Row* _foot;
    // Null when there is nothing to take.
    soft_button* _claim = nullptr;
};
