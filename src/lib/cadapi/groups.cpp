// Groups, figure groups and the symbols that show them.
#include "lib/cadapi/transport.h"

namespace {

// Wraps the active view, the element and the mark in one request; the fields not named here keep
// their defaults.
template <class Result>
Result SendElement(KOMSG message, PX_NODE* element, PX_MARK* mark = nullptr) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .mark = mark};
  return Send<Result>(message, 0, &request);
}

}  // namespace

// ---- groups ----

PX_NODE* KoMAKE_GRP(PX_MARK* mark) {
  return KoCOUNT_MARKINDEX(mark) > 0 ? SendElement<PX_NODE*>(KOMSG_MAKE_GRP_EXT, nullptr, mark) : nullptr;
}

int KoRESV_GGRP(PX_NODE* group) { return SendElement<int>(KOMSG_RESV_GGRP, group); }
// The group itself stands for the member before the first, so the same message serves to begin and
// to go on.
PX_NODE* KoGET_FIRSTMEMBER(PX_NODE* group) { return KoGET_NEXTMEMBER(group); }
PX_NODE* KoGET_NEXTMEMBER(PX_NODE* member) { return SendElement<PX_NODE*>(KOMSG_GET_NEXTMEMBER, member); }
int KoGET_MEMBERCOUNT(PX_NODE* group) { return Send(KOMSG_GET_MEMBERCOUNT, 0, group); }
PX_NODE* KoGET_OWNER(PX_NODE* element) { return Send<PX_NODE*>(KOMSG_GET_OWNER, 0, element); }
PX_NODE* KoGET_GHEADINDEX(PX_NODE* element) { return Send<PX_NODE*>(KOMSG_GET_GROUP_HEAD, 0, element); }

// KeptCaller puts the main window and the resource module back on return, should the work behind
// the message have changed them.
int KoRENEW_LABELS(const std::vector<PX_NODE*>* pipes) {
  const KeptCaller caller;
  return Send(KOMSG_RENEW_LABELS, 0, pipes);
}

int KoBEND_PIPES(const KO_BENT_PIPES* pipes) {
  const KeptCaller caller;
  return Send(KOMSG_BEND_PIPES, 0, pipes);
}

// A group without members gives null. The record is optional: without one request.record stays
// unset, with one a copy converted to the drawing's scale is sent.
PX_NODE* VtLibCopyMyGroup(PX_NODE* group, PX_NODE* member, const PX_ELEMENT* record) {
  if (KoGET_MEMBERCOUNT(group) <= 0) return nullptr;
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = group, .member = member};
  PX_ELEMENT copy{};
  if (record != nullptr) {
    copy = *record;
    KoCalcElmInputScaleInp2Db(&copy);
    request.record = &copy;
  }
  return Send<PX_NODE*>(KOMSG_COPY_GRP, 0, &request);
}

// ---- figure groups and symbols ----

PX_NODE* KoMAKE_FGRP(PX_MARK* mark, const PX_ELEMENT* header) {
  if (KoCOUNT_MARKINDEX(mark) <= 0) return nullptr;
  PX_ELEMENT copy = *header;
  PX_ELEMENT first{};
  // Null as the element before asks for the first one of the mark.
  KoGET_ELEMENT(KoGET_MARKEXTR(mark, nullptr), 0, &first);
  // The header goes to the page of the first marked element, whatever page the caller put in it.
  copy.page = first.page;
  KoCalcElmInputScaleInp2Db(&copy);
  const bool paper = KoGetSpace() == 1;
  if (elementRules.automaticSpace) copy.paperSpace = paper;
  // This comes after the page of the first element and overrides it: with that element on page 4
  // and the automatic page on, the header gets page 0 in paper space and page 4 otherwise.
  if (elementRules.automaticPage && paper) copy.page = 0;
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .mark = mark, .record = &copy};
  return Send<PX_NODE*>(KOMSG_MAKE_FGRP, 0, &request);
}

int KoAPD_FGRPMEMBER(PX_MARK* mark, PX_NODE* header) {
  return KoCOUNT_MARKINDEX(mark) > 0 ? SendElement<int>(KOMSG_APD_FGRPMEMBER, header, mark) : 0;
}

// The caller's symbol is in input units and stays so; the copy is converted and then given its
// page and space.
PX_NODE* KoAPD_SYMBOL(PX_NODE* figureGroup, const PX_ELEMENT* symbol) {
  PX_ELEMENT copy = *symbol;
  KoCalcElmInputScaleInp2Db(&copy);
  SetPageAndSpace(copy);
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = figureGroup, .record = &copy};
  return Send<PX_NODE*>(KOMSG_PUT_FGRP, 0, &request);
}

// The position stays in input units here, since KoAPD_SYMBOL converts the whole element;
// converting it here too would scale it twice.
PX_NODE* KoPUT_FGRP(PX_NODE* header, DPOINT position, double scale, double angle) {
  if (header == nullptr) return nullptr;
  KO_SYS_ATR attributes{};
  Send(KOMSG_GET_CUR_ATR, 0, &attributes);
  PX_ELEMENT symbol{};
  symbol.type = PX_TYPE_SYMBOL;
  symbol.layer = attributes.layer;
  symbol.colour = 0xFFFF;  // its members keep their own looks
  symbol.lineType = symbol.lineWidth = 0xFF;
  // One scale fills both scale fields, so the figure group keeps its proportions.
  symbol.symbol = {scale, scale, angle, position};
  return KoAPD_SYMBOL(header, &symbol);
}

int KoRESV_FGRP(PX_NODE* symbol) { return SendElement<int>(KOMSG_RESV_FGRP, symbol); }

PX_NODE* KoGET_FGRPHEADER(PX_NODE* symbol) {
  return symbol != nullptr ? SendElement<PX_NODE*>(KOMSG_GET_FGRPHEADER, symbol) : nullptr;
}

PX_NODE* KoGET_FGRPMEMBER(PX_NODE* header) { return SendElement<PX_NODE*>(KOMSG_GET_FGRPMEMBER, header); }
