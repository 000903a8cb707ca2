/*
 * Answers lookups of one number or one text in a binary file of tables, by table, row key and byte
 * offset within the row. Both loaders keep the whole file in a DesignDataFile and index only where
 * the rows start; cells are decoded at each read, through accessors that check the file's bounds.
 * Init fetches the bytes and passes them to load, and until load has run, lookups find no rows.
 * The two loaders take the same path but expect different layouts, and each has its own index.
 */
#include "core/bin_design_data_loader.h"

#include <bit>

#include "core/helpers/buffer_rent_manager.h"
#include "core/logger.h"
#include "core/singleton.h"
#include "engine/content/plain_assets.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

constexpr char kPath[] = "Assets/Res/SyncLoad/data2.bytes";
constexpr char kOwner[] = "CBinDesignDataLoader";

// No secret: it only keeps the texts from being read at a glance.
constexpr uint8_t kKey[16] = {0x4B, 0x1D, 0xA7, 0x62, 0xF0, 0x39, 0x8E, 0x55,
                              0xC3, 0x0A, 0x76, 0xE9, 0x21, 0xBC, 0x94, 0x5F};

// Copies the bytes because an offset in the file needn't be aligned for T. The caller has to check
// the range first.
template <class T>
T readAt(const uint8_t* place) {
  // The bytes are taken in the order they lie in the file, which is right only on a little-endian
  // machine.
  static_assert(std::endian::native == std::endian::little);
  T value;
  std::memcpy(&value, place, sizeof(T));
  return value;
}

}  // namespace

// --- The file ---

bool DesignDataFile::contains(int64_t offset, int64_t length) const {
  auto size = static_cast<int64_t>(bytes_.size());
  // Subtracting from size can't overflow, while offset + length could. In a file of 100 bytes, 4
  // bytes at 96 fit, but at 97 they don't, since 4 > 100 - 97. The test offset <= size comes
  // first, so the difference isn't negative.
  return offset >= 0 && length >= 0 && offset <= size && length <= size - offset;
}

std::optional<int32_t> DesignDataFile::integer(int64_t offset) const {
  if (!contains(offset, 4)) return {};
  return readAt<int32_t>(&bytes_[offset]);
}

double DesignDataFile::number(int64_t offset) const {
  return contains(offset, 8) ? readAt<double>(&bytes_[offset]) : 0;
}

std::optional<std::string> DesignDataFile::text(int64_t offset, int64_t length) const {
  // Checked before the copy, so that a damaged length can't cause a huge allocation. A negative
  // length is refused by contains.
  if (!contains(offset, length) || length > BufferRentManager::MAX_SIZE) return {};
  std::string text(bytes_.begin() + offset, bytes_.begin() + offset + length);
  scramble(text, offset);
  return text;
}

void DesignDataFile::scramble(std::span<char> text, int64_t offset) {
  // The key index follows the position in the file, not in the text: a text at offset 18 starts
  // with key byte 2. The offset mustn't be negative, as the remainder would be negative too.
  for (char& c : text) c ^= kKey[offset++ % 16];
}

// --- The current form ---

CBinDesignDataLoaderV2* CBinDesignDataLoaderV2::Instance() {
  return Singleton<CBinDesignDataLoaderV2>::Instance();
}

std::optional<Bytes> CBinDesignDataLoaderV2::GetDesignDataBytes() {
  ResourceManager* resources = ResourceManager::Instance();
  D::Log("Begin load binary data");
  Ref<TextAsset> asset = resources->GetAssetSync<TextAsset>(kPath, kOwner);
  D::Log("End load binary data");
  std::optional<Bytes> bytes;
  // The bytes have to be taken before the asset is given back below.
  if (asset) bytes = asset->bytes;
  // Runs after a failed load too, with the same path and owner as the request.
  resources->DestroyOrCancelAsset(kPath, kOwner);
  if (!bytes) D::LogError("[Fatal] GetDesignDataBytes fail to load data2.bytes");
  return bytes;
}

void CBinDesignDataLoaderV2::Init() {
  auto bytes = GetDesignDataBytes();
  // load isn't reached here, so an index from an earlier call stays in use.
  if (!bytes || bytes->empty()) return D::LogError("Failed to load data2.bytes");
  load(std::move(*bytes));
}

