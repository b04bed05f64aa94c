// Other people: those who are near, friends, a group, and what the server says of them.
#include "Data/Models/item_catalog.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/inspect_view.h"
#include "Systems/Online/online_dot.h"
#include "Systems/Online/player_menu.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// Stamps in these answers are counted from this one moment, which also goes out as server_time:
// the trade deadline is NOW + 4.2, the letter with id 2 is NOW - 14000. Differences between them
// are therefore the same on each run, whatever the real clock says.
constexpr double NOW = 1.7e9;
// 24 characters but 46 bytes in UTF-8, since 22 of them are Cyrillic. It stands wherever a row,
// title or bubble has to prove that a long name fits.
constexpr const char* LONGEST_NAME = "Ширококрылый_Журавлёнок1";

// The second argument of make_instance comes from the slot, so "head" gives "seen_head". Such ids
// differ within one set of equipment but repeat between two people dressed here.
Value worn(std::initializer_list<std::pair<const char*, const char*>> things) {
    Value equipment = Value::record();
    for (const auto& [slot, item] : things)
        equipment.set(slot, item_catalog::make_instance(item, std::string("seen_") + slot));
    return equipment;
}

// The short form of somebody, enough for a friend in a list. near_by() starts from it and adds
// place, health and equipment.
Value person(const char* id, const char* name, int level, bool online = true) {
    return Value::record({{"id", id}, {"name", name}, {"level", level}, {"online", online}});
}

// Leaves online at person()'s default of true; member() overwrites it afterwards. The clothes are
// the same for whoever is asked for, so only id, name, level and distance tell two results apart.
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
    // The player is id "1" here. The group, the thread and the trade use the same id for him, so
    // it can't be changed in this place alone. The revision lies beside "social", not inside it.
    return Value::record({{"social", Value::record({{"server_time", NOW}, {"self", person("1", "Волк_07", 23)}})},
                          {"social_revision", "1"}});
}

// Writes one section next to the server_time and self that nobody() supplies, so a page gets a
// whole answer with a single thing in it.
Value answer_with(const char* section, const Value& content) {
    Value answer = nobody();
    answer.set({"social", section}, content);
    return answer;
}

// near_by() has already said online, so the flag is written again here, and connected always goes
// with it.
Value member(const char* id, const char* name, int level, bool online) {
    Value one = near_by(id, name, level, 1.24);
    one.set("online", online);
    one.set("connected", online);
    return one;
}

template <int COUNT>
void open_group(Control& window) {
    // Names run from one letter to the longest and levels from 4 to 100, with one member offline,
    // so the rows differ in width and state.
    Value members =
        Value::list({member("1", "Волк_07", 23, true), member("2", LONGEST_NAME, 12, true),
                     member("3", "Лис", 4, false), member("4", "Мама Дима", 31, true), member("5", "Щ", 100, true)});
    // Cuts from the end: COUNT = 2 keeps ids "1" and "2", and so the leader "1" is still among the
    // members. COUNT = 5 cuts nothing.
    while (members.size() > COUNT)
        members.remove(members.size() - 1);
    landscape_screen* screen =
        gallery_device::open(window, "character", gallery_device::owner(),
                             answer_with("group", Value::record({{"leader", "1"}, {"members", members}})));
    // The group is looked up only when the wait is over, not while the screen is being opened.
    // Then the Scroll above it is asked to bring it into view. The callback holds a bare pointer,
    // so the screen has to live until then.
    window.after(0.1, [screen] {
        auto* group = screen->find<Control>("OnlineGroup");
        group->above<Scroll>()->show(group);
    });
}

void open_menu(Control& window) {
    landscape_screen* screen = gallery_device::open(window, "statistics", gallery_device::owner(), nobody());
    // The menu is laid over an ordinary page and gets the screen's own social_service by
    // reference, so the screen must be opened first.
    screen->add<player_menu>(near_by("2", LONGEST_NAME, 12, 0.04), *screen->social_service);
}

