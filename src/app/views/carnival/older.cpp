#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/older/OlderScreen.h"

namespace carnival {

namespace {

enum Text : int64_t {
    TEXT_RULES = 2058,
    TEXT_NEXT = 3002,
    TEXT_AVAILABLE,
    TEXT_TITLE = 3005,
    TEXT_SURE_TITLE = 4077,
    TEXT_RULE = 4290,
    TEXT_NOT_OPEN = 4301,
    TEXT_HIGHEST = 7015,
    TEXT_PIECES = 48291,
    TEXT_TOO_LOW,
    TEXT_ONCE,
    TEXT_NO_MORE,
    TEXT_SURE,
    TEXT_SEE_RULES,
};

/// The older form of the great prize, which can be claimed only once, at any step. Only developers can open it, so two
/// mistakes in it have never been put right: the day in its rules, and the amount beside "available now".
class CarnivalBoxDialog : public BaseConfirmDialog
{
public:
    explicit CarnivalBoxDialog(int64_t title) : BaseConfirmDialog({.titleTxt = text(title), .size = {560, 460}}) {}
    void build() override;

private:
    void showClaim(bool isReached);
};

/// How far the player is: the prizes of the tier that he has reached and of the next one.
struct Tiers
{
    Prizes reached, next;
    int64_t nextAt = 0, highest = 0; // the heat that the next and the last tier need
};

Tiers tiersAt(int64_t heat)
{
    Tiers tiers;
    for (auto& tier : app.configUtils->getVariable("CARNIVAL_TASK_PRIZE").pairs()) {
        auto needed = static_cast<int64_t>(tier.at(0));
        tiers.highest = needed;
        auto prizes = app.role().getItemsByDropId(static_cast<int64_t>(tier.at(1)));
        if (needed <= heat) {
            tiers.reached = prizes;
        } else if (!tiers.nextAt) {
            tiers.nextAt = needed;
            tiers.next = prizes;
        }
    }
    return tiers;
}

/// How much heat the next tier needs, and what it gives.
std::string describeNext(const Tiers& tiers)
{
    auto& prize = tiers.next[0];
    auto amount = vz::format(text(TEXT_PIECES), std::to_string(prize.amount()));
    return vz::format(text(TEXT_NEXT), std::to_string(tiers.nextAt), amount + displayInfo(prize).name);
}

/// The number beside "available now". In spite of these words it is what the next tier gives; before the first tier it
/// is 0.
int64_t amountCalledAvailable(const Tiers& tiers)
{
    return tiers.reached.empty() || tiers.next.empty() ? 0 : tiers.next[0].amount();
}

/// Shows the prize, how far the player is, what the next tier gives, the button for claiming, and the rules.
void CarnivalBoxDialog::build()
{
    constexpr int64_t DAY_IN_RULES = 11; // the text of the rules names this day, although `showClaim` opens earlier
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize(); // the parchment takes the buttons' place

    int64_t heat = CarnivalModel::get().rewardProgress;
    auto tiers = tiersAt(heat);
    bool isReached = !tiers.reached.empty(), hasNext = !tiers.next.empty();
    auto& shown = isReached ? tiers.reached : tiers.next;
    if (!shown.empty())
        infoWarpBg->add({.at = {82, 300}, .anchor = {.5f, .5f}}, itemOf(shown[0], 96));
    auto line = [this](float y, const std::string& words, vz::Color color = style::INK) {
        kit::label(*infoWarpBg, {.at = {150, y}, .anchor = {0, .5f}}, words,
                   style::PAPER.sized(21).colored(color).wrapped(330));
    };
    line(334, fmt::format("{}{}/{}", text(WORD_CARNIVAL_HEAT), heat, tiers.highest));
    line(302, text(TEXT_AVAILABLE) + std::to_string(amountCalledAvailable(tiers)));
    if (hasNext)
        line(262, describeNext(tiers));
    else
        line(262, text(TEXT_HIGHEST), style::NOT_ENOUGH);
    showClaim(isReached);
    kit::label(*infoWarpBg, {.at = {254, 118}}, text(TEXT_RULES), style::PAPER.sized(20).colored(style::COST));
    kit::label(*infoWarpBg, {.at = {254, 66}}, text(TEXT_RULE, {DAY_IN_RULES}),
               style::PAPER.sized(20).wrapped(420).aligned(vz::Align::Center));
}

void CarnivalBoxDialog::showClaim(bool isReached)
{
    constexpr int64_t OPEN_FROM = 7; // the number of days since the server was opened
    vz::Vec2 at{254, 186};
    if (app.role().getServerOpenDays() < OPEN_FROM) {
        kit::label(*infoWarpBg, {.at = at}, text(TEXT_NOT_OPEN), style::PAPER.sized(21).colored(style::INK_LABEL));
        return;
    }
    auto button =
        kit::button(*infoWarpBg, {.at = at}, text(WORD_CLAIM_PRIZES), kit::ButtonKind::Yellow, [this, isReached] {
            if (!isReached)
                return toast(TEXT_TOO_LOW);
            close();
            CarnivalModel::get().getTotalPrize();
        });
    button->gray = !isReached; // a tap says why
}

/// Asks whether to claim it now, although more tasks would give more.
void confirmEarlyClaim()
{
    auto answered = [](BaseDialog::Answer answer) {
        if (answer == BaseDialog::BY_OK)
            CarnivalModel::get().getTotalPrize();
        if (answer == BaseDialog::BY_CANCEL) // the button "cancel" opens the rules, for players who hesitate
            vz::make<CarnivalBoxDialog>(TEXT_SEE_RULES)->open();
    };
    vz::make<BaseConfirmDialog>(
        ConfirmDialogData{.titleTxt = text(TEXT_SURE_TITLE),
                          .alertTxt = text(TEXT_ONCE) + "\n" + text(TEXT_NO_MORE) + "\n" + text(TEXT_SURE),
                          .okTxt = text(WORD_CONFIRM),
                          .closeHandle = answered})
        ->open();
}

const OlderScreen box{"從前的終極大獎", [] { vz::make<CarnivalBoxDialog>(TEXT_TITLE)->open(); }};
const OlderScreen sure{"從前的大獎確認", confirmEarlyClaim};

}

}
