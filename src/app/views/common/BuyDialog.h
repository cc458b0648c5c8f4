#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"
#include "vz/Events.h"

inline constexpr vz::Event<> CLOSE_COMMONBUYDIALOG_EVENT{"CLOSE_COMMONBUYDIALOG_EVENT"};

/// How many units of a thing: icon, name, quantity, and what they cost or bring.
class QuantityDialog : public BaseConfirmDialog
{
public:
    struct Price
    {
        int64_t entry;
        double num; // for one unit
    };
    /// The ids of its texts.
    struct Words
    {
        int64_t title, ok, quantity, price;
    };
    static const Words BUYING;

    void build() override;
    int64_t quantity() const { return picker ? picker->quantity() : 1; }

protected:
    QuantityDialog(Item::Data good, std::vector<Price> prices, int64_t most, const Words& words = BUYING);
    /// What so many units cost; more than one may have a price of its own.
    virtual double costOf(const Price& price, int64_t quantity) const
    {
        return price.num * static_cast<double>(quantity);
    }
    /// After the quantity has changed.
    virtual void changed() {}
    /// Otherwise OK only tells what is short.
    virtual bool canPay() const { return true; }
    /// What stands there as the quantity, and out of how many.
    virtual std::pair<int64_t, int64_t> counts() const { return {quantity(), most_}; }

    Item::Data good_;
    std::vector<Price> prices_;
    int64_t most_;
    QuantityPicker* picker = nullptr;
    std::vector<vz::Label*> amounts;

private:
    void showPrices();
    void show();

    Words words_;
    vz::Label* quantityLabel_ = nullptr;
    vz::Label* mostLabel_ = nullptr;
};

/// A unit may cost several currencies; no more can be chosen than the player can pay for.
class CommonBuyDialog : public QuantityDialog
{
public:
    struct Options
    {
        Item::Data goods;
        std::vector<Price> costs;
        int64_t maxNum = 999;
        std::function<void(int64_t quantity)> okFun;
    };
    explicit CommonBuyDialog(Options options);
    void build() override;

private:
    bool canPay() const override;
    void changed() override;
    void onOk() override;
    std::function<void(int64_t)> buy_;
};

/// One currency. More than the player can pay for may be chosen, and is refused then.
class BuyGoodsDialog : public QuantityDialog
{
public:
    struct Options
    {
        Item::Data good;
        Price price;
        int64_t max_num = 1;
        std::function<void(int64_t quantity)> callBack;
    };
    explicit BuyGoodsDialog(Options options);

private:
    int64_t affordable() const;
    void changed() override;
    void onOk() override;
    std::function<void(int64_t)> buy_;
};

/// Tells what is short and where to get it.
class ResNotEnoughConfirm : public BaseConfirmDialog
{
public:
    explicit ResNotEnoughConfirm(int64_t resource) : BaseConfirmDialog({}), resource_(resource) {}
    void build() override;

private:
    int64_t resource_;
};
