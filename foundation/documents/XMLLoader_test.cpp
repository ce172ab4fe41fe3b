/*
 * Exercises the loader, the XML utilities and the communication error documents. The fixture
 * writes two schemas that refer to each other's names into a temporary folder, and its tests load
 * them to see which documents fit, what validation changes, and which files or folders the search
 * passes over. The remaining tests need no schema files and parse short texts to pin error codes,
 * details, attribute lookup, insertion, translation and comparison.
 */
#include "foundation/documents/XMLLoader.h"

#include <functional>
#include <gtest/gtest.h>
#include <tuple>

#include "foundation/LanguageSupport.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"

namespace dtm {

namespace {

// Asks for a count from 0 to 255 and at least one Unit with a whole number, followed by at most
// one Note or one Any. The attribute id and the element Any come from the other schema, whose
// namespace must match the file name Types.XML in case too.
constexpr auto kPlantSchema = R"(<Schema name="Plant" xmlns="urn:schemas-microsoft-com:xml-data"
    xmlns:dt="urn:schemas-microsoft-com:datatypes" xmlns:t="x-schema:Types.XML">
  <AttributeType name="state" dt:type="enumeration" dt:values="on off" default="off"/>
  <AttributeType name="count" dt:type="ui1" required="yes"/>
  <ElementType name="Unit" content="textOnly" model="closed" dt:type="int"/>
  <ElementType name="Note" content="empty" model="closed"/>
  <ElementType name="Plant" content="eltOnly" model="closed">
    <attribute type="state"/>
    <attribute type="count"/>
    <attribute type="t:id"/>
    <element type="Unit" minOccurs="1" maxOccurs="*"/>
    <group order="one" minOccurs="0"><element type="Note"/><element type="t:Any"/></group>
  </ElementType>
</Schema>)";
constexpr auto kTypesSchema = R"(<Schema name="Types" xmlns="urn:schemas-microsoft-com:xml-data">
  <AttributeType name="id" dt:type="ui1" xmlns:dt="urn:schemas-microsoft-com:datatypes" default="7"/>
  <ElementType name="Any"/></Schema>)";

// GoogleTest builds a new fixture for each test, so no test sees the schemas or files of another.
// The loader is a local one, not the shared one of GetXMLLoader.
class Schemas : public testing::Test {
 protected:
  Schemas() {
    folder_.Write("Plant.xml", kPlantSchema);
    // Lies in a subfolder with its extension in capitals, so finding it takes both recursion and a
    // comparison that ignores case.
    folder_.Write("sub/Types.XML", kTypesSchema);
    // Hidden and no schema at all, so a search that read it would run into a parse error.
    folder_.Write(".hidden.xml", "no schema");
  }
  TemporaryFolder folder_;
  CXMLLoader loader_;
};

// With both arguments empty the result is well-formed but lacks the count and the Unit. Later
// tests use that document to tell whether schemas are in force.
std::u16string Plant(std::u16string_view attributes, std::u16string_view content) {
  return u"<p:Plant xmlns:p='x-schema:Plant.xml' xmlns:x='x-schema:Types.XML' " + std::u16string(attributes) + u">" +
         std::u16string(content) + u"</p:Plant>";
}

}  // namespace

