// The list that an update leaves beside its files: a stream of objects in the format MS-NRBF.
#pragma once

#include "launch/patch/checksum_list.h"

namespace kvrn {

Bytes writeChecksumFile(const std::vector<CheckSumData>& records);
// Throws for everything that writeChecksumFile doesn't write.
std::vector<CheckSumData> readChecksumFile(ByteView content);

}  // namespace kvrn
