// グループ作成 makes a group of what is chosen, グループ解除 and シンボル解除 take groups and symbols apart.
#include "app/cmdbase/edit/work_on_chosen.h"
#include "lib/shared/message_boxes.h"

namespace {

constexpr std::uint32_t kGroups = PX_KIND_GROUP | PX_KIND_GROUP2;

// ---- グループ作成 ----

class CEditGroupMake final : public WorkOnChosen {
 public:
  CEditGroupMake() : WorkOnChosen("APD_GRP", 0x3FFF) {}

 private:
  void Work() override;
};

// Where a group lies, its first member tells.
int PageOf(PX_NODE* element) {
  const PX_ELEMENT record = Read(element);
  PX_NODE* const first = record.type == PX_TYPE_GROUP ? KoGET_FIRSTMEMBER(element) : nullptr;
  return first != nullptr ? PageOf(first) : record.page;
}

void CEditGroupMake::Work() {
  std::optional<int> page;
  for (PX_NODE* const element : chosen_) {
    if (PageOf(element) == page.value_or(PageOf(element))) {
      page = PageOf(element);
      continue;
    }
    Warn("異なるページ上の要素が存在するため、グループ作成できません。"_sj, "グループ作成"_sj);
    return;
  }
  if (PX_NODE* const group = KoMAKE_GRP(chosen_.get())) KoDSP_ONE(group, 0);
}

const Command<CEditGroupMake> kMake("グループ作成"_sj);

// ---- グループ解除, シンボル解除 ----

class CEditGroupFree final : public WorkOnChosen {
 public:
  CEditGroupFree(const char* section, std::uint32_t kinds) : WorkOnChosen(section, kinds) {}

 private:
  void Work() override {
    for (PX_NODE* const element : chosen_) {
      if (Read(element).type != PX_TYPE_SYMBOL) {
        KoRESV_GGRP(element);
      } else if ((kinds_ & PX_KIND_SYMBOL) != 0) {
        KoRESV_FGRP(element);
      }
    }
  }
};

const Command<CEditGroupFree> kFree("グループ解除"_sj, "GRP_CAN", kGroups | PX_KIND_DRAW_GROUP);
const Command<CEditGroupFree> kFreeSymbols("シンボル解除"_sj, "SYBL_CAN", kGroups | PX_KIND_SYMBOL);

}  // namespace
