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

    // From a record of the same form as `to_dictionary`; what is missing keeps its default.
    static MerchantDefinition from(const Value& record);
    Value to_dictionary() const;

    // What is wrong, to be shown to the author; empty when nothing is.
    std::string validate() const;
    static std::string validate_record(const Value& record);

    struct Published {
        bool ok = false;
        std::string error;
        std::string path;
    };
    // Puts the merchant into the price list at this absolute path, in place of an earlier one with his id. What the
    // list alone knows stays: other merchants, the buyback rules, his trade role, the `pack` of an offer. A failure
    // changes nothing.
    Published publish_catalog(const std::string& path) const;
};
