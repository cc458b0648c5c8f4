#include "app/views/battle/FightHandlerRealtime.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/colors.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/battle/BattleView.h"
#include "app/views/battle/LadderTalkingPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/kit.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/Stage.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;

namespace {

constexpr int64_t TEXT_WAITING = 48235;
constexpr int FIRST_COMMAND = 2; // from this tick on changes are sent to the server

double now()
{
    return vz::Clock::get().now();
}

}

bool FightHandlerRealtime::RetryTimer::isDue()
{
    if (since_ < 0) { // isn't running
        since_ = now();
        return false;
    }
    if (now() - since_ <= interval_)
        return false;
    since_ = -1; // the next call starts it again
    return true;
}

/// Connects to the fight server. Replays have none.
FightHandlerRealtime::FightHandlerRealtime(BattleView& view) : FightHandlerBase(view)
{
    auto& param = view.model().param();
    if (param.isReplay || !param.isLive())
        return;
    view.model().setAuto(false, BattleModel::Choice::ForNow); // ignores the player's setting for other fights
    auto& address = param.real_time->addr;
    size_t colon = address.rfind(':');
    vz::logTag("fight", "live fight {}: connecting to {}", param.real_time->id, address);
    link_ = std::make_unique<vz::TcpConnection>(address.substr(0, colon),
                                                colon == std::string::npos ? "" : address.substr(colon + 1));
    constexpr double EVERY_FRAME = 0;
    every(EVERY_FRAME, [this] { step(); });
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        if (auto result = dynamic_cast<const msg::RealtimeFinishNotify*>(&reply.body))
            takeResult(*result);
    });
    listen(app.events, LADDER_TALKING_TIPS_EVENT, [this](const LadderTalk& talk) {
        if (talk.isOwn)
            link_->send(
                vz::ByteWriter().write<uint8_t>(live::TALK).write<uint8_t>(static_cast<uint8_t>(talk.emoji)).bytes);
    });
}

// --- the connection

void FightHandlerRealtime::step()
{
    if (phase_ == Phase::Over)
        return;
    link_->step();
    if (!isConnected_ && link_->state() == vz::TcpConnection::State::Open) {
        isConnected_ = true;
        signIn();
        ping_ = kit::label(view_, {.at = {view_.size.w - 12, view_.size.h - 72}, .anchor = {1, 1}, .z = 90000}, "",
                           style::LABEL.sized(22).colored(colors::GREEN4));
        every(1, [this] { ping(); });
        ping();
    }
    while (auto packet = link_->receive())
        receive(*packet);
    bool hasStarted = start_ >= 0, canEndWithoutServer = hasStarted && result_;
    if (phase_ == Phase::Finishing)
        awaitResult();
    else if (link_->state() == vz::TcpConnection::State::Closed && !canEndWithoutServer)
        fail();
}

/// Reads whether the server has accepted a request: its reply has a 0, or else the reason why it refuses. A packet that
/// has been cut short counts as a refusal.
static bool isAccepted(vz::ByteReader& reply)
{
    return reply.read<uint8_t>() == 0 && !reply.isOver();
}

/// Handles a packet of the fight server. Its first byte says what it is.
void FightHandlerRealtime::receive(std::string_view bytes)
{
    vz::ByteReader packet(bytes);
    switch (packet.read<uint8_t>()) {
    case live::LOGIN:
        if (!isAccepted(packet))
            return fail();
        if (phase_ == Phase::SigningIn)
            phase_ = Phase::Entering;
        break;
    case live::PREPARED:
        if (!isAccepted(packet))
            return fail();
        isReady_ = true;
        break;
    case live::FINISH:
        isFinishConfirmed_ = true;
        break;
    case live::PING:
        showPing();
        break;
    case live::TALK:
        app.events.dispatch(LADDER_TALKING_TIPS_EVENT, {.emoji = packet.read<uint8_t>(), .isOwn = false});
        break;
    case live::START:
        start_ = now() + packet.read<uint8_t>(); // the countdown, in seconds
        break;
    case live::OPERATIONS:
        takeOperations(packet, bytes.size() - 1);
        break;
    }
}

