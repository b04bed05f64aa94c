// The gang's screen and windows, for its boss and for its newest member, with as little and as much as there ever is.
#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Online/Gang/gang_registrar_view.h"
#include "Systems/Online/Gang/gang_vault_view.h"
#include "Systems/Online/Gang/landscape_gang.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// A fixed moment instead of the clock. The times in the gang data are offsets from it, and state()
// sends the same value as server_time, so the remaining times come out the same whenever the
// gallery is opened.
constexpr double NOW = 1.7e9, HOUR = 3600;
// The two extremes for layout: the long name goes to the full gang, the short one to the new gang,
// and the invitations alternate between them.
constexpr const char *LONGEST_NAME = "Ширококрылые Журавлята 1", *SHORTEST_NAME = "Щит";
// Both very long and one-letter names are here. Chat lines and invitations index the first five
// entries without a check, so the list must not become shorter than that.
constexpr const char* PEOPLE[] = {"Ширококрылый_Журавлёнок1",
                                  "Волк_07",
                                  "Лис",
                                  "Мама Дима",
                                  "Щ",
                                  "Дед Архип",
                                  "Гвоздь",
                                  "Тихий_Омут",
                                  "Рыжая",
                                  "Толик",
                                  "Бублик",
                                  "Зоя"};

// Gives the full roster of twelve, or the first two people for a gang just founded.
Value members(bool many) {
    const std::vector<std::string> ranks = gang_model::rank_ids();
    Value all = Value::list();
    // Ranks go one to the first person and then in pairs: i of 0, 1, 2, 3, 4 gives rank index 0,
    // 1, 1, 2, 2, and the last rank takes the rest, which requires a rank list that is not empty.
    // Levels climb by three from 8, except index 4, who has 100. Every third person is offline. In
    // the full roster indexes 3, 7 and 11 owe 37500, 87500 and 137500.
    for (size_t i = 0; i < (many ? std::size(PEOPLE) : 2); i++)
        all.add(Value::record({{"id", std::to_string(i)},
                               {"name", PEOPLE[i]},
                               {"rank", ranks[std::min(i / 2 + i % 2, ranks.size() - 1)]},
                               {"level", i == 4 ? 100 : 8 + 3 * i},
                               {"online", i % 3 != 2},
                               {"debt", many && i % 4 == 3 ? 12500 * i : 0},
                               {"given", 4000 * i},
                               {"paid", 900 * i},
                               {"equipment", Value::record({{"head", "ushanka"}, {"chest", "quilted_jacket"}})}}));
    return all;
}

// Walks the real territories of the rules and gives them states in rotation, so the ids are valid
// while their condition is invented.
Value territories() {
    constexpr const char* STATES[] = {"held", "attack", "free", "shield", "contested", "quiet"};
    Value all = Value::list();
    int number = 0;
    for (const Value& one : gang_model::rules()["territories"].items()) {
        const std::string state = STATES[number % std::size(STATES)];
        // Ownership turns over every three and states every six, so the two stay in step: 0 held
        // and 3 shield are ours, 1 attack, 4 contested and 5 quiet are others', and 2 is free. A
        // free territory therefore never falls on one of ours; changing the number of states would
        // break that.
        const bool own = number % 3 == 0;
        // The name and colour 3 match those of the full gang in gang(), so our lands look like
        // ours. A free territory ignores this holder and gets an empty record.
        const Value holder = own ? Value::record({{"name", LONGEST_NAME}, {"color", 3}})
                                 : Value::record({{"name", "Полуночники"}, {"color", 5}});
        all.add(Value::record({{"id", one["id"]},
                               {"owner", state == "free" ? ""
                                         : own           ? "own"
                                                         : "others"},
                               {"owner_view", state == "free" ? Value::record() : holder},
                               {"state", state},
                               {"shield_until", state == "shield" ? NOW + 5 * HOUR : 0},
                               {"fortified_until", number == 6 ? NOW + 9 * HOUR : 0},
                               {"attack", state == "attack" ? 40 : 0},
                               {"hold", state == "contested" ? 75 : 100}}));
        // Counts after the record is built, so the first territory is number 0. Number 6, the
        // first of the second round, is the one that is also fortified.
        number++;
    }
    return all;
}

