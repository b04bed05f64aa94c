// Who is in the gang, and what those above may do with those below.
#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/UI/safe_layout.h"

namespace {

// Limits what can be typed as a name in the invitation field.
constexpr int LONGEST_NAME = 64;
constexpr double ROW = 52, SIGN = 32, FACE = 150, FACE_ON_PHONE = 88;

// A member as one pressable line. The constructor lays out empty columns and show() rewrites all
// of them, so nothing of earlier data remains when the row is filled again.
class member_row : public soft_button {
public:
    member_row() {
        override("most_width", 0.0);
        FieldTheme::list_row(*this, false);
        set_least(0, ROW);
        auto* row = add<Row>();
        // The contents let the pointer through, so that a press anywhere on the line reaches the
        // button itself.
        row->set_pointer(Pointer::ignores);
        _sign = gang_layout::picture(*row, "", SIGN);
        // The same shares in each row, so that they stand below one another.
        const auto column = [row](double share, int points, const Colour& colour) {
            auto* text = row->add(FieldTheme::label("", points, colour));
            // One line of text, so that a long name doesn't make its row taller than the others.
            text->set_most_lines(1);
            text->set_stretch(share);
            text->set_least(share, 0);
            return text;
        };
        // The shares add up to 8.1: of 810 pixels to divide, the name would get about 300 and the
        // level 90.
        _name = column(3, 24, FieldTheme::TEXT);
        _rank = column(1.6, 20, FieldTheme::GOLD);
        _level = column(0.9, 20, FieldTheme::MUTED);
        _presence = column(1.1, 20, FieldTheme::MUTED);
        _debt = column(1.5, 20, gang_layout::DEBT);
    }

    void show(const Value& member) {
        const bool online = member["online"].boolean();
        const int64_t debt = member["debt"].whole();
        _sign->set_picture(community_layout::load(worded(gang_model::RANK_ICONS, member["rank"].text())));
        _name->set_text(member["name"].text());
        community_layout::tint(*_name, online ? FieldTheme::TEXT : FieldTheme::MUTED);
        _rank->set_text(gang_model::rank_name(member["rank"].view()));
        _level->set_text(worded("Ур. %d", member["level"].whole()));
        _presence->set_text(online ? "в сети" : "не в сети");
        community_layout::tint(*_presence, online ? gang_layout::GOOD : FieldTheme::MUTED);
        // Without a debt the text is empty but the column remains, which keeps the other columns
        // in line with the rows around.
        _debt->set_text(debt > 0 ? "долг " + gang_model::money(debt) : "");
    }

private:
    pixel_art* _sign;
    soft_label *_name, *_rank, *_level, *_presence, *_debt;
};

// Lists the members, sends invitations, and opens a window about the member whose row is pressed.
// What a player may do is asked of the screen each time, both when the page refreshes and when the
// window opens, so the buttons follow his present rights.
class members_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value& gang = screen.gang();
        const Value& members = gang["members"];
        _count->set_text(worded("%d из %d", members.size(), gang["members_cap"].whole()));
        // Hides the field and its button together, since both are inside this row.
        _invitation->set_visible(screen.may("invite"));
        // The id is the key of a row, as names aren't needed to be unique for this list to work.
        _list->show(
            members, [](const Value& member) { return member["id"].text(); },
            [this](const Value& member) {
                auto row = make<member_row>();
                row->set_name("GangMember_" + member["id"].text());
                // Keeps a copy of the id, not of the member: the row may stay while rank or debt
                // change, and _open_menu() looks the member up afresh.
                row->pressed.connect(this, [this, id = member["id"]] { _open_menu(id); });
                return row;
            },
            [](member_row& row, const Value& member) { row.show(member); });
    }

    // A name that was refused stays, to be mended.
    void hear(const std::string& action) override {
        // Other actions leave the typed name alone.
        if (action != "gang_invite")
            return;
        // The field must be emptied for the placeholder with the answer to be seen.
        _name->set_text("");
        _name->set_placeholder("Приглашение отправлено");
    }

