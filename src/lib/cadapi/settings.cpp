// Settings of the main program, and what its commands remember.
#include "lib/cadapi/transport.h"
#include "platform/data_folder.h"

// ---- settings of the main program ----

int KoGetSysIni(const char* section, const char* key, char* output) {
  if (output == nullptr) return 0;
  // Emptied first, so that a request which writes nothing ends in an empty text and the answer 0.
  output[0] = '\0';
  KO_CONFIG_BLOCK block{.section = section, .key = key, .output = output};
  if (MainWindow() != 0) {
    Send(KOMSG_GET_SYS_INI, 0, &block);
  } else {
    // Without a main window the settings file is read directly. The output must have room for 257
    // bytes.
    platform::CopyText(output, 257, platform::DataFolder().Get("NorvoCad.ini", section, key));
  }
  // Tells whether there is text, not what the handler answered: a key with an empty value looks
  // the same as a missing one.
  return output[0] != '\0';
}

int KoSetSysIni(const char* section, const char* key, const char* value) {
  KO_CONFIG_BLOCK block{.section = section, .key = key, .text = value};
  return Send(KOMSG_SET_SYS_INI, 0, &block);
}

int KoGetSysIniKey(const char* section, char* output) {
  KO_CONFIG_BLOCK block{.section = section, .output = output};
  return Send(KOMSG_GET_SYS_INI_KEY, 0, &block);
}

int KoGetConfigPath(const char* name, char* output) {
  KO_CONFIG_BLOCK block{.key = name, .output = output};
  return Send(KOMSG_GET_CONFIG_PATH, 0, &block);
}

// ---- what the running command remembers ----

int KoCmdParaGet(const char* section, const char* key, const char* defaultText, char* output) {
  KO_CONFIG_BLOCK block{section, key, defaultText, output};
  const int answer = Send(KOMSG_CMDPARA_GET, 0, &block);
  // The default is copied here when the main window answers 0. The caller then has a usable text
  // but still gets 0, and can tell a default from a stored value.
  if (answer == 0) platform::CopyText(output, 257, defaultText);
  return answer;
}

int KoCmdParaSet(const char* section, const char* key, const char* value) {
  KO_CONFIG_BLOCK block{.section = section, .key = key, .text = value};
  return Send(KOMSG_CMDPARA_SET, 0, &block);
}

// The inner message is sent first, since its answer is the wParam of the save.
int KoCmdParaSave() { return Send(KOMSG_CMDPARA_SAVE, Send(KOMSG_GET_SYSTEM_OBJ)); }