void CBinDesignDataLoaderV2::load(Bytes bytes) {
  file_ = DesignDataFile(std::move(bytes));
  rows_.clear();
  // Drops the tables read so far, so that a damaged file leaves no partial index behind.
  auto damaged = [&] {
    rows_.clear();
    D::LogError("data2.bytes is damaged: a count reaches beyond the file");
  };

  int32_t tables = file_.integer(20).value_or(-1);
  // The directory starts at 24 with 12 bytes per table. For N = 2 its entries lie at 24 and 36,
  // the loop leaves place at 48, and after the 0 there the rows start at 52.
  int64_t place = 24;
  // The directory may list the tables in any order, but their rows lie in the order of the ids. So
  // all counts are gathered before the first row is read.
  std::unordered_map<int32_t, int32_t> rowCounts;
  for (int32_t i = 0; i < tables; ++i, place += 12) {
    auto id = file_.integer(place), rows = file_.integer(place + 4);
    if (!id || !rows) return damaged();
    rowCounts[*id] = *rows;
  }
  if (tables < 0) return damaged();

  place += 4;
  for (int32_t id = 1; id <= tables; ++id) {
    auto count = rowCounts.find(id);
    // A duplicate id ends here as well: with N entries and one id twice, one of 1 to N has to be
    // missing.
    if (count == rowCounts.end()) {
      rows_.clear();
      throw std::runtime_error("data2.bytes lacks table " + std::to_string(id));
    }
    if (count->second < 0) return damaged();
    auto& table = rows_[id];
    // A count that is too large stops at the first read beyond the file, so the index can't
    // outgrow what the file holds.
    for (int32_t i = 0; i < count->second; ++i, place += 8) {
      auto key = file_.integer(place), offset = file_.integer(place + 4);
      if (!key || !offset) return damaged();
      // The offset isn't checked yet; cell and the file's accessors do that at each read. Of two
      // rows with the same key, the later one counts.
      table[*key] = *offset;
    }
  }
}

std::optional<int64_t> CBinDesignDataLoaderV2::cell(int32_t tableId, int32_t keyId, int32_t offset,
                                                    int size) const {
  auto table = rows_.find(tableId);
  if (table == rows_.end()) {
    D::LogErrorFormat("Unable to find tableId: {0}", tableId);
    return {};
  }
  auto row = table->second.find(keyId);
  if (row == table->second.end()) {
    D::LogErrorFormat("Unable to find keyId: {0}", keyId);
    return {};
  }
  int32_t rowSize = file_.integer(row->second).value_or(0);
  // In 64 bits, so that a damaged row size can't wrap around. With a row size of 20, a double may
  // start at 12 at the latest. A size that can't be read counts as 0 and leaves room for no cell.
  if (offset < 0 || offset > int64_t{rowSize} - size) {
    D::LogErrorFormat("Invalid {0} {1}", offset, rowSize);
    return {};
  }
  // The 4 bytes of the row's size come first: offset 16 in a row at 1000 is place 1020.
  return int64_t{row->second} + 4 + offset;
}

double CBinDesignDataLoaderV2::ReadDataNumber(int32_t tableId, int32_t keyId,
                                              int32_t offset) const {
  auto place = cell(tableId, keyId, offset, 8);
  return place ? file_.number(*place) : 0;
}

std::optional<std::string> CBinDesignDataLoaderV2::ReadDataString(int32_t tableId, int32_t keyId,
                                                                  int32_t offset) const {
  auto place = cell(tableId, keyId, offset, 4);
  if (!place) return {};
  int32_t reference = file_.integer(*place).value_or(0);
  // 0 stands for a cell without text, which is no error and isn't logged.
  if (reference == 0) return {};
  // An unreadable length becomes -1, which text refuses, so it's logged below like any other bad
  // one.
  int32_t length = file_.integer(reference).value_or(-1);
  auto text = file_.text(int64_t{reference} + 4, length);
  if (!text) D::LogErrorFormat("Invalid {0} {1}", reference, length);
  return text;
}

// --- The older form ---

CBinDesignDataLoader* CBinDesignDataLoader::GetInstance() {
  return Singleton<CBinDesignDataLoader>::Instance();
}

void CBinDesignDataLoader::Init() {
  auto bytes = CBinDesignDataLoaderV2::GetDesignDataBytes();
  if (!bytes || bytes->empty()) return D::LogError("Failed to load data2.bytes");
  load(std::move(*bytes));
}

