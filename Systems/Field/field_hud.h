// field_hud.h
// All that lies over the field's picture: where each control stands by default or by the player's wish, and who gives
// way where two would meet.
//
// Hang a control up once; it is placed anew whenever it is shown or hidden, or needs another size:
//
//     _bar = _hud->hang(field_hud::CAPTURE, make<anomaly_capture>());
#pragma once
#include <optional>
#include <vector>

#include "Platform/Interface/control.h"
#include "Systems/Field/control_layout.h"
#include "Systems/UI/notification_layout.h"

class field_hud : public Control, public notification_layout::Listener {
public:
    enum Place {
        // The player can move these.
        STICK,
        FIRE,
        INTERACTION,
        QUICKBAR,
        RELOAD,
        RUN,
        VITALS,
        EXPERIENCE,
        RADAR,
        EFFECTS,
        MINIMAP,
        // These stand beside others.
        TITLE,
        // What holds as long as a group does: below the title, since enemies and friends have their names in the
        // middle.
        STRENGTH,
        NOTE,
        QUESTS,
        WEAPON,
        FIRE_MODE,
        AIM,
        VISION,
        LEAVE,
        DEPARTURE,
        CANCEL_THROW,
        RIDE,
        SPEEDOMETER,
        HINT,
        // In the middle above, while the player is busy with them: the bar of a shard, the one of a fish, the choice of
        // the tackle, the wait for a bite. The last two are as high as their content.
        CAPTURE,
        REEL,
        TACKLE,
        BITE,
        // Above the quick bar: repairing a tower.
        TOWER,
    };

    field_hud();

    // Several may share a place, as long as one at a time is shown.
    template <class Kind>
    Kind* hang(Place place, Held<Kind> control) {
        Kind* made = add(std::move(control));
        _hung.push_back({place, made});
        _fade(place, *made);
        return made;
    }
    template <class Kind, class... Arguments>
    Kind* hang(Place place, Arguments&&... arguments) {
        return hang(place, make<Kind>(std::forward<Arguments>(arguments)...));
    }

    // After the player has changed the layout.
    void apply_control_layout();
    // For the editor: a layout that isn't stored yet, with all counters, in whatever area this one has.
    void preview(const Value& layout);
    // Of one that the player can move; of a counter, nothing.
    static std::optional<Place> place_of(std::string_view key);
    void refresh_preferences() { apply_control_layout(); }
    void notification_corner_changed() override { relayout(); }

protected:
    void enter() override { apply_control_layout(); }
    void arrange() override;

private:
    struct Hung {
        Place place;
        Control* control;
        Rect area = {};
    };

    // The one that is shown there, or null.
    Hung* _shown(Place place);
    // Nothing for what isn't shown.
    Rect _area(Place place);
    double _height(Place place, double width, double least);
    void _put(Place place, const Rect& area);
    void _fade(Place place, Control& control);
    bool _moved(Place place) const;
    // What a finger takes for the button that stands there.
    Rect _touched(const Rect& button) const;
    double _lower_band();
    // Where what is so wide begins in the middle: below what lies over all screens, and below the title, unless notices
    // have pushed that down and leave the middle free.
    double _middle_top(double width);

    void _arrange_top();
    void _arrange_weapon();
    void _arrange_left();
    void _arrange_busy();
    void _arrange_middle();
    void _arrange_thumbs();
    Rect _between_sides(const Rect& wanted);
    Rect _free_place(const Rect& wanted);
    Rect _with_long_caption(Rect area);

    std::vector<Hung> _hung;
    // What the player changed, and the same without what would lie under the fire pad.
    Value _changed;
    Value _layout;
    // The counters over all screens that he wants to see.
    std::vector<std::string_view> _counters;
    bool _previews = false;
    // Where the fishing tackle's window opened: it keeps its place under the hand, whatever notice comes and goes.
    std::optional<double> _tackle_top;
    // How wide a fingertip is; 0 with a mouse. Asked once for each layout: the system takes its time to answer.
    double _finger = 0;
};
