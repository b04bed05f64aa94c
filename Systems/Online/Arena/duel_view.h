// duel_view.h
// A fight in the pit: a field of its own, whose commands go to the server by the social channel, and over it who
// fights, how they stand and how long it lasts.
#pragma once
#include "Platform/Interface/surface.h"
#include "Systems/Field/field_host.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class detail_dialog;
class duel_bar;
class view;

class duel_view : public Layer, public online_window, public field_host, public HearsFirst {
public:
    // While it has a member, nothing beneath it goes on. The card before the fight is one, too.
    static constexpr const char* GROUP = "duel_view";
    // The fight, once its card has gone; empty for none.
    static Value section(const Value& snapshot);

    duel_view();
    void show(const Value& section) override;

    bool waits() const override { return false; }
    bool is_slow() const override;
    bool fetch_profile() override { return false; }

protected:
    void assemble() override;
    void update(double seconds) override;
    bool hear_first(const Event& event) override;

private:
    void _open_field();
    void _take_effects(bool opens);
    void _send(const std::string& action, const Value& payload);
    void _hear_response(const Value& response);
    void _hear_failure(const request_failure& failure);
    void _end(const request_failure* refusal);
    void _surrender();
    void _ask();

    Value _state;
    bool _is_over = false;
    int64_t _effect = 0;
    // Since the last hit on him.
    double _hurt_for = 1;

    // The command on its way; 0 for none.
    int _number = 0;
    int _last_number = 0;
    std::string _action;
    double _sent_at = 0;

    view* _field = nullptr;
    duel_bar* _bar = nullptr;
    Control* _flash = nullptr;
    soft_button* _give_up = nullptr;
    detail_dialog* _question = nullptr;
};
