#include "app/config/texts.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/numToSt.h"
#include "app/config/tables.h"
#include "table/functions.pb.h"

std::string text(int64_t id, const TextArguments& arguments)
{
    return tables().getLangText(id, arguments).value_or("");
}

std::string functionName(int64_t function)
{
    auto row = tables().getFunctionByEntry(function);
    return row ? text(row->name()) : "";
}

std::string chineseNumber(int64_t number)
{
    constexpr const char* DIGITS[] = {"", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    if (number < 1 || number > 99)
        return std::to_string(number);
    int64_t tens = number / 10; // ten is 十, twenty 二十
    return (tens > 1 ? DIGITS[tens] : std::string()) + (tens > 0 ? "十" : "") + DIGITS[number % 10];
}

std::string numToSt(int64_t amount)
{
    constexpr int64_t TEXT_TEN_THOUSAND = 4476, TEXT_THOUSAND = 500000182;
    if (amount > 10000)
        return std::to_string(amount / 10000) + text(TEXT_TEN_THOUSAND);
    if (amount > 1000)
        return std::to_string(amount / 1000) + text(TEXT_THOUSAND);
    return std::to_string(amount);
}
