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

/// Adds up equal prizes. In an older format a single prize takes two arguments: "101", "2" instead of "101|2".
std::vector<NoticePrize> mergedPrizes(const Arguments& arguments)
{
    std::vector<NoticePrize> prizes;
    auto isPair = [&](size_t i) { return arguments[i].find('|') != std::string::npos; };
    bool isOlderFormat = arguments.size() == 3 && !(isPair(1) && isPair(2));
    if (isOlderFormat)
        return {{readPrize(arguments[1]).item, static_cast<int64_t>(vz::toNumber(arguments[2]).value_or(1))}};
    for (size_t i = 1; i < arguments.size(); i++) { // the first one is the player
        auto prize = readPrize(arguments[i]);
        auto known = std::ranges::find(prizes, prize.item, &NoticePrize::item);
        if (known == prizes.end())
            prizes.push_back(prize);
        else
            known->amount += prize.amount;
    }
    return prizes;
}

/// Translates the arguments as the chat does, except for two kinds of notices.
Arguments noticeWords(int64_t notice, Arguments arguments)
{
    if (notice == NOTICE_TURNTABLE && arguments.size() > 1) {
        arguments[1] = prizeText(mergedPrizes(arguments));
        return arguments;
    }
    if (notice == NOTICE_EGG && arguments.size() > 1) {
        double multiplier = vz::toNumber(arguments[1]).value_or(0);
        arguments.resize(std::max<size_t>(arguments.size(), 3));
        arguments[2] = vz::numberText(multiplier * 10); // the text can show either
        return arguments;
    }
    return noticeArguments(notice, std::move(arguments));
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
        bool isOwn = !notice.args().empty() && notice.args(0) == app.role().getNickName();
        if (state_.filter == notice.entry() && !force && isOwn)
            continue; // it would give away a prize before its screen shows it
        if (notice.entry() == NOTICE_EGG &&
            !app.events.dispatch(EGG_EVENT, {notice.args().begin(), notice.args().end()}))
            continue; // the egg's screen shows it instead
        if (auto words = textOf(notice)) {
            auto row = app.configUtils->getNoticeInfo(notice.entry());
            bool isByOperators = notice.entry() == NOTICE_ENTRY_GM || notice.entry() == NOTICE_ENTRY_SYSTEM;
            app.events.dispatch(MARQUEE_LINE, {.text = readableNotice(*words),
                                               .priority = static_cast<int>(row->priority()),
                                               .flips = !isByOperators}); // theirs run through instead
        }
    }
}
