// The pages of the settings, but for the one about the picture.
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/range.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/control_editor.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/credits_dialog.h"
#include "Systems/Menu/release.h"
#include "Systems/Retro/Hands/crosshair_style.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/key_editor.h"
#include "Systems/Settings/landscape_menu.h"
#include "Systems/Settings/late_settings.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr const char* COLORS[] = {"#f5ebd1", "#6cf06a", "#ff4b3a", "#ffd54a", "#5fe3ff", "#ff6bd8"};

struct TextSize {
    const char* key;
    const char* title;
};
constexpr TextSize TEXT_SIZES[] = {{"text_scale", "Весь интерфейс"},
                                   {"description_text_scale", "Описания предметов"},
                                   {"quest_text_scale", "Задания и диалоги"}};

}

void landscape_menu::_fill_game() {
    if (key_bindings::enabled())
        _button("KeyboardControls", "Клавиши управления", [this] {
            if (!child("KeyEditor"))
                add<key_editor>();
        });
    _button("FieldControls", "Расположение элементов на экране", [this] { _arrange_controls("stick"); });
    _hint("Кнопки, здоровье, панель эффектов, пинг и FPS: место и размер.");
    _fill_crosshair();
    _toggle("Vibration", "Вибрация при выборе", runtime_settings::setting("vibration").boolean(),
            [](bool on) { runtime_settings::save_setting("vibration", on); });
    _fill_text_sizes();
}

void landscape_menu::_arrange_controls(const char* first) {
    if (child("ControlEditor"))
        return;
    auto editor = make<control_editor>();
    editor->selected = first;
    add(std::move(editor));
}

void landscape_menu::_fill_crosshair() {
    const crosshair_style now = crosshair_style::read();
    const auto change = [this](const char* member, Value value) {
        Value stored = runtime_settings::setting("crosshair");
        if (!stored.is_record())
            stored = Value::record();
        stored.set(member, std::move(value));
        _late->change("crosshair", stored);
    };
    _heading("ПРИЦЕЛ");
    _caption("Форма");
    const auto* shape = std::ranges::find(crosshair_style::SHAPES, now.shape);
    _choice("CrosshairShape", {"Перекрестие", "Перекрестие с точкой", "Точка", "Круг"},
            static_cast<int>(shape - crosshair_style::SHAPES.begin()),
            [change](int index) { change("shape", crosshair_style::SHAPES[static_cast<size_t>(index)]); });

    const auto size_words = [](double size) { return worded("Размер · %d", static_cast<int>(size)); };
    soft_label* size = _caption(size_words(now.size));
    _slider("CrosshairSize", 1, 4, 1, now.size, [=](double value) {
        size->set_text(size_words(value));
        change("size", static_cast<int>(value));
    });

    _caption("Цвет");
    auto* row = std::exchange(_line, nullptr)->add<Row>();
    row->set_name("CrosshairColors");
    for (const char* code : COLORS) {
        auto* swatch = row->add<soft_button>();
        swatch->set_name(code);
        swatch->set_least(88, 52);
        auto* chip = swatch->add<Shade>(Colour::from_hex(code), false);
        chip->fill_parent(14);
        FieldTheme::selection(*swatch, Colour::from_hex(code) == now.color);
        swatch->pressed.connect(this, [row, swatch, change, code] {
            change("color", code);
            for (Node* one : row->children())
                FieldTheme::selection(static_cast<soft_button&>(*one), one == swatch);
        });
    }

    const auto alpha_words = [](double alpha) {
        return worded("Прозрачность · %d %%", static_cast<int>(std::lround(100 - alpha * 100)));
    };
    soft_label* alpha = _caption(alpha_words(now.alpha));
    _slider("CrosshairOpacity", 0.2, 1, 0.05, now.alpha, [=](double value) {
        alpha->set_text(alpha_words(value));
        change("alpha", value);
    });
}

void landscape_menu::_fill_text_sizes() {
    _heading("РАЗМЕР ТЕКСТА");
    _hint(
        "Общий размер задаёт минимум во всей игре. Описания и задания можно увеличить отдельно. Короткие подписи "
        "подстраиваются под свободное место.");
    for (const TextSize& size : TEXT_SIZES) {
        const auto words = [title = size.title](double value) {
            return worded("%s · %s", title, value > 100 ? "Крупный" : "Обычный");
        };
        const double now = runtime_settings::setting(size.key).real();
        // One of two sizes.
        const auto [usual, large] = runtime_settings::bounds(size.key);
        soft_label* caption = _caption(words(now));
        _slider(size.key, usual, large, large - usual, now, [=, key = size.key](double value) {
            caption->set_text(words(value));
            runtime_settings::save_setting(key, static_cast<int>(value));
        });
    }
}

void landscape_menu::_fill_sound() {
    for (const game_audio::Volume& bus : game_audio::VOLUME_DEFAULTS) {
        const std::string key = game_audio::setting_of(bus.name);
        const auto [least, most] = runtime_settings::bounds(key);
        _caption(bus.caption);
        _slider(key.c_str(), least, most, 1, runtime_settings::setting(key).real(bus.volume),
                [this, key](double value) { _late->change(key, value); });
    }
}

void landscape_menu::_fill_alerts() {
    Phone* device = phone();
    const bool possible = device != nullptr;
    soft_check_button* toggle = _toggle("PhoneNotifications", "Уведомления на телефоне",
                                        runtime_settings::setting("notifications").boolean(), [device](bool on) {
                                            if (on)
                                                device->request_notifications();
                                            runtime_settings::save_setting("notifications", on);
                                        });
    toggle->set_enabled(possible);
    if (!system_services::is_phone())
        toggle->set_tooltip("Системные уведомления доступны в Android-клиенте.");
    _hint(system_services::is_phone() && !possible
              ? "Для системных уведомлений требуется обновление Android-платформы игры."
              : "Прибытие и нападения во время перехода, когда игра свёрнута. Для доставки нужны интернет и разрешение "
                "Android на уведомления.");
    if (safe_layout::phone())
        return;
    // There is room for the way during which one is called back.
    auto* way = _page->add<large_picture>("Data/Art/Retro/loading/zone_razdolye__oparino.png");
    way->set_least(0, 330);
    way->keep(0.7);
}

void landscape_menu::_fill_account() {
    // Three buttons, and the road on which one leaves.
    Column* page = _page;
    auto* sides = page->add<Row>();
    _page = sides->add<Column>();
    _page->set_stretch(1);
    auto* road = sides->add<large_picture>("Data/Art/Retro/loading/zone_kemerovo__energograd_garages.png");
    road->set_stretch(1.3);
    road->set_least(0, safe_layout::phone() ? 240 : 420);
    road->keep(0.7);
    _button("LicensesAndAuthors", "Лицензии и авторы", [this] {
        if (!child("CreditsDialog"))
            add<credits_dialog>();
    });
    _page->add(FieldTheme::spacer(28, true));
    FieldTheme::primary(*_button("LogoutButton", "Выйти из аккаунта", [this] { logout_requested.emit(); }));
    _button("QuitButton", "Закрыть игру", [this] { _ask_to_close(); });
    _page->add(FieldTheme::spacer(12));
    _hint(FieldTheme::release_label() + "\nНачало пути");
    _page = page;
}

void landscape_menu::_ask_to_close() {
    auto* question =
        concept_layout::question(*this, worded("Покинуть %s?", release::NAME), "Закрыть игру?", "Закрыть", "Остаться");
    question->set_least_window(300, 150);
    question->confirmed.connect(this, [] { system_services::quit(); });
}
