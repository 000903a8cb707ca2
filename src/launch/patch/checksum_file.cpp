/*
 * Turns a list of records into one byte stream and back. Both directions run the same template,
 * pass, which lays out the fixed frame and calls passRecord for each record. With a Writer, is()
 * appends a constant and value() appends a field; with a Reader, is() demands that constant and
 * value() fills the field. A step added or moved in pass or passRecord therefore changes writing
 * and reading together, and files written earlier no longer match. A mismatch ends in refuse,
 * which throws.
 */
#include "launch/patch/checksum_file.h"

#include <cstring>
#include <stdexcept>

namespace kvrn {

namespace {

// Writer and reader go through the same steps. `is` stands for what never changes: the reader
// insists on it, so it knows one kind of object and no other.

class Writer {
 public:
  template <class Number>
  void is(Number number) {
    value(number);
  }
  void is(std::string_view text) {
    size_t length = text.size();  // seven bits in a byte, the last ones first
    // The cast keeps the low seven bits, and bit 128 says that another byte follows. A length of
    // 300 gives 0xAC, then 300 >> 7 = 2 ends the loop and goes out as 0x02.
    for (; length > 127; length >>= 7) is(static_cast<uint8_t>(length | 128));
    is(static_cast<uint8_t>(length));
    put(text);
  }
  template <class Number>
  void value(const Number& number) {
    // Copies the number as it lies in memory, so its type decides the width: an enumerator of Kind
    // takes one byte, an int32_t four.
    put(ByteView(&number, sizeof(number)));
  }
  // Preferred to the template for a std::string, whose own bytes would hold a pointer instead of
  // the text.
  void value(const std::string& text) { is(std::string_view(text)); }
  void count(const std::vector<CheckSumData>& records) { is(static_cast<int32_t>(records.size())); }

  Bytes bytes;

 private:
  void put(ByteView content) { bytes.insert(bytes.end(), content.begin(), content.end()); }
};

class Reader {
 public:
  explicit Reader(ByteView content) : rest_(content) {}

  template <class Number>
  void is(Number expected) {
    Number number;
    value(number);
    if (number != expected) refuse();
  }
  void is(std::string_view expected) {
    std::string text;
    value(text);
    if (text != expected) refuse();
  }
  template <class Number>
  void value(Number& number) {
    std::memcpy(&number, take(sizeof(number)).data(), sizeof(number));
  }
  void value(std::string& text) {
    size_t length = 0;
    // Starts with the continuation bit set so that the first byte is read at all.
    uint8_t byte = 128;
    for (int shift = 0; byte & 128; shift += 7) {
      // Shifts 0 to 28 allow five bytes; a sixth is refused. 0xAC 0x02 gives 44 + (2 << 7) = 300.
      if (shift > 28) refuse();
      value(byte);
      length |= static_cast<size_t>(byte & 127) << shift;
    }
    text = ByteView(take(length)).text();
  }
  void count(std::vector<CheckSumData>& records) {
    int32_t count;
    value(count);
    // A later record with an empty name: 1 + 4 + 4 for kind and ids, 1 + 4 + 1 for the name, 4 + 8
    // + 8 + 4 + 4 for the numbers. With 100 bytes left, a count above 2 is refused before resize
    // can ask for huge memory.
    const size_t smallestRecord = 43;
    if (count < 0 || static_cast<size_t>(count) > rest_.size() / smallestRecord) refuse();
    records.resize(count);
  }

 private:
  [[noreturn]] void refuse() { throw std::runtime_error("this is no list of checksums"); }
  // Hands out a view, not a copy, so the content must outlive the reader. The size is checked
  // before rest_ moves on.
  std::span<const uint8_t> take(size_t size) {
    if (size > rest_.size()) refuse();
    auto taken = rest_.first(size);
    rest_ = rest_.subspan(size);
    return taken;
  }

  std::span<const uint8_t> rest_;
};

// The kinds of records in the stream, and those of members.
enum Kind : uint8_t {
  Header,
  ObjectOfKnownClass,
  ObjectWithClass = 5,
  Text,
  Array,
  Reference = 9,
  End = 11,
  Library
};
enum Member : uint8_t { Number, String, Object = 4 };
enum NumberType : uint8_t { Int32 = 8, Uint64 = 16 };

constexpr int32_t kList = 1, kLibrary = 2, kArray = 3, kFirstRecord = 4;
constexpr std::string_view kRecord = "Kvrn.Engine.CheckSumData";

template <class Stream, class Record>
void passRecord(Stream& stream, Record& record, int32_t index) {
  // Record 0 has id 4 and its name 5, record 1 has 6 and 7.
  const int32_t id = kFirstRecord + 2 * index;  // its name has the next one
  if (index == 0) {
    stream.is(ObjectWithClass);
    stream.is(id);
    stream.is(kRecord);
    stream.is(int32_t{6});
    for (const char* name :
         {"filename", "filesize", "checksum1", "checksum2", "version", "patchVersion"}) {
      // A bare const char* would match the number template, and the pointer would be written.
      stream.is(std::string_view(name));
    }
    for (Member kind : {String, Number, Number, Number, Number, Number}) stream.is(kind);
    // One type for each of the five numbers; the name, a String, has none.
    for (NumberType type : {Int32, Uint64, Uint64, Int32, Int32}) stream.is(type);
    stream.is(kLibrary);
  } else {
    stream.is(ObjectOfKnownClass);
    stream.is(id);
    // Refers to the first record, which alone carries the member names and types.
    stream.is(kFirstRecord);
  }
  stream.is(Text);
  stream.is(id + 1);
  stream.value(record.filename);
  stream.value(record.filesize);
  stream.value(record.checksum1);
  stream.value(record.checksum2);
  stream.value(record.version);
  stream.value(record.patchVersion);
}

template <class Stream, class Records>
void pass(Stream& stream, Records& records) {
  stream.is(Header);
  for (int32_t number : {kList, -1, 1, 0}) stream.is(number);
  stream.is(Library);
  stream.is(kLibrary);
  stream.is(std::string_view("Kvrn"));

  stream.is(ObjectWithClass);
  stream.is(kList);
  stream.is(std::string_view("List`1[[Kvrn.Engine.CheckSumData]]"));
  stream.is(int32_t{3});
  for (const char* name : {"_items", "_size", "_version"}) stream.is(std::string_view(name));
  for (Member kind : {Object, Number, Number}) stream.is(kind);
  stream.is(std::string_view("Kvrn.Engine.CheckSumData[]"));
  stream.is(kLibrary);
  for (NumberType type : {Int32, Int32}) stream.is(type);
  stream.is(kLibrary);
  stream.is(Reference);
  stream.is(kArray);
  // A Reader resizes the records here, so the array length and the loop below already work with
  // the right size.
  stream.count(records);
  stream.is(int32_t{0});

  stream.is(Array);
  stream.is(kArray);
  stream.is(uint8_t{0});  // of one dimension
  stream.is(int32_t{1});
  stream.is(static_cast<int32_t>(records.size()));
  stream.is(Object);
  stream.is(kRecord);
  stream.is(kLibrary);
  int32_t index = 0;
  for (auto& record : records) passRecord(stream, record, index++);
  stream.is(End);
}

}  // namespace

Bytes writeChecksumFile(const std::vector<CheckSumData>& records) {
  Writer writer;
  pass(writer, records);
  return std::move(writer.bytes);
}

std::vector<CheckSumData> readChecksumFile(ByteView content) {
  Reader reader(content);
  std::vector<CheckSumData> records;
  pass(reader, records);
  return records;
}

}  // namespace kvrn
