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
    auto silence = [] { vz::Storage::get().setItem(ARTIFACT_TIPS, today()); };
    auto box = kit::check(*infoWarpBg, {.at = {infoWarpBg->size.w / 2 - 90, 34}}, text(TEXT_NOT_AGAIN), IS_ON,
                          [silence](bool) { silence(); });
    // The first tap has silenced the warnings for today, and nothing brings them back: so later taps leave the tick.
    box->onClick = [box, tick = box->onClick, silence] {
        tick();
        box->onClick = silence;
    };
}

}
