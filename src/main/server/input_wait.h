// Someone who waits for the user: a command, or a service of the main program inside a command's wait.
#pragma once

#include <deque>

#include "main/panels/panels.h"
#include "main/server/server.h"

class QEventLoop;

struct Happening {
  std::uint32_t event = 0;  // PEV
  DPOINT cursor{};          // where the cursor was: it may have moved on before a click is answered
  std::int32_t partKind = 0;
  std::int32_t partId = 0;
  std::int32_t partValue = 0;
  std::optional<ShownPart> shown;  // by the part, then
  std::string text;                // from another program
  bool duringWait = false;
};

// The innermost takes what the user does; the one around it goes on when that has ended, with all that it was.
class InputWait {
 public:
  InputWait();
  ~InputWait();
  InputWait(const InputWait&) = delete;
  InputWait& operator=(const InputWait&) = delete;

  // Sleeps until something happens that the state's mask accepts. 0 when it is to end.
  std::intptr_t Next(KO_EVENT_BLOCK& block);
  bool IsWaiting() const { return loop_ != nullptr; }
  bool IsIdle() const { return IsWaiting() && happenings_.empty(); }
  bool IsOfCommand() const { return around_ == nullptr; }
  InputWait* Around() const { return around_; }

  void Add(Happening happening);
  void Forget();  // what happened before a command began is not meant for it

  CmdEventState state;  // shows the first of the happenings

 private:
  void ShowFirst();
  bool AwaitHappening();
  std::optional<std::intptr_t> Answer(const Happening& happening, KO_EVENT_BLOCK& block);  // nothing: goes on waiting
  std::optional<std::intptr_t> AnswerPart(const Happening& happening, KO_EVENT_BLOCK& block);
  std::optional<std::intptr_t> AnswerMotion(const Happening& happening, KO_EVENT_BLOCK& block);

  InputWait* around_;
  std::deque<Happening> happenings_;  // one turn of the event loop can bring several
  std::deque<Happening> forLater_;    // was done in the panel while nobody asked for it
  QEventLoop* loop_ = nullptr;
  DPOINT lastCursor_{};
};

bool IsAnyoneWaiting();  // and does not reckon, whatever has happened meanwhile
