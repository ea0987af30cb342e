#include "engine/data/json.h"

using namespace engine;

TEST(JsonRecords, ConvertTheirValues) {
  auto record =
      parseJson(R"({"text": "a", "whole": 17, "half": 0.5, "yes": true, "saidYes": "true", "no": false,
                              "number": " 4.25 ", "none": null, "list": [1]})");
  ASSERT_TRUE(record);
  for (auto& [key, text] : {std::pair("text", "a"),
                            {"whole", "17"},
                            {"half", "0.5"},
                            {"yes", "true"},
                            {"none", ""},
                            {"list", ""},
                            {"absent", ""}})
    EXPECT_EQ(textAt(*record, key), text) << key;
  EXPECT_EQ(numberAt(*record, "whole"), 17);
  EXPECT_EQ(numberAt(*record, "number"), 4.25);
  EXPECT_EQ(numberAt(*record, "text"), std::nullopt);
  EXPECT_TRUE(isTrue(*record, "yes") && isTrue(*record, "saidYes"));
  EXPECT_FALSE(isTrue(*record, "no") || isTrue(*record, "whole") || isTrue(*record, "absent"));
  EXPECT_FALSE(parseJson("{\"cut"));
  EXPECT_EQ(textAt(*parseJson("[]"), "text"), "");
}
