// Talking with another program while a command runs.
#include "lib/cadapi/transport.h"

// Each call here sends one message and returns its answer unchanged. Nothing is remembered on this
// side, so the order of connecting, executing and disconnecting rests with the caller.
int KoDDE_CINIT(const char* service) { return Send(KOMSG_DDE_CINIT, 0, service); }
int KoDDE_CEXIT() { return Send(KOMSG_DDE_CEXIT); }
int KoDDE_CONNECT() { return Send(KOMSG_DDE_CONNECT); }
int KoDDE_DISCONNECT() { return Send(KOMSG_DDE_DISCONNECT); }
int KoDDE_EXECUTE(const char* text) { return Send(KOMSG_DDE_EXECUTE, 0, text); }
int KoDDE_T_CONNECT(const char* topic) { return Send(KOMSG_DDE_T_CONNECT, 0, topic); }
int KoDDE_T_DISCONNECT() { return Send(KOMSG_DDE_T_DISCONNECT); }
int KoDDE_T_EXEC(const char* text) { return Send(KOMSG_DDE_T_EXEC, 0, text); }
