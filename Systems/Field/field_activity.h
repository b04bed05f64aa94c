// field_activity.h
// What the activities of the field may ask of its screen.
#pragma once
#include <functional>
#include <string>

class RetroField;
class canvas;

struct field_activity {
    const ::canvas& scene;
    RetroField& eyes;
    // A line for so many seconds.
    std::function<void(const std::string& text, double seconds)> note;
};
