// A head from a stranger costs what its file and its pixels may cost, whatever the file asks for.
#include <dlfcn.h>
#include <zlib.h>

#include <random>

#include "http_fixture.h"
#include "net/http/web_texture_loader.h"
#include "net/http/web_texture_manager.h"
#include "support/allocations.h"
#include "support/picture_files.h"
#include "support/rounds.h"
#include "support/screen.h"

// Counts for the whole process and not for one picture, so costOf() sets it to 0 first. It is
// atomic because pictures may be unpacked on several threads.
static std::atomic<int64_t> unpackedBytes{0};

// The one that all libraries call.
extern "C" int inflate(z_stream* stream, int flush) {
  // This definition is found before that of zlib, and RTLD_NEXT looks behind it for the real one.
  static const auto real = reinterpret_cast<int (*)(z_stream*, int)>(dlsym(RTLD_NEXT, "inflate"));
  // One stream is unpacked in many calls and total_out keeps growing, so the difference is what
  // this call gave.
  const uLong before = stream->total_out;
  const int result = real(stream, flush);
  unpackedBytes += static_cast<int64_t>(stream->total_out - before);
  return result;
}

namespace kvrn {
namespace {

// What unpacks to that many megabytes: of text, or of pixels that are all as those before them.
Bytes packedMegabytes(int count) {
  // A megabyte of equal bytes packs to about a thousandth, so 4 KiB hold it in one go.
  Bytes ones(1 << 20, 1), block(1 << 12);
  z_stream stream{};
  deflateInit(&stream, Z_BEST_COMPRESSION);
  stream.next_in = ones.data();
  stream.avail_in = static_cast<unsigned>(ones.size());
  stream.next_out = block.data();
  stream.avail_out = static_cast<unsigned>(block.size());
  // A full flush ends at a whole byte and forgets what came before, so the block can be repeated
  // without packing it again.
  deflate(&stream, Z_FULL_FLUSH);
  block.resize(stream.total_out);
  deflateEnd(&stream);
  // Behind its two first bytes, the block needs nothing of what was before it.
  Bytes all(block.begin(), block.begin() + 2);
  const uLong onesSum = adler32(1, ones.data(), 1 << 20);
  uLong sum = 1;
  for (int i = 0; i < count; ++i) {
    all.insert(all.end(), block.begin() + 2, block.end());
    // The checksum of the whole is put together from that of one megabyte, so nothing large is
    // ever held here.
    sum = adler32_combine(sum, onesSum, 1 << 20);
  }
  // An empty last block ends the stream, and the checksum follows with its highest byte first.
  all.insert(all.end(), {3, 0});
  for (int bits : {24, 16, 8, 0}) all.push_back(static_cast<uint8_t>(sum >> bits));
  return all;
}

// Makes PNG and JPEG files that are mostly valid but as costly as their format allows. The seed is
// the one source of chance, so the seed named by a failed round brings its head back.
class Stranger {
 public:
  explicit Stranger(int seed) : random_(seed) {}

  Bytes makeHead() {
    Bytes file = below(2) ? makePng() : makeJpeg();
    if (below(3) == 0) damage(file);
    return file;
  }

 private:
  int below(int end) { return static_cast<int>(random_() % end); }
  Bytes noise(int size) {
    Bytes bytes(size);
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(random_());
    return bytes;
  }

  Bytes makePng() {
    // The colour types of PNG with their samples for each pixel and the depths they allow. The
    // depth starts at the least and doubles by the toss of a coin, so a palette may get 1, 2, 4 or
    // 8 bits.
    const struct {
      uint8_t type, colors, leastBits, mostBits;
    } kinds[] = {{0, 1, 1, 16}, {2, 3, 8, 16}, {3, 1, 1, 8}, {4, 2, 8, 16}, {6, 4, 8, 16}};
    const auto& kind = kinds[below(5)];
    uint8_t bits = kind.leastBits;
    while (bits < kind.mostBits && below(2)) bits *= 2;
    const int width = 1 + below(1000), height = 1 + below(1000);
    auto low = [](int number) { return static_cast<uint8_t>(number); };
    // Width and height take four bytes each, highest first: 1000 is 0, 0, 3, 232. Then come depth,
    // colour type, packing, filter and whether the rows are interlaced.
    std::vector<std::pair<std::string, Bytes>> chunks{
        {"IHDR",
         {0, 0, low(width >> 8), low(width), 0, 0, low(height >> 8), low(height), bits, kind.type,
          0, 0, low(below(2))}}};

    // Notes for other programs: name, what they are like, text.
    const std::pair<const char*, Bytes> notes[] = {{"zTXt", {'a', 0, 0}},
                                                   {"iTXt", {'a', 0, 1, 0, 0, 0}},
                                                   {"iCCP", {'a', 0, 0}},
                                                   {"tEXt", {'a', 0}}};
    auto [name, note] = notes[below(4)];
    const Bytes text = below(2) ? packedMegabytes(1 + below(7)) : noise(below(100));
    note.insert(note.end(), text.begin(), text.end());
    // The header stays first, and up to 99 copies of one note follow it. At least half of the
    // pictures get none.
    chunks.resize(1 + below(2) * below(100), {name, note});

    // Three bytes for each colour the depth can name: 8 bits make 768.
    if (kind.type == 3) chunks.emplace_back("PLTE", noise(3 << bits));
    if (kind.type < 4 && below(2)) chunks.emplace_back("tRNS", noise(2 * kind.colors));
    // Interlaced rows need some more, and an endless picture has far more.
    const size_t row = size_t(width) * kind.colors * bits / 8 + 2;
    const Bytes pixels = below(4) ? packed(Bytes(row * (height + 20))) : packedMegabytes(300);
    // Either one piece or many of at most 20 bytes, so that the chunks themselves become a burden.
    const size_t part = below(2) ? pixels.size() : 1 + below(20);
    for (size_t begin = 0; begin < pixels.size(); begin += part) {
      const size_t size = std::min(part, pixels.size() - begin);
      chunks.emplace_back("IDAT", ByteView(&pixels[begin], size).copy());
    }
    chunks.emplace_back("IEND", Bytes());
    return pngOf(chunks);
  }

