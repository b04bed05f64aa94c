// Letters to and from one friend.
#include <algorithm>

#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Phone/phone_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/draft_field.h"

namespace {

constexpr int DAY = 24 * 60;

// As the Sector's clocks have it, which are the same for everybody.
std::string time_of(double epoch) {
    // The fraction of a second is dropped, then whole minutes are taken within the day: 90061.7
    // gives 1501 minutes, 1501 % 1440 = 61, shown as 01:01.
    const int64_t minutes = static_cast<int64_t>(epoch) / 60 % DAY;
    return worded("%02d:%02d", minutes / 60, minutes % 60);
}

class message_row : public Column {
public:
    message_row() {
        set_gap(0);
        _sender = add(FieldTheme::label("", 18));
        _text = concept_layout::text(*this, "", 20);
    }
    void show(const std::string& sender, bool own, const Value& message) {
        _sender->set_text(sender + " · " + time_of(message["at"].real()));
        community_layout::tint(*_sender, own ? FieldTheme::MUTED : FieldTheme::GOLD);
        _text->set_text(message["text"].text());
    }

private:
    soft_label *_sender, *_text;
};

// Letters arrive through hear(), while refresh() only switches the send button. A sent letter or a
// grown unread count makes the page ask for the thread with "read", and the answer to that fills
// the list.
class thread_page : public phone_page {
public:
    using phone_page::phone_page;

    std::string title() const override { return phone.peer()["name"].text("ДИАЛОГ"); }
    std::string_view back() const override { return "messages"; }

    void refresh() override { _send->set_enabled(phone.live()); }

    void hear(const Value& answer) override {
        const Value& thread = answer["thread"];
        const Value& peer = phone.peer()["id"];
        // An answer about somebody else's thread must not fill this page.
        if (thread.is_record() && thread["peer"]["id"] == peer)
            _show(thread["messages"]);
        const std::string_view action = answer["action"].view();
        // Worked out for every answer, before the test below: inside it, a "send" would skip the
        // call and leave _unread behind.
        const bool more = _has_more(answer["social"]["conversations"], action == "refresh");
        if (action == "send")
            _draft->delivered(answer["sent_text"].view());
        if (action == "send" || more)
            defer([this] { phone.act("read", phone.peer()["id"].view()); });
    }

protected:
    void assemble() override {
        set_gap(12);
        _messages = add<ShownList>();
        auto* row = add<Row>();
        row->set_gap(8);
        _draft = row->add<draft_field>("Ваше сообщение…", social_limits::LETTER);
        _draft->set_name("MessageDraft");
        _draft->set_answer(phone.line());
        _draft->sent.connect(this,
                             [this](const std::string& text) { phone.act("send", phone.peer()["id"].view(), text); });
        _send = row->add(_draft->button("Отправить"));
    }

private:
    // Whoever may not read them is refused, and would only ask again for the same ones. What another answer shows first
    // counts with the next poll.
    bool _has_more(const Value& conversations, bool polled) {
        const int64_t unread = rows::find(conversations, "id", phone.peer()["id"])["unread"].whole();
        // Only a poll may raise the stored count; other answers can just lower it. With 2 stored,
        // a poll of 3 returns true and stores 3, and the next poll of 3 returns false. If another
        // answer says 4 first, 3 stays stored, so the poll with 4 still counts as more.
        const int64_t known = std::exchange(_unread, polled ? unread : std::min(_unread, unread));
        return polled && unread > known;
    }

    void _show(const Value& messages) {
        const Value own = phone.snapshot()["self"]["id"];
        const std::string name = phone.peer()["name"].text("Выживший");
        const size_t before = _messages->children().size();
        // Two may say the same at once; the list tells such rows apart by itself.
        _messages->show(
            messages,
            [](const Value& message) {
                // Sender, time to the thousandth and text together make the key, so a letter keeps
                // its row when the thread comes again.
                return worded("%s %.3f %s", message["sender"].text(), message["at"].real(), message["text"].text());
            },
            [](const Value&) { return make<message_row>(); },
            [&](message_row& row, const Value& message) {
                const bool is_own = message["sender"] == own;
                row.show(is_own ? "Вы" : name, is_own, message);
            });
        // Scrolls only when the number of letters changed, so a repeated answer doesn't pull the
        // reader away from older ones.
        if (messages.size() != before)
            phone.scroll_to_end();
    }

    ShownList* _messages = nullptr;
    int64_t _unread = 0;
    draft_field* _draft = nullptr;
    soft_button* _send = nullptr;
};

}

Held<phone_page> phone_pages::thread(landscape_phone& phone) {
    return make<thread_page>(phone);
}
