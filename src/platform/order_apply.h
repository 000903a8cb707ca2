// Asks the developer's order service for a payment order.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class Payment final : public Object {
 public:
  static void describe(Class<Payment>& c);
  bool success = false;
  std::string order_id, error_msg;
};

class OrderApply {
 public:
  static void describe(Class<OrderApply>& c);

  // Waits for the answer. An answer without an order throws.
  static Ref<Payment> apply(const std::string& uid, const std::string& goods_name,
                            const std::string& price);
};

}  // namespace kvrn
