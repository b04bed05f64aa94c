#include "Systems/Online/player_menu.h"

#include "Data/Models/black_market_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/online_layout.h"

namespace {

constexpr int NUMBER = 26;
constexpr Size WANTED{760, 0};
constexpr double PORTRAIT = 150, PORTRAIT_ON_PHONE = 110;
constexpr double HEIGHT = 84, HEIGHT_ON_PHONE = 64;

struct Choice {
    const char* caption;
    // None only closes the menu.
    const char* action;
};
constexpr Choice CHOICES[] = {{"Пригласить в группу", "invite_group"},
                              {"Добавить в друзья", "friend_request"},
                              {"Осмотреть", "inspect"},
                              {"Обмен", "trade_request"},
                              {"Вызвать на дуэль", "duel_request"},
                              {"Закрыть", ""}};

Colour name_colour(const Value& person) {
    const Value row = rows::find(black_market_model::data()["palettes"]["nick"], "id", person["name_color"]);
    return Colour::from_hex(row["color"].text(), FieldTheme::GOLD);
}

}

player_menu::player_menu(const Value& person, social_service& service) : Popup(NUMBER) {
    set_name("PlayerMenu");
    join_group(WINDOWS);
    set_shade(rgb(0, 0.6f));
    set_closes_outside(true);
    const bool phone = safe_layout::phone();
    Column* column = online_layout::window(*this, WANTED);
    auto* head = column->add<Row>();
    head->set_gap(16);
    auto* portrait = head->add<community_portrait>();
    portrait->set_least(phone ? PORTRAIT_ON_PHONE : PORTRAIT, phone ? PORTRAIT_ON_PHONE : PORTRAIT);
    portrait->show(person["equipment"], person["name"].view());
    auto* texts = head->add<Column>();
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    texts->set_gap(4);
    texts->add(FieldTheme::label(person["name"].text("Выживший"), 30, name_colour(person)))->set_wrapped(true);
    texts->add(FieldTheme::label(worded("Ур. %d", person["level"].whole(1)), 20, FieldTheme::MUTED));

    auto* grid = column->add<Grid>(2);
    grid->set_even(true);
    grid->set_gaps(10, 10);
    const bool is_comrade = !rows::find(service.snapshot()["group"]["members"], "id", person["id"]).is_null();
    for (const Choice& choice : CHOICES) {
        auto* button = grid->add<soft_button>(choice.caption);
        button->set_enabled(!is_comrade || std::string_view(choice.action) != "invite_group");
        button->set_name(std::string("PlayerAction_") + choice.action);
        button->set_wrapped(true);
        button->set_stretch(1);
        button->override("most_width", 0.0);
        button->set_least(0, phone ? HEIGHT_ON_PHONE : HEIGHT);
        button->pressed.connect(this, [this, &service, action = choice.action, id = person["id"].text()] {
            if (*action)
                service.act(action, id);
            free_later();
        });
    }
}
