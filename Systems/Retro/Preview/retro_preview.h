// retro_preview.h
// Walks the 3D places of one map without a server, for whoever builds them; or takes a tour of pictures and quits.
//
//     --map=ID --room=ID        where it begins
//     --shots=DIR               the tour; of several maps with --maps=ID,ID and into further rooms with --rooms=ID,ID
//     --indoors                 the tour goes through all rooms under a roof instead, or those of --rooms
//     --loading                 the tour also shows what covers the way
//     --night --weather=KIND    how all of it is lit
//     --spots=X,Z,TURN,...      the tour's further rooms also from there: metres from the corner of the room, degrees
//     --profile=FILE            his own house, or the hall of his gang
//     --touch                   played with fingers, as on a phone and from the first touch on
//     --hours=day,dusk,night,rain,fog   each spot of the tour in several lights
//     --fine                    all pixels of the window, as on desktops
#pragma once
#include <set>
#include <string>

#include "Platform/Interface/surface.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Preview/retro_player.h"

class Player;
class RetroHud;
class RetroLoadingScreen;
class RetroPrecipitation;
class RetroTouchControls;
class RetroWeaponView;

class retro_preview : public Control, public HearsLast {
public:
    // Nearer things can be used. Metres.
    static constexpr double USE_DISTANCE = 2.6;
    // Lines that the picture has, as nearly as whole window pixels allow.
    static constexpr double VIEW_HEIGHT = 300;

    bool hear_last(const Event& event) override;

    // Lights a place, and everybody in it, for good: the field does it again and again.
    static void light(RetroPlace& place, RetroPrecipitation& falling, double darkness, const WeatherState& weather);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    Task<> _start();
    Task<> _travel(std::string room, std::string from, Value arrival);
    // At an hour as the tour names them, or as the arguments say.
    void _light(std::string_view hour = {});
    void _use();
    Task<> _die();
    void _play_by_touch();

    Task<> _tour();
    Task<> _tour_map();
    // Each from its door, from across and from before its counter.
    Task<> _tour_rooms();
    Task<> _tour_road();
    Task<> _tour_gates();
    Task<> _tour_doors();
    Task<> _shoot(std::string label);
    // At the nearest figure; false when there is none.
    bool _aim_at_figure(double distance);
    bool _has_room(std::string_view room) const;
    void _press(int key, bool down);

    Value _scenes;
    std::string _map;
    SpaceView* _view = nullptr;
    RetroPlayer* _player = nullptr;
    RetroPrecipitation* _falling = nullptr;
    RetroWeaponView* _weapon = nullptr;
    RetroHud* _hud = nullptr;
    RetroTouchControls* _fingers = nullptr;
    RetroLoadingScreen* _card = nullptr;
    Player *_ambience = nullptr, *_door = nullptr;
    RetroPlace* _place = nullptr;
    const Interactable* _focus = nullptr;
    std::set<int> _held;
    bool _busy = false;
    // Of all pictures of a map; more than 20,000 are too slow.
    int _most_triangles = 0;
    std::string _most_in;
};
