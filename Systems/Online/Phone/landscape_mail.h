// landscape_mail.h
// Letters and parcels: a page of thirty at the left, the one that is read at the right.
#pragma once
#include <string>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Column;
class ShownList;
class detail_dialog;
class idle_view;
class mail_paper;
class social_service;

class landscape_mail : public device_page {
public:
    landscape_mail() { set_name("MailView"); }

    social_service* service = nullptr;

protected:
    void assemble() override;

private:
    void _add_list(Control& parent);
    void _add_others(Control& parent);

    void _request();
    void _turn(int64_t letters);
    void _filter(bool unread_only);
    void _select(const Value& letter);
    void _delete(const char* action, const std::string& letter);
    void _hear(const Value& answer);
    void _hear_deletion(const Value& answer);
    void _fail(const std::string& message);
    void _show();
    Value _selected() const;

    // Null until they have arrived.
    Value _letters;
    int64_t _offset = 0;
    std::string _chosen;
    bool _unread_only = false;
    // Letters are being thrown away.
    bool _deleting = false;

    soft_button *_all = nullptr, *_unread = nullptr;
    ShownList* _list = nullptr;
    // What the list stands in, or why there is none.
    Control* _some = nullptr;
    idle_view* _nothing = nullptr;
    soft_button *_previous = nullptr, *_next = nullptr;
    soft_label* _hint = nullptr;
    soft_button *_delete_one = nullptr, *_delete_all = nullptr;
    detail_dialog* _question = nullptr;
    mail_paper* _paper = nullptr;
    soft_button* _other = nullptr;
};
