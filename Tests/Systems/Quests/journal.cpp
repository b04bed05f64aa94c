// The journal of quests.
#include "Data/Models/starter_profile.h"
#include "Platform/Interface/button.h"
#include "Systems/Quests/landscape_quests.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

namespace {

class journal : public Screened {
    UserFolder folder;
};

}

// The last stage was handed in, and its answer comes while he is asked.
TEST_F(journal, gives_up_only_what_was_asked_about) {
    root().set_theme(FieldTheme::create());
    auto made = make<landscape_quests>();
    Value profile = starter_profile::make("1", "Волк", 1.7e9);
    for (const char* quest : {"ash_mail", "lenka_samples"})
        profile.set({"campaign", "quests", quest}, Value::record({{"stage", 0}, {"done", false}}));
    made->profile = profile;
    auto* page = root().add(std::move(made));
    std::vector<std::string> given_up;
    page->action_requested.connect(
        page, [&](const std::string&, const Value& payload) { given_up.push_back(payload["quest_id"].text()); });
    pass();
    const std::string asked_about = page->selected;
    const auto give_up = [&] {
        page->find<Button>("CampaignAbandon")->click();
        return page->child<detail_dialog>("");
    };
    detail_dialog* question = give_up();
    profile.set({"campaign", "quests", asked_about, "done"}, true);
    page->update_profile(profile);
    ASSERT_NE(page->selected, asked_about);
    question->confirmed.emit();
    EXPECT_TRUE(given_up.empty());

    give_up()->confirmed.emit();
    EXPECT_EQ(given_up, std::vector<std::string>{page->selected});
}