TEST_F(Schemas, DecideOverADocument) {
  ASSERT_TRUE(loader_.LoadSchemas(folder_.Path(), true));
  EXPECT_FALSE(loader_.LoadSchemas(folder_.Path(), true)) << "known by name already";

  // The first three documents fit. Each of the others breaks one rule: no count, 256 where 255 is
  // the limit, a state outside the list, an undeclared attribute, an id that is no number, no
  // Unit, a Note before the Unit, Note and Any together, a Unit that is no number, loose text, and
  // an unknown element.
  const std::tuple<const char16_t*, const char16_t*, bool> cases[] = {
      {u"count='5'", u"<p:Unit>1</p:Unit>", true},
      {u"count='5' state='on' x:id='3'", u"<p:Unit>1</p:Unit><p:Unit>2</p:Unit><p:Note/>", true},
      {u"count='5'", u"<p:Unit>1</p:Unit><x:Any/>", true},
      {u"", u"<p:Unit>1</p:Unit>", false},
      {u"count='256'", u"<p:Unit>1</p:Unit>", false},
      {u"count='5' state='broken'", u"<p:Unit>1</p:Unit>", false},
      {u"count='5' other='1'", u"<p:Unit>1</p:Unit>", false},
      {u"count='5' x:id='a'", u"<p:Unit>1</p:Unit>", false},
      {u"count='5'", u"", false},
      {u"count='5'", u"<p:Note/><p:Unit>1</p:Unit>", false},
      {u"count='5'", u"<p:Unit>1</p:Unit><p:Note/><x:Any/>", false},
      {u"count='5'", u"<p:Unit>one</p:Unit>", false},
      {u"count='5'", u"<p:Unit>1</p:Unit>text", false},
      {u"count='5'", u"<p:Unit>1</p:Unit><p:Unknown/>", false},
  };
  for (const auto& [attributes, content, fits] : cases) {
    const auto xml = Plant(attributes, content);
    EXPECT_EQ(loader_.IsValid(u"test", xml, Validation::kSchemas), fits) << ToUtf8(xml);
    // Loading without schemas must succeed for every case, which proves that the refusals above
    // come from the schemas and not from broken XML.
    EXPECT_TRUE(loader_.IsValid(u"test", xml, Validation::kNone)) << ToUtf8(xml);
  }
  // Validation while loading also fills in defaults: the text gives neither state nor id, yet they
  // read "off" and "7". The id appears under the document's prefix x, although the schema calls it
  // t:id.
  const auto loaded = loader_.LoadFromString(Plant(u"count='5'", u"<p:Unit>1</p:Unit>"), Validation::kSchemas);
  EXPECT_EQ(loaded.Root().Attribute(u"state"), u"off");
  EXPECT_EQ(loaded.Root().Attribute(u"x:id"), u"7");
}

TEST_F(Schemas, DecideOverADocumentThatWasBuilt) {
  loader_.LoadSchemas(folder_.Path(), true);
  XmlDocument document;
  auto plant = document.AddElement(u"Plant", u"x-schema:Plant.xml");
  plant.SetAttribute(u"count", u"5");
  // The count is set, but the Unit that the schema requires is still missing.
  EXPECT_THROW(loader_.Validate(u"test", document), CBaseException);
  plant.AddElement(u"Unit").SetText(u"1");
  // The document has neither state nor id, so defaults filled in by the check would show up as a
  // difference here.
  const auto before = document.Xml();
  EXPECT_NO_THROW(loader_.Validate(u"test", document));
  EXPECT_EQ(document.Xml(), before);
}

TEST_F(Schemas, AreNotNeededToLoad) {
  EXPECT_TRUE(loader_.IsValid(u"test", Plant(u"", u""), Validation::kSchemas));
  // Without recursion Types.XML in the subfolder stays unknown. Plant.xml alone is enough to
  // refuse the document.
  loader_.LoadSchemas(folder_.Path(), false);
  EXPECT_FALSE(loader_.IsValid(u"test", Plant(u"", u""), Validation::kSchemas));
  // After the release the same document passes again, since a loader without schemas does not
  // validate.
  loader_.ReleaseSchemaCache();
  EXPECT_TRUE(loader_.IsValid(u"test", Plant(u"", u""), Validation::kSchemas));
}

TEST_F(Schemas, AreLeftOutWhenBroken) {
  // Four ways to be broken: an element reference without a type, an attribute type without a name,
  // a root that is no Schema, and a text that ends too early.
  folder_.Write("bad/A.xml", "<Schema><ElementType name='A'><element/></ElementType></Schema>");
  folder_.Write("bad/B.xml", "<Schema><AttributeType/></Schema>");
  folder_.Write("bad/C.xml", "<NoSchema/>");
  folder_.Write("bad/D.xml", "<Schema>");
  EXPECT_FALSE(loader_.LoadSchemas(folder_.Path() / "bad", false));
  // The search meets the broken files again, but they do not keep Plant.xml and Types.XML from
  // being added.
  EXPECT_TRUE(loader_.LoadSchemas(folder_.Path(), true));
}

