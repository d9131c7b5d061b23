#include <QImage>

#include "lib/drawdb/drawdb.h"

CViewDrawSurface::CViewDrawSurface() : picture_(std::make_unique<QImage>()) {}
CViewDrawSurface::~CViewDrawSurface() = default;

void CViewDrawSurface::Resize(int width, int height, double density) {
  const QSize pixels = (QSizeF(width, height) * density).toSize();
  if (picture_->size() != pixels) *picture_ = QImage(pixels, QImage::Format_RGB32);
  picture_->setDevicePixelRatio(density);
}

void CViewDrawSurface::Release() { *picture_ = QImage(); }
