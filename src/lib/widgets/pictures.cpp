// Rows that show drawings: a preview, and a gallery to choose from.
#include <QAbstractListModel>
#include <QBasicTimer>
#include <QCache>
#include <QListView>
#include <QPainter>
#include <QScreen>
#include <QSignalBlocker>

#include "lib/widgets/control.h"
#include "lib/widgets/samples.h"

namespace rows {

namespace {

// Keeps one finished image and only stretches it over the widget when painting, so fill_ runs in
// Draw and never in a paint event. A view with size_ set follows its layout; one without it keeps
// the size its maker fixed.
class PictureView final : public QWidget {
 public:
  explicit PictureView(std::function<void(PX_DB&)> fill) : fill_(std::move(fill)) {}

  // The caller's size is both read and written from here on, so it has to outlive the view. It is
  // the size hint at the start and later holds the last size seen on screen.
  void GrowFrom(QSize& size) {
    size_ = &size;
    setMinimumSize(kThumbnailSize);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
  }

  void Draw() {
    picture_ = DrawPicture(fill_, size());
    update();
  }

 private:
  QSize sizeHint() const override { return size_ != nullptr ? *size_ : QWidget::sizeHint(); }
  void paintEvent(QPaintEvent*) override { QPainter(this).drawImage(rect(), picture_); }

  void resizeEvent(QResizeEvent*) override {
    if (size_ == nullptr) return;
    // Layouts also resize a view before it is shown. Taking those sizes would overwrite the
    // remembered one before it was ever used as a hint.
    if (isVisible()) *size_ = size();
    Draw();
  }

  const std::function<void(PX_DB&)> fill_;
  QSize* size_ = nullptr;
  QImage picture_;
};

class PreviewRow final : public Control {
 public:
  PreviewRow(int id, PictureView* view) : Control(id, view), view_(view) {}

  // Draws again whatever the flag says, because the row cannot tell whether the values that fill_
  // reads have changed.
  void Show(bool) override { view_->Draw(); }

 private:
  PictureView* const view_;
};

// In the middle, so that the names stand in line.
QPixmap Fitted(const QImage& picture, QSize size) {
  if (picture.size() == size) return QPixmap::fromImage(picture);
  // Keeps the proportions and fills the rest with transparent edges. A picture of 200 by 100 for a
  // place of 80 by 80 becomes 80 by 40 and is drawn at (0, 20).
  const QImage scaled = picture.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
  QPixmap fitted(size);
  fitted.fill(Qt::transparent);
  QPainter(&fitted).drawImage((size.width() - scaled.width()) / 2, (size.height() - scaled.height()) / 2, scaled);
  return fitted;
}

QPixmap NoPicture(QSize size) {
  QPixmap picture(size);
  picture.fill(Qt::lightGray);
  QPainter painter(&picture);
  painter.drawText(picture.rect(), Qt::AlignCenter, platform::ToQt("プレビュー表示無し"_sj));
  return picture;
}

// The names at once, and each picture when it is seen: one after the other, so that nobody waits for them.
class Thumbnails final : public QAbstractListModel {
 public:
  // The view becomes the parent and so deletes the model. The blank pixmap has the full picture
  // size, so a cell looks the same in size before and after its picture arrives.
  Thumbnails(QListView* view, QSize size) : QAbstractListModel(view), view_(view), blank_(size) {
    blank_.fill(Qt::transparent);
  }

  // Pictures and wanted rows are known by row number alone, so both must go with the old list, or
  // new names would get old pictures. A timer still running finds nothing wanted and stops itself.
  void Set(std::vector<Thumbnail> thumbnails) {
    beginResetModel();
    thumbnails_ = std::move(thumbnails);
    pictures_.clear();
    wanted_.clear();
    endResetModel();
  }

  const std::vector<Thumbnail>& Get() const { return thumbnails_; }
  int rowCount(const QModelIndex&) const override { return static_cast<int>(thumbnails_.size()); }

