// The phone's plain pages: its menu, friends and requests, conversations, the search, invitations, what is new.
#include "Data/Models/game_data.h"
#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Phone/phone_page.h"
#include "Systems/Online/Phone/phone_person.h"
#include "Systems/Online/Phone/phone_row.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/online_dot.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/UI/safe_layout.h"

namespace {

// Of the last message.
constexpr size_t SHOWN_LETTERS = 48;
constexpr double ROW = 56, ICON = 36, FACE = 64;

soft_button* wide_button(Control& parent, std::string caption, std::function<void()> act) {
    soft_button* button = concept_layout::button(parent, std::move(caption), std::move(act));
    button->override("most_width", 0.0);
    button->set_wrapped(true);
    button->set_least(0, ROW);
    button->set_stretch(1);
    return button;
}

std::string id_of(const Value& record) {
    return record["id"].text();
}

// Somebody waits for an answer: who and what, then a button for each answer.
class question_row : public Column {
public:
    struct Answer {
        const char* caption;
        const char* action;
    };

    question_row(landscape_phone& phone, std::vector<Answer> answers) : _phone(phone) {
        set_gap(4);
        auto* who = add<Row>();
        who->set_gap(12);
        _face = who->add<community_portrait>();
        _face->set_least(FACE, FACE);
        _text = concept_layout::text(*who, "", 20);
        auto* row = add<Row>();
        row->set_gap(8);
        for (const Answer& answer : answers)
            _buttons.push_back(wide_button(*row, answer.caption, [this, answer] {
                if (!_phone.just_answered())
                    _phone.act(answer.action, _target);
            }));
        if (answers.size() > 1)
            FieldTheme::primary(*_buttons[0]);
    }

    // `person` asks; the answer goes to `target`.
    void show(const Value& person, const std::string& text, std::string target) {
        _target = std::move(target);
        const PublicProfile known = _phone.known(person);
        _face->show(known.equipment, known.name);
        _text->set_text(known.name + text);
        for (soft_button* button : _buttons)
            button->set_enabled(_phone.live());
    }

private:
    landscape_phone& _phone;
    std::string _target;
    community_portrait* _face;
    soft_label* _text;
    std::vector<soft_button*> _buttons;
};

// Menu ---------------------------------------------------------------------------------------------------------------

class home_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "СВЯЗЬ СЕКТОРА"; }
    std::string_view back() const override { return ""; }

    void refresh() override {
        const Value snapshot = phone.snapshot();
        bool asked = false;
        for (const Value& request : snapshot["requests"].items())
            asked |= request["incoming"].boolean();
        const bool invited =
            !snapshot["invites"].empty() || !snapshot["duel_invites"].empty() || !snapshot["trade_invites"].empty();
        _friends->set_text(asked ? "Друзья · !" : "Друзья");
        _group->set_text(invited ? "Приглашения / Группа · !" : "Приглашения / Группа");
        const std::string name = snapshot["self"]["name"].text();
        _name->set_text(name.empty() ? "" : "Ваш позывной: " + name);
    }

protected:
    void assemble() override {
        const auto way = [this](const char* caption, const char* page) {
            soft_button* button = wide_button(*this, caption, [this, page] { phone.navigate(page); });
            button->set_icon(Picture::load(worded("Data/Art/Phone/Icons/%s.png", page)), ICON);
            return button;
        };
        _friends = way("", "friends");
        way("Сообщения", "messages");
        _group = way("", "group");
        way("История обновлений", "updates");
        _name = concept_layout::text(*this, "", 20, FieldTheme::MUTED);
    }

private:
    soft_button *_friends = nullptr, *_group = nullptr;
    soft_label* _name = nullptr;
};

// Friends ------------------------------------------------------------------------------------------------------------

class friend_row : public Row {
public:
    explicit friend_row(landscape_phone& phone) {
        _dot = add<online_dot>();
        _text = concept_layout::text(*this, "", 20);
        concept_layout::button(*this, "···", [this, &phone] { phone.open_person(Value(_friend)); });
    }
    void show(const Value& person, bool online) {
        _friend = person;
        _dot->set_online(online);
        _dot->set_tooltip(online ? "В сети" : "Не в сети");
        _text->set_text(worded("%s\nУр. %d", person["name"].text(), person["level"].whole(1)));
    }

private:
    Value _friend;
    online_dot* _dot;
    soft_label* _text;
};

