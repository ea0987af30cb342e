#include "engine/widgets/web_page.h"

#include <QAbstractTextDocumentLayout>
#include <QImage>
#include <QPainter>
#include <QTextBlock>
#include <QTextDocument>
#include <QUrl>
#include <set>

#include "engine/net/http.h"
#include "engine/stage/node.h"
#include "engine/text/font.h"

namespace engine {
namespace {

// Rich text that gets its pictures from here alone, never from the disk.
class Document : public QTextDocument {
 public:
  QUrl address;
  std::map<QUrl, QImage> pictures;
  std::set<QUrl> missing;

  void askForPictures() {  // laying it out only asks for those whose size it doesn't say
    for (auto block = begin(); block != end(); block = block.next())
      for (auto part = block.begin(); !part.atEnd(); ++part)
        if (auto format = part.fragment().charFormat(); format.isImageFormat())
          resource(ImageResource, format.toImageFormat().name());
  }

  QUrl onServer(const QString& name) const {  // or an invalid one
    const QUrl url = address.resolved(QUrl(name));
    return url.scheme() == address.scheme() && url.authority() == address.authority() ? url : QUrl();
  }

 private:
  QVariant loadResource(int type, const QUrl& name) override {
    const QUrl url = type == ImageResource ? onServer(name.toString()) : QUrl();
    if (!url.isValid()) return {};
    if (auto known = pictures.find(url); known != pictures.end()) return known->second;
    missing.insert(url);
    return {};
  }
};

// A long page is painted in pieces, as far as they are in view.
class Piece : public Content, public Lettering {
 public:
  Piece(std::shared_ptr<Document> document, double top, double pieceWidth, double pieceHeight)
      : document_(std::move(document)), top_(top) {
    width = pieceWidth;
    height = pieceHeight;
  }
  void paint(Painter& painter, const Node& node, const Matrix& place, double alpha) override {
    painter.picture(*this, place, {1, 1, 1, alpha}, node.blend);
  }
  void draw(QPainter& painter) override {
    painter.translate(0, -top_);
    document_->drawContents(&painter, QRectF(0, top_, width, height));
  }
  std::string describe() const override { return top_ == 0 ? document_->toPlainText().toStdString() : ""; }

 private:
  std::shared_ptr<Document> document_;
  double top_;
};

struct Browser : std::enable_shared_from_this<Browser> {
  Scroll view;  // its removal lets go of this
  double width = 0, height = 0;
  std::function<void()> failed;
  HttpCall loading;

  void open(const QUrl& address) {
    loading.cancel();
    loading = http({.url = address.toEncoded().toStdString()},
                   [self = shared_from_this(), address](const HttpAnswer& answer) {
                     if (!self->view.exists()) return;
                     if (!answer.ok()) {
                       if (auto tell = std::exchange(self->failed, nullptr)) tell();
                       return;
                     }
                     auto document = std::make_shared<Document>();
                     document->address = address;
                     self->lay(document, QString::fromStdString(answer.body));
                   });
  }

  // Lays it out, again with each picture that has come.
  void lay(const std::shared_ptr<Document>& document, const QString& html) {
    QFont font = letterFont();
    font.setPixelSize(20);
    document->setDefaultFont(font);
    document->setDocumentMargin(20);
    document->setHtml(html);
    document->setTextWidth(width);
    document->askForPictures();
    if (!document->missing.empty()) {
      const QUrl next = *document->missing.begin();
      document->missing.clear();
      loading = http({.url = next.toEncoded().toStdString()},
                     [self = shared_from_this(), document, html, next](const HttpAnswer& answer) {
                       document->pictures[next] =
                           answer.ok() ? QImage::fromData(QByteArray::fromStdString(answer.body)) : QImage();
                       if (self->view.exists()) self->lay(document, html);
                     });
      return;
    }
    show(document, document->size().height());
  }

  void show(const std::shared_ptr<Document>& document, double pageHeight) {
    constexpr double pieceHeight = 600;
    for (auto& old : view.content().children()) old.remove();
    rectangle(width, std::max(pageHeight, height)).anchor(topLeft).into(view.content());
    for (double top = 0; top < pageHeight; top += pieceHeight) {
      const double part = std::min(pieceHeight, pageHeight - top);
      auto piece = place(std::make_unique<Piece>(document, top, width, part), width, part);
      piece.anchor(topLeft).at(0, top).into(view.content());
      piece.onTap([self = weak_from_this(), document, piece, top](const Tap& tap) {
        auto [x, y] = piece.fromCanvas(tap.x, tap.y);
        const QString link = document->documentLayout()->anchorAt({x, y + top});
        const QUrl address = document->onServer(link);
        if (auto browser = self.lock(); browser && !link.isEmpty() && address.isValid())
          browser->open(address);
      });
    }
    view.scrollTo(0, 0);
  }
};

}  // namespace

Scroll webPage(const std::string& address, double width, double height, std::function<void()> failed) {
  auto browser = std::make_shared<Browser>();
  browser->view = scrollView({.width = width, .height = height, .bar = true});
  browser->width = width;
  browser->height = height;
  browser->failed = std::move(failed);
  browser->view.node()->atRemoval.emplace_back([browser] { browser->loading.cancel(); });
  browser->open(QUrl(QString::fromStdString(address)));
  return browser->view;
}

}  // namespace engine
