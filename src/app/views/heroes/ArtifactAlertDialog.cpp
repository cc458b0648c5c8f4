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
    auto box = kit::check(*infoWarpBg, {.at = {infoWarpBg->size.w / 2 - 90, 34}}, text(TEXT_NOT_AGAIN), IS_ON,
                          [this](bool isOn) { isTicked_ = isOn; });
    box->onClick = [this, toggle = box->onClick] {
        if (!isTicked_) // the player can't take the tick back
            toggle();
        vz::Storage::get().setItem(ARTIFACT_TIPS, today());
    };
}

}
