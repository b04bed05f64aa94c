// field_host.h
// Who carries the field's commands to the server and brings the profile back: the play screen by the session, a duel by
// the social channel.
#pragma once

class field_host {
public:
    virtual ~field_host() = default;

    // One is on its way: the next one waits.
    virtual bool waits() const = 0;
    // For longer than it should be.
    virtual bool is_slow() const = 0;
    // Asks for the whole profile, as soon as it can; false when it comes along with commands only.
    virtual bool fetch_profile() = 0;

    // That of the play screen.
    static field_host& of_session();
};
