// merchant_definition.h
// A merchant as an author writes him, and his way into the price list that the game reads.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "Platform/Core/value.h"

struct MerchantOffer {
    std::string definition_id;
    bool can_buy = true;
    bool can_sell = true;
    int64_t buy_price = 0;
    int64_t sell_price = 0;
    int64_t cooldown_seconds = 0;

    Value to_dictionary() const;
};

struct MerchantDefinition {
    std::string id = "beken";
    std::string display_name = "Бекен";
    std::string location_id = "razdolye";
    std::string portrait_path;
    double portrait_focus_y = 0.5;
    std::vector<MerchantOffer> offers;

    Value to_dictionary() const;
    // What is wrong with it; empty when nothing is.
    std::string validate() const;
    static std::string validate_record(const Value& record);
    // Puts the merchant into the price list, in place of an earlier one with his id. `ok`, `error`, `path`.
    Value publish_catalog() const;
};
