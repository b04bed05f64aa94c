// update_dialog.h
// Brings the game to the newest patch level before it loads: asks the channel, fetches the packs that are missing,
// installs the level and starts the game again. It shows itself only when there is something to say.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Scene/task.h"
#include "Systems/Updates/pack_fetch.h"
#include "Systems/Updates/update_window.h"

class update_dialog : public update_window {
public:
    explicit update_dialog(std::string origin);

    // False when the game may go on with what is installed; true once a newer level is: then the program is about to
    // end. Whoever closes the game after a question of the window blames nothing that is installed.
    Task<bool> run();

    // "1.5 МБ", and less than one as "12.0 КБ".
    static std::string bytes_text(int64_t bytes);
    // How far a download is: bytes that are here, all of them, and bytes a second.
    static std::string progress_text(int64_t received, int64_t total, double rate);

protected:
    void assemble() override;

private:
    // The channel's envelope; empty when it can't be had.
    Task<std::string> _fetch_channel();
    Task<bool> _bring(std::string envelope, Value level);
    Task<> _offer(Value level);
    // What a level brings, with so many bytes to fetch.
    void _describe(const Value& level, int64_t size);
    // These tell the player what went wrong; null when all went well.
    Task<const char*> _download(std::string envelope, Value level);
    Task<const char*> _fetch(Value pack);
    Task<pack_fetch::End> _transfer(Value pack);
    // Ended early by any button.
    Task<> _rest(double seconds);
    // Whether to try again, rather than to go on with what is installed.
    Task<bool> _ask(std::string trouble, bool may_enter);

    void _show_progress();

    const std::string _origin;
    // The player has pressed something since it was last asked.
    bool _interrupted = false;

    bool _downloading = false;
    double _began = 0;
    // Bytes: of all packs that were missing, of those that are here, of the present one, and what this run has fetched.
    int64_t _total = 0;
    int64_t _completed = 0;
    int64_t _received = 0;
    int64_t _arrived = 0;
};
