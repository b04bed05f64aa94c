// landscape_phone.h
// Friends, messages, invitations and the group: contacts at the left, one page in the middle, the group at the right.
//
// Each page in the middle is a `phone_page`; the table in landscape_phone.cpp lists them. It asks and leads on through
// this one.
#pragma once
#include <string>
#include <string_view>

#include "Systems/Landscape/device_page.h"
#include "Systems/Online/public_profile.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Scroll;
class phone_contacts;
class phone_group;
class phone_page;
class social_service;

class landscape_phone : public device_page {
public:
    static constexpr double DOUBLE_PRESS = 0.6;

    landscape_phone() { set_name("FieldPhone"); }

    social_service* service = nullptr;

    // --- For its pages.
    void navigate(std::string_view page);
    void open_person(const Value& person);
    void open_thread(const Value& person);
    const std::string& shown() const { return _shown; }
    // What the last search has found, until the next one.
    Value found;
    // Whose profile or letters are open.
    const Value& peer() const { return _peer; }

    Value snapshot() const;
    PublicProfile known(const Value& person) const { return {person, snapshot(), profile}; }
    bool connected() const;
    // Whether asking makes sense.
    bool live() const;
    void act(std::string_view action, std::string_view target = {}, std::string_view text = {});
    // Whether something has just come of an action: a double press isn't meant for what now stands under the mouse.
    bool just_answered() const;
    // In the line at the bottom, until another page is opened.
    void say(const std::string& text);
    Control* line() const;
    // To the end of what stands in the middle.
    void scroll_to_end();

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _add_contacts(Control& parent);
    void _add_middle(Control& parent);
    void _refresh();
    void _show_state();
    void _hear(const Value& answer);

    std::string _shown;
    Value _peer;
    std::string _said;
    double _answered = 0;

    phone_contacts* _contacts = nullptr;
    phone_group* _group = nullptr;
    Control* _heading = nullptr;
    soft_label* _title = nullptr;
    soft_button* _back = nullptr;
    Scroll* _scroll = nullptr;
    Weak<phone_page> _page;
    soft_button* _retry = nullptr;
    soft_label *_unread = nullptr, *_online = nullptr, *_link = nullptr, *_hint = nullptr;
};
