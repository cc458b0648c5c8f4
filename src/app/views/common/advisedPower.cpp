#include "app/views/common/advisedPower.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"
#include "vz/Text.h"

void showAdvisedPower(vz::Node& on, vz::Place place, int64_t power, Ground ground)
{
    constexpr float GAP = 8;
    constexpr vz::Color QUIET{0xb9c8ff};
    bool isStrong = app.role().getTotalAbility() >= power, isDark = ground == Ground::Dark;
    place.anchor = {0, .5f};
    auto caption =
        kit::label(on, place, text(WORD_ADVISED_POWER),
                   isDark ? style::LABEL.sized(17).colored(QUIET) : style::PAPER.sized(17).colored(style::INK_LABEL));
    place.at.x += caption->size.w + GAP;
    auto shortPower = vz::numberSwitch(static_cast<double>(power)); // such as 123萬, for the narrow rows on parchment
    kit::label(on, place, isDark ? std::to_string(power) : shortPower,
               isDark ? style::LABEL.sized(20).colored(isStrong ? colors::GREEN4 : colors::LABEL_TEXT_RED)
                      : style::PAPER.sized(18).colored(isStrong ? style::GAIN : style::NOT_ENOUGH));
}
