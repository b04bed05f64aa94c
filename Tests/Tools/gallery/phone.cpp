// Every page and window of the game in a phone's hands, with usual and with large letters.
#include <gtest/gtest.h>

#include <set>

#include "Data/Models/game_data.h"
#include "Platform/Canvas/known_parameters.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Platform/Interface/text_entry.h"
#include "Platform/Scene/tree.h"
#include "Systems/Menu/landscape_login.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/mobile_input.h"
#include "Systems/UI/safe_area.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Systems/eyes.h"
#include "Tests/user_folder.h"
#include "Tools/gallery/page.h"

namespace {

// In inches. Smaller screens count as one of six inches.
constexpr double FINGERTIP = 7 / 25.4, LEAST_SCREEN = 6;

// Seven things share the width of the figure that wears them.
constexpr const char* SLOTS = "LandscapeEquipment";

// Two of a text that is typed, in units.
constexpr double LINES = 84;

std::string identity(const Control& control) {
    return control.name() + "/" + eyes::caption_of(control);
}

class phone : public testing::TestWithParam<Size> {
protected:
    phone() : tree(make<WindowSurface>(Window::unseen(GetParam()))) {
        char program[] = "gallery", form[] = "--phone";
        char* arguments[] = {program, form};
        system_services::start(2, arguments);
        Clock::hold();
        game_data::leave_packs_alone();
        root().set_theme(gallery_theme());
        runtime_settings::enforce_landscape(root().window());
        safe_layout::refresh();
        runtime_settings::apply();
        root().add<mobile_input>();
        pass();
    }
    ~phone() override {
        root().clear();
        Clock::let_go();
        char program[] = "test";
        char* arguments[] = {program};
        system_services::start(1, arguments);
        for (const std::string& slip : unknown_parameters())
            ADD_FAILURE() << "a shader has no such parameter: " << slip;
    }

    WindowSurface& root() { return static_cast<WindowSurface&>(tree.root()); }
    void pass(int frames = 3) {
        for (int i = 0; i < frames; i++) {
            Clock::move(1.0 / 30);
            tree.frame();
        }
    }
    void set_letters(int percent) {
        for (const char* key : {"text_scale", "description_text_scale", "quest_text_scale"})
            runtime_settings::change_setting(key, percent);
    }
    void look(const std::string& name) {
        const Window& window = root().window();
        const double dots = std::min(window.screen().dots_per_inch, window.pixels().length() / LEAST_SCREEN);
        const double fingertip = FINGERTIP * dots / window.pixel();
        for (const auto& faults : {eyes::faults(root(), {{}, root().window().size()}), eyes::cut_letters(root()),
                                   eyes::narrow_buttons(root(), fingertip, SLOTS)})
            for (const std::string& fault : faults)
                ADD_FAILURE() << name << ": " << fault;
    }

    // It covers half of the glass.
    void raise_keyboard(bool up) {
        Screen screen = root().window().screen();
        screen.keyboard_height = up ? root().window().pixels().y / 2 : 0;
        root().window().pretend(screen);
        safe_layout::refresh();
        pass(8);
    }
    std::vector<Weak<TextEntry>> fields() {
        std::vector<Weak<TextEntry>> found;
        eyes::each_seen(root(), [&found](Control& control) {
            if (auto* field = dynamic_cast<TextEntry*>(&control); field && field->enabled() && !field->read_only())
                found.push_back(field);
        });
        return found;
    }

    UserFolder folder;
    Tree tree;
};

class phone_picture : public phone {
protected:
    // Presses whatever can be pressed and isn't in `pressed` yet; false when there is nothing new.
    bool press_all(std::set<std::string>& pressed);
};

bool phone_picture::press_all(std::set<std::string>& pressed) {
    const size_t before = pressed.size();
    // Some lie under what the presses before have opened.
    std::set<std::string> tried = pressed;
    const auto next = [&] {
        Weak<Control> found;
        eyes::each_seen(root(), [&](Control& control) {
            const bool works = dynamic_cast<Button*>(&control) || dynamic_cast<Slider*>(&control) ||
                               dynamic_cast<TextEntry*>(&control);
            if (!found && works && control.enabled() && !tried.contains(identity(control)))
                found = &control;
        });
        return found;
    };
    while (const Weak<Control> control = next()) {
        const std::string name = identity(*control);
        tried.insert(name);
        for (auto* list = control->above<Scroll>(); list; list = list->above<Scroll>())
            list->show(control.get());
        pass(1);
        if (!control)
            continue;
        const Point place = eyes::seen_area(*control).center();
        if (std::ranges::none_of(root().under(place), [&](const Control* hit) { return hit->within(control.get()); }))
            continue;
        pressed.insert(name);
        for (const auto kind : {Event::Kind::press, Event::Kind::release}) {
            root().window().post({.kind = kind, .finger = 0, .place = place});
            pass(kind == Event::Kind::press ? 1 : 4);
        }
    }
    return pressed.size() > before;
}

}

