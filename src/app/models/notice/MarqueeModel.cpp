#include "app/models/notice/MarqueeModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/notices.h"
#include "app/manager/events/notices.h"
#include "app/models/RoleBase.h"
#include "app/models/notice/notices.h"
#include "table/texts.pb.h"
#include "vz/Log.h"
#include "vz/Text.h"

namespace {

using Arguments = std::vector<std::string>;

/// A notice's arguments are the player and his prizes. Today each prize is one argument, such as "101|2". This tells
/// whether there is one prize in an older format, whose amount is an argument of its own: "101", "2".
bool hasOlderPrize(const Arguments& arguments)
{
    if (arguments.size() != 3)
        return false;
    auto isPair = [](const std::string& argument) { return argument.find('|') != std::string::npos; };
    bool areTwoPrizes = isPair(arguments[1]) && isPair(arguments[2]);
    return !areTwoPrizes;
}

/// The prizes that a notice names after the player. Equal ones are added up.
std::vector<NoticePrize> mergedPrizes(const Arguments& arguments)
{
    if (hasOlderPrize(arguments))
        return {{readPrize(arguments[1]).item, static_cast<int64_t>(vz::toNumber(arguments[2]).value_or(1))}};
    std::vector<NoticePrize> prizes;
    for (size_t i = 1; i < arguments.size(); i++) {
        auto prize = readPrize(arguments[i]);
        auto known = std::ranges::find(prizes, prize.item, &NoticePrize::item);
        if (known == prizes.end())
            prizes.push_back(prize);
        else
            known->amount += prize.amount;
    }
    return prizes;
}

/// The words that fill the gaps of a notice's text. The wheel's and the eggs' notices need words of their own; the
/// others have the same as in the chat.
Arguments noticeWords(int64_t notice, Arguments arguments)
{
    if (notice == NOTICE_TURNTABLE && arguments.size() > 1) {
        arguments[1] = prizeText(mergedPrizes(arguments)); // all prizes in one gap
        return arguments;
    }
    if (notice == NOTICE_EGG && arguments.size() > 1) { // the player, and by how much his prize was multiplied
        double multiplier = vz::toNumber(arguments[1]).value_or(0);
        arguments.resize(std::max<size_t>(arguments.size(), 3));
        arguments[2] = vz::numberText(multiplier * 10); // the same in tenths, for a text that counts in them
        return arguments;
    }
    return noticeArguments(notice, std::move(arguments));
}

bool isAboutPlayer(const msg::NoticeEntry& notice)
{
    return !notice.args().empty() && notice.args(0) == app.role().getNickName();
}

/// Shows a notice in the strip. The operators' notices run through it, all others flip over.
void showLine(const msg::NoticeEntry& notice)
{
    auto words = MarqueeModel::textOf(notice);
    if (!words)
        return;
    auto row = app.configUtils->getNoticeInfo(notice.entry());
    bool isByOperators = notice.entry() == NOTICE_ENTRY_GM || notice.entry() == NOTICE_ENTRY_SYSTEM;
    app.events.dispatch(
        MARQUEE_LINE,
        {.text = readableNotice(*words), .priority = static_cast<int>(row->priority()), .flips = !isByOperators});
}

}

MarqueeModel::MarqueeModel(State state) : state_(std::move(state))
{
    onMessage(&MarqueeModel::onNoticeNotify);
}

std::optional<std::string> MarqueeModel::textOf(const msg::NoticeEntry& notice)
{
    auto row = app.configUtils->getNoticeInfo(notice.entry());
    if (!row) {
        vz::logError("an announcement names notice {}, which doesn't exist", notice.entry());
        return {};
    }
    auto words = noticeWords(notice.entry(), {notice.args().begin(), notice.args().end()});
    return text(row->body(), {words.begin(), words.end()});
}

void MarqueeModel::showNotices(const Notices& notices, bool force)
{
    constexpr int64_t SHOWN_FROM_LEVEL = 6;
    if (app.role().getRoleLevel() < SHOWN_FROM_LEVEL)
        return;
    for (auto& notice : notices) {
        bool isHidden = state_.filter == notice.entry() && isAboutPlayer(notice);
        if (isHidden && !force)
            continue; // dropped for good: the open screen shows the player his prize itself
        if (notice.entry() == NOTICE_EGG &&
            !app.events.dispatch(EGG_EVENT, {notice.args().begin(), notice.args().end()}))
            continue; // the eggs' screen is open, has stopped the event and shows the notice itself
        showLine(notice);
    }
}
