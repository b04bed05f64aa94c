// strolls.h
// How the people whom the server plays spend their time: they walk the yards, fetch water, warm themselves, ride, and
// shoot at tins. Where each of them is follows from the time alone, so that everybody meets them in the same place.
//
// `person` is a row of `Data/Server/people.json`.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace strolls {

// The map where he is; every now and then he moves on to the next of his `places`.
std::string_view map(const Value& person, double now);
// Mostly its yard.
std::string_view room(const Value& person, double now);
// His place there, with what he is at, as `travel.cordon` of a profile holds it.
Value field(const Value& person, double now);
// Whether he lights his way: by night, and only while he walks. Whoever stands would blind those he looks at.
bool carries_light(const Value& person, double now);

}