/// Measures the connection: the server sends each ping back at once.
void FightHandlerRealtime::ping()
{
    bool isUnderWay = pingSent_ >= 0;
    if (phase_ == Phase::Over || isUnderWay)
        return;
    pingSent_ = now();
    link_->send(vz::ByteWriter().write<uint8_t>(live::PING).bytes);
}

/// A ping has come back: shows how long the way to the server takes.
void FightHandlerRealtime::showPing()
{
    constexpr double SLOW = 100;
    double milliseconds = (now() - std::exchange(pingSent_, -1)) / 2 * 1000;
    ping_->setText(fmt::format("ping:{:.0f}", std::floor(milliseconds)));
    ping_->setColor(milliseconds > SLOW ? colors::RED : colors::GREEN4);
}

void FightHandlerRealtime::signIn()
{
    auto& param = *view_.model().param().real_time;
    link_->send(vz::ByteWriter()
                    .write<uint8_t>(live::LOGIN)
                    .write<uint32_t>(static_cast<uint32_t>(param.id))
                    .write<uint32_t>(static_cast<uint32_t>(app.role().getRoleId()))
                    .write<uint32_t>(static_cast<uint32_t>(app.role().getDistrict()))
                    .write(param.passwd)
                    .bytes);
}

/// The fight opens once the player is signed in at the fight server.
bool FightHandlerRealtime::isInitOk()
{
    if (!isLive())
        return FightHandlerBase::isInitOk();
    if (phase_ != Phase::SigningIn) {
        hideWaiting();
        return FightHandlerBase::isInitOk();
    }
    if (signInRetry_.isDue())
        signIn();
    showWaiting();
    return false;
}

// --- the start

/// Tells the server that this client is ready. Live fights always run at the first speed.
void FightHandlerRealtime::onBeginFight()
{
    if (!isLive() || phase_ != Phase::Entering)
        return;
    phase_ = Phase::Preparing;
    constexpr int FIRST_SPEED = 1;
    view_.setSpeedShow(FIRST_SPEED);
    sendPrepared();
}

/// The number that the player's team has in the server's messages: 1 if it acts first, else 2. Both players are the
/// attacker in their own client.
int FightHandlerRealtime::ownTeam() const
{
    return view_.model().battle()->team(SIDE_ATTACKER).team_list_idx;
}

void FightHandlerRealtime::sendPrepared()
{
    link_->send(vz::ByteWriter().write<uint8_t>(live::PREPARED).write<uint8_t>(static_cast<uint8_t>(ownTeam())).bytes);
}

/// Returns false while the fight has to wait, until both clients are ready and the countdown is over.
bool FightHandlerRealtime::checkProgress()
{
    if (!isLive() || phase_ < Phase::Preparing || phase_ > Phase::Running)
        return true;
    if (start_ < 0) {
        if (!isReady_ && prepareRetry_.isDue())
            sendPrepared();
        showWaiting();
        return false;
    }
    hideWaiting();
    if (start_ > now()) {
        view_.controls().showSeconds(static_cast<int>(std::ceil(start_ - now())));
        return false;
    }
    phase_ = Phase::Running;
    return true;
}

// --- synchronisation

/// Takes over both players' commands for one turn. All turns have the same number of ticks. The packet holds the turn's
/// first tick, that of the next turn, and then the commands: the first one belongs to the first tick, the second one to
/// the next tick, and so on.
void FightHandlerRealtime::takeOperations(vz::ByteReader& packet, size_t size)
{
    constexpr size_t HEAD = 4; // bytes before the commands
    int tick = packet.read<uint16_t>(), next = packet.read<uint16_t>();
    int ticks = next - tick;
    bool isWhole = size >= HEAD && (size - HEAD) % live::Operation::BYTES == 0;
    bool hasUsualLength = ticks > 0 && (turnTicks_ == 0 || ticks == turnTicks_); // the first turn sets the length
    if (!isWhole || !hasUsualLength || tick % ticks != 0)
        return vz::logError("ops packet invalid");
    if (start_ < 0) // no countdown has come: the fight begins at once
        start_ = now();
    turnTicks_ = ticks;
    size_t turn = turnOf(tick);
    if (hasTurn(turn))
        return; // received twice
    if (turn >= turnEnds_.size())
        turnEnds_.resize(turn + 1);
    turnEnds_[turn] = next;
    serverTick_ = std::max(serverTick_, tick);
    for (; tick < next && !packet.rest().empty(); tick++)
        if (auto op = live::Operation::read(packet).at(tick)) // else it is of an unknown kind
            ops_[tick] = *op;
}