protected:
    void assemble() override {
        const gang_layout::Listing all = gang_layout::listing(*concept_layout::panel(*this));
        auto* head = all.head->add<Row>();
        _count = head->add(FieldTheme::label("", 26, FieldTheme::GOLD));
        _count->set_stretch(1);
        auto* invitation = head->add<Row>();
        invitation->set_gap(8);
        invitation->set_stretch(2);
        // Kept only so that refresh() can show or hide the whole row.
        _invitation = invitation;
        _name = invitation->add<soft_line_edit>("Ник игрока");
        _name->set_name("GangInviteName");
        _name->set_most(LONGEST_NAME);
        _name->set_stretch(1);
        // Shared by the Enter key and the button. Spaces around the name are cut off before it is
        // sent; the field itself stays as it is until hear() learns of the invitation.
        const auto invite = [this] { screen.act("gang_invite", Value::record({{"name", text::trim(_name->text())}})); };
        _name->submitted.connect(this, invite);
        concept_layout::button(*invitation, "ПРИГЛАСИТЬ", invite)->set_name("GangInvitation");
        all.scroll->set_name("GangMembers");
        _list = all.list->add<ShownList>();
        _list->set_gaps(0, 8);
    }

private:
    // Everybody gets the portrait and the figures; the actions below them depend on rank and
    // rights.
    void _open_menu(const Value& id) {
        // A copy, so that the window is built from one state of the member and not from a
        // reference into the list.
        Value member;
        for (const Value& one : screen.gang()["members"].items())
            if (one["id"] == id)
                member = one;
        // He may have left the gang after the row was made; then no window opens.
        if (member.is_null())
            return;
        // The question's own action does nothing, because the choice is made with the buttons
        // added further down.
        Column& question = screen.ask(text::upper(member["name"].view()), "", [] {}, {860, 560});
        auto* row = question.add<Row>();
        const double side = safe_layout::phone() ? FACE_ON_PHONE : FACE;
        auto* face = row->add<community_portrait>();
        face->set_least(side, side);
        face->set_fill(Fill::start, Fill::start);
        face->show(member["equipment"], member["name"].view());
        auto& body = *row->add<Column>();
        body.set_stretch(1);
        concept_layout::text(
            body,
            worded("%s · уровень %d · внёс в общаг %s · налог уплачен %s", gang_model::rank_name(member["rank"].view()),
                   member["level"].whole(), gang_model::money(member["given"].whole()),
                   gang_model::money(member["paid"].whole())),
            20, FieldTheme::MUTED);
        // Nobody acts on himself here, nor on a rank that he doesn't command. This must stay ahead
        // of all the actions, as the checks after it look only at the player's rights and not at
        // whom they are used on.
        if (id == screen.profile["id"] || !screen.commands(member["rank"].view()))
            return;
        if (screen.may("promote"))
            _add_ranks(body, member);
        if (screen.may("kick"))
            _add_action(body, "ВЫГНАТЬ ИЗ БАНДЫ", "gang_kick", id)->set_name("GangKick");
        // Handing over the gang depends on being its boss, not on a right that a rank could have.
        if (screen.is_boss())
            _add_action(body, "ПЕРЕДАТЬ БАНДУ ЕМУ", "gang_transfer", id)->set_name("GangTransfer");
    }

    // Offers only ranks that the player commands, by the same test that the member's present rank
    // has passed. If he commands two of them, two buttons fill one line of the grid.
    void _add_ranks(Column& body, const Value& member) {
        auto* ranks = body.add<Grid>(2);
        ranks->set_even(true);
        ranks->set_gaps(8, 8);
        for (const std::string& rank : gang_model::rank_ids()) {
            if (!screen.commands(rank))
                continue;
            soft_button* button =
                _add_action(*ranks, text::upper(gang_model::rank_name(rank)), "gang_rank", member["id"], rank);
            button->set_name("GangRank_" + rank);
            // Marks the rank that the member has now.
            FieldTheme::selection(*button, member["rank"].view() == rank);
        }
    }

    // Makes a button that closes the window and sends the action. The pointer `action` is kept
    // until the press, so it must outlive the button; the callers pass string literals.
    soft_button* _add_action(Control& parent, std::string caption, const char* action, const Value& user,
                             const std::string& rank = {}) {
        Value payload = Value::record({{"user", user}});
        // Only a change of rank carries this key; for "gang_kick" and "gang_transfer" the payload
        // holds the user alone.
        if (!rank.empty())
            payload.set("rank", rank);
        soft_button* button = concept_layout::button(parent, std::move(caption), [this, action, payload] {
            screen.stop_asking();
            screen.act(action, payload);
        });
        button->override("most_width", 0.0);
        button->set_stretch(1);
        return button;
    }

    // Empty until assemble() has made the controls; refresh() and hear() use them without a check,
    // so they must come after it.
    soft_label* _count = nullptr;
    Control* _invitation = nullptr;
    soft_line_edit* _name = nullptr;
    ShownList* _list = nullptr;
};

}

// Gives the page out as a gang_page; its class isn't visible outside this file.
Held<gang_page> gang_pages::members(landscape_gang& screen) {
    return make<members_page>(screen);
}
