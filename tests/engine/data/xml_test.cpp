#include "engine/data/xml.h"

#include <clocale>
#include <cmath>

#include "tests/engine/engine_test.h"

using namespace engine;

TEST(Xml, IsParsedIntoATree) {
  auto root = parseXml(R"(<?xml version="1.0"?><!-- made by hand --><!DOCTYPE a SYSTEM "file:///etc/passwd">
    <listing Prefix='a "b"' other="Tom & Ann's &lt;dog&gt; &#228;&#xE4; &bogus;
next">
      <Key>one</Key>  <empty/>
      <Key> <![CDATA[<two>]]></Key>
    </listing>)");
  ASSERT_TRUE(root);
  EXPECT_EQ(root->name, "listing");
  EXPECT_EQ(root->value, "");
  EXPECT_EQ((*root)["Prefix"], "a \"b\"");
  EXPECT_EQ((*root)["other"], "Tom & Ann's <dog> \xc3\xa4\xc3\xa4 &bogus;\nnext");
  EXPECT_FALSE(root->has("absent"));
  ASSERT_EQ(root->child.size(), 3u);
  EXPECT_EQ(root->child[0].value, "one");
  EXPECT_EQ(root->child[1].name, "empty");
  EXPECT_EQ(root->child[2].value, "<two>");
}

TEST(Xml, IsRefusedAndLoggedIfItIsMalformed) {
  int lines = 0;
  Listener counting = onPrint([&](std::string_view) { ++lines; });
  std::string deep;
  for (int i = 0; i < 100000; ++i) deep += "<a>";
  std::string closed = deep;
  for (int i = 0; i < 100000; ++i) closed += "</a>";
  std::string many = "<a>";
  for (int i = 0; i < 1000000; ++i) many += "<b/>";
  many += "</a>";
  std::vector<std::string> texts{"",         "no xml",      "<a>",      "</a>",       "<a><b></a></b>",
                                 "<a></ab>", "<a></a></a>", "<a b=1/>", "<a b=\"1/>", deep,
                                 closed,     many};
  for (auto& text : texts) EXPECT_FALSE(parseXml(text)) << text.substr(0, 50);
  counting.remove();
  EXPECT_EQ(lines, int(texts.size()));
}

TEST(Xml, KeepsEscapedTexts) {
  std::string text = "Tom & \"Ann\" <it's>\r\n\t\xc3\xa4 ";
  EXPECT_EQ((*parseXml("<a b=\"" + escapeXml(text) + "\"/>"))["b"], text);
  EXPECT_EQ(parseXml("<a>" + escapeXml(text) + "</a>")->value, text);
}

TEST(Numbers, AreIndependentOfTheLocale) {
  setlocale(LC_ALL, "de_DE.UTF-8");
  for (auto& [number, text] : {std::pair(5.0, "5"),
                               {0.1, "0.1"},
                               {1 / 3., "0.33333333333333"},
                               {-684.5, "-684.5"},
                               {1e15, "1e+15"},
                               {1e-5, "1e-05"},
                               {123456789012345.0, "1.2345678901234e+14"}})
    EXPECT_EQ(formatNumber(number), text);
  for (auto& [text, number] :
       {std::pair("5", 5.0), {" 0.5\n", 0.5}, {"+3", 3}, {"-.5", -0.5}, {"1e3", 1000}, {"7.", 7}})
    EXPECT_EQ(parseNumber(text), number) << text;
  for (auto text : {"", " ", "5 apples", "0,5", "nan", "inf", "+-5", "1e999", "--"})
    EXPECT_EQ(parseNumber(text), std::nullopt) << text;
  setlocale(LC_ALL, "C");
}
