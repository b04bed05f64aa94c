// The page of the settings about the picture.
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/surface.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/landscape_menu.h"

using runtime_settings::save_setting;
using runtime_settings::setting;

namespace {

Window& window() {
    return WindowSurface::current()->window();
}

// Those that the screen has room for, the smallest one, and the one that is set.
std::vector<int> possible_sizes() {
    const Size screen = window().is_unseen() ? runtime_settings::PC_CANVAS : window().screen().size;
    std::vector<int> sizes;
    for (size_t i = 0; i < runtime_settings::WINDOW_SIZES.size(); i++) {
        const Size size = runtime_settings::WINDOW_SIZES[i];
        if (i == 0 || (size.x <= screen.x && size.y <= screen.y) || size == runtime_settings::window_size())
            sizes.push_back(static_cast<int>(i));
    }
    return sizes;
}

}

void landscape_menu::_fill_graphics() {
    if (key_bindings::enabled())
        _fill_window();
    _fill_picture();
    _fill_frame_rate();
}

void landscape_menu::_fill_window() {
    _fullscreen = _toggle("Fullscreen", "Полноэкранный режим (F11)", runtime_settings::fullscreen(), [](bool on) {
        if (on != runtime_settings::fullscreen())
            desktop_window::toggle();
    });

    _caption("Разрешение окна");
    const std::vector<int> sizes = possible_sizes();
    std::vector<std::string> names;
    int selected = 0;
    for (const int index : sizes) {
        const Size size = runtime_settings::WINDOW_SIZES[static_cast<size_t>(index)];
        if (size == runtime_settings::window_size())
            selected = static_cast<int>(names.size());
        names.push_back(worded("%d × %d", static_cast<int>(size.x), static_cast<int>(size.y)));
    }
    _choice("WindowSize", names, selected,
            [sizes](int entry) { save_setting("window_size", sizes[static_cast<size_t>(entry)]); });
    _hint("В полноэкранном режиме игра занимает весь монитор в его разрешении; это — размер окна в оконном режиме.");

    _caption("Масштаб интерфейса");
    _choice("UIScale", {runtime_settings::UI_SCALE_NAMES.begin(), runtime_settings::UI_SCALE_NAMES.end()},
            runtime_settings::ui_scale_index(), [](int index) { save_setting("ui_scale", index); });
    _hint(
        "Авто — самые чёткие пиксели: интерфейс занимает весь экран на любом мониторе и вдвое крупнее на 4K. Если на "
        "большом мониторе мелко — выберите 125–150 %.");
}

void landscape_menu::_fill_picture() {
    struct Adjustment {
        const char* key;
        const char* title;
    };
    constexpr Adjustment ADJUSTMENTS[] = {{"picture_brightness", "Яркость"},
                                          {"picture_contrast", "Контрастность"},
                                          {"picture_saturation", "Насыщенность"}};
    _heading("ИЗОБРАЖЕНИЕ");
    for (const Adjustment& one : ADJUSTMENTS)
        _factor(one.key, one.title, {0.6, 1.5});
    Column* page = _page;
    _button("PictureReset", "Сбросить изображение", [=] {
        for (const Adjustment& one : ADJUSTMENTS)
            if (auto* slider = page->find<Slider>(one.key); slider->value() != 1) {
                slider->set_value(1);
                slider->changed.emit(1);
            }
    });

    const bool desktop = key_bindings::enabled();
    _heading(desktop ? "РАЗРЕШЕНИЕ КАРТИНКИ" : "ЧЁТКОСТЬ КАРТИНКИ");
    std::vector<std::string> entries;
    for (size_t i = 0; i < runtime_settings::LINE_NAMES.size(); i++) {
        const int lines = runtime_settings::line_options()[i];
        const std::string name = runtime_settings::LINE_NAMES[i];
        entries.push_back(desktop ? runtime_settings::line_caption(lines) + " · " + text::lower(name)
                                  : worded("%s · %d строк", name, lines));
    }
    _caption("Размер картинки");
    _choice("RenderDetail", entries, runtime_settings::render_detail(),
            [](int index) { save_setting("render_detail", index); });
    _hint(desktop ? "1920 × 1080 — самая чёткая картинка, меньшее разрешение — крупнее пиксель и легче для слабого "
                    "компьютера."
                  : "Мелкий пиксель — чётче, крупный — легче для слабых устройств.");

    _heading("КАЧЕСТВО ЭФФЕКТОВ");
    _caption("Качество");
    _choice("GraphicsQuality", {"Низкое", "Среднее", "Высокое"}, static_cast<int>(setting("graphics_quality").whole()),
            [](int index) { save_setting("graphics_quality", index); });
    _toggle("CampEffects", "Огонь, дым и искры", setting("camp_effects").boolean(),
            [](bool on) { save_setting("camp_effects", on); });
    _hint("Можно отключить для экономии заряда.");
    for (const auto& [key, title] : {std::pair("nvg_brightness", "Яркость ПНВ"),
                                     {"camera_shake", "Тряска камеры"},
                                     {"look_sensitivity", "Чувствительность камеры"}})
        _factor(key, title, runtime_settings::bounds(key));
}

void landscape_menu::_fill_frame_rate() {
    _heading("ЧАСТОТА КАДРОВ");
    const auto counter = [this](const char* name, const char* text, const char* key) {
        _toggle(name, text, setting(key).boolean(), [key](bool on) { save_setting(key, on); });
    };
    counter("ShowFPS", "Показывать FPS", "show_fps");
    counter("ShowPing", "Показывать пинг", "show_ping");
    _hint(
        "Зелёный — связь хорошая, оранжевый — замедление, красный — высокий пинг или потери. Место — в «Расположении "
        "элементов на экране».");
    _button("FPSPosition", "Положение и размер счётчика FPS", [this] { _arrange_controls("fps"); });

    auto* rates = _page->add<Row>();
    const auto mark = [rates] {
        const std::string now = std::to_string(setting("fps_limit").whole());
        for (Node* one : rates->children())
            FieldTheme::selection(static_cast<soft_button&>(*one), static_cast<soft_button*>(one)->text() == now);
    };
    for (const int rate : runtime_settings::FPS_OPTIONS) {
        auto* button = rates->add<soft_button>(std::to_string(rate));
        button->set_name(worded("FPS%d", rate));
        button->set_least(88, 52);
        button->pressed.connect(this, [rate, mark] {
            save_setting("fps_limit", rate);
            mark();
        });
    }
    mark();
    _toggle("VSync", "Вертикальная синхронизация", setting("vsync").boolean(),
            [](bool on) { save_setting("vsync", on); });
    _hint(
        "30 FPS экономит заряд. 100 и 120 FPS требуют подходящего экрана. Синхронизация согласует кадры с частотой "
        "экрана.");
}
