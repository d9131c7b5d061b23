// A map of the pieces into which lines and curves cut each other, and of the joints where these meet. It grows as it is
// asked: an element is cut once, when a search reaches it.
#pragma once

#include <unordered_map>

#include "lib/curves/element_figure.h"
#include "lib/shared/element_source.h"
#include "lib/shared/region/joints.h"

class RegionMap {
 public:
  struct Piece {
    PX_ELEMENT record;  // of its element, from one joint to the other
    geometry::ElementFigure figure;
    int joints[2];
  };

  RegionMap(ElementSource drawing, double tolerance);  // points as near as that are one

  // The smallest loop around a point, its pieces in order. It begins with the piece above the point and runs on from
  // that piece's end. Nothing when there is none, or when `isStopped`, asked at every step, said so.
  std::vector<PX_ELEMENT> LoopAround(DPOINT p, const std::function<bool()>& isStopped = {});

  // For following pieces by hand.
  const Piece& operator[](int piece) const { return pieces_[static_cast<std::size_t>(piece)]; }
  int PieceNear(PX_NODE* element, DPOINT p);  // of this element; -1 where it has none
  std::vector<int> PiecesAt(int joint);

 private:
  struct Way {  // a piece as it leaves a joint; the region to be walked around lies to its left
    int piece;
    bool isBack;  // it leaves from the piece's end
    double direction;
    double curvature;  // positive to the left
  };
  struct Joint {
    std::vector<Way> ways;
    std::vector<PX_NODE*> elements;  // through it, not all of them cut yet
  };
  struct Strand {  // an element
    PX_ELEMENT record;
    geometry::ElementFigure figure;
    bool isCut = false;
    std::vector<int> pieces;
  };
  struct Cut {
    double place;
    int joint;
  };
  struct Hit {
    PX_NODE* element;
    DPOINT point;
  };

  Strand* StrandOf(PX_NODE* element);  // null for what draws no figure
  std::vector<PX_NODE*> Neighbours(const geometry::ElementFigure& figure) const;
  int JointAt(DPOINT p, PX_NODE* through);
  void CutElement(PX_NODE* element);
  std::vector<Cut> CutsOf(PX_NODE* element, const Strand& strand);
  int AddPiece(const Strand& strand, const Cut& from, const Cut& to);
  void Open(int joint);

  std::optional<Hit> NextAbove(DPOINT p);
  std::optional<Way> WayAround(const Hit& hit);
  static Way WayOf(int piece, const geometry::ElementFigure& figure, double place, bool isBack);
  static const Way* FirstToTheRight(std::span<const Way> ways, const Way& of);
  std::vector<Way> Walk(Way first, const std::function<bool()>& isStopped);
  std::vector<PX_ELEMENT> LoopHolding(DPOINT p, std::span<const Way> walk) const;

  int EndOf(const Way& way) const { return (*this)[way.piece].joints[way.isBack ? 0 : 1]; }

  ElementSource drawing_;
  double tolerance_;
  double reach_ = 0;  // the size of what is looked for
  Joints points_;
  std::vector<Joint> joints_;
  std::vector<Piece> pieces_;
  std::unordered_map<PX_NODE*, Strand> strands_;
};
