// field_notes.h
// The line of words over the field: what the player has just been told, or else what lasts.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "Systems/Networking/request_failure.h"

class soft_label;

class field_notes {
public:
    // Seconds that a refusal stays.
    static constexpr double REFUSAL = 4;

    // Both labels stand at the same place. While something covers it, nothing is told.
    field_notes(soft_label& told, soft_label& lasting, std::function<bool()> is_covered);

    // Answers what he has just done: it stays so long, unless another answer comes.
    void answer(const std::string& text, double seconds);
    void refuse(const request_failure& refusal);
    // Nobody asked for it: it lets an answer be read first, and gives way to any other line.
    void remind(const std::string& text, double seconds);
    // News waits until the line is free, or until he leaves the place that it is about.
    void tell(std::string news, double seconds, bool is_local);

    void take_back(std::string_view text);
    // What was said there is about the place that he has left.
    void leave_place();
    // The server has answered again: whatever blames the line goes soon.
    void forgive_line();

    // Whether he reads an answer, or anything at all; `but_for` doesn't count.
    bool is_answering(std::string_view but_for = {}) const;
    bool is_free(std::string_view but_for = {}) const;

    // Each frame.
    void update(double seconds, const std::string& lasting);

private:
    void _show();

    soft_label& _told;
    soft_label& _lasting;
    const std::function<bool()> _is_covered;

    double _seconds = 0;
    bool _answers = false;
    // What is told is about the connection.
    bool _blames_line = false;
    std::string _news;
    double _news_seconds = 0;
    bool _news_is_local = false;
};
