#pragma once
#include "app/models/login/ServerInfo.h"
#include "vz/Owner.h"
#include <string>
#include <vector>

namespace vz {
struct HttpAnswer;
}

/// What the operations service tells before the player is in the game: which servers there are, which of them it
/// recommends, whether one takes players now, and what is new.
class ServerDirectory : public vz::Owner
{
public:
    /// Calls back however it ended: without it there are only no recommendations and no notice.
    void getRecommendServer(std::function<void()> done);
    /// Hands the servers to `app.userModel`. Calls back with a code when it failed, else with an empty text.
    void getServerList(std::function<void(const std::string& error)> done);

    enum Status { Open, InRepair, NotYetOpen, Unknown };
    /// Whether the chosen server lets players in, with a word of the operators when it doesn't. Open when nobody
    /// can tell.
    void getServerStatus(std::function<void(int status, const std::string& notice)> done);

    bool hasNotice() const { return hasNotice_; }
    const std::string& notice() const { return notice_; }
    const std::string& noticeId() const { return noticeId_; }

private:
    void post(const char* key, const std::string& form, std::function<void(const vz::HttpAnswer&)> done);

    std::vector<int64_t> recommended_;
    Maintenance maintenance_;
    bool hasNotice_ = false;
    std::string notice_;
    std::string noticeId_ = "0";
};
