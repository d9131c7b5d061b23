// Windows written as rows. A row shows a variable and changes it; the window arranges them.
//
//   double height = 3;
//   Dialog window("文字"_sj, {Number(1004, "高さ"_sj, height, {.least = 1e-8}), OkCancel()});
//   if (window.Run() == 1) …
#pragma once

#include <QImage>
#include <QPointer>
#include <QWidget>

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "lib/widgets/layer_list.h"
#include "platform/text.h"

struct PX_DB;
struct PX_ELEMENT;

namespace rows {  // texts are code page 932, and limits count its bytes

// A value, or a function that is asked for it after each change.
template <class T>
class Live {
 public:
  Live() = default;
  Live(std::initializer_list<std::string> texts) : value_(texts) {}
  template <class From>
  requires(!std::same_as<std::remove_cvref_t<From>, Live>) Live(From&& from) {
    if constexpr (std::is_invocable_r_v<T, From&>) {
      ask_ = std::forward<From>(from);
    } else if constexpr (std::is_convertible_v<From, T>) {
      value_ = std::forward<From>(from);
    } else {  // a table
      value_ = T(std::begin(from), std::end(from));
    }
  }

  T operator()() const { return ask_ ? ask_() : value_; }
  bool IsNone() const { return !ask_ && value_ == T{}; }

 private:
  T value_{};
  std::function<T()> ask_;
};

using Caption = Live<std::string>;
using Entries = Live<std::vector<std::string>>;
using If = std::function<bool()>;

struct Limits {
  double least = -1e300;
  double most = 1e300;
  const char* refusal = "";     // empty: the usual words
  const char* title = nullptr;  // null: the window's
  int decimals = -1;            // that are shown; -1: as many as it has
  bool isBelowOne = false;      // a typed 50 means 1/50, as the caption says; 2/1 is 2
};

enum class Pick { LineType, LineWidth, StartMark, EndMark, Marker };

struct Thumbnail {
  std::string name;
  std::function<void(PX_DB& drawing)> fill;  // what it shows; asked when it is seen first
  std::function<QImage()> picture = {};      // or how it looks
};
inline constexpr QSize kThumbnailSize(96, 72);
EXPORTED void Draw(PX_DB& drawing, const PX_ELEMENT& element);  // for such pictures

class Control;
using Row = std::shared_ptr<Control>;

// ---- rows that hold a variable; it must outlive the window ----

EXPORTED Row Number(int id, Caption caption, double& value, Limits limits = {});
EXPORTED Row Whole(int id, Caption caption, int& value, Limits limits = {});
EXPORTED Row Text(int id, Caption caption, std::string& value, std::size_t mostBytes, int lines = 1);
EXPORTED Row ComboText(int id, Caption caption, std::string& value, std::size_t mostBytes, Entries entries);
EXPORTED Row Check(int id, Caption caption, int& value, int bit = 1);
EXPORTED Row Radio(int id, Caption caption, int& value, int meaning);
EXPORTED Row List(int id, Caption caption, int& value, Entries entries, int lines = 1);  // its place; 1: drops down
EXPORTED Row List(int id, Caption caption, std::vector<int>& chosen, Entries entries,
                  int lines);  // any number of them; a click takes one more or gives it back
EXPORTED Row Columns(int id, int columns, int lines, int& value, Entries entries);         // a list with several beside
EXPORTED Row Choose(int id, Caption caption, std::string& value, Entries entries);         // its text, as for fonts
EXPORTED Row ChooseInSteps(int id, Caption caption, std::string& value, Entries entries);  // with arrows beside it
EXPORTED Row Combo(int id, Caption caption, double& value, Entries entries, Limits limits = {});  // or typed: 1/50

// ---- rows that choose by the look; drawn as the drawing in front is ----

// Colours count from `first`; none given: the drawing's.
EXPORTED Row Colour(int id, Caption caption, int& value, int first = 1, Live<std::vector<std::uint32_t>> colours = {});
// None given: all of the kind.
EXPORTED Row Picker(int id, Caption caption, Pick kind, int& value, std::vector<int> offered = {});
EXPORTED Row Layer(int id, Caption caption, int& page, int& layer, Live<LayerList> layers = {});  // none: the drawing's
EXPORTED Row Gallery(int id, int& chosen, Live<std::vector<Thumbnail>> thumbnails, QSize size = kThumbnailSize);
EXPORTED Row Gallery(int id, std::vector<int>& chosen, Live<std::vector<Thumbnail>> thumbnails,
                     QSize size = kThumbnailSize);  // any number of them; a click takes one more or gives it back
// Only looked at: one entry of a picker.
EXPORTED Row Sample(Pick kind, Live<int> number);
EXPORTED Row ColourSample(Live<int> number);

// ---- rows that hold none ----

EXPORTED Row Preview(int id, QSize size, std::function<void(PX_DB& drawing)> fill);          // anew after each change
EXPORTED Row GrowingPreview(int id, QSize& size, std::function<void(PX_DB& drawing)> fill);  // with its window
EXPORTED Row Button(int id, Caption caption, std::function<void()> press = {});              // 1 is OK, 2 cancels
// "上" and "下", with this id and the next: the chosen entry of a list and its neighbour change places.
EXPORTED Row UpDown(int id, int& chosen, Live<int> count, std::function<void(int, int)> swap);
EXPORTED Row OkCancel(const char* ok = "OK", const char* cancel = "ｷｬﾝｾﾙ"_sj);  // null: without
EXPORTED Row Note(Caption caption);                                             // is only read
EXPORTED Row Own(int id, QWidget& widget, std::function<void()> show = {});     // trees, tables

// ---- arranging them ----

EXPORTED Row Beside(std::vector<Row> rows);                     // a check box in front becomes the caption of the rest
EXPORTED Row Box(const char* caption, std::vector<Row> rows);   // null: a column without a frame
EXPORTED Row Page(const char* caption, std::vector<Row> rows);  // behind a tab
EXPORTED Row Enabled(If condition, Row row);
EXPORTED Row Visible(If condition, Row row);
EXPORTED Row OnDoubleClick(int button, Row list);  // or a gallery: presses the button

}  // namespace rows