void CBinDesignDataLoader::load(Bytes bytes) {
  file_ = DesignDataFile(std::move(bytes));
  rows_.clear();
  int32_t count = file_.integer(0).value_or(-1);
  // The rows take 8 bytes each from 4 on, and a 0 follows them. With 3 rows the 0 is at 28 and
  // this offset at 32. Both text fields have to be set before the loop, which reads the row names
  // through text.
  texts_ = file_.integer(8 + 8 * int64_t{count}).value_or(0);
  textCount_ = file_.integer(texts_).value_or(0);
  if (count < 0 || texts_ <= 0) {
    return D::LogError("data2.bytes is damaged: a count reaches beyond the file");
  }

  // texts_ > 0 means that the word behind all the rows could be read. So each row lies within the
  // file, and the results of integer can be used unchecked here.
  for (int64_t place = 4, end = 4 + 8 * int64_t{count}; place < end; place += 8) {
    std::string name = text(*file_.integer(place)).value_or("");
    size_t at = name.find('@');
    // Names without '@' or without a usable number after it are left out of the index, though the
    // count logged below includes them.
    if (at == std::string::npos) continue;
    // "Item@1001" becomes key 1001 of table "Item". The first '@' divides the name.
    auto key = parseInteger<int64_t>(std::string_view(name).substr(at + 1));
    if (key) rows_[name.substr(0, at)][*key] = *file_.integer(place + 4);
  }
  D::Log("Init for BinDesignData: Succeeded, all table row count is: " + std::to_string(count) +
         ", string table count is: " + std::to_string(textCount_));
  D::Log("End reorganize binary data!");
}

std::optional<std::string> CBinDesignDataLoader::text(int32_t id) const {
  if (id < 1 || id > textCount_) return {};
  // The count takes the first 4 bytes, so the offset of text 1 is at texts_ + 4. A text ends where
  // the next one starts, which is why the last one needs one more offset.
  int64_t place = texts_ + 4 * int64_t{id};
  auto start = file_.integer(place), end = file_.integer(place + 4);
  if (!start || !end) return {};
  // Offsets in the wrong order give a negative length, which the file refuses.
  return file_.text(*start, int64_t{*end} - *start);
}

std::optional<int64_t> CBinDesignDataLoader::row(const std::string& table, int64_t key) const {
  auto rows = rows_.find(table);
  if (rows == rows_.end()) return {};
  auto found = rows->second.find(key);
  if (found == rows->second.end()) return {};
  return found->second;
}

double CBinDesignDataLoader::ReadDataNumber(const std::string& table, int64_t key, int32_t offset,
                                            int32_t type) const {
  if (type != 0) {
    D::LogErrorFormat("ReadDataNumber invalid {0}", type);
    return 0;
  }
  auto place = row(table, key);
  return place ? file_.number(*place + offset) : 0;
}

std::optional<std::string> CBinDesignDataLoader::ReadDataString(const std::string& table,
                                                                int64_t key, int32_t offset,
                                                                int32_t type) const {
  if (type != 1) {
    D::LogErrorFormat("ReadDataString invalid {0}", type);
    return {};
  }
  auto place = row(table, key);
  if (!place) return {};
  int32_t id = file_.integer(*place + offset).value_or(0);
  // Id 0 means no text and stays silent; other ids out of range are logged with their row.
  if (id == 0) return {};
  if (id < 0 || id > textCount_) {
    D::LogFormat(
        "Try to read a string from BinDesignData: [{0}, {1}], but sid is out of string table "
        "range: {2}[1, {3}]",
        table, key, id, textCount_);
    return {};
  }
  return text(id);
}

void CBinDesignDataLoaderV2::describe(Class<CBinDesignDataLoaderV2>& c) {
  using L = CBinDesignDataLoaderV2;
  c.name("CBinDesignDataLoaderV2").base<Object>();
  c.property<&L::Instance>();
  // load isn't listed, so by name the tables can be filled only through Init.
  c.methods<&L::Init, &L::ReadDataNumber, &L::ReadDataString, &L::GetDesignDataBytes>();
}

void CBinDesignDataLoader::describe(Class<CBinDesignDataLoader>& c) {
  using L = CBinDesignDataLoader;
  c.name("CBinDesignDataLoader").base<Object>();
  c.methods<&L::GetInstance, &L::Init, &L::ReadDataNumber, &L::ReadDataString>();
}

}  // namespace kvrn