// Makes thirty rows of one of two shapes: chat rows have a name and text, log rows a time and
// text.
Value lines(bool chat) {
    constexpr const char* SAID[] = {"Кто на «Шлагбаум»? Там опять чужие, и они привели собаку.",
                                    "Иду, только чай допью.",
                                    "Общаг пополнен, спасибо всем, кто сдал лом. Кто сдал кота, заберите кота.", "Ура"};
    Value all = Value::list();
    // Log rows run from newest to oldest, an hour apart, from NOW back to 29 hours before it. In
    // the chat five names turn against four texts, so a pairing comes back after twenty rows.
    for (int i = 0; i < 30; i++)
        all.add(chat ? Value::record({{"name", PEOPLE[i % 5]}, {"text", SAID[i % 4]}})
                     : Value::record({{"at", NOW - HOUR * i}, {"text", SAID[i % 4]}}));
    return all;
}

Value tasks() {
    Value all = Value::list();
    for (const Value& task : gang_model::rules()["tasks"].items()) {
        const int64_t target = task["target"].whole();
        // Read before the row is added, so size 1 means the second task: that one is finished and
        // the others are under way.
        const bool done = all.size() == 1;
        // An unfinished task stands at a third of its target in whole numbers: a target of 10
        // shows 3, and one below 3 shows 0.
        all.add(Value::record({{"name", task["name"]},
                               {"text", task["text"]},
                               {"done", done},
                               {"xp", task["xp"]},
                               {"money", task["money"]},
                               {"target", target},
                               {"progress", done ? target : target / 3}}));
        // Four rows at most; shorter rules simply give fewer.
        if (all.size() == 4)
            break;
    }
    return all;
}

// As the server tells of a gang that has everything, or that was founded a minute ago.
Value gang(const char* rank, bool full) {
    // The viewer's rank and the gang's fullness are separate arguments, so any rank can be seen
    // with either amount of data.
    Value own = Value::record({{"id", "own"}, {"rank", rank}, {"color", 3}, {"members", members(full)}});
    // The full side holds the upper extremes: a treasury of 2147483647, the largest signed 32-bit
    // number, and an xp_next of 0 because nothing follows. The other side has empty texts and
    // zeroes, with 1300 of 4000 xp.
    const Value rest = Value::record({{"name", full ? LONGEST_NAME : SHORTEST_NAME},
                                      {"emblem", full ? 7 : 0},
                                      {"level", full ? 10 : 1},
                                      {"xp", full ? 512400 : 1300},
                                      {"xp_from", full ? 500000 : 0},
                                      {"xp_next", full ? 0 : 4000},
                                      {"treasury", full ? 2147483647 : 0},
                                      {"motd", full ? "Завтра в полночь идём на «Шлагбаум». Берите воду, патроны и "
                                                      "терпение: Семёныч обещал рассказать, как он там служил."
                                                    : ""},
                                      {"tasks", tasks()},
                                      {"debt", full ? 12500 : 0},
                                      {"perk_next", full ? "" : "Механик Пассатиж принимает"},
                                      {"members_cap", full ? 50 : 10},
                                      {"territories_cap", full ? 6 : 1},
                                      {"warehouse", full ? 9 : 1},
                                      {"warehouse_capacity", full ? 13000 : 500},
                                      {"look", full ? "cinema" : ""},
                                      {"look_next", full ? NOW + 5 * HOUR : 0},
                                      {"log", full ? lines(false) : Value::list()},
                                      {"chat", full ? lines(true) : Value::list()},
                                      {"cells_allowed", full ? 6 : 1}});
    // The two records share no keys, so merging overwrites neither the id, rank, colour nor
    // members set above.
    own.merge(rest);
    own.set("looks", full ? Value::list({"cinema", "dacha"}) : Value::list());
    // The full gang names four cells though six are allowed; the new one has its single cell.
    own.set("cells", full ? Value::list({"Оружейная", "Аптека", "Всякое", "Для Семёныча"}) : Value::list({"Ячейка 1"}));
    // The "ammo" entry is also what the GangTake_ammo and GangSell_ammo presses further down refer
    // to; keep the key and those button names together.
    own.set("stock", full ? Value::record({{"scrap", 12860}, {"ammo", 640}, {"fuel", 75}}) : Value::record());
    // Rights and limits are the same for a full and a new gang. Neither record has an entry for
    // the boss, and the recruit has an empty list of rights instead of no entry.
    own.set("rights", Value::record({{"deputy", Value::list({"motd", "invite", "promote", "kick", "tax", "stock"})},
                                     {"officer", Value::list({"invite", "stock"})},
                                     {"fighter", Value::list({"stock"})},
                                     {"recruit", Value::list()}}));
    const auto limit = [](int money, int items) { return Value::record({{"money", money}, {"items", items}}); };
    own.set("limits", Value::record({{"deputy", limit(100000, 50)},
                                     {"officer", limit(20000, 20)},
                                     {"fighter", limit(2000, 5)},
                                     {"recruit", limit(0, 1)}}));
    // A period of 0 marks the new gang, yet the amounts and next_at are sent all the same.
    own.set("tax", Value::record({{"period", full ? 3 : 0},
                                  {"amounts", Value::record({{"boss", 5000}, {"fighter", 500}, {"recruit", 100}})},
                                  {"next_at", NOW + 30 * HOUR}}));
    // Set against the limits above, one item is the recruit's whole allowance, while a fighter has
    // used 500 of 2000 money and 1 of 5 items.
    own.set("used_today", Value::record({{"money", 500}, {"items", 1}}));
    Value kept = Value::list();
    // Instance ids are built as "vault_" plus the item, for example "vault_ammo_rifle". The
    // gang_vault_item screen presses Cell_vault_ammo_rifle, so the prefix and that name must
    // change together.
    for (const char* item : {"sks", "ammo_rifle", "medkit_field", "dozor_chest", "stew"})
        kept.add(
            Value::record({{"cell", 1}, {"item", item_catalog::make_instance(item, std::string("vault_") + item)}}));
    own.set("vault", full ? kept : Value::list());
    return own;
}