/// Asks for a turn that seems to be lost.
void FightHandlerRealtime::waitForTurn(size_t turn)
{
    if (awaited_ != turn) {
        awaited_ = turn;
        turnRetry_ = RetryTimer(3);
    }
    if (!turnRetry_.isDue())
        return;
    if (result_) // the server has computed the end: no more turns will come
        return showResult();
    vz::logTag("fight", "live fight: asks for turn {}", turn);
    link_->send(vz::ByteWriter()
                    .write<uint8_t>(live::QUERY_OPERATIONS)
                    .write<int16_t>(static_cast<int16_t>(turn * static_cast<size_t>(turnTicks_)))
                    .bytes);
}

/// Goes on to the next turn when one is over. Returns false if the commands that are needed now haven't come yet.
bool FightHandlerRealtime::enterTurn()
{
    if (!hasTurn(turn_)) {
        waitForTurn(turn_);
        return false;
    }
    int tick = view_.model().battle()->ticks;
    bool isFirstTick = tick == 0, isTurnOver = tick == turnEnds_[turn_];
    if (!isFirstTick && !isTurnOver)
        return true;
    size_t next = turn_ + 1;
    if (!hasTurn(next)) { // the first tick waits for it as well, so that the fight begins with one turn in reserve
        waitForTurn(next);
        return false;
    }
    if (isTurnOver)
        turn_ = next;
    return true;
}

/// Gives the engine the players' commands for the next tick, and waits until they are known. A client that is behind
/// the server runs faster.
FightHandlerBase::Pace FightHandlerRealtime::beforeFightTick()
{
    if (!isLive())
        return {};
    if (!enterTurn())
        return {.canGo = false};
    auto battle = view_.model().battle();
    if (auto op = ops_.find(battle->ticks); op != ops_.end())
        battle->round.addRealtimeOp(op->second);
    if (battle->ticks == FIRST_COMMAND && view_.model().isAuto()) // as chosen during the countdown
        sendMode(true);
    int behind = serverTick_ - battle->ticks;
    return {.tickLength = behind > 0 ? 1 / static_cast<float>(behind) : 1};
}

// --- the player's commands

void FightHandlerRealtime::sendOperation(int flag, int subject, int value)
{
    auto byte = [](int number) { return static_cast<uint8_t>(number); };
    if (!isLive()) { // the fight has come without a server's address: the command takes effect here at once
        auto battle = view_.model().battle();
        auto team = static_cast<uint16_t>(ownTeam());
        if (auto op = live::Operation{byte(flag), byte(subject), byte(value), team}.at(battle->ticks))
            battle->round.addRealtimeOp(*op);
        return;
    }
    link_->send(vz::ByteWriter()
                    .write<uint8_t>(live::OPERATION)
                    .write<uint8_t>(byte(flag))
                    .write<uint8_t>(byte(subject))
                    .write<uint8_t>(byte(value))
                    .write<int16_t>(static_cast<int16_t>(view_.model().battle()->ticks))
                    .bytes);
}

/// Both clients must know who fights automatically, so the change goes through the server.
void FightHandlerRealtime::onChangeAuto(bool isAuto, BattleModel::Choice choice)
{
    auto battle = view_.model().battle();
    if (view_.model().isRecorded() || !battle || battle->ticks < FIRST_COMMAND)
        return FightHandlerBase::onChangeAuto(isAuto, choice);
    view_.model().setAuto(isAuto, BattleModel::Choice::ForNow);
    sendMode(isAuto);
}

void FightHandlerRealtime::sendMode(bool isAuto)
{
    sendOperation(logic::OP_FLAG_MODE, ownTeam(), isAuto ? logic::MODE_GLOBAL_AUTO : logic::MODE_GLOBAL_MANUAL);
}

