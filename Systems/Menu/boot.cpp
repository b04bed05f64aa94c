#include "Systems/Menu/boot.h"

#include <cmath>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tree.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Menu/entry_art.h"
#include "Systems/Menu/loading_vignette.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/connection_settings.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/hover_hint.h"
#include "Systems/UI/mobile_input.h"
#include "Systems/UI/music_toggle.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"
#include "Systems/Updates/client_patches.h"
#include "Systems/Updates/start_again.h"
#include "Systems/Updates/update_dialog.h"

namespace {

constexpr int NUMBER = 100;
constexpr double SPLASH = 1.8;
constexpr double FADE = 0.35;
// Of the whole way, in a second; a frame counts for so much at most.
constexpr double SPEED = 0.32;
constexpr double LONGEST_FRAME = 0.05;
constexpr double KEYBOARD_ASKED = 0.25;

// Only phones do so by themselves.
bool checks_for_updates() {
    return connection_settings::local_test_server().empty() &&
           (system_services::is_phone() || !system_services::environment("TVERDYN_UPDATE_TEST").empty());
}

}

void boot::start() {
    game_data::set_origin(main::content_origin());
    WindowSurface* root = WindowSurface::current();
    root->set_theme(FieldTheme::create());
    // What the player has set takes effect before anything is seen.
    runtime_settings::apply();
    if (system_services::is_phone() || key_bindings::enabled())
        runtime_settings::bind_landscape();
    root->add<game_audio>();
    root->add<mobile_input>();
    root->add<hover_hint>();
    safe_layout::refresh();
    root->resized.connect(root, safe_layout::refresh);
    if (system_services::is_phone())
        root->every(KEYBOARD_ASKED, safe_layout::refresh);
    root->add<boot>();
}

void boot::start_over() {
    WindowSurface* root = WindowSurface::current();
    if (auto* shell = root->find<main>("Main"))
        shell->free_later();
    root->add<boot>();
}

boot::boot() : Layer(NUMBER) {
    set_pointer(Pointer::takes);
    join_group(safe_layout::LISTENERS);
    set_updating(true);
}

void boot::assemble() {
    add<Shade>(rgb(0))->fill_parent();
    add<pixel_art>(Picture::load(entry_art::BACKDROP), Art::Fit::cover)->fill_parent();
    _build_progress();

    _splash = add<Shade>(rgb(0));
    _splash->fill_parent();
    _splash->add<pixel_art>(Picture::load(entry_art::BRAND))->anchor({0.5, {-320, -320, 320, 320}});
    _music = add<music_toggle>();
    run(&boot::_begin, this);
}

void boot::_build_progress() {
    _progress = add<Margin>();
    _progress->set_name("StartupProgress");
    auto* column = _progress->add<Column>();
    column->set_gap(10);
    _caption = column->add(FieldTheme::label("", 28, FieldTheme::GOLD));
    _caption->set_wrapped(true);
    _caption->set_align(Align::center);
    _bar = column->add<Progress>();
    _bar->set_least(0, 24);
    _bar->override("background", FieldTheme::box(rgb(0x10150f), FieldTheme::BORDER, 7, 0));
    _bar->override("fill", FieldTheme::box(FieldTheme::GOLD, rgb(0, 0), 7, 0));
    _enter = add<soft_button>("ВОЙТИ В ИГРУ");
    _enter->set_name("EnterGame");
    _enter->override("font_size", 36.0);
    FieldTheme::primary(*_enter);
    _enter->set_visible(false);
    _enter->pressed.connect(this, &boot::_enter_game);
    loading_vignette::attach(*_progress);
}

Task<> boot::_begin() {
    co_await frames(1);
    co_await seconds(SPLASH);
    co_await tween().to(_splash, OPACITY, 0.0, FADE);
    _splash->set_visible(false);

    if (checks_for_updates()) {
        auto* updates = add<update_dialog>(connection_settings::patch_origin());
        if (co_await updates->run())
            co_return;
        client_patches::doubt(true);
        updates->free_later();
    }
    _loading = true;
    if (!game_data::are_whole()) {
        _fail();
        co_return;
    }
    _reach(0.7);
    auto* shell = tree().root().add<main>();
    while (shell->auth->busy() || shell->auth->social->busy()) {
        _reach(0.82);
        co_await frames(1);
    }
    _reach(0.92);
    // So that the first screen is laid out and drawn when the picture before it goes.
    co_await frames(4);
    _reach(1);
}

void boot::_reach(double progress) {
    _target = std::max(_target, progress);
}

void boot::update(double seconds) {
    if (_failed)
        return;
    _shown = std::min(_target, _shown + std::min(seconds, LONGEST_FRAME) * SPEED);
    const bool ready = _shown >= 1;
    _bar->set_value(_shown);
    _caption->set_text(worded("%s · %d%%",
                              ready      ? "ГОТОВО К ВХОДУ"
                              : _loading ? "ПОДГОТОВКА СЕКТОРА"
                                         : "ПРОВЕРКА ОБНОВЛЕНИЙ",
                              std::floor(_shown * 100)));
    _progress->set_visible(!ready);
    if (ready && !_enter->visible()) {
        _enter->set_visible(true);
        _enter->take_focus();
    }
}

void boot::_fail() {
    _failed = true;
    // Either may have brought what can't be read.
    const bool had_pack = game_data::give_up(), had_patch = client_patches::give_up();
    _can_recover = had_pack || had_patch;
    _bar->set_visible(false);
    _caption->set_text(_can_recover ? "ОБНОВЛЕНИЕ НЕ ЗАПУСТИЛОСЬ\nПосле перезапуска вернётся рабочая версия."
                                    : "НЕ УДАЛОСЬ ЗАГРУЗИТЬ ИГРУ\nПереустановите актуальный APK. Прогресс хранится на "
                                      "сервере.");
    _enter->set_text(_can_recover ? "ПЕРЕЗАПУСТИТЬ" : "ЗАКРЫТЬ");
    _enter->set_visible(true);
}

void boot::_enter_game() {
    if (!_failed)
        free_later();
    else if (_can_recover)
        start_again();
    else
        system_services::quit();
}

void boot::arrange() {
    for (Control* part : parts())
        place_by_anchor(*part);
    place(*_music, music_toggle::corner());
}