// No document can name such a schema, and it may not keep the DTM from starting.
TEST_F(Schemas, HaveNamesThatCanBeRead) {
  // The literal is split because a hexadecimal escape takes in every hex digit that follows, and
  // the "f" of "fer" would become part of it. The lone byte FC is not valid UTF-8.
  folder_.Write(
      "Pr\xFC"
      "fer.xml",
      kTypesSchema);
  // Here the file name is readable and the folder name is not, so the whole folder has to be
  // passed over.
  folder_.Write("\xFC/Types2.xml", kTypesSchema);
  EXPECT_TRUE(loader_.LoadSchemas(folder_.Path(), true));
  EXPECT_FALSE(loader_.IsValid(u"test", Plant(u"", u""), Validation::kSchemas));
}

TEST_F(Schemas, AreFoundWhereLinksLeadInCircles) {
  // Both links lead back to the folder that holds them. Without a record of visited folders the
  // number of paths would double at each level: 2, 4, 8 and so on.
  for (const auto* link : {"one", "two"})
    std::filesystem::create_directory_symlink(folder_.Path(), folder_.Path() / link);
  EXPECT_TRUE(loader_.LoadSchemas(folder_.Path(), true));
}

TEST(XMLLoader, TellsWhereAFailureIs) {
  try {
    CXMLLoader().Validate(u"here", u"<a>\n<b></a>", Validation::kNone);
    FAIL();
  } catch (const CBaseException& error) {
    EXPECT_EQ(error.GetCode(), 526);
    const auto details = ToUtf8(error.GetDetails());
    EXPECT_TRUE(details.starts_with("XML validation at -->here<-- failed!\nError #: ")) << details;
    // The newline after the number keeps 2 from matching a line such as 20.
    EXPECT_NE(details.find("\n Line #: 2\n"), details.npos) << details;
    EXPECT_NE(details.find("\n Source Text #: <b></a>"), details.npos) << details;
  }
}

TEST(XMLLoader, ChecksNamespacesToTheLetter) {
  const auto document = CXMLLoader().LoadFromString(Plant(u"", u""));
  // The prefix x is declared but no element or attribute uses it, and the declaration alone
  // suffices. The second URI differs only in the case of its extension.
  EXPECT_NO_THROW(CheckNamespace(document, u"x-schema:Types.XML"));
  EXPECT_THROW(CheckNamespace(document, u"x-schema:Types.xml"), CBaseException);
}

TEST(XMLUtilities, FindAttributesUnderAnyPrefix) {
  const auto document = XmlDocument::FromText(u"<a xmlns:fdt='x' fdt:tag='1' tag='2'/>");
  // Both attributes fit the name, and fdt:tag wins because it stands first.
  EXPECT_EQ(CXMLUtilities::GetAttributeValue(document.Root(), u"tag"), u"1");
  EXPECT_EQ(CXMLUtilities::GetAttributeValue(document.Root(), u"other"), u"");
  EXPECT_EQ(CXMLUtilities::GetAttributeValueChecked(document, u"//a", u"tag"), u"1");
}

TEST(XMLUtilities, TellWhatIsMissing) {
  const auto document = XmlDocument::FromText(u"<a b='1'/>");
  // Code 558 stands for a query without a usable result, 545 for an element that lacks the
  // attribute. The query "." finds the document itself, which is no element, so it gives 558
  // although the root has the attribute b.
  const std::tuple<std::function<void()>, int, const char16_t*> cases[] = {
      {[&] { CXMLUtilities::GetNodeValueChecked(document, u"//@c"); }, 558, u"//@c"},
      {[&] { CXMLUtilities::GetAttributeValueChecked(document, u"//x", u"b"); }, 558, u"//x"},
      {[&] { CXMLUtilities::GetAttributeValueChecked(document, u".", u"b"); }, 558, u"."},
      {[&] { CXMLUtilities::GetAttributeValueChecked(document, u"//a", u"c"); }, 545, u"c"},
  };
  for (const auto& [read, code, details] : cases) {
    try {
      read();
      ADD_FAILURE() << ToUtf8(details);
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), code) << ToUtf8(details);
      EXPECT_EQ(error.GetDetails(), details);
    }
  }
}

