/*
 * Joins each gallery page's short name and title to the function that fills its column, in one
 * table that the rest of the gallery reads. The functions are only declared here and defined
 * elsewhere, so the table holds plain pointers that the linker resolves. It is built on the first
 * call and shared by reference from then on, in the order written. A new page needs both a
 * declaration and an entry: a declaration alone leaves it out of the table, and an entry alone
 * doesn't compile.
 */
#include "Tools/gallery/page.h"

// These have to match GalleryPage::fill, a function that takes a Column& and returns nothing. The
// definitions need external linkage: one inside an unnamed namespace, or with other parameters,
// would still compile in its own file and then fail to link here.
void show_buttons(Column& page);
void show_choices(Column& page);
void show_fields(Column& page);
void show_ranges(Column& page);
void show_windows(Column& page);
void show_texts(Column& page);
void show_fonts(Column& page);
void show_chat(Column& page);
void show_containers(Column& page);
void show_scrolling(Column& page);
void show_scaling(Column& page);
void show_rows(Column& page);
void show_shapes(Column& page);
void show_pictures(Column& page);
void show_blending(Column& page);
void show_styles(Column& page);
void show_layers(Column& page);
void show_curves(Column& page);
void show_boxes(Column& page);
void show_looks(Column& page);
void show_labels(Column& page);
void show_icons(Column& page);
void show_cards(Column& page);
void show_kit(Column& page);
void show_items(Column& page);
void show_item_marks(Column& page);
void show_layout(Column& page);
void show_frames(Column& page);
void show_counters(Column& page);
void show_market(Column& page);
void show_dialog(Column& page);
void show_chooser(Column& page);
void show_quantity(Column& page);
void show_portrait(Column& page);
void show_toasts(Column& page);
void show_levels(Column& page);
void show_achievements(Column& page);
void show_vitals(Column& page);
void show_performance(Column& page);
void show_hints(Column& page);
void show_premium(Column& page);
void show_hunt(Column& page);
void show_people(Column& page);
void show_wardrobe(Column& page);
void show_screens(Column& page);

// Callers get a reference to a const vector that lives until the program ends, so they may keep
// pointers to its entries.
const std::vector<GalleryPage>& gallery_pages() {
    // A local static is built when first asked for, so it is ready even for a caller that runs
    // during the start-up of another file, and C++ guarantees that this happens once. Names have
    // to be distinct, since they select a page and name its picture. The first eighteen entries,
    // up to curves, have plain titles; from boxes on each title begins with the same word for the
    // game.
    static const std::vector<GalleryPage> PAGES = {
        {"buttons", "Кнопки", show_buttons},
        {"choices", "Выбор", show_choices},
        {"fields", "Поля", show_fields},
        {"ranges", "Ползунки", show_ranges},
        {"windows", "Окна", show_windows},
        {"texts", "Тексты", show_texts},
        {"fonts", "Шрифты и знаки", show_fonts},
        {"chat", "Чат", show_chat},
        {"containers", "Раскладка", show_containers},
        {"scrolling", "Прокрутка", show_scrolling},
        {"scaling", "Масштаб", show_scaling},
        {"rows", "Списки", show_rows},
        {"shapes", "Фигуры", show_shapes},
        {"pictures", "Картинки", show_pictures},
        {"blending", "Смешение", show_blending},
        {"styles", "Рамки", show_styles},
        {"layers", "Слои", show_layers},
        {"curves", "Движение", show_curves},
        {"boxes", "Игра: подложки", show_boxes},
        {"looks", "Игра: кнопки", show_looks},
        {"labels", "Игра: надписи", show_labels},
        {"icons", "Игра: значки", show_icons},
        {"cards", "Игра: карточки", show_cards},
        {"kit", "Игра: детали", show_kit},
        {"items", "Игра: все предметы", show_items},
        {"item_marks", "Игра: метки", show_item_marks},
        {"layout", "Игра: сведения", show_layout},
        {"frames", "Игра: рамы, штампы", show_frames},
        {"counters", "Игра: счётчики", show_counters},
        {"market", "Игра: чёрный рынок", show_market},
        {"dialog", "Игра: диалог", show_dialog},
        {"chooser", "Игра: узкий диалог", show_chooser},
        {"quantity", "Игра: количество", show_quantity},
        {"portrait", "Игра: портрет", show_portrait},
        {"toasts", "Игра: уведомления", show_toasts},
        {"levels", "Игра: новый уровень", show_levels},
        {"achievements", "Игра: достижения", show_achievements},
        {"vitals", "Игра: состояние", show_vitals},
        {"performance", "Игра: кадры и связь", show_performance},
        {"hints", "Игра: подсказки", show_hints},
        {"premium", "Игра: пропуск", show_premium},
        {"hunt", "Игра: детекторы", show_hunt},
        {"people", "Игра: люди", show_people},
        {"wardrobe", "Игра: гардероб", show_wardrobe},
        {"screens", "Игра: экраны входа", show_screens},
    };
    return PAGES;
}
