// What the platform SDK and the client tell each other: orders, products, questions for ranks.
#pragma once

#include "engine/base/json_fwd.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

enum class OrderStatus : int32_t {
  OS_PREPARING,
  OS_SDK_CHECKING,
  OS_SDK_CHECK_OK,
  OS_SDK_CHECK_ERR,
  OS_GS_CHECKING,
  OS_GS_CHECK_OK,
  OS_GS_CHECK_ERR,
  OS_WRONG_PRODUCT_ID,
};
std::string nameOf(OrderStatus status);  // "OS_PREPARING"; the number of an unknown one

// Registered with the SDK, which sells it.
class HxProduct : public Object {
 public:
  static void describe(Class<HxProduct>& c);

  std::string id;
  std::optional<std::string> name;
  float price = 0;
  int32_t eRatio = 0;
  Dict sdkPids;  // its number at each channel
  std::string payChannel;
};

class HxOrderInfo : public Object {
 public:
  static void describe(Class<HxOrderInfo>& c);

  using Text = const std::string&;
  using OptionalText = const std::optional<std::string>&;

  std::string orderId, sdkOrderId, productId;
  float productCurrentPrice = -1;
  int32_t productCount = 1;
  std::string orderDesc;
  OrderStatus orderStatus = OrderStatus::OS_PREPARING;
  std::string orderErrReason, orderEtc, jfExtInfo, signature, orderChannel, transactionReceipt,
      userData;

  Json ToJsonData() const;
  // Throws JsonError when the order is not complete.
  static Ref<HxOrderInfo> FromJsonData(const Json& json);
  // Null when absent.
  static const Json* getData(const Json& json, Text key);

  // Throws for a product that is registered already, and what the SDK throws.
  static void regProduct(Text pId, OptionalText pName, float pPrice, int32_t eRatio);
  static void regProduct(Text pId, OptionalText pName, float pPrice, int32_t eRatio,
                         const Dict& sdkPids);
  static Ref<HxProduct> getProduct(Text pId);  // none when unknown
  static bool hasProduct(OptionalText pId);    // whether the SDK knows it
  static inline std::map<std::string, Ref<HxProduct>> productList;

  static inline const std::string SDK_JAVA_CLASS_ORDERINFO =
      "com.halcyra.hxplexasdk.base.OrderInfo";

  // The keys of an order,
  static inline const std::string ORDER_ID = "orderId", ORDER_SDK_ID = "sdkOrderId",
                                  PRODUCT_ID = "pid", PRODUCT_PRICE = "productCurrentPrice",
                                  PRODUCT_COUNT = "productCount", ORDER_DESC = "orderDesc",
                                  ORDER_STATUS = "orderStatus", ORDER_ERR_REASON = "orderErrReason",
                                  ORDER_ETC = "orderEtc", ORDER_JFEXT = "jfExtInfo",
                                  SIGNATURE = "signature", ORDER_CHANNEL = "orderChannel",
                                  TRANSACTION_RECEIPT = "transactionReceipt",
                                  USER_DATA = "userData";
  // and of a product.
  static inline const std::string PRODUCT_NAME = "productName", PRICE = "productPrice",
                                  ERATIO = "eRatio", SDKPIDS = "sdkPids";
};

class QueryRankInfo : public Object {
 public:
  static void describe(Class<QueryRankInfo>& c);

  std::string queryRankType, queryRankScope;

  Json ToJsonData() const;

  static inline const std::string QUERY_RANK_TYPE_SCORE = "QUERY_RANK_TYPE_SCORE",
                                  QUERY_RANK_TYPE_GRADE = "QUERY_RANK_TYPE_GRADE",
                                  QUERY_RANK_SCOPE_ALL = "QUERY_RANK_SCOPE_ALL",
                                  QUERY_RANK_SCOPE_FRIEND = "QUERY_RANK_SCOPE_FRIEND";
  static inline const std::string QUERY_RANK_TYPE = "queryRankType",
                                  QUERY_RANK_Scope = "queryRankScope";
};

// A player in a list of friends or ranks.
class AccountInfo : public Object {
 public:
  static void describe(Class<AccountInfo>& c);

  std::string accountId, idType, nickname, icon;
  bool inGame = false;
  double rankScore = 0;
  int64_t rank = 0;
  std::string remark;

  Json toJsonData() const;  // without the remark
  // Both throw JsonError when something is missing.
  static Ref<AccountInfo> fromJsonData(const Json& json);
  static std::vector<Ref<AccountInfo>> ListFromJsonData(const Json& list);

  static inline const std::string ACOUNT_ID = "accountId", ID_TYPE = "idType",
                                  NICKNAME = "nickname", ICON = "icon", IN_GAME = "inGame",
                                  RANK_SCORE = "rankScore", RANK = "rank", REMARK = "remark",
                                  UNKNOWN = "unknown";
};

// What is shared, and with whom.
class ShareInfo : public Object {
 public:
  static void describe(Class<ShareInfo>& c);

  std::string shareScope, shareType, toUser, title, desc, image, text, link;
  std::vector<std::string> toUserList;
  std::string m3dshareThumb, m3dShareBitmap;
  int32_t shareChannel = 0;
  std::string shareCommunity, localImage;  // of the other kind of phone

  Json ToJsonData() const;

  static inline const std::string SCOPE_TOUSER = "SCOPE_TOUSER",
                                  SCOPE_MULTIUSER = "SCOPE_MULTIUSER",
                                  SCOPE_CIRCLE = "SCOPE_CIRCLE", TYPE_INVITE = "TYPE_INVITE",
                                  TYPE_IMAGE = "TYPE_IMAGE", TYPE_LINK = "TYPE_LINK",
                                  TYPE_VIDEO = "TYPE_VIDEO";
};

}  // namespace kvrn
