/*
 * Checks how schemas judge and complete documents, by writing small schema files to a temporary
 * folder and reading documents against them. Two tests run tables in which a row has its own
 * schema, texts that must fit and texts that must fail. The other tests take one situation each:
 * an examination that is given up, a default that needs a prefix, and the place that an error
 * reports. The name of a schema file matters, because documents refer to it by a namespace such as
 * "x-schema:S.xml".
 */
#include "platform/xml/XmlSchemas.h"

#include <gtest/gtest.h>

#include "platform/TemporaryFolder.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// Malformed XML ends in the same XmlParseError as a broken schema, so a case has to be well-formed
// or its failure proves nothing.
bool Fits(const XmlSchemas& schemas, const std::u16string& xml) try {
  XmlDocument::FromText(xml, &schemas);
  return true;
} catch (const XmlParseError&) {
  return false;
}

TEST(XmlSchemas, HoldValuesToTheirTypes) {
  const struct {
    const char* type;
    std::vector<const char16_t*> fitting;
    std::vector<const char16_t*> others;
  } kCases[] = {
      {"i1", {u"-128", u"+127"}, {u"128", u"", u"1.0", u"+-1", u" 1"}},
      {"ui8", {u"18446744073709551615"}, {u"-1"}},
      {"ui4", {u"4294967295"}, {u"4294967296", u"-1"}},
      {"int", {u"-5000000000"}, {u"1e3"}},
      {"r4", {u"-1.5e-3", u"+.5", u"7"}, {u"1,5", u"1.5x", u"nan", u""}},
      {"boolean", {u"0", u"1"}, {u"true", u"2"}},
      {"date", {u"2026-12-22"}, {u"22.12.2026", u"2026-12-22T10:00:00"}},
      {"time", {u"23:59:59", u"23:59:59.250"}, {u"23:59"}},
      {"dateTime", {u"2026-12-22", u"2026-12-22T23:59:59"}, {u"2026-12-22 23:59:59"}},
      {"char", {u"x"}, {u"", u"xy"}},
      {"bin.hex", {u"", u"00fF"}, {u"0", u"0g"}},
      {"uuid", {u"036D1499-387B-11D4-86E1-00E0987270B9"}, {u"036D1499"}},
      {"string", {u"", u"any"}, {}},
  };
  const TemporaryFolder folder;
  for (const auto& [type, fitting, others] : kCases) {
    XmlSchemas schemas;
    // Needs the fresh XmlSchemas of this row, since Add refuses a second schema of the name S.xml.
    schemas.Add(folder.Write("S.xml", "<Schema><AttributeType name='v' type='" + std::string(type) +
                                          "'/><ElementType name='E'><attribute type='v'/></ElementType></Schema>"));
    // The value goes between single quotes as it stands, so a case can't hold a single quote, "<"
    // or "&".
    const auto fits = [&](const char16_t* value) {
      return Fits(schemas, std::u16string(u"<E xmlns='x-schema:S.xml' v='") + value + u"'/>");
    };
    for (const auto* value : fitting) EXPECT_TRUE(fits(value)) << type << ": " << ToUtf8(value);
    for (const auto* value : others) EXPECT_FALSE(fits(value)) << type << ": " << ToUtf8(value);
  }
}

TEST(XmlSchemas, HoldChildrenToTheirOrder) {
  const struct {
    // Continues a start tag that is still open, so a row has to bring the closing ">" itself, even
    // when no children follow.
    const char* content;  // of the element type R, whose children are A and B
    std::vector<const char16_t*> fitting;
    std::vector<const char16_t*> others;
  } kCases[] = {
      {"content='eltOnly'><element type='A'/><element type='B' minOccurs='0'/>",
       {u"<A/>", u"<A/><B/>", u"<A/><x xmlns=''/>"},
       {u"", u"<B/>", u"<B/><A/>", u"<A/><A/>", u"<A/>text"}},
      {"content='eltOnly' model='closed' order='one'><element type='A'/><element type='B'/>",
       {u"<A/>", u"<B/>"},
       {u"", u"<A/><B/>", u"<A/><x xmlns=''/>"}},
      {"content='eltOnly' order='many'><element type='A'/><element type='B'/>", {u"", u"<B/><A/><B/>"}, {u"text"}},
      {"content='eltOnly'><group minOccurs='0' maxOccurs='*'><element type='A'/><element type='B'/></group>",
       {u"", u"<A/><B/><A/><B/>"},
       {u"<A/><B/><A/>"}},
      {"model='closed'><element type='A'/>", {u"", u"one<A/>two<A/>"}, {u"<B/>"}},
      {"content='empty' model='closed'>", {u""}, {u"<A/>", u"text"}},
  };
  const TemporaryFolder folder;
  for (const auto& [content, fitting, others] : kCases) {
    XmlSchemas schemas;
    schemas.Add(folder.Write("S.xml", "<Schema><ElementType name='A'/><ElementType name='B'/><ElementType name='R' " +
                                          std::string(content) + "</ElementType></Schema>"));
    // An x with xmlns='' is in no namespace: the first row lets it pass after A, the row with the
    // closed model refuses it. In the group's row, A B A B is two full rounds, while A B A stops
    // inside the second round and fails.
    const auto fits = [&](const char16_t* children) {
      return Fits(schemas, std::u16string(u"<R xmlns='x-schema:S.xml'>") + children + u"</R>");
    };
    for (const auto* children : fitting) EXPECT_TRUE(fits(children)) << content << ": " << ToUtf8(children);
    for (const auto* children : others) EXPECT_FALSE(fits(children)) << content << ": " << ToUtf8(children);
  }
}

