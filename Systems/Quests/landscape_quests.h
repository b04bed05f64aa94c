// landscape_quests.h
// The journal of quests; and one person's quests, where they are taken, talked about and handed in.
#pragma once
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Row;
class Scroll;
class ShownList;
class detail_dialog;
class talk_scene;

class landscape_quests : public device_page {
public:
    landscape_quests();

    // Somebody's own quests instead of the journal.
    bool merchant_context = false;
    std::string merchant_id = "beken";
    // The quest that is read; empty for none.
    std::string selected;

    Signal<std::string, Value> action_requested;
    Signal<> back_requested;

    // Shows what the fields above say now.
    void build();

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    bool handle_back() override;

protected:
    void assemble() override;

private:
    void _add_list(Control& parent);
    void _add_reading(Control& parent);
    void _show_tab(bool finished);
    void _select(const std::string& id);
    void _show_list(const Value& visible);
    // All that a page without a change of the character's place depends on.
    Value _content() const;
    void _show_detail();
    void _show_journal_entry(const Value& quest);
    void _show_conversation(const Value& quest);
    // The person beside what he says.
    Column& _add_talk(const std::string& npc);
    void _add_last_words(Column& said, const std::string& id);
    void _add_tools(Row& tools);
    void _add_answer(const Value& quest);
    void _update_tools();
    void _update_action();
    void _ask(const char* action, Value payload = Value::record());
    void _confirm_abandon();

    bool _finished = false;
    // The person's list is open instead of the quest.
    bool _choosing = false;
    Value _shown;
    std::string _shown_quest;
    std::string _shown_list;
    // The quest in which somebody has answered since the page was opened: he is read until the player leaves.
    std::string _answered;

    soft_label* _title = nullptr;
    soft_button* _back = nullptr;
    soft_button* _choose = nullptr;
    soft_button* _fuses = nullptr;
    Row* _tabs = nullptr;
    soft_button* _active_tab = nullptr;
    soft_button* _done_tab = nullptr;
    Control* _list_place = nullptr;
    Scroll* _list_scroll = nullptr;
    ShownList* _list = nullptr;
    soft_label* _nothing = nullptr;
    Control* _info_place = nullptr;
    Scroll* _info_scroll = nullptr;
    Column* _info = nullptr;
    Column* _answer = nullptr;
    Column* _reading = nullptr;

    // Of the quest that is shown; each may be missing.
    soft_button* _eye = nullptr;
    soft_label* _followed = nullptr;
    soft_button* _abandon = nullptr;
    soft_button* _action = nullptr;
    soft_label* _hint = nullptr;
    talk_scene* _scene = nullptr;
    detail_dialog* _question = nullptr;
};
