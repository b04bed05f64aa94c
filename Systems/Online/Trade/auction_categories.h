// auction_categories.h
// How the market calls the kinds of things that it lists, by the ids of `market_model::category`.
#pragma once
#include <string_view>

// Ties a category id to the title and the icon name that stand for it, one constant table being
// shared by whoever includes it. Ids are distinct, but icons aren't: "medicine" and "medical" are
// two categories with their own titles and the same "health" icon, so an icon can't lead back to
// its category. The rows aren't sorted by id, so a search has to compare them one by one. All
// strings are literals and stay valid for the whole run.
struct auction_category {
    std::string_view id;
    const char* title;
    const char* icon;
};

// The first holds all others.
inline constexpr auction_category AUCTION_CATEGORIES[] = {{"", "Все", "inventory"},
                                                          {"equipment", "Экипировка", "inventory"},
                                                          {"weapons", "Оружие", "primary_weapon"},
                                                          {"food", "Еда", "hunger"},
                                                          {"drinks", "Напитки", "thirst"},
                                                          {"devices", "Устройства", "craft"},
                                                          {"boosters", "Бустеры", "craft"},
                                                          {"trophies", "Трофеи", "craft"},
                                                          {"junk", "Хлам", "craft"},
                                                          {"medicine", "Медицина", "health"},
                                                          {"medical", "Медикаменты", "health"},
                                                          {"transport", "Транспорт", "transport"},
                                                          {"fuel", "Топливо", "craft"},
                                                          {"other", "Прочее", "craft"}};
