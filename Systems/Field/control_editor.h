// control_editor.h
// Where the player arranges the field's controls with his finger: he drags, enlarges and fades them over a picture of
// the field, and keeps what he likes.
#pragma once
#include <string>

#include "Platform/Interface/popup.h"
#include "Systems/UI/soft_controls.h"

class DropDown;
class Slider;

class control_editor : public Popup {
public:
    control_editor();

    // The control that is chosen first; before it enters the tree.
    std::string selected = "stick";

protected:
    void assemble() override;

private:
    class stage;

    void _select(const std::string& key);
    void _change(const char* member, Value value);
    void _save();

    Value _layout;
    soft_label* _status = nullptr;
    stage* _stage = nullptr;
    DropDown* _list = nullptr;
    Slider* _size = nullptr;
    Slider* _opacity = nullptr;
};
