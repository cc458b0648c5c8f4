#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/rebirth/RebirthPanel.h"
#include "message/login.pb.h"

namespace rebirth {

/// Exchanges unneeded soul stones for a currency of the store: some of one kind, or all of several kinds.
class ExchangePanel : public RebirthPanel
{
public:
    explicit ExchangePanel(Model model);

    vz::Button* shopBtn = nullptr;

private:
    void show() override;
    vz::Ptr<Node> makeStone(const RenascenceModel::SoulStone& stone);
    void showSum();

    bool takesSeveral_ = false;
    std::set<int64_t> chosen_;
    vz::Node* sum_ = nullptr;
};

/// Resets a hero and returns what the upgrades have cost.
class RebornPanel : public RebirthPanel
{
public:
    explicit RebornPanel(Model model);
    void choose(HeroModel& hero) override;
    void reload() override;

private:
    void show() override;
    void ask();
    void celebrate(const HeroReborn& reborn);

    int64_t hero_ = 0;
    std::optional<Prizes> prizes_; // what the hero would bring; empty until the server has answered
    bool keepsQuality_ = false;
    std::shared_ptr<HeroModel> before_;
};

/// Raises a hero's quality.
class HeroQualityPanel : public RebirthPanel
{
public:
    explicit HeroQualityPanel(Model model);
    void choose(HeroModel& hero) override;
    void reload() override;

private:
    void show() override;
    void showAttributeGains();
    void celebrate();

    int64_t hero_ = 0;
    bool knowsGains_ = false;
};

/// Two heroes exchange their upgrades.
class TransformPanel : public RebirthPanel
{
public:
    explicit TransformPanel(Model model);

private:
    void show() override;
    void showGate();
    void showSide(float x, const HeroModel* hero, bool isNext, std::function<void()> tapped);
    void celebrate();

    int64_t from_ = 0, to_ = 0;
};

/// Resets an artifact and returns what was put into it.
class ArtifactRebornPanel : public RebirthPanel
{
public:
    explicit ArtifactRebornPanel(Model model);

private:
    void show() override;
    void pick();
    void celebrate(const Prizes& prizes);

    int64_t artifact_ = 0;
};

/// Turns an artifact into another one of the same quality; it keeps its upgrades.
class ArtifactTransferPanel : public RebirthPanel
{
public:
    explicit ArtifactTransferPanel(Model model);

private:
    void show() override;
    void showArtifact(vz::Vec2 at, const table::ArtifactInfo& info, int64_t refinements, std::function<void()> tapped);
    void pickSource();
    void pickTarget();
    void celebrate();

    int64_t from_ = 0;                        // id of the present artifact
    const table::ArtifactInfo* to_ = nullptr; // what it will become
    msg::ArtifactRecord before_;
};

class DragonCrystalExchangePanel : public RebirthPanel
{
public:
    explicit DragonCrystalExchangePanel(Model model);

private:
    void show() override;
    void pick();

    int64_t crystal_ = 0;
};

/// Dismantles element spirits or jewels that no hero uses, many at once.
class SpiritExchangePanel : public RebirthPanel
{
public:
    enum Kind { Spirits, Jewels };
    SpiritExchangePanel(Model model, Kind kind);
    void reload() override;

private:
    struct Material
    {
        int64_t id;
        Item::Data data;
    };
    std::vector<Material> materials() const;
    void show() override;
    void showSum();
    void chooseAllOrdinary();
    /// Asks for confirmation if the choice contains something valuable.
    void takeApart();
    bool setChosen(int64_t id, bool chosen);

    Kind kind_;
    RenascenceModel::Sort sort_ = RenascenceModel::Sort::Ability;
    std::set<int64_t> chosen_;
    vz::Node* sum_ = nullptr;
};

}
