#include "app/models/activity/OldRolesModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/service.h"
#include "app/models/UserModel.h"
#include "vz/Digest.h"
#include "vz/Http.h"
#include "vz/Json.h"

/// Players who come back to the game can bind a role that they have on another server. Its VIP level decides about
/// their prizes, and a part of what it has paid comes back as diamonds.
OldRolesModel::OldRolesModel()
{
    onMessage<msg::OldPlayerBindQueryRes>([this](auto& reply) { setBoundRole(reply); });
    onMessage<msg::OldPlayerBindRes>([this](auto& reply) { setBoundRole(reply); });
    onRefusal<msg::OldPlayerBindRes>(&OldRolesModel::queryBindInfo); // the role may be bound all the same
    onReply(&OldRolesModel::onOldPlayerQueryRes);
    onMessage<msg::OldPlayerBackRechargeQueryRes>([this](auto& reply) {
        paidByBoundRole_ = reply.money();
        events.dispatch(CALL_BACK_CASH_INFO);
    });
}

template<class Reply>
void OldRolesModel::setBoundRole(const Reply& reply)
{
    constexpr bool IS_NEW = std::is_same_v<Reply, msg::OldPlayerBindRes>;
    bound_.emplace();
    bound_->set_server_id(reply.server_id());
    bound_->set_nickname(reply.nickname());
    bound_->set_level(reply.level());
    bound_->set_vip(reply.vip());
    events.dispatch(CALL_BACK_BIND_INFO_CHANGED, IS_NEW);
}

void OldRolesModel::bind(const Role& role)
{
    ask<msg::OldPlayerBindReq>([&](auto& request) {
        request.set_server_id(role.serverId);
        request.set_user_id(role.roleId);
        request.set_nickname(role.roleName);
    });
}

// --- the request to the operations service

static std::string settingText(const char* name)
{
    return std::string(app.configUtils->getVariable(name).text());
}

/// The Taiwanese edition has an operations service of its own, with other requests and replies.
static bool isTaiwanese()
{
    return app.lang == "tw";
}

static vz::Http::Request taiwaneseRequest(const std::string& account)
{
    std::string service = getGMURL("getRoles"); // the operators' web service; GM: game masters
    auto sign = vz::md5(account + settingText("ROLE_QUERY_SALT"));
    return {.address = service + "player/getRoles.php",
            .method = "POST",
            .body = vz::Json{{"username", account}, {"sign", sign}}.dump()};
}

static vz::Http::Request requestOfOtherEditions(const std::string& account)
{
    // The service demands exactly these fields, in alphabetical order, and their signature.
    auto form = fmt::format("appId={}&gameId={}&isMix=true&opId={}&userId={}", settingText("ROLE_QUERY_APP"),
                            app.vantorsdk->gameid, app.vantorsdk->opid, account);
    auto sign = vz::md5(form + settingText("ROLE_QUERY_KEY"));
    return {.address = fmt::format("https://{}/gameRole/queryGameRoleList", settingText("ROLE_QUERY_HOST")),
            .method = "POST",
            .body = form + "&sign=" + sign};
}

/// Asks for all roles of the player's account.
static vz::Http::Request roleRequest()
{
    auto& publishersId = app.vantorsdk->userId; // empty without the publisher's sign-in
    auto account = publishersId.empty() ? app.userModel->getUsername() : publishersId;
    return isTaiwanese() ? taiwaneseRequest(account) : requestOfOtherEditions(account);
}

void OldRolesModel::getRoleList(vz::OwnerRef asker, std::function<void(bool)> done)
{
    vz::Http::get().send(roleRequest(), asker, [this, done = std::move(done)](const vz::HttpResponse& reply) {
        found_.clear();
        if (reply.succeeded())
            onRoleList(reply.body);
        done(std::ranges::any_of(found_, [](auto& role) { return role.serverId != app.userModel->getServerId(); }));
    });
}

void OldRolesModel::onRoleList(const std::string& reply)
{
    auto json = vz::readJson(reply);
    auto& roles = vz::partOf(json, "data");
    bool hasFailed = isTaiwanese() && vz::numberIn(json, "status") != 1;
    if (!roles.is_array() || hasFailed)
        return;
    for (auto& each : roles) {
        auto number = [&each](const char* name) { return static_cast<int64_t>(vz::numberIn(each, name)); };
        auto& role = found_.emplace_back();
        role.serverId = number("serverId");
        role.roleName = vz::textIn(each, "roleName");
        role.grade = number(isTaiwanese() ? "level" : "grade");
        role.vipGrade = number(isTaiwanese() ? "vip" : "vipGrade");
        // A 64-bit number; its lower half is the role's id.
        auto guid = std::strtoull(vz::textIn(each, "guid").c_str(), nullptr, 10);
        role.roleId = isTaiwanese() ? static_cast<int64_t>(guid & 0xffffffff) : number("roleId");
    }
}

const std::vector<OldRolesModel::Role>& OldRolesModel::callBackRoleListData()
{
    if (offered_)
        return *offered_;
    offered_.emplace();
    for (auto& role : found_)
        for (auto& server : app.userModel->getServers())
            if (server.server_id == role.serverId && role.serverId != app.userModel->getServerId()) {
                offered_->push_back(role);
                offered_->back().server = server;
            }
    return *offered_;
}

void OldRolesModel::queryVip(const Role& role)
{
    ask<msg::OldPlayerQueryReq>([&](auto& request) {
        request.set_server_id(role.serverId);
        request.set_user_id(role.roleId);
        request.set_nickname(role.roleName);
    });
}

/// The game server has told the present levels of a role, which replace those from the operations service.
void OldRolesModel::onOldPlayerQueryRes(const msg::OldPlayerQueryRes& reply, const msg::OldPlayerQueryReq& request)
{
    for (auto& role : *offered_) // built by now: the player picks from it the role that is asked about
        if (role.serverId == request.server_id() && role.roleId == reply.user_id()) {
            role.vipGrade = reply.vip();
            role.grade = reply.level();
            role.rqstVip = true; // so that nobody asks again
            events.dispatch(OldPlayerVipQueryRes, role);
        }
}
