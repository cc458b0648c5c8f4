#pragma once
#include "app/models/ModelBase.h"
#include "message/login.pb.h"
#include <deque>

/// Pictures that the operators want every player to see: fetched once, then shown by the home screen one after the
/// other. `app.noticeModel`.
class NoticeModel : public ModelBase
{
public:
    using Notices = std::vector<msg::GameNotice>;
    void noticeUpdate(Notices notices);
    /// The next one, which is then gone; without an id when there is none.
    msg::GameNotice getNoticeData();
    /// Where the picture of a notice lies.
    static std::string pictureOf(const msg::GameNotice& notice);

private:
    static bool ignoreNotice(const msg::GameNotice& notice);
    void loadPic(const msg::GameNotice& notice);
    static bool savePicLocal(const std::string& name, std::string_view bytes);

    std::deque<msg::GameNotice> queue_;
};
