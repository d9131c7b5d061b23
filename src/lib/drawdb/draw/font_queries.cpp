// What callers ask about fonts and the room that texts take.
#include "lib/drawdb/draw/styles.h"
#include "lib/drawdb/draw/text_box.h"
#include "lib/drawdb/draw/text_spacing.h"
#include "lib/drawdb/draw/vector_strokes.h"
#include "lib/drawdb/drawdb.h"
#include "platform/fonts.h"
#include "platform/text.h"

namespace {

constexpr int kVersion = 123;
constexpr std::size_t kName = 32;  // bytes of a font name

const std::vector<std::string>& Faces() {
  static const std::vector<std::string> faces = [] {
    const DrawSettings& settings = CurrentDrawSettings();
    std::vector<std::string> names = platform::JapaneseFaces(settings.faces > 0);
    std::erase_if(names, [](const std::string& name) { return name.size() + 2 > kName; });  // no text could name it
    if (settings.faces == 2) std::sort(names.begin(), names.end());
    const std::size_t upright = names.size();
    for (std::size_t i = 0; settings.verticalFaces && i < upright; ++i) names.push_back("@" + names[i]);
    return names;
  }();
  return faces;
}

bool CopyDictionaryName(int kind, int index, char* name) {
  const std::vector<const VectorDictionary*> list = DictionariesOf(kind);
  if (index < 0 || index >= std::ssize(list)) return false;
  platform::CopyText(name, kName, list[static_cast<std::size_t>(index)]->shortName);
  return true;
}

int Count(int kind) { return static_cast<int>(DictionariesOf(kind).size()); }

// Puts the short name of the dictionary that has this alias or long name in its place.
int FindShortName(int kind, PX_DICPARAM& request) {
  const std::string name(platform::FieldText(request.name));
  request.name[0] = '\0';
  for (const VectorDictionary* dictionary : DictionariesOf(kind)) {
    if (!platform::EqualIgnoringCase(dictionary->alias, name) &&
        !platform::EqualIgnoringCase(dictionary->longName, name)) {
      continue;
    }
    platform::CopyText(request.name, dictionary->shortName);
    return 1;
  }
  return 0;
}

int FindLongName(PX_DICPARAM& request) {
  const std::string name(platform::FieldText(request.name));
  request.name[0] = '\0';
  for (const VectorDictionary& dictionary : VectorDictionaries()) {
    if (dictionary.shortName != name) continue;
    platform::CopyText(request.name, dictionary.longName);
    return 1;
  }
  return 0;
}

int List(PX_DICPARAM& request) {
  switch (request.first) {
    case 1: request.second = Count(kLatinDictionary); break;
    case 2: request.second = Count(kJapaneseDictionary); break;
    case 3: CopyDictionaryName(kLatinDictionary, request.second, request.name); break;
    case 4: CopyDictionaryName(kJapaneseDictionary, request.second, request.name); break;
  }
  return 1;
}

// The code of the first character of a text, and of the one that follows it.
struct Codes {
  explicit Codes(const char* text) {
    std::string_view rest = text != nullptr ? text : "";
    for (int* code : {&first, &next}) {
      const std::size_t length = platform::CharacterLength(rest);
      for (const char byte : rest.substr(0, length)) *code = *code << 8 | static_cast<std::uint8_t>(byte);
      rest.remove_prefix(length);
    }
  }
  int first = 0;
  int next = 0;
};

int Give(PX_DICPARAM& request, DPOINT pair) {
  request.a = pair.x;
  request.b = pair.y;
  return 1;
}

int AboutFont(int function, PX_DICPARAM& request) {
  const std::string_view name = request.font != nullptr ? request.font : "";
  const bool byName = function == PX_DIC_WIDTH_IN_FONT || function == PX_DIC_GAP_IN_FONT;
  const VectorFont font = byName ? VectorFont(name) : VectorFont(request.first, request.second);
  const Codes codes(request.character);
  switch (function) {
    case PX_DIC_FIND: request.second = FindDictionary(name, kJapaneseDictionary); [[fallthrough]];
    case PX_DIC_FIND_LATIN: request.first = FindDictionary(name, kLatinDictionary); break;
    case PX_DIC_FIND_JAPANESE: request.first = FindDictionary(name, kJapaneseDictionary); break;
    case PX_DIC_WIDTH_IN_FONT:
    case PX_DIC_WIDTH: request.result = font.Width(codes.first, request.a, request.b); break;
    case PX_DIC_GAP_IN_FONT:
    case PX_DIC_GAP: request.result = font.Gap(codes.first, codes.next, request.a, request.b); break;
  }
  return 1;
}

int AboutText(int function, PX_DICPARAM& request) {
  if (request.text == nullptr) return 0;
  const PX_TEXT& text = request.text->text;
  const bool given = function == PX_DIC_TEXT_GAP_BY || function == PX_DIC_TEXT_CELL_BY;
  const TextSpacing spacing =
      given ? TextSpacing(text, request.kind, VectorFont(request.first, request.second)) : TextSpacing(text);
  const Codes codes(request.character);
  const TextLayout layout = LayOut(*request.text);
  switch (function) {
    case PX_DIC_TEXT_GAP:
    case PX_DIC_TEXT_GAP_BY: return Give(request, spacing.Gap(codes.first, codes.next));
    case PX_DIC_TEXT_CELL:
    case PX_DIC_TEXT_CELL_BY: return Give(request, spacing.Cell(codes.first));
    case PX_DIC_TEXT_KIND: request.first = CellKindOf(text); return 1;
    case PX_DIC_TEXT_EXTENT: return Give(request, {layout.width, layout.height, 0});
    case PX_DIC_ALIGNMENT: return Give(request, AlignmentPoint(text.alignment, text, layout));
    case PX_DIC_ALIGNMENT_SHIFT: {
      const DPOINT own = AlignmentPoint(text.alignment, text, layout);
      const DPOINT other = AlignmentPoint(request.first, text, layout);
      return Give(request, {own.x - other.x, own.y - other.y, 0});
    }
    case PX_DIC_CORNERS: {
      const std::array<DPOINT, 4> corners = BoxCorners(*request.text, layout);
      std::copy(corners.begin(), corners.end(), request.corners);
      return 1;
    }
  }
  return 0;
}

}  // namespace

