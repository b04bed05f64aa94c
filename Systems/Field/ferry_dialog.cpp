/*
 * Shows a boat's text and price and reports its id once the passage is confirmed. Each opening
 * rebuilds the body for the given boat and allows the button only if the roubles suffice.
 */
#include "Systems/Field/ferry_dialog.h"

#include "Platform/Core/format.h"

ferry_dialog::ferry_dialog() {
    set_name("FerryDialog");
    ok->set_text("Плыть");
    confirmed.connect(this, [this] {
        // Without an id there is no boat to name, so nothing is reported.
        if (!_boat.empty())
            sailed.emit(_boat);
    });
}

void ferry_dialog::open(const Value& profile, const Value& boat) {
    constexpr Colour TOO_MUCH = rgb(0xe0473a);
    const int64_t price = boat["price"].whole(), owned = profile["rubles"].whole();
    _boat = boat["id"].text();
    body->clear();
    body->add(FieldTheme::label(boat["text"].text(), 17))->set_wrapped(true);
    body->add(FieldTheme::label(
                  price > 0 ? worded("Цена: %d ₽ · у вас %d ₽", price, owned) : "Обратно — бесплатно", 17,
                  price <= owned ? FieldTheme::GOLD : TOO_MUCH))
        ->set_wrapped(true);
    ok->set_enabled(price <= owned);
    popup(boat["name"].text(), 330, 460);
}
