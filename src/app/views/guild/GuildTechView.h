#pragma once
#include "app/manager/events/guild.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "table/guild.pb.h"
#include "vz/TabGroup.h"

namespace guild {

enum class TechMode { Learn = 1, Research };

/// One technology: its effect, the levels that the guild and the player have reached, and the next step.
class TechRender : public vz::Node
{
public:
    static constexpr vz::Size CELL{236, 420};
    TechRender(const table::GuildTechInfo& row, TechMode mode);
    void build() override;
    void refresh();
    /// The limit has risen with the guild's level.
    void updateCanLimit(int64_t canLimit);

private:
    void showStep(int64_t now, int64_t limit);
    void showPurchase(const table::GuildTechLevelup& step);

    const table::GuildTechInfo& row_;
    TechMode mode_;
    std::optional<int64_t> canLimit_; // set when it is newer than the guild's record
    vz::Node* content_ = nullptr;
};

/// Technologies: the guild researches them, then its members learn them.
class GuildTechView : public BaseView
{
public:
    void build() override;

private:
    void showGuild();
    void choose(TechMode mode);
    void fill();
    void refresh();
    void showMoney();

    TechMode mode_ = TechMode::Learn;
    bool hasOwnTechs_ = false;
    vz::Node* window_ = nullptr; // null until the guild's data has arrived
    vz::ScrollView* list_ = nullptr;
    vz::Label* money_ = nullptr;
    std::map<int64_t, TechRender*> cells_;
};

}
