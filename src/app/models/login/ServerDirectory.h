#pragma once
#include "app/models/login/ServerInfo.h"
#include "vz/Owner.h"
#include <string>
#include <vector>

namespace vz {
struct HttpResponse;
}

/// Requests to the operations service before signing in: the list of servers, the recommended ones, a server's status,
/// and the operators' notice.
class ServerDirectory : public vz::Owner
{
public:
    /// Loads the recommended servers, those under maintenance, and the operators' notice. Also calls back when that
    /// fails: signing in goes on without them.
    void getRecommendServer(std::function<void()> done);
    /// Loads the servers into `app.userModel`. `done` gets an error code, or an empty text.
    void getServerList(std::function<void(const std::string& error)> done);

    enum Status { Open, InRepair, NotYetOpen, Unknown };
    /// The status of the chosen server, with the operators' notice when it is closed. `Open` when the service doesn't
    /// answer.
    void getServerStatus(std::function<void(int status, const std::string& notice)> done);

    bool hasNotice() const { return hasNotice_; }
    const std::string& notice() const { return notice_; }
    const std::string& noticeId() const { return noticeId_; }

private:
    void post(const char* key, const std::string& form, std::function<void(const vz::HttpResponse&)> done);

    std::vector<int64_t> recommended_;
    Maintenance maintenance_;
    bool hasNotice_ = false;
    std::string notice_;
    std::string noticeId_ = "0";
};
