// mail_letter.h
// What a letter is about, for the list and for the paper: its caption, who sent it, what lies in it.
//
// The market writes with fixed subjects, old ones among them; all others are their own caption.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

namespace mail_letter {

std::string caption(const Value& letter);
std::string sender(const Value& letter);
// Whether it tells of a sale, and the kind of item that was sold; null when nobody knows that any more.
bool tells_of_sale(const Value& letter);
Value sold(const Value& letter);
// The things in its parcel, one by one.
Value things(const Value& letter);
std::string name_of(const Value& thing);

// For the list.
Held<Control> picture(const Value& letter, Size size);

}
