// auth_service.h
// The session: who is logged in, the live profile, and the one request at a time that every action of the player
// becomes. All outcomes arrive as signals.
//
// A page's request has a number, which its host gives as the last argument; it comes back with the profile or the
// failure that answers the request. 0 means that nobody asked.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Scene/node.h"
#include "Platform/Scene/timer.h"
#include "Systems/Networking/live_profile.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/Networking/request_line.h"
#include "Systems/Networking/server_reply.h"

class background_journey;
class gang_service;
class npc_introductions;
class presence_worker;
class social_service;

class auth_service : public Node {
public:
    static constexpr double FIELD_DEADLINE = request_line::FIELD_DEADLINE;

    auth_service();

    // The one that entered the tree last; null once it is gone.
    static auth_service* live_session();

    bool busy() const { return _line->busy(); }
    // Empty while logged out.
    Value profile() const { return _profile.value(); }
    // `content_version` and `content_client` of the last profile that came, even if this client can't use it.
    Value announced_content() const { return _profile.announced_content(); }
    bool profile_was_refused() const { return _profile.was_refused(); }
    std::string base_url() const { return _base_url; }
    std::string token() const { return _token; }
    bool suspended() const { return _suspended; }
    // In seconds.
    double request_timeout() const { return _line->time_limit; }

    // --- The way in (auth_admission.cpp)

    bool remember_login = false;
    void login(std::string_view username, std::string_view password);
    // Logs in with the remembered token. False when there is none or another request runs.
    bool restore_session();
    // The next session of this program goes on with this one's login, whether it is remembered or not.
    void hand_over();
    void logout();
    Signal<Value> login_succeeded;
    Signal<request_failure> login_failed;
    Signal<> session_ended;
    // The remembered login couldn't be written.
    Signal<std::string> persistence_failed;

    void register_account(std::string_view email, std::string_view username, std::string_view password,
                          bool consented = false, bool adult = false);
    void confirm_registration(std::string_view request, std::string_view code);
    void resend_code(std::string_view request, bool reset = false);
    void reset_password(std::string_view login);
    void confirm_reset(std::string_view request, std::string_view code, std::string_view new_password);
    // What a newcomer agrees to: `version`, `title`, `text`.
    static Value consent_document();
    Signal<std::string> registration_succeeded;
    Signal<request_failure> registration_failed;
    Signal<Value> registration_code_required;
    Signal<Value> reset_code_sent;
    Signal<std::string> reset_succeeded;
    Signal<request_failure> reset_failed;

    // Asks for the directory; with an id, for a place in that world. `command` accepts the rules or leaves the queue.
    bool request_servers(std::string_view server_id = {}, const Value& command = {});
    // The directory, and the milliseconds that it took.
    Signal<Value, int> servers_updated;
    Signal<request_failure> servers_failed;
    Signal<Value> server_entered;
    // `poll_after` lies between 1 and 60 seconds.
    Signal<Value> server_queued;
    Signal<> server_queue_left;
    Signal<> content_update_required;
    Signal<std::string> client_outdated;
    // The world gave the seat away: the server browser tells the player, and sets it back.
    bool seat_lost = false;
    // What the server says of it, or nothing.
    std::string seat_lost_reason;

    // --- Account and support (auth_account.cpp)

    // Without a payload they only read, and give way to any action of the player.
    bool request_account(const Value& payload = {}, int request = 0);
    bool request_support(const Value& payload = {}, int64_t ticket = 0, int64_t before = 0, int request = 0);
    Value account_data() const { return _account_data; }
    Value account_code() const { return _account_code; }
    Value promo_result() const { return _promo_result; }
    // When the account will be gone, on the program's clock; below 0 when it stays.
    double deletion_due = -1;
    bool account_deleted() const;
    Signal<Value> account_updated;
    Signal<request_failure> account_failed;
    Signal<Value> support_updated;
    Signal<request_failure> support_failed;

    // --- In the world (auth_commands.cpp)

    // Makes room for an action of the player: a running refresh or look-up is cut. False when something else runs.
    // A `world` command may also wait behind a refresh.
    bool prepare_user_action(bool world = false);
    void travel_action(std::string_view action, const Value& payload = {}, int request = 0);
    void adventure_action(std::string_view action, const Value& payload = {}, int request = 0);
    void workshop_action(std::string_view action, const Value& payload = {}, int request = 0);
    void trade_action(std::string_view action, std::string_view merchant_id, std::string_view item_id,
                      int64_t quantity = 1, int request = 0);
    void inventory_action(std::string_view action, std::string_view instance_id, std::string_view slot_id = {},
                          int request = 0);
    void rename_character(std::string_view display_name, int request = 0);
    void refresh_world();
    // Unchanged sections keep their storage: `same` tells.
    Signal<Value, int> profile_updated;
    Signal<request_failure> world_action_failed;
    Signal<request_failure> inventory_action_failed;
    Signal<request_failure> rename_failed;
    // The sound of an item that was just used, to be played at -10 dB, before the profile that shows it.
    Signal<std::string> item_used;