// false shows a person as first seen; true shows one of the player's own gang with a worn thing
// already picked.
template <bool CHOSEN>
void open_inspection(Control& window) {
    Value seen = near_by("2", LONGEST_NAME, 12, 0.04), own = gallery_device::owner();
    // Without CHOSEN the other person has no gang_name key at all, while the player is in a gang
    // in both cases. With it the two names are equal.
    if (CHOSEN)
        seen.set("gang_name", "Полуночники");
    own.set({"gang", "name"}, "Полуночники");
    // Added ahead of the device, so the service is already in the window when the screen and the
    // inspect_view are built.
    window.add<gang_service>();
    landscape_screen* screen = gallery_device::open(window, "statistics", own, nobody());
    inspect_view* opened = screen->add<inspect_view>(seen, own);
    // The button bears the name of a slot, and "chest" is one of those that near_by() fills, so
    // there is a thing to show.
    if (CHOSEN)
        opened->find<Button>("chest")->click();
}

// Friends, people around, a group, requests and letters: as much as there ever is.
Value full() {
    // Starts from nobody(), so server_time, self and the revision are there before the sections
    // are put in.
    Value answer = nobody();
    // Holds answer by reference: each call writes straight into the value returned below, and a
    // second call with the same section would replace the first.
    const auto put = [&answer](const char* section, const Value& content) { answer.set({"social", section}, content); };
    // Id "2" is the same person in friends, players, conversations and the group, so pages that
    // match people by id find him in each list. "3" comes from person() and has no equipment or
    // distance.
    Value friends = Value::list({near_by("2", LONGEST_NAME, 12, 0.04), person("3", "Лис", 4, false)});
    // The name serves as the id too, which keeps these six apart from the numbered people.
    for (const char* name : {"Тихий_Омут", "Мама Дима", "Щ", "Дед Архип", "Гвоздь", "Рыжая"})
        friends.add(person(name, name, 17, name[0] == name[1]));
    put("friends", friends);
    put("players", Value::list({near_by("2", LONGEST_NAME, 12, 0.04), near_by("6", "Толик", 3, 0.12)}));
    // One conversation with unread messages and a long last line, one with none and a short line.
    put("conversations",
        Value::list({Value::record({{"id", "2"},
                                    {"name", LONGEST_NAME},
                                    {"unread", 12},
                                    {"last", "Я у колодца, жду ещё десять минут и ухожу на болота без тебя"}}),
                     Value::record({{"id", "3"}, {"name", "Лис"}, {"unread", 0}, {"last", "Спасибо за тушёнку!"}})}));
    // An invitation to a group and one to a trade have the same shape, an id and a leader with a
    // name; only the section tells them apart.
    put("invites", Value::list({Value::record({{"id", "i1"}, {"leader", Value::record({{"name", LONGEST_NAME}})}})}));
    put("trade_invites", Value::list({Value::record({{"id", "i2"}, {"leader", Value::record({{"name", "Толик"}})}})}));
    // Totals are written by hand, not counted. This one equals the sum over the conversations
    // above, 12 + 0, so change them together.
    put("unread", 12);
    put("online", 148);
    put("badge_count", 15);
    put("group",
        Value::record({{"leader", "1"},
                       {"members", Value::list({member("1", "Волк_07", 23, true), member("2", LONGEST_NAME, 12, true),
                                                member("5", "Щ", 100, true)})}}));
    return answer;
}

// Makes an opener for the list of screens instead of opening anything itself. The closure copies
// the pointer way, not the text, so the text must live as long as the list does; string constants
// do.
std::function<void(Control&)> phone(const char* way, bool is_full) {
    return [=](Control& window) {
        landscape_screen* screen =
            gallery_device::open(window, "phone", gallery_device::owner(), is_full ? full() : nobody());
        // With an empty way nothing is clicked and the phone stays on the page it opened with.
        // Otherwise way is the name of a button on that page.
        if (*way)
            screen->page()->find<Button>(way)->click();
    };
}