TEST_P(phone, shows_all_there_is) {
    // No phone has keys, and the field's controls lie wherever the player puts them.
    const std::set<std::string> others = {"device_keys", "hud_editor"};
    for (const GalleryScreen& screen : gallery_screens()) {
        if (others.contains(screen.name))
            continue;
        auto* window = root().add<Control>();
        window->fill_parent();
        screen.open(*window);
        wait_for_gallery_place(tree);
        pass(8);
        for (const int percent : {100, 130, 150}) {
            set_letters(percent);
            pass();
            look(worded("%s, letters of %d %%", screen.name, percent));
        }
        window->free_later();
        pass(1);
    }
}

TEST_P(phone, shows_what_is_typed_and_its_answer) {
    const auto letters = [](const TextEntry& field) { return field.to_window().d; };
    for (const GalleryScreen& screen : gallery_screens()) {
        auto* window = root().add<Control>();
        window->fill_parent();
        screen.open(*window);
        pass(8);
        for (const Weak<TextEntry>& field : fields()) {
            const double usual = letters(*field);
            field->take_focus();
            raise_keyboard(true);
            ASSERT_TRUE(field) << screen.name;
            const std::string told = screen.name + ", " + field->name();
            EXPECT_NEAR(letters(*field), usual, 0.01) << told << " changes its letters";
            const Rect free{0, 0, root().window().size().x, root().window().size().y / 2};
            // Of a long text the lines around the caret.
            const Rect seen = free.cut(eyes::seen_area(*field)), whole = field->window_area();
            EXPECT_GE(seen.height, std::min(whole.height, LINES) - 1) << told << " isn't seen";
            EXPECT_GE(seen.width, whole.width - 1) << told << " is cut";
            const Rect with_answer = field->to_window().around(field->in_sight()).grown(-1);
            EXPECT_TRUE(whole.height > LINES || free.holds(with_answer)) << told << ": its answer isn't seen";
            root().focus(nullptr);
            raise_keyboard(false);
        }
        window->free_later();
        pass(1);
    }
}

TEST_P(phone, tells_why_a_login_is_refused) {
    auto* login = root().add<safe_area>()->add<Column>()->add<landscape_login>();
    pass();
    auto* field = login->find<TextField>("Password");
    field->take_focus();
    login->show_error("Неверный логин или пароль.");
    // It was away while the answer was waited for.
    raise_keyboard(true);
    const Rect free{0, 0, root().window().size().x, root().window().size().y / 2};
    for (const char* part : {"Password", "LoginError"}) {
        const Rect area = login->find<Control>(part)->window_area().grown(-1);
        EXPECT_TRUE(free.holds(area) && eyes::seen_area(*login->find<Control>(part)).holds(area)) << part;
    }
}

// Unseen windows draw with OpenGL ES, as phones do: a shader that they can't read would leave a hole on every one.
TEST_P(phone_picture, shows_all_there_is) {
    testing::internal::CaptureStderr();
    for (const GalleryScreen& screen : gallery_screens()) {
        auto* window = root().add<Control>();
        window->fill_parent();
        screen.open(*window);
        pass();
        EXPECT_FALSE(root().image().empty()) << screen.name;
        window->free_later();
        pass(1);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("shader "), std::string::npos);
}

// Each thing once, on whatever page it is met first.
TEST_P(phone_picture, bears_every_press) {
    // Some lead out of the program: no browser shall open.
    std::vector<std::string> asked;
    system_services::write_down(&asked);
    std::set<std::string> pressed;
    for (const GalleryScreen& screen : gallery_screens())
        for (bool is_new = true; is_new;) {
            auto* window = root().add<Control>();
            window->fill_parent();
            screen.open(*window);
            wait_for_gallery_place(tree);
            pass();
            is_new = press_all(pressed);
            window->free_later();
            pass(1);
        }
    system_services::write_down(nullptr);
}

INSTANTIATE_TEST_SUITE_P(, phone, testing::Values(Size{1280, 590}, Size{2400, 1080}, Size{1280, 720}),
                         [](const auto& form) { return worded("%dx%d", form.param.x, form.param.y); });
INSTANTIATE_TEST_SUITE_P(, phone_picture, testing::Values(Size{1280, 590}));
