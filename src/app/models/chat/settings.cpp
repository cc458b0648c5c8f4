#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "vz/Storage.h"

/// Settings are stored for each player of the device.
std::string ChatModel::key(const char* name) const
{
    return name + app.role().getRoleIDAndDistrict();
}

void ChatModel::setSuspendFlag(bool shown)
{
    isFloating_ = shown;
    vz::Storage::get().setItem(key("suspendSet"), shown);
    app.events.dispatch(CHAT_SUSPEND_SET_CAHNGE_EVENT);
}

void ChatModel::setReportFlag(bool hidesSharedFights)
{
    hidesSharedFights_ = hidesSharedFights;
    vz::Storage::get().setItem(key("reportSet"), hidesSharedFights);
    app.events.dispatch(CHAT_FILTER_CHANGED);
}

static std::string channelKey(int channel)
{
    return "chatChannelSet_" + std::to_string(channel);
}

bool ChatModel::getChannelFlag(int channel) const
{
    auto stored = vz::Storage::get().getItem(key(channelKey(channel).c_str()));
    return stored.empty() ? channel != System : stored == "1"; // at first all are shown but the system's
}

void ChatModel::setChannelFlag(int channel, bool on)
{
    vz::Storage::get().setItem(key(channelKey(channel).c_str()), on);
    app.events.dispatch(CHAT_FILTER_CHANGED);
}

std::vector<std::string> ChatModel::getOpenChannel() const
{
    std::vector<std::string> open;
    for (auto [channel, scene] : CHANNELS)
        if (getChannelFlag(channel))
            open.emplace_back(scene);
    return open;
}

int64_t ChatModel::getLimitLevelNum() const
{
    return static_cast<int64_t>(vz::Storage::get().getNumber(key("chatlimitlevel_")));
}

void ChatModel::setLimitLevelNum(int64_t lowestShown)
{
    vz::Storage::get().setItem(key("chatlimitlevel_"), lowestShown);
    app.events.dispatch(CHAT_FILTER_CHANGED);
}

bool ChatModel::getLimitLevelFlag() const
{
    return vz::Storage::get().isOn(key("chatlimitLevelFlag_"));
}

void ChatModel::setLimitLevelFlag(bool hidesLowLevels)
{
    vz::Storage::get().setItem(key("chatlimitLevelFlag_"), hidesLowLevels);
    app.events.dispatch(CHAT_FILTER_CHANGED);
}

/// Kept for chat screens that jump to each new line: there the player can lock the list where he reads. The present
/// screens don't jump.
void ChatModel::setChatPanelLock(bool locked)
{
    isLocked_ = locked;
    app.events.dispatch(CHAT_CONTENT_PANEL_LOCK_STATUS_CAHNGE, locked);
}

ChatModel::Label ChatModel::getLangByType(const std::string& scene)
{
    enum Text : int64_t { TEXT_WORLD = 1352, TEXT_SYSTEM = 70021 };
    if (scene == scene::WORLD)
        return {text(TEXT_WORLD), colors::RED};
    if (scene == scene::GUILD)
        return {text(WORD_GUILD), colors::BLUE};
    if (scene == scene::TEAM)
        return {text(WORD_TEAM), colors::GREEN};
    return {text(TEXT_SYSTEM), colors::LABEL_TEXT_PURPLE};
}

/// Tells the open lists how many new lines lie below those that the player is reading. They show a button that leads
/// there.
void ChatModel::showNoReadTips(int count)
{
    if (count > 0) // 0 when a list has changed without new lines
        app.events.dispatch(CHAT_HAVE_NEW_MSG_NOT_SHOW_EVENT, count);
}
