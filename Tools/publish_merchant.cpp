// publish_merchant <merchant.json> [<price list>]
// Puts one merchant, written by an author, into the price list of the game. Run it in the project's folder.
#include <cstdio>
#include <filesystem>

#include "Data/Models/game_data.h"
#include "Data/Models/merchant_definition.h"
#include "Platform/Core/json.h"
#include "Platform/Files/user_files.h"

namespace {

int refuse(const std::string& error) {
    std::fprintf(stderr, "%s\n", error.c_str());
    return 1;
}

std::string absolute(const char* path) {
    return std::filesystem::absolute(path).string();
}

}

int main(int count, char** arguments) {
    game_data::leave_packs_alone();
    if (count < 2 || count > 3)
        return refuse("publish_merchant <merchant.json> [<price list>]");
    const std::optional<std::string> written = user_files::read(absolute(arguments[1]));
    const std::optional<Value> record = json::read(written.value_or(""));
    if (!record)
        return refuse(std::string("Не удалось прочитать ") + arguments[1]);
    if (const std::string error = MerchantDefinition::validate_record(*record); !error.empty())
        return refuse(error);
    const std::string list = absolute(count == 3 ? arguments[2] : "Data/Definitions/merchants.json");
    // Elsewhere the tool would begin a list with this merchant alone.
    if (count == 2 && !user_files::exists(list))
        return refuse("Здесь нет каталога торговли. Запустите программу в папке проекта или назовите каталог.");
    const auto result = MerchantDefinition::from(*record).publish_catalog(list);
    if (!result.ok)
        return refuse(result.error);
    std::printf("Каталог торговли обновлён: %s\n", result.path.c_str());
    return 0;
}