  QVariant data(const QModelIndex& index, int role) const override {
    if (role == Qt::DisplayRole) return platform::ToQt(thumbnails_[static_cast<std::size_t>(index.row())].name);
    if (role == Qt::SizeHintRole) return view_->gridSize();
    if (role == Qt::ToolTipRole) {  // where the name is cut off
      const QString name = index.data().toString();
      const int margin = view_->style()->pixelMetric(QStyle::PM_FocusFrameHMargin) + 1;
      // The room for the name is what the cell has below the icon, less a margin at both sides. A
      // name that needs more height when wrapped to that width gets a tool tip; a shorter one gets
      // an empty value, which means none.
      const QRect room({}, view_->gridSize() - QSize(2 * margin, view_->iconSize().height()));
      const QRect needed = view_->fontMetrics().boundingRect(room, Qt::TextWrapAnywhere, name);
      return needed.height() > room.height() ? name : QVariant();
    }
    if (role != Qt::DecorationRole) return {};
    // Looking a picture up also marks it as recently used, so the cache gives up those that were
    // not painted for longest.
    if (const QPixmap* const picture = pictures_.object(index.row())) return *picture;
    // The view asks while it paints, so the row is only noted here and a blank returned at once. A
    // row may be noted several times before its turn; timerEvent drops the repeats.
    wanted_.push_back(index.row());
    // An interval of 0 fires when the event loop has nothing else waiting, which lets input and
    // painting go first. The cast is needed because data() is const but the timer wants its
    // receiver.
    idle_.start(0, const_cast<Thumbnails*>(this));
    return blank_;
  }

 private:
  // Handles one wanted row for each firing, so the window stays responsive between two pictures.
  // The timer keeps running until the list is empty.
  void timerEvent(QTimerEvent*) override {
    if (wanted_.empty()) return idle_.stop();
    const int place = wanted_.back();
    wanted_.pop_back();
    const QModelIndex seen = index(place);
    // A row that was scrolled away is dropped without a picture. Nothing is lost, as data() notes
    // it again when it is next painted.
    if (pictures_.contains(place) || !view_->viewport()->rect().intersects(view_->visualRect(seen))) return;
    const Thumbnail& thumbnail = thumbnails_[static_cast<std::size_t>(place)];
    const QSize size = blank_.size();
    // A thumbnail with its own picture function is asked for the image, which may have another
    // size or be null; otherwise its fill is drawn at the exact size.
    const QImage picture = thumbnail.picture ? thumbnail.picture() : DrawPicture(thumbnail.fill, size);
    pictures_.insert(place, new QPixmap(picture.isNull() ? NoPicture(size) : Fitted(picture, size)));
    // Makes the view paint this cell again, and data() then finds the picture in the cache.
    emit dataChanged(seen, seen, {Qt::DecorationRole});
  }

  QListView* const view_;
  QPixmap blank_;
  std::vector<Thumbnail> thumbnails_;
  QCache<int, QPixmap> pictures_{256};  // more than a screen shows
  mutable std::vector<int> wanted_;     // seen without a picture, the last first
  mutable QBasicTimer idle_;
};

// Asks for room for all its pictures, as far as the screen has it; a low one leaves it to other rows.
class GalleryView final : public QListView {
 public:
  // Starts with 4 by 3 cells and adds a column or a row until all pictures fit or three fifths of
  // the screen are used up. With cells of 100 by 100, 1920 by 1080 available and 20 pictures, the
  // limit is 1152 by 648 and the result 7 columns by 3 rows.
  QSize sizeHint() const override {
    const QSize cell = gridSize();
    const QSize most = screen()->availableSize() * 3 / 5;
    int columns = 4;
    int rows = 3;
    while (columns * rows < model()->rowCount()) {
      const bool growsWide = (columns + 1) * cell.width() <= most.width();
      const bool growsHigh = (rows + 1) * cell.height() <= most.height();
      if (!growsWide && !growsHigh) break;
      // Prefers a shape about twice as wide as high: a row is added only while the height is below
      // half the width, or when no further column fits.
      growsHigh && (!growsWide || rows * cell.height() < columns * cell.width() / 2) ? ++rows : ++columns;
    }
    return RoomFor(columns, rows);
  }
  QSize minimumSizeHint() const override { return RoomFor(4, 1); }

