// loading_vignette.h
// What a player looks at while the game starts: its name, somebody at a fire, and below them how far the loading is or
// the button that ends it.
#pragma once
#include "Platform/Interface/button.h"
#include "Systems/UI/safe_layout.h"

class pixel_art;

class loading_vignette : public Control, public safe_layout::Listener {
public:
    // Around a panel that tells of the progress and the button `EnterGame` beside it, which both move into it. Once.
    static void attach(Panel& progress);
    void safe_layout_changed() override { relayout(); }

protected:
    void assemble() override;
    void update(double seconds) override;
    void arrange() override;

private:
    void _show_frame(size_t index);

    Control* _progress = nullptr;
    Button* _enter = nullptr;
    pixel_art* _wordmark = nullptr;
    pixel_art* _figure = nullptr;
    Control* _wordmark_shade = nullptr;
    Control* _shade = nullptr;
    size_t _frame = 0;
    double _elapsed = 0;
};
