// retro_status.h
// What is written over the field's picture, sharp: plates over heads, names, skulls, arrows toward whoever strikes, and
// how long a search takes.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "Platform/Core/space.h"
#include "Platform/Interface/control.h"
#include "Systems/Field/remote_player.h"

class RetroActor;
class RetroField;

class retro_status : public Control {
public:
    explicit retro_status(RetroField& field) : _field(field) {}

    // An attack on the player came from there, a point of the field.
    void add_threat(Point source);

    // What the plates over enemies cover.
    const std::vector<Rect>& plates() const { return _plates; }
    // The bottom of the lowest place for a text, from where it is wanted upward, that covers none of those taken.
    // Nothing when that is farther up than `farthest`.
    static std::optional<double> free_above(Rect wanted, std::span<const Rect> taken, double farthest);

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Threat {
        Point source = {};
        double age = 0;
    };
    // Where a figure is seen: its head and its feet.
    struct Seen {
        Point head = {};
        Point feet = {};
        double distance = 0;

        Rect figure() const;
    };

    struct Person {
        const RemotePlayer* player = nullptr;
        const RetroActor* actor = nullptr;
        // Metres from the camera.
        double distance = 0;
    };

    // Nothing when its head is behind the camera or a wall.
    std::optional<Seen> _seen(Point3 feet, double height, double farthest) const;
    void _draw_threats(Canvas& canvas) const;
    std::vector<Rect> _draw_enemies(Canvas& canvas) const;
    void _draw_people(Canvas& canvas, std::vector<Rect> taken) const;
    void _draw_person(Canvas& canvas, const Person& one, std::vector<Rect>& taken) const;
    // Upward from the baseline, clear of the names that are there; gives the next baseline that is free.
    double _write_name(Canvas& canvas, Point bottom, const RemotePlayer& person, bool with_nick,
                       std::vector<Rect>& taken) const;
    void _draw_search(Canvas& canvas) const;

    RetroField& _field;
    std::vector<Threat> _threats;
    std::vector<Rect> _plates;
};

// The ring that fills while a place is searched; on the view's coarse pixels.
class retro_search_ring : public Control {
public:
    explicit retro_search_ring(const RetroField& field) : _field(field) {}

    // Its lower edge, in coarse pixels.
    double bottom() const;
    static const Picture& art();

protected:
    void assemble() override;
    void draw(Canvas& canvas) override;

private:
    Rect _place() const;

    const RetroField& _field;
};
