// The chooser for the user's picture folder: thumbnails, the newest first. A tap chooses a picture.
#include <QApplication>
#include <QCache>
#include <QDir>
#include <QElapsedTimer>
#include <QListView>
#include <QPixmap>
#include <QPointer>
#include <QScroller>
#include <QStandardPaths>
#include <QStyle>

#include "engine/base/events.h"
#include "engine/photos/dialog.h"
#include "engine/photos/reading.h"

namespace engine {
namespace {

constexpr QSize thumbnail(290, 218), cell(302, 252);  // a cell has room for a folder's name

QImage readThumbnail(const QString& file) {
  QImageReader reader(file);
  QImage picture = readUpright(reader, reader.size().scaled(thumbnail, Qt::KeepAspectRatio));
  picture.setDevicePixelRatio(1);  // Qt sets 2 for a file name with "@2x"
  return picture;
}

// The model of a folder and its pictures. Only reads the visible pictures.
class Album : public QAbstractListModel {
 public:
  using QAbstractListModel::QAbstractListModel;

  void open(const QString& folder) {
    QStringList patterns;  // includes WebP if its plugin is installed
    for (auto& format : QImageReader::supportedImageFormats()) patterns << "*." + QString(format);
    beginResetModel();
    unread_.clear();
    files_ = QDir(folder).entryInfoList(patterns, QDir::AllDirs | QDir::Files | QDir::NoDotAndDotDot,
                                        QDir::Time | QDir::DirsFirst);
    endResetModel();
  }
  const QFileInfo& fileAt(const QModelIndex& index) const { return files_[index.row()]; }
  bool hasPictures() const { return !files_.isEmpty() && files_.back().isFile(); }

  int rowCount(const QModelIndex& above) const override { return above.isValid() ? 0 : int(files_.size()); }

  QVariant data(const QModelIndex& index, int role) const override {
    if (role == Qt::DisplayRole) return fileAt(index).isDir() ? fileAt(index).fileName() : QString();
    if (role == Qt::SizeHintRole) return cell;
    if (role != Qt::DecorationRole) return {};
    if (fileAt(index).isDir()) return QApplication::style()->standardIcon(QStyle::SP_DirIcon);
    const QString file = fileAt(index).filePath();
    if (!thumbnails_.contains(file)) thumbnails_.insert(file, new QPixmap);  // empty until the file is read
    const QPixmap shown = *thumbnails_.object(file);
    if (shown.isNull() && !reading_.contains(file)) {
      unread_.removeOne(index);
      unread_.append(index);
      readNext();
    }
    return shown;
  }

 private:
  // Starts with the pictures that were painted last, since they are visible. Those that the user has scrolled
  // far past aren't read. At most four are on their way at once, so that the chosen picture doesn't wait.
  void readNext() const {
    while (!unread_.isEmpty() && reading_.size() < 4) {
      const QPersistentModelIndex index = unread_.takeLast();
      const QString file = fileAt(index).filePath();
      if (!thumbnails_.contains(file)) continue;
      reading_.insert(file);
      inBackground([=] { return readThumbnail(file); },
                   [=, album = QPointer(const_cast<Album*>(this))](QImage picture) {
                     if (!album) return;
                     const QIcon unreadable = QApplication::style()->standardIcon(QStyle::SP_FileIcon);
                     album->thumbnails_.insert(file,
                                               new QPixmap(picture.isNull() ? unreadable.pixmap(thumbnail)
                                                                            : QPixmap::fromImage(picture)));
                     album->reading_.remove(file);
                     Q_EMIT album->dataChanged(index, index);
                     album->readNext();
                   });
    }
  }

  QFileInfoList files_;
  mutable QCache<QString, QPixmap> thumbnails_{200};  // a large display shows more than 100
  mutable QModelIndexList unread_;
  mutable QSet<QString> reading_;
};

class Chooser : public PhotoDialog {
 public:
  explicit Chooser(PhotoAnswer answer) : PhotoDialog("Choose a picture", std::move(answer)) {
    back_->setAutoDefault(false);
    top->addWidget(back_, 0, 0, Qt::AlignLeft);
    all->addWidget(list_);
    list_->setModel(album_);
    list_->setViewMode(QListView::IconMode);
    list_->setMovement(QListView::Static);
    list_->setResizeMode(QListView::Adjust);
    list_->setUniformItemSizes(true);
    list_->setIconSize(thumbnail);
    list_->setGridSize(cell + QSize(6, 6));
    list_->setTextElideMode(Qt::ElideMiddle);
    list_->setVerticalScrollMode(QListView::ScrollPerPixel);
    QScroller::grabGesture(list_->viewport(), QScroller::LeftMouseButtonGesture);
    nothing_->setAlignment(Qt::AlignCenter);
    all->addWidget(nothing_);
    connect(back_, &QPushButton::clicked, [this] { openFolder(QFileInfo(folder_).path()); });
    connect(list_, &QListView::clicked, [this](const QModelIndex& index) { choose(album_->fileAt(index)); });

    QDir pictures(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
    openFolder(pictures.exists() ? pictures.path() : QDir::homePath());
    openOverApp();
  }

 private:
  void openFolder(const QString& folder) {
    folder_ = folder;
    album_->open(folder);
    const bool hasOnlyFolders = album_->rowCount({}) > 0 && QDir(folder).isEmpty(QDir::Files);
    nothing_->setVisible(!album_->hasPictures() && !hasOnlyFolders);
    back_->setEnabled(!QDir(folder).isRoot());
    opened_.start();
  }

  void choose(const QFileInfo& chosen) {
    // Ignores the second tap of a double tap on a folder.
    if (!opened_.hasExpired(QApplication::doubleClickInterval())) return;
    if (chosen.isDir()) return openFolder(chosen.filePath());
    QFile file(chosen.filePath());
    if (!file.open(QFile::ReadOnly))
      print("Can't read the chosen picture: " + file.errorString().toStdString());
    take(file.readAll().toStdString());
  }

  QPushButton* back_ = new QPushButton("Back");
  QListView* list_ = new QListView;
  QLabel* nothing_ =
      new QLabel("There are no pictures here that the app can read.\nJPEG and PNG always work.");
  Album* album_ = new Album(this);
  QString folder_;
  QElapsedTimer opened_;
};

}  // namespace

void choosePicture(PhotoAnswer answer) { new Chooser(std::move(answer)); }

}  // namespace engine
