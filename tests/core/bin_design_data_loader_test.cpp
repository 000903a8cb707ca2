/*
 * Builds design data files byte by byte and reads single cells back, by table, row key and the
 * place of the cell within its row. The newer form finds tables and rows by number, the older one
 * by a text that joins both. Loading comes first, either straight from bytes or through the
 * resource manager, and reads then answer with a neutral value and a log entry when something is
 * missing. Damaged files are loaded too, to show that no offset in them is followed blindly.
 */
#include "core/bin_design_data_loader.h"

#include <gtest/gtest.h>

#include "core/script/lua_host_manager.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"
#include "support/captured_log.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

struct Writer {
  template <class T>
  Writer& add(T value) {
    auto* bytes = reinterpret_cast<const uint8_t*>(&value);
    file.insert(file.end(), bytes, bytes + sizeof(T));
    return *this;
  }
  Writer& add(std::initializer_list<int32_t> values) {
    for (int32_t value : values) add(value);
    return *this;
  }
  Writer& addText(std::string text) {
    // The scrambling depends on the place of the text in the file, so a text must be added exactly
    // where it will be read. The size before the insertion is that place.
    DesignDataFile::scramble(text, file.size());
    file.insert(file.end(), text.begin(), text.end());
    return *this;
  }
  Bytes file;
};

// Table 2 comes first in the index, table 1 has two rows.
Bytes currentForm() {
  Writer writer;
  // The sixth number, at 20, is the count of tables.
  writer.add({0, 0, 0, 0, 0, 2});
  writer.add({2, 1, 0, 1, 2, 0, 0});
  // Pairs of a row's key and its place. Those of table 1 come first, although the index names
  // table 2 first. Rows 10 and 11 share the data at 76.
  writer.add({10, 76, 11, 76, 7, 92});
  // The 12 is the size of the row's cells in bytes: 4 for the place of a text and 8 for a number.
  writer.add({12, 112}).add(2.5);         // at 76: a text and a number
  writer.add({16, 0, 123, 1 << 30, -8});  // at 92: no text, and three that don't exist
  // The length counts bytes, not letters: the five letters take six bytes in UTF-8. The file ends
  // at 122.
  writer.add(6).addText("K\xC3\xB6nig");  // at 112
  return writer.file;
}

struct DesignData : testing::Test {
  CapturedLog log;
  Ref<CBinDesignDataLoaderV2> made = make<CBinDesignDataLoaderV2>();
  CBinDesignDataLoaderV2& tables = *made;
};

TEST_F(DesignData, CellsAreReadByTheirPlace) {
  tables.load(currentForm());
  EXPECT_EQ(tables.ReadDataString(1, 10, 0), "K\xC3\xB6nig");
  EXPECT_EQ(tables.ReadDataNumber(1, 11, 4), 2.5);
  // A place of 0 means that there is no text, which is no error and is not logged.
  EXPECT_EQ(tables.ReadDataString(2, 7, 0), std::nullopt);
  EXPECT_TRUE(log.take().empty());

  // A number takes 8 bytes, so from 5 it would end at 13, one byte past the row's 12. The text at
  // 9 fails in the same way with its 4 bytes, while the number at 4 just fits.
  EXPECT_EQ(tables.ReadDataNumber(1, 10, 5), 0);
  log.expect("Error: Invalid 5 12");
  EXPECT_EQ(tables.ReadDataNumber(1, 10, -1), 0);
  log.expect("Error: Invalid -1 12");
  EXPECT_EQ(tables.ReadDataString(1, 10, 9), std::nullopt);
  log.expect("Error: Invalid 9 12");
  EXPECT_EQ(tables.ReadDataNumber(3, 1, 0), 0);
  log.expect("Error: Unable to find tableId: 3");
  EXPECT_EQ(tables.ReadDataString(1, 1, 0), std::nullopt);
  log.expect("Error: Unable to find keyId: 1");
}

TEST_F(DesignData, NothingInADamagedFileIsTrusted) {
  tables.load(currentForm());
  // These cells hold 123, just past the file's end at 122, then a place far beyond it, and a
  // negative one.
  for (int offset : {4, 8, 12}) {
    EXPECT_EQ(tables.ReadDataString(2, 7, offset), std::nullopt);
    log.expect("Error: Invalid ");
  }

  const Bytes whole = currentForm();
  // Cuts the file off at every length. Loading has to cope without throwing, and the reads may
  // return anything as long as they stay within the bytes.
  for (size_t size = 0; size < whole.size(); ++size) {
    tables.load(Bytes(whole.begin(), whole.begin() + size));
    tables.ReadDataNumber(1, 10, 4);
    tables.ReadDataString(1, 10, 0);
  }
  // Spoils one byte at a time, from the count of tables on. Loading may refuse such a file, but
  // reading afterwards must still work.
  for (size_t place = 20; place < whole.size(); ++place) {
    for (uint8_t value : {0x7F, 0xFF}) {
      Bytes damaged = whole;
      damaged[place] = value;
      try {
        tables.load(damaged);
      } catch (const std::runtime_error&) {
      }
      for (int key : {10, 11, 7}) {
        tables.ReadDataNumber(1, key, 4);
        tables.ReadDataString(1, key, 0);
      }
    }
  }
  log.take();

  Bytes twice = whole;
  // Byte 24 is the lowest one of the first table's number. It turns table 2 into a second table 1,
  // which is refused.
  twice[24] = 1;
  EXPECT_THROW(tables.load(twice), std::runtime_error);
}

