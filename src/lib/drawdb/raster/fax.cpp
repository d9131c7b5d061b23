/*
 * Turns fax codes into rows of black and white pixels and back. Decoding takes codes from a
 * BitReader, notes the colour changes in a Row and paints them into the image; encoding finds the
 * changes in the pixels and puts codes into a BitWriter. T.6 tells a row by its differences from
 * the one above, so two rows are swapped after each step and the first is compared with a white
 * one. T.4 rows are read here as plain runs, which lets decoding resume at the next end-of-line
 * mark after a fault.
 */
#include "lib/drawdb/raster/fax.h"

#include <bit>

#include "lib/drawdb/raster/fax_codes.h"

namespace drawdb {

namespace {

// ---- bits ----

class BitReader {
 public:
  explicit BitReader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

  // Four bytes are loaded and up to 7 bits shifted out, so count may be 1 to 25. At position 10
  // the window starts at byte 1 and loses 2 bits.
  std::uint32_t Next(int count) const {  // without taking them; behind the end there are zeros
    const std::size_t first = position_ / 8;
    std::uint32_t word = 0;
    for (std::size_t i = first; i < first + 4; ++i) word = word << 8 | (i < bytes_.size() ? bytes_[i] : 0);
    return word << (position_ % 8) >> (32 - count);
  }
  void Skip(int count) { position_ += static_cast<std::size_t>(count); }
  bool IsAtEnd() const { return position_ >= 8 * bytes_.size(); }

  // The table is indexed by as many bits as the longest code has, but just the length of the code
  // found is skipped.
  template <std::size_t N>
  int Take(const FaxCodes<N>& codes) {  // -1 and nothing taken when no code stands here
    const int code = codes.found[Next(kLongestFaxCode)];
    if (code >= 0) Skip(codes.codes[static_cast<std::size_t>(code)].length);
    return code;
  }

  int TakeRun(bool black) {  // -1 when there is none
    int run = 0;
    for (;;) {
      const int code = Take(black ? kBlackRuns : kWhiteRuns);
      if (code < 0) return -1;
      // The cap keeps a long chain of long runs from overflowing int.
      run = std::min(run + RunOf(code), 1 << 30);
      if (code < kFirstLongRun) return run;
    }
  }

 private:
  std::span<const std::uint8_t> bytes_;
  std::size_t position_ = 0;
};

class BitWriter {
 public:
  // Appends the code below the waiting bits and writes out whole bytes from the top. With 3 bits
  // waiting, a code of 7 makes 10: one byte goes out and 2 bits wait. Bits already written may
  // stay in the word, as the cast to char cuts them off.
  void Put(FaxCode code) {
    word_ = word_ << code.length | code.bits;
    count_ += code.length;
    for (; count_ >= 8; count_ -= 8) bytes_ += static_cast<char>(word_ >> (count_ - 8));
  }
  template <std::size_t N>
  void Put(const FaxCodes<N>& codes, int code) {
    Put(codes.codes[static_cast<std::size_t>(code)]);
  }
  // A run of 200 becomes the long code for 192, at kFirstLongRun + 2, and the short code for 8.
  // The short code is put even for 0, because TakeRun reads on until it meets one.
  void PutRun(int run, bool black) {
    const auto& codes = black ? kBlackRuns : kWhiteRuns;
    for (; run >= kLongestRun + 64; run -= kLongestRun) Put(codes, static_cast<int>(codes.codes.size()) - 1);
    if (run >= 64) Put(codes, kFirstLongRun + run / 64 - 1);
    Put(codes, run % 64);
  }
  std::string Finish() {
    // Zeros fill up the last byte.
    if (count_ > 0) bytes_ += static_cast<char>(word_ << (8 - count_));
    return std::move(bytes_);
  }

 private:
  std::string bytes_;
  std::uint64_t word_ = 0;
  int count_ = 0;  // bits that are not yet in the bytes
};

// ---- rows ----

// Where the colour changes in a row that begins white; the first may be at 0.
class Row {
 public:
  explicit Row(int width) : width_(width) { Close(); }

