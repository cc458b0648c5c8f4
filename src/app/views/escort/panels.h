#pragma once
#include "app/models/escort/TransportModel.h"
#include "app/views/common/ReportPanel.h"

namespace escort {

/// The four kinds of goods, one of which is ready: the player can draw another, start the transport, or have it
/// delivered at once. A transport that is under way can also be finished at once.
class TransportPanel : public LayerDialog
{
public:
    explicit TransportPanel(std::shared_ptr<TransportModel> model);
    void build() override;

private:
    void refresh();
    void showGoods(int64_t quality, bool isChosen);
    vz::Button* addActionButton(float x, float width, int64_t words, int64_t cost, void (TransportModel::*ask)());

    std::shared_ptr<TransportModel> model_;
    vz::Node* content_ = nullptr;
    /// Whether a transport is under way, how many escorts are left, the price of a draw, negative, and whether a draw
    /// can bring better goods.
    std::tuple<bool, int64_t, int64_t, bool> offer_;
};

/// Offers another robbery today, for diamonds.
void buyRobbery(const std::shared_ptr<TransportModel>& model);

/// Details of a transport: its owner, the guards, and what a robbery brings.
class TransportPlayerDialog : public LayerDialog
{
public:
    struct Data
    {
        std::string guid;
        int64_t quality = 1, num = 0, level = 0, ability = 0;
        std::string name;
        msg::ClientSimpleLineup lineup;
        int64_t arrives = 0; // server seconds
        bool isSelf = false;
    };
    TransportPlayerDialog(std::shared_ptr<TransportModel> model, Data data);
    void build() override;

private:
    void showGuards();
    void showTimes();

    std::shared_ptr<TransportModel> model_;
    Data data_;
    Node* card_ = nullptr;
    vz::Label* times_ = nullptr;
};

/// The latest robberies, by and of the player, with buttons to watch the fights.
class TransportLogPanel : public ReportPanel
{
public:
    explicit TransportLogPanel(msg::TransportLogRes log);
    void build() override;

private:
    msg::TransportLogRes log_;
};

}
