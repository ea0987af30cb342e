// Sample projects for tests. Call these functions in the app's process, with `App::run`.
#pragma once

#include <gtest/gtest.h>

#include "app/editor/workspaces.h"

namespace sample {

using namespace app::editor;

inline projectObject pictureOf(const std::string& file, double x, double y, const projectFrame& in) {
  projectObject element;
  element.object = file;
  element.x = x, element.y = y, element.frame = in;
  return element;
}

inline projectObject textOf(const std::string& words, double x, double y, const projectFrame& in) {
  projectObject element;
  element.isText = true;
  element.textstr = words;
  element.x = x, element.y = y, element.frame = in;
  return element;
}

// A character with the animations walk and run.
inline projectObject crabAt(double x, double y, const projectFrame& in) {
  using namespace engine;
  const Path crab = resources / "spine_example/crab", here = documents / "spine_example";
  EXPECT_TRUE(copyFile(crab / "skeleton.json", here / "skeleton.json"));
  for (auto& part : listFolder(crab / "Images"))
    EXPECT_TRUE(copyFile(crab / ("Images/" + part), here / ("Images/" + part)));
  projectObject element;
  element.jsonPath = "spine_example/skeleton.json", element.assetsPath = "spine_example/Images";
  element.x = x, element.y = y, element.frame = in;
  return element;
}

// Opens a project with this number of empty pages.
inline void openEmptyProject(const Workspace& workspace, int pages) {
  app::bookType = *workspace.type ? workspace.type : "Greeting";
  app::toplevelPath = "Project/anna/";
  app::projectName = "Sample";
  app::creator::isItANewProject = false;
  arr.assign(pages, std::vector<std::vector<projectObject>>(workspace.newPage.size()));
  frame.assign(pages, workspace.newPage);
}

// Returns the words on each page of the open project: "Once | upon a time | ".
inline std::string words() {
  std::string all;
  for (auto& page : arr) {
    for (auto& row : page)
      for (auto& element : row) all += element.textstr + " ";
    all += "| ";
  }
  return all;
}

}  // namespace sample