void open_menu_of_phone(Control& window) {
    landscape_screen* screen = gallery_device::open(window, "phone", gallery_device::owner(), full());
    // Goes to the menu by a direct call, without a button. The cast relies on "phone" opening a
    // landscape_phone.
    dynamic_cast<landscape_phone*>(screen->page())->navigate("home");
}

// Somebody asks to be friends.
void open_requests(Control& window) {
    Value answer = full();
    // One request comes from somebody else and one was sent by the player, so both kinds of row
    // appear. The rest of the world stays as full() made it.
    answer.set({"social", "requests"},
               Value::list({Value::record({{"id", "7"}, {"name", LONGEST_NAME}, {"incoming", true}}),
                            Value::record({{"id", "8"}, {"name", "Толик"}, {"incoming", false}})}));
    gallery_device::open(window, "phone", gallery_device::owner(), answer);
}

void open_thread(Control& window) {
    landscape_screen* screen = gallery_device::open(window, "phone", gallery_device::owner(), full());
    // The thread is opened before its messages exist. The second answer below names the same peer,
    // id "2", and brings them to the page that is already open.
    dynamic_cast<landscape_phone*>(screen->page())->open_thread(person("2", LONGEST_NAME, 12));
    Value messages = Value::list();
    const char* said[] = {"Привет! Ты где?", "У Бекена. Он опять ищет рюкзак и просит не смеяться.",
                          "Возьми два бинта и хлеба. Я у колодца, собаки загнали меня на крышу. Шучу. Но бинты возьми.",
                          "Иду."};
    // Even messages are from "2" and odd ones from "1", the player. As there are four phrases, an
    // even number, each phrase keeps its speaker through all three rounds. They are a minute
    // apart, the last at NOW + 660.
    for (int i = 0; i < 12; i++)
        messages.add(Value::record({{"sender", i % 2 ? "1" : "2"}, {"at", NOW + 60 * i}, {"text", said[i % 4]}}));
    Value answer = full();
    // The thread lies at the top of the answer, beside "social" and not inside it as the sections
    // of full() do.
    answer.set("thread", Value::record({{"peer", person("2", LONGEST_NAME, 12)}, {"messages", messages}}));
    screen->social_service->pretend(answer);
}

// The id also sets the age: letter 1 is 7000 seconds old and letter 5 is 35000, so a list in order
// of id runs from newest to oldest. item may be empty, a single thing, or a record with a bundle
// and money.
Value letter(int id, const char* subject, const char* body, const Value& item, bool seen) {
    return Value::record({{"id", std::to_string(id)},
                          {"subject", subject},
                          {"body", body},
                          {"item", item},
                          {"at", NOW - 7000 * id},
                          {"seen", seen},
                          {"claimed", false}});
}

// CHOSEN is the number of the letter to open, 1 to 5; 0 gives an empty box and clicks nothing.
template <int CHOSEN>
void open_mail(Control& window) {
    landscape_screen* screen = gallery_device::open(window, "mail", gallery_device::owner(), full());
    const Value stew = item_catalog::make_instance("stew", "s"), sks = item_catalog::make_instance("sks", "k"),
                water = item_catalog::make_instance("canteen_clean", "w");
    // Not an item but a record of several things and two sums, put in the same field of the letter
    // where others have one item.
    Value parcel = Value::record({{"bundle", Value::list({sks, stew, water})}, {"rubles", 350}, {"zps", 20}});
    Value letters =
        Value::list({letter(1, "Посылка от тёти Зои",
                            "Милый, тут тушёнка и ружьё дяди Коли. Ружьё верни, тушёнку не надо.", parcel, false),
                     letter(2, "Продажа на рынке", "Карабин СКС × 1. Покупатель просил передать, что рад.", {}, false),
                     letter(3, "Покупка на рынке", "Забирайте, пока не остыло.", stew, true),
                     letter(4, "План по урожаю",
                            "Ведомость принята. За три мешка сверх плана — благодарность и подпись.", {}, true),
                     letter(5, "Возврат с рынка", "Срок вышел, никто не взял.", sks, true)});
    Value answer = full();
    answer.set("mail",
               Value::record({{"offset", 0}, {"more", true}, {"letters", CHOSEN > 0 ? letters : Value::list()}}));
    // The answer that opened the screen had no mail in it. The letters arrive only here, so this
    // has to come before the click that looks for one of them.
    screen->social_service->pretend(answer);
    if (CHOSEN > 0)
        screen->page()->find<Button>("Letter_" + std::to_string(CHOSEN))->click();
}

