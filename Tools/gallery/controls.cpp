// What a player presses, ticks, types into and drags.
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/flow.h"
#include "Platform/Interface/number_field.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/text_area.h"
#include "Tools/gallery/page.h"
#include "Tools/gallery/posed_button.h"

namespace {

CheckBox* ticked(CheckBox* box, bool enabled = true) {
    box->set_on(true);
    box->set_enabled(enabled);
    return box;
}

}

void show_buttons(Column& page) {
    auto* states = row_of(*section(page, "Состояния"));
    states->add<Button>("Обычная");
    states->add<PosedButton>("Под курсором")->hovered();
    states->add<PosedButton>("Нажата")->pressed_down();
    states->add<PosedButton>("Нажата под курсором")->hovered()->pressed_down();
    states->add<Button>("Недоступна")->set_enabled(false);
    auto* focused = states->add<Button>("С клавиатуры");
    focused->set_focusable(true);
    if (gallery_poses())
        focused->defer([focused] { focused->take_focus(); });

    auto* toggles = row_of(*section(page, "Переключатели: остаются нажатыми"));
    for (const char* caption : {"Сумка", "Карта", "Задания"}) {
        auto* toggle = toggles->add<Button>(caption);
        toggle->set_toggle(true);
        toggle->set_on(std::string_view(caption) == "Карта");
    }

    auto* icons = row_of(*section(page, "Со значком: перед подписью, за ней, без подписи, недоступная"));
    icons->add<Button>("Лечиться")->set_icon(medkit_picture(), 32);
    auto* behind = icons->add<Button>("Выпить");
    behind->set_icon(flask_picture(), 32);
    behind->set_icon_behind(true);
    icons->add<Button>()->set_icon(flask_picture(), 32);
    auto* off = icons->add<Button>("Нечем лечиться");
    off->set_icon(medkit_picture(), 32);
    off->set_enabled(false);

    auto* wrapped = row_of(*section(page, "Подпись в несколько строк; выравнивание"));
    for (const Align align : {Align::left, Align::center, Align::right}) {
        auto* button = wrapped->add<Button>("Отправиться на Старую заставу с караваном торговцев");
        button->set_wrapped(true);
        button->set_align(align);
        button->set_stretch(1);
    }

    auto* card = section(page, "Целая строка внутри кнопки")->add<Button>();
    auto* content = card->add<Row>();
    auto* icon = content->add<Control>();
    icon->set_least(8, 8);
    icon->set_pointer(Pointer::ignores);
    content->set_pointer(Pointer::ignores);
    auto* name = content->add<Label>("Полевая аптечка, почти новая");
    name->set_stretch(1);
    content->add<Label>("1 250 ₽");
}

void show_choices(Column& page) {
    auto* halves = row_of(page);
    auto* left = section(*halves, "Флажки", 1);
    left->add<CheckBox>("Показывать подсказки");
    ticked(left->add<CheckBox>("Звук шагов"));
    left->add<CheckBox>("Недоступно")->set_enabled(false);
    ticked(left->add<CheckBox>("Включено и недоступно"), false);
    auto* long_one = left->add<CheckBox>(
        "Я прочёл правила Сектора и согласен с тем, что за потерянные в аномалиях вещи никто не отвечает");
    long_one->set_wrapped(true);
    left->add<CheckBox>("Своя картинка")->set_pictures(medkit_picture(), flask_picture());

    auto* right = section(*halves, "Выключатели", 1);
    right->add<Switch>("Полноэкранный режим (F11)");
    ticked(right->add<Switch>("Вертикальная синхронизация"));
    ticked(right->add<Switch>("Недоступно"), false);

    auto* lists = row_of(*section(page, "Выпадающие списки"));
    const auto list = [&](std::vector<const char*> entries, int selected) {
        auto* down = lists->add<DropDown>();
        for (const char* entry : entries)
            down->add_entry(entry);
        down->select(selected);
        down->set_stretch(1);
        return down;
    };
    auto* quality = list({"Низкое", "Среднее", "Высокое"}, 1);
    list({"1280 × 720", "1600 × 900", "1920 × 1080", "2560 × 1440"}, -1);
    list({"Недоступно"}, 0)->set_enabled(false);
    if (gallery_poses())
        quality->after(0.05, [quality] { quality->open(); });
}

