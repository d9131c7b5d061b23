#include "app/piping/sewer/flow_marks.h"

#include "lib/shared/figures.h"
#include "lib/shared/geometry.h"

using namespace geometry;

namespace {

constexpr int kColour = 2;

class Marks {
 public:
  Marks() {
    VtTempDBDestroy();
    VtTempDBCreate();
    KoGET_SYS_ATR(&attributes_);
  }

  void Add(PX_ELEMENT element) const {
    element.layer = static_cast<std::uint16_t>(attributes_.layer);
    element.colour = kColour;
    element.lineType = 0;
    element.lineWidth = 2;
    VtTempAddElement(&element);
  }
  // With its point where the water goes, and its base a third as wide.
  void AddTriangle(DPOINT base, DPOINT apex) const {
    const Vector way = From(base, apex);
    const Vector aside{-way.y / 3, way.x / 3};
    const DPOINT corners[] = {apex, {base.x + aside.x, base.y + aside.y, 0}, {base.x - aside.x, base.y - aside.y, 0}};
    for (int i = 0; i < 3; ++i) Add(MakeLine(corners[i], corners[(i + 1) % 3]));
  }

 private:
  KO_SYS_ATR attributes_{};
};

}  // namespace

Flow ShowFlow(double length, bool marksUnknown) {
  const Marks marks;
  const Network network;
  const Wanted manholes{.kinds = piping::kManhole, .systems = piping::kDrainage};
  if (network.All(manholes).size() > kMostManholes) return Flow::TOO_MANY_MANHOLES;
  length /= DrawingScale();
  Flow flow = Flow::KNOWN;
  for (const SewerRun& run : AllRuns(network)) {
    if (!run.isKnown) flow = Flow::UNKNOWN_IN_PART;
    for (PX_NODE* const node : run.pipes) {
      const Pipe& pipe = network.PipeOf(node);
      if (run.isKnown) {
        const Line first(pipe.ends[0].point, CornerBefore(pipe, 0)), last(pipe.ends[1].point, CornerBefore(pipe, 1));
        marks.AddTriangle(first.start, first.At(length));
        marks.AddTriangle(last.At(length), last.start);
      } else if (marksUnknown) {
        for (const PX_ELEMENT& piece : CentreLine(pipe)) marks.Add(piece);
      }
    }
  }
  return flow;
}
