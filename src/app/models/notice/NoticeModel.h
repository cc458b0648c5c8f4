#pragma once
#include "app/models/ModelBase.h"
#include "message/login.pb.h"
#include <deque>

/// The operators' picture notices: loaded once, then shown by the home screen one after the other: `app.noticeModel`.
class NoticeModel : public ModelBase
{
public:
    using Notices = std::vector<msg::GameNotice>;
    void noticeUpdate(Notices notices);
    /// Removes and returns the next notice; without an id when there is none left.
    msg::GameNotice getNoticeData();
    static std::string pictureOf(const msg::GameNotice& notice);

private:
    static bool ignoreNotice(const msg::GameNotice& notice);
    void loadPic(const msg::GameNotice& notice);
    static bool savePicLocal(const std::string& name, std::string_view bytes);

    std::deque<msg::GameNotice> queue_;
};