TEST(XmlSchemas, GiveUpWhatWouldTakeThemTooLong) {
  std::string groups = "<element type='B'/>";
  // Wraps one more repeatable group around B, so that the twelve B elements can be divided among
  // 60 levels in a vast number of ways.
  for (int depth = 0; depth < 60; ++depth) groups = "<group maxOccurs='*'>" + groups + "</group>";
  const TemporaryFolder folder;
  XmlSchemas schemas;
  // The default of v on A has nothing to do with the groups. It is there to show whether the
  // document was completed.
  schemas.Add(folder.Write("S.xml",
                           "<Schema><ElementType name='A'><attribute type='v'/></ElementType><ElementType name='B'/>"
                           "<AttributeType name='v' default='1'/>"
                           "<ElementType name='R' content='eltOnly'>" +
                               groups + "</ElementType></Schema>"));
  const auto document = XmlDocument::FromText(
      u"<A xmlns='x-schema:S.xml'><R><B/><B/><B/><B/><B/><B/><B/><B/><B/><B/><B/><B/></R></A>", &schemas);
  // A is easy to examine, but giving up on R leaves A without its default too.
  EXPECT_FALSE(document.Root().Attribute(u"v")) << "as if there were no schema";
  // Would raise an error, and so fail the test, if giving up counted as a breach.
  schemas.Validate(document);
}

TEST(XmlSchemas, FillInADefaultUnderThePrefixThatHoldsThere) {
  const TemporaryFolder folder;
  XmlSchemas schemas;
  schemas.Add(folder.Write("T.xml", "<Schema><AttributeType name='v' default='1'/></Schema>"));
  schemas.Add(folder.Write("S.xml",
                           "<Schema xmlns:t='x-schema:T.xml'><ElementType name='A'/><ElementType name='E'>"
                           "<attribute type='t:v'/></ElementType></Schema>"));
  // E binds p to another namespace, so p no longer means T.xml there. That leaves q for the
  // default.
  const auto document = XmlDocument::FromText(
      u"<A xmlns='x-schema:S.xml' xmlns:q='x-schema:T.xml' xmlns:p='x-schema:T.xml'><E xmlns:p='other'/></A>",
      &schemas);
  EXPECT_EQ(document.Root().FirstChild().Attribute(u"q:v"), u"1");
  // Without q, E hides the one prefix of T.xml, and the default is left out.
  const auto hidden =
      XmlDocument::FromText(u"<A xmlns='x-schema:S.xml' xmlns:p='x-schema:T.xml'><E xmlns:p='other'/></A>", &schemas);
  EXPECT_TRUE(hidden.Root().FirstChild().Attributes().empty());
}

TEST(XmlSchemas, TellWhereADocumentBreaksThem) {
  const TemporaryFolder folder;
  XmlSchemas schemas;
  // Declares A alone, so the B in the document's second line breaks the schema.
  schemas.Add(folder.Write("S.xml", "<Schema><ElementType name='A'/></Schema>"));
  const auto file = folder.Write("a.xml", "<A xmlns='x-schema:S.xml'>\n  <B/>\n</A>");
  try {
    XmlDocument::FromFile(file, &schemas);
    FAIL();
  } catch (const XmlParseError& error) {
    EXPECT_EQ(error.Where().line, 2);
    // The whole line is reported, with its indentation.
    EXPECT_EQ(error.Where().source_text, u"  <B/>");
    EXPECT_EQ(error.Where().url, file.u16string());
  }
}

}  // namespace

}  // namespace dtm
