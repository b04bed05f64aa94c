// What a gang is about today: its announcement, its next level, its tasks. And who invites somebody that has none.
#include "Data/Models/gang_model.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Interface/text_area.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/idle_view.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double EMBLEM = 64;
// With less an invitation has its answers below it.
constexpr double ROOM = 480;

// Invitations --------------------------------------------------------------------------------------------------------

class invitation_card : public gang_card {
public:
    invitation_card(landscape_gang& screen, const Value& id) {
        auto* all = add<folding_row>(ROOM);
        auto* row = all->add<Row>();
        row->set_stretch(1);
        _emblem = gang_layout::picture(*row, "", EMBLEM);
        auto* texts = row->add<Column>();
        texts->set_gap(2);
        texts->set_align(Fill::center);
        texts->set_stretch(1);
        _name = concept_layout::text(*texts, "", 26);
        _caller = concept_layout::text(*texts, "", 20, FieldTheme::MUTED);
        auto* answers = all->add<Row>();
        answers->set_fill(Fill::end, Fill::center);
        const auto answer = [&](const char* caption, const char* action) {
            return concept_layout::button(*answers, caption, [&screen, id, action] {
                screen.act(action, Value::record({{"gang", id}}));
            });
        };
        soft_button* accept = answer("ПРИНЯТЬ", "gang_accept");
        accept->set_name("GangAccept");
        FieldTheme::primary(*accept);
        answer("НЕТ", "gang_decline")->set_name("GangDecline");
    }

    void show(const Value& invitation) {
        gang_layout::show_emblem(*_emblem, invitation["emblem"], invitation["color"]);
        _name->set_text(invitation["name"].text());
        community_layout::tint(*_name, gang_layout::ink(invitation["color"]));
        _caller->set_text(worded("Уровень %d · зовёт %s", invitation["level"].whole(), invitation["by"].text()));
    }

private:
    pixel_art* _emblem;
    soft_label *_name, *_caller;
};

class invitations_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value& invitations = screen.snapshot()["invites"];
        _nobody->set_visible(invitations.empty());
        _called->set_visible(!invitations.empty());
        _list->show(
            invitations, [](const Value& one) { return one["id"].text(); },
            [this](const Value& one) { return make<invitation_card>(screen, one["id"]); },
            [](invitation_card& card, const Value& one) { card.show(one); });
    }

protected:
    void assemble() override {
        const Value& price = gang_model::rules()["register"];
        Column* about = concept_layout::panel(*this);
        community_layout::heading(*about, "БАНДЫ", "character");
        Column* words = concept_layout::hinted_scroll(*about)->add<Column>();
        concept_layout::text(*words, "Вы не состоите в банде.", 26, FieldTheme::GOLD);
        concept_layout::text(*words,
                             worded("Банду основывает игрок %d уровня: %s у Регистратора в столицах Авроры, Союза и "
                                    "Твердына. В банду приглашают игроков любого уровня.",
                                    price["level"].whole(), grouped(price["price"].whole(), "\u00A0") + "\u00A0₽"),
                             22);
        concept_layout::text(*words,
                             "У банды есть штаб с медиком, механиком и учителями, общий банк Общаг, налоги, ранги с "
                             "таблицей прав и ежедневные задания. Банды воюют за территории в Хищных землях и получают "
                             "с них деньги и припасы каждый час.",
                             22);
        Column* calls = concept_layout::panel(*this);
        community_layout::heading(*calls, "ПРИГЛАШЕНИЯ", "mail");
        _nobody = calls->add<idle_view>("Data/Art/Retro/ui/gang/hall.png", "Пока никто не позвал.", 0.5);
        auto* listed = calls->add<Column>();
        listed->set_stretch(1, 1);
        _called = listed;
        _list = concept_layout::hinted_scroll(*listed)->add<ShownList>();
        _list->set_gaps(0, 8);
    }

private:
    Control *_nobody = nullptr, *_called = nullptr;
    ShownList* _list = nullptr;
};

// Overview -----------------------------------------------------------------------------------------------------------

class task_card : public gang_card {
public:
    task_card() {
        auto* column = add<Column>();
        column->set_gap(4);
        auto* heading = column->add<Row>();
        _name = heading->add(FieldTheme::label("", 24));
        _name->set_most_lines(1);
        _name->set_stretch(1);
        _reward = heading->add(FieldTheme::label("", 20, FieldTheme::GOLD));
        _text = concept_layout::text(*column, "", 20, FieldTheme::MUTED);
        auto* way = column->add<Row>();
        _bar = community_layout::progress(*way);
        _count = way->add(FieldTheme::label("", 20));
    }