  void Clear() { changes_.clear(); }
  // Places must not decrease. White 10, black 0, white 5 would change twice at 10; dropping both
  // joins the white runs and keeps the colour right.
  void Change(int x) {
    if (!changes_.empty() && changes_.back() == x) return changes_.pop_back();  // the run between had no pixels
    changes_.push_back(x);
  }
  // Four are enough: RowAbove stops at the second of them at the latest and Second() looks one
  // further. An even number also leaves IsBlack unchanged.
  void Close() { changes_.insert(changes_.end(), 4, width_); }  // so that one need not look for the end
  bool IsBlack() const { return changes_.size() % 2 != 0; }
  int operator[](std::size_t i) const { return changes_[i]; }
  int Width() const { return width_; }

 private:
  int width_;
  std::vector<int> changes_;
};

// Follows the coded row along the one above it.
class RowAbove {
 public:
  explicit RowAbove(const Row& row) : row_(row) {}

  // To the next change right of `x` that leads away from this colour.
  void Follow(int x, bool black) {
    // Even indices lead from white to black, odd ones back. It steps back because the earlier
    // change may still lie to the right: with changes above at 9 and 10, a row that turned black
    // at 8 needs the one at 9.
    if ((next_ % 2 != 0) != black) next_ = next_ > 0 ? next_ - 1 : 1;
    while (row_[next_] <= x && row_[next_] < row_.Width()) next_ += 2;
  }
  int Next() const { return row_[next_]; }
  int Second() const { return row_[next_ + 1]; }