    // A profile that came with the answer to somebody else's request.
    void accept_profile(const Value& value);
    // The profile is asked for once a second.
    void set_world_polling(bool enabled);

    // For the field screen, which sends several commands a second.
    // How the last command ended, for whoever looks on from outside: an error code, and "not_sent", "transport",
    // "slow_down" or nothing. Whoever asked decides by the `request_failure` that answers him.
    static inline std::string last_world_error;
    static inline std::string last_world_failure;
    static inline int64_t field_receipts = 0;
    static bool field_waiting();
    static int field_wait_ms();
    static void mark_unsent() { last_world_failure = "not_sent"; }
    int game_ping_ms() const { return _line->timing.ping_ms(); }
    int game_losses() const { return _line->timing.losses(); }
    int field_heard_ms() const { return _line->timing.heard_ms(); }

    // --- The connection (auth_service.cpp)

    // Takes the address that a player typed.
    bool configure_server(std::string_view address);
    bool is_server_locked() const { return _server_locked; }
    // For the present server; empty when there is none.
    std::string saved_session_token() const;

    void suspend_offline();
    void resume_offline();
    // A pause is over: whoever shows the lobby asks anew.
    Signal<> resumed;
    void retry_connection();

    social_service* social = nullptr;
    gang_service* gangs = nullptr;
    npc_introductions* introductions = nullptr;

protected:
    ~auth_service() override;

    void assemble() override;
    void enter() override;
    void leave() override;
    void update(double seconds) override;

private:
    using Stage = request_stage;
    using Command = request_line::Command;
    using Request = request_line::Request;
    static const Stage SERVERS, SERVER_ENTER, REGISTRATION, RESET, LOGIN, PROFILE, ACCOUNT, SUPPORT, REFRESH, TRAVEL,
        TRADE, ADVENTURE, WORKSHOP, INVENTORY, RENAME;

    // --- auth_service.cpp
    void _begin(const Stage& stage, int number = 0);
    bool _send(std::string_view path, std::vector<std::string> headers, const Value& body = {});
    void _cut(bool keep_stream = false);
    void _interrupt();
    void _start_playing();
    void _stop_playing(bool close_presence);
    std::string _close_session();
    void _revoke(std::string_view token);
    void _lose_seat(const std::string& reason);
    void _tick();

    // --- auth_admission.cpp
    void _admit(const Stage& stage, std::string_view path, const Value& body);
    bool _fetch_character();
    void _save_login();
    void _read_registration(const server_reply& reply);
    void _read_login(const server_reply& reply);
    void _read_character(const server_reply& reply);
    void _read_servers(const server_reply& reply);
    void _read_entrance(const server_reply& reply);

    // --- auth_account.cpp
    bool _consult(const Stage& stage, std::string_view path, const Value& payload, int request);
    void _read_account(const server_reply& reply);
    void _read_support(const server_reply& reply);

    // --- auth_commands.cpp
    bool _can_ask(const Stage& stage, int number);
    void _command(Command command);
    void _dispatch();
    void _refresh_again();
    void _watch_held();
    void _refuse_unsent(const Command& command, std::string message);
    void _read_world(const server_reply& reply);

    // --- auth_replies.cpp
    void _take(const server_reply& reply);
    void _judge(const server_reply& reply);
    bool _is_closed_to_all(const server_reply& reply);
    bool _is_turned_away(const server_reply& reply);
    void _refuse(const server_reply& reply);
    static bool _is_of_field(const Stage& stage);
    void _expire(const server_reply& reply);
    void _fail(std::string message, const server_reply& reply);
    void _fail_unsent(std::string message);
    void _fail(request_failure failure);

    std::string _base_url;
    std::string _configuration_error;
    bool _server_locked = false;

    std::string _token;
    live_profile _profile;
    bool _restoring = false;
    // In a world, not in the lobby.
    bool _playing = false;
    bool _suspended = false;
    Value _account_data;
    Value _account_code;
    Value _promo_result;

    bool _fast_poll = true;
    request_line* _line = nullptr;
    std::unique_ptr<presence_worker> _presence;
    background_journey* _journey = nullptr;
    Timer _world_timer;
};

// What the one request is about: a row for each kind stands in auth_replies.cpp.
struct request_stage {
    // As it stands in the address of a command.
    std::string_view name;
    Signal<request_failure> auth_service::*failed;
    void (auth_service::*read)(const server_reply& reply);
    // What a refusal says, by its code; without one, `read` gets refusals too.
    std::string (*refusal)(std::string_view code) = nullptr;
    // What is said when the server gave no reason at all.
    const char* unexplained = nullptr;
};