template <int LINES>
void open_chat(Control& window) {
    const std::pair<const char*, const char*> said[] = {
        {"Волк_07", "Кто на заставу? Караван через десять минут."},
        {LONGEST_NAME, "Я. Только патроны заберу."},
        {"Дед Архип",
         "Меняю дрель на ременную передачу, можно с доплатой. Пишите письмом, в чате не отвечаю: руки в "
         "масле, а телефон один на всю деревню, и тот у Зои."},
        {"Щ", "Дрель твоя ещё в том году сгорела :)"}};
    Value lines = Value::list();
    // The four phrases go round: 40 lines are ten rounds, 40 seconds apart, the last at NOW +
    // 1560.
    for (int i = 0; i < LINES; i++)
        lines.add(Value::record({{"name", said[i % 4].first}, {"text", said[i % 4].second}, {"at", NOW + 40 * i}}));
    // Silence is shown in a world with nobody in it. The chat section is set in both cases, so the
    // page gets an empty list and not a missing one.
    Value answer = LINES > 0 ? full() : nobody();
    answer.set({"social", "chat"}, lines);
    gallery_device::open(window, "chat", gallery_device::owner(), answer);
}

// Builds two lists in step: items with only id and quantity, and display_items with the whole
// things. One index means the same thing in both, and whoever removes from one must remove from
// the other.
Value offered(std::initializer_list<const char*> things, int64_t rubles) {
    Value stacks = Value::list(), shown = Value::list();
    for (const char* id : things) {
        // The id comes from the item's name, "sks" giving "offered_sks", so a name may stand only
        // once in a list. The two offers of a trade share no name either, since both end up in one
        // inventory.
        Value item = item_catalog::make_instance(id, std::string("offered_") + id);
        // What can be stacked is offered as a full stack. Things with a limit of 1 keep the
        // quantity that make_instance gave them.
        if (item_catalog::stack_limit(id) > 1)
            item.set("quantity", item_catalog::stack_limit(id));
        shown.add(item);
        stacks.add(Value::record({{"instance_id", item["instance_id"]}, {"quantity", item["quantity"].whole(1)}}));
    }
    return Value::record({{"rubles", rubles}, {"items", stacks}, {"display_items", shown}});
}

// full, agreed and countdown differ in who is ready: nobody, the other player, both. refused,
// picker and purse are the full trade with something done to it after opening; picker also has one
// thing fewer.
enum class Trade { empty, full, agreed, refused, countdown, picker, purse };

