#include "app/models/lineup/checkTeam.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"

bool checkTeam()
{
    constexpr int64_t TEXT_NOBODY = 10012;
    if (std::ranges::any_of(app.role().getLineInfo(), [](int64_t hero) { return hero > 0; }))
        return true;
    toast(TEXT_NOBODY);
    return false;
}