  Bytes makeJpeg() {
    const int colors = std::array{1, 3, 4}[below(3)];
    // All colours at first, and then the details of one.
    const jpeg_scan_info scans[] = {
        {colors, {0, 1, 2, 3}, 0, 0, 0, 0}, {1, {0}, 1, 63, 0, 1}, {1, {0}, 1, 63, 1, 0}};
    Bytes file = jpegOf(1 + below(1000), 1 + below(1000), noise(colors), [&](auto& info) {
      info.arith_code = below(2);
      info.restart_interval = below(4) ? 0 : below(100);
      info.comp_info[0].h_samp_factor = 1 + below(2);
      info.comp_info[0].v_samp_factor = 1 + below(2);
      info.scan_info = scans;
      // Two times in five all three scans, two times in five two, and else the first alone.
      info.num_scans = 3 - below(5) / 2;
    });
    // The last scan again and again, with other details.
    constexpr uint8_t start[] = {0xFF, 0xDA}, end[] = {0xFF, 0xD9};
    // The last scan header is copied without its data. Its length counts its own two bytes but not
    // the marker, hence the 2 in front.
    const auto last = std::find_end(file.begin(), file.end(), start, start + 2);
    Bytes scan(last, last + 2 + last[2] * 256 + last[3]);
    const Bytes details = noise(below(12));
    scan.insert(scan.end(), details.begin(), details.end());
    // The end marker makes room for the copies, up to 117 of them, and is put back behind them.
    file.resize(file.size() - 2);
    for (int i = below(4) * below(40); i > 0; --i)
      file.insert(file.end(), scan.begin(), scan.end());
    file.insert(file.end(), end, end + 2);
    // Notes for other programs.
    const int length = 2 + below(1000);
    // The length includes its own two bytes but not the marker, so the note is two bytes longer.
    // The markers run from 0xE1 to 0xEF, and the copies go right behind the two bytes that begin
    // the file.
    Bytes note = noise(2 + length);
    note[0] = 0xFF;
    note[1] = static_cast<uint8_t>(0xE1 + below(15));
    note[2] = static_cast<uint8_t>(length >> 8);
    note[3] = static_cast<uint8_t>(length);
    for (int i = below(4) ? 0 : below(100); i > 0; --i) {
      file.insert(file.begin() + 2, note.begin(), note.end());
    }
    return file;
  }

  // Changes up to four bytes. One time in eight the file is first cut behind the chosen place, but
  // at least one byte is always left.
  void damage(Bytes& file) {
    for (int i = below(5); i > 0; --i) {
      const size_t place = random_() % file.size();
      if (!below(8)) file.resize(place + 1);
      file[place % file.size()] = static_cast<uint8_t>(random_());
    }
  }

  std::mt19937 random_;
};

struct StrangeHeads : HttpTest {
  // The most memory held at one time, the bytes that zlib gave out, and the last texture that
  // arrived.
  struct Cost {
    int64_t held, unpacked;
    Ref<Texture2D> texture;
  };
  // Of a head that comes as others see it, or of several at once.
  Cost costOf(const Bytes& file, int count = 1) {
    Cost cost{};
    unpackedBytes = 0;
    cost.held = mostBytesDuring([&] {
      int arrived = 0;
      for (int i = 0; i < count; ++i) {
        // Each head gets an address of its own, so none is answered by one from before. The last
        // argument below alternates from head to head.
        const std::string path = "/" + std::to_string(++heads_);
        server.answer("GET", path, std::string(ByteView(file).text()));
        WebTextureManager::Instance()
            ->GetWWWTexture(server.address(path), "hall", heads_ % 2)
            ->OnPromiseEvent(
                [&](const Ref<Texture>& texture) {
                  cost.texture = cast<Texture2D>(texture.get());
                  ++arrived;
                },
                [&](const Failure&) { ++arrived; });
      }
      EXPECT_TRUE(clock.stepUntil([&] { return arrived == count; }));
    });
    cost.unpacked = unpackedBytes;
    return cost;
  }
  // Lets go of the head that was asked for last. Of several at once, the others stay.
  void forget() {
    const std::string path = "/" + std::to_string(heads_);
    WebTextureManager::Instance()->DestroyWWWTexture(server.address(path), "hall", true);
  }

