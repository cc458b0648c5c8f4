#pragma once
#include "app/models/escort/TransportModel.h"
#include "app/views/common/ReportPanel.h"

namespace escort {

/// The four loads, one of which is ready: draw another, set off, or have it delivered at once. What is on the road
/// already can be brought there at once.
class TransportPanel : public LayerDialog
{
public:
    explicit TransportPanel(std::shared_ptr<TransportModel> model);
    void build() override;

private:
    void refresh();
    void showGoods(int64_t quality, bool isChosen);
    vz::Button* showWay(float x, float width, int64_t words, int64_t cost, void (TransportModel::*ask)());

    std::shared_ptr<TransportModel> model_;
    vz::Node* content_ = nullptr;
};

/// Asks whether to pay for one more robbery today.
void buyRobbery(const std::shared_ptr<TransportModel>& model);

/// Whose carrier it is, who guards it, and what robbing it brings.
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

/// Who robbed whom lately; each fight can be seen again.
class TransportLogPanel : public ReportPanel
{
public:
    explicit TransportLogPanel(msg::TransportLogRes log);
    void build() override;

private:
    msg::TransportLogRes log_;
};

}
