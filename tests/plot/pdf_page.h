// A page of a PDF as one sees it, in millimetres from its upper left corner.
#pragma once

#include <QImage>
#include <QPointF>
#include <QProcess>

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>
#include <optional>

class PdfPage {
 public:
  explicit PdfPage(std::filesystem::path file) : file_(std::move(file)) {}

  // The part of the page, a pixel for each 1 / `dpi` inch.
  QImage Part(double left, double top, double width, double height, int dpi) const {
    const auto pixels = [&](double millimetres) {
      return QString::number(static_cast<int>(std::lround(millimetres * dpi / 25.4)));
    };
    using namespace Qt::StringLiterals;
    return Picture({u"-r"_s, QString::number(dpi), u"-x"_s, pixels(left), u"-y"_s, pixels(top), u"-W"_s, pixels(width),
                    u"-H"_s, pixels(height)});
  }
  QImage Whole(int longerSide) const { return Picture({QStringLiteral("-scale-to"), QString::number(longerSide)}); }

  // Where the arms of a cross meet, within 4 mm of the point.
  std::optional<QPointF> CrossNear(double x, double y) const {
    constexpr int kDpi = 600;
    constexpr double kReach = 4;
    const double left = std::lround((x - kReach) * kDpi / 25.4) * 25.4 / kDpi;
    const double top = std::lround((y - kReach) * kDpi / 25.4) * 25.4 / kDpi;
    const QImage part = Part(left, top, 2 * kReach, 2 * kReach, kDpi);
    std::vector<double> columns(static_cast<std::size_t>(part.width()));
    std::vector<double> rows(static_cast<std::size_t>(part.height()));
    for (int row = 0; row < part.height(); ++row) {
      for (int column = 0; column < part.width(); ++column) {
        const double ink = 255 - qGray(part.pixel(column, row));
        columns[static_cast<std::size_t>(column)] += ink;
        rows[static_cast<std::size_t>(row)] += ink;
      }
    }
    const auto column = Middle(columns);
    const auto row = Middle(rows);
    if (!column || !row) return std::nullopt;
    return QPointF(left + *column * 25.4 / kDpi, top + *row * 25.4 / kDpi);
  }

  std::string Texts() const { return Run(QStringLiteral("pdftotext"), {Name(), QStringLiteral("-")}).toStdString(); }

 private:
  QString Name() const { return QString::fromStdString(file_.string()); }

  static QByteArray Run(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished(60'000) && process.exitCode() == 0) << process.readAllStandardError().data();
    return process.readAllStandardOutput();
  }

  QImage Picture(const QStringList& options) const {
    const QByteArray picture =
        Run(QStringLiteral("pdftoppm"), QStringList{QStringLiteral("-singlefile")} + options + QStringList{Name()});
    return QImage::fromData(picture, "PPM").convertToFormat(QImage::Format_RGB32);
  }

  // Of the pixels that are filled for most of their length.
  static std::optional<double> Middle(const std::vector<double>& ink) {
    double sum = 0;
    double moment = 0;
    for (std::size_t i = 0; i < ink.size(); ++i) {
      if (ink[i] < 0.3 * 255 * static_cast<double>(ink.size())) continue;
      sum += ink[i];
      moment += ink[i] * (static_cast<double>(i) + 0.5);
    }
    return sum > 0 ? std::optional(moment / sum) : std::nullopt;
  }

  std::filesystem::path file_;
};