  int heads_ = 0;
};

TEST_F(StrangeHeads, CostWhatTheirPixelsMayCost) {
  constexpr int kSide = 1000;
  // The measure for the rest: a plain picture of the largest size an undamaged head can have.
  const Cost plain =
      costOf(encodePng({kSide, kSide, PixelFormat::Argb32, Bytes(4 * kSide * kSide)}));
  for (int seed = 1; seed <= rounds(100); ++seed) {
    const Bytes file = Stranger(seed).makeHead();
    SCOPED_TRACE("seed " + std::to_string(seed) + (file[0] == 0xFF ? ", JPEG" : ", PNG"));
    const int64_t length = std::ssize(file);
    int64_t pixels = kSide * kSide;
    // Damage may have made it larger.
    decodePicture(file, [&](int64_t count) {
      if (count <= 16'000'000) pixels = std::max(pixels, count);
      return false;
    });
    // A head of up to 999,999 pixels is measured as the full million and may cost as much as two
    // plain ones; 5.5 million pixels make it six.
    const int64_t plainOnes = 1 + pixels / (kSide * kSide);
    const Cost cost = costOf(file);
    EXPECT_LT(cost.held, 8 * length + 2 * plainOnes * plain.held);
    // The length of the file doesn't count here: a few hundred kilobytes can stand for 300 MiB,
    // and the reader must stop long before that.
    EXPECT_LT(cost.unpacked, plainOnes * plain.unpacked);
    // Where the library goes on without taking from the file, it paints what nobody has told.
    if (cost.texture && file[0] == 0xFF) {
      // Invented details would show as noise, which packs badly. A picture of 1000 by 1000 may
      // take 25,000 bytes beyond eight times its file.
      const auto& shown = cost.texture->picture();
      EXPECT_LT(std::ssize(encodeJpeg(shown, 90)), 8 * length + shown.width * shown.height / 40);
    }
    // Otherwise the heads of earlier rounds would pile up in memory.
    forget();
  }
}

TEST_F(StrangeHeads, DontAddUpWhileTheyAreRead) {
  Bytes photo = jpegOf(4000, 4000, {1, 2, 3}, [](auto& info) { jpeg_simple_progression(&info); });
  photo.resize(photo.size() - 10);  // so that nothing is left of it, which would count as well
  // Four read side by side would hold about four times as much as one, so they have to take turns.
  EXPECT_LT(costOf(photo, 4).held, 2 * costOf(photo).held);
}

TEST_F(StrangeHeads, OfTheDeviceDontWaitInMemory) {
  constexpr int kCount = 32, kLength = 5 << 20;
  Bytes photo = jpegOf(2100, 2100, {1, 2, 3});
  // The picture itself is small, and the rest is padding behind its end. So the files weigh far
  // more than the reading: 32 of 5 MiB are 160 MiB, and half of that is the limit.
  photo.resize(kLength);
  const int64_t held = mostBytesDuring([&] {
    bool isShown = false;
    for (int i = 0; i < kCount; ++i) {
      const std::string url = server.address("/" + std::to_string(i));
      auto& loader = *AssetWebRequestDiskCacheTextureLoader::Instance();
      // The files are put where the loader looks for them, so no server is needed.
      loader.SaveSafeByteToDisk(loader.GetLocalFilePath(url), photo);
      WebTextureManager::Instance()->GetWWWTexture(url, "hall", true)->OnPromiseEvent([&] {
        isShown = true;
      });
    }
    // The first one shown is enough. At that moment others are still waiting, and their files must
    // not be in memory yet.
    EXPECT_TRUE(clock.stepUntil([&] { return isShown; }));
  });
  EXPECT_LT(held, kCount * kLength / 2);
}

// A hall full of them would take twice the memory.
TEST_F(StrangeHeads, AreOnTheGraphicsCardAloneOnceTheyAreShown) {
  Screen screen(10, 10);
  const Ref<Texture2D> head = costOf(jpegOf(1000, 1000, {1, 2, 3})).texture;
  ASSERT_TRUE(head);
  head->prepareToShow();
  // Asking for the pixels now has to bring them back, at least 3 bytes for each of the million.
  // Had they stayed in memory, hardly anything would be allocated.
  EXPECT_GT(mostBytesDuring([&] { head->picture(); }), 3'000'000) << "it was still here";
}

}  // namespace
}  // namespace kvrn
