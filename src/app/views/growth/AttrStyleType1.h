#pragma once
#include "app/manager/events/role.h"
#include "app/models/heroes/gains.h"
#include "app/views/common/kit.h"

class HeroModel;

/// A line of a notice, beside the attributes.
struct AttrTextLine
{
    std::string showStr;
    bool isRichText = false;
    int64_t awakenLevel = 0; // shown beside the text; 0: none
};

struct AttrNotice
{
    std::string title; // empty: the heading of the upgrade
    std::string value;
    std::vector<AttrLine> list;
    std::vector<AttrTextLine> content;
};

/// Shows for a second what an upgrade has brought, in the middle of the screen or above a node. A new notice replaces
/// the present one. HERO_SHOW_ADD_ABILITY is dispatched after each.
class AttrStyleType1 : public vz::Owner
{
public:
    /// `over`: show the notices above this node, to keep the rest of the screen free.
    explicit AttrStyleType1(vz::Node* over = nullptr);

    /// Notes which upgrade was requested; `setHeroInfo` makes the notice's heading of it.
    void setType(int kind, int64_t position = 0);
    void setHeroInfo(const HeroModel* hero = nullptr);

    void show(const AttrNotice& notice);
    /// The same for an upgrade of something else than a hero, whose heading only names the kind of upgrade.
    void showUpgrade(int kind, const AttrNotice& notice);
    /// Collects notices, until `start` shows their sum.
    void pause() { isPaused_ = true; }
    void start();
    /// Ignores notices until the next upgrade or `start`.
    void close() { isClosed_ = true; }

private:
    vz::Vec2 middle() const;
    void showNotice(const AttrNotice& notice);
    void fadeOutLines();
    void onLineFaded();

    vz::Ref<vz::Node> over_;
    std::vector<AttrNotice> waiting_; // the newest is shown first
    bool isPaused_ = false;
    bool isClosed_ = false;
    int kind_ = 0;
    int64_t position_ = 0;
    std::string heading_;
    std::vector<vz::Ref<vz::Node>> lines_; // on the screen now
    size_t linesLeft_ = 0;                 // that haven't faded out yet
};
