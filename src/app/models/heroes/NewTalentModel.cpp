#include "app/models/heroes/NewTalentModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "message/hero.pb.h"
#include "table/talents.pb.h"
#include "vz/zip.h"

NewTalentModel::NewTalentModel()
{
    onReply(&NewTalentModel::onTalentActiveRes);
}

/// In spite of its name, returns which of three states a talent is in. Talents are activated one after the other.
NewTalentModel::Status NewTalentModel::isTalentLocked(int64_t talent)
{
    int64_t next = app.roleModel->getLastTalentEntry(); // the first that isn't active yet
    return talent < next ? Active : talent > next ? Later : Next;
}

const table::TalentInfo& NewTalentModel::next()
{
    static const table::TalentInfo none;
    auto row = app.configUtils->getTalent(app.roleModel->getLastTalentEntry());
    return row ? *row : none;
}

bool NewTalentModel::isFinished()
{
    return next().cost_points() == 0;
}

int64_t NewTalentModel::getSelectedIndex()
{
    // When all are active, the table names a book behind the last one, which doesn't exist.
    return std::max<int64_t>(1, next().book() - isFinished());
}

int64_t NewTalentModel::getTalentCount()
{
    return app.roleModel->getItemNum(ITEM_TALENT_ENTRY);
}

std::map<int64_t, double> NewTalentModel::getAttrValues()
{
    std::map<int64_t, double> sums;
    for (auto& talent : app.configUtils->getTable<table::TalentInfo>())
        for (auto [kind, value] : vz::zip(talent.attr_class(), talent.attr_value()))
            sums[kind] += isTalentLocked(talent.entry()) == Active ? value : 0;
    return sums;
}

void NewTalentModel::talentActiveReq()
{
    requestedTalent_ = app.roleModel->getLastTalentEntry();
    send(msg::TalentActiveReq());
}

/// The server doesn't send the number of the next talent with other changes, only when the player signs in. So it is
/// set here.
void NewTalentModel::onTalentActiveRes(const msg::TalentActiveRes&)
{
    app.roleModel->setLastTalentEntry(requestedTalent_ + 1);
    events.dispatch(ACTIVE_SUCCESS);
}
