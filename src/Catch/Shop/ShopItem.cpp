#include "Catch/Shop/ShopItem.h"

#include "Catch/Currency/Currency.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void ShopItem::Describe(Engine::Fields<ShopItem>& f) {
  f.Field("guid", &ShopItem::guid)
      .Field("title", &ShopItem::title)
      .Field("cost", &ShopItem::cost)
      .Field("icon", &ShopItem::_icon)
      .Field("items", &ShopItem::_items);
}

std::shared_ptr<Engine::Sprite> ShopItem::icon() const {
  return _icon || _items.empty() || !_items[0].currency ? _icon : _items[0].currency->icon;
}

std::string ShopItem::costString() const {
  return cost.amount <= 0 && cost.currency ? cost.currency->title : std::to_string(cost.amount);
}

}  // namespace Kelbo
