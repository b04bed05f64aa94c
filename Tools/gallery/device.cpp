// Pages of the device as a player has them, without a server: nobody answers what they ask.
#include "Tools/gallery/device.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/starter_profile.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/pages.h"
#include "Systems/Menu/credits_dialog.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Settings/key_editor.h"
#include "Systems/Settings/landscape_menu.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/field_backdrop.h"
#include "Systems/UI/safe_area.h"
#include "Tools/gallery/page.h"

namespace {

constexpr double NOW = 1.7e9;

}

Value gallery_device::owner() {
    Value profile = starter_profile::make("1", "Волк_07", NOW);
    struct Worn {
        const char* slot;
        const char* item;
        int condition;
    };
    const Worn worn[] = {
        {"head", "dozor_head", 82},           {"face", "gas_mask", 64},       {"chest", "dozor_chest", 91},
        {"legs", "dozor_legs", 77},           {"feet", "dozor_feet", 35},     {"hands", "work_gloves", 50},
        {"backpack", "tourist_backpack", 88}, {"primary_weapon", "sks", 72},  {"melee", "crowbar", 58},
        {"secondary_weapon", "pm", 93},       {"device_1", "flashlight", 100}};
    for (const Worn& one : worn) {
        Value item = item_catalog::make_instance(one.item, std::string("worn_") + one.slot);
        item.set("condition", one.condition);
        profile.set({"equipment", one.slot}, item);
        profile.add("inventory", item);
    }
    int number = 0;
    for (const Value& definition : item_catalog::all_items().items()) {
        if (number >= 22)
            break;
        if (definition["virtual"].boolean())
            continue;
        profile.add("inventory",
                    item_catalog::make_instance(definition["id"].text(), "item_" + std::to_string(number++)));
    }
    profile.set("rubles", 12480);
    profile.set("zps", 1500);
    profile.set("tokens", 62);
    profile.set("level", 23);
    profile.set("health", 86);
    profile.set({"needs", "hunger"}, 41);
    profile.set({"needs", "thirst"}, 63);
    return profile;
}

landscape_screen* gallery_device::open(Control& window, const char* page, const Value& profile, const Value& people) {
    window.add<field_backdrop>()->fill_parent();
    auto* area = window.add<safe_area>();
    auto screen = make<landscape_screen>();
    screen->profile = profile;
    screen->initial_tab = page;
    if (!people.is_null()) {
        screen->social_service = window.add<social_service>();
        screen->social_service->pretend(people);
    }
    return area->add(std::move(screen));
}

namespace {

using gallery_device::open;

template <int INDEX>
void open_settings(Control& window) {
    constexpr const char* TABS[] = {"game", "graphics", "sound", "alerts", "account"};
    dynamic_cast<landscape_menu*>(open(window, "settings")->page())->show_page(TABS[INDEX]);
}

void open_apps(Control& window) {
    open(window, "device");
}

void open_character(Control& window) {
    open(window, "character");
}

void open_bag(Control& window) {
    open(window, "character")->page()->find<Button>("Summary_head")->click();
}

// Another weapon than the one he wears.
void open_comparison(Control& window) {
    const Value profile = gallery_device::owner();
    Node& page = *open(window, "character", profile)->page();
    for (const Value& item : profile["inventory"].items())
        if (auto* cell = page.find<Button>("Cell_" + item["instance_id"].text());
            cell && !item_catalog::definition_of(item)["damage"].empty())
            return cell->click();
}

void open_paints(Control& window) {
    Value profile = gallery_device::owner();
    profile.add("inventory", item_catalog::make_instance("paint_can", "paint"));
    Node& page = *open(window, "character", profile)->page();
    page.find<Button>("Cell_paint")->click();
    page.find<Button>("SelectedItemAction")->click();
}

// Each stone that he could put in has a button of its own.
void open_stones(Control& window) {
    Value profile = gallery_device::owner();
    profile.set({"professions", "assembler"}, Value::record({{"level", 40}, {"xp", 0}, {"rank", 1}}));
    for (int i = 0; i < 12; i++)
        profile.add("inventory", item_catalog::make_instance("cell_ruby_1", "stone_" + std::to_string(i)));
    open(window, "character", profile)->page()->find<Button>("Summary_chest")->click();
}

void open_long_name(Control& window) {
    Value profile = gallery_device::owner();
    profile.set("display_name", "Ширококрылый_Журавлёнок1");
    profile.set("premium_until", NOW + 1e6);
    profile.set("rubles", 1234567890);
    open(window, "statistics", profile);
}

void open_keys(Control& window) {
    open(window, "settings")->page()->add<key_editor>();
}

void open_credits(Control& window) {
    open(window, "settings")->page()->add<credits_dialog>()->find<Button>("License_SDL · zlib")->click();
}

void open_encounter(Control& window) {
    landscape_screen* screen = open(window, "character");
    screen->mount(pages::make(*screen, "combat"), "combat", "combat");
}

void open_refusal(Control& window) {
    landscape_screen* screen = open(window, "character");
    // Once the page stands.
    screen->page()->after(0.1, [page = screen->page()] {
        page->show_error("На сервере идёт обновление мира. Попробуйте через минуту.");
    });
    screen->notifications->push("Разговор", "Подойдите ближе к персонажу.", "!");
}

void open_quit(Control& window) {
    open(window, "device")->page()->find<Button>("OsQuit")->click();
}

void open_rename(Control& window) {
    landscape_screen* screen = open(window, "character");
    screen->inventory_action(*screen->page(), "rename", "", "");
}

}

std::vector<GalleryScreen> device_screens() {
    return {{"device_apps", "Устройство: приложения", open_apps},
            {"device_character", "Персонаж", open_character},
            {"device_item", "Персонаж: предмет", open_bag},
            {"device_comparison", "Персонаж: сравнение", open_comparison},
            {"device_paints", "Персонаж: краски", open_paints},
            {"device_stones", "Персонаж: камни", open_stones},
            {"device_name", "Устройство: длинное имя", open_long_name},
            {"device_rename", "Новое имя", open_rename},
            {"device_keys", "Клавиши", open_keys},
            {"device_credits", "Создатели", open_credits},
            {"device_encounter", "Нападение", open_encounter},
            {"device_quit", "Выход", open_quit},
            {"device_refusal", "Отказ", open_refusal},
            {"device_game", "Настройки: игра", open_settings<0>},
            {"device_graphics", "Настройки: графика", open_settings<1>},
            {"device_sound", "Настройки: звук", open_settings<2>},
            {"device_alerts", "Настройки: уведомления", open_settings<3>},
            {"device_account", "Настройки: аккаунт", open_settings<4>}};
}
