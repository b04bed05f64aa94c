// The journal of quests, and talks about them.
#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Quests/doctor_quest_view.h"
#include "Systems/Quests/landscape_quests.h"
#include "Systems/Quests/quest_view.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// A fixed time, so that accepted_at and the lines of a dialogue are the same on each run.
constexpr double NOW = 1.7e9;

// Stage and done are separate: the finished quests below are at stage 0 with done set. Each was
// accepted 500 seconds before NOW.
Value quest(int stage, bool done = false) {
    return Value::record({{"stage", stage}, {"accepted_at", NOW - 500}, {"done", done}, {"abandoned", false}});
}

// In the middle of the story, and before somebody who has more of it.
Value storied() {
    Value profile = gallery_device::owner();
    for (const char* done : {"winter_near", "beken_rucksack", "hot_supper", "owls", "by_clothes"})
        profile.set({"campaign", "quests", done}, quest(0, true));
    // Four quests are under way, but only three are tracked below; roof_first shows how an
    // untracked one looks.
    profile.set({"campaign", "quests", "ash_mail"}, quest(1));
    profile.set({"campaign", "quests", "lenka_samples"}, quest(0));
    profile.set({"campaign", "quests", "roof_first"}, quest(0));
    profile.set({"campaign", "quests", "exam"}, quest(0));
    profile.set({"campaign", "tracked"}, Value::list({"ash_mail", "lenka_samples", "exam"}));
    return profile;
}

// Puts the player where the person stands. The point is taken from the object with that npc in the
// room's geometry, so npc and room have to belong together: "beken" goes with "shop", "lenka" with
// "hospital".
Value storied_before(const char* npc, const char* room) {
    Value profile = storied();
    profile.set({"travel", "cordon", "room"}, room);
    profile.set({"travel", "cordon", "point"}, rows::find(geometry::objects(room), "npc", npc)["point"]);
    return profile;
}

void open_journal(Control& window) {
    gallery_device::open(window, "quests", storied());
}

void open_empty_journal(Control& window) {
    // The owner as he comes, without the quests that storied() adds.
    Value fresh = gallery_device::owner();
    gallery_device::open(window, "quests", fresh);
}

// Opens the journal first and then turns it into a talk with one person. The fields are only read
// anew by build(), so it has to come after all three are set. An empty selected picks no quest.
landscape_quests* open_person(Control& window, const char* npc, const Value& profile, const char* selected = "") {
    auto* page = dynamic_cast<landscape_quests*>(gallery_device::open(window, "quests", profile)->page());
    page->merchant_context = true;
    page->merchant_id = npc;
    page->selected = selected;
    page->build();
    return page;
}

void open_talk(Control& window) {
    Value profile = storied_before("nikolai", "archive");
    // storied() has this quest at stage 1. It is taken out so that Nikolai still has it to offer,
    // and the answer clicked below belongs to that talk.
    profile.remove({"campaign", "quests", "ash_mail"});
    open_person(window, "nikolai", profile, "ash_mail")->find<Button>("Answer_ask_school")->click();
}

void open_first_quest(Control& window) {
    Value profile = storied_before("beken", "shop");
    // Replaces the whole record of quests, finished ones included, so nothing is begun yet.
    profile.set({"campaign", "quests"}, Value::record());
    open_person(window, "beken", profile);
}

// The last page of a quest, and the next one below it.
void open_farewell(Control& window) {
    Value profile = storied_before("beken", "shop");
    profile.set({"campaign", "quests"}, Value::record({{"winter_near", quest(0)}}));
    // The page is opened while the quest is still under way and selected. Only then is it marked
    // done and the profile handed over, so the page sees the quest end before its eyes; opening
    // with a finished one would skip that change.
    landscape_quests* page = open_person(window, "beken", profile, "winter_near");
    profile.set({"campaign", "quests", "winter_near"}, quest(0, true));
    page->update_profile(profile);
}

void open_choice(Control& window) {
    open_person(window, "lenka", storied_before("lenka", "hospital"))->find<Button>("CampaignChoose")->click();
}

// The errands that no page of the device opens.
void open_errand(Control& window) {
    Value profile = storied_before("beken", "shop");
    profile.set({"adventure", "quest_state"}, "ready");
    Value said = Value::list();
    // The lines come from the game's own rules, so the talk follows them when they change. All are
    // given to one speaker and one moment.
    for (const Value& line : adventure_model::rules()["quest"]["dialogue"].items())
        said.add(Value::record({{"speaker", "Бекен"}, {"text", line}, {"at", NOW}}));
    profile.set({"adventure", "dialogue"}, said);
    auto page = make<quest_view>();
    // The view gets its profile before it is mounted. It then takes the place of the journal that
    // the device opened.
    page->profile = profile;
    landscape_screen* screen = gallery_device::open(window, "quests", profile);
    screen->mount(std::move(page), "quests", "quests");
    // page was moved away by mount(), so the view is reached through the screen from here on.
    screen->page()->find<Button>("StarterQuest")->click();
}

void open_samples(Control& window) {
    auto page = make<doctor_quest_view>();
    page->profile = storied_before("lenka", "hospital");
    // The profile is read from the page while page still owns it; the move comes after.
    landscape_screen* screen = gallery_device::open(window, "quests", page->profile);
    screen->mount(std::move(page), "quests", "quests");
}

}

// Each entry is a key, a title and the function that fills the window when it is chosen.
std::vector<GalleryScreen> quest_screens() {
    return {{"quests_journal", "Задания: журнал", open_journal},
            {"quests_empty", "Задания: пустой журнал", open_empty_journal},
            {"quests_talk", "Задания: разговор", open_talk},
            {"quests_first", "Задания: первое поручение", open_first_quest},
            {"quests_farewell", "Задания: последнее слово", open_farewell},
            {"quests_errand", "Рюкзак Бекена", open_errand},
            {"quests_samples", "Анализы для Ленки", open_samples},
            {"quests_person", "Задания: список жителя", open_choice}};
}
