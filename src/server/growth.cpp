#include "server/growth.h"
#include "app/models/logic/constants.h"

namespace server {

double attribute(const msg::HeroRecord& hero, int id)
{
    auto& mask = hero.fight_attr().attr_class();
    auto has = [&mask](int i) { return size_t(i / 8) < mask.size() && mask[i / 8] >> i % 8 & 1; };
    if (!has(id))
        return 0;
    int place = 0;
    for (int i = 1; i < id; i++)
        place += has(i);
    return place < hero.fight_attr().attr_value_size() ? hero.fight_attr().attr_value(place) : 0;
}

void setAttributes(msg::HeroRecord& hero, const std::map<int, double>& values)
{
    std::string mask(8, '\0');
    auto& record = *hero.mutable_fight_attr();
    record.clear_attr_value();
    for (auto& [id, value] : values) {
        mask[id / 8] |= static_cast<char>(1 << id % 8);
        record.add_attr_value(value);
    }
    record.set_attr_class(mask);
}

void grow(Player&) {}

}
