// server_browser.h
// The worlds to choose from after a login, with the rules before and the queue behind them. It covers the whole window,
// wherever it stands.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/layer.h"

class auth_service;
class game_rules;
class server_queue;
class server_terminal;

class server_browser : public Layer {
public:
    server_browser();

    // Before it enters the tree. Without a session it asks for nothing.
    auth_service* service = nullptr;

    Signal<> logout_requested;

    // The directory, and the milliseconds that it took.
    void update_servers(const Value& directory, int latency);
    void show_error(const std::string& message);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _listen();
    void _connect_buttons();
    bool _ask(std::string_view world = {}, const Value& command = {});
    void _refresh();

    void _hold_at_gate();
    void _accept_rules();
    void _select(const std::string& id);
    void _show_worlds();
    const Value& _world(std::string_view id) const;
    int _ping_of(const Value& world) const;

    void _enter_world();
    void _queued(const Value& state);
    void _leave_queue();
    void _queue_left();

    void _show_document(Value document);
    void _show_news();
    void _show_regions();

    Value _worlds;
    Value _rules;
    std::string _selected;
    int _latency = -1;
    // The last request failed.
    bool _stale = false;
    // On the way into a world, or waiting for it in the queue.
    bool _entering = false;
    // Seconds since the last answer; until the queue is asked again; until leaving it is asked for again. Below 0 when
    // there is nothing to wait for.
    double _since_answer = 0;
    double _until_poll = -1;
    double _until_leave = -1;

    server_terminal* _terminal = nullptr;
    game_rules* _gate = nullptr;
    game_rules* _document = nullptr;
    server_queue* _queue = nullptr;
};
