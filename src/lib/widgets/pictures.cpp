// Rows that show drawings: a preview, and a gallery to choose from.
#include <QAbstractListModel>
#include <QListView>
#include <QPainter>
#include <QSignalBlocker>

#include "lib/widgets/control.h"
#include "lib/widgets/samples.h"

namespace rows {

namespace {

constexpr QSize kThumbnail(96, 72);
constexpr QSize kCell(108, 100);  // with its name

class PictureView final : public QWidget {
 public:
  explicit PictureView(std::function<void(PX_DB&)> fill) : fill_(std::move(fill)) {}

  void GrowFrom(QSize& size) {
    size_ = &size;
    setMinimumSize(kThumbnail);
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

  void Show(bool) override { view_->Draw(); }

 private:
  PictureView* const view_;
};

// Draws each picture when it is seen first.
class Thumbnails final : public QAbstractListModel {
 public:
  using QAbstractListModel::QAbstractListModel;

  void Set(std::vector<Thumbnail> thumbnails) {
    beginResetModel();
    thumbnails_ = std::move(thumbnails);
    pictures_.assign(thumbnails_.size(), {});
    endResetModel();
  }

  const std::vector<Thumbnail>& Get() const { return thumbnails_; }
  int rowCount(const QModelIndex&) const override { return static_cast<int>(thumbnails_.size()); }

  QVariant data(const QModelIndex& index, int role) const override {
    const auto place = static_cast<std::size_t>(index.row());
    if (role == Qt::DisplayRole) return platform::ToQt(thumbnails_[place].name);
    if (role == Qt::SizeHintRole) return kCell;
    if (role != Qt::DecorationRole) return {};
    QPixmap& picture = pictures_[place];
    if (picture.isNull()) picture = QPixmap::fromImage(DrawPicture(thumbnails_[place].fill, kThumbnail));
    return picture;
  }

 private:
  std::vector<Thumbnail> thumbnails_;
  mutable std::vector<QPixmap> pictures_;
};

class GalleryRow final : public Control {
 public:
  GalleryRow(int id, int& chosen, Live<std::vector<Thumbnail>> thumbnails, QListView* view)
      : Control(id, view),
        view_(view),
        list_(new Thumbnails(view)),
        chosen_(chosen),
        thumbnails_(std::move(thumbnails)) {
    view->setModel(list_);
    view->setViewMode(QListView::IconMode);
    view->setMovement(QListView::Static);
    view->setResizeMode(QListView::Adjust);
    view->setUniformItemSizes(true);
    view->setIconSize(kThumbnail);
    view->setGridSize(kCell);
    view->setMinimumSize(4 * kCell.width() + 24, 3 * kCell.height() + 4);  // with a scroll bar
    QObject::connect(view->selectionModel(), &QItemSelectionModel::currentChanged, [this](const QModelIndex& now) {
      if (now.isValid()) Take(now.row());
    });
  }

  void Show(bool anew) override {
    const QSignalBlocker quiet(view_->selectionModel());
    std::vector<Thumbnail> thumbnails = thumbnails_();
    if (anew || !std::ranges::equal(thumbnails, list_->Get(), {}, &Thumbnail::name, &Thumbnail::name)) {
      list_->Set(std::move(thumbnails));
    }
    view_->setCurrentIndex(list_->index(chosen_));
  }

  std::function<void()> Keep() const override { return Keeping(chosen_); }

  bool Work(std::string_view name) override {
    const auto found = std::ranges::find(list_->Get(), name, &Thumbnail::name);
    if (found != list_->Get().end()) Take(static_cast<int>(found - list_->Get().begin()));
    return found != list_->Get().end();
  }

  std::string Shown() const override {
    const auto place = static_cast<std::size_t>(chosen_);
    return place < list_->Get().size() ? list_->Get()[place].name : "";
  }

 private:
  void Take(int place) {
    chosen_ = place;
    Changed();
  }

  QListView* const view_;
  Thumbnails* const list_;
  int& chosen_;
  const Live<std::vector<Thumbnail>> thumbnails_;
};

}  // namespace

void Draw(PX_DB& drawing, const PX_ELEMENT& element) { PXioAppendElement(&element, &drawing); }

Row Preview(int id, QSize size, std::function<void(PX_DB&)> fill) {
  auto* const view = new PictureView(std::move(fill));
  view->setFixedSize(size);
  return std::make_shared<PreviewRow>(id, view);
}

Row GrowingPreview(int id, QSize& size, std::function<void(PX_DB&)> fill) {
  auto* const view = new PictureView(std::move(fill));
  view->GrowFrom(size);
  return std::make_shared<PreviewRow>(id, view);
}

Row Gallery(int id, int& chosen, Live<std::vector<Thumbnail>> thumbnails) {
  return std::make_shared<GalleryRow>(id, chosen, std::move(thumbnails), new QListView);
}

}  // namespace rows
