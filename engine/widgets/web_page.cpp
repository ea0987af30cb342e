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

// Rich text whose pictures come only from `pictures`, never from the disk.
class Document : public QTextDocument {
 public:
  QUrl address;
  std::map<QUrl, QImage> pictures;
  std::set<QUrl> missing;

  // Requests all pictures of the page. The layout itself only requests those without a given size.
  void requestPictures() {
    for (auto block = begin(); block != end(); block = block.next())
      for (auto part = block.begin(); !part.atEnd(); ++part)
        if (auto format = part.fragment().charFormat(); format.isImageFormat())
          resource(ImageResource, format.toImageFormat().name());
  }

  QUrl onServer(const QString& name) const {  // invalid if it is on another server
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

// A section of the page. Only the visible sections of a long page are painted.
class PageSection : public Content, public QtSource {
 public:
  PageSection(std::shared_ptr<Document> document, double top, double sectionWidth, double sectionHeight)
      : document_(std::move(document)), top_(top) {
    width = sectionWidth;
    height = sectionHeight;
  }
  void paint(Painter& painter, const Node& node, const Matrix& transform, double alpha) override {
    painter.picture(*this, transform, {1, 1, 1, alpha}, node.blend);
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
  Scroll view;  // its removal releases this object
  double width = 0, height = 0;
  std::function<void()> failed;
  HttpCall loading;

  void open(const QUrl& address) {
    loading.cancel();
    loading = http({.url = address.toEncoded().toStdString()},
                   [self = shared_from_this(), address](const HttpResponse& response) {
                     if (!self->view.exists()) return;
                     if (!response.ok()) {
                       if (auto report = std::exchange(self->failed, nullptr)) report();
                       return;
                     }
                     auto document = std::make_shared<Document>();
                     document->address = address;
                     self->layOut(document, QString::fromStdString(response.body));
                   });
  }

  // Lays the page out, and again after each picture that has been loaded.
  void layOut(const std::shared_ptr<Document>& document, const QString& html) {
    QFont font = letterFont();
    font.setPixelSize(20);
    document->setDefaultFont(font);
    document->setDocumentMargin(20);
    document->setHtml(html);
    document->setTextWidth(width);
    document->requestPictures();
    if (!document->missing.empty()) {
      const QUrl next = *document->missing.begin();
      document->missing.clear();
      loading = http({.url = next.toEncoded().toStdString()}, [self = shared_from_this(), document, html,
                                                               next](const HttpResponse& response) {
        document->pictures[next] =
            response.ok() ? QImage::fromData(QByteArray::fromStdString(response.body)) : QImage();
        if (self->view.exists()) self->layOut(document, html);
      });
      return;
    }
    show(document, document->size().height());
  }

  void show(const std::shared_ptr<Document>& document, double pageHeight) {
    constexpr double sectionHeight = 600;
    for (auto& old : view.content().children()) old.remove();
    rectangle(width, std::max(pageHeight, height)).anchor(topLeft).into(view.content());
    for (double top = 0; top < pageHeight; top += sectionHeight) {
      const double part = std::min(sectionHeight, pageHeight - top);
      auto section = createNode(std::make_unique<PageSection>(document, top, width, part), width, part);
      section.anchor(topLeft).at(0, top).into(view.content());
      section.onTap([self = weak_from_this(), document, section, top](const Tap& tap) {
        auto [x, y] = section.fromCanvas(tap.x, tap.y);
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
