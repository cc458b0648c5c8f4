#pragma once
#include "app/models/ModelBase.h"
#include "message/chat.pb.h"

/// Brings the server's announcements to the strip across the top of the screen. `app.marqueeModel`.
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

    /// Forced, the filter doesn't count.
    void showNotices(const Notices& notices, bool force = false);
    /// The player's own notices of this kind stay away; 0 for none.
    void setFilter(int64_t notice) { state_.filter = notice; }
    void setLoginNotices(Notices notices) { state_.loginNotices = std::move(notices); }
    void showLoginNotice() { showNotices(std::exchange(state_.loginNotices, {})); }

    /// The words of a notice; nothing when there is no such kind.
    static std::optional<std::string> textOf(const msg::NoticeEntry& notice);

private:
    void onNotices(const msg::NoticeNotify& notify) { showNotices(notify.notices()); }

    State state_;
};
