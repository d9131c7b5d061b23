// What elements carry along: tags, texts, data of the plug-ins, and links to other programs.
#include "lib/cadapi/transport.h"

namespace {

constexpr int kTag = 8;  // the usual one

int SendText(KOMSG message, PX_NODE* element, const char* text) {
  KO_TAG_BLOCK block{.element = element, .text = const_cast<char*>(text)};  // only read when it is set
  return Send(message, 0, &block);
}

int SendLink(KOMSG message, PX_NODE* element, int index = 0, const char* key = nullptr, const char* value = nullptr) {
  KO_LINK_BLOCK block{ActiveView(), element, index, const_cast<char*>(key), const_cast<char*>(value)};
  return Send(message, 0, &block);
}

}  // namespace

// ---- tags ----

int KoGET_TAGVALUE(PX_NODE* element) { return KoGET_EXTTAGVALUE(element, kTag); }
int KoSET_TAGVALUE(PX_NODE* element, int value) { return KoSET_EXTTAGVALUE(element, kTag, value); }
int KoGET_EXTTAGVALUE(PX_NODE* element, int tag) { return Send(KOMSG_GET_TAGVALUE, tag, element); }

int KoSET_EXTTAGVALUE(PX_NODE* element, int tag, int value) {
  KO_TAG_BLOCK block{.element = element, .value = value};
  return Send(KOMSG_SET_TAGVALUE, tag, &block);
}

// ---- texts and data ----

int KoGET_FTAGSTR(PX_NODE* element, char* text) { return SendText(KOMSG_GET_FTAGSTR, element, text); }
int KoSET_FTAGSTR(PX_NODE* element, const char* text) { return SendText(KOMSG_SET_FTAGSTR, element, text); }

int KoGET_EXBUF(PX_NODE* element, void* data) {
  return Send(KOMSG_GET_EXBUF, reinterpret_cast<std::intptr_t>(element), data);
}

int KoSET_EXBUF(PX_NODE* element, const void* data) {
  return Send(KOMSG_SET_EXBUF, reinterpret_cast<std::intptr_t>(element), data);
}

int KoGET_EXTRDATA(PX_NODE* element, int kind, void* data) {
  KO_TAG_BLOCK block{element, static_cast<char*>(data), kind};
  return Send(KOMSG_GET_EXTRDATA, 0, &block);
}

int KoSET_EXTRDATA(PX_NODE* element, int kind, const void* data) {
  KO_TAG_BLOCK block{element, static_cast<char*>(const_cast<void*>(data)), kind};  // only read
  return Send(KOMSG_SET_EXTRDATA, 0, &block);
}

// ---- links ----

int KoDDE_NEWADD(PX_NODE* element, const char* key, const char* value) {
  return SendLink(KOMSG_DDE_NEWADD, element, 0, key, value);
}

int KoDDE_READDATA(PX_NODE* element, int index, char* key, char* value) {
  return SendLink(KOMSG_DDE_READDATA, element, index, key, value);
}

int KoDDE_UPDATEDATA(PX_NODE* element, int index, const char* key, const char* value) {
  return SendLink(KOMSG_DDE_UPDATEDATA, element, index, key, value);
}

int KoDDE_GETNUM(PX_NODE* element) { return SendLink(KOMSG_DDE_GETNUM, element); }
int KoDDE_DELDATA(PX_NODE* element) { return SendLink(KOMSG_DDE_DELDATA, element); }