    void show(const Value& task) {
        const bool done = task["done"].boolean();
        const int64_t money = task["money"].whole(), target = task["target"].whole();
        _name->set_text(task["name"].text());
        community_layout::tint(*_name, done ? gang_layout::GOOD : FieldTheme::TEXT);
        _reward->set_text(worded("+%d опыта", task["xp"].whole()) +
                          (money > 0 ? " · +" + gang_model::money(money) : ""));
        _text->set_text(task["text"].text());
        gang_layout::show_progress(*_bar, task["progress"].whole(), std::max<int64_t>(target, 1));
        _count->set_text(worded("%d / %d", task["progress"].whole(), target) + (done ? " · готово" : ""));
    }

private:
    soft_label *_name, *_reward, *_text, *_count;
    Progress* _bar;
};

class overview_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value& gang = screen.gang();
        const std::string said = gang["motd"].text();
        _said->set_text(said.empty() ? "Босс пока ничего не объявлял." : said);
        community_layout::tint(*_said, said.empty() ? FieldTheme::MUTED : FieldTheme::TEXT);
        _change->set_visible(screen.may("motd"));
        const int64_t next = gang["xp_next"].whole(), debt = gang["debt"].whole();
        _next->set_text("Следующий уровень: " +
                        (next > 0 ? worded("%s · опыта %s из %s", gang["perk_next"].text(),
                                           grouped(gang["xp"].whole(), "\u00A0"), grouped(next, "\u00A0"))
                                  : std::string("банда на вершине.")));
        concept_layout::say(*_debt, debt > 0 ? worded("Ваш долг по налогу: %s. Спишется, как только появятся деньги.",
                                                      gang_model::money(debt))
                                             : "");
        _go->set_text(screen.is_boss() ? "РАСПУСТИТЬ БАНДУ" : "ПОКИНУТЬ БАНДУ");
        _tasks->show(
            gang["tasks"], [](const Value& task) { return task["name"].text(); },
            [](const Value&) { return make<task_card>(); },
            [](task_card& card, const Value& task) { card.show(task); });
    }

protected:
    void assemble() override {
        const gang_layout::Listing said = gang_layout::listing(*concept_layout::panel(*this));
        said.head->add(FieldTheme::label("ОБЪЯВЛЕНИЕ", 26, FieldTheme::GOLD));
        _said = concept_layout::text(*said.list, "", 22);
        _said->set_name("GangMotd");
        _change = concept_layout::button(*said.list, "ИЗМЕНИТЬ", [this] { _announce(); });
        _change->set_name("GangMotdChange");
        _next = concept_layout::text(*said.list, "", 20, FieldTheme::MUTED);
        _debt = concept_layout::text(*said.list, "", 20, gang_layout::DEBT);
        _go = concept_layout::button(*said.foot, "", [this] { _ask_to_go(); });
        _go->set_name("GangLeave");

        const gang_layout::Listing tasks = gang_layout::listing(*concept_layout::panel(*this, 1.5));
        tasks.head->add(FieldTheme::label("ЗАДАНИЯ НА СЕГОДНЯ", 26, FieldTheme::GOLD));
        _tasks = tasks.list->add<ShownList>();
        _tasks->set_name("GangTasks");
        _tasks->set_gaps(0, 8);
        concept_layout::text(*tasks.foot, "Задания меняются в полночь по Москве, вклад считается у всех участников.",
                             20, FieldTheme::MUTED);
    }

private:
    void _announce() {
        auto field = make<TextArea>("Что сказать банде");
        field->set_name("GangMotdText");
        field->set_rows(4);
        field->set_most(social_limits::GANG_LINE);
        field->set_text(screen.gang()["motd"].text());
        TextArea* typed = field.get();
        screen
            .ask("ОБЪЯВЛЕНИЕ", "СОХРАНИТЬ",
                 [this, typed] {
                     screen.act("gang_motd", Value::record({{"text", text::replace(typed->text(), "\n", " ")}}));
                 },
                 {720, 400})
            .add(std::move(field));
    }

    void _ask_to_go() {
        if (!screen.is_boss()) {
            Column& body = screen.ask("ПОКИНУТЬ БАНДУ", "ПОКИНУТЬ", [this] { screen.act("gang_leave"); }, {620, 300});
            concept_layout::text(body,
                                 "Долг по налогу сгорит, вклад останется в общаге. Вернуться можно только по новому "
                                 "приглашению.",
                                 20);
            return;
        }
        Column& body = screen.ask("РАСПУСТИТЬ БАНДУ", "РАСПУСТИТЬ", [this] { screen.act("gang_disband"); }, {620, 340});
        concept_layout::text(
            body,
            "Банда исчезнет насовсем, её территории станут ничьими. Распустить можно только пустую банду: сначала "
            "заберите вещи и деньги из общага. Купленные виды логова пропадут вместе с бандой. Или передайте банду "
            "другому во вкладке «Состав».",
            20);
    }

    soft_label *_said = nullptr, *_next = nullptr, *_debt = nullptr;
    soft_button *_change = nullptr, *_go = nullptr;
    ShownList* _tasks = nullptr;
};

}

Held<gang_page> gang_pages::invitations(landscape_gang& screen) {
    return make<invitations_page>(screen);
}

Held<gang_page> gang_pages::overview(landscape_gang& screen) {
    return make<overview_page>(screen);
}
