#pragma once
#include "app/models/ModelBase.h"
#include "vz/Events.h"
#include <map>

namespace msg {
class TalentActiveRes;
}
namespace table {
class TalentInfo;
}

/// The next talent has been activated.
inline constexpr vz::Event<> ACTIVE_SUCCESS{"ACTIVE_SUCCESS"};

/// The player's own talents: a chain, in books, whose talents are activated one after the other for talent points.
/// Lives with its screen.
class NewTalentModel : public ModelBase
{
public:
    NewTalentModel();

    vz::Events events;

    enum Status { Active = 1, Later = 2, Next = 3 };
    static Status isTalentLocked(int64_t talent);
    /// The next talent to activate, or the last row of the table.
    static const table::TalentInfo& next();
    static bool isFinished();
    /// The book of the next talent, from 1; the last one when all are active.
    static int64_t getSelectedIndex();
    static int64_t getTalentCount();

    /// Bonuses of all active talents by attribute class; 0 for classes without an active one.
    static std::map<int64_t, double> getAttrValues();

    void talentActiveReq();

private:
    void onTalentActiveRes(const msg::TalentActiveRes& reply);

    int64_t requestedTalent_ = 0; // the talent that the last request activates
};