void FightHandlerRealtime::onUseSpell(logic::Unit& unit, logic::SpellInfo& spell)
{
    if (view_.model().isRecorded() || !view_.model().battle()->round.canCast(&unit, &spell))
        return;
    removeAutoGuide(); // the arrow that shows new players how to cast
    sendOperation(logic::OP_FLAG_SPELL, unit.guid,
                  spell.clas == logic::SPELL_CLASS_SUPER ? logic::SPELL_INDEX_SUPER : logic::SPELL_INDEX_SKILL);
}

void FightHandlerRealtime::onSurrender()
{
    if (!view_.model().isRecorded() && view_.isFighting())
        sendOperation(logic::OP_FLAG_SURRENDER);
}

// --- the end

/// The fight is over in the engine. If a player has given up, that team falls. Then the server is told.
void FightHandlerRealtime::beforeFightEnd()
{
    FightHandlerBase::beforeFightEnd();
    auto battle = view_.model().battle();
    auto& outcome = battle->result;
    int loser = outcome.result == FIGHT_WIN ? SIDE_DEFENDER : SIDE_ATTACKER;
    if (outcome.surrender)
        for (auto unit : battle->team(loser).units)
            if (auto role = unit ? view_.field().getRole(unit) : nullptr)
                role->setAction(die());
    if (isLive() && phase_ != Phase::Over)
        reportEnd();
}

/// Tells the server how the fight has ended here. The result that counts is the server's.
void FightHandlerRealtime::reportEnd()
{
    auto battle = view_.model().battle();
    auto& outcome = battle->result;
    phase_ = Phase::Finishing;
    live::Finish finish{.result = static_cast<uint8_t>(outcome.result), .star = static_cast<uint8_t>(outcome.star)};
    for (auto& value : finish.random) // belong to the packet, but mean nothing
        value = static_cast<uint16_t>(vz::Random::get().between(0, UINT16_MAX));
    auto& key = battle->option.urandom; // random numbers that only the fight's players and server know
    finishPacket_ = live::write(finish, key);
    link_->send(finishPacket_);
    if (result_)
        showResult();
}

/// Runs every frame until the result has come. Asks again for what seems to be lost.
void FightHandlerRealtime::awaitResult()
{
    constexpr int MAX_QUERIES = 2;
    if (!isFinishConfirmed_ && finishRetry_.isDue())
        link_->send(finishPacket_);
    if (!resultRetry_.isDue())
        return;
    if (++resultQueries_ > MAX_QUERIES)
        return fail();
    app.sockets->send(SOCKET_GAME, msg::RealtimeFinishQueryReq(), ownerRef(),
                      &msg::RealtimeFinishNotify::default_instance());
}

void FightHandlerRealtime::takeResult(const msg::RealtimeFinishNotify& result)
{
    result_ = result;
    if (phase_ == Phase::Finishing)
        showResult();
}

void FightHandlerRealtime::showResult()
{
    phase_ = Phase::Over;
    link_->close("the fight is over");
    view_.model().finishWith(*result_);
}

void FightHandlerRealtime::fail()
{
    if (phase_ == Phase::Over)
        return;
    vz::logTag("fight", "live fight left: {}", link_->error());
    phase_ = Phase::Over;
    link_->close("left");
    // In the next frame, because leaving destroys this handler.
    nextFrame([this] {
        view_.model().exitAtOnce();
        vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_TIP), .alertTxt = text(TIPS_OFFLINE)})->open();
    });
}

// --- waiting

/// Shows a text while the fight has to wait, but none in the five seconds after the first wait has begun.
void FightHandlerRealtime::showWaiting()
{
    constexpr double WITHOUT_TEXT = 5;
    if (firstWaitBegan_ < 0)
        firstWaitBegan_ = now();
    if (now() - firstWaitBegan_ < WITHOUT_TEXT)
        return;
    if (!mask_) {
        mask_ = app.scene->getLayerPop()->add<MaskLayer>({.anchor = {0, 0}});
        waiting_ = kit::label(*mask_, {.at = mask_->center()}, "", style::LABEL.sized(22));
        maskShown_ = now();
    }
    waiting_->setText(text(TEXT_WAITING) + std::string(static_cast<size_t>(now() - maskShown_) % 4, '.'));
}

void FightHandlerRealtime::hideWaiting()
{
    if (mask_)
        mask_->remove();
}

}
