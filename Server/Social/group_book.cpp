/*
 * Answers who is in which group from two maps, one from character to number and one from number to
 * members, both filled from the comrades table at the first question. Changes go to the store and
 * only mark the maps as stale, so the next question reads the whole table again. Whoever changes
 * that table elsewhere must call forget.
 */
#include "Server/Social/group_book.h"

#include <utility>

void group_book::_read() {
    if (std::exchange(_known, true))
        return;
    _numbers.clear();
    _members.clear();
    for (const Value& row : _kept.rows("SELECT team, character FROM comrades ORDER BY number").items()) {
        _numbers[row["character"].text()] = row["team"].whole();
        _members[row["team"].whole()].push_back(row["character"].text());
    }
}

int64_t group_book::number(std::string_view character) {
    _read();
    const auto found = _numbers.find(std::string(character));
    return found == _numbers.end() ? 0 : found->second;
}

const std::vector<std::string>& group_book::of(std::string_view character) {
    static const std::vector<std::string> nobody;
    const int64_t team = number(character);
    // The reference points into the maps and holds only until they are read again, so a caller who
    // changes groups needs a copy.
    return team == 0 || _members[team].size() < 2 ? nobody : _members[team];
}

void group_book::join(int64_t team, std::string_view character) {
    part(character);
    _kept.change("INSERT INTO comrades (team, character) VALUES (?, ?)", {team, character});
}

void group_book::part(std::string_view character) {
    _kept.change("DELETE FROM comrades WHERE character = ?", {character});
    forget();
}
