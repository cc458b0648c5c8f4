#include "app/models/notice/NoticeModel.h"
#include "app/config/localized.h"
#include "app/manager/constants/functions.h"
#include "app/manager/service.h"
#include "app/models/RoleBase.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/pictureKind.h"

namespace {

constexpr const char* FOLDER = "package/noticePic/";

/// Whether the name of a picture, which the server sends, stays inside the folder. The picture needn't be there yet.
bool isInFolder(const std::string& name)
{
    bool leadsUp = std::ranges::count(vz::split(name, "/"), "..") > 0;
    if (name.empty() || name.starts_with('/') || leadsUp)
        return false;
    // A missing picture has a path, too. There is none if a link in the folder leads out of it.
    return vz::Files::get().writable().path(FOLDER + name).has_value();
}

}

std::string NoticeModel::pictureOf(const msg::GameNotice& notice)
{
    return vz::Files::get().writable().path(FOLDER + notice.pic()).value_or("");
}

/// Queues the notices. Those whose picture is missing follow when it has been loaded.
void NoticeModel::noticeUpdate(Notices notices)
{
    std::ranges::stable_sort(notices, {}, [](auto& notice) { return vz::toNumber(notice.index()).value_or(0); });
    for (auto& notice : notices) {
        if (readsSimplified)
            notice.set_pic(notice.pic() + "?lang=cn"); // each version is stored under a name of its own
        if (ignoreNotice(notice) || !isInFolder(notice.pic()))
            continue;
        if (vz::Files::get().writable().has(FOLDER + notice.pic()))
            queue_.push_back(notice);
        else
            loadPic(notice);
    }
}

/// Notices that advertise the recharge are only for players who have never paid.
bool NoticeModel::ignoreNotice(const msg::GameNotice& notice)
{
    auto parts = vz::split(notice.forward_action(), ":");
    bool isRecharge =
        parts.size() > 1 && parts[0] == "function" && vz::toNumber(parts[1]) == static_cast<double>(FUNCTION_RECHARGE);
    return isRecharge && (app.role().getVip() > 0 || app.role().getVipExp() > 0);
}

msg::GameNotice NoticeModel::getNoticeData()
{
    if (queue_.empty())
        return {};
    auto next = queue_.front();
    queue_.pop_front();
    return next;
}

/// Why the answer can't be used, for the log: a code and its meaning. Null when it is a picture. Code 1 isn't in use.
static const char* faultOf(const vz::HttpResponse& answer)
{
    if (!answer.succeeded())
        return "3, the request failed";
    return vz::kindOfPicture(answer.body) ? nullptr : "2, the answer is no picture";
}

void NoticeModel::loadPic(const msg::GameNotice& notice)
{
    vz::Http::get().send({.address = getGMURL("noticePic") + notice.pic(), .headers = {"Accept-Encoding: gzip"}},
                         ownerRef(), [this, notice](const vz::HttpResponse& answer) {
                             if (auto fault = faultOf(answer))
                                 return vz::logError("no picture {} for a notice: {}", notice.pic(), fault);
                             if (savePicLocal(notice.pic(), answer.body))
                                 queue_.push_back(notice);
                         });
}

bool NoticeModel::savePicLocal(const std::string& name, std::string_view bytes)
{
    return vz::Files::get().writable().write(FOLDER + name, bytes);
}