 private:
  const Row& row_;
  std::size_t next_ = 0;
};

// Blackens from `from` up to but not including `to`, the highest bit being the leftmost pixel.
// From 3 to 13 the head is 0x1F in byte 0 and the tail 0xF8 in byte 1. Bits are only set, so white
// must be there beforehand.
void Blacken(std::uint8_t* row, int from, int to) {
  if (from >= to) return;
  const int first = from / 8;
  const int last = (to - 1) / 8;
  const auto head = static_cast<std::uint8_t>(0xFF >> (from % 8));
  const auto tail = static_cast<std::uint8_t>(0xFF << (7 - (to - 1) % 8));
  if (first == last) {
    row[first] |= head & tail;
    return;
  }
  row[first] |= head;
  std::fill(row + first + 1, row + last, std::uint8_t{0xFF});
  row[last] |= tail;
}

// Up to `end`, where decoding may have stopped.
void Paint(const Row& row, int end, bool inverted, std::uint8_t* pixels) {
  int from = 0;
  bool black = inverted;
  // The row must be closed: its last changes lie at the width, which `end` does not exceed, so the
  // loop ends before they run out.
  for (std::size_t i = 0; from < end; ++i, black = !black) {
    const int to = std::min(row[i], end);
    if (black) Blacken(pixels, from, to);
    from = to;
  }
}

// The exclusive or leaves ones where the colour differs, and the mask hides pixels before `from`.
// In a byte 0x84, searched for black from pixel 3, 0x04 remains and the answer is 5. The minimum
// discards hits in the padding behind the width.
int FindChange(const std::uint8_t* row, int from, int width, bool black) {
  const std::uint8_t same = black ? 0xFF : 0;
  std::uint32_t skipped = 0xFF >> (from % 8);
  for (int i = from / 8; 8 * i < width; ++i, skipped = 0xFF) {
    const auto others = static_cast<std::uint8_t>((row[i] ^ same) & skipped);
    if (others != 0) return std::min(8 * i + std::countl_zero(others), width);
  }
  return width;
}

void FindChanges(const std::uint8_t* pixels, Row& row) {
  row.Clear();
  for (int x = 0; (x = FindChange(pixels, x, row.Width(), row.IsBlack())) < row.Width();) row.Change(x);
  row.Close();
}

// ---- decoding ----

// Returns how far the row came. Less than the width: no code stood there.
int DecodeRow(BitReader& bits, const Row& rowAbove, Row& row) {
  RowAbove above(rowAbove);
  row.Clear();
  const int width = row.Width();
  int x = -1;  // in front of the first pixel, which may be a change itself
  while (x < width) {
    const bool black = row.IsBlack();
    above.Follow(x, black);
    const int mode = bits.Take(kModes);
    if (mode < 0) break;
    if (mode == kPass) {
      // Moves on without a change, so the colour stays the same.
      x = above.Second();
    } else if (mode == kHorizontal) {
      x = std::max(x, 0);
      for (const bool colour : {black, !black}) {
        const int run = bits.TakeRun(colour);
        if (run < 0) {
          // Paint needs a closed row even when decoding stops in the middle.
          row.Close();
          return x;
        }
        x = std::min(x + run, width);
        if (x < width) row.Change(x);
      }
    } else {
      // A mode of kBelow - 2 under a change at 20 gives 18. The clamp keeps a broken code from
      // leading back to the left or out of the row.
      x = std::clamp(above.Next() + mode - kBelow, std::max(x, 0), width);
      if (x < width) row.Change(x);
    }
  }
  row.Close();
  return std::max(x, 0);
}

// Behind the next mark for the end of a line; false when none is left.
bool SkipLine(BitReader& bits) {
  while (!bits.IsAtEnd()) {
    if (bits.Next(kEndOfLine.length) == kEndOfLine.bits) {
      bits.Skip(kEndOfLine.length);
      return true;
    }
    bits.Skip(1);
  }
  return false;
}

}  // namespace

int DecodeT6(std::span<const std::uint8_t> data, BitImage& image, int first, int last, bool inverted) {
  BitReader bits(data);
  Row above(image.width);
  Row row(image.width);
  for (int y = first; y < last; ++y) {
    const int end = DecodeRow(bits, above, row);
    Paint(row, end, inverted, image.Row(y));
    // The rows below depend on this one, so decoding ends here. Its good part is painted but the
    // row is not counted.
    if (end < image.width) return y - first;
    std::swap(above, row);
  }
  return last - first;
}

int DecodeT4(std::span<const std::uint8_t> data, BitImage& image, int first, int last, bool inverted) {
  BitReader bits(data);
  Row row(image.width);
  bool marked = false;  // the mark between the last row and this one is taken
  for (int y = first; y < last; ++y) {
    row.Clear();
    int x = 0;
    bool whole = true;
    while (x < image.width && whole) {
      const int run = bits.TakeRun(row.IsBlack());
      if (run >= 0) {
        x = std::min(x + run, image.width);
        if (x < image.width) row.Change(x);
      } else if (!SkipLine(bits)) {
        row.Close();
        Paint(row, x, inverted, image.Row(y));
        return y - first;
      } else if (x == 0 && !marked) {
        // This mark merely separates the rows, so the same row is tried again.
        marked = true;
      } else {
        // The row broke off, and the mark just taken already belongs to the next one. A row cut at
        // pixel 300 is painted that far and still counts.
        whole = false;
      }
    }
    row.Close();
    Paint(row, x, inverted, image.Row(y));
    marked = !whole;
  }
  return last - first;
}

// ---- encoding ----

std::string EncodeT6(const BitImage& image) {
  BitWriter bits;
  Row rowAbove(image.width);
  Row row(image.width);
  for (int y = 0; y < image.rows; ++y) {
    FindChanges(image.Row(y), row);
    RowAbove above(rowAbove);
    std::size_t next = 0;
    for (int x = -1; x < image.width;) {
      const bool black = next % 2 != 0;
      above.Follow(x, black);
      const int distance = row[next] - above.Next();
      // The colour above starts and ends before this row changes, so that pair is passed over and
      // `next` stays.
      if (above.Second() < row[next]) {
        bits.Put(kModes, kPass);
        x = above.Second();
      } else if (std::abs(distance) <= 3) {
        bits.Put(kModes, kBelow + distance);
        x = row[next++];
      } else {
        // From the start of a row with changes at 12 and 20 this puts white 12 and black 8, then
        // goes on at 20.
        bits.Put(kModes, kHorizontal);
        bits.PutRun(row[next] - std::max(x, 0), black);
        bits.PutRun(row[next + 1] - row[next], !black);
        x = row[next + 1];
        next += 2;
      }
    }
    std::swap(rowAbove, row);
  }
  // Two marks in a row end T.6 data.
  bits.Put(kEndOfLine);
  bits.Put(kEndOfLine);
  return bits.Finish();
}

}  // namespace drawdb