template <Trade STATE>
void open_trade(Control& window) {
    const bool is_empty = STATE == Trade::empty, is_closed = STATE == Trade::countdown;
    Value mine = is_empty ? offered({}, 0)
                          : offered({"sks", "ammo_rifle", "bread", "stew", "canteen_clean", "dozor_head", "crowbar",
                                     "bandage", "toz", "felt_boots"},
                                    1250),
          theirs = is_empty ? offered({}, 0)
                            : offered({"assault_rifle", "ammo_shell", "turbine_chest", "nvg_owl", "gas_mask", "pm",
                                       "vehicle_muravey", "tourist_backpack", "spade", "medkit_field"},
                                      999999);
    // The keys of ready, offers and actors below are the ids listed in players, and self says
    // which of the two is looking. The deadline is there in each phase, not only in the countdown.
    Value trade = Value::record({{"id", "5"},
                                 {"self", "1"},
                                 {"players", Value::list({"1", "2"})},
                                 {"phase", is_closed ? "countdown" : "offer"},
                                 {"revision", 3},
                                 {"balance", 18400},
                                 {"inventory", mine["display_items"]},
                                 {"server_time", NOW},
                                 {"deadline", NOW + 4.2}});
    // The inventory starts with the player's own things and takes in the other side's, so things
    // of both offers can be found in one place.
    for (const Value& item : theirs["display_items"].items())
        trade.add("inventory", item);
    if (STATE == Trade::picker) {
        // Index 9 is the tenth thing, felt_boots. It leaves both lists, or their indexes would no
        // longer agree.
        mine.remove({"items", 9});
        mine.remove({"display_items", 9});
    }
    trade.set("ready", Value::record({{"1", is_closed}, {"2", is_closed || STATE == Trade::agreed}}));
    trade.set("offers", Value::record({{"1", mine}, {"2", theirs}}));
    Value own = near_by("1", "Волк_07", 23, 0), other = near_by("2", LONGEST_NAME, 12, 0);
    trade.set("actors", Value::record({{"1", own}, {"2", other}}));
    landscape_screen* screen =
        gallery_device::open(window, "statistics", gallery_device::owner(), answer_with("trade", trade));
    // Sent by hand once the screen is open, so that whatever connected to the signal while it was
    // built hears it.
    if (STATE == Trade::refused)
        screen->social_service->failed.emit({"Недостаточно места в рюкзаке."});
    // The click waits 0.1 after opening, and the button is looked up only then.
    if (STATE == Trade::picker)
        window.after(0.1, [screen] { screen->find<Button>("TradeAdd")->click(); });
    if (STATE == Trade::purse)
        window.after(0.1, [screen] { screen->find<Button>("TradeRubles")->click(); });
}

// phone() looks these up as names of controls on the opened page, so they have to match the names
// given there.
constexpr const char *PROFILE = "", *MESSAGES = "Phone_messages", *SEARCH = "Phone_search", *GROUP = "Phone_group",
                     *UPDATES = "Phone_updates", *NEARBY = "ContactsNearby";

// Both notices hang on the one account section, so they are shown together. The reset is 3000
// seconds after server_time, fifty minutes.
void open_banners(Control& window) {
    gallery_device::open(window, "statistics", gallery_device::owner(),
                         answer_with("account", Value::record({{"reset_at", NOW + 3000}, {"admin_edit", true}})));
}

// The leader looks at it, or the last whom all wait for.
template <bool LEADS>
void open_call(Control& window) {
    Value members = Value::list();
    const char* names[] = {"Волк_07", LONGEST_NAME, "Лис", "Мама Дима", "Щ"};
    Value group = Value::list();
    // With LEADS all five are ready. Without it only odd i are, that is ids "2" and "4", so the
    // player "1" has still to answer. The same ids go into the call and into the group.
    for (int i = 0; i < 5; i++) {
        const std::string id = std::to_string(i + 1);
        members.add(Value::record({{"id", id}, {"name", names[i]}, {"ready", LEADS || i % 2 == 1}}));
        group.add(member(id.c_str(), names[i], 12, true));
    }
    // self stays "1" in both cases; what changes is the leader, "1" or "2". The call expires 42
    // seconds after server_time.
    Value answer = answer_with("boss_ready", Value::record({{"id", "r"},
                                                            {"name", "Врата ядра"},
                                                            {"members", members},
                                                            {"self", "1"},
                                                            {"leader", LEADS ? "1" : "2"},
                                                            {"server_time", NOW},
                                                            {"expires", NOW + 42}}));
    answer.set({"social", "group"}, Value::record({{"leader", "2"}, {"members", group}}));
    gallery_device::open(window, "statistics", gallery_device::owner(), answer);
}

