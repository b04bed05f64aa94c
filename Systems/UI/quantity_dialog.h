// quantity_dialog.h
// Asks how many of a stack: to drop, buy, sell or hand over. It is gone after either answer, and after Escape.
//
//     auto dialog = make<quantity_dialog>();
//     dialog->item = stack;
//     dialog->confirm_text = "Выбросить";
//     add(std::move(dialog))->confirmed.connect(this, &inventory_view::drop);
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/UI/quantity_picker.h"

class quantity_dialog : public Popup {
public:
    quantity_dialog();

    // Set before it enters the tree. The item's `quantity` is the most that can be chosen.
    Value item;
    std::string heading = "Выберите количество";
    std::string confirm_text = "Подтвердить";
    std::string explanation;
    // Of one, in rubles; below 0 no sum is shown.
    int64_t unit_price = -1;

    Signal<int64_t> confirmed;
    // Once it stands.
    quantity_picker* picker = nullptr;

protected:
    void assemble() override;

private:
    void _show_total(int64_t quantity);
    soft_label* _total = nullptr;
};
