// What the player sees while the game renews itself, and when it can't.
#include "Systems/Menu/client_update.h"
#include "Systems/Menu/native_update.h"
#include "Systems/UI/field_backdrop.h"
#include "Systems/Updates/update_dialog.h"
#include "Tools/gallery/page.h"

namespace {

update_window* open_window(Control& window, const char* title, std::string details, std::string state) {
    window.add<field_backdrop>()->fill_parent();
    auto* shown = window.add<update_dialog>("");
    shown->say(title, std::move(details), std::move(state));
    return shown;
}

void open_offer(Control& window) {
    open_window(window, "ДОСТУПНО ОБНОВЛЕНИЕ",
                "0.9 → Зимний выпуск\nДля скачивания: 41.3 МБ\nЗагружаются только изменённые файлы игры.",
                "Для входа необходимо обновление. Прогресс персонажа хранится на сервере.")
        ->set_answers("СКАЧАТЬ ОБНОВЛЕНИЕ");
}

void open_download(Control& window) {
    auto* shown = open_window(window, "ЗАГРУЗКА ОБНОВЛЕНИЯ",
                              "0.9 → Зимний выпуск\nДля скачивания: 41.3 МБ\nЗагружаются только изменённые файлы игры.",
                              update_dialog::progress_text(17 << 20, 41 << 20, 700000));
    shown->set_answers("СКАЧАТЬ ОБНОВЛЕНИЕ", "ПРИОСТАНОВИТЬ", true);
    shown->set_share(17.0 / 41);
}

void open_trouble(Control& window) {
    open_window(window, "ОБНОВЛЕНИЕ",
                "Связь прервалась или файл не прошёл проверку. Готовые части сохранены. Проверьте интернет и нажмите "
                "«Повторить» — перезапуск игры не нужен.",
                "")
        ->set_answers("ПОВТОРИТЬ", "ВОЙТИ");
}

template <class Screen, class... Arguments>
void open_over_game(Control& window) {
    window.add<field_backdrop>()->fill_parent();
    window.add<Screen>(Arguments()...);
}

}

std::vector<GalleryScreen> update_screens() {
    return {
        {"update_offer", "Обновление", open_offer},
        {"update_download", "Обновление: загрузка", open_download},
        {"update_trouble", "Обновление: отказ", open_trouble},
        {"update_native", "Нужен новый пакет", open_over_game<native_update>},
        {"update_suggested", "Есть новый пакет", open_over_game<native_suggestion>},
        {"update_client", "Клиент устарел", open_over_game<client_update, std::string>},
    };
}