class Dialog;

// Rows as a widget: the tool panel, a page of the settings.
class EXPORTED Form : public QWidget {
 public:
  explicit Form(std::vector<rows::Row> rows);
  ~Form() override;

  void On(int id, std::function<void()> act);  // after a row was changed, or a button pressed
  void Refresh();                              // after variables were changed from outside
  bool IsInOrder();                            // says what the first row refuses, and goes there
  std::function<void()> Keep() const;          // gives what puts back all that is held now

  int Focused() const;  // the id of its row, 0 for none
  void Focus(int id);   // 0: the first field

  // For scripts and tests. Boxes take "on" and "off", lists an entry's text; buttons are pressed. False when there is
  // no such row now, or it does not take this.
  bool Work(int id, std::string_view value);
  std::string Shown(int id) const;

 protected:
  bool event(QEvent* event) override;
  bool eventFilter(QObject* list, QEvent* event) override;

 private:
  friend rows::Control;
  friend Dialog;
  void Add(rows::Control& control);
  void Show(bool anew);
  void Changed(int id, bool anew);
  rows::Control* Find(int id) const;

  const std::vector<rows::Row> rows_;
  std::vector<rows::Control*> controls_;  // the same with all that they hold
  std::multimap<int, std::function<void()>> acts_;
};

// The place of a window, moved and made smaller until the whole window with its frame is on the screen.
EXPORTED QRect OnScreen(const QWidget& window, QRect place);

// Rows in a window of their own. What it does must not delete it.
class EXPORTED Dialog : private Form {
 public:
  Dialog(std::string_view caption, std::vector<rows::Row> rows);
  ~Dialog() override;

  using Form::Focus, Form::Focused, Form::On, Form::Refresh, Form::Shown, Form::Work, Form::window;
  void Accepts(std::function<bool()> mayClose);  // asked for OK, when every row is in order

  int Run();  // until it is closed: 1 for OK, 2 for cancel, which puts back what all held, or what End was given
  int RunAt(QPoint& place);  // on the screen, where the user leaves it; x below 0: wherever there is room
  // Beside the program, which goes on, whatever window was in front; nothing is put back, and On(2, …) hears of its
  // closing.
  void Open();
  // The same for what stands by: the program keeps the keys. The place is counted from the program's, and
  // follows the user; a null one becomes the lower right. A low one leaves most of the drawing in sight.
  void OpenAt(QPoint& place, bool isLow = false);
  void End(int result);

  static Dialog* Front();  // the one that the user can work now, null without any

 private:
  class Window;
  void Prepare(QWidget* owner);

  QPointer<Window> window_;
  std::function<bool()> mayClose_;
};
