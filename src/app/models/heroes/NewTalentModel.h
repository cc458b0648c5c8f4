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

/// One more talent is active.
inline constexpr vz::Event<> ACTIVE_SUCCESS{"ACTIVE_SUCCESS"};

/// The player's own talents: books that are read one page after the other, each for talent points.
/// Lives with its screen.
class NewTalentModel : public ModelBase
{
public:
    NewTalentModel();

    vz::Events events;

    enum Status { Active = 1, Later = 2, Next = 3 };
    static Status isTalentLocked(int64_t talent);
    /// The next talent to be read, or the row that ends the table.
    static const table::TalentInfo& next();
    static bool isFinished();
    /// The book that is being read, from 1; the last once all is read.
    static int64_t getSelectedIndex();
    static int64_t getTalentCount();

    /// Sums of all active talents by attribute class. Classes that no talent has raised yet stand at 0.
    static std::map<int64_t, double> getAttrValues();

    void talentActiveReq();

private:
    void isActive(const msg::TalentActiveRes& reply);

    int64_t asked_ = 0;
};
