// doctor_quest_view.h
// The doctor's errand: what she says, what she wants, and what she gives for it. Opened by `quest_view`.
#pragma once
#include "Systems/Landscape/device_page.h"

class Column;

class doctor_quest_view : public device_page {
public:
    doctor_quest_view() { set_name("DoctorQuestView"); }

    Signal<std::string, Value> action_requested;
    Signal<> back_requested;

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _build();

    Column* _column = nullptr;
};
