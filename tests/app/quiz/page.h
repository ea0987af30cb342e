// Opens a book with a question in its only frame:
//   Page ben("<q type='TrueFalse'> ... </q>");
#pragma once

#include "tests/app/quiz/asset.h"
#include "tests/app/reader/book.h"

struct Page : Reading {
  explicit Page(const std::string& question, const Package& more = {}) : Reading(files(question, more)) {
    openFrame();
    advance(engine::Ms(400));
  }
  bool showsAsset(const std::string& name) { return shows(quizAsset(name)); }

 private:
  static Package files(const std::string& question, Package more) {
    more.insert({{"coordinates.xml", oneSquareFrame},
                 {"output.xml",
                  "<b><p><f><s><sound><e effectName='quiz' effectType='page' xmlName='ask.xml' "
                  "quesNum='1' flagQuesTypeId='1'/></sound></s></f></p></b>"},
                 {"ask.xml", "<quiz>" + question + "</quiz>"}});
    return more;
  }
};