 private:
  void focusInEvent(QFocusEvent* event) override {  // Qt frames the first picture, which then looks chosen
    QListView::focusInEvent(event);
    // With a selection the current entry belongs to it and stays, so that the arrow keys go on
    // from there.
    if (!selectionModel()->hasSelection()) selectionModel()->clearCurrentIndex();
  }

  QSize RoomFor(int columns, int rows) const {  // with a scroll bar
    return {columns * gridSize().width() + 24, rows * gridSize().height() + 4};
  }
};

// What the variable holds: one place, or any number of them.
struct ChosenPlaces {
  // Places are row numbers in the list of thumbnails. The variable may hold some that the list
  // does not have, so Show and Shown leave those out.
  std::function<std::vector<int>()> get;
  std::function<void(const std::vector<int>& places)> take;
  std::function<std::function<void()>()> keep;
};

// Joins a list view to the variable behind ChosenPlaces. A click goes from the selection through
// take to the variable and then to Changed; Show goes the other way with the signals blocked.
class GalleryRow final : public Control {
 public:
  GalleryRow(int id, ChosenPlaces chosen, Live<std::vector<Thumbnail>> thumbnails, QSize size, QListView* view)
      : Control(id, view),
        view_(view),
        list_(new Thumbnails(view, size)),
        chosen_(std::move(chosen)),
        thumbnails_(std::move(thumbnails)) {
    view->setModel(list_);
    view->setViewMode(QListView::IconMode);
    view->setMovement(QListView::Static);
    view->setResizeMode(QListView::Adjust);
    view->setUniformItemSizes(true);
    view->setIconSize(size);
    view->setWordWrap(true);
    // Has to follow setModel, which gives the view a new selection model. The selected indexes
    // come in no fixed order, so they are sorted before the variable gets them.
    QObject::connect(view->selectionModel(), &QItemSelectionModel::selectionChanged, [this] {
      std::vector<int> places;
      for (const QModelIndex& index : view_->selectionModel()->selectedIndexes()) places.push_back(index.row());
      std::ranges::sort(places);
      chosen_.take(places);
      Changed();
    });
  }

  void Show(bool anew) override {
    // Without this, putting the selection back would count as a choice by the user, write to the
    // variable and report a change.
    const QSignalBlocker quiet(view_->selectionModel());
    std::vector<Thumbnail> thumbnails = thumbnails_();
    // Only names are compared, as the picture functions cannot be. New pictures under the same
    // names therefore appear only with `anew`. This comes before the selection, because resetting
    // the model empties it.
    if (anew || !std::ranges::equal(thumbnails, list_->Get(), {}, &Thumbnail::name, &Thumbnail::name)) {
      MakeRoomFor(thumbnails);
      list_->Set(std::move(thumbnails));
    }
    QItemSelection chosen;
    for (const int place : chosen_.get()) {
      // A place outside the list, such as -1, selects nothing.
      if (list_->hasIndex(place, 0)) chosen.select(list_->index(place), list_->index(place));
    }
    // With the selection already right, the current entry and the scroll position stay where the
    // user left them.
    if (chosen == view_->selectionModel()->selection()) return;
    view_->selectionModel()->select(chosen, QItemSelectionModel::ClearAndSelect);
    if (!chosen.isEmpty()) {
      const QModelIndex first = chosen.indexes().front();
      // Moves only the current entry; the selection was set just before and must not change with
      // it.
      view_->selectionModel()->setCurrentIndex(first, QItemSelectionModel::NoUpdate);
      // Once it has its size and has arranged them.
      QMetaObject::invokeMethod(
          view_, [view = view_] { view->scrollTo(view->currentIndex()); }, Qt::QueuedConnection);
    }
    // The view does not hear of the new selection while the signals are blocked, so it has to be
    // told to paint.
    view_->viewport()->update();
  }

