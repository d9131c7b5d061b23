// For commands that fill areas with what runs through a point: once the areas are complete, the user says where.
#pragma once

#include "lib/shared/long_work.h"
#include "lib/shared/region/region.h"
#include "lib/shared/region_input.h"

class AreaFilling : public RegionInput {
 protected:
  using RegionInput::RegionInput;

  virtual bool Fill(const Region& areas, DPOINT at, LongWork& work) = 0;  // false: nothing came of it

  Region AllAreas() const;
  bool Places() const { return places_; }  // the areas are complete
  void FinishAreas();                      // what is begun becomes one if it can
  void TakeMoreAreas() { places_ = false; }

  Awaited Awaits() const override { return places_ ? Awaited{} : RegionInput::Awaits(); }
  void OnAreasChanged() override { places_ = false; }
  void StepBack() override { IsOutlineBegun() ? RegionInput::StepBack() : DropAreas(); }
  void OnPointEvent(DPOINT point) override;

 private:
  bool places_ = false;
};
