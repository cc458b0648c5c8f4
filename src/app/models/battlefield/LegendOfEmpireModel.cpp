#include "app/models/battlefield/LegendOfEmpireModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "table/spells.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace {

enum Text : int64_t {
    TEXT_CONNECTED = 48019,
    TEXT_TRIES_AGAIN,
    TEXT_CONNECTION_LOST,
    TEXT_FIGHT,
    TEXT_WON,
    TEXT_LOST = 48025,
    TEXT_DIGS,
    TEXT_DUG,
    TEXT_STOPPED_DIGGING,
    TEXT_MONSTER,
    TEXT_MONSTER_GONE,
    TEXT_MONSTER_TAKEN,
    TEXT_REFUSED,
    TEXT_IS_OVER = 91100691,
    TEXT_UNREACHABLE,
};

double milliseconds()
{
    return vz::Clock::get().now() * 1000;
}

/// Shows the text for a status. The texts from `first` to `last` belong to the statuses from 1.
void toastStatus(int64_t status, int64_t first, int64_t last)
{
    if (status >= 1 && first + status - 1 <= last)
        toast(first + status - 1);
}

}

LegendOfEmpireModel::LegendOfEmpireModel()
{
    app.sockets->removeSocket(SOCKET_LEGEND_OF_EMPIRE); // left open by an earlier visit
    listenToSocket();
    onMessage<msg::BattlefieldEnterRes>([this](auto& reply) {
        initMapData(reply.room());
        events.dispatch(BATTLEFIELD_ENTER_RES, reply.room());
    });
    onMessage<msg::BattlefieldStartNotify>([this](auto& notice) {
        endTime_ = notice.end_time();
        events.dispatch(BATTLEFIELD_START_NOTIFY);
    });
    onMessage<msg::BattlefieldEndNotify>([this](auto& notice) {
        clear();
        events.dispatch(BATTLEFIELD_END_NOTIFY, notice);
    });
    onMessage<msg::BattlefieldPingRes>([this](auto&) {
        if (pingStart_)
            pingValueDeal(milliseconds() - *pingStart_);
        pingStart_.reset();
        events.dispatch(PING_TIME);
    });
    onMessage(&LegendOfEmpireModel::frameNotifyStatusChange);
    forwardAs<msg::BattlefieldPlayerAddNotify>(BATTLEFIELD_PLAYER_ADD_NOTIFY, events);
}

// --- the connection

/// The events come from all connections of the game. Only those of the battlefield's own are handled here.
void LegendOfEmpireModel::listenToSocket()
{
    listen(app.sockets->events, EVENT_CONNECTED, [this](SocketId id) {
        if (id == SOCKET_LEGEND_OF_EMPIRE)
            onSocketConnected();
    });
    listen(app.sockets->events, EVENT_CONNECT_FAILURE, [this](SocketId id) {
        if (id == SOCKET_LEGEND_OF_EMPIRE)
            onSocketConnectFailure();
    });
    listen(app.sockets->events, EVENT_CLOSED, [this](SocketId id) {
        if (id == SOCKET_LEGEND_OF_EMPIRE)
            onSocketClosed();
    });
    listen(app.sockets->events, EVENT_DATA_ERROR, &LegendOfEmpireModel::onSocketDataError);
}

void LegendOfEmpireModel::initModel(const msg::BattleField& field)
{
    field_ = field;
    startSocket();
}

void LegendOfEmpireModel::startSocket()
{
    auto address = vz::split(field_.addr(), ":");
    if (address.size() != 2) {
        // Not before the next frame does the screen listen to this model's events.
        nextFrame([this] { giveUpEntering(TEXT_UNREACHABLE); });
        return;
    }
    auto& sockets = *app.sockets;
    sockets.addSocket(SOCKET_LEGEND_OF_EMPIRE);
    msg::MessageHead head;
    head.set_district(app.role().getDistrict());
    sockets.setDefaultHead(SOCKET_LEGEND_OF_EMPIRE, head);
    sockets.setHeartBeat(SOCKET_LEGEND_OF_EMPIRE, std::make_unique<msg::BattlefieldHeartbeatReq>());
    sockets.connect(SOCKET_LEGEND_OF_EMPIRE, address[0], address[1]);
    curFrame_.reset(); // frames are numbered without gaps only within one connection
}

void LegendOfEmpireModel::reConnectSocket()
{
    pingTimer_.stop();
    startSocket();
}

