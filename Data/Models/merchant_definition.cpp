#include "Data/Models/merchant_definition.h"

#include <unordered_set>

#include "Data/Models/checks.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"

namespace {

constexpr int SCHEMA = 1;

bool is_key(const Value& value) {
    return text::is_plain_id(value.view()) && value.view()[0] >= 'a' && value.view()[0] <= 'z';
}

bool is_picture(std::string_view path) {
    return path.starts_with("Data/Art/") && !text::holds(path, "..") && packaged::exists(path);
}

std::string shown(const Value& value) {
    return value.is_text() ? value.text() : json::write(value);
}

std::string offer_fault(const Value& offer) {
    if (!offer.is_record())
        return "Некорректное предложение.";
    if (item_catalog::definition_of(offer).empty())
        return "Неизвестный предмет: " + shown(offer["definition_id"]);
    if (!offer["can_buy"].is_boolean() || !offer["can_sell"].is_boolean())
        return "Флаги покупки и продажи должны быть логическими.";
    if (!checks::is_money(offer["buy_price"]) || !checks::is_money(offer["sell_price"]))
        return worded("Цена должна быть целым числом от 0 до %d.", checks::MOST_MONEY);
    if (offer["can_buy"].boolean() && offer["can_sell"].boolean() &&
        offer["sell_price"].whole() > offer["buy_price"].whole())
        return "Цена продажи не должна превышать цену покупки: " + offer["definition_id"].text();
    return {};
}

std::string offers_fault(const Value& offers) {
    if (!offers.is_list())
        return "Предложения должны быть массивом.";
    std::unordered_set<std::string_view> seen;
    for (const Value& offer : offers.items()) {
        const Value& id = offer["definition_id"];
        if (id.is_text() && seen.contains(id.view()))
            return "Повтор предмета: " + id.text();
        if (const std::string fault = offer_fault(offer); !fault.empty())
            return fault;
        seen.insert(id.view());
    }
    return {};
}

Value with_whole_prices(Value merchant) {
    for (size_t i = 0; i < merchant["offers"].size(); i++)
        for (const char* price : {"buy_price", "sell_price"})
            merchant.set({"offers", i, price}, merchant["offers"][i][price].whole());
    return merchant;
}

// Authors don't write how many pieces one purchase gives; only the list knows.
Value with_packs(Value merchant, const Value& earlier) {
    for (size_t i = 0; i < merchant["offers"].size(); i++) {
        const Value row = rows::find(earlier["offers"], "definition_id", merchant["offers"][i]["definition_id"]);
        if (row.has("pack"))
            merchant.set({"offers", i, "pack"}, row["pack"]);
    }
    return merchant;
}

// The merchants of the old list with the new one among them, or why that can't be.
std::string merge(Value& merchants, const Value& listed, Value added) {
    std::unordered_set<std::string_view> seen;
    for (const Value& merchant : listed.items()) {
        if (!merchant.is_record())
            return "Некорректная запись существующего каталога.";
        if (merchant["id"] == added["id"]) {
            // His trade role, too, stands in the list alone.
            Value renewed = merchant;
            renewed.merge(with_packs(added, merchant));
            added = renewed;
            continue;
        }
        if (const std::string fault = MerchantDefinition::validate_record(merchant); !fault.empty())
            return fault;
        if (!seen.insert(merchant["id"].view()).second)
            return "Повтор идентификатора торговца.";
        merchants.add(with_whole_prices(merchant));
    }
    merchants.add(added);
    merchants.sort([](const Value& a, const Value& b) { return a["id"].view() < b["id"].view(); });
    return {};
}

}

Value MerchantOffer::to_dictionary() const {
    Value row = Value::record({{"definition_id", definition_id},
                               {"can_buy", can_buy},
                               {"can_sell", can_sell},
                               {"buy_price", buy_price},
                               {"sell_price", sell_price}});
    if (cooldown_seconds > 0)
        row.set("cooldown_seconds", cooldown_seconds);
    return row;
}

MerchantDefinition MerchantDefinition::from(const Value& record) {
    MerchantDefinition merchant;
    merchant.id = record["id"].text(merchant.id);
    merchant.display_name = record["name"].text(merchant.display_name);
    merchant.location_id = record["location_id"].text(merchant.location_id);
    merchant.portrait_path = record["portrait_path"].text();
    merchant.portrait_focus_y = record["portrait_focus_y"].real(merchant.portrait_focus_y);
    for (const Value& offer : record["offers"].items())
        merchant.offers.push_back({offer["definition_id"].text(), offer["can_buy"].boolean(true),
                                   offer["can_sell"].boolean(true), offer["buy_price"].whole(),
                                   offer["sell_price"].whole(), offer["cooldown_seconds"].whole()});
    return merchant;
}

Value MerchantDefinition::to_dictionary() const {
    Value rows = Value::list();
    for (const MerchantOffer& offer : offers)
        rows.add(offer.to_dictionary());
    return Value::record({{"id", id},
                          {"name", display_name},
                          {"location_id", location_id},
                          {"portrait_path", portrait_path},
                          {"portrait_focus_y", portrait_focus_y},
                          {"offers", rows}});
}

std::string MerchantDefinition::validate() const {
    for (const MerchantOffer& offer : offers)
        if (offer.definition_id.empty())
            return "Пустая строка предложения. Удалите её или создайте MerchantOffer.";
    return validate_record(to_dictionary());
}

std::string MerchantDefinition::validate_record(const Value& record) {
    const Value portrait = checks::given(record, "portrait_path", "");
    if (!is_key(record["id"]) || !is_key(record["location_id"]))
        return "Идентификаторы торговца и карты: латиница, цифры и подчёркивание.";
    if (text::trim(record["name"].view()).empty())
        return "У торговца должно быть имя.";
    if (!portrait.is_text())
        return "Путь портрета должен быть строкой.";
    if (!checks::given(record, "portrait_focus_y", 0.5).is_number(0, 1))
        return "Точка кадрирования должна быть от 0 до 1.";
    if (!portrait.view().empty() && !is_picture(portrait.view()))
        return "Портрет должен существовать в Data/Art; оставьте поле пустым до добавления изображения.";
    return offers_fault(record["offers"]);
}

MerchantDefinition::Published MerchantDefinition::publish_catalog(const std::string& path) const {
    if (const std::string fault = validate(); !fault.empty())
        return {false, fault, {}};
    Value catalogue = Value::record({{"schema_version", SCHEMA}, {"merchants", Value::list()}});
    if (user_files::exists(path))
        catalogue = json::read(user_files::read(path).value_or("")).value_or(Value());
    if (catalogue["schema_version"] != SCHEMA || !catalogue["merchants"].is_list())
        return {false, "Существующий merchants.json повреждён; публикация отменена.", {}};
    Value merchants = Value::list();
    if (const std::string fault = merge(merchants, catalogue["merchants"], to_dictionary()); !fault.empty())
        return {false, fault, {}};
    catalogue.set("merchants", merchants);
    if (!user_files::write(path, json::write_sorted(catalogue)))
        return {false, "Не удалось записать merchants.json.", {}};
    return {true, {}, path};
}
