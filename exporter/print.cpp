/*
 * Builds the PDF in memory from one picture per page, and replaces `pdf` only once the whole book
 * has been written to a temporary file.
 */
#include "exporter/print.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>

#include "exporter/pages.h"

namespace exporter {
namespace {

constexpr double side = 210;  // in mm
// 210 mm / 25.4 * 300 dots per inch = 2480.3.
constexpr int dots = 2480;

}  // namespace

void exportForPrint(const files::path& pdf) {
  const Path picture = temporary / "page.jpg", finished = temporary / "book.pdf";
  QBuffer book;  // in memory, since QPdfWriter doesn't report a full disk when it writes to a file
  book.open(QIODevice::WriteOnly);
  {
    // The end of this block ends the painter and then the writer, which completes the PDF before
    // `book` is read.
    QPdfWriter writer(&book);
    writer.setTitle(QString::fromStdString(creator::book.ActualProjectName));
    writer.setResolution(300);
    writer.setPageSize(QPageSize(QSizeF(side, side), QPageSize::Millimeter));
    writer.setPageMargins({});
    QPainter painter(&writer);
    for (int page = 0; page <= int(editor::frame.size()); ++page) {
      if (page == 0)
        drawCover(Cover::ofBook);
      else
        drawPage(page, MovingElements::included);
      saveDrawing(picture, drawnPixels(dots));
      // The writer starts with a page open, so the cover needs no new one.
      if (page > 0) writer.newPage();
      painter.drawImage(QRect(0, 0, writer.width(), writer.height()),
                        QImage(QString::fromStdString(*fullPath(picture))));
    }
  }
  if (!writeFile(finished, {book.data().constData(), std::size_t(book.size())}))
    throw ExportError("The book can't be saved. Is the disk full?");
  replaceFile(finished, pdf);
}

}  // namespace exporter
