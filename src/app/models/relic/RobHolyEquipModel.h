#pragma once
#include "app/manager/screens/relic.h"
#include "app/models/PayingModel.h"

namespace msg {
class ArtifactComposeRes;
class InventoryUseRes;
}
namespace table {
class ArtifactInfo;
class RelicTaskInfo;
}

/// Relics, which are composed of pieces. Pieces are found by exploring, or robbed from other players. Lives with its
/// screen.
class RobHolyEquipModel : public PayingModel
{
public:
    using Relic = const table::ArtifactInfo*; // may be null

    RobHolyEquipModel();

    vz::Events events;
    static constexpr vz::Event<> RH_TASK_DATA_UPDATE{"RH_TASK_DATA_UPDATE"};
    static constexpr vz::Event<Prizes> RH_SHOW_PUBLIC_REWARDS_PANEL_EQUIP{"RH_SHOW_PUBLIC_REWARDS_PANEL_EQUIP"};
    /// The players who can be robbed of the piece have been loaded.
    static constexpr vz::Event<> PH_UPDATE_ROB_PANEL{"PH_UPDATE_ROB_PANEL"};
    static constexpr vz::Event<std::vector<RobRecordEntry>> RH_ADD_ROB_RECORD{"RH_ADD_ROB_RECORD"};
    static constexpr vz::Event<RobRecordEntry> RH_ROB_PLAYER_OK{"RH_ROB_PLAYER_OK"};
    /// A request was refused, which ends repeated attempts.
    static constexpr vz::Event<> RH_ROB_ERROE{"RH_ROB_ERROE"};
    static constexpr vz::Event<> RH_UPDATE_HIDING_END_TIME{"RH_UPDATE_HIDING_END_TIME"};
    struct Composed
    {
        Prizes prizes;
        bool isFusion = false;
    };
    static constexpr vz::Event<Composed> RH_SHOW_COMPOSE_OK{"RH_SHOW_COMPOSE_OK"};

    // --- relics and their pieces
    struct PieceCount
    {
        int64_t entry = 0;
        int64_t num = 0;
    };
    static std::vector<PieceCount> getSubInfoByEntry(int64_t relic);
    static std::vector<int64_t> getLackItemsEntry(int64_t relic);
    /// How many of the relic can be composed of the player's pieces.
    static int64_t getComposeNumByEntry(int64_t relic);
    static bool isCanCompose(int64_t relic);
    /// Whether the player can look for pieces of a relic. Better relics require that the player already has one of
    /// their pieces.
    static bool isCanRobArtifactByEntry(int64_t relic);
    static int64_t getArtifactEntryByPiece(int64_t piece);
    /// Relics that can be looked for: first those that are only used up for others, then the rest; in both the best
    /// first.
    static std::vector<Relic> getCanRobInfo();

    void selectItemByEntry(int64_t relic);
    /// The selected relic, or another one when it can't be looked for any more.
    Relic getSelectItemInfo();

    // --- attempts
    static int64_t costOfAttempt();
    static bool isCanOfferCost(int64_t attempts);
    void explore(int64_t piece) { ask(&msg::RelicExploreReq::set_piece_entry, piece); }
    void exploreRepeatedly(int64_t piece) { ask(&msg::RelicExploreMultiReq::set_piece_entry, piece); }
    /// Uses an item that restores vitality.
    void usePellet();
    /// Loads the players who can be robbed of the piece.
    void queryHolders(int64_t piece);
    const std::vector<msg::RelicEnemy>& robPlayer() const { return robPlayer_; }
    int64_t robPiece() const { return robPiece_; }
    void rob(const msg::RelicEnemy& enemy);
    void requestFightReport(const std::string& report, RecordPanelState state);

    // --- protection
    struct ProtectionOption
    {
        int64_t price = 0; // diamonds
        int64_t time = 0;  // seconds
    };
    static std::vector<ProtectionOption> getHidingInfo();
    static int64_t endTime();
    static bool isHiding(); // protected from robbers
    void buyProtection(int64_t option);

    // --- composing
    void compose(int64_t relic, int64_t amount);
    /// Fuses two artifacts of the same grade into the next grade of the first one.
    void fuse(int64_t main, int64_t sub, int64_t target);
    static Relic nextQualityOf(int64_t relic);
    bool isComposing() const { return !composing_.prizes.empty(); }

    // --- tasks
    struct Task
    {
        const table::RelicTaskInfo* row;
        int64_t comp_progress = 0;
        bool isComplete = false;
    };
    /// Incomplete tasks come first.
    std::vector<Task> getTaskData() const;
    void requestTasks() { query(); }
    void claim(const table::RelicTaskInfo& task);

private:
    void query() override { send(msg::RelicTaskQueryReq()); }
    void onInventoryUseRes(const msg::InventoryUseRes& reply);
    void onRelicExploreRes(const msg::RelicExploreRes& reply, const msg::RelicExploreReq& request);
    void onRelicExploreMultiRes(const msg::RelicExploreMultiRes& reply, const msg::RelicExploreMultiReq& request);
    void onRelicRefreshRes(const msg::RelicRefreshRes& reply);
    void onRelicRobRes(const msg::RelicRobRes& reply, const msg::RelicRobReq& request);
    void onRelicAvoidRes(const msg::RelicAvoidRes& reply);
    void onRelicTaskQueryRes(const msg::RelicTaskQueryRes& reply);
    void onRelicTaskAwardRes(const msg::RelicTaskAwardRes&, const msg::RelicTaskAwardReq& request);
    void onArtifactComposeRes(const msg::ArtifactComposeRes&);
    void onRefused();
    void requestCompose(int64_t relic, int64_t amount, int64_t made, int64_t fusedWith = 0);

    int64_t selected_ = 0;
    int64_t robPiece_ = 0;
    msg::RelicEnemy enemy_;
    std::vector<msg::RelicEnemy> robPlayer_;
    std::vector<msg::ClientRelicTask> tasksAry_;
    Composed composing_;
};