// Wraps a gang into the whole answer of the service. A default Value as the gang means the player
// belongs to none.
Value state(const Value& gang, bool invited) {
    Value all = Value::record({{"gang", gang}, {"territories", territories()}, {"server_time", NOW}});
    Value invites = Value::list();
    // The flag sits in the loop condition, so without an invitation the list is still sent, just
    // empty. With it there are five, at levels 3 to 7, the long name on even rows and the short
    // one on odd.
    for (int i = 0; invited && i < 5; i++)
        invites.add(Value::record({{"id", std::to_string(i)},
                                   {"name", i % 2 ? SHORTEST_NAME : LONGEST_NAME},
                                   {"color", i},
                                   {"emblem", i},
                                   {"level", 3 + i},
                                   {"by", PEOPLE[i]}}));
    all.set("invites", invites);
    return all;
}

landscape_gang* open_screen(Control& window, const Value& said) {
    // The service must be in the window with its pretended answer before the page is opened, so
    // that the page finds its data from the start.
    window.add<gang_service>()->pretend(said);
    // The cast gives null if the page opened under "gang" is of another type. Callers that go on
    // to open a tab rely on it succeeding.
    return dynamic_cast<landscape_gang*>(gallery_device::open(window, "gang")->page());
}

// The flag is a template argument, so each value yields a plain function that can stand in the
// table without a capturing lambda.
template <bool INVITED>
void open_alone(Control& window) {
    open_screen(window, state({}, INVITED));
}

// The accountant's window, or the registrar's.
template <class View, class... Arguments>
void open_office(Control& window, const Value& its_gang, int level, const Arguments&... arguments) {
    // Same order as in open_screen: service first, page second. Here the office window, not the
    // gang's page, is the thing shown.
    window.add<gang_service>()->pretend(state(its_gang, false));
    Value profile = gallery_device::owner();
    profile.set("level", level);
    profile.set("rubles", 1250000);
    auto office = make<View>(arguments...);
    // The profile is copied, not moved, because the page beneath is opened with it on the next
    // line and the two must agree on level and rubles.
    office->profile = profile;
    gallery_device::open(window, "statistics", profile)->page()->add(std::move(office));
}

