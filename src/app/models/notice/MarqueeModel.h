#pragma once
#include "app/models/ModelBase.h"
#include "message/chat.pb.h"

/// Shows the server's announcements in the strip across the top of the screen: `app.marqueeModel`.
class MarqueeModel : public ModelBase
{
public:
    using Notices = google::protobuf::RepeatedPtrField<msg::NoticeEntry>;
    struct State
    {
        int64_t filter = 0;
        Notices loginNotices;
    };
    explicit MarqueeModel(State state);
    MarqueeModel() : MarqueeModel(State()) {}
    State takeState() { return std::move(state_); }

    /// With `force` the filter is ignored.
    void showNotices(const Notices& notices, bool force = false);
    /// Hides notices of this kind about the player; 0: none.
    void setFilter(int64_t notice) { state_.filter = notice; }
    void setLoginNotices(Notices notices) { state_.loginNotices = std::move(notices); }
    void showLoginNotice() { showNotices(std::exchange(state_.loginNotices, {})); }

    /// The text of a notice; empty for an unknown kind.
    static std::optional<std::string> textOf(const msg::NoticeEntry& notice);

private:
    void onNoticeNotify(const msg::NoticeNotify& notify) { showNotices(notify.notices()); }

    State state_;
};