TEST_F(DesignData, WithoutTheFileNothingIsKnown) {
  ResourceManager::Instance()->Initialize(true);
  ResourceManagerAssetBundle::Instance().Initialize(
      *make<BundleManifest>(), std::make_shared<AssetBundleRoute>(*make<AssetBundleRouteData>()));
  // The manifest is empty, so the file can't be found. The failure is logged at three levels, and
  // the loader stays usable but empty.
  tables.Init();
  log.expect("Error: GetAssetSync asset == null, path: assets/res/syncload/data2.bytes");
  log.expect("Error: [Fatal] GetDesignDataBytes fail to load data2.bytes");
  log.expect("Error: Failed to load data2.bytes");
  EXPECT_EQ(tables.ReadDataNumber(1, 1, 0), 0);
  log.expect("Unable to find tableId: 1");
}

// What a game's scripts do when its content has the file.
TEST(DesignDataOfAGame, IsReadByItsScripts) {
  CapturedLog log;
  const std::string folder = folders.streamingAssets = temporaryFolder();
  replaceFile(folder + "/data2.bytes", currentForm());
  const std::string name = "assets/res/syncload/data2.bytes";
  const Json list{
      {name + ".assetbundle", {{"assets", {{{"name", name}, {"file", folder + "/data2.bytes"}}}}}}};
  // The content has to be packed before the managers are set up and the scripts ask for it.
  packBundles(list, "", folder + "/assetbundles");
  ResourceManager::Instance()->Initialize(true);
  ResourceManagerAssetBundle::Instance().Initialize(
      *make<BundleManifest>(), std::make_shared<AssetBundleRoute>(*make<AssetBundleRouteData>()));
  LuaHostManager::CreateLuaEnv();
  EXPECT_EQ(LuaHostManager::m_LuaEnv->run(R"(
      CBinDesignDataLoaderV2.Instance:Init()
      return GameMain.bdd_readNumber(1, 11, 4), GameMain.bdd_readString(1, 10, 0))",
                                          "test"),
            (std::vector<Value>{2.5, "K\xC3\xB6nig"}));
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(DesignData, TheOlderFormNamesItsRows) {
  Writer writer;
  // Two rows, named by texts 1 and 2, both with their cells at 28; the last number is the place of
  // the text list.
  writer.add({2, 1, 28, 2, 28, 0, 44});
  writer.add({3, 9}).add(2.5);      // at 28: the texts 3 and 9, and a number
  // Three texts need four places, since each one ends where the next begins: the first runs from
  // 64 to 72.
  writer.add({3, 64, 72, 76, 80});  // at 44: the places of three texts
  writer.addText("Card@-42").addText("none").addText("Ace!");
  auto made = make<CBinDesignDataLoader>();
  CBinDesignDataLoader& loader = *made;
  loader.load(writer.file);
  log.expect("Log: ");
  log.take();
  // The cell at 0 holds 3, and texts are counted from 1, so it is "Ace!". The cell at 4 holds 9,
  // which is outside 1 to 3.
  EXPECT_EQ(loader.ReadDataString("Card", -42, 0, 1), "Ace!");
  EXPECT_EQ(loader.ReadDataString("Card", -42, 4, 1), std::nullopt);
  log.expect("[Card, -42], but sid is out of string table range: 9[1, 3]");
  EXPECT_EQ(loader.ReadDataNumber("Card", -42, 8, 0), 2.5);
  EXPECT_EQ(loader.ReadDataNumber("Card", 1, 0, 0), 0);
  // This text has no @ and a number behind it, so it names no row.
  EXPECT_EQ(loader.ReadDataString("none", 0, 0, 1), std::nullopt);
  // The last argument tells the kind of the cell, 0 for a number and 1 for a text; a number can't
  // be read as a text cell.
  EXPECT_EQ(loader.ReadDataNumber("Card", -42, 0, 1), 0);
  log.expect("Error: ReadDataNumber invalid 1");
}

}  // namespace
}  // namespace kvrn
