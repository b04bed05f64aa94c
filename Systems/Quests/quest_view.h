// quest_view.h
// The two errands that are older than the story: the shopkeeper's, and behind it the doctor's. Nothing in the game
// opens it at present; the gallery shows it.
#pragma once
#include "Systems/Landscape/device_page.h"

class Column;
class doctor_quest_view;

class quest_view : public device_page {
public:
    quest_view() { set_name("QuestView"); }

    // One person's errand instead of all.
    bool merchant_context = false;
    std::string merchant_id = "beken";

    Signal<std::string, Value> action_requested;
    Signal<> back_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void show_error(const std::string& message) override;
    bool handle_back() override;

protected:
    void assemble() override;

private:
    void _build();
    void _add_doctor();
    void _add_summary();
    void _add_detail();
    void _open_detail();
    void _open_doctor();
    void _ask(const char* action);

    Column* _column = nullptr;
    Weak<doctor_quest_view> _doctor;
    bool _detail = false;
};
