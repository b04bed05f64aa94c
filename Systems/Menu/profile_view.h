// profile_view.h
// The player's account. This is the frame: who he is, the sections, and the one command that is under way. What he can
// do stands on the plates in `Account`: they send their commands through here, and hear here how it went on.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Scroll;
class auth_service;
class community_portrait;
class support_view;

class profile_view : public device_page {
public:
    profile_view() { set_name("ProfileView"); }

    auth_service* service = nullptr;

    // "account", "support" or "promo". Not while something is under way.
    void show_section(std::string_view id);
    // The server's answer about the account, whoever has asked.
    void show_account(const Value& account);
    void update_profile(const Value& newer) override;

    // --- For the plates

    // Empty until the first answer: nothing can be done before.
    const Value& account() const { return _account; }
    // Whole seconds until a moment of the server's clock; 0 when it has come, or for none.
    int seconds_until(const Value& moment) const;
    using device_page::offer;
    // One of the account's commands. The same once more after a lost answer is still carried out once.
    void send(std::string_view action, const Value& fields = Value::record());
    // The line below everything.
    void say(std::string text);
    // A command was carried out; the account is as it left it.
    Signal<std::string> done;
    // It came to nothing: the command, and the server's reason.
    Signal<std::string, std::string> refused;
    // Whatever shows the account does so anew. Countdowns live from it.
    Signal<> refreshed;

protected:
    void assemble() override;

private:
    struct Section {
        std::string_view id;
        soft_button* tab;
        Control* area;
    };

    void _add_identity(Control& parent);
    void _add_tabs(Control& parent);
    Column* _add_area(Control& parent, std::string_view id);
    void _add_sections(Control& parent);
    void _show_player();
    void _listen();
    void _read();
    void _fail(const request_failure& failure);

    Value _account;
    // On the program's clock.
    double _received = 0;
    // The command that is under way, and the last one whose answer was lost.
    Value _sent;
    Value _unanswered;
    std::string _shown = "account";

    std::vector<Section> _sections;
    // What only the account's own section needs where there is little room.
    std::vector<Control*> _beside_account;
    support_view* _support = nullptr;
    community_portrait* _face = nullptr;
    soft_label* _name = nullptr;
    soft_label* _level = nullptr;
    soft_label* _premium = nullptr;
    soft_label* _line = nullptr;
};
