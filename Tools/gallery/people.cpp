// Other people: those who are near, friends, a group, and what the server says of them.
#include "Data/Models/item_catalog.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/inspect_view.h"
#include "Systems/Online/online_dot.h"
#include "Systems/Online/player_menu.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.7e9;
constexpr const char* LONGEST_NAME = "Ширококрылый_Журавлёнок1";

Value worn(std::initializer_list<std::pair<const char*, const char*>> things) {
    Value equipment = Value::record();
    for (const auto& [slot, item] : things)
        equipment.set(slot, item_catalog::make_instance(item, std::string("seen_") + slot));
    return equipment;
}

Value person(const char* id, const char* name, int level, bool online = true) {
    return Value::record({{"id", id}, {"name", name}, {"level", level}, {"online", online}});
}

Value near_by(const char* id, const char* name, int level, double away) {
    Value one = person(id, name, level);
    one.set("map_id", "razdolye");
    one.set("distance_km", away);
    one.set("health", 74);
    one.set("max_health", 120);
    one.set("equipment", worn({{"head", "dozor_head"},
                               {"chest", "dozor_chest"},
                               {"legs", "dozor_legs"},
                               {"feet", "dozor_feet"},
                               {"backpack", "tourist_backpack"},
                               {"primary_weapon", "sks"},
                               {"melee", "crowbar"}}));
    return one;
}

// The server's answer in a world where one knows nobody yet.
Value nobody() {
    return Value::record({{"social", Value::record({{"server_time", NOW}, {"self", person("1", "Волк_07", 23)}})},
                          {"social_revision", "1"}});
}

Value answer_with(const char* section, const Value& content) {
    Value answer = nobody();
    answer.set({"social", section}, content);
    return answer;
}

Value member(const char* id, const char* name, int level, bool online) {
    Value one = near_by(id, name, level, 1.24);
    one.set("online", online);
    one.set("connected", online);
    return one;
}

template <int COUNT>
void open_group(Control& window) {
    Value members =
        Value::list({member("1", "Волк_07", 23, true), member("2", LONGEST_NAME, 12, true),
                     member("3", "Лис", 4, false), member("4", "Мама Дима", 31, true), member("5", "Щ", 100, true)});
    while (members.size() > COUNT)
        members.remove(members.size() - 1);
    landscape_screen* screen =
        gallery_device::open(window, "character", gallery_device::owner(),
                             answer_with("group", Value::record({{"leader", "1"}, {"members", members}})));
    window.after(0.1, [screen] {
        auto* group = screen->find<Control>("OnlineGroup");
        group->above<Scroll>()->show(group);
    });
}

void open_menu(Control& window) {
    landscape_screen* screen = gallery_device::open(window, "statistics", gallery_device::owner(), nobody());
    screen->add<player_menu>(near_by("2", LONGEST_NAME, 12, 0.04), *screen->social_service);
}

void open_inspection(Control& window) {
    Value seen = near_by("2", LONGEST_NAME, 12, 0.04);
    seen.set("gang_name", "Полуночники");
    landscape_screen* screen = gallery_device::open(window, "statistics", gallery_device::owner(), nobody());
    screen->add<inspect_view>(seen)->find<Button>("chest")->click();
}

void open_banners(Control& window) {
    gallery_device::open(window, "statistics", gallery_device::owner(),
                         answer_with("account", Value::record({{"reset_at", NOW + 3000}, {"admin_edit", true}})));
}

void open_lost(Control& window) {
    gallery_device::open(window, "statistics", gallery_device::owner(), nobody())->social_service->stop();
}

}

void show_people(Column& page) {
    auto* portraits = row_of(*section(page, "Портреты: знакомый, незнакомый"));
    for (const Size size : {Size{88, 88}, Size{180, 220}, Size{330, 400}})
        for (const bool known : {true, false}) {
            auto* portrait = portraits->add<community_portrait>();
            portrait->set_least(size);
            portrait->set_fill(Fill::start, Fill::start);
            portrait->update_profile(known ? near_by("2", LONGEST_NAME, 12, 0.04) : person("3", "Лис", 4));
        }
    auto* column = section(page, "Заголовок, лампы, даты");
    const community_layout::Heading heading = community_layout::heading(*column, "СВЯЗЬ", "phone");
    for (const bool online : {true, false})
        heading.row->add<online_dot>(online);
    column->add(FieldTheme::label(community_layout::date(NOW, true)));
}

std::vector<GalleryScreen> people_screens() {
    return {{"people_banners", "Сброс и правка персонажа", open_banners},
            {"people_lost", "Нет связи", open_lost},
            {"people_group", "Группа", open_group<5>},
            {"people_pair", "Группа из двоих", open_group<2>},
            {"people_menu", "Что можно сделать с игроком", open_menu},
            {"people_inspection", "Осмотр игрока", open_inspection}};
}