void LegendOfEmpireModel::clear()
{
    endCallbacks();
    // Closes the connection only once: later it may belong to the model of the next visit.
    if (std::exchange(isOver_, true))
        return;
    app.sockets->removeSocket(SOCKET_LEGEND_OF_EMPIRE);
}

void LegendOfEmpireModel::onSocketConnected()
{
    toast(TEXT_CONNECTED);
    pingTimer_ = every(1, [this] { timerTick(); });
    timerTick();
    msg::BattlefieldEnterReq entry;
    entry.set_owner(app.role().getRoleId());
    entry.set_key(field_.key());
    sendToField(entry);
}

/// Tries again until it succeeds, or the player leaves.
void LegendOfEmpireModel::onSocketConnectFailure()
{
    constexpr double RECONNECT_DELAY = 1;
    toast(TEXT_TRIES_AGAIN);
    after(RECONNECT_DELAY, [this] { reConnectSocket(); });
}

/// The map stays until the player leaves it.
void LegendOfEmpireModel::onSocketClosed()
{
    toast(TEXT_CONNECTION_LOST);
}

vz::Pass LegendOfEmpireModel::onSocketDataError(const Reply& reply)
{
    if (reply.socket != SOCKET_LEGEND_OF_EMPIRE)
        return vz::Pass::On;
    bool isConnectionLost = reply.head.status() == TIPS_OFFLINE; // the player gets a message about that anyway
    if (!isConnectionLost && is<msg::BattlefieldEnterRes>(reply.body))
        giveUpEntering(TEXT_IS_OVER);
    else if (!isConnectionLost)
        toast(TEXT_REFUSED);
    return vz::Pass::Stop;
}

/// The player can't enter the battlefield: tells him why. The screen hears the event and closes.
void LegendOfEmpireModel::giveUpEntering(int64_t reason)
{
    clear();
    toast(reason);
    events.dispatch(BATTLEFIELD_ENTER_FAILED);
}

// --- the map

/// Stores the player's own position and values, if he is a member of this team.
void LegendOfEmpireModel::findMyself(const google::protobuf::RepeatedPtrField<msg::BattlefieldMember>& team,
                                     Formation formation)
{
    auto self = std::ranges::find(team, app.role().getRoleGuid(), &msg::BattlefieldMember::guid);
    if (self == team.end())
        return;
    myRoad_ = posServerToClient(self->stats().pos()).road;
    myNumber_ = self->number();
    myAttackRadius_ = self->stats().attack_radius();
    myFormation_ = formation;
}

/// Stores the player's own state, the map's roads, and the state of the objects on them.
void LegendOfEmpireModel::initMapData(const msg::BattlefieldRoom& room)
{
    myRoad_ = -1;
    findMyself(room.team_a(), type_formation_a);
    findMyself(room.team_b(), type_formation_b);
    constexpr int64_t FIRST_MAP = 1;
    int64_t map = room.has_map_idx() ? room.map_idx() : FIRST_MAP;
    for (int64_t road = 0; road < ROADS; road++)
        roads_[static_cast<size_t>(road)] = BattlefieldRoad::read(map, road);
    builds_.clear();
    for (auto& build : room.room_stats().builds())
        builds_[build.id()] = build;
}

const BattlefieldRoad& LegendOfEmpireModel::getMapData(int64_t road) const
{
    static const BattlefieldRoad NOWHERE;
    return road >= 0 && road < ROADS ? roads_[static_cast<size_t>(road)] : NOWHERE;
}

const msg::BattlefieldBuildStatus* LegendOfEmpireModel::getServerBuildStatus(int64_t id) const
{
    auto found = builds_.find(id);
    return found == builds_.end() ? nullptr : &found->second;
}

bool LegendOfEmpireModel::isBuildShow(int64_t id) const
{
    auto status = getServerBuildStatus(id);
    return status && status->show();
}

// --- frames

/// When a frame is missing, the state of the whole room is requested again.
void LegendOfEmpireModel::frameNotifyStatusChange(const msg::BattlefieldFrameNotify& frame)
{
    auto last = std::exchange(curFrame_, frame.frame());
    for (auto& op : frame.ops())
        dispatchOp(op);
    events.dispatch(BATTLEFIELD_FRAME_NOTIFY, frame);
    if (last && frame.frame() != *last + 1)
        reConnectSocket();
}

