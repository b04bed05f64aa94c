// sources.h
// Where a player gets what he lacks.
#pragma once
#include <string>
#include <string_view>

namespace sources {

// "Волчок (Юрга), Зоя Монтаж (Аврорск)": who sells it to everybody; empty for what has to be found or made.
std::string sellers(std::string_view item);
// "Гвозди — Волчок (Юрга)", or that nobody sells them.
std::string line(std::string_view item);

}
