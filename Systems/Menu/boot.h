// boot.h
// The start of the game: the developers' mark, then a picture that lies over everything while the definitions are read
// and the shell beneath it sets up, and at last the button into the game.
#pragma once
#include "Platform/Interface/button.h"
#include "Platform/Interface/layer.h"
#include "Platform/Scene/task.h"
#include "Systems/UI/safe_layout.h"

class Progress;
class music_toggle;
class soft_label;

class boot : public Layer, public safe_layout::Listener {
public:
    // All that stands at the root of a fresh tree: the services that every part of the game finds there, and this
    // scene.
    static void start();
    // Once more from the beginning, without the program's end: another character is played from now on.
    static void start_over();

    boot();
    void safe_layout_changed() override { relayout(); }

protected:
    void assemble() override;
    void update(double seconds) override;
    void arrange() override;

private:
    void _build_progress();
    Task<> _begin();
    void _fail();
    void _enter_game();
    // The bar glides there; it never goes back.
    void _reach(double progress);

    Control* _splash = nullptr;
    Panel* _progress = nullptr;
    soft_label* _caption = nullptr;
    Progress* _bar = nullptr;
    Button* _enter = nullptr;
    music_toggle* _music = nullptr;

    double _target = 0;
    double _shown = 0;
    bool _loading = false;
    bool _failed = false;
    // What is new is to blame, and gone at the next start.
    bool _can_recover = false;
};