void LegendOfEmpireModel::dispatchOp(const msg::BattlefieldOp& op)
{
    switch (op.catalog()) {
    case option_type_transmit:
        return transmitOpDeal(op.transfer_op());
    case option_type_build:
        return buildOpDeal(op.build_op());
    case option_type_move:
        events.dispatch(BATTLEFIELD_FRAME_NOTIFY_MOVE, {op.move_op(), getCurFrame()});
        return;
    case option_type_battle:
        return battleOpDeal(op.fight_op());
    case option_type_mining:
        return miningOpDeal(op.collect_op());
    case option_type_monster:
        return monsterOpDeal(op.fight_npc_op());
    case option_type_buff:
        events.dispatch(BATTLEFIELD_FRAME_NOTIFY_BUFF, op.get_buff_op());
        return;
    }
}

/// Somebody has gone through a gate, which leads to another road.
void LegendOfEmpireModel::transmitOpDeal(const msg::BattlefieldTransferOp& op)
{
    auto gate = app.configUtils->getBattleBuildById(op.id());
    bool isMe = op.number() == myNumber_;
    if (isMe && gate && gate->catalog() == transmit_catalog)
        changeRoad(gate->arg(BUILD_ROAD));
    events.dispatch(BATTLEFIELD_FRAME_NOTIFY_TRANSMIT, op);
}

void LegendOfEmpireModel::changeRoad(int64_t road)
{
    if (std::exchange(myRoad_, road) != road)
        events.dispatch(BATTLEFIELD_ROAD_CHANGE);
}

/// An object on a road has appeared, disappeared or changed.
void LegendOfEmpireModel::buildOpDeal(const msg::BattlefieldBuildOp& op)
{
    auto& status = builds_[op.id()];
    status.set_id(op.id());
    *status.mutable_args() = op.args();
    if (op.event() == build_status_show || op.event() == build_status_hide)
        status.set_show(op.event() == build_status_show);
    events.dispatch(BATTLEFIELD_BUILD_SHOW_CHANGE);
}

/// Two players have begun or ended a fight. Those two get a message.
void LegendOfEmpireModel::battleOpDeal(const msg::BattlefieldFightOp& op)
{
    bool isAttacker = op.attacker() == myNumber_, isMine = isAttacker || op.defender() == myNumber_;
    if (isMine && op.status() == option_type_battle_start)
        toast(TEXT_FIGHT);
    if (isMine && op.status() == option_type_battle_complete) {
        std::string message = text(WORD_FIGHT_OVER);
        bool hasAttackerWon = op.fight_result().result() == FIGHT_WIN;
        if (hasAttackerWon) // after a repelled attack the message only says that the fight is over
            message += text(isAttacker ? TEXT_WON : TEXT_LOST);
        toast(message);
    }
    events.dispatch(BATTLEFIELD_FRAME_NOTIFY_BATTLE, op);
}

void LegendOfEmpireModel::miningOpDeal(const msg::BattlefieldCollectOp& op)
{
    if (op.number() == myNumber_)
        toastStatus(op.status(), TEXT_DIGS, TEXT_STOPPED_DIGGING);
    events.dispatch(BATTLEFIELD_FRAME_NOTIFY_MINING, op);
}

void LegendOfEmpireModel::monsterOpDeal(const msg::BattlefieldFightNpcOp& op)
{
    if (op.number() == myNumber_)
        toastStatus(op.status(), TEXT_MONSTER, TEXT_MONSTER_TAKEN);
    events.dispatch(BATTLEFIELD_FRAME_NOTIFY_MONSTER, op);
}

// --- requests

/// The player walks in this direction from now on.
void LegendOfEmpireModel::BattlefieldMoveReq(const Direction& dir, const Moment& moment)
{
    msg::BattlefieldMoveReq request;
    request.set_dir(dirClientToServer(dir.x, dir.y));
    // One number holds both the frames since the last turn (`moveNum`) and the current frame.
    request.set_frame(frameClientToServer(moment.moveNum, moment.frame));
    sendToField(request);
}

void LegendOfEmpireModel::BattlefieldFightReq(const std::string& guid)
{
    msg::BattlefieldFightReq request;
    request.set_guid(guid);
    sendToField(request);
}

// --- ping

/// Sends a ping each second, to measure how long the server takes to answer.
void LegendOfEmpireModel::timerTick()
{
    if (!pingStart_) // while a ping is unanswered, the time since that one is measured
        pingStart_ = milliseconds();
    sendToField(msg::BattlefieldPingReq());
}

void LegendOfEmpireModel::pingValueDeal(double time)
{
    constexpr size_t KEPT = 5;
    if (pings_.size() == KEPT)
        pings_.pop_front();
    pings_.push_back(time);
}

double LegendOfEmpireModel::getCurPing() const
{
    return pings_.empty() ? 0 : *std::ranges::max_element(pings_);
}
