// Stands in for the main program: keeps what it hears and answers as the test tells it.
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <vector>

#include "lib/cadapi/cadapi.h"

struct FakeMainWindow final : platform::MessageTarget {
  FakeMainWindow() {
    KO_SYSPARA_TABLE table{};
    KoSetPara2(Id(), &table);
    answers[KOMSG_GET_ACTIVE_VIEW] = [](auto, auto) { return 77; };
    answers[KOMSG_INPUT_SCALE] = [this](auto operation, auto block) { return Scale(operation, block); };
  }
  ~FakeMainWindow() override {
    KO_SYSPARA_TABLE table{};
    KoSetPara2(0, &table);
  }

  std::intptr_t OnMessage(const platform::Message& message) override {
    heard.push_back(static_cast<KOMSG>(message.id));
    const auto answer = answers.find(message.id);
    return answer == answers.end() ? 0 : answer->second(message.wParam, message.lParam);
  }

  // Answers a message and keeps a copy of the block that came with it.
  template <class Block>
  void Keep(KOMSG message, Block& kept, std::intptr_t answer = 1) {
    answers[message] = [&kept, answer](auto, auto block) {
      kept = *reinterpret_cast<Block*>(block);
      return answer;
    };
  }

  // Drawing units are half as large as what commands give; only the figures that the tests use are converted.
  std::intptr_t Scale(std::intptr_t operation, std::intptr_t block) {
    const bool toInput = operation == KO_SCALE_DB_TO_INPUT || operation == KO_SCALE_POINT_TO_INPUT ||
                         operation == KO_SCALE_ELEMENT_TO_INPUT;
    const double factor = toInput ? 0.5 : 2;
    const auto scale = [factor](DPOINT& point) { point = {point.x * factor, point.y * factor, point.z}; };
    switch (operation) {
      case KO_SCALE_DB_TO_INPUT:
      case KO_SCALE_INPUT_TO_DB: *reinterpret_cast<double*>(block) = factor; break;
      case KO_SCALE_POINT_TO_INPUT:
      case KO_SCALE_POINT_TO_DB: scale(*reinterpret_cast<DPOINT*>(block)); break;
      case KO_SCALE_ELEMENT_TO_INPUT:
      case KO_SCALE_ELEMENT_TO_DB: {
        auto& element = *reinterpret_cast<PX_ELEMENT*>(block);
        scale(element.line.start);
        if (element.type == PX_TYPE_LINE) scale(element.line.end);
        if (element.type == PX_TYPE_ARC) element.arc.radius *= factor;
        break;
      }
    }
    return 1;
  }

  std::map<std::uint32_t, std::function<std::intptr_t(std::intptr_t, std::intptr_t)>> answers;
  std::vector<KOMSG> heard;
};
