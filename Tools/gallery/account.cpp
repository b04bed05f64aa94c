// The account page as the server's records would fill it.
#include "Platform/Core/json.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/Account/community_links.h"
#include "Systems/Menu/Account/support_view.h"
#include "Systems/Menu/profile_view.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

constexpr const char* QUIET = R"({
    "nickname": "Волк_07", "username": "Волк_07", "email": "wolf@example.org", "server_time": 1000,
    "pvp": {"enabled": false}, "promos": []})";
// Everything that can be under way is.
constexpr const char* BUSY = R"({
    "nickname": "Ширококрылый_Журавлёнок1", "username": "Ширококрылый_Журавлёнок1",
    "email": "ochen.dlinnyi.adres.s.imenem.i.familiei@pochtovyi-server.dalekogo-goroda.example.org",
    "server_time": 1000, "codes_required": true, "email_verified": 0,
    "pvp": {"enabled": true, "off_at": 1290}, "reset_at": 4600, "delete_at": 3210,
    "second_character": {"name": "Ширококрылый_Журавлёнок2", "level": 41},
    "promos": [{"code": "ПЕРВЫЙ-КОСТЁР", "reward_text": "500 ₽, походный набор × 1"},
               {"code": "ТУШЁНКА", "reward_text": "Тушёнка × 3, хлеб × 1"}]})";
constexpr const char* TALK = R"({
    "tickets": [{"id": 12, "kind": "chat", "status": "open", "updated": 1700000000},
                {"id": 7, "kind": "wish", "status": "closed", "updated": 1690000000,
                 "subject": "Хочу лодку, чтобы переплыть озеро и посмотреть, что там на другом берегу"}],
    "selected": {"id": 12, "kind": "chat", "status": "open", "updated": 1700000000}, "older": 3,
    "messages": [
        {"id": 4, "sender": "player", "at": 1699990000, "body": "Здравствуйте! Рюкзак остался в бункере, а дверь закрылась."},
        {"id": 5, "sender": "admin:дежурный", "at": 1699995000,
         "body": "Дверь открывается изнутри раз в сутки. Подождите у костра, мы проследим, чтобы рюкзак никто не тронул."},
        {"id": 6, "sender": "player", "at": 1700000000, "body": "Спасибо."}]})";
constexpr const char* COMMUNITIES = R"([
    {"id": "talk", "name": "Беседа у костра", "icon": "Data/Art/UI/Profile/community_talk.png", "url": "https://talk.example.org"},
    {"id": "film", "name": "Кинотеатр «Периметр»", "icon": "Data/Art/UI/Profile/community_film.png", "url": "https://film.example.org"}])";

profile_view* open(Control& window, const char* account) {
    auto* page = dynamic_cast<profile_view*>(gallery_device::open(window, "profile")->page());
    page->show_error("");
    page->show_account(*json::read(account));
    return page;
}

void open_account(Control& window) {
    open(window, QUIET);
}

void open_busy(Control& window) {
    open(window, BUSY);
}

void scroll_to(profile_view* page, const char* part) {
    Control* control = page->find<Control>(part);
    control->above<Scroll>()->show(control);
}

void open_countdowns(Control& window) {
    scroll_to(open(window, BUSY), "DeleteAccount");
}

// With the forms that ask whether he means it.
void open_farewells(Control& window) {
    profile_view* page = open(window, QUIET);
    for (const char* panel : {"ResetCharacter", "DeleteAccount"})
        page->find<Control>(panel)->find<Button>("Go")->click();
    page->find<Control>("Code_delete_account")->set_visible(true);
    scroll_to(page, "DeleteAccount");
}

void open_codes(Control& window) {
    profile_view* page = open(window, BUSY);
    for (const char* code : {"Code_verify_email", "Code_change_email", "Code_change_password"})
        page->find<Control>(code)->set_visible(true);
    page->say("Код отправлен на w***@example.org. Он действует 10 минут. Введите его и нажмите кнопку ещё раз.");
    scroll_to(page, "ChangePassword");
}

void open_promo(Control& window) {
    open(window, BUSY)->show_section("promo");
}

void open_support(Control& window) {
    open(window, QUIET)->show_section("support");
}

void open_talk(Control& window) {
    profile_view* page = open(window, QUIET);
    page->show_section("support");
    auto* support = page->find<support_view>("SupportView");
    Value list = *json::read(TALK);
    list.remove("selected");
    support->receive(list);
    support->receive(*json::read(TALK));
}

void open_risks(Control& window) {
    open(window, QUIET)->find<Button>("PvpToggle")->click();
}

void open_communities(Control& window) {
    profile_view* page = open(window, QUIET);
    Node* side = page->find<Control>("PvpMode")->parent();
    side->add<community_links>(*page, *json::read(COMMUNITIES));
    scroll_to(page, "Social_film");
}

}

std::vector<GalleryScreen> account_screens() {
    return {{"account", "Аккаунт", open_account},
            {"account_busy", "Аккаунт: всё сразу", open_busy},
            {"account_codes", "Аккаунт: коды из писем", open_codes},
            {"account_countdowns", "Аккаунт: отсчёты", open_countdowns},
            {"account_farewells", "Аккаунт: сброс и удаление", open_farewells},
            {"account_promo", "Аккаунт: промокод", open_promo},
            {"account_support", "Поддержка: новое обращение", open_support},
            {"account_talk", "Поддержка: переписка", open_talk},
            {"account_risks", "Аккаунт: PVP", open_risks},
            {"account_communities", "Аккаунт: сообщества", open_communities}};
}
