// What features are in a drawing. A kind of feature is one `Make`; it gives nothing where there is nothing to see.
#pragma once

#include <span>

#include "lib/exchange/carried.h"
#include "lib/exchange/profile.h"
#include "lib/exchange/trees.h"
#include "lib/records/roles.h"

class ElementMaker {
 public:
  ElementMaker(const Model& model, const Profile& profile, Report& report)
      : model_(model), profile_(profile), report_(report) {}

  // Each as it is made. What cannot be made is told with these words.
  void MakeEach(std::span<const Item> items, const char* failure,
                const std::function<void(const Item&, ElementTree&&)>& take);

  ElementTree Make(const feature::Line& line);
  ElementTree Make(const feature::Circle& circle);
  ElementTree Make(const feature::Arc& arc);
  ElementTree Make(const feature::Ellipse& ellipse);
  ElementTree Make(const feature::EllipseArc& arc);
  ElementTree Make(const feature::Polyline& polyline);
  ElementTree Make(const feature::Text& text);
  ElementTree Make(const feature::PointMarker& point);
  ElementTree Make(const feature::Spline& spline);
  ElementTree Make(const feature::Symbol& symbol);
  ElementTree Make(const feature::LinearDimension& dimension);
  ElementTree Make(const feature::AngularDimension& dimension);
  ElementTree Make(const feature::RadiusDimension& dimension);
  ElementTree Make(const feature::DiameterDimension& dimension);
  ElementTree Make(const feature::Label& label);
  ElementTree Make(const feature::Balloon& balloon);
  ElementTree Make(const feature::Hatching& hatching);
  ElementTree Make(const feature::NamedHatch& hatch);
  ElementTree Make(const feature::ColourFill& fill);
  ElementTree Make(const feature::Tiles& tiles);
  ElementTree Make(const feature::Placement& figure);  // a group or a part; views are pages
  ElementTree Make(const feature::TitleBlock&) { return {}; }

  // What a part holds, in its own coordinates: for its definition and for each place where it stands. Made once.
  const ElementTree& PartOf(int figure);

 private:
  struct Overrides {  // instead of the elements' own; -1: none
    int layer = -1, colour = -1, lineType = -1, lineWidth = -1;
  };
  static void Override(ElementTree& tree, const Overrides& by);

  ElementTree Pen(PX_TYPE type, const feature::Style& style, int role = 0) const;  // with its attributes
  ElementTree LineOf(const feature::Style& style, DPOINT from, DPOINT to, int role) const;
  ElementTree Snap(int layer, DPOINT at, int role) const;  // a point that only helps
  ElementTree Group(int layer, int role = 0, PX_TYPE type = PX_TYPE_GROUP) const;
  ElementTree Letters(const feature::Style& style, const feature::Letters& letters, int role = 0) const;
  void SetMark(ElementTree& line, bool atEnd, int arrow, double size) const;

  // Dimensions and labels.
  ElementTree DimensionGroup(const feature::Style& style, PX_DIMENSION kind) const;
  void AddText(ElementTree& group, const auto& dimension, int role) const;
  void AddExtensions(ElementTree& group, const feature::Style& style, const feature::ExtensionLine (&lines)[2],
                     int role) const;
  void AddLeader(ElementTree& group, const feature::Label& label) const;

  // Areas.
  struct Area {
    ElementTree group;
    std::vector<PX_ELEMENT> border;
  };
  Area AreaOf(int layer, int role, const feature::Border& border, bool isFill);
  void AddOutline(int number, Area& area, bool isFill);
  ElementTree Tile(const feature::Tiles& tiles) const;

  ElementTree Raster(ElementTree&& frame, const std::string& name);
  ElementTree Image(ElementTree&& frame, const std::string& name);
  ElementTree PlaceGroup(const feature::Placement& placement, const Figure& figure);
  ElementTree PlacePart(const feature::Placement& placement, const Figure& figure);

  void Complain(const std::string& what) { report_.Add(id_, kind_, what); }  // about the feature at hand

  const Model& model_;
  const Profile& profile_;
  Report& report_;
  int id_ = 0;
  const char* kind_ = "";
  std::vector<int> open_;  // figures within which we are: one that holds itself is left out
  std::map<int, ElementTree> parts_;
  std::size_t shown_ = 0;              // elements of figures, at every place
  std::size_t shownInOthers_ = 0;      // of figures within figures
  std::vector<HeldPicture> pictures_;  // until the drawing has them
};

std::string PictureOf(std::string_view figure);  // the file that lies in a figure of this name; empty: none
std::string ImageOf(std::string_view figure);    // the same for pictures other than scanned sheets