// While somebody asks or is asked: the requests, then the friends. Else the first friend's profile, or one's own.
class friends_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return _asking ? "ДРУЗЬЯ" : "ПРОФИЛЬ ИГРОКА"; }
    std::string_view back() const override { return ""; }

    void refresh() override {
        const Value snapshot = phone.snapshot();
        const Value &requests = snapshot["requests"], &friends = snapshot["friends"];
        const Value shown = friends.empty() ? snapshot["self"] : friends[0];
        _asking = !requests.empty();
        _lists->set_visible(_asking);
        _person->set_visible(!_asking && shown.is_record());
        _nobody->set_visible(!_asking && !shown.is_record());
        if (_person->visible())
            return _person->show(phone.known(shown));
        if (!_asking)
            return;
        _search->set_enabled(phone.live());
        _requests->show(
            requests, [](const Value& request) { return id_of(request) + (request["incoming"].boolean() ? "<" : ">"); },
            [this](const Value& request) {
                using Answers = std::vector<question_row::Answer>;
                return make<question_row>(phone,
                                          request["incoming"].boolean()
                                              ? Answers{{"Принять", "accept_friend"}, {"Отклонить", "remove_friend"}}
                                              : Answers{{"Отозвать", "remove_friend"}});
            },
            [](question_row& row, const Value& request) {
                const char* state = request["incoming"].boolean() ? " · просит дружбу" : " · заявка отправлена";
                row.show(request, state, id_of(request));
            });
        _friends->show(
            friends, id_of, [this](const Value&) { return make<friend_row>(phone); },
            [this](friend_row& row, const Value& person) {
                row.show(person, person["online"].boolean() && phone.connected());
            });
        _alone->set_visible(friends.empty());
    }

protected:
    void assemble() override {
        _person = add<phone_person>(phone);
        _nobody = concept_layout::text(*this, "Выберите контакт слева или найдите игрока по позывному.", 22,
                                       FieldTheme::MUTED);
        _lists = add<Column>();
        _search = wide_button(*_lists, "+ Добавить друга", [this] { phone.navigate("search"); });
        _requests = _lists->add<ShownList>();
        _friends = _lists->add<ShownList>();
        _alone = concept_layout::text(*_lists, "В эфире пока нет знакомых. Найдите друга по никнейму.", 20,
                                      FieldTheme::MUTED);
    }

private:
    bool _asking = false;
    phone_person* _person = nullptr;
    Column* _lists = nullptr;
    soft_button* _search = nullptr;
    ShownList *_requests = nullptr, *_friends = nullptr;
    soft_label *_alone = nullptr, *_nobody = nullptr;
};

// Conversations ------------------------------------------------------------------------------------------------------

class messages_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "СООБЩЕНИЯ"; }

    void refresh() override {
        const Value conversations = phone.snapshot()["conversations"];
        _nothing->set_visible(conversations.empty());
        _list->show(
            conversations, id_of,
            [this](const Value& peer) {
                auto row = make<phone_row>();
                row->pressed.connect(this, [this, peer] { phone.open_thread(peer); });
                return row;
            },
            [this](phone_row& row, const Value& peer) {
                const int64_t unread = peer["unread"].whole();
                row.show(peer["name"].text(), phone.known(peer).equipment, false,
                         unread > 0 ? worded(" · %d", unread) : "");
                row.first->set_text(std::string(text::first(peer["last"].view(), SHOWN_LETTERS)));
            });
    }

protected:
    void assemble() override {
        _nothing = concept_layout::text(*this, "Нет сообщений. Откройте контакт друга, чтобы написать.", 22,
                                        FieldTheme::MUTED);
        _list = add<ShownList>();
        _list->set_gaps(0, 8);
    }

private:
    soft_label* _nothing = nullptr;
    ShownList* _list = nullptr;
};

// Search -------------------------------------------------------------------------------------------------------------

class search_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "ПОИСК ИГРОКА"; }
    void refresh() override { _find->set_enabled(phone.live()); }

    void hear(const Value& answer) override {
        if (answer["action"].view() == "friend_request")
            return phone.navigate("friends");
        if (!answer["results"].is_list())
            return;
        phone.found = answer["results"];
        if (phone.found.empty())
            phone.say("Никого не найдено.");
        _name->set_text("");
        _show();
    }

protected:
    void assemble() override {
        auto* row = add<Row>();
        row->set_gap(8);
        _name = row->add<soft_line_edit>("Никнейм игрока");
        _name->set_name("SearchName");
        _name->set_most(64);
        _name->set_stretch(1);
        _name->set_least(0, 52);
        const auto search = [this] {
            safe_layout::end_typing();
            phone.act("search", "", _name->text());
        };
        _name->submitted.connect(this, search);
        _find = concept_layout::button(*row, "Найти", search);
        FieldTheme::primary(*_find);
        _list = add<ShownList>();
        _list->set_gaps(0, 8);
        _show();
        desktop_window::begin_typing(*_name);
    }

