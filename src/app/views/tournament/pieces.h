#pragma once
#include "app/models/tournament/MeleeModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "app/views/common/stage.h"
#include "vz/TabGroup.h"

/// What the tournament's panels are put together from.
namespace tournament {

using vz::Node;
using vz::Size;
using vz::Vec2;

using Model = std::shared_ptr<MeleeModel>;

/// Figures stand out before the bay.
inline constexpr float FIGURE = 1.35f;
inline constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

/// One phase of the tournament, over the whole screen. It draws what the model knows, and follows it.
class Mount : public Node
{
public:
    explicit Mount(Model model);
    void build() override;

    /// Everything may be different.
    virtual void update() = 0;
    /// False when the way back stayed within the panel.
    virtual bool goesBack() { return true; }
    /// What is open, for the way back from a fight.
    virtual int tabIndex() const { return 0; }

protected:
    /// The bay with its boats; `zoom` brings it nearer.
    void showHarbour(Vec2 middle = DRAWN.center(), float zoom = 1);
    /// The ways at the lower edge that every phase has, from the left.
    void showFoot();
    /// Tabs in the header, still to be filled. The screen's title and way out stand above their bar.
    vz::TabGroup<int>* showTabs(const std::function<std::string(int tab)>& nameOf);

    Model model_;
    Node* scene_ = nullptr; // as large as the design, in the middle
    vz::NinePatch* foot_ = nullptr;
};

/// "10:30"
std::string hourOf(int64_t time);
/// "7月4日"
std::string dateOf(int64_t time);

int64_t imageOf(int64_t avatar);
vz::Ptr<PlayerHeadIcon> headOf(const msg::Fighter& fighter, float width);
std::string powerText(int64_t power);

enum Side { LEFT, RIGHT };
/// Somebody on his ring, who looks to the middle, with his name under him.
Role* showFighter(Node& on, Vec2 foot, const msg::Fighter& fighter, Side side, float zoom);
vz::Label* showVersus(Node& on, Vec2 at, float size);
/// A dark plate with a line of text.
vz::Label* plate(Node& on, const vz::Place& place, const std::string& words, float width);

}
