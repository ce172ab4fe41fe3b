/*
 * Parses texts into documents, searches, changes, writes and parses them again, and compares the
 * results as strings. The query and round-trip tests share one sample text. The last tests feed in
 * broken, self-expanding and randomly damaged texts, where loading may fail, but only with
 * XmlParseError.
 */
#include "platform/XmlDocument.h"

#include <gtest/gtest.h>
#include <random>

#include "platform/Text.h"

namespace {

// The root has a default namespace and the prefix f, so queries can tell written names from
// namespaces. The first Channel has a tag and an f:Unit, the second only an id and text.
constexpr auto kPlant =
    u"<?xml version='1.0' encoding='utf-16'?>\n<FDT xmlns='x-schema:Plant.xml' xmlns:f='x-schema:Types.xml' f:id='1'>\n"
    u"  <Channel id='1' tag='T1'><f:Unit code='57'/></Channel>\n  <Channel id='2'>\u00B5g</Channel><!-- end "
    u"-->\n</FDT>";

std::string Found(const XmlNode& node, const char16_t* query) {
  std::string names;
  for (const auto& found : node.SelectAll(query)) {
    names += ToUtf8(found.IsElement() ? found.Name() : found.Text()) + " ";
  }
  return names;
}

}  // namespace

TEST(XmlDocument, FindsNodesByTheirWrittenNames) {
  auto document = XmlDocument::FromText(kPlant);
  // Names match as written, so f:Unit is found without a declared prefix and Unit isn't. Positions
  // count from 0. Results come in document order, which is why the union gives the first Channel,
  // its f:Unit and then the second Channel.
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"//Channel", "Channel Channel "},
      {u"FDT/Channel/@id", "1 2 "},
      {u"//Channel[0]/@id", "1 "},
      {u"//Channel[1]/@id", "2 "},
      {u"//Channel[@id='2' and @tag='T1']", ""},
      {u"//Channel[@id='1' and @tag='T1']/@tag", "T1 "},
      {u"//Channel[not(@tag)]/@id", "2 "},
      {u"//Channel[not(f:Unit)]/@id", "2 "},
      {u"//Channel[f:Unit/@code='57']/@id", "1 "},
      {u"//f:Unit", "f:Unit "},
      {u"//Unit", ""},
      {u"//@f:id", "1 "},
      {u"//f:Unit/../@id", "1 "},
      {u"(//f:Unit | //Channel)", "Channel f:Unit Channel "},
      {u"*", "FDT "},
      {u"//t:Unit", ""},
  };
  for (const auto& [query, expected] : cases) EXPECT_EQ(Found(document, query), expected) << ToUtf8(query);

  // The document writes neither t: nor p:, so these matches can come only from the namespaces that
  // the prefixes stand for.
  const XmlPrefix prefixes[] = {{u"t", u"x-schema:Types.xml"}, {u"p", u"x-schema:Plant.xml"}};
  document.SetSelectionNamespaces(prefixes);
  EXPECT_EQ(Found(document, u"//t:Unit"), "f:Unit ");
  EXPECT_EQ(Found(document, u"/p:FDT/p:Channel/@id"), "1 2 ");
  EXPECT_EQ(Found(document, u"//p:Unit"), "");
  EXPECT_THROW(document.Select(u"//["), std::invalid_argument);
}

TEST(XmlDocument, SelectsByAValueThatIsNoPartOfTheQuery) {
  auto document = XmlDocument::FromText(u"<a><b k=\"x' or '1'='1\"/><b k='y'/></a>");
  EXPECT_EQ(document.SelectAllWith(u"//b", u"k", u"x' or '1'='1").size(), 1u);
  // Pasted between quotes, this value would close the literal and make the condition true for each
  // b. Compared as a value, it equals neither k.
  EXPECT_EQ(document.SelectAllWith(u"//b", u"k", u"' or '1'='1").size(), 0u);
}

TEST(XmlDocument, IsTheSameAfterWritingAndReading) {
  auto document = XmlDocument::FromText(kPlant);
  auto root = document.Root();
  auto channel = root.Append(root.CreateElement(u"Channel", u"x-schema:Plant.xml"));
  // A reader turns a raw newline, tab or carriage return in an attribute into a space, so these
  // survive only as character references.
  channel.SetAttribute(u"text", u"a<b & \"c\"\n\t\r'd'");
  // XML 1.0 can't hold U+0001, even as a reference; it comes back as U+FFFD.
  channel.SetAttribute(u"illegal", u"\x01");
  channel.Append(channel.CreateElement(u"f:Unit", u"x-schema:Types.xml"));
  // An element without a namespace below one with a default namespace needs an empty xmlns in the
  // text, or it would be read back into x-schema:Plant.xml.
  channel.Append(channel.CreateElement(u"Plain")).Append(channel.CreateText(u" x "));
  root.InsertBefore(root.CreateComment(u"first"), root.FirstChild());

  const auto text = document.Xml();
  const auto again = XmlDocument::FromText(text);
  EXPECT_EQ(ToUtf8(again.Xml()), ToUtf8(text));
  const auto copy = again.Root().Children().back();
  EXPECT_EQ(copy.NamespaceUri(), u"x-schema:Plant.xml");
  EXPECT_EQ(copy.Attribute(u"text"), u"a<b & \"c\"\n\t\r'd'");
  EXPECT_EQ(copy.Attribute(u"illegal"), u"\uFFFD");
  EXPECT_EQ(copy.FirstChild().NamespaceUri(), u"x-schema:Types.xml");
  EXPECT_EQ(copy.FirstChild().NextSibling().NamespaceUri(), u"");
  EXPECT_EQ(copy.FirstChild().NextSibling().Text(), u" x ");
  // First and last match are at the same place when the default namespace isn't declared twice.
  EXPECT_EQ(ToUtf8(copy.Xml()).find("xmlns=\"x-schema"), ToUtf8(copy.Xml()).rfind("xmlns=\"x-schema"));
}

