#include "exporter/package.h"

#include <zip.h>

#include <algorithm>
#include <future>

#include "app/Reader/simple_reader/parts.h"
#include "app/creator/files.h"
#include "app/creator/voices.h"
#include "app/creator/xml_text.h"
#include "app/editor/element.h"
#include "app/effects/recorded.h"
#include "app/parse/parsehandler.h"
#include "exporter/pages.h"

namespace exporter {
namespace {

using creator::XmlAttributes, creator::XmlText;

const Path package = temporary / "package";

void addFile(const Path& file, const std::string& name) {
  if (fileExists(package / name)) return;  // another element uses it, too
  if (!copyFile(file, package / name)) throw ExportError(file.name + " can't be copied. Is the disk full?");
}
void addFileIfExists(const Path& file, const std::string& name) {
  if (fileExists(file)) addFile(file, name);
}

// ---- Moving elements ----

// Converts positions that were recorded on the editor's canvas. The results are positions on the reader's
// screen, where the open frame is enlarged.
struct Mapping {
  editor::CanvasMapping recorded, onPage, onScreen;
  double x(double value) const { return onScreen.toCanvasX(onPage.toCanvasX(recorded.fromCanvasX(value))); }
  double y(double value) const { return onScreen.toCanvasY(onPage.toCanvasY(recorded.fromCanvasY(value))); }
  double scale(double value) const { return onScreen.scale * onPage.scale * value; }
};

Mapping mappingFor(const Box& frame, int row) {
  const Reader::FrameRectangle place{frame.left, frame.top, frame.width(), frame.height()};
  const double scale = std::min(canvasWidth / place.w, canvasHeight / place.h);
  const auto [x, y] = Reader::simple_reader::pageCorner(place, scale, canvasHeight / pageSide);
  return {preview::form->workspace.editing, pageMapping(row), {x, y, scale}};
}

XmlAttributes positions(const objectAnimation& effect, const Mapping& mapping) {
  return {{"startX", std::round(mapping.x(effect.startX))},  // the reader would round them down
          {"startY", std::round(mapping.y(effect.startY))},
          {"endX", std::round(mapping.x(effect.endX))},
          {"endY", std::round(mapping.y(effect.endY))},
          {"delay", effect.delay.value_or(0)}};
}

// Writes a page effect for a picture. `name`: the picture's name in the folder "effects".
void writeReplay(XmlText& text, const std::string& name, const objectAnimation& effect,
                 const ElementPose& pose, const Mapping& mapping) {
  text.open("effect", {{"effectName", "playCreatorAnimation"}, {"effectType", "page"}});
  text.element("creatorAnim", XmlAttributes{{"effectName", effect.effectName}, {"pngName", name}} +
                                  positions(effect, mapping) +
                                  XmlAttributes{{"startScaleX", mapping.scale(effect.startScaleX)},
                                                {"startScaleY", mapping.scale(effect.startScaleY)},
                                                {"endScaleX", mapping.scale(effect.endScaleX)},
                                                {"endScaleY", mapping.scale(effect.endScaleY)},
                                                {"startAlpha", pose.alpha},
                                                {"endAlpha", pose.alpha},
                                                {"rotation", pose.rotation},
                                                {"transitTime", *effect.transitTime}});
  text.close();
}

// Copies a picture to the folder "effects" and returns its name there.
std::string addPicture(const std::string& file) {
  // The path of a child's own picture begins with "Project/", which stands for the book's folder. Only the
  // file's name is kept.
  const std::string name = file.starts_with("Project/") ? file.substr(file.rfind('/') + 1) : file;
  const auto dot = std::min(name.rfind('.'), name.size());
  const Path picture = editor::pictureFile(file);
  addFile(picture, "effects/" + name);
  auto sharper = [=](std::string of) { return of.insert(of.rfind('.'), "@2x"); };
  if (dot != name.size()) addFileIfExists(picture.base / sharper(picture.name), "effects/" + sharper(name));
  return name;
}

void writePicture(XmlText& text, const creator::projectObject& element, const Mapping& mapping) {
  objectAnimation effect = element.effect;
  // In the editor these two effects don't change the size, but in the reader they would.
  if (effect.effectName == "Move" || effect.effectName == "SpinNMove") {
    effect.endScaleX = effect.startScaleX;
    effect.endScaleY = effect.startScaleY;
  }
  // With these effects, an element swings between two points. The reader always swings it to the right or
  // down from the first point. If the second point is on the other side, the two points are swapped, which
  // gives the same movement.
  if (effect.effectName == "Float" && effect.endX < effect.startX) std::swap(effect.startX, effect.endX);
  if (effect.effectName == "Fly" && effect.endY < effect.startY) std::swap(effect.startY, effect.endY);
  // Without a time, the reader would play most effects twice as fast as the preview.
  if (!effect.transitTime) effect.transitTime = effect.effectName == "Blink" ? 500 : 1000;
  writeReplay(text, addPicture(element.object), effect,
              {.rotation = element.rotation, .alpha = element.alpha}, mapping);
}

// Writes a still element that is in front of moving ones. The reader draws moving elements on top of the
// page, so they would cover the still element if it were a part of the page. It is written as an effect
// instead: a picture that "moves" to the place where it already is. If the element is clipped by its frame,
// or isn't a picture, a new picture is drawn for it.
void writeStill(XmlText& text, creator::projectObject& element, int row, const editor::FrameKind& frame,
                const std::string& name) {
  const Box area = areaOnPage(frame), whole = drawSingleElement(element, row, frame),
            visible{std::max(whole.left, area.left), std::max(whole.top, area.top),
                    std::min(whole.right, area.right), std::min(whole.bottom, area.bottom)};
  if (visible.width() <= 0 || visible.height() <= 0) return;
  Mapping mapping = mappingFor(area, row);
  mapping.recorded = {};
  creator::projectObject still = element;
  std::string picture = name + ".png";
  if (element.kind() == creator::Kind::picture && visible == whole) {
    picture = addPicture(element.object);
  } else {
    const double left = std::floor(visible.left), top = std::floor(visible.top),
                 right = std::ceil(visible.right), bottom = std::ceil(visible.bottom);
    savePart({left, top, right, bottom}, package / ("effects/" + name));
    still = {.x = (left + right) / 2, .y = (top + bottom) / 2};
    mapping.onPage = {};
  }
  const double x = still.x, y = still.y, xScale = still.xScale, yScale = still.yScale;
  writeReplay(text, picture,
              {.effectName = "Move",
               .startX = x,
               .startY = y,
               .endX = x,
               .endY = y,
               .startScaleX = xScale,
               .startScaleY = yScale,
               .endScaleX = xScale,
               .endScaleY = yScale,
               .transitTime = 1},
              {.rotation = still.rotation, .alpha = still.alpha}, mapping);
}

// The reader tells the characters of a frame apart by their files, so each character gets its own copies.
// They are in a folder "spine_example", where the reader expects skeletons that aren't encrypted: other
// schools have other keys, and so have tablets that got their packs before their school's settings.
void writeCharacter(XmlText& text, const creator::projectObject& element, const Mapping& mapping,
                    int number) {
  const std::string folder = "spine_example/" + std::to_string(number) + "/";
  const auto skeleton = parseHandlerPBF->decryptJsonData(element.jsonPath, documents);
  if (!skeleton || !writeFile(package / (folder + element.jsonPath), *skeleton))
    throw ExportError(element.jsonPath + " can't be copied. Is the disk full?");
  for (auto& file : listFolder(documents / element.assetsPath))
    if (file.ends_with(".png"))
      addFile(documents / element.assetsPath / file, folder + element.assetsPath + "/" + file);

  const auto& effect = element.effect;
  text.open("effect", {{"effectName", "Animation"}, {"effectType", "page"}});
  text.element("Animation", XmlAttributes{{"animIndex", "id" + std::to_string(number)},
                                          {"onStart", "true"},
                                          {"spineLoop", "true"},
                                          {"stopAnimAfterTransit", "true"},
                                          {"jsonPath", folder + element.jsonPath},
                                          {"assetsPath", folder + element.assetsPath},
                                          {"animation", effect.effectName}} +
                                positions(effect, mapping) +
                                XmlAttributes{{"xScaleStart", mapping.scale(effect.startScaleX)},
                                              {"yScaleStart", mapping.scale(effect.startScaleY)},
                                              {"xScaleEnd", mapping.scale(effect.endScaleX)},
                                              {"yScaleEnd", mapping.scale(effect.endScaleY)},
                                              {"startAlpha", element.alpha},
                                              {"endAlpha", element.alpha},
                                              {"transitTime", effect.transitTime.value_or(500)}});
  text.close();
}

// Writes the elements of a frame from the back to the front. Skips the still elements behind all moving ones,
// because the picture of the page already contains them.
void writeEffects(XmlText& text, int page, int frame, const editor::FrameKind& kind) {
  int characters = 0, stillCount = 0;
  bool somethingMoves = false;
  auto& rows = editor::arr[page - 1];
  for (int row = 0; row < int(rows.size()); ++row)
    for (auto& element : rows[row]) {
      if (preview::frameOf(element, page, row) != frame) continue;
      const Mapping mapping = mappingFor(areaOnPage(kind), row);
      if (!preview::hasRecordedEffect(element)) {
        const std::string name = std::to_string(page) + "_" + std::to_string(frame) + "_";
        if (somethingMoves) writeStill(text, element, row, kind, name + std::to_string(++stillCount));
        continue;
      }
      somethingMoves = true;
      switch (element.kind()) {
        case creator::Kind::picture:
          writePicture(text, element, mapping);
          break;
        case creator::Kind::character:
          writeCharacter(text, element, mapping, ++characters);
          break;
        case creator::Kind::text:
        case creator::Kind::none:  // they never move
          break;
      }
    }
}

// ---- The book's files ----

void writePages(bool hasVoices) {
  XmlText coordinates, output;
  for (auto* text : {&coordinates, &output}) text->open("book");
  for (int page = 1; page <= int(editor::frame.size()); ++page) {
    for (auto* text : {&coordinates, &output}) text->open("page");
    const auto frames = preview::framesOf(page);
    for (int i = 0; i < int(frames.size()); ++i) {
      const Box area = areaOnPage(*frames[i]);
      coordinates.element("frame",
                          {{"x", area.left}, {"y", area.top}, {"w", area.width()}, {"h", area.height()}});

      XmlAttributes sound{{"snddelay", 400}};
      // When a child moves pages in the app, their recordings are renamed at once, but the pages are saved
      // later. `savedVoice` finds the recording that belongs to the saved page.
      const Path voice = creator::savedVoice(page - 1, frames[i]->slot);
      if (hasVoices && fileExists(voice)) {
        const std::string name = "sounds" + voice.name.substr(voice.name.rfind('/'));
        addFile(voice, name);
        sound.push_back({"sndname", name});
      }
      output.open("frame");
      output.open("segment");
      output.open("sound", sound);
      writeEffects(output, page, i, *frames[i]);
      for (int open = 0; open < 3; ++open) output.close();
    }
    for (auto* text : {&coordinates, &output}) text->close();
  }
  for (auto* text : {&coordinates, &output}) text->close();
  if (!writeFile(package / "coordinates.xml", coordinates.text()) ||
      !writeFile(package / "output.xml", output.text()))
    throw ExportError("The book's files can't be written. Is the disk full?");
}

// Encodes and writes a page in the background while the next one is drawn.
class Pages {
 public:
  void save(int page) {
    Pixels drawn = drawnPixels(2048);
    finish();
    saving_ = std::async(std::launch::async, [drawn = std::move(drawn), page] {
      const std::string name = "pages/page" + std::to_string(page);
      saveDrawing(package / (name + "@2x.jpg"), drawn);
      saveHalf(package / (name + "@2x.jpg"), package / (name + ".jpg"));
    });
  }
  void finish() {
    if (saving_.valid()) saving_.get();
  }

