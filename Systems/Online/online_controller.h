// online_controller.h
// Brings other people before the player, whatever page he is on: opens and closes the windows that the social snapshot
// calls for, tells what happened, and asks who is invited.
//
// For one answer of the server it hears the answer, then the change, then each event.
#pragma once
#include <string>
#include <vector>

#include "Platform/Scene/node.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/Online/online_window.h"

struct invitation_kind;

class online_controller : public Node {
public:
    online_controller(landscape_screen& screen, social_service& service);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    // One for each row of the table.
    struct Place {
        Weak<Node> window;
        Value section;
        // The `id` for which it was opened last.
        Value opened_for;
    };

    // An invitation that the player was asked about by a notice.
    struct Question {
        const invitation_kind* kind;
        Value target;
    };

    void _follow();
    void _take_back_questions(const Value& snapshot, bool of_gangs);
    void _open(size_t row, const Value& section);
    void _hear_response(const Value& response);
    void _hear_event(const Value& event);
    void _hear_gang();
    void _invite(const invitation_kind& kind, const std::string& target, const std::string& text);
    void _tell_letters(const Value& conversations);
    // As soon as the session has time for it.
    void _fetch_world();

    landscape_screen& _screen;
    social_service& _service;
    std::vector<Place> _places;
    std::vector<Question> _questions;
    Value _conversations;
};
