// talk_scene.h
// One conversation of a quest: what was said, what the player asked, and his possible answers. Questions are answered
// here; an answer that counts goes to whoever shows the scene.
#pragma once
#include <string>
#include <vector>

#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class talk_scene : public Column {
public:
    talk_scene();

    // The slot is "offer" or the index of a stage; empty for what was said last.
    void setup(const Value& profile, const std::string& quest_id, const std::string& slot);
    // In which size it is written; `build` shows a change.
    int points = 18;
    void build();
    void set_busy(bool busy);

    Signal<std::string> chosen;

protected:
    void assemble() override { build(); }

private:
    struct Answer {
        soft_button* button;
        bool unmet;
    };

    void _say(const Value& line);
    void _say(const std::string& who, const std::string& text);
    void _say_last_reply();
    void _offer(Control& grid, const Value& option);
    void _answer(const Value& option);

    Value _profile;
    std::string _quest;
    std::string _slot;
    // Questions, in the order asked.
    std::vector<std::string> _asked;
    std::vector<Answer> _answers;
    // Where the next line goes: each question begins a part of its own.
    Column* _said = this;
    bool _busy = false;
};
