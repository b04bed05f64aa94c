// pvp_cross.h
// The window of the cross where a player fell whom this one killed: it holds what he carried.
#pragma once
#include "Systems/Retro/Windows/find_window.h"

class pvp_cross : public find_window {
public:
    pvp_cross() : find_window("PvpCross", "КРЕСТ") {}

    // --- To be set before it enters the tree. The server's time is that of the profile.
    std::string corpse_id;
    double server_at = 0;

    // The cross, and the instances that the player wants.
    Signal<std::string, std::vector<std::string>> taken;

    // False when the cross is gone: then the window goes, too.
    bool refresh(const Value& newer, double its_server_at);

protected:
    void assemble() override;
    Value entry() const override;
    double seconds_left(const Value& entry) const override;
    std::string time_text(int64_t seconds) const override;
    void take(const std::vector<std::string>& instances) override { taken.emit(corpse_id, instances); }
    void changed(const Value& entry) override;

private:
    double _now() const;

    double _refreshed = 0;
};
