#include "app/creator/project.h"

#include <algorithm>

namespace app::creator {

const std::vector<TextKind> textKinds{{"text", "Assets/Abc/Text/input_text.png", 25},
                                      {"text1", "Assets/Abc/Text/input_text1.png", 50},
                                      {"text2", "Assets/Abc/Text/input_text2.png", 75},
                                      {"text3", "Assets/Abc/Text/input_text3.png", 100},
                                      {"para1", "Assets/Abc/Paragraph/para1.png", 25, 200},
                                      {"para2", "Assets/Abc/Paragraph/para2.png", 25, 450},
                                      {"para3", "Assets/Abc/Paragraph/para3.png", 25, 950}};

const TextKind& textKindOf(std::string_view textSizeType) {
  auto kind = std::ranges::find(textKinds, textSizeType, &TextKind::textSizeType);
  return kind == textKinds.end() ? textKinds.front() : *kind;
}

void squeezeProject(Pages<projectObject>& pages) {
  for (auto& page : pages)
    for (auto& row : page) {
      std::erase_if(row, [](auto& element) { return element.kind() == Kind::none; });
      for (std::size_t i = 0; i < row.size(); ++i) row[i].index = int(i) + 1;
    }
}

Project openProject() { return {arr, frame, book, previousPlotData, categoriesList, gradesValue}; }

std::set<std::string> missingPacks(const Pages<projectObject>& pages) {
  // On a desktop build the pictures are encrypted, and their file names have an additional "e" at the end.
  auto exists = [](const std::string& file) {
    return fileExists(documents / file) || fileExists(documents / (file + "e"));
  };
  std::set<std::string> packs;
  for (auto& page : pages)
    for (auto& row : page)
      for (auto& element : row) {
        const std::string& file = element.object;
        if (element.kind() == Kind::character && !folderExists(documents / element.assetsPath))
          packs.insert("Assets/Animation");  // one pack has all characters
        if (file.starts_with("Assets/") && !exists(file))
          packs.insert(file.substr(0, file.find('/', file.find('/') + 1)));
      }
  return packs;
}

const std::vector<BookType>& bookTypes() {
  static const std::vector<BookType> types{
      {"Comic Book",
       "Multi Panel Book",
       "creator.work_space_comic",
       "creator.preview",
       {{{10, 10, 497, 497}, {517, 10, 497, 497}}, {{10, 517, 497, 497}, {517, 517, 497, 497}}},
       true},
      {"Single Panel Book",
       "Single Panel Book",
       "creator.work_space_small_panel",
       "creator.preview_small_panel",
       {{{5, 5, 502, 502}}},
       true},
      {"Greeting",
       "Greeting",
       "creator.work_space_singlepanel",
       "creator.preview_singlepanel",
       {{{10, 10, 1004, 1004}}}}};
  return types;
}

const BookType& bookTypeOf(std::string_view bookType) {
  auto found = std::ranges::find(bookTypes(), bookType, &BookType::type);
  return found == bookTypes().end() ? bookTypes().back() : *found;
}

const BookType& typeOfFrames(double height) {
  auto found =
      std::ranges::find_if(bookTypes(), [=](auto& type) { return type.newPage[0][0].frameHeight == height; });
  return found == bookTypes().end() ? bookTypes().back() : *found;
}

}  // namespace app::creator
