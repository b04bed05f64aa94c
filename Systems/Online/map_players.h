// map_players.h
// The people who are near by, as the social channel tells of them: brings them into the field and lets them glide,
// shoot and go.
#pragma once
#include <string>
#include <vector>

#include "Platform/Scene/node.h"
#include "Systems/Field/remote_motion.h"
#include "Systems/Field/remote_player.h"

class canvas;
class social_service;

class map_players : public Node {
public:
    map_players(::canvas& host, ::social_service* service);

    ::social_service* service() const { return _service.get(); }
    // Takes a new snapshot.
    void refresh();
    // `person` and `point` of whom the character looks at: within reach and so many radians off his way. Null for
    // nobody.
    Value looked_at(Point point, Point facing, double reach, double cone) const;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    // In the order in which they were first seen.
    struct Track {
        std::string id;
        RemotePlayer shown;
        remote_motion motion;
        // The last entry of the snapshot that was believed; null before.
        Value person;
        int64_t shot_id = 0;
        bool present = false;
    };

    Track& _track(const Value& player);
    void _take(Track& track, const Value& player);
    void _replay_shot(Track& track, const Value& field);

    ::canvas& _host;
    Weak<::social_service> _service;
    std::vector<Track> _tracks;
    // What the last snapshot was known by.
    Value _seen;
};