// Searches the entire window, so it also reaches dialogs and offices that were added outside the
// page.
void press(Control& window, const char* button) {
    window.find<Button>(button)->click();
}

}

std::vector<GalleryScreen> gang_screens() {
    std::vector<GalleryScreen> screens = {{"gang_invited", "Банда: приглашения", open_alone<true>},
                                          {"gang_alone", "Банда: никто не зовёт", open_alone<false>}};
    // Plain character pointers keep the type fit for constexpr; the strings are joined when the
    // rows are made.
    struct Tab {
        const char* id;
        const char* title;
    };
    constexpr Tab TABS[] = {{"overview", "обзор"}, {"members", "состав"}, {"rights", "права"},
                            {"tax", "налоги"},     {"lands", "земли"},    {"stock", "склад"},
                            {"hall", "логово"},    {"log", "журнал"},     {"chat", "чат"}};
    // Nine tabs, two rows each. One flag picks the id, the title, the rank and the fullness, so
    // the boss sees a gang with everything and the recruit one just founded: "overview" gives
    // gang_overview and gang_recruit_overview.
    for (const Tab& tab : TABS)
        for (const bool boss : {true, false})
            screens.push_back(
                {std::string(boss ? "gang_" : "gang_recruit_") + tab.id,
                 std::string("Банда, ") + tab.title + (boss ? ": Босс" : ": Салага"), [tab, boss](Control& window) {
                     // The lambda holds its own copy of the tab, since the loop variable is gone
                     // when the screen opens. The id doubles as the name handed to the page's
                     // open().
                     open_screen(window, state(gang(boss ? "boss" : "recruit", boss), false))->open(tab.id);
                 }});
    struct Question {
        const char* name;
        const char* title;
        const char* tab;
        const char* button;
    };
    // GangMember_5 refers to the person with id "5", who exists in the full roster of twelve and
    // not in the pair; these rows therefore use the full gang.
    constexpr Question QUESTIONS[] = {{"gang_member", "Банда: участник", "members", "GangMember_5"},
                                      {"gang_motd", "Банда: объявление", "overview", "GangMotdChange"},
                                      {"gang_take", "Банда: взять со склада", "stock", "GangTake_ammo"},
                                      {"gang_sell", "Банда: продать со склада", "stock", "GangSell_ammo"}};
    for (const Question& one : QUESTIONS)
        screens.push_back({one.name, one.title, [one](Control& window) {
                               // The tab is opened first, because the button to press belongs to
                               // it.
                               open_screen(window, state(gang("boss", true), false))->open(one.tab);
                               press(window, one.button);
                           }});
    const std::vector<GalleryScreen> offices = {
        {"gang_vault", "Общаг: Босс",
         [](Control& window) { open_office<gang_vault_view>(window, gang("boss", true), 40); }},
        {"gang_recruit_vault", "Общаг: Салага",
         [](Control& window) { open_office<gang_vault_view>(window, gang("recruit", false), 8); }},
        {"gang_vault_item", "Общаг: вещь",
         [](Control& window) {
             open_office<gang_vault_view>(window, gang("boss", true), 40);
             press(window, "Cell_vault_ammo_rifle");
         }},
        {"gang_vault_money", "Общаг: деньги",
         [](Control& window) {
             open_office<gang_vault_view>(window, gang("boss", true), 40);
             press(window, "VaultMoneyIn");
         }},
        {"gang_registrar", "Регистрация банды",
         [](Control& window) {
             // An empty gang and level 100, then a name, colour and emblem, in the way a player
             // would fill the form. The row after it differs in the level, 8, and leaves the form
             // untouched.
             open_office<gang_registrar_view>(window, {}, 100, "registrar");
             window.find<TextField>("GangNameInput")->set_text(LONGEST_NAME);
             press(window, "GangColor_4");
             press(window, "GangEmblem_3");
         }},
        {"gang_registrar_early", "Регистрация банды: рано",
         [](Control& window) { open_office<gang_registrar_view>(window, {}, 8, "registrar"); }}};
    // Copies the six offices to the end, which puts them after the tabs and questions in the list.
    screens.insert(screens.end(), offices.begin(), offices.end());
    return screens;
}
