#include "app/cmdarch/look.h"

#include "lib/shared/layer_name.h"

Look Resolved(Look look) {
  if (std::min({look.layer, look.colour, look.type, look.width}) >= 0) return look;
  KO_SYS_ATR now{};
  KoGET_SYS_ATR(&now);
  const auto resolve = [](int& value, int usual) { value = value < 0 ? usual : value; };
  resolve(look.layer, now.layer + 1);
  resolve(look.colour, now.colour);
  resolve(look.type, now.lineType);
  resolve(look.width, now.lineWidth);
  return look;
}

PX_ELEMENT WithLook(PX_ELEMENT element, const Look& look) {
  const Look now = Resolved(look);
  element.layer = static_cast<std::uint16_t>(std::max(now.layer, 1) - 1);
  element.colour = static_cast<std::uint16_t>(now.colour);
  if (element.type == PX_TYPE_TEXT) return element;
  element.lineType = static_cast<std::uint8_t>(now.type);
  element.lineWidth = static_cast<std::uint8_t>(now.width);
  return element;
}

namespace {

using PieceKind = std::array<int, 4>;

template <class Group, class Act>
void ForEachPiece(Group& group, int tagsOfKind, const Act& act, int depth = 0) {
  for (auto& piece : group.members) {
    if (!HasMembers(piece.element.type)) {
      act(PieceKind{depth, piece.element.type, piece.element.subType, piece.tag / tagsOfKind}, piece.element);
    }
    ForEachPiece(piece, tagsOfKind, act, depth + 1);
  }
}

struct CommonLook {  // nothing where pieces differ
  explicit CommonLook(const PX_ELEMENT& piece)
      : layer(piece.layer + 0), colour(piece.colour + 0), type(piece.lineType), width(piece.lineWidth) {}

  void Add(const PX_ELEMENT& piece) {
    const auto compare = [](auto& common, auto value) {
      if (common != value) common.reset();
    };
    compare(layer, piece.layer);
    compare(colour, piece.colour);
    compare(type, piece.lineType);
    compare(width, piece.lineWidth);
  }
  void GiveTo(PX_ELEMENT& piece) const {
    piece.layer = layer.value_or(piece.layer + 0);
    piece.colour = colour.value_or(piece.colour + 0);
    if (piece.type == PX_TYPE_TEXT) return;
    piece.lineType = type.value_or(piece.lineType);
    piece.lineWidth = width.value_or(piece.lineWidth);
  }

  std::optional<std::uint16_t> layer, colour;
  std::optional<std::uint8_t> type, width;
};

}  // namespace

void KeepLook(ElementTree& drawn, const ElementTree& stood, int tagsOfKind) {
  std::map<PieceKind, CommonLook> looks;
  ForEachPiece(stood, tagsOfKind, [&](const PieceKind& kind, const PX_ELEMENT& piece) {
    const auto [look, isNew] = looks.try_emplace(kind, piece);
    if (!isNew) look->second.Add(piece);
  });
  ForEachPiece(drawn, tagsOfKind, [&](const PieceKind& kind, PX_ELEMENT& piece) {
    if (const auto look = looks.find(kind); look != looks.end()) look->second.GiveTo(piece);
  });
}

SettingsFile ArchitectureSettings() { return SettingsFile::Configured("KEDS"); }

void NameArchitectureLayer(int layer, const std::string& name) { NameLayer(layer - 1, name.c_str(), "建築"_sj); }