private:
    void _show() {
        _list->show(
            phone.found, id_of,
            [this](const Value& person) {
                auto row = make<phone_row>();
                row->set_name("Found_" + id_of(person));
                row->pressed.connect(this, [this, id = id_of(person)] { phone.act("friend_request", id); });
                return row;
            },
            [this](phone_row& row, const Value& person) {
                // He may have been asked since the search.
                const Value known = phone.snapshot();
                const std::string_view state = !rows::find(known["friends"], "id", person["id"]).is_null() ? "accepted"
                                               : !rows::find(known["requests"], "id", person["id"]).is_null()
                                                   ? "pending"
                                                   : person["friend_state"].view();
                row.show(person["name"].text(), phone.known(person).equipment);
                row.first->set_text(worded("Ур. %d", person["level"].whole(1)));
                row.second->set_text(state == "pending"    ? "Приглашение отправлено"
                                     : state == "accepted" ? "Уже в друзьях"
                                                           : "+ Отправить заявку");
            });
    }

    soft_line_edit* _name = nullptr;
    soft_button* _find = nullptr;
    ShownList* _list = nullptr;
};

// Invitations --------------------------------------------------------------------------------------------------------

struct Invitations {
    const char* section;
    // After his name.
    const char* text;
    const char* accept_caption;
    const char* accept;
    const char* decline;
};
constexpr Invitations INVITATIONS[] = {
    {"trade_invites", " предлагает обмен", "Принять обмен", "trade_accept", "trade_decline"},
    {"duel_invites", " вызывает на дуэль", "Принять дуэль", "duel_accept", "duel_decline"},
    {"invites", " приглашает в группу", "Присоединиться", "accept_invite", "decline_invite"}};

class invitations_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "МОЯ ГРУППА"; }

    void refresh() override {
        const Value snapshot = phone.snapshot();
        Value all = Value::list();
        for (size_t kind = 0; kind < std::size(INVITATIONS); kind++)
            for (const Value& invitation : snapshot[INVITATIONS[kind].section].items())
                all.add(Value::record({{"id", invitation["id"]}, {"kind", kind}, {"leader", invitation["leader"]}}));
        _invitations->show(
            all, [](const Value& one) { return std::to_string(one["kind"].whole()) + id_of(one); },
            [this](const Value& one) {
                const Invitations& kind = INVITATIONS[one["kind"].whole()];
                return make<question_row>(phone, std::vector<question_row::Answer>{{kind.accept_caption, kind.accept},
                                                                                   {"Отклонить", kind.decline}});
            },
            [](question_row& row, const Value& one) {
                row.show(one["leader"], INVITATIONS[one["kind"].whole()].text, id_of(one));
            });
        const Value& group = snapshot["group"];
        std::string names;
        for (const Value& member : group["members"].items())
            names += (member["id"] == group["leader"] ? "★ " : "● ") + member["name"].text() + "\n";
        _members->set_text(
            group.empty() ? worded("Пригласите друга через меню ···. В группе до %d игроков.", social_limits::GROUP)
                          : names + "Участники группы видны на любом расстоянии");
        _leave->set_visible(!group.empty());
        _leave->set_enabled(phone.live());
    }

protected:
    void assemble() override {
        _invitations = add<ShownList>();
        _members = concept_layout::text(*this, "", 22);
        _leave = wide_button(*this, "Покинуть группу", [this] { phone.act("leave_group"); });
    }

private:
    ShownList* _invitations = nullptr;
    soft_label* _members = nullptr;
    soft_button* _leave = nullptr;
};

// What is new --------------------------------------------------------------------------------------------------------

class updates_page : public phone_page {
public:
    using phone_page::phone_page;
    std::string title() const override { return "ЖУРНАЛ ВЕРСИЙ"; }

protected:
    void assemble() override {
        for (const Value& release : game_data::parsed("changelog.json")["releases"].items()) {
            auto* column = add<Column>();
            column->set_gap(2);
            concept_layout::text(*column, worded("%s · %s", release["version"].text(), release["title"].text()), 22,
                                 FieldTheme::GOLD);
            for (const Value& change : release["changes"].items())
                concept_layout::text(*column, "· " + change.text(), 20);
            add<Separator>();
        }
    }
};

}

Held<phone_page> phone_pages::home(landscape_phone& phone) {
    return make<home_page>(phone);
}

Held<phone_page> phone_pages::friends(landscape_phone& phone) {
    return make<friends_page>(phone);
}

Held<phone_page> phone_pages::messages(landscape_phone& phone) {
    return make<messages_page>(phone);
}

Held<phone_page> phone_pages::search(landscape_phone& phone) {
    return make<search_page>(phone);
}

Held<phone_page> phone_pages::invitations(landscape_phone& phone) {
    return make<invitations_page>(phone);
}

Held<phone_page> phone_pages::updates(landscape_phone& phone) {
    return make<updates_page>(phone);
}
