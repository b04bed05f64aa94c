/*
 * Handles the keyboard around the game's pages: full screen, the way back, page shortcuts and
 * which text field has the cursor. One node under the tree's root listens in two groups.
 * `hear_first` may take the cursor out of an empty page field but lets the key go on, so that
 * `hear_last` can act on the same press. `_field` weakly remembers the last focused text field,
 * which gets the cursor back once a popup that took it has gone.
 */
#include "Systems/Settings/desktop_window.h"

#include "Platform/Device/keys.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/popup.h"
#include "Platform/Interface/text_entry.h"
#include "Platform/Scene/task.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/main.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr const char* NAME = "DesktopWindow";
constexpr std::string_view PAGE_FIELD = "page_field";

struct Shortcut {
    const char* action;
    const char* page;
};
constexpr Shortcut SHORTCUTS[] = {{"character", "character"}, {"map", "navigator"}};

// Null before the main node exists or while it shows another kind of screen; page keys then do
// nothing.
landscape_screen* play_screen() {
    const auto* shell = tree().root().child<main>("Main");
    return shell ? dynamic_cast<landscape_screen*>(shell->screen) : nullptr;
}

// A question or the loss of the connection takes the cursor only for as long as it lies over the page.
Task<> write_in(Control* field) {
    while (Popup::any_open() && !field->above<Popup>())
        co_await frames(1);
    // Asked after the wait, since the page may have been left while the popup was open.
    if (field->visible_in_tree())
        field->take_focus();
}

}

desktop_window::desktop_window() {
    set_name(NAME);
    join_group(HEARS_FIRST);
    join_group(HEARS_LAST);
}

// Calling it again changes nothing: the node is found by the name its constructor sets.
void desktop_window::install() {
    if (!tree().root().child(NAME))
        tree().root().add<desktop_window>();
}

void desktop_window::toggle() {
    runtime_settings::save_setting("fullscreen", !runtime_settings::fullscreen());
}

void desktop_window::begin_typing(Control& field) {
    if (system_services::is_phone())
        return;
    // The mark tells `hear_first` that this field belongs to a page; other text fields keep the
    // cursor on Escape and Tab.
    field.set_mark(PAGE_FIELD, true);
    field.defer([&field] { field.run(write_in, &field); });
}

void desktop_window::enter() {
    WindowSurface::current()->focus_moved.connect(this, [this] {
        auto* field = dynamic_cast<TextEntry*>(WindowSurface::current()->focused());
        const Weak<TextEntry> before = std::exchange(_field, field);
        // Brings the cursor back just when it went to no text field while a popup is open, and the
        // old field isn't part of a popup. Otherwise leaving a field on purpose would be undone.
        if (before && !before->closing() && !field && Popup::any_open() && !before->above<Popup>())
            before->run(write_in, before.get());
    });
}

// Whoever has written nothing yet means the page, not its field.
bool desktop_window::hear_first(const Event& event) {
    const auto* field = dynamic_cast<const TextEntry*>(WindowSurface::current()->focused());
    const bool leaves = event.kind == Event::Kind::key_down && (event.key == keys::ESCAPE || event.key == keys::TAB);
    if (leaves && field && field->text().empty() && field->mark(PAGE_FIELD).boolean())
        WindowSurface::current()->focus(nullptr);
    return false;
}

bool desktop_window::hear_last(const Event& event) {
    // Repeats are dropped, or holding F11 would flip the screen to and fro.
    if (event.kind != Event::Kind::key_down || event.repeated)
        return false;
    if (event.key == keys::F11 || (event.key == keys::ENTER && event.alt)) {
        toggle();
        return true;
    }
    landscape_screen* screen = play_screen();
    // Comes after the full-screen keys, which therefore work under popups and outside the play
    // screen too.
    if (!screen || Popup::any_open())
        return false;
    return event.key == keys::ESCAPE ? _go_back(*screen) : _open_page(*screen, event);
}

bool desktop_window::_go_back(landscape_screen& screen) {
    WindowSurface& window = *WindowSurface::current();
    // One press takes one step: first out of the text, then the field's running action, and the
    // screen goes back if there was none to cancel.
    if (window.types_text())
        window.focus(nullptr);
    else if (field_page* field = screen.live_field(); !field || !field->cancel_action())
        screen.handle_back();
    return true;
}

// The same key leads there and back. Whoever writes on while his letter is under way means neither.
bool desktop_window::_open_page(landscape_screen& screen, const Event& event) {
    const WindowSurface& window = *WindowSurface::current();
    const auto* field = dynamic_cast<const TextEntry*>(window.focused());
    // A letter bound to a page must still be typed, so a field in use or with text in it keeps its
    // keys.
    if (window.types_text() || (field && !field->text().empty()))
        return false;
    const Value bindings = key_bindings::read();
    const int code = key_bindings::event_code(event);
    for (const Shortcut& shortcut : SHORTCUTS) {
        if (bindings[shortcut.action].whole() != code)
            continue;
        // While a field loads, the key is used up without changing the tab. Otherwise the map key
        // opens the navigator, and pressed there again leads back to the map tab.
        if (!screen.field_loading())
            screen.select_tab(screen.active_tab() == shortcut.page ? "map" : shortcut.page);
        return true;
    }
    return false;
}