  std::function<void()> Keep() const override { return chosen_.keep(); }

  // Signals are not blocked here, so the selection handler stores the choice and reports it as for
  // a click.
  bool Work(std::string_view name) override {
    const auto found = std::ranges::find(list_->Get(), name, &Thumbnail::name);
    if (found == list_->Get().end()) return false;
    const bool isOne = view_->selectionMode() == QListView::SingleSelection;
    // With several choices allowed, naming an entry twice takes it out again.
    view_->selectionModel()->select(list_->index(static_cast<int>(found - list_->Get().begin())),
                                    isOne ? QItemSelectionModel::ClearAndSelect : QItemSelectionModel::Toggle);
    return true;
  }

  // Reads the variable and not the selection. Places 0 and 2 of A, B and C give "A,C".
  std::string Shown() const override {
    std::string names;
    for (const int place : chosen_.get()) {
      if (place < 0 || static_cast<std::size_t>(place) >= list_->Get().size()) continue;
      names += (names.empty() ? "" : ",") + list_->Get()[static_cast<std::size_t>(place)].name;
    }
    return names;
  }

 private:
  // Long names have two lines.
  void MakeRoomFor(const std::vector<Thumbnail>& thumbnails) {
    constexpr QSize kAround(12, 28);
    const QFontMetrics font = view_->fontMetrics();
    const bool areLong = std::ranges::any_of(thumbnails, [&](const Thumbnail& one) {
      return font.horizontalAdvance(platform::ToQt(one.name)) > view_->iconSize().width();
    });
    view_->setGridSize(view_->iconSize() + kAround + QSize(0, areLong ? font.lineSpacing() : 0));
    // The size hints count in cells, so the layout has to ask for them again.
    view_->updateGeometry();
  }

  QListView* const view_;
  Thumbnails* const list_;
  const ChosenPlaces chosen_;
  const Live<std::vector<Thumbnail>> thumbnails_;
};

}  // namespace

void Draw(PX_DB& drawing, const PX_ELEMENT& element) { PXioAppendElement(&element, &drawing); }

Row Preview(int id, QSize size, std::function<void(PX_DB&)> fill) {
  auto* const view = new PictureView(std::move(fill));
  view->setFixedSize(size);
  return std::make_shared<PreviewRow>(id, view);
}

// The size must live as long as the row's view, which writes to it while it is resized.
Row GrowingPreview(int id, QSize& size, std::function<void(PX_DB&)> fill) {
  auto* const view = new PictureView(std::move(fill));
  view->GrowFrom(size);
  return std::make_shared<PreviewRow>(id, view);
}

Row Gallery(int id, int& chosen, Live<std::vector<Thumbnail>> thumbnails, QSize size) {
  ChosenPlaces places{.get = [&chosen] { return std::vector{chosen}; },
                      .take =
                          [&chosen](const std::vector<int>& taken) {
                            // An empty selection leaves the variable as it was, because a single
                            // number has no way to say that nothing is chosen.
                            if (!taken.empty()) chosen = taken.front();
                          },
                      .keep = [&chosen] { return Keeping(chosen); }};
  return std::make_shared<GalleryRow>(id, std::move(places), std::move(thumbnails), size, new GalleryView);
}

Row Gallery(int id, std::vector<int>& chosen, Live<std::vector<Thumbnail>> thumbnails, QSize size) {
  // Here an empty selection is a proper value and empties the vector.
  ChosenPlaces places{.get = [&chosen] { return chosen; },
                      .take = [&chosen](const std::vector<int>& taken) { chosen = taken; },
                      .keep = [&chosen] { return Keeping(chosen); }};
  auto* const view = new GalleryView;
  // Work reads this mode to decide between replacing the choice and toggling an entry.
  view->setSelectionMode(QListView::MultiSelection);
  return std::make_shared<GalleryRow>(id, std::move(places), std::move(thumbnails), size, view);
}

}  // namespace rows
