/*
 * Splits a line into words and converts texts and numbers to words and back. WordsOf keeps quotes
 * and backslashes in a word, so `note="a b"` stays whole and Unquoted can later take off what
 * Quoted has put on.
 */
#include <charconv>
#include <stdexcept>

#include "platform/number_text.h"
#include "platform/text.h"
#include "tools/element_text/element_text.h"

namespace element_text {

std::vector<std::string> WordsOf(std::string_view line) {
  std::vector<std::string> words;
  bool inWord = false;
  bool quoted = false;
  for (std::size_t i = 0; i < line.size(); ++i) {
    const char c = line[i];
    if (!quoted && (c == ' ' || c == '\t' || c == '\r')) {
      inWord = false;
      continue;
    }
    if (!inWord) words.emplace_back();
    inWord = true;
    words.back() += c;
    if (c == '"') quoted = !quoted;
    // Takes the escaped character along at once, so that `\"` doesn't end the quotes.
    if (quoted && c == '\\' && i + 1 < line.size()) words.back() += line[++i];
  }
  return words;
}

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    quoted += c;
  }
  return quoted + '"';
}

std::string Unquoted(std::string_view word) {
  if (word.size() < 2 || word.front() != '"' || word.back() != '"') return std::string(word);
  std::string text;
  for (std::size_t i = 1; i + 1 < word.size(); ++i) {
    if (word[i] == '\\') ++i;
    text += word[i];
  }
  return text;
}

std::string NumberText(double value) { return platform::FormatDoubleText(value, 6, true); }

double ReadNumber(std::string_view word) {
  double value = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  // The number must fill the whole word: `12mm` and an empty word both throw.
  if (error != std::errc() || end != word.data() + word.size()) {
    throw std::runtime_error("\"" + std::string(word) + "\" is no number");
  }
  return value;
}

}  // namespace element_text