int PXioGetFontNum(int list) {
  switch (list) {
    case PX_FONT_FACES: return static_cast<int>(Faces().size());
    case PX_FONT_LATIN: return Count(kLatinDictionary);
    case PX_FONT_JAPANESE: return Count(kJapaneseDictionary);
    case PX_FONT_STROKES: return HasStrokeFile(1) || HasStrokeFile(2) || HasStrokeFile(3);
    case PX_FONT_STROKES_KANJI: return HasStrokeFile(2) || HasStrokeFile(3);
    case PX_FONT_STROKES_OTHERS: return HasStrokeFile(3);
  }
  return 0;
}

int PXioGetFontNm(int list, int index, char* name) {
  if (name == nullptr) return 0;
  if (list == PX_FONT_LATIN) CopyDictionaryName(kLatinDictionary, index, name);
  if (list == PX_FONT_JAPANESE) CopyDictionaryName(kJapaneseDictionary, index, name);
  if (list != PX_FONT_FACES && list != PX_FONT_STROKES)
    return 0;  // the latter for their full names, which are the same
  if (index < 0 || index >= std::ssize(Faces())) return 0;
  platform::CopyText(name, kName, Faces()[static_cast<std::size_t>(index)]);
  return 1;
}

int PXioGetDicLname(PX_DICPARAM* request) { return PXioDicFunction(PX_DIC_LONG_NAME, request); }

int PXioDicFunction(int function, PX_DICPARAM* request) {
  if (function == PX_DIC_VERSION) return kVersion;
  if (request == nullptr) return 0;
  switch (function) {
    case PX_DIC_LATIN_NAME: return FindShortName(kLatinDictionary, *request);
    case PX_DIC_JAPANESE_NAME: return FindShortName(kJapaneseDictionary, *request);
    case PX_DIC_LONG_NAME: return FindLongName(*request);
    case PX_DIC_LIST: return List(*request);
    case PX_DIC_RAISE: request->a = RaiseOf(Codes(request->character).first); return 0;
    case PX_DIC_FACE_COUNT: request->first = PXioGetFontNum(PX_FONT_FACES); return 1;
    case PX_DIC_FACE_NAME: return PXioGetFontNm(PX_FONT_FACES, request->first, request->name);
  }
  const bool aboutFont = function >= PX_DIC_FIND && function <= PX_DIC_FIND_JAPANESE;
  return aboutFont ? AboutFont(function, *request) : AboutText(function, *request);
}
