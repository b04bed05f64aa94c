// needed_materials.h
// Before work uses up what a running quest waits for, the player is asked.
#pragma once
#include <functional>
#include <string>

class Control;
class Value;

// Goes on at once when no quest would lack any of these materials. The question is the title.
void spend_or_ask(Control& page, const Value& profile, const Value& materials, const std::string& question,
                  std::function<void()> go_on);
