// ground_bag_view.h
// The window of a bag that lies on the ground for a while, as the social snapshot tells of it.
#pragma once
#include <deque>

#include "Platform/Scene/weak.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Retro/Windows/find_window.h"

class ground_bag_view : public find_window {
public:
    ground_bag_view() : find_window("GroundBag", "ПАКЕТ") {}

    // --- To be set before it enters the tree.
    std::string bag_id;
    Weak<social_service> social;

    // False when the bag is gone: then the window goes, too.
    bool refresh(const Value& newer);

protected:
    void assemble() override;
    Value entry() const override;
    double seconds_left(const Value& entry) const override;
    std::string time_text(int64_t seconds) const override;
    void take(const std::vector<std::string>& instances) override;
    void changed(const Value& entry) override;

private:
    void _take_next();
    void _hear_refusal(const request_failure& refusal);

    // When it goes, by the device's clock.
    double _until = 0;
    // One after the other: the service keeps only a few waiting.
    std::deque<std::string> _wanted;
};
