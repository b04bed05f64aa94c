// page_bar.h
// The line over a page that one comes to by a thing in the field: what the page is, and the button that leads back.
#pragma once
#include <functional>
#include <string>

#include "Platform/Interface/panel.h"
#include "Platform/Picture/picture.h"

class Row;

class page_bar : public Panel {
public:
    explicit page_bar(std::string title, const Picture& sign = {});
    void add_way_out(std::string name, std::string caption, std::function<void()> callback);

private:
    Row* _row;
};