TEST(XMLUtilities, KeepTheOrderOfASchema) {
  auto document = XmlDocument::FromText(u"<a xmlns:f='x'><!-- c --><f:Version/><Info/><Data/></a>");
  CXMLUtilities::InsertChildAfter(document.Root(), document.CreateElement(u"New"), {u"Version", u"Info"});
  // The comment, f:Version and Info are passed over, so New lands at index 3, in front of Data.
  EXPECT_EQ(document.Root().Children()[3].Name(), u"New");
}

TEST(XMLUtilities, TranslateOnlyKeysInBraces) {
  // The language texts are shared by the whole process, so the test has to clear them at the end.
  GetLanguageSupport().SetText(u"KEY", u"Text");
  const auto document = XmlDocument::FromText(u"<a b='{KEY}' c='{NONE}' d='{KEY' e='KEY'>{KEY}</a>");
  TranslateAttributeValues(document);
  // A key without a text becomes ##NONE. A value that lacks a brace stays as it is, and so does
  // the text of the element, even with both braces.
  EXPECT_EQ(document.Xml(), u"<a b=\"Text\" c=\"##NONE\" d=\"{KEY\" e=\"KEY\">{KEY}</a>");
  GetLanguageSupport().Clear();
}

TEST(XMLUtilities, CompareAttributesInAnyOrder) {
  const auto* base = u"<a x='1' y='2'><b z='3'/><c/></a>";
  // Order, text, a namespace declaration and the bare element c make no difference. A changed
  // value, a second equal b, an attribute that moved to another element, and another root name do.
  const std::pair<const char16_t*, bool> cases[] = {
      {u"<a y='2' x='1'>text<c/><b z='3'/></a>", true}, {u"<a xmlns:p='q' x='1' y='2'><b z='3'/></a>", true},
      {u"<a x='1' y='2'><b z='4'/></a>", false},        {u"<a x='1' y='2'><b z='3'/><b z='3'/></a>", false},
      {u"<a x='1' y='2' z='3'><b/></a>", false},        {u"<n x='1' y='2'><b z='3'/><c/></n>", false},
  };
  for (const auto& [other, same] : cases) {
    const auto one = XmlDocument::FromText(base);
    const auto two = XmlDocument::FromText(other);
    EXPECT_EQ(CXMLUtilities::HaveSameAttributes(one, two), same) << ToUtf8(other);
    EXPECT_EQ(CXMLUtilities::HaveSameAttributes(one.Root(), two.Root()), same) << ToUtf8(other);
  }
}

TEST(CommunicationError, IsRecognisedByItsNamespace) {
  // The three empty arguments leave no attributes behind.
  EXPECT_EQ(
      CreateCommunicationErrorXml(CommunicationError::kTimeOut, u"T", u"", u"", u""),
      u"<FDT xmlns:fdt=\"x-schema:FDTDataTypesSchema.xml\"><fdt:CommunicationError communicationError=\"timeout\" "
      u"tag=\"T\"/></FDT>");
  // A further namespace in the document does not hinder recognition, whereas the same element name
  // without the FDT namespace is not enough.
  EXPECT_TRUE(IsCommunicationErrorXml(
      CreateCommunicationErrorXml(CommunicationError::kAbort, u"", u"5", u"why", u"x-schema:Other.xml")));
  EXPECT_FALSE(IsCommunicationErrorXml(u"<FDT><CommunicationError/></FDT>"));
}

}  // namespace dtm