TEST(XmlDocument, MovesNodesAndKeepsOneRoot) {
  auto document = XmlDocument::FromText(u"<a><b/><c/></a>");
  auto other = XmlDocument::FromText(u"<x><y z='1'/></x>");
  auto root = document.Root();
  const auto moved = root.InsertBefore(other.Select(u"//y"), document.Select(u"//c"));
  EXPECT_EQ(document.Xml(), u"<a><b/><y z=\"1\"/><c/></a>");
  EXPECT_EQ(other.Xml(), u"<x/>");
  document.Select(u"//b").Remove();
  // The clone leaves moved where it is, so y stands there twice afterwards.
  document.Select(u"//c").ReplaceWith(moved.Clone());
  root.RemoveAttribute(u"none");
  EXPECT_EQ(document.Xml(), u"<a><y z=\"1\"/><y z=\"1\"/></a>");
  EXPECT_THROW(document.Append(document.CreateElement(u"second")), std::invalid_argument);
  EXPECT_THROW(root.FirstChild().Append(root), std::invalid_argument);
  EXPECT_THROW(root.CreateElement(u"1 2"), std::invalid_argument);
}

TEST(XmlDocument, TellsWhereATextIsBroken) {
  try {
    XmlDocument::FromText(u"<a>\n  <b></c>\n</a>");
    FAIL();
  } catch (const XmlParseError& error) {
    EXPECT_EQ(error.Where().line, 2);
    EXPECT_EQ(error.Where().source_text, u"  <b></c>");
    EXPECT_FALSE(error.Where().reason.empty());
  }
  for (const auto* text : {u"", u" ", u"<a", u"<a/><b/>", u"<f:a/>", u"text"}) {
    EXPECT_THROW(XmlDocument::FromText(text), XmlParseError) << ToUtf8(text);
  }
}

TEST(XmlDocument, NeverReachesOutsideItsText) {
  const auto* external = u"<!DOCTYPE a [<!ENTITY e SYSTEM 'file:///etc/hostname'>]><a>&e;</a>";
  try {
    // Both outcomes are accepted, a refusal or an empty entity, but not the content of the file.
    EXPECT_EQ(XmlDocument::FromText(external).Root().Text(), u"");
  } catch (const XmlParseError&) {
  }
  // Each entity names the one before it ten times: e0 has 10 characters, e1 has 100 and e9 would
  // have 10^10. The parser must give up before it expands them.
  std::u16string growing = u"<!DOCTYPE a [<!ENTITY e0 'ten bytes.'>";
  for (char16_t i = u'1'; i <= u'9'; ++i) {
    growing += u"<!ENTITY e";
    growing += i;
    growing += u" '";
    for (int j = 0; j < 10; ++j) growing += std::u16string(u"&e") + static_cast<char16_t>(i - 1) + u";";
    growing += u"'>";
  }
  EXPECT_THROW(XmlDocument::FromText(growing + u"]><a>&e9;</a>"), XmlParseError);
}

TEST(XmlDocument, LoadsOrRefusesDamagedTexts) {
  std::mt19937 random(1);
  const std::u16string whole = kPlant;
  int loaded = 0;
  for (int i = 0; i < 10000; ++i) {
    auto text = whole;
    // Up to three damages erase at most 7 units each, so the text can't become empty and the
    // modulo below has no zero divisor.
    for (auto damages = random() % 3 + 1; damages > 0; --damages) {
      const auto place = random() % text.size();
      if (random() % 2)
        text[place] = static_cast<char16_t>(random() % 4 ? random() % 128 : random());
      else
        text.erase(place, random() % 8);
    }
    try {
      const auto document = XmlDocument::FromText(text);
      document.Select(u"//Channel[@id='1']/@tag").Text();
      XmlDocument::FromText(document.Xml());
      // Counts the texts that load and whose written form loads too; without any, the loop would
      // have tested only refusals.
      ++loaded;
    } catch (const XmlParseError& error) {
      EXPECT_FALSE(error.Where().reason.empty());
    }
  }
  EXPECT_GT(loaded, 0);
}
