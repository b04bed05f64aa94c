// encyclopedia_article.h
// An open article: its picture at the left, what is written at the right.
#pragma once
#include "Platform/Interface/panel.h"

class encyclopedia_article : public Panel {
public:
    encyclopedia_article(const Value& profile, const Value& entry);

    // Of an article, small enough for a list.
    static Picture picture(const Value& entry);

private:
    void _add_code(Control& texts, const Value& profile, const std::string& lock);
};