void show_fields(Column& page) {
    auto* lines = row_of(*section(page, "Одна строка"));
    const auto field = [](Control& parent, const char* placeholder, const char* text) {
        auto* made = parent.add<TextField>(placeholder);
        made->set_text(text);
        made->set_stretch(1);
        return made;
    };
    field(*lines, "Имя персонажа", "");
    auto* selected = field(*lines, "", "Волк из деревни новичков");
    field(*lines, "", "Только для чтения")->set_read_only(true);
    field(*lines, "", "Недоступно")->set_enabled(false);
    if (gallery_poses())
        selected->defer([selected] {
            selected->take_focus();
            selected->select(5, 15);
        });

    auto* more = row_of(*section(page, "Пароль, кнопка внутри, выравнивание, длинный текст"));
    auto* password = field(*more, "Пароль", "секрет");
    password->set_secret(true);
    auto* eye = password->add<Button>("Показать");
    eye->set_kind("StepButton");
    eye->set_toggle(true);
    eye->toggled.connect(password, [password](bool on) { password->set_secret(!on); });
    auto* search = field(*more, "Поиск", "бинт");
    auto* clear = search->add<Button>("×");
    clear->set_kind("StepButton");
    clear->pressed.connect(search, [search] { search->set_text(""); });
    field(*more, "", "по центру")->set_align(Align::center);
    field(*more, "", "Этот текст длиннее поля, и виден его конец, где стоит каретка");

    auto* numbers = row_of(*section(page, "Целые числа: у края шаг недоступен"));
    for (const int value : {1, 12, 30}) {
        auto* number = numbers->add<NumberField>(1, 30);
        number->set_value(value);
        number->set_least(180, 0);
    }

    auto* areas = row_of(*section(page, "Несколько строк"));
    auto* letter = areas->add<TextArea>("Ваше сообщение…");
    letter->set_stretch(1);
    letter->set_rows(5);
    auto* written = areas->add<TextArea>();
    written->set_stretch(1);
    written->set_text(
        "Здравствуй, Дед!\n\nПишу тебе со Старой заставы. Караван ушёл без нас: ночью был выброс, и половина "
        "носильщиков до сих пор сидит в подвале. Патронов хватает, а вот чистой воды осталось на два дня.\n"
        "Если сможешь, передай с оказией соль и бинты.");
}

void show_ranges(Column& page) {
    auto* bars = section(page, "Полосы: 0, 5, 40 и 100 %");
    for (const double value : {0.0, 0.05, 0.4, 1.0}) {
        auto* bar = bars->add<Progress>();
        bar->set_least(0, 16);
        bar->set_value(value);
    }
    auto* sliders = section(page, "Ползунки: свободный, по шагам, недоступный");
    for (const double step : {0.0, 0.25, 0.5}) {
        auto* line = row_of(*sliders);
        auto* slider = line->add<Slider>();
        slider->set_stretch(1);
        slider->set_fill(Fill::whole, Fill::center);
        slider->set_step(step);
        slider->set_value(0.4);
        slider->set_enabled(step != 0.5);
        auto* shown = line->add<Label>(worded("%.2f", slider->value()));
        shown->set_least(80, 0);
        slider->changed.connect(shown, [shown](double value) { shown->set_text(worded("%.2f", value)); });
    }
    auto* upright = row_of(*section(page, "Стоячие"));
    for (const double value : {0.0, 0.3, 0.7, 1.0}) {
        auto* slider = upright->add<Slider>(true);
        slider->set_least(0, 220);
        slider->set_value(value);
    }
}

void show_windows(Column& page) {
    note(page, "Вопрос закрывает всё под собой. Escape отвечает «нет».");
    auto* answer = page.add<Label>("Ответа ещё нет.");
    auto* ask = page.add<Button>("Выйти из игры…");
    ask->set_fill(Fill::start, Fill::whole);
    ask->pressed.connect(&page, [&page, answer] {
        auto* question =
            page.add<ConfirmWindow>("Выйти из игры?", "Закрыть игру и вернуться на рабочий стол?", "Выйти", "Остаться");
        question->confirmed.connect(answer, [answer] { answer->set_text("Игрок уходит."); });
        question->dismissed.connect(answer, [answer] { answer->set_text("Игрок остаётся."); });
    });
    if (gallery_poses())
        ask->defer([ask] { ask->click(); });

    auto* hints = row_of(*section(page, "Подсказки: остановите мышь"));
    const auto hinted = [hints](const char* caption, const char* words) {
        hints->add<Button>(caption)->set_tooltip(words);
    };
    hinted("Короткая", "Один бинт останавливает кровь");
    hinted("Длинная",
           "Аптечка восстанавливает здоровье за несколько секунд. Во время боя она действует вдвое "
           "медленнее, а с переломом её лучше поберечь: сначала нужна шина.");
}