void open_lost(Control& window) {
    // The service is stopped only after the device has opened with a good answer, so the page is
    // full when the link goes.
    gallery_device::open(window, "statistics", gallery_device::owner(), nobody())->social_service->stop();
}

}

void show_people(Column& page) {
    auto* portraits = row_of(*section(page, "Портреты: знакомый, незнакомый"));
    // Three sizes by three names make nine portraits in one row.
    for (const Size size : {Size{88, 88}, Size{180, 220}, Size{330, 400}})
        for (const char* name : {LONGEST_NAME, "Вера Гильза", ""}) {
            auto* portrait = portraits->add<community_portrait>();
            portrait->set_least(size);
            portrait->set_fill(Fill::start, Fill::start);
            // Somebody without a name gets an empty value in place of equipment, which is how a
            // stranger is asked for.
            portrait->show(*name ? near_by("2", name, 12, 0.04)["equipment"] : Value(), name);
        }
    auto* column = section(page, "Заголовок, лампы, даты");
    // heading() returns its parts, and the lamps are put into the row of the heading itself.
    const community_layout::Heading heading = community_layout::heading(*column, "СВЯЗЬ", "phone");
    for (const bool online : {true, false})
        heading.row->add<online_dot>(online);
    column->add(FieldTheme::label(community_layout::date(NOW, true)));
}

// Most entries name a function that runs when the screen is opened. phone(...) is called here,
// while the list is made, and what it returns is the opener.
std::vector<GalleryScreen> people_screens() {
    return {{"people_banners", "Сброс и правка персонажа", open_banners},
            {"people_lost", "Нет связи", open_lost},
            {"people_called", "Готовность к боссу", open_call<false>},
            {"people_ready", "Готовность к боссу: вход", open_call<true>},
            {"people_group", "Группа", open_group<5>},
            {"people_pair", "Группа из двоих", open_group<2>},
            {"people_menu", "Что можно сделать с игроком", open_menu},
            {"trade", "Обмен: по десять стаков", open_trade<Trade::full>},
            {"trade_empty", "Обмен: начало", open_trade<Trade::empty>},
            {"trade_agreed", "Обмен: другой согласен", open_trade<Trade::agreed>},
            {"trade_refused", "Обмен: отказ", open_trade<Trade::refused>},
            {"trade_countdown", "Обмен: отсчёт", open_trade<Trade::countdown>},
            {"trade_picker", "Обмен: выбор вещей", open_trade<Trade::picker>},
            {"trade_purse", "Обмен: рубли", open_trade<Trade::purse>},
            {"phone", "Связь", phone(PROFILE, true)},
            {"phone_empty", "Связь: никого", phone(PROFILE, false)},
            {"phone_home", "Связь: меню", open_menu_of_phone},
            {"phone_nearby", "Связь: рядом", phone(NEARBY, true)},
            {"phone_requests", "Связь: заявки", open_requests},
            {"phone_messages", "Связь: сообщения", phone(MESSAGES, true)},
            {"phone_thread", "Связь: переписка", open_thread},
            {"phone_search", "Связь: поиск", phone(SEARCH, true)},
            {"phone_group", "Связь: приглашения", phone(GROUP, true)},
            {"phone_updates", "Связь: обновления", phone(UPDATES, false)},
            {"mail", "Почта: посылка", open_mail<1>},
            {"mail_sale", "Почта: продажа", open_mail<2>},
            {"mail_empty", "Почта: пусто", open_mail<0>},
            {"global_chat", "Общий чат", open_chat<40>},
            {"global_chat_empty", "Общий чат: тишина", open_chat<0>},
            {"people_inspection", "Осмотр игрока", open_inspection<false>},
            {"people_inspected", "Осмотр игрока: вещь", open_inspection<true>}};
}
