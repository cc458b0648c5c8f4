#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/battlefield.h"
#include "message/battlefield.pb.h"
#include <array>
#include <deque>
#include <map>
#include <optional>

/// One visit to a battlefield, over a connection of its own: the map, the player's position, and the frames that the
/// server sends. The figures on the map follow its events.
class LegendOfEmpireModel : public ModelBase, public LegendOfEmpireConfig
{
public:
    LegendOfEmpireModel();
    ~LegendOfEmpireModel() override { clear(); }
    void initModel(const msg::BattleField& field);
    /// Ends the connection without notifying anybody.
    void clear();

    vz::Events events;
    static constexpr vz::Event<msg::BattlefieldRoom> BATTLEFIELD_ENTER_RES{"BATTLEFIELD_ENTER_RES"};
    static constexpr vz::Event<> BATTLEFIELD_START_NOTIFY{"BATTLEFIELD_START_NOTIFY"};
    static constexpr vz::Event<msg::BattlefieldEndNotify> BATTLEFIELD_END_NOTIFY{"BATTLEFIELD_END_NOTIFY"};
    /// The player can't enter the battlefield, or can't return to it after a lost connection, and has been told so. The
    /// screen closes.
    static constexpr vz::Event<> BATTLEFIELD_ENTER_FAILED{"BATTLEFIELD_ENTER_FAILED"};
    static constexpr vz::Event<> PING_TIME{"PING_TIME"};
    static constexpr vz::Event<msg::BattlefieldPlayerAddNotify> BATTLEFIELD_PLAYER_ADD_NOTIFY{
        "BATTLEFIELD_PLAYER_ADD_NOTIFY"};
    static constexpr vz::Event<> BATTLEFIELD_ROAD_CHANGE{"BATTLEFIELD_ROAD_CHANGE"};
    static constexpr vz::Event<> BATTLEFIELD_BUILD_SHOW_CHANGE{"BATTLEFIELD_BUILD_SHOW_CHANGE"};
    /// One event for each operation in a frame, in order; then one for the frame itself.
    static constexpr vz::Event<msg::BattlefieldTransferOp> BATTLEFIELD_FRAME_NOTIFY_TRANSMIT{
        "BATTLEFIELD_FRAME_NOTIFY_TRANSMIT"};
    struct Move
    {
        msg::BattlefieldMoveOp moveData;
        int64_t frame = 0;
    };
    static constexpr vz::Event<Move> BATTLEFIELD_FRAME_NOTIFY_MOVE{"BATTLEFIELD_FRAME_NOTIFY_MOVE"};
    static constexpr vz::Event<msg::BattlefieldFightOp> BATTLEFIELD_FRAME_NOTIFY_BATTLE{
        "BATTLEFIELD_FRAME_NOTIFY_BATTLE"};
    static constexpr vz::Event<msg::BattlefieldCollectOp> BATTLEFIELD_FRAME_NOTIFY_MINING{
        "BATTLEFIELD_FRAME_NOTIFY_MINING"};
    static constexpr vz::Event<msg::BattlefieldFightNpcOp> BATTLEFIELD_FRAME_NOTIFY_MONSTER{
        "BATTLEFIELD_FRAME_NOTIFY_MONSTER"};
    static constexpr vz::Event<msg::BattlefieldGetBuffOp> BATTLEFIELD_FRAME_NOTIFY_BUFF{
        "BATTLEFIELD_FRAME_NOTIFY_BUFF"};
    static constexpr vz::Event<msg::BattlefieldFrameNotify> BATTLEFIELD_FRAME_NOTIFY{"BATTLEFIELD_FRAME_NOTIFY"};

    int64_t getMyNumber() const { return myNumber_; }
    /// -1 while the player isn't on the map.
    int64_t getMyRoad() const { return myRoad_; }
    int64_t getMyAttackRadius() const { return myAttackRadius_; }
    Formation getMyFormation() const { return myFormation_; }
    /// An empty road for an unknown number.
    const BattlefieldRoad& getMapData(int64_t road) const;
    /// Null until the server has sent it.
    const msg::BattlefieldBuildStatus* getServerBuildStatus(int64_t id) const;
    bool isBuildShow(int64_t id) const;
    int64_t getCurFrame() const { return curFrame_.value_or(0); }
    int64_t getEndTime() const { return endTime_; }
    double getCurPing() const; // milliseconds, the longest of the last measurements

    void BattlefieldMoveReq(const Direction& dir, const Moment& moment);
    void BattlefieldTransferReq(int64_t id) { sendFieldRequest(&msg::BattlefieldTransferReq::set_id, id); }
    void BattlefieldCollectReq(int64_t id) { sendFieldRequest(&msg::BattlefieldCollectReq::set_id, id); }
    void BattlefieldGetBuffReq(int64_t id) { sendFieldRequest(&msg::BattlefieldGetBuffReq::set_id, id); }
    void BattlefieldFightNpcReq(int64_t id) { sendFieldRequest(&msg::BattlefieldFightNpcReq::set_id, id); }
    void BattlefieldFightReq(const std::string& guid);

    void frameNotifyStatusChange(const msg::BattlefieldFrameNotify& frame);
    void pingValueDeal(double milliseconds);

private:
    void listenToSocket();
    void startSocket();
    void reConnectSocket();
    void onSocketConnected();
    void onSocketConnectFailure();
    void onSocketClosed();
    vz::Pass onSocketDataError(const Reply& reply);
    void giveUpEntering(int64_t reason);

    void findMyself(const google::protobuf::RepeatedPtrField<msg::BattlefieldMember>& team, Formation formation);
    void initMapData(const msg::BattlefieldRoom& room);
    void dispatchOp(const msg::BattlefieldOp& op);
    void transmitOpDeal(const msg::BattlefieldTransferOp& op);
    void buildOpDeal(const msg::BattlefieldBuildOp& op);
    void battleOpDeal(const msg::BattlefieldFightOp& op);
    void miningOpDeal(const msg::BattlefieldCollectOp& op);
    void monsterOpDeal(const msg::BattlefieldFightNpcOp& op);
    void changeRoad(int64_t road);
    void timerTick();

    void sendToField(const Message& request) { app.sockets->send(SOCKET_LEGEND_OF_EMPIRE, request, ownerRef()); }
    template<class Request, class Value>
    void sendFieldRequest(void (Request::*set)(Value), Value value)
    {
        Request request;
        (request.*set)(value);
        sendToField(request);
    }

    msg::BattleField field_;
    bool isOver_ = false;
    int64_t myNumber_ = 0;
    int64_t myRoad_ = -1;
    int64_t myAttackRadius_ = 0;
    Formation myFormation_ = type_formation_a;
    std::array<BattlefieldRoad, ROADS> roads_;
    std::map<int64_t, msg::BattlefieldBuildStatus> builds_;
    int64_t endTime_ = 0;
    std::optional<int64_t> curFrame_; // since this connection began
    std::deque<double> pings_;
    std::optional<double> pingStart_;
    vz::Timer pingTimer_;
};