 private:
  std::future<void> saving_;
};

// Creates the archive. Its files are in a folder with the archive's name: tablets accept no other packages.
void pack(const files::path& archive) {
  auto refuse = [&](const std::string& why) {
    throw ExportError(archive.string() + " can't be written: " + why);
  };
  std::unique_ptr<zip_t, decltype(&zip_discard)> zip(
      zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr), zip_discard);
  if (!zip) refuse(std::system_category().message(errno));
  const files::path from = *fullPath(package);
  for (auto& entry : files::recursive_directory_iterator(from)) {
    if (!entry.is_regular_file()) continue;
    const std::string name = archive.stem() / files::relative(entry, from);
    auto* content = zip_source_file(zip.get(), entry.path().c_str(), 0, -1);
    const auto index = zip_file_add(zip.get(), name.c_str(), content, ZIP_FL_ENC_UTF_8);
    if (index < 0) refuse(zip_strerror(zip.get()));
    const bool isPicture = name.ends_with(".jpg") || name.ends_with(".png");
    if (isPicture) zip_set_file_compression(zip.get(), zip_uint64_t(index), ZIP_CM_STORE, 0);
  }
  if (zip_close(zip.get()) != 0) refuse(zip_strerror(zip.get()));
  zip.release();
}

}  // namespace

std::vector<files::path> exportForStore(const files::path& folder) {
  const std::string name = folder.filename();
  const files::path icon = folder / (name + "-ic.jpg"), archive = folder / (name + "-bk.zip");
  drawCover(Cover::forStore);
  saveDrawing(temporary / "icon.jpg", drawnPixels(300));
  Pages pages;
  drawCover(Cover::ofBook);
  pages.save(0);
  for (int page = 1; page <= int(editor::frame.size()); ++page) {
    drawPage(page, MovingElements::leftOut);
    pages.save(page);
  }
  // In a copy under review, the recorded voices are not the child's, but an editor's attempts.
  const bool hasVoices = folder.parent_path().filename() != "Review";
  writePages(hasVoices);
  pages.finish();

  pack(archive);
  replaceFile(temporary / "icon.jpg", icon);
  return {archive, icon};
}

}  // namespace exporter
