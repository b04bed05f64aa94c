// support_view.h
// Letters to those who run the server: all that the player has written about, and one talk with its answers.
//
// A message whose answer was lost stays, and goes out again as it was: the server takes it once.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Interface/series.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/UI/soft_controls.h"

class Scroll;
class ShownList;
class TextArea;
class auth_service;

class support_view : public Row {
public:
    support_view();

    auth_service* service = nullptr;

    // The player comes here: to the talk that is still open, or to a new one.
    void open();
    // A message is under way.
    bool busy() const { return _sending; }
    // The server's answer.
    void receive(const Value& answer);
    void fail(const request_failure& failure);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _add_list();
    void _add_talk();
    void _add_composer(Control& parent);

    // Nobody may go elsewhere now: a message or an older page is on its way, or a message waits to be sent again.
    bool _is_held() const { return _sending || _loads_older || !_pending.empty(); }
    void _begin(std::string topic);
    void _choose(const Value& ticket);
    void _turn_to(std::string topic, int64_t ticket);
    void _ask();
    void _ask_for_older();
    void _send();

    Value _ticket(int64_t id) const;
    Value _open_chat() const;
    void _say(std::string text);
    void _show();
    void _show_tickets();
    void _show_talk();
    void _show_messages();
    void _show_controls();

    // What a new letter is about, "chat" or "wish"; of a ticket its kind.
    std::string _topic = "chat";
    // The ticket that is shown; 0 for a new letter.
    int64_t _selected = 0;
    Value _answer;
    Value _pending;
    // By their numbers, all pages that have come.
    Value _messages = Value::list();
    bool _sending = false;
    bool _loads_older = false;
    // The next answer leads to the open talk.
    bool _follows_chat = false;
    double _since_asked = 0;

    soft_button* _new = nullptr;
    ShownList* _tickets = nullptr;
    Control *_no_tickets = nullptr, *_listed = nullptr;
    soft_label *_title = nullptr, *_state = nullptr, *_status = nullptr, *_hint = nullptr;
    Row* _topics = nullptr;
    soft_button *_older = nullptr, *_go = nullptr;
    Scroll* _feed = nullptr;
    ShownList* _bubbles = nullptr;
    TextArea* _text = nullptr;
};
