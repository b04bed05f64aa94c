// main.h
// The shell, not the program's beginning (that is Systems/main.cpp): the node `Main` under the root, from the first
// loading to the end. It owns the session,
// shows one of three screens, and stands between the play screen and the session: requests go one way, profiles and
// failures the other.
#pragma once
#include <string>

#include "Platform/Interface/control.h"
#include "Platform/Scene/task.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/UI/safe_area.h"

class Column;
class Margin;
class auth_service;
class content_notice;
class content_update;
class landscape_login;
class landscape_screen;
class soft_label;

class main : public Control {
public:
    main();

    auth_service* auth = nullptr;
    // The login screen, the server browser or the play screen.
    Control* screen = nullptr;

    // Whether the server has a pack of definitions that this client could use and hasn't got.
    static bool needs_content(const Value& announced);
    // Where such packs lie.
    static std::string content_origin();
    // Where the letters of a server that mails nothing are read; nothing for other servers.
    static std::string letter_box();

protected:
    void assemble() override;

private:
    void _connect_session();
    Task<> _begin();
    void _restore_login();

    // In place of the present screen, with whatever belonged to it.
    template <class Screen>
    Screen* _replace_screen(Held<Screen> next);
    void _show_warning();
    void _show_login();
    void _connect_login(landscape_login& login);
    void _show_servers();
    void _show_character(const Value& profile);
    void _connect_character(landscape_screen& character);
    void _pin_footer(Control* footer);

    // What of the play screen hears that a request came to nothing.
    using Refusal = void (landscape_screen::*)(const request_failure&);
    bool _may_act(Refusal refuse, int request, const char* message = "Дождитесь завершения текущего действия.");
    void _profile_updated(const Value& profile, int request);
    void _show_error(const std::string& message);
    void _show_client_update(const std::string& message);

    void _watch_content();
    Task<> _check_content(bool required);

    safe_area* _page_area = nullptr;
    Column* _page = nullptr;
    soft_label* _save_warning = nullptr;
    std::string _warning;
    double _warned_at = 0;
    Column* _footer = nullptr;
    content_notice* _notice = nullptr;
    Weak<content_update> _update;
};
