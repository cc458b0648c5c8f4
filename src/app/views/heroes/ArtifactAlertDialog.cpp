#include "app/views/heroes/ArtifactAlertDialog.h"
#include "app/config/texts.h"
#include "app/views/common/kit.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Storage.h"

namespace heroes {

static constexpr const char* ARTIFACT_TIPS = "ARTIFACT_TIPS";

static std::string today()
{
    return vz::dateText("%Y%m%d", vz::localDate(vz::Clock::get().deviceTime()));
}

bool ArtifactAlertDialog::isSilencedToday()
{
    return vz::Storage::get().getItem(ARTIFACT_TIPS) == today();
}

void ArtifactAlertDialog::build()
{
    constexpr int64_t TEXT_NOT_AGAIN = 48212;
    BaseConfirmDialog::build();
    if (!data.cancelTxt)
        showOkOnly();
    constexpr bool IS_ON = false;
    auto box =
        kit::check(*infoWarpBg, {.at = {infoWarpBg->size.w / 2 - 90, 34}}, text(TEXT_NOT_AGAIN), IS_ON, [](bool) {});
    // A tap silences the warnings for today, which can't be taken back. The box's own `onClick` would remove the tick
    // on a second tap: so it is only called for the first.
    box->onClick = [tick = std::move(box->onClick), isTicked = false]() mutable {
        if (!std::exchange(isTicked, true))
            tick();
        vz::Storage::get().setItem(ARTIFACT_TIPS, today());
    };
}

}
