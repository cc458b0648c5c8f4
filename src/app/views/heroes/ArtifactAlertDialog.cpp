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
    auto box = kit::check(*infoWarpBg, {.at = {infoWarpBg->size.w / 2 - 90, 34}}, text(TEXT_NOT_AGAIN), isTicked_,
                          [this](bool isOn) { isTicked_ = isOn; });
    // A tap saves at once that there are no more warnings today. That can't be undone, so the tick stays.
    box->onClick = [this, toggleTick = box->onClick] {
        vz::Storage::get().setItem(ARTIFACT_TIPS, today());
        if (!isTicked_)
            toggleTick();
    };
}

}
